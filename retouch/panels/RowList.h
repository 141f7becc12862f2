#pragma once

#include "common/NoInputMethod.h"

#include <QBasicTimer>
#include <QImage>
#include <QListView>

#include <functional>

namespace retouch {

// A row of the lists of layers, pages, masks, channels and steps of actions.
struct ListRow
{
    QString name;
    QStringList marks = {};               // icons in cells at the left, soft behind a "~"; "" leaves one empty
    std::function<QImage()> picture = {}; // made when the row is seen
    // Where that may take its time: called when the row is seen, what it answers runs beside the program's work.
    std::function<std::function<QImage()>()> laterPicture = {};
    std::function<QImage()> mask = {}; // at the right
    enum Edited { Nothing, Picture, Mask } edited = Nothing;
    bool linked = false;  // the mask moves with the picture
    bool maskOff = false; // the mask is out of use
    bool marked = false;  // for a run over several
    bool soft = false;    // out of use itself
};

class RowModel;

// The list of all panels: marks that can be clicked, pictures, names that can be changed in place, and rows that can be
// dragged to another place.
class RowList : public NoInputMethod<QListView>
{
    Q_OBJECT
public:
    enum class Shape { Rows, Steps, Pages };
    enum class Place { Nowhere, Mark, Picture, Name, Link, Mask };

    explicit RowList(Shape shape);

    void SetRows(const QList<ListRow> &rows, int current);
    int CurrentRow() const { return currentIndex().row(); }
    int RowCount() const;
    enum class Names { Fixed, Free, AsOfFiles };        // the last without what file names cannot have
    void SetRenamable(Names names) { m_names = names; } // by F2 or one more click on the name
    Names GetNames() const { return m_names; }
    void SetMovable(bool movable) { m_movable = movable; }
    void SetMarkable(bool markable) { m_markable = markable; } // clicks with Ctrl or Shift choose nothing
    void SetEmptyText(const QString &text) { m_emptyText = text; }

    static QSize PictureSize(Shape shape);
    struct Spot
    {
        Place place = Place::Nowhere;
        int row = -1, mark = -1;
    };
    Spot SpotAt(QPoint at) const;
    bool Marks(const QMouseEvent &event) const;

signals:
    void chosen(int row); // is the current one now
    void clicked(int row, Place place, int mark, Qt::KeyboardModifiers modifiers);
    void opened(int row, Place place); // by a double click
    void renamed(int row, const QString &name);
    void moved(int from, int to); // its row afterwards

protected:
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex &index, const QEvent *event) const override;
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void timerEvent(QTimerEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void Drop(int gap); // −1: nowhere

    Shape m_shape;
    RowModel *m_model;
    QString m_emptyText;
    Names m_names = Names::Fixed;
    bool m_movable = false, m_markable = false, m_filling = false;
    int m_pressed = -1; // the row that may be dragged
    QPoint m_from;
    bool m_again = false; // the press was on the name of the row in front
    QBasicTimer m_rename; // runs while the click on it may still become a double click
    int m_gap = -1;       // before which row it would land
};

} // namespace retouch
