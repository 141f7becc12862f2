#include "album/cabinet/InfoBases.h"
#include "album/cabinet/TaskProgress.h"
#include "album/dialogs/InfoInputDlg.h"
#include "album/dialogs/PatternDialogs.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/Text.h"

#include <QLabel>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace album {

CInfoLumpInputDlg::CInfoLumpInputDlg(CKORDIADoc &cabinet, const ItemIds &items, StatusProgress &progress,
                                     QWidget *parent)
    : CDialog2(parent), m_cabinet(cabinet), m_items(items), m_progress(progress), m_list(new CInfoInputList(cabinet)),
      m_spec(new QPlainTextEdit), m_comment(new QPlainTextEdit)
{
    setWindowTitle(u"情報一括入力"_s);
    auto *editItems = MakeButton(u"情報項目の編集(&E)..."_s);
    auto *changePattern = MakeButton(u"情報パターンの変更(&P)..."_s);
    auto *what = new QLabel(
        u"%1個のファイルに同じ情報を入力します。変更した項目だけが書き込まれます。"_s.arg(items.size()));
    what->setForegroundRole(QPalette::PlaceholderText);
    m_list->setMinimumSize(420, 160);
    for (QPlainTextEdit *text : {m_spec, m_comment}) {
        text->setFixedHeight(72);
        text->setTabChangesFocus(true);
    }
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    InColumn(this, {what, MakeLabel(u"情報項目(&I):"_s, m_list), m_list, InRow({editItems, {}, changePattern}),
                    MakeLabel(u"スペック(&S):"_s, m_spec), m_spec, MakeLabel(u"コメント(&C):"_s, m_comment), m_comment,
                    buttons});

    ShowFailure(parent, Load());
    connect(m_list, &CInfoInputList::valueChanged, this, &CInfoLumpInputDlg::UpdateOkButton);
    connect(m_list, &CInfoInputList::editingChanged, this, [this](bool on) {
        UpdateOkButton();
        if (on)
            m_ok->setEnabled(true);
    });
    for (const QPlainTextEdit *text : {m_spec, m_comment})
        connect(text, &QPlainTextEdit::textChanged, this, &CInfoLumpInputDlg::UpdateOkButton);
    m_list->SetMayRepeat([this](const InfoContent &value) {
        const Result<bool> unique = DB2_IsInfoItemUnique(m_cabinet.Bases()[InfoDatabase::Information], value.InfoName);
        return m_items.size() < 2 || !unique.value_or(false) ||
               AskYesNo(this, u"すべてのファイルに同じ情報が入力されます。\nよろしいですか？"_s) == Reply::Yes;
    });
    const auto changeItems = [this](bool (*change)(CKORDIADoc &, QWidget *)) {
        m_list->TakeEditing();
        const std::vector<InfoContent> typed = ChangedContents();
        if (!change(m_cabinet, this))
            return;
        const QString spec = m_spec->toPlainText(), comment = m_comment->toPlainText();
        (void)Load();
        m_list->Retype(typed);
        m_spec->setPlainText(spec);
        m_comment->setPlainText(comment);
        UpdateOkButton();
    };
    connect(editItems, &QPushButton::clicked, this, [changeItems] { changeItems(EditAdditionalItems); });
    connect(changePattern, &QPushButton::clicked, this, [changeItems] { changeItems(ChangeInfoPattern); });
    UpdateOkButton();
    m_list->setFocus();
    ResizeWithinScreen(*this, sizeHint() + QSize(0, 60)); // the list is what needs room
}

Result<> CInfoLumpInputDlg::Load()
{
    CKdDatabase &db = m_cabinet.Db();
    return Answer([&] {
        std::vector<InfoContent> shown;
        for (const InfoItemRecord &info : Need(DB2_GetInfoItemAttr(db))) {
            const std::map<ItemId, QString> contents = Need(DB2_GetInfoItemConS(db, m_items, info.InfoName));
            const auto valueOf = [&contents](ItemId item) {
                const auto found = contents.find(item);
                return found == contents.end() ? QString() : found->second;
            };
            const QString first = valueOf(m_items.front());
            const bool shared = std::ranges::all_of(m_items, [&](ItemId item) { return valueOf(item) == first; });
            m_common[info.InfoName] = shared ? first : QString();
            shown.push_back({info.InfoName, info.Attribute, m_common[info.InfoName]});
        }
        m_list->SetContents(shown);
        std::optional<ItemRecord> first;
        bool sameSpec = true, sameComment = true;
        for (const ItemId id : m_items) {
            const ItemRecord item = Need(DB2_DBGetItem(db, id));
            if (!first)
                first = item;
            sameSpec = sameSpec && item.Spec == first->Spec;
            sameComment = sameComment && item.Comment == first->Comment;
        }
        m_commonSpec = sameSpec ? first->Spec : QString();
        m_commonComment = sameComment ? first->Comment : QString();
        m_spec->setPlainText(m_commonSpec);
        m_comment->setPlainText(m_commonComment);
    });
}

std::vector<InfoContent> CInfoLumpInputDlg::ChangedContents() const
{
    std::vector<InfoContent> changed;
    for (const InfoContent &content : m_list->GetContents()) {
        if (m_list->IsTyped(content.InfoName))
            changed.push_back(content);
    }
    return changed;
}

bool CInfoLumpInputDlg::HoldsWork() const
{
    return !ChangedContents().empty() || m_spec->toPlainText() != m_commonSpec ||
           m_comment->toPlainText() != m_commonComment;
}

void CInfoLumpInputDlg::accept()
{
    m_list->TakeEditing();
    CKdDatabase &db = m_cabinet.Db();
    const Result<> written = Change(db, [&] {
        for (const InfoContent &content : ChangedContents()) {
            std::map<ItemId, QString> all;
            for (const ItemId item : m_items)
                all.emplace(item, content.Contents);
            TaskProgress progress(m_progress, u"情報内容登録中..."_s);
            Need(DB2_EditInfoItemConAllComitem(db, content.InfoName, all, progress));
        }
        if (const QString spec = m_spec->toPlainText(); spec != m_commonSpec)
            Need(DB2_RegistSpecManyID(db, m_items, NormalizeDigits(spec)));
        if (const QString comment = m_comment->toPlainText(); comment != m_commonComment)
            Need(DB2_RegistCommentManyID(db, m_items, NormalizeDigits(comment)));
    });
    if (!ShowFailure(this, written))
        QDialog::accept();
}

} // namespace album
