#pragma once

#include "imaging/engine/Engine.h"

#include <QDialog>

class QLabel;
class QPushButton;

namespace retouch {

// The colours of a palette in rows of sixteen. The transparent one is a checker, and cells of one colour are told
// apart by their place.
class CQXColorBar : public QWidget
{
    Q_OBJECT
public:
    CQXColorBar(const QList<QColor> &palette, int transparentIndex);

    int GetSelectedIndex() const { return m_selected; } // -1 for none
    void SetSelectedIndex(int index);
    bool IsTransparent(int index) const { return index >= 0 && index == m_transparent; }
    const QList<QColor> &GetPalette() const { return m_palette; }
    void SetPaletteColor(int index, const QColor &color);
    QSize sizeHint() const override;

signals:
    void chosen();
    void opened(); // by double click or Enter

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QRect CellAt(int index) const;
    int HitTest(QPoint at) const;

    QList<QColor> m_palette;
    int m_transparent, m_selected = -1;
};

// The colours of an indexed page: one is chosen to paint with, and each can be changed. The page shows a change at
// once; leaving the dialog with Cancel brings the old ones back.
class CColPaletteDlg : public QDialog
{
    Q_OBJECT
public:
    CColPaletteDlg(engine::Engine &engine, engine::PageId page, const QColor &color, QWidget *owner);
    ~CColPaletteDlg() override;

    QColor GetColor() const { return m_color; } // after OK
    void accept() override;

private:
    void ShowEntry();
    void ChangeColor();

    engine::Engine &m_engine;
    engine::PageId m_page;
    std::unique_ptr<engine::Transaction> m_change;
    CQXColorBar *m_bar;
    QColor m_color;
    QLabel *m_parts[3], *m_index;
    QPushButton *m_edit;
};

} // namespace retouch
