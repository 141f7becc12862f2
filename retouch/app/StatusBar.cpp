/*
 * Shows a hint, the colour under the pointer, its position and the page's size and resolution.
 * ShowPage keeps the page, the pointer and the zero point, and Update fills the panes from these
 * and the engine, whose change signals lead to the same Update. SetOptions chooses the unit and
 * the colour notations and ends in Update as well. A right click on a pane comes in through
 * eventFilter, which opens a menu of commands for it.
 */
#include "retouch/app/StatusBar.h"

#include "common/ColorButton.h"
#include "common/Labels.h"
#include "common/Look.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "imaging/engine/Texts.h"

#include <QContextMenuEvent>
#include <QPainter>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int unitMenu = 214, colourMenu = 215;

QPixmap ColourSample(const QColor &color)
{
    QPixmap sample(12, 12);
    QPainter painter(&sample);
    PaintColorSwatch(&painter, sample.rect(), color, lookColours().softText);
    return sample;
}

} // namespace

CQXStatusBar::CQXStatusBar(Engine &engine, CommandRegistry &commands)
    : m_engine(engine), m_commands(commands), m_hint(new CutLabel)
{
    m_hint->setForegroundRole(QPalette::PlaceholderText);
    addWidget(m_hint, 1);
    for (QLabel **part : {&m_sample, &m_colours[0], &m_colours[1], &m_position, &m_size, &m_resolution}) {
        *part = new QLabel;
        // The sample has no margin, so that it stands right beside the text of its colour.
        if (part != &m_sample)
            (*part)->setContentsMargins(0, 0, 16, 0);
        (*part)->installEventFilter(this);
        addPermanentWidget(*part);
    }
    m_progress = new StatusProgress(this);
    // Must come after the loop, since it writes to the labels made there. No page is set yet, so
    // its Update returns at once.
    SetOptions({});
    // Whatever changes the page changes what is told of it.
    const CQXImageManager &images = engine.images;
    // A change to any image leads here, not only to the one shown; Update reads everything afresh,
    // so it needs none of the signals' arguments.
    connect(&images, &CQXImageManager::pageUpdated, this, &CQXStatusBar::Update);
    connect(&images, &CQXImageManager::imageUpdated, this, &CQXStatusBar::Update);
    connect(&images, &CQXImageManager::layerUpdated, this, &CQXStatusBar::Update);
    connect(&images, &CQXImageManager::layerInfoUpdated, this, &CQXStatusBar::Update);
}

void CQXStatusBar::SetOptions(const AppOptions &options)
{
    m_unit = options.Unit();
    for (int i = 0; i < 2; ++i) {
        m_kinds[i] = PixelColorInfo(options.colorInfo[i]);
        m_colours[i]->setVisible(m_kinds[i] != PixelColorInfo::Hidden || i == 0); // the first keeps its menu in reach
    }
    const TextTable &texts = TextTable::shared();
    m_size->setToolTip(texts.text(158).replace(u"%s"_s, GetUnitName(m_unit)));
    m_position->setToolTip(texts.text(159).replace(u"%s"_s, GetUnitName(m_unit)));
    // Panes keep their places while the pointer is elsewhere: their menus must be reached.
    m_position->setMinimumWidth(fontMetrics().horizontalAdvance(u"x: 00000 y: 00000"_s) + 16);
    // The 16 is the right margin given to the label in the constructor. A longer text still widens
    // the pane, as this is only a minimum.
    m_colours[0]->setMinimumWidth(fontMetrics().horizontalAdvance(u"R:000 G:000 B:000"_s) + 16);
    Update();
}

// Converts with the page's own resolution and keeps six significant digits: 12.50 becomes 12.5. It
// reads m_page, so a page must be set.
QString CQXStatusBar::Length(double pixels) const
{
    const LengthValue value(m_engine.images.GetPageInfo(m_page).pxPerMeter, pixels);
    return QString::number(PixelsToUnit(value, m_unit), 'g', 6);
}

void CQXStatusBar::Clear()
{
    m_page = PageId::None;
    for (QLabel *part : {m_sample, m_colours[0], m_colours[1], m_position, m_size, m_resolution})
        part->clear();
}

void CQXStatusBar::ShowPage(PageId page, std::optional<QPointF> pointer, QPointF origin)
{
    m_page = page;
    m_pointer = pointer;
    m_origin = origin;
    Update();
}

void CQXStatusBar::Update()
{
    if (m_page == PageId::None)
        return;
    // The page may have gone since ShowPage; without a parent image it is forgotten and the panes
    // are emptied.
    if (m_engine.images.GetParentImage(m_page) == ImageId::None)
        return Clear();
    const PageInfo info = m_engine.images.GetPageInfo(m_page);
    const QPointF place = m_pointer.value_or(QPointF(-1, -1));
    // Floor, not a plain cast: -0.5 must become -1, left of the page, where a cast would give
    // pixel 0.
    const QPoint at(int(std::floor(place.x())), int(std::floor(place.y())));
    const auto pixel = m_engine.images.GetPagePixel(m_page, at);
    m_sample->setPixmap(pixel && m_kinds[0] != PixelColorInfo::Hidden ? ColourSample(pixel->color) : QPixmap());
    for (int i = 0; i < 2; ++i) {
        const PixelColorInfo kind = m_kinds[i] == PixelColorInfo::ImageMode
                                        ? GetImageColorModel(m_engine.images, m_page, i == 0)
                                        : m_kinds[i];
        m_colours[i]->setText(pixel ? FormatColorText(kind, *pixel) : QString());
    }
    // In pixels the whole pixel counts, in other units the exact place: pointer 10.7 and zero
    // point 4 give 6 pixels, but the length of 6.7 pixels otherwise.
    const QPointF length = (m_unit == LengthUnit::Pixel ? QPointF(at) : place) - m_origin;
    m_position->setText(m_pointer ? u"x: %1 y: %2"_s.arg(Length(length.x()), Length(length.y())) : QString());
    m_size->setText(
        InLanguage(u"横:%1 x 縦:%2", u"W:%1 x H:%2").arg(Length(info.size.width()), Length(info.size.height())));
    // An inch has 0.0254 metres: 11811 pixels per metre give 299.9994, shown as 300.
    m_resolution->setText(u"%1 ppi"_s.arg(qRound(info.pxPerMeter * 0.0254)));
}

bool CQXStatusBar::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::ContextMenu || m_page == PageId::None)
        return QStatusBar::eventFilter(watched, event);
    const bool colour = watched == m_sample || watched == m_colours[0] || watched == m_colours[1];
    if (!colour && watched != m_position && watched != m_size)
        return QStatusBar::eventFilter(watched, event);
    // Set before the menu opens, so that a command chosen there can ask MenuPane. It is 1 for the
    // second colour pane and 0 for the others.
    m_menuPane = watched == m_colours[1];
    m_commands.refreshNow();
    if (const auto menu = makeContextMenu(colour ? colourMenu : unitMenu, m_commands))
        menu->exec(static_cast<QContextMenuEvent *>(event)->globalPos());
    return true;
}

} // namespace retouch
