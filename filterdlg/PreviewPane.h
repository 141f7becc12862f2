#pragma once

#include <QImage>
#include <QVariantMap>
#include <QWidget>

#include <functional>
#include <optional>

// The picture whose effect a dialog changes. What is seen of it, before and after, fits into a size; both may be asked
// on any thread.
struct FilterPicture
{
    QSize pixels;               // of the picture in its own pixels
    double mmPerPixel = 0.1693; // as it lies on the page
    QRectF visible{0, 0, 1, 1}; // the part that is seen there, in shares of it
    QSizeF sides;               // of that part on the page; empty: as the pixels have them
    QTransform turn;            // what the page does with it about its middle: turned, slanted, mirrored
    double opacity = 1;
    std::function<QImage(QSize size)> before;
    std::function<QImage(QSize size, const QVariantMap &values)> after;
    // What lies under it, as far as the turned picture reaches. Only on the main thread.
    std::function<QImage(QSize size)> under = {};
};

// The picture as it stands on the page, at the left as it is and at the right as it would be; the line between them
// can be pulled. Only the newest values count.
class PreviewPane : public QWidget
{
    Q_OBJECT
public:
    enum class Compare { Beside, No };
    PreviewPane(const FilterPicture &picture, Compare compare, QWidget *parent = nullptr);

    void ShowValues(const QVariantMap &values);

    // A frame with handles over the picture, in shares of it; none: no frame.
    void SetBox(const std::optional<QRectF> &box, bool keepsShape);
    void SetHint(const QString &hint); // below the picture

    QSize sizeHint() const override { return {352, 286}; }
    QSize minimumSizeHint() const override { return {240, 200}; }

signals:
    void boxMoved(const QRectF &box);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { m_grip = NoGrip; }

private:
    enum Grip { NoGrip, Line, Whole, TopLeft, TopRight, BottomLeft, BottomRight };
    QRectF PicturePlace() const; // before it is turned
    QTransform Turn() const;
    QRectF SeenPlace() const { return Turn().mapRect(PicturePlace()); }
    void DrawPicture(QPainter &painter, const QImage &image) const;
    void LookUnder();
    QRectF WholePlace() const;
    QRectF BoxPlace() const;
    Grip GripAt(QPointF at) const;
    void Start();
    void Finish(const QImage &before, const QImage &after, QSize size);

    FilterPicture m_picture;
    Compare m_compare;
    QImage m_before, m_after, m_under;
    QSize m_size; // that was asked for
    std::optional<QVariantMap> m_wanted, m_next;
    bool m_busy = false;
    double m_split = 1 / 3.;
    std::optional<QRectF> m_box;
    bool m_keepsShape = false;
    QString m_hint;
    Grip m_grip = NoGrip;
    QPointF m_pressedAt;
    QRectF m_pressedBox;
};
