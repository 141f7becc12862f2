/*
 * Holds the colours of the looks, spreads the chosen one over the application and keeps windows
 * within the room of their screens. applyLook stores the choice first; from then on lookColours
 * hands out its row, both to the palette built here and to the style while it paints. The palette
 * translates that row into Qt's roles for widgets that ask QPalette. The functions for windows
 * share one estimate of title and borders, since the sizes they set do not include these.
 */
#include "common/Look.h"

#include "common/Composition.h"
#include "common/LookParts.h"
#include "common/LookStyle.h"
#include "platform/Language.h"

#include <QApplication>
#include <QFontDatabase>
#include <QPalette>
#include <QScreen>
#include <QWidget>

#include <array>

using namespace Qt::StringLiterals;

namespace {

// clang-format off
const std::array<LookColours, lookCount> looks = {{
    // window  panel     bar       line      text      softText  accent    soft      mark      desk      iconLine  iconFill
    {0xf2f0eb, 0xffffff, 0xf8f6f2, 0xd3cfc6, 0x26241f, 0x716c62, 0x24477a, 0xdde4ef, 0xc9772b, 0xc6c2b9, 0x403d36, 0xcdd9ea}, // Office 2000
    {0xf4f3ee, 0xffffff, 0xfbfaf7, 0xd8d5ca, 0x25262a, 0x6f6d66, 0x2f62b5, 0xdce6f8, 0xd9822b, 0xcbc9c0, 0x3f4450, 0xcbdcf7}, // Office XP
    {0xeef3fb, 0xffffff, 0xf6f9fe, 0xc9d6ea, 0x1f2a3d, 0x60708a, 0x2b5ea7, 0xfbe6c4, 0xe07b1a, 0xbccbe2, 0x34486b, 0xc8dcf6}, // Office 2003
    {0xf3f3f3, 0xffffff, 0xfafafa, 0xd6d6d6, 0x202020, 0x6a6a6a, 0x0f62ac, 0xdcebf8, 0xd9822b, 0xcccccc, 0x3c3f44, 0xcfe2f4}, // Windows
    {0xf1f1ec, 0xffffff, 0xf8f8f4, 0xd2d1c6, 0x24262b, 0x6c6c66, 0x4a6496, 0xe1e7f2, 0xd08a2e, 0xc5c5bb, 0x3f4553, 0xd3dcec}, // Visual Studio 2005
    {0xf4f5f7, 0xffffff, 0xfbfbfc, 0xd5d9e0, 0x23272f, 0x6b7280, 0x2f6f8f, 0xdcebf1, 0xd9822b, 0xc9ced6, 0x3d4654, 0xcfe3ec}, // 青
    {0x2b2f36, 0x22262c, 0x31363e, 0x474d58, 0xe6e9ee, 0xa3abb8, 0x6db3d6, 0x2c4351, 0xe8943f, 0x1a1d21, 0xd3d9e2, 0x46677a}, // 黒
    {0xf3f4f5, 0xffffff, 0xfbfbfb, 0xd7d9dc, 0x25282c, 0x70757c, 0x566b80, 0xe3e8ed, 0xcf8438, 0xcdd0d4, 0x41474f, 0xd9e0e7}, // 銀
    {0xf0f7f7, 0xffffff, 0xf9fcfc, 0xcbdedf, 0x1f2c2e, 0x5f7679, 0x13797f, 0xd4eeee, 0xdb7f35, 0xc0d3d5, 0x33494d, 0xc3e7e8}, // アクア
}};
// clang-format on

Look active = Look::Blue;

// setColor without a group fills the active, inactive and disabled colours alike. The disabled
// ones are therefore overwritten at the end, and would be lost if they were set earlier.
QPalette palette(const LookColours &c)
{
    QPalette p;
    const QColor faint = mixed(c.softText, c.window, 0.45);
    p.setColor(QPalette::Window, c.window);
    p.setColor(QPalette::WindowText, c.text);
    p.setColor(QPalette::Base, c.panel);
    p.setColor(QPalette::AlternateBase, mixed(c.panel, c.window, 0.6));
    p.setColor(QPalette::Text, c.text);
    p.setColor(QPalette::Button, c.bar);
    p.setColor(QPalette::ButtonText, c.text);
    p.setColor(QPalette::BrightText, c.panel);
    p.setColor(QPalette::Light, c.panel);
    p.setColor(QPalette::Midlight, mixed(c.panel, c.line, 0.5));
    p.setColor(QPalette::Mid, c.line);
    p.setColor(QPalette::Dark, mixed(c.line, c.softText, 0.5));
    p.setColor(QPalette::Shadow, c.softText);
    p.setColor(QPalette::Highlight, c.accent);
    p.setColor(QPalette::HighlightedText, c.panel);
    p.setColor(QPalette::Link, c.accent);
    p.setColor(QPalette::LinkVisited, c.accent);
    p.setColor(QPalette::ToolTipBase, c.panel);
    p.setColor(QPalette::ToolTipText, c.text);
    p.setColor(QPalette::PlaceholderText, mixed(c.softText, c.panel, 0.25));
    for (auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::Shadow})
        p.setColor(QPalette::Disabled, role, faint);
    p.setColor(QPalette::Disabled, QPalette::Base, c.window);
    p.setColor(QPalette::Disabled, QPalette::Highlight, c.line);
    p.setColor(QPalette::Disabled, QPalette::HighlightedText, c.text);
    return p;
}

