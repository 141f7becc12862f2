#pragma once

#include <QColor>
#include <QIcon>
#include <QString>

class QWidget;

// The nine looks a user can choose. They are palettes over the same rules, so that nothing moves when one changes.
enum class Look { Office2000, OfficeXp, Office2003, Windows, VisualStudio2005, Blue, Black, Silver, Aqua };
inline constexpr int lookCount = 9;

struct LookColours
{
    QColor window;     // ground of windows and dialogs
    QColor panel;      // lists, fields, rulers
    QColor bar;        // menu bar, tool bars, status bar
    QColor line;       // every border, one pixel wide
    QColor text;       // texts
    QColor softText;   // labels of bars, hints, units
    QColor accent;     // selection, focus, handles
    QColor softAccent; // hover and checked buttons
    QColor mark;       // leader lines, numbered marks
    QColor desk;       // around a page or an image
    QColor iconLine;   // strokes of icons
    QColor iconFill;   // the thing that an icon makes or changes
};

// Gives the whole application style, palette, font and the toolkit's own Japanese texts.
// Call it once after the application object exists, and again when the user chooses another look.
void applyLook(Look look = Look::Blue);

Look currentLook();
const LookColours &lookColours();

// Distances are multiples of four pixels.
namespace Space {
inline constexpr int inside = 4;  // between the parts of one thing
inline constexpr int rows = 8;    // between rows and between buttons
inline constexpr int around = 16; // around a dialog's content and between its columns
} // namespace Space

// What the screen leaves for a window beside its title and borders.
QSize RoomFor(const QWidget &window);
// The first size of a window: the wanted one, or less so that its title and buttons stay on the screen.
void ResizeWithinScreen(QWidget &window, QSize wanted);
// Brings a window back whose place lies outside in part, since a screen is gone.
void KeepOnScreen(QWidget &window);

// An icon of the suite by the name of its file without extension: Icon(u"align-left"_s).
// It follows the look and stays sharp at every size. A name without a file gives a null icon.
QIcon Icon(const QString &name);
