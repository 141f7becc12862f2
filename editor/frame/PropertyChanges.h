#pragma once

#include "editor/commands/Cmd.h"
#include "editor/drawobj/ObjectStyle.h"
#include "editor/view/EditSession.h"

#include <QColor>

class CDrawObjList;

// What a choice on a bar, in a popup or in a palette does to an object. An EditSession tries it out or keeps it.

EditSession::Change DashChange(int dash); // 0 solid, 1 dashed, 2 dotted, 3 and 4 with one and two dots
EditSession::Change LineWidthChange(double millimetres);
EditSession::Change ArrowChange(int index);      // 0 none, 1 to 5 at the end, 6 to 10 at both ends
EditSession::Change AngleChange(double degrees); // as the bars show it: against the clock
EditSession::Change ColorChange(ColourTarget target, const QColor &color);
EditSession::Change NoColorChange(ColourTarget target); // no fill, no line, no shadow

QString NoColorCaption(ColourTarget target);

// The palettes of a bar's popups. Their choices are kinds of gradation, files, the styles of art texts, the commands of
// the shapes, and colours.
enum class PaletteKind {
    Gradation = 4,
    Pattern = 8,
    Texture = 16,
    ArtText = Cmd::ArtTextStyle,
    Shape = Cmd::ShapePalette,
    FillColor = Cmd::FillColor,
    LineColor = Cmd::LineColor,
    ShadowColor = Cmd::ShadowColor,
    TextColor = Cmd::TextColor
};
inline constexpr PaletteKind allPalettes[] = {PaletteKind::Gradation, PaletteKind::Pattern,     PaletteKind::Texture,
                                              PaletteKind::ArtText,   PaletteKind::Shape,       PaletteKind::FillColor,
                                              PaletteKind::LineColor, PaletteKind::ShadowColor, PaletteKind::TextColor};
std::optional<ColourTarget> ColoursOf(PaletteKind kind); // what its colours are for
EditSession::Change PaletteChange(PaletteKind kind, const QVariant &choice);
bool CanUsePalette(PaletteKind kind, const CDrawObjList &selection);
QVariant PresentChoice(PaletteKind kind, const PROPINFO &info); // invalid where there is none

// Whether a choice of a shape changes the selected objects, as it does as soon as one of them is a closed figure. Only
// some shapes can be had that way, and none while others than figures are selected. After drawing one figure, people
// choose the shape of the next.
bool ChangesShape(const CDrawView &view);
bool CanTakeShape(const CDrawObjList &selection, int command);

// The widths that the line menu offers, in millimetres.
inline constexpr double lineWidths[] = {0.05, 0.1, 0.25, 0.5, 0.75, 1.0, 2.0, 4.0, 8.0, 10.0, 12.0, 16.0, 24.0};

// The heads that the arrow menu gives the start and the end of a line, by the index of ArrowChange.
std::pair<LineEnd, LineEnd> LineEndsOf(int arrow);

// First numbers of the commands that set them. Behind the last choice stands the one that opens the property sheet.
enum class LineCommand { Dash = Cmd::SolidLine, Width = Cmd::LineWidth005, Arrow = Cmd::NoArrows };
int LineChoices(LineCommand kind);
EditSession::Change LineChange(int command);
// The command whose choice the attributes have; 0 for none.
int PresentLineCommand(LineCommand kind, const PROPINFO &info);
