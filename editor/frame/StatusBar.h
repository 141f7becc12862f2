#pragma once

#include <QPointer>
#include <QStatusBar>

class CDrawView;
class CNumEdit;
class QLabel;

// What the user is doing, where the pointer is, the zoom, which can be typed, the sum of the prices on the page, and
// the page's number.
class CStatusBarEx : public QStatusBar
{
    Q_OBJECT
public:
    explicit CStatusBarEx(QWidget *parent = nullptr);

    void SetView(CDrawView *view); // null without a board
    void ShowText(const QString &text);

private:
    void ShowPointer(QPointF doc);
    void ShowZoom(double percent);
    void ShowPage();

    QPointer<CDrawView> m_view;
    QLabel *m_text, *m_pointer, *m_price, *m_page;
    CNumEdit *m_zoom;
};
