#pragma once

#include "albumdb/Types.h"

#include <QWidget>

#include <functional>

class QLabel;
class QSlider;
class QToolButton;

namespace album {

class CImageView;
class CKORDIADoc;
struct AlbumOptions;

// Items of a cabinet one after another, each as large as there is room, under a bar that steps and zooms.
class ItemViewer : public QWidget
{
    Q_OBJECT
public:
    ItemViewer(CKORDIADoc &cabinet, ItemIds items, const AlbumOptions &options, QWidget *parent = nullptr);

    // Asked before another item is shown; false: stay.
    void SetMayLeave(std::function<bool()> mayLeave) { m_mayLeave = std::move(mayLeave); }
    void ShowItem(int index);
    int GetIndex() const { return m_index; }
    ItemId GetItem() const { return m_items[size_t(m_index)]; }
    const QString &GetPath() const { return m_path; }
    void Step(int by);
    void Stop(); // sound and movies

signals:
    void itemShown();

protected:
    void wheelEvent(QWheelEvent *event) override { event->accept(); }

private:
    void ShowZoom();

    CKORDIADoc &m_cabinet;
    const ItemIds m_items;
    std::function<bool()> m_mayLeave;
    CImageView *m_view;
    QToolButton *m_previous, *m_next, *m_out, *m_in, *m_fit;
    QLabel *m_place;
    QSlider *m_zoom;
    QString m_path;
    int m_index = 0;
};

} // namespace album
