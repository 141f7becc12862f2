#include "editor/dialogs/program/DocSaveDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;

CDocSaveDlg::CDocSaveDlg(const QString &path, const QString &boardFolder, const QString &filter, QWidget *parent)
    : QDialog(parent), m_folder(boardFolder), m_filter(filter), m_name(new QLineEdit(path))
{
    setWindowTitle(u"ドキュメントの保存"_s);
    m_name->setMinimumWidth(360);
    m_name->setSelection(0, int(path.lastIndexOf(u'.'))); // typing replaces the name and keeps its kind
    auto *browse = new QPushButton(u"参照"_s);
    browse->setAutoDefault(false);
    connect(browse, &QPushButton::clicked, this, &CDocSaveDlg::OnBrowse);
    auto *row = new QHBoxLayout;
    row->addWidget(m_name, 1);
    row->addWidget(browse);
    auto *form = new QFormLayout;
    form->addRow(u"ファイル名:"_s, row);
    auto *place = new QLabel;
    place->setObjectName(u"place"_s);
    place->setTextFormat(Qt::PlainText);
    place->setWordWrap(true);
    form->addRow(u"保存先:"_s, place);
    const auto showPlace = [this, place] { place->setText(QDir::toNativeSeparators(QFileInfo(GetPathName()).path())); };
    connect(m_name, &QLineEdit::textChanged, this, showPlace);
    showPlace();
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around);
    layout->addLayout(form);
    layout->addWidget(MakeOkCancel(this));
}

QString CDocSaveDlg::GetPathName() const
{
    const QString name = m_name->text().trimmed();
    const QString path = QDir::cleanPath(QDir(m_folder).filePath(name)); // a full path stays one
    const QString suffix = QFileInfo(name).suffix();
    const bool known = !suffix.isEmpty() && m_filter.contains(u"*."_s + suffix, Qt::CaseInsensitive);
    const QString standard = m_filter.section(u'|', 1, 1).section(u';', 0, 0).mid(1); // of "*.dmt;*.tmt"
    return name.isEmpty() || known ? path : path + standard;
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
    m_embed = false;
    const QString path = GetPathName();
    if (const QString reason = m_refuse ? m_refuse(path) : QString(); !reason.isEmpty()) {
        AppMessageBox(this, reason, QMessageBox::Warning);
        m_name->setFocus();
        return;
    }
    if (m_name->text().trimmed().isEmpty() || !CheckFileNameChars(this, QFileInfo(path).fileName()) ||
        ConfirmOverwrite(this, path) == Overwrite::Refused || (BreaksLinks() && !AskToEmbed())) {
        m_name->setFocus();
        return;
    }
    QDialog::accept();
}
