/*
 * Asks whether a histogram report goes to a bitmap file, to the printer or to both, and for a
 * comment. The click handlers keep at least one of the two targets ticked, and Follow enables the
 * file fields and OK to match. GetChoice turns the fields into the result; accept uses the same
 * result to ask about overwriting, so the path asked about is the path returned.
 */
#include "retouch/dialogs/HistogramCaptureDlg.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "imaging/engine/Texts.h"

#include <QCheckBox>
#include <QFileInfo>
#include <QGridLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int longestComment = 400;

} // namespace

CHistogramCaptureDlg::CHistogramCaptureDlg(const HistogramCapture &first, QWidget *owner)
    : QDialog(owner), m_save(new QCheckBox(InLanguage(u"画像(&I)", u"&Image"))),
      m_print(new QCheckBox(InLanguage(u"印刷(&P)", u"&Print"))), m_path(new QLineEdit(first.path)),
      m_browse(MakeButton(InLanguage(u"参照(&B)...", u"&Browse..."))), m_comment(new QPlainTextEdit(first.comment))
{
    setWindowTitle(InLanguage(u"ヒストグラムキャプチャ", u"Histogram Capture"));
    // If neither target comes in ticked, the image is, so the rule of one target holds from the
    // start.
    m_save->setChecked(first.save || !first.print);
    m_print->setChecked(first.print);
    auto *group = new QGroupBox(InLanguage(u"キャプチャ", u"Capture"));
    auto *grid = new QGridLayout(group);
    grid->setHorizontalSpacing(Space::rows);
    grid->setVerticalSpacing(Space::rows);
    grid->addWidget(m_save, 0, 0, 1, 3);
    grid->addWidget(MakeLabel(InLanguage(u"ファイル名(&N):", u"File &name:"), m_path), 1, 0);
    grid->addWidget(m_path, 1, 1);
    grid->addWidget(m_browse, 1, 2);
    grid->addWidget(m_print, 2, 0, 1, 3);
    auto *label = MakeLabel(InLanguage(u"コメント(&C):", u"&Comment:"), m_comment);
    m_comment->setTabChangesFocus(true);
    m_comment->setFixedHeight(96);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    MakeColumn(this, {group, label, m_comment, buttons});
    setMinimumWidth(520);
    connect(m_browse, &QPushButton::clicked, this, &CHistogramCaptureDlg::Browse);
    connect(m_path, &QLineEdit::textChanged, this, &CHistogramCaptureDlg::Follow);
    // One of the two stays chosen.
    connect(m_save, &QCheckBox::clicked, this, [this] {
        // The signal is clicked, not toggled: ticking the other box from here does not set off its
        // handler in turn.
        if (!m_save->isChecked())
            m_print->setChecked(true);
        Follow();
    });
    connect(m_print, &QCheckBox::clicked, this, [this] {
        if (!m_print->isChecked())
            m_save->setChecked(true);
        Follow();
    });
    Follow();
}

void CHistogramCaptureDlg::Follow()
{
    m_path->setEnabled(m_save->isChecked());
    m_browse->setEnabled(m_save->isChecked());
    // A name is needed just for the file; a print alone can go ahead with the field empty.
    m_ok->setEnabled(!m_save->isChecked() || !m_path->text().trimmed().isEmpty());
}

void CHistogramCaptureDlg::Browse()
{
    FileDialogRequest request;
    request.save = true;
    request.title = NumberedText(309);
    request.folder = QFileInfo(m_path->text()).path();
    request.name = QFileInfo(m_path->text()).fileName();
    request.filters = u"Windows Bitmap (*.bmp)|*.bmp||"_s;
    // Cancel gives an empty path and leaves the field alone. A chosen path is remembered, so
    // accept does not ask about it again.
    if (const QString path = PromptFileName(this, request); !path.isEmpty())
        m_path->setText(m_browsed = path);
}

HistogramCapture CHistogramCaptureDlg::GetChoice() const
{
    QString path = m_path->text().trimmed();
    // "report" becomes "report.bmp", while "report.BMP" stays as it is.
    if (!path.endsWith(u".bmp"_s, Qt::CaseInsensitive))
        path += u".bmp"_s;
    return {m_save->isChecked(), m_print->isChecked(), path, m_comment->toPlainText().trimmed().left(longestComment)};
}

void CHistogramCaptureDlg::accept()
{
    // A name that was typed here has not been asked about yet.
    const QString path = GetChoice().path;
    // The completed path is compared: if "a.png" was picked, "a.png.bmp" differs from it and is
    // asked about. A refusal returns early and keeps the dialog open.
    if (m_save->isChecked() && path != m_browsed && !ConfirmOverwrite(this, path))
        return;
    QDialog::accept();
}

} // namespace retouch
