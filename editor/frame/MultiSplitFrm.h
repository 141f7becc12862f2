#pragma once

#include "editor/document/MultiDoc.h"

#include <QTimer>
#include <QWidget>

#include <memory>

class CDrawView;
class CMultiSplitTab;
class CPageBarDlg;
class CommandRegistry;
class QToolButton;
class Ruler;
class ToolBox;

// The window of one board: page tabs, rulers and the view, and the strip of page pictures. It owns the board and
// decides which page is in view.
class CMultiSplitFrm : public QWidget
{
    Q_OBJECT
public:
    CMultiSplitFrm(std::unique_ptr<CMultiDoc> board, ToolBox &tools, CommandRegistry &commands);
    ~CMultiSplitFrm() override;

    // Linked files of which the user was told that others cannot read them.
    QStringList &KnownAsHidden() { return m_knownAsHidden; }

    CMultiDoc &GetBoard() const { return *m_board; }
    CDrawView &GetView() const { return *m_view; }
    void ShowName(const QString &name); // in the title

    int GetCurrentPage() const;
    bool SwitchToPage(int index);
    void UpdatePageTabs();
    void ShowRulers(bool on);

    // The pictures of the pages beside the view, or, as a list, in its place.
    void ShowPageBar(bool on);
    bool IsPageBarShown() const;
    enum class ViewMode { Standard, PageList };
    void SetViewMode(ViewMode mode);
    ViewMode GetViewMode() const { return m_mode; }

    // ---- Pages on their way, each an undo step in every board that it changes. Places count all pages of the target.
    bool RenamePage(int page, const QString &name); // false, with a message shown, for a name that cannot be
    // Master pages stay before cover pages, and those before the others.
    bool MayPlacePage(const CMultiSplitFrm &source, int page, int before, bool copy) const;
    // To another board the last page of its kind goes as a copy. The new name is a free one unless it is given.
    bool MovePageTo(int page, int before, CMultiSplitFrm &target, const QString &newName = {});
    bool CopyPageTo(int page, int before, CMultiSplitFrm &target, const QString &newName = {});
    void DeletePage(int page);
    bool IsDesign() const; // a template design: master and cover pages only
    QStringList PageNames(PageKind kind, const CDrawDoc *except = nullptr) const;
    // The window of another open board.
    CMultiSplitFrm *FrameOf(const CMultiDoc &board);

signals:
    void closing(bool &refuse); // the window is asked to go
    void leaving();             // and the board with it, which is still whole
    void tabMenuWanted(int menu, QPoint global);

protected:
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *panel, QEvent *event) override;

private:
    QWidget *MakeTabRow();
    QWidget *MakeRuledView();
    void UpdateNavigation();
    void ShowTabMenu(int page, QPoint global);
    void OnPageDropped(CMultiSplitFrm &source, int page, int before, bool copy);
    void TellLostLinks(CDrawView &shown) const;

    std::unique_ptr<CMultiDoc> m_board;
    CommandRegistry &m_commands;
    CMultiSplitTab *m_tabs;
    QList<QToolButton *> m_navigation; // first, previous, next, last page
    QToolButton *m_addPage;
    CDrawView *m_view;
    Ruler *m_top, *m_left;
    QWidget *m_corner, *m_editing;
    CPageBarDlg *m_pageBar;
    bool m_pageBarWaits = false; // for a panel in its place to go
    ViewMode m_mode = ViewMode::Standard;
    QTimer m_renewTabs; // once, however many pages get other names
    QMetaObject::Connection m_pageSettings;
    QStringList m_knownAsHidden;
};

// "案(2)" for a name that is taken; with a blank before the bracket for tabs that are dragged into another window.
QString FreePageName(const QString &name, const QStringList &taken, bool dragged = false);
