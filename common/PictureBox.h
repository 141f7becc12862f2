#pragma once

#include <QAbstractButton>
#include <QColor>
#include <QImage>

// Shows a picture as large as it fits, in the upper left corner, on a plain ground.
class CDIBCtrl : public QWidget
{
    Q_OBJECT

public:
    explicit CDIBCtrl(QWidget *parent = nullptr);
    void SetDIB(const QImage &picture);
    void SetGround(const QColor &ground);
    QSize sizeHint() const override { return {160, 120}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QImage m_picture;
    QColor m_ground;
};

// One picture of several to choose from: kinds of fills, lines and shadows. Put them into a QButtonGroup.
class CBmpStatic : public QAbstractButton
{
    Q_OBJECT

public:
    explicit CBmpStatic(QWidget *parent = nullptr);
    void SetBitmap(const QImage &picture);
    void SetColor(const QColor &color); // in place of a picture
    void SetState(bool chosen) { setChecked(chosen); }
    QSize sizeHint() const override { return {64, 44}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QImage m_picture;
    QColor m_color = Qt::white;
};
