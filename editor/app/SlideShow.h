#pragma once

#include "editor/frame/PageCommands.h"

#include <QObject>
#include <QPointer>

class CDrawObj;
class CMultiDoc;
class CMultiSplitFrm;
class CPageLink;
class CSlideShowView;
class CommandRegistry;
class QWidget;

namespace editor {

// The slide show of a board, from its command to what stays of it afterwards: nothing, or the ink that the user keeps.
class SlideShow : public QObject
{
    Q_OBJECT
public:
    SlideShow(CommandRegistry &commands, ActiveBoard board, QWidget *window);

    bool IsRunning() const { return !m_view.isNull(); }
    QWidget *GetWindow() const;                      // that the user sees: the show, or that of the program
    bool CanShow(const CMultiSplitFrm &board) const; // false, with a message shown, without a page for it
    void Start(CMultiSplitFrm &board);               // in place of the one that runs
    void End();
    void Tell(const QString &text); // for some seconds, over the page

signals:
    void ended(CMultiSplitFrm *board);
    void boardWanted(const QString &path); // by a link: its show follows
    void printWanted(CMultiDoc &sheets, QWidget *window);
    void previewWanted(CMultiDoc &sheets, QWidget *window);

private:
    void BindCommands();
    void BindInk();
    void Follow(CDrawObj &object);
    void FollowPage(const CPageLink &link);
    void ShowMenu(QPoint global);
    void ChooseInkColor(QPoint global);
    void ShowHelp();
    void Print(bool preview);
    void TakeInk();

    CommandRegistry &m_commands;
    ActiveBoard m_board;
    QWidget *m_window;
    QPointer<CMultiSplitFrm> m_shown;
    QPointer<CSlideShowView> m_view;
};

} // namespace editor
