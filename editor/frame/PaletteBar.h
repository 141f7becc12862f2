#pragma once

#include "editor/frame/PaletteMenu.h"
#include "editor/frame/PropertyChanges.h"

#include <QToolBar>

class CommandRegistry;

// What a palette shows. Its menu can be torn off and stays as a bar.
struct PaletteContent
{
    QString title;
    QList<PaletteEntry> entries;
    QSize cell;
    PaletteGrid::Style style = PaletteGrid::Style::Pictures;
    QString none = {}; // an entry of its own, for 0
};
// Gradations and patterns show the colours that the selection has.
PaletteContent MakePalette(PaletteKind kind, CommandRegistry &commands, const PROPINFO &present = {});

// A palette that was torn off.
class CBCGPPaletteBar : public QToolBar
{
    Q_OBJECT
public:
    CBCGPPaletteBar(PaletteKind kind, CommandRegistry &commands);

    PaletteKind GetKind() const { return m_kind; }
    PaletteGrid &Grid() const { return *m_grid; }
    void ShowPresent(const PROPINFO &selection); // its colours, and its choice framed

private:
    void Arrange(); // in a row, a column, or as square as it gets

    CommandRegistry &m_commands;
    PaletteKind m_kind;
    PaletteGrid *m_grid;
    QList<QColor> m_colors; // of the pictures; none: those of new objects
};
