/*
 * Asks for new file names in two ways. The first dialog renames by itself, file by file: the
 * viewer reports the item shown, ShowName fills the fields, and Rename runs on the save button or
 * when the viewer wants to leave an item with a changed name. The second renames nothing; it
 * checks a name and a first number against all files, shows an example, and leaves both for its
 * caller to fetch. Both put the files through MayRename before they go ahead.
 */
#include "album/cabinet/FileChanges.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/dialogs/FileDialogs.h"
#include "album/dialogs/Notice.h"
#include "album/view/ItemViewer.h"
#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/Paths.h"
#include "platform/Text.h"

#include <QFileInfo>
#include <QFormLayout>
#include <QLabel>
#include <QRegularExpressionValidator>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int fieldWidth = 420;

// The button, the example and the renaming all read the fields through this, so they work on the
// same text.
QString nameIn(const CQXCharEdit &field)
{
    return NormalizeDigits(field.GetNormalizedText());
}

} // namespace

bool MayRename(QWidget *owner, const QStringList &files)
{
    // A folder that takes no files ends the loop at once, while read-only files are gathered for a
    // single question at the end. An empty list passes without one.
    QStringList readOnly;
    for (const QString &file : files) {
        if (!CanCreateFileInFolder(QFileInfo(file).path())) {
            AppMessageBox(owner, file + u"の名前は変更できません。\nフォルダが書き込み禁止になっています。"_s,
                          QMessageBox::Warning);
            return false;
        }
        if (!QFileInfo(file).permission(QFile::WriteUser) && !QFileInfo(file).permission(QFile::WriteOwner))
            readOnly += file;
    }
    if (readOnly.isEmpty())
        return true;
    // With one file in all, it must be the read-only one, so it can be named.
    return AskYesNo(owner, files.size() == 1
                               ? readOnly.first() + u"は読み取り専用です。名前を変更してもよろしいですか。"_s
                               : u"読み取り専用が含まれています。名前を変更してもよろしいですか。"_s) == Reply::Yes;
}

// ---- One after another

CChangeFileNameDlg::CChangeFileNameDlg(CKORDIADoc &cabinet, const ItemIds &items, int first,
                                       const AlbumOptions &options, QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_viewer(new ItemViewer(cabinet, items, options)), m_old(new QLabel),
      m_ending(new QLabel), m_new(new CQXCharEdit)
{
    setWindowTitle(u"ファイル名の変更"_s);
    m_new->SetFileName(true);
    m_new->setFixedWidth(fieldWidth);
    m_old->setTextInteractionFlags(Qt::TextSelectableByMouse);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(u"変更前のファイル名:"_s, m_old);
    fields->addRow(MakeLabel(u"変更後のファイル名(&F):"_s, m_new), InRow({m_new, m_ending, {}}));
    auto *buttons = new QDialogButtonBox;
    m_save = buttons->addButton(u"保存(&S)"_s, QDialogButtonBox::ActionRole);
    buttons->addButton(u"閉じる(&C)"_s, QDialogButtonBox::RejectRole);
    m_save->setDefault(true);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_save, &QPushButton::clicked, this, &CChangeFileNameDlg::Rename);
    // A name that differs only in upper and lower case counts as unchanged. The button's state
    // also tells MayLeave whether there is something to save.
    connect(m_new, &QLineEdit::textChanged, this, [this] {
        m_save->setEnabled(
            m_new->IsTextAllowed() &&
            nameIn(*m_new).compare(QFileInfo(m_viewer->GetPath()).completeBaseName(), Qt::CaseInsensitive) != 0);
    });

    InColumn(this, {fields, {m_viewer, 1}, buttons}, Space::around,
             QMargins(Space::around, Space::rows, Space::around, Space::around));
    setWindowState(Qt::WindowMaximized);
    // Connected before the first ShowItem, so that the fields are filled for that item too.
    connect(m_viewer, &ItemViewer::itemShown, this, &CChangeFileNameDlg::ShowName);
    m_viewer->SetMayLeave([this] { return MayLeave(); });
    m_viewer->ShowItem(first);
    m_new->setFocus();
}

void CChangeFileNameDlg::ShowName()
{
    const QFileInfo file(m_viewer->GetPath());
    m_old->setText(file.fileName());
    // Only the last ending is kept apart: "a.tar.gz" gives "a.tar" to edit and ".gz" beside it.
    m_ending->setText(file.suffix().isEmpty() ? QString() : u'.' + file.suffix());
    m_new->SetValidText(file.completeBaseName());
    m_new->setText(file.completeBaseName());
    m_new->selectAll();
    // Set by hand, because setText sends no textChanged when the next file's name equals the text
    // already there.
    m_save->setEnabled(false);
}

