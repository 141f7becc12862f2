#pragma once

#include <QImage>
#include <QWidget>

class CommandBinder;

// The screen as it was a moment ago, pale, of which the user drags out a part. It answers once and goes.
class CScreenAreaWnd : public QWidget
{
    Q_OBJECT
public:
    explicit CScreenAreaWnd(const QPixmap &screen);

signals:
    void chosen(const QImage &part); // null when the user thought better of it

protected:
    void paintEvent(QPaintEvent *) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    QRect GetArea() const;
    void Finish(const QImage &part);

    QPixmap m_screen;
    std::optional<QPoint> m_start;
    QPoint m_end;
    bool m_finished = false;
};

// A part of the screen as a picture on the page.
void BindScreenCommands(const CommandBinder &binder);
