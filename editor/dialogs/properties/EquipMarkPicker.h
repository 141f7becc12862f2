#pragma once

#include "common/ThumbnailCtrl.h"

#include <QListWidget>

// The marks of one category. A click beside them changes nothing.
class CEquipMarkThumbnailCtrl : public CThumbnailCtrl
{
public:
    using CThumbnailCtrl::CThumbnailCtrl;

protected:
    void mousePressEvent(QMouseEvent *event) override;
};

// Chooses the mark of a piece of equipment: categories at the left, the marks of one of them at the right.
class EquipMarkPicker : public QWidget
{
    Q_OBJECT
public:
    explicit EquipMarkPicker(QWidget *parent = nullptr);

    void SetNoMarkOffered(bool on);        // "マークなし"
    void SetNamesShown(bool on);           // below the marks; else they are told where the pointer rests
    void SetMark(std::optional<int> mark); // 0 for none; nothing while several objects differ
    std::optional<int> GetMark() const { return m_mark; }
    void ShowCategory(int category);

signals:
    void markChosen(int mark); // by the user

private:
    void FillGrid();
    void Choose(int mark);

    QListWidget *m_categories;
    CEquipMarkThumbnailCtrl *m_grid;
    QColor m_color;
    std::optional<int> m_mark;
};

// A mark as buttons and lists show it.
QPixmap MakeMarkPicture(int mark, const QColor &color, int side);
