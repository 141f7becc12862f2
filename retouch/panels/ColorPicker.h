#pragma once

#include "imaging/engine/Engine.h"

#include <QWidget>

class CommandRegistry;

namespace retouch {

// The two colours that tools paint with, under the tool box: the foreground over the background, one mark that
// exchanges them and one that makes them black and white again.
class CQXColorPicker : public QWidget
{
    Q_OBJECT
public:
    CQXColorPicker(engine::Engine &engine, CommandRegistry &commands); // binds their commands

    enum Area { Nothing, Foreground, Background, Swap, Reset };
    Area HitTest(QPoint at) const;
    QSize sizeHint() const override { return {64, 64}; }
    // What the user takes for a colour in the image in front; invalid: cancelled.
    static QColor Choose(engine::Engine &engine, QColor before, QWidget *owner);

signals:
    void colorChosen(int command, QColor color); // in its dialog

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    bool event(QEvent *event) override;

private:
    void Set(QColor paint, QColor background); // by value: a swap passes the present ones
    void Ask(int command);

    engine::Engine &m_engine;
    CommandRegistry &m_commands;
};

} // namespace retouch
