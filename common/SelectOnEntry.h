#pragma once

#include <QLineEdit>

// The click that enters a field selects what stands in it, so that typing replaces it. Further clicks set the caret.
class SelectOnEntry : public QObject
{
public:
    // field: the widget around the line that has the keyboard for it, a spin box or a combo box.
    SelectOnEntry(QWidget &field, QLineEdit &line);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QLineEdit &m_line;
    bool m_entered = false;
};
