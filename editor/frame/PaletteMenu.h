#pragma once

#include "editor/frame/PropertyChanges.h"

#include <QImage>
#include <QMenu>

#include <functional>

class CommandRegistry;

// One picture in a palette.
struct PaletteEntry
{
    QVariant value;
    QString name;
    std::function<QImage(QSize)> picture; // drawn when it is first shown
    bool enabled = true;
};

// Pictures side by side, or below each other with their names. Pointing at one, or going there by the arrow keys,
// previews it.
class PaletteGrid : public QWidget
{
    Q_OBJECT
public:
    enum class Style { Pictures, Icons, Names };

    PaletteGrid(QList<PaletteEntry> entries, QSize cell, Style style = Style::Pictures, QWidget *parent = nullptr);

    static int ColumnsFor(int entries) { return int(std::sqrt(double(entries))) + 1; }
    void SetColumns(int columns); // 0: as square as it gets
    void SetEntries(QList<PaletteEntry> entries);
    void Enable(const std::function<bool(const QVariant &value)> &rule);
    void SetCurrent(const QVariant &value); // what the selection has; framed
    QSize sizeHint() const override;

signals:
    void chosen(const QVariant &value);
    void hovered(const QVariant &value); // invalid when the pointer leaves

protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override { SetHot(At(event->position().toPoint())); }
    void mouseReleaseEvent(QMouseEvent *event) override { Choose(At(event->position().toPoint())); }
    void leaveEvent(QEvent *) override { SetHot(-1); }
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void changeEvent(QEvent *event) override;
    bool event(QEvent *event) override;

private:
    int Columns() const { return m_columns > 0 ? m_columns : ColumnsFor(int(m_entries.size())); }
    QSize CellSize() const; // with the name
    QRect Place(int index) const;
    int At(QPoint point) const;
    void SetHot(int index);
    void Choose(int index);

    QList<PaletteEntry> m_entries;
    QList<QImage> m_pictures;
    QSize m_cell;
    Style m_style;
    int m_columns = 0, m_hot = -1;
    QVariant m_current;
};

// A palette that drops down: gradations, patterns, textures, lines, styles.
class PaletteMenu : public QMenu
{
    Q_OBJECT
public:
    PaletteMenu(const QString &title, QList<PaletteEntry> entries, QSize cell, QWidget *parent = nullptr,
                PaletteGrid::Style style = PaletteGrid::Style::Pictures);
    PaletteGrid *Grid() const { return m_grid; } // null without entries

signals:
    void chosen(const QVariant &value);
    void hovered(const QVariant &value); // invalid when the pointer leaves

private:
    PaletteGrid *m_grid = nullptr;
};

// A handle above a palette that makes a bar of it.
void AddTearOff(QMenu &menu, const std::function<void()> &tear);

// The palettes of the fills: those of the pictures show every installed one, by its name.
QList<PaletteEntry> GradationEntries(const QColor &color1, const QColor &color2);
QList<PaletteEntry> PatternEntries(const QColor &color1, const QColor &color2);
QList<PaletteEntry> TextureEntries();

// The choices of a line's style, width or heads. They are commands, with the one behind them that opens the property
// sheet.
PaletteMenu *MakeLineMenu(const QString &title, LineCommand kind, CommandRegistry &commands, QWidget *parent);
