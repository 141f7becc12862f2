/*
 * Looks into the file marked in a file dialog and prints the size, resolution, page count and bit
 * depth of one of its pages. A change of file comes in through the connections that Follow makes,
 * a change of page through ShowPage. Both end in ShowFile, which reads the file again and fits the
 * page field to it. The path shown last is kept, so a new page number or tick needs nothing from
 * the dialog.
 */
#include "retouch/dialogs/FileInfoPanel.h"

#include "common/DialogParts.h"
#include "imaging/engine/Texts.h"

#include <QFileDialog>
#include <QLabel>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

CFileInfoPanel::CFileInfoPanel(const CQXImageManager &images, Pages pages) : m_images(images), m_text(new QLabel)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    if (pages == Pages::AllOrOne) {
        m_all = new QCheckBox(InLanguage(u"すべてのページ(&L)", u"A&ll pages"));
        m_all->setChecked(true);
        layout->addWidget(m_all);
        connect(m_all, &QCheckBox::toggled, this, &CFileInfoPanel::ShowPage);
    }
    if (pages != Pages::Told) {
        m_page = new CNumEdit;
        m_page->SetDecimals(0);
        m_page->SetRange(1, 1);
        m_page->SetValue(1);
        m_count = new QLabel;
        auto *label = MakeLabel(InLanguage(u"ページ(&A):", u"P&age:"), m_page);
        layout->addLayout(InRow({label, m_page, m_count, {}}));
        connect(m_page, &CNumEdit::valueCommitted, this, &CFileInfoPanel::ShowPage);
    }
    layout->addWidget(m_text);
    ShowFile({});
}

void CFileInfoPanel::Follow(QFileDialog &dialog)
{
    if (m_all) // of several files all pages are taken
        connect(
            &dialog, &QFileDialog::currentChanged, this,
            [this, &dialog] {
                // Going back from several files to one leaves the tick as it is, so all pages stay
                // chosen until the user unticks them.
                const bool several = dialog.selectedFiles().size() > 1;
                m_all->setEnabled(!several);
                m_all->setChecked(several || m_all->isChecked());
            },
            Qt::QueuedConnection); // they are selected by then
    connect(&dialog, &QFileDialog::currentChanged, this, [this](const QString &path) {
        if (path == m_path)
            return;
        m_path = path;
        // A page number above 1 belonged to the last file. It goes back to 1, and ShowPage tells
        // the listeners of pageChosen; otherwise just the text follows.
        if (!m_page || m_page->GetInt() == 1)
            return ShowFile(path);
        m_page->SetValue(1);
        ShowPage();
    });
}

void CFileInfoPanel::ShowPage()
{
    ShowFile(m_path);
    emit pageChosen(m_path, std::max(1, GetPage()));
}

void CFileInfoPanel::ShowFile(const QString &path)
{
    m_path = path;
    // A folder or an empty path fails here, before the image manager is asked.
    const auto file = QFileInfo(path).isFile() ? m_images.GetImageInfoFromFile(path)
                                               : Result<FileImageInfo>(ErrorCode::NoSuchFile);
    // With all pages ticked GetPage gives 0, and the first page is described for them.
    const auto page = file ? m_images.GetPageInfoFromFile(path, std::max(1, GetPage()))
                           : Result<FilePageInfo>(file.error());
    if (m_page) {
        m_page->SetRange(1, file ? std::max(1, file->pageCount) : 1);
        m_page->setEnabled(file && file->pageCount > 1 && GetPage());
        m_count->setText(file ? u"/ %1"_s.arg(file->pageCount) : QString());
    }
    if (!page)
        return m_text->setText(u"\n\n\n\n"_s); // the room stays
    // Pixels per metre become pixels per inch: 11800 / 100 * 2.54 = 299.72, shown as 300.
    m_text->setText(NumberedText(762) + QString::number(page->size.width()) + NumberedText(767) + u'\n' +
                    NumberedText(763) + QString::number(page->size.height()) + NumberedText(767) + u'\n' +
                    NumberedText(764) + QString::number(qRound(page->pxPerMeter / 100 * 2.54)) + u" ppi\n"_s +
                    NumberedText(765) + QString::number(file->pageCount) + NumberedText(768) + u'\n' +
                    NumberedText(766) + QString::number(page->bits) + NumberedText(769));
}

} // namespace retouch
