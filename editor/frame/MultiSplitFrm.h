#pragma once

#include "editor/document/MultiDoc.h"

#include <QTabBar>
#include <QWidget>

#include <memory>

class CDrawView;
class CPageBarDlg;
class CommandRegistry;
class Ruler;
class ToolBox;

// The window of one board: page tabs, rulers and the view. It owns the board and decides which page is in view.
class CMultiSplitFrm : public QWidget
{
    Q_OBJECT
public:
    CMultiSplitFrm(std::unique_ptr<CMultiDoc> board, ToolBox &tools, CommandRegistry &commands);
    ~CMultiSplitFrm() override;

    CMultiDoc &GetBoard() const { return *m_board; }
    CDrawView &GetView() const { return *m_view; }

    int GetCurrentPage() const;
    bool SwitchToPage(int index);
    void UpdatePageTabs();
    void ShowRulers(bool on);
    void ShowPageBar(bool on); // the strip of page pictures
    bool IsPageBarShown() const;

signals:
    void closing(bool &refuse); // the window is asked to go
    void tabMenuWanted(int menu, QPoint global);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void UpdateTitle();
    void ShowTabMenu(int page, QPoint global);
    QString TabLabel(int index, int printNumber) const;

    std::unique_ptr<CMultiDoc> m_board;
    CommandRegistry &m_commands;
    QTabBar *m_tabs;
    CDrawView *m_view;
    Ruler *m_top, *m_left;
    QWidget *m_corner;
    CPageBarDlg *m_pageBar;
};