// The next file takes the typed name along, so that one after another can be typed.
bool CChangeFileNameDlg::MayLeave()
{
    // An entry that is not allowed is put right and the item stays, so the user sees what
    // happened.
    if (!m_new->Validate()) {
        m_new->Recover();
        return false;
    }
    // With the button off nothing has changed and the way is free; otherwise the item is left only
    // if renaming works.
    return !m_save->isEnabled() || Rename();
}

bool CChangeFileNameDlg::Rename()
{
    const QString path = m_viewer->GetPath(), name = nameIn(*m_new);
    // The typed name stays after this refusal so that it can be corrected, while the two below go
    // back to the file's present name.
    if (!CheckFileNameChars(this, QFileInfo(WithName(path, name)).fileName()))
        return false;
    if (!MayRename(this, {path})) {
        ShowName();
        return false;
    }
    if (ShowFailure(this, RenameFiles(m_cabinet, {{path, WithName(path, name)}}), path)) {
        ShowName();
        return false;
    }
    // The same item again, now under its new path; itemShown leads to ShowName, which turns the
    // save button off.
    m_viewer->ShowItem(m_viewer->GetIndex());
    ShowNotice(this, u"リネームしました。"_s);
    return true;
}

// accept and reject both end here, so the viewer is stopped before the dialog closes either way.
void CChangeFileNameDlg::done(int result)
{
    m_viewer->Stop();
    QDialog::done(result);
}

// ---- In a series

CChangeFileNameWithSerialNumberDlg::CChangeFileNameWithSerialNumberDlg(const QStringList &files, QWidget *parent)
    : QDialog(parent), m_files(files), m_name(new CQXCharEdit), m_number(new CQXCharEdit), m_example(new QLabel)
{
    setWindowTitle(u"ファイルの連番変更"_s);
    m_name->SetFileName(true);
    m_name->SetAllowEmpty(true); // the number alone is a name
    m_number->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[0-9０-９]{0,6}"_s), m_number));
    m_number->setText(u"0000"_s);
    m_number->setAlignment(Qt::AlignRight);
    m_number->setFixedWidth(90);
    m_example->setForegroundRole(QPalette::PlaceholderText);
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(Space::around);
    fields->addRow(u"ファイル名(&F):"_s, m_name);
    fields->addRow(u"開始番号(&N):"_s, m_number);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    InColumn(this, {fields, m_example, buttons});
    for (const CQXCharEdit *field : {m_name, m_number})
        connect(field, &QLineEdit::textChanged, this, &CChangeFileNameWithSerialNumberDlg::Update);
    // The first number was set before the connections were made, so the example and OK need this
    // first call.
    Update();
    setMinimumWidth(fieldWidth);
}

QString CChangeFileNameWithSerialNumberDlg::GetName() const
{
    return nameIn(*m_name);
}

QString CChangeFileNameWithSerialNumberDlg::GetFirstNumber() const
{
    return nameIn(*m_number);
}

void CChangeFileNameWithSerialNumberDlg::Update()
{
    const bool good = m_name->IsTextAllowed() && m_number->IsTextAllowed();
    m_ok->setEnabled(good);
    // Fields that are not allowed become an error here, so they share the branch below with a
    // series that cannot be formed.
    const auto names = good ? NameInSeries(m_files, GetName(), GetFirstNumber()) : ErrorCode::BadArgument;
    if (!names) {
        // A space instead of nothing keeps the line's height, so the dialog does not jump.
        m_example->setText(u" "_s);
        return;
    }
    const auto nameOf = [](const FileMove &move) { return QFileInfo(move.to).fileName(); };
    m_example->setText(names->size() == 1 ? nameOf(names->front())
                                          : nameOf(names->front()) + u"  ～  "_s + nameOf(names->back()));
}

void CChangeFileNameWithSerialNumberDlg::accept()
{
    // Worked out again for the error text, which Update leaves unshown. If MayRename says no, the
    // dialog stays open with the input.
    if (const auto names = NameInSeries(m_files, GetName(), GetFirstNumber()); !names) {
        AppMessageBox(this, names.error().text, QMessageBox::Warning);
        m_number->setFocus();
    } else if (MayRename(this, m_files)) {
        QDialog::accept();
    }
}

} // namespace album
