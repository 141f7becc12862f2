#pragma once

#include <QColor>
#include <QList>
#include <QMenu>

#include <optional>

// A popup with a palette of ten columns, the colours of the document when there are some, and the colour dialog.
// Owners put their own entries in front of the colours: "塗りつぶしなし", palettes, line widths.
class CColorPopupEx : public QMenu
{
    Q_OBJECT

public:
    explicit CColorPopupEx(QWidget *parent = nullptr);

    static const QList<QColor> &DefaultPalette(); // fifty colours
    void SetPalette(const QList<QColor> &palette);
    void SetDocumentColors(const QList<QColor> &colors);
    void SetColor(const QColor &color); // marked in the grid, and where the dialog starts
    // An entry above the colours.
    QAction *AddEntry(const QString &text);
    void AddEntryMenu(QMenu *menu);

signals:
    void colorChosen(const QColor &color);
    void colorHovered(const QColor &color); // for previews; an invalid colour when the pointer leaves

private:
    class Grid;
    void choose(const QColor &color);

    Grid *m_palette, *m_document;
    QAction *m_first, *m_documentTitle, *m_documentGrid;
    QColor m_color;
};

// A button that shows a colour and lets the user choose another one.
class CColorItemButton : public QAbstractButton
{
    Q_OBJECT

public:
    explicit CColorItemButton(QWidget *parent = nullptr);

    void SetColor(const QColor &color);
    QColor GetColor() const { return m_color; }
    // For several objects that differ; choosing a colour ends it.
    void SetMixed(bool mixed);
    bool IsMixed() const { return m_mixed; }
    bool IsChanged() const { return m_changed; } // the user has chosen a colour since the button was made

    void SetPalette(const QList<QColor> &palette); // an empty one changes nothing
    void SetDocumentColors(const QList<QColor> &colors) { m_documentColors = colors; }
    void SetAutomatic(const QColor &color) { m_automatic = color; } // "自動" above the colours brings it back

    QSize sizeHint() const override { return {64, 26}; }

signals:
    void colorChosen(const QColor &color);
    void colorHovered(const QColor &color);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void openPopup();

    QColor m_color{0, 0xCC, 0x99};
    QList<QColor> m_palette, m_documentColors;
    QColor m_automatic;
    bool m_mixed = false, m_changed = false;
};

// A chequered ground shows through transparent colours.
void PaintColorSwatch(QPainter *painter, const QRect &rect, const QColor &color, const QColor &frame);