// The first of these that is installed: the system's general font may have no Japanese characters of its own.
QFont interfaceFont()
{
    // If none of the families below is installed, this one stays.
    QFont font = QFontDatabase::systemFont(QFontDatabase::GeneralFont);
    for (const QString &family : {u"Noto Sans CJK JP"_s, u"Yu Gothic UI"_s, u"Meiryo UI"_s, u"Hiragino Sans"_s})
        if (QFontDatabase::hasFamily(family)) {
            font.setFamilies({family});
            break;
        }
    // In pixels, so that the height does not follow the desktop's setting for points.
    font.setPixelSize(12);
    return font;
}

} // namespace

void applyLook(Look look)
{
    // Must come first: lookColours below reads it to build the palette.
    active = look;
    SetLanguage(GetLanguage());
    WatchComposition();
    // A second call keeps the style that is there, as it reads the colours anew while painting.
    // The application owns the style it is given.
    if (!qobject_cast<LookStyle *>(QApplication::style()))
        QApplication::setStyle(new LookStyle);
    // Fonts of the desktop would be cut off. Larger texts come with the scale of the screen, which widens all else.
    QApplication::setDesktopSettingsAware(false);
    QApplication::setFont(interfaceFont());
    QApplication::setPalette(palette(lookColours()));
    // The style also paints with colours that are in no palette, so a repaint is asked for in any
    // case.
    for (QWidget *window : QApplication::topLevelWidgets())
        window->update();
}

Look currentLook()
{
    return active;
}

const LookColours &lookColours()
{
    // The value of the enum is the row, so both must keep the same order: Blue is 5 and takes the
    // sixth row. A reference kept over a change of look still shows the old row.
    return looks[size_t(active)];
}

// Title and borders, which are not known before a window is shown.
static constexpr QMargins frame(4, 32, 4, 8);

// A screen with 1920 x 1040 available leaves 1912 x 1000.
QSize RoomFor(const QWidget &window)
{
    return window.screen()->availableSize().shrunkBy(frame);
}

void ResizeWithinScreen(QWidget &window, QSize wanted)
{
    window.resize(wanted.boundedTo(RoomFor(window)));
}

void KeepOnScreen(QWidget &window)
{
    QRegion desk;
    for (const QScreen *screen : QApplication::screens())
        desk += screen->availableGeometry();
    const QRect place = window.geometry();
    // Measured against the screens together, so a window that spans two neighbours stays where it
    // is.
    if (QRegion(place.marginsAdded(frame)).subtracted(desk).isEmpty())
        return;
    // Null when the middle of the window lies on no screen; then the window's own screen takes it.
    const QScreen *at = QApplication::screenAt(place.center());
    const QRect room = (at ? at : window.screen())->availableGeometry().marginsRemoved(frame);
    // Cut down first, so that the spare room is not negative: std::clamp needs its lower bound to
    // be no greater than the upper.
    const QSize size = place.size().boundedTo(room.size());
    const QSize spare = room.size() - size;
    const QPoint from = place.topLeft() - room.topLeft();
    // On a screen of 1920 x 1040 at 0,0 the room starts at 4,32. A window of 800 x 600 at 2500,100
    // has 1112 x 400 to spare, so its offset 2496,68 becomes 1112,68 and it lands at 1116,100.
    window.setGeometry(
        {room.topLeft() + QPoint(std::clamp(from.x(), 0, spare.width()), std::clamp(from.y(), 0, spare.height())),
         size});
}
