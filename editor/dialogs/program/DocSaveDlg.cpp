/*
 * Asks under which name a board is saved and whether its linked pictures must be embedded. The
 * name edit holds the state: the folder label and the list of kinds follow its text, and choosing
 * a kind rewrites its extension. OK runs the checks in accept, while OnBrowse relies on those of
 * the file dialog and closes through QDialog::accept. Both ask about embedding when the target
 * would break the links.
 */
#include "editor/dialogs/program/DocSaveDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/Paths.h"

#include <QComboBox>
#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

QString extensionOf(const QComboBox &kinds, int kind)
{
    return kinds.itemData(kind).toStringList().value(0).mid(1); // the first of "*.html", "*.htm"
}

} // namespace

CDocSaveDlg::CDocSaveDlg(const QString &path, const QString &boardFolder, const QString &filter, QWidget *parent)
    : QDialog(parent), m_folder(boardFolder), m_filter(filter), m_name(new QLineEdit(path)), m_kind(new QComboBox)
{
    setWindowTitle(u"ドキュメントの保存"_s);
    m_name->setMinimumWidth(360);
    m_name->setSelection(0, int(path.lastIndexOf(u'.'))); // typing replaces the name and keeps its kind
    QPushButton *browse = MakeButton(u"参照"_s);
    connect(browse, &QPushButton::clicked, this, &CDocSaveDlg::OnBrowse);
    auto *form = new QFormLayout;
    form->addRow(u"ファイル名:"_s, InRow({{m_name, 1}, browse}));
    const QStringList filters = filter.split(u'|');
    // "ボード(*.dmt)|*.dmt||" splits into a label, its patterns and two empty strings; the empty
    // label ends the loop. The patterns become the item's data, which KindOf searches.
    for (qsizetype i = 0; i + 1 < filters.size() && !filters[i].isEmpty(); i += 2)
        m_kind->addItem(filters[i], filters[i + 1].split(u';'));
    form->addRow(u"ファイルの種類:"_s, m_kind);
    // activated comes from the user's choice only, so setCurrentIndex in showTarget does not
    // rewrite the name.
    connect(m_kind, &QComboBox::activated, this, &CDocSaveDlg::TakeKind);
    auto *place = new QLabel;
    place->setObjectName(u"place"_s);
    place->setWordWrap(true);
    form->addRow(u"保存先:"_s, place);
    const auto showTarget = [this, place] {
        place->setText(QDir::toNativeSeparators(QFileInfo(GetPathName()).path()));
        // An unknown extension shows the first kind, the one GetPathName appends.
        m_kind->setCurrentIndex(std::max(0, KindOf(m_name->text())));
    };
    connect(m_name, &QLineEdit::textChanged, this, showTarget);
    // textEdited is not emitted by setText, so TakeTypedKind does not call itself.
    connect(m_name, &QLineEdit::textEdited, this, &CDocSaveDlg::TakeTypedKind);
    showTarget();
    MakeColumn(this, {form, MakeOkCancel(this)});
}

QString CDocSaveDlg::GetPathName() const
{
    const QString name = m_name->text().trimmed();
    const QString path = QDir::cleanPath(QDir(m_folder).filePath(name)); // a full path stays one
    // "計画 2.5階" has the suffix "5階", which no kind knows, so it is kept and the first kind's
    // extension follows it. A blank name gets none.
    return name.isEmpty() || KindOf(name) >= 0 ? path : path + extensionOf(*m_kind, 0);
}

int CDocSaveDlg::KindOf(const QString &name) const
{
    const QString pattern = u"*."_s + QFileInfo(name.trimmed()).suffix();
    for (int kind = 0; kind < m_kind->count(); ++kind)
        if (m_kind->itemData(kind).toStringList().contains(pattern, Qt::CaseInsensitive))
            return kind;
    return -1;
}

void CDocSaveDlg::TakeKind()
{
    QString name = m_name->text().trimmed();
    // Just a known extension is dropped: "a.dmt" becomes "a.html", but "計画 2.5階" keeps its dot and
    // becomes "計画 2.5階.html".
    if (KindOf(name) >= 0)
        name.truncate(name.lastIndexOf(u'.'));
    m_name->setText(name + extensionOf(*m_kind, m_kind->currentIndex()));
}

// An extension that is typed, too, takes the place of the one that was kept.
void CDocSaveDlg::TakeTypedKind(const QString &name)
{
    // The cursor parts what was typed from what was kept. Typing "b.dmt" over the name in "a.dmt"
    // gives "b.dmt.dmt" with the cursor at 5, and the kept ".dmt" goes.
    const QString typed = name.left(m_name->cursorPosition()), kept = name.mid(typed.size());
    if (kept.startsWith(u'.') && KindOf(kept) >= 0 && KindOf(typed) >= 0)
        m_name->setText(typed);
}

bool CDocSaveDlg::BreaksLinks() const
{
    const QString path = GetPathName();
    const bool hasLinks = !IsPptxFileExt(path) && !IsHtmlFileExt(path); // those take their files along
    return hasLinks && QFileInfo(path).dir() != QDir(m_folder);
}

bool CDocSaveDlg::AskToEmbed()
{
    m_embed = AskOkCancel(this, u"リンク画像を埋めこんで保存しますが、よろしいですか？"_s);
    return m_embed;
}

// The file dialog has asked before an existing file is replaced.
void CDocSaveDlg::OnBrowse()
{
    // Declining to embed opens the file dialog again with the name just chosen; an empty path ends
    // the loop and leaves this dialog open.
    for (;;) {
        FileDialogRequest request;
        request.save = true;
        request.title = u"名前を付けて保存"_s;
        request.folder = m_folder;
        request.name = QFileInfo(GetPathName()).fileName();
        request.filters = m_filter;
        request.refuse = m_refuse;
        const QString path = PromptFileName(this, request);
        if (path.isEmpty())
            return;
        // Must come before BreaksLinks, which reads the path from the edit.
        m_name->setText(path);
        if (!BreaksLinks() || AskToEmbed()) {
            QDialog::accept();
            return;
        }
    }
}

// A typed name is checked as a chosen one is.
void CDocSaveDlg::accept()
{
    // AskToEmbed is skipped in the board's own folder, so an earlier yes has to be cleared here.
    m_embed = false;
    const QString path = GetPathName();
    if (const QString reason = m_refuse ? m_refuse(path) : QString(); !reason.isEmpty()) {
        AppMessageBox(this, reason, QMessageBox::Warning);
        m_name->setFocus();
        return;
    }
    // The checks stop at the first failure, so no question is asked about a blank name, nor about
    // embedding once overwriting is declined.
    if (m_name->text().trimmed().isEmpty() || !CheckFileNameChars(this, QFileInfo(path).fileName()) ||
        !ConfirmOverwrite(this, path) || (BreaksLinks() && !AskToEmbed())) {
        m_name->setFocus();
        return;
    }
    QDialog::accept();
}
