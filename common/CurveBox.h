#pragma once

#include <QWidget>

#include <array>

class CNumEdit;
class QComboBox;

// A tone curve: brightness in from left to right, brightness out from below. Dragging the line adds a point; a point
// that is dragged out of the frame goes.
class CurveView : public QWidget
{
    Q_OBJECT
public:
    CurveView();

    const QList<QPoint> &GetPoints() const { return m_points; }
    void SetPoints(const QList<QPoint> &points);
    int GetCurrent() const { return m_current; }
    void MoveCurrent(QPoint value);               // as far as its neighbours let it
    void SetLevels(const QList<quint64> &levels); // behind the curve; none: nothing

signals:
    void changed();
    void chosen(); // another point is the current one, or it has moved

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { m_dragging = false; }
    void keyPressEvent(QKeyEvent *event) override;

private:
    QRect Frame() const;
    QPointF ToWidget(QPointF value) const;
    QPointF ToValue(QPointF at) const;
    void Remove(int point);

    QList<QPoint> m_points = {{0, 0}, {255, 255}};
    QList<quint64> m_levels;
    int m_current = 0;
    bool m_dragging = false;
};

// The curves of several channels, one shown at a time, with the numbers of the current point.
class CurveBox : public QWidget
{
    Q_OBJECT
public:
    CurveBox();

    void AddCurve(const QString &name);
    QString GetText(int curve) const; // "x,y;x,y"
    void SetText(int curve, const QString &text);
    // All channels, red, green, blue.
    void SetLevels(const std::array<QList<quint64>, 4> &levels);

signals:
    void changed();

private:
    void ShowCurve();

    QList<QList<QPoint>> m_curves;
    std::array<QList<quint64>, 4> m_levels;
    CurveView *m_view;
    QComboBox *m_channels;
    CNumEdit *m_in, *m_out;
    bool m_filling = false;
};
