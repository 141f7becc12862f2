#pragma once

#include <QWidget>

class QButtonGroup;

namespace retouch {

// The brushes that came with the program, four in a row, at their own sizes.
class BrushPicker : public QWidget
{
    Q_OBJECT
public:
    enum class Kind { Brush, Pen, Stamp, Texture };
    BrushPicker(Kind kind, const QString &chosen);

signals:
    void chosen(const QString &file, int size); // size 0: as it is

private:
    QButtonGroup *m_buttons;
};

} // namespace retouch
