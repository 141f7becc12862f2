/*
 * Shows the sheets of a board in a dialog, one at a time, as a pixmap in a label within a scroll
 * area. ShowBoardOf fetches the sheets and picks the first to show; paging, zooming, fitting and
 * resizing then change the index or the zoom and end in PaintCurrent, which paints the picture
 * anew. m_page follows the sheet in view, so that a wish to print carries the page that the user
 * sees.
 */
#include "editor/export/PrintPreview.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/document/MultiDoc.h"

#include <QLabel>
#include <QPainter>
#include <QScrollArea>
#include <QToolBar>

using namespace Qt::StringLiterals;

namespace {
constexpr int margin = 24; // around the sheet
constexpr double zoomStep = 1.25, smallest = 0.02, largest = 1.2;
} // namespace

CPrintPreview::CPrintPreview(const QList<QAction *> &boardActions, QAction *close, QWidget *parent)
    : QDialog(parent), m_desk(new QScrollArea), m_paper(new QLabel), m_number(new QLabel)
{
    ResizeWithinScreen(*this, {1100, 760});
    auto *bar = new QToolBar;
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bar->addActions(boardActions);
    bar->addSeparator();
    m_back = bar->addAction(Icon(u"previous-page"_s), u"前のページ"_s, [this] { TurnTo(m_current - 1); });
    m_back->setShortcut(Qt::Key_PageUp);
    // Room for three digits on both sides keeps the buttons beside the number from moving while
    // the user turns pages.
    m_number->setMinimumWidth(m_number->fontMetrics().horizontalAdvance(u" 000 / 000 "_s));
    m_number->setAlignment(Qt::AlignCenter);
    bar->addWidget(m_number);
    m_on = bar->addAction(Icon(u"next-page"_s), u"次のページ"_s, [this] { TurnTo(m_current + 1); });
    m_on->setShortcut(Qt::Key_PageDown);
    bar->addSeparator();
    bar->addAction(Icon(u"fit-page"_s), u"全体表示"_s, this, &CPrintPreview::FitSheet);
    bar->addAction(Icon(u"zoom-in"_s), u"ズームアップ"_s, [this] { ZoomBy(zoomStep); });
    bar->addAction(Icon(u"zoom-out"_s), u"ズームダウン"_s, [this] { ZoomBy(1 / zoomStep); });
    bar->addSeparator();
    // m_page is null until ShowBoardOf has run, so that call has to come before the user can press
    // this.
    bar->addAction(Icon(u"print"_s), u"印刷..."_s, this, [this] { emit printWanted(*m_page); });
    bar->addAction(close);

    m_paper->setAlignment(Qt::AlignCenter);
    m_desk->setWidget(m_paper);
    m_desk->setWidgetResizable(true);
    m_desk->setFrameShape(QFrame::NoFrame);
    QPalette desk = m_desk->palette();
    desk.setColor(QPalette::Window, lookColours().desk);
    m_desk->setPalette(desk);
    InColumn(this, {bar, {m_desk, 1}}, 0, QMargins());
}

void CPrintPreview::ShowBoardOf(const CDrawDoc &page)
{
    setWindowTitle(u"印刷プレビュー - %1"_s.arg(page.GetBoard()->GetTitle()));
    m_sheets = PreviewSheets(*page.GetBoard());
    m_fitted = true;
    m_page = &page;
    const auto first = std::ranges::find(m_sheets, &page, &PrintSheet::page);
    // A page that has no sheet of its own lets the preview begin with the first one.
    TurnTo(first == m_sheets.end() ? 0 : int(first - m_sheets.begin()));
}

// The index is not checked here: the two actions are disabled at the ends and so keep it in the
// list. Without sheets it is 0, the text reads "0 / 0" and both actions are off.
void CPrintPreview::TurnTo(int sheet)
{
    m_current = sheet;
    m_number->setText(u"%1 / %2"_s.arg(std::min(m_current + 1, GetSheetCount())).arg(GetSheetCount()));
    m_back->setEnabled(m_current > 0);
    m_on->setEnabled(m_current + 1 < GetSheetCount());
    PaintCurrent();
}

void CPrintPreview::ZoomBy(double factor)
{
    // Must be cleared before painting, or PaintCurrent would replace the new zoom by the fitted
    // one.
    m_fitted = false;
    m_zoom = std::clamp(m_zoom * factor, smallest, largest);
    PaintCurrent();
}

void CPrintPreview::FitSheet()
{
    m_fitted = true;
    PaintCurrent();
}

void CPrintPreview::resizeEvent(QResizeEvent *event)
{
    QDialog::resizeEvent(event);
    PaintCurrent();
}

void CPrintPreview::PaintCurrent()
{
    if (m_sheets.isEmpty()) {
        m_paper->setText(NoPagesText());
        return;
    }
    const PrintSheet &sheet = m_sheets[m_current];
    m_page = sheet.page;
    // The size without scroll bars, so that the fit does not depend on whether they are shown at
    // the moment. In a tiny window it can be negative; the lower limit of the zoom then still
    // gives a picture.
    const QSizeF room = m_desk->maximumViewportSize() - QSize(2 * margin, 2 * margin);
    if (m_fitted)
        m_zoom = std::max(std::min(room.width() / sheet.size.width(), room.height() / sheet.size.height()), smallest);
    const double ratio = devicePixelRatioF();
    const QSize paper = (sheet.size * m_zoom).toSize(), whole = paper + QSize(2 * margin, 2 * margin);
    // Has the pixels of the screen: 800 x 600 at a ratio of 1.5 become 1200 x 900, while the
    // painter goes on counting in 800 x 600.
    QPixmap picture(whole * ratio);
    picture.setDevicePixelRatio(ratio);
    picture.fill(lookColours().desk);
    QPainter painter(&picture);
    const QRect place(QPoint(margin, margin), paper);
    // Four faint layers, each a pixel further down and right, add up to a shadow that fades
    // outwards; the white sheet then covers the rest of them.
    for (int i = 1; i <= 4; ++i)
        painter.fillRect(place.translated(i, i), QColor(0, 0, 0, 18));
    painter.fillRect(place, Qt::white);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Moved before scaling, so that the margin stays 24 pixels at any zoom. From here on a unit is
    // 0.1 mm of the sheet.
    painter.translate(margin, margin);
    painter.scale(m_zoom, m_zoom);
    PaintSheet(painter, sheet);
    painter.end();
    m_paper->setPixmap(picture);
}
