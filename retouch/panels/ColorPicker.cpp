/*
 * Draws the foreground and background colours with their two small marks, and changes the colours
 * through commands. A mouse press is mapped to an area and runs that area's command from the
 * registry, so the mouse takes the same path as anything else that runs the command. The colours
 * live in the engine's settings and no copy is kept here. Changes made here go through Set, which
 * writes both colours and announces them; painting and tooltips read the settings afresh.
 */
#include "retouch/panels/ColorPicker.h"

#include "common/ColorButton.h"
#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/commands/Cmd.h"
#include "retouch/dialogs/ColPaletteDlg.h"

#include <QColorDialog>
#include <QHelpEvent>
#include <QPainter>
#include <QToolTip>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// Indexed by Area, with an empty rectangle for Nothing. The two large squares overlap where x is
// 22 to 39 and y is 24 to 41, which is why the order of painting and of hit testing matters.
constexpr QRect places[] = {{}, {2, 4, 38, 38}, {22, 24, 38, 38}, {46, 4, 16, 16}, {2, 46, 16, 16}};

} // namespace

CQXColorPicker::CQXColorPicker(engine::Engine &engine, CommandRegistry &commands)
    : m_engine(engine), m_commands(commands)
{
    setFixedSize(sizeHint());
    EngineSettings &settings = m_engine.images.settings();
    commands.bind(Cmd::ChangePaintColor, [this] { Ask(Cmd::ChangePaintColor); });
    commands.bind(Cmd::ChangeBackColor, [this] { Ask(Cmd::ChangeBackColor); });
    // These two go straight to Set: they open no dialog and do not emit colorChosen.
    commands.bind(Cmd::InitPaintColor, [this] { Set(Qt::black, Qt::white); });
    commands.bind(Cmd::FlipPaintColor, [this, &settings] { Set(settings.background, settings.paint); });
    connect(&m_engine.events, &CQXEventManager::updated, this, [this](Update what) {
        if (what == Update::PaintColors)
            update();
    });
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, qOverload<>(&QWidget::update));
    connect(&m_engine.events, &CQXEventManager::overlayChanged, this, qOverload<>(&QWidget::update)); // the pipette
}

void CQXColorPicker::Set(QColor paint, QColor background)
{
    EngineSettings &settings = m_engine.images.settings();
    settings.paint = paint;
    settings.background = background;
    // The settings are written before the event goes out, so that listeners read the new colours.
    m_engine.events.NotifyUpdate(Update::PaintColors);
    update();
}

QColor CQXColorPicker::Choose(engine::Engine &engine, QColor before, QWidget *owner)
{
    // Only a page in Indexed mode gets the palette dialog. Without a page in front, or in another
    // mode, the general colour dialog serves. The result is an invalid colour on cancel in both
    // cases.
    const PageId page = engine.images.GetActivePage(engine.images.GetActiveImage());
    if (page == PageId::None || engine.images.GetPageInfo(page).format.mode != ColorMode::Indexed)
        return QColorDialog::getColor(before, owner);
    CColPaletteDlg dialog(engine, page, before, owner); // such a page has no other colours
    return dialog.exec() == QDialog::Accepted ? dialog.GetColor() : QColor();
}

void CQXColorPicker::Ask(int command)
{
    const EngineSettings &settings = m_engine.images.settings();
    const bool paint = command == Cmd::ChangePaintColor;
    const QColor chosen = Choose(m_engine, paint ? settings.paint : settings.background, window());
    // A cancelled dialog leaves both colours as they are and emits nothing.
    if (!chosen.isValid())
        return;
    // The colour that was not asked for is read here, after the dialog has closed, and written
    // back unchanged.
    paint ? Set(chosen, settings.background) : Set(settings.paint, chosen);
    emit colorChosen(command, chosen);
}

CQXColorPicker::Area CQXColorPicker::HitTest(QPoint at) const
{
    // The first match wins, so a point in the overlap, such as (30, 30), belongs to the
    // foreground.
    for (const Area area : {Foreground, Background, Swap, Reset}) // the foreground lies above
        if (places[area].contains(at))
            return area;
    return Nothing;
}

void CQXColorPicker::paintEvent(QPaintEvent *)
{
    const EngineSettings &settings = m_engine.images.settings();
    QPainter painter(this);
    // The background is painted first so that the foreground covers it. Each square is three
    // fills, one pixel further in each time: a frame, a white ring, then a colour field of 34 by
    // 34.
    for (const auto &[area, color] : {std::pair{Background, settings.background}, {Foreground, settings.paint}}) {
        painter.fillRect(places[area], lookColours().softText);
        painter.fillRect(places[area].adjusted(1, 1, -1, -1), Qt::white);
        painter.fillRect(places[area].adjusted(2, 2, -2, -2), color);
    }
    Icon(u"swap-colors"_s).paint(&painter, places[Swap]);
    const QRect reset = places[Reset];
    painter.setPen(lookColours().softText);
    // Two squares of 9 by 9 pixels in a mark of 16, white at the lower right and black at the
    // upper left. Black comes last and covers the corner where they meet. The outline is given one
    // pixel less because drawRect reaches one pixel beyond the size of its rectangle.
    painter.fillRect(reset.adjusted(6, 6, -1, -1), Qt::white);
    painter.drawRect(reset.adjusted(6, 6, -2, -2));
    painter.fillRect(reset.adjusted(1, 1, -6, -6), Qt::black);
}

void CQXColorPicker::mousePressEvent(QMouseEvent *event)
{
    // Indexed by Area: the order has to match the enum, and the 0 for Nothing is never run.
    const int commands[] = {0, Cmd::ChangePaintColor, Cmd::ChangeBackColor, Cmd::FlipPaintColor, Cmd::InitPaintColor};
    if (const Area area = HitTest(event->pos()); area != Nothing && event->button() == Qt::LeftButton)
        m_commands.execute(commands[area]);
}

bool CQXColorPicker::event(QEvent *event)
{
    // Only tooltips are handled here. Other events have to reach QWidget, or painting and mouse
    // presses would stop working.
    if (event->type() != QEvent::ToolTip)
        return QWidget::event(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const Area area = HitTest(help->pos());
    if (area == Nothing) {
        QToolTip::hideText();
        return true;
    }
    const EngineSettings &settings = m_engine.images.settings();
    const QColor color = area == Background ? settings.background : settings.paint;
    QString text = NumberedText(146 + area);
    // Each round fills the first placeholder that is left, so the text receives red, green and
    // blue in that order. A text without placeholders stays as it is.
    for (const int part : {color.red(), color.green(), color.blue()})
        if (const qsizetype at = text.indexOf(u"%3d"_s); at >= 0)
            text.replace(at, 3, QString::number(part));
    QToolTip::showText(help->globalPos(), text, this);
    return true;
}

} // namespace retouch
