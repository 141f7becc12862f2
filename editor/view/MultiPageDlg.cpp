/*
 * Asks which page of a picture file to take, with a list of the pages and a preview of the chosen
 * one. Each change in the list decodes that page afresh from the file, at the size of the preview.
 */
#include "editor/view/MultiPageDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QFileInfo>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace {
constexpr QSize previewSize(280, 200);
}

QStringList CMultiPageDlg::PageTexts(const QList<picture::PageInfo> &pages)
{
    QStringList texts;
    for (const picture::PageInfo &page : pages) {
        const QString number = QString::number(texts.size() + 1);
        texts += page.name.isEmpty() ? number + u"ページ"_s : number + u"   "_s + page.name;
    }
    return texts;
}

CMultiPageDlg::CMultiPageDlg(const QString &file, const QList<picture::PageInfo> &pages, QWidget *parent)
    : QDialog(parent), m_file(file), m_pages(pages), m_page(new QComboBox), m_preview(new QLabel)
{
    setWindowTitle(u"表示ページの選択"_s);
    auto *name = new QLabel;
    name->setText(name->fontMetrics().elidedText(QFileInfo(file).fileName(), Qt::ElideMiddle, previewSize.width()));
    m_page->addItems(PageTexts(pages));
    m_preview->setFrameShape(QFrame::StyledPanel);
    m_preview->setFixedSize(previewSize + QSize(4, 4));
    m_preview->setAlignment(Qt::AlignCenter);
    InColumn(this, {name, m_page, m_preview, Space::rows, MakeOkCancel(this)})
        ->setSizeConstraint(QLayout::SetFixedSize);
    connect(m_page, &QComboBox::currentIndexChanged, this, &CMultiPageDlg::ShowPreview);
    // The list chose its first entry before the signal was connected, so the first preview has to
    // be asked for here.
    ShowPreview();
    m_page->setFocus();
}

void CMultiPageDlg::ShowPreview()
{
    picture::Want want{.page = GetPage(), .over = Qt::white};
    // Counted in device pixels: at a ratio of 2 a square page is decoded at 400 by 400 and shown
    // at 200 by 200. A page that cannot be decoded leaves the preview empty.
    want.size = m_pages.value(want.page).size.scaled(previewSize * devicePixelRatioF(), Qt::KeepAspectRatio);
    QPixmap shown = QPixmap::fromImage(picture::decode(m_file, want).value_or(QImage()));
    shown.setDevicePixelRatio(devicePixelRatioF());
    m_preview->setPixmap(shown);
}
