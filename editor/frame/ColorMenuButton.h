#pragma once

#include "editor/drawobj/PropInfo.h"
#include "editor/frame/PropertyChanges.h"

#include <QColor>
#include <QToolButton>

class CColorPopupEx;
class CommandRegistry;

// A bar's button for the colour of a fill, line, shadow, text or page: its icon with the colour below. It opens the
// colours with what else belongs there: no fill, gradations, line styles, kinds of shadow. Line styles are commands.
class CBCGPColorMenuButtonEx : public QToolButton
{
    Q_OBJECT
public:
    CBCGPColorMenuButtonEx(ColourTarget target, const QIcon &icon, CommandRegistry &commands,
                           QWidget *parent = nullptr);

    void SetColor(const QColor &color); // invalid: the objects differ
    const QColor &GetColor() const { return m_color; }
    // The present fill and line: gradations show its colours, palettes frame what is there.
    void SetPresent(const PROPINFO &info) { m_present = info; }
    void SetDocumentColors(const QList<QColor> &colors) { m_documentColors = colors; }

signals:
    void aboutToOpen(bool &refuse);
    void colorChosen(const QColor &color);
    void colorHovered(const QColor &color); // invalid when the pointer leaves
    void noneChosen();                      // no fill, no line, no shadow, no background
    void shadowChosen(ShadowKind kind);
    void paletteChosen(PaletteKind kind, const QVariant &choice);
    void paletteHovered(PaletteKind kind, const QVariant &choice); // invalid when the pointer leaves
    void paletteTornOff(PaletteKind kind);
    void lineHovered(int command); // 0 when the pointer leaves

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void OpenPopup();
    void AddPalette(CColorPopupEx &popup, PaletteKind kind, int moreCommand);
    void AddLineRows(CColorPopupEx &popup);

    ColourTarget m_target;
    CommandRegistry &m_commands;
    QColor m_color;
    QList<QColor> m_documentColors;
    PROPINFO m_present;
};
