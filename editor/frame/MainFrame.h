#pragma once

#include "common/Look.h"
#include "common/commands/ProgramFrame.h"

#include <memory>

class CDrawView;
class CImViewBar;
class CMultiDoc;
class CMultiSplitFrm;
class CPropertyBar;
class CStatusBarEx;
class PaletteGrid;
class ToolBars;
class ToolBox;
enum class PaletteKind;

namespace editor {

// The editor's main window: menus, bars, side bars, status bar, and the windows of the open boards.
class CMainFrame : public ProgramFrame
{
    Q_OBJECT
public:
    explicit CMainFrame(CommandRegistry &commands);
    ~CMainFrame() override;

    CommandRegistry &Commands() const { return m_commands; }
    ToolBox &Tools() const { return *m_tools; }

    CMultiSplitFrm *AddBoard(std::unique_ptr<CMultiDoc> board);
    QList<CMultiSplitFrm *> GetBoards() const; // in order of opening
    CMultiSplitFrm *GetActiveBoard() const;    // null without one
    CDrawView *GetActiveDrawView() const;
    void ActivateBoard(CMultiSplitFrm *board);

    // Where the window stands, as the settings keep it. A text that says nothing usable gives the first size.
    QString GetPlacement() const;
    void ShowWithPlacement(const QString &placement);
    // The contents of the tool bars and the palettes that were torn off, as the settings keep them. Where they stand is
    // in saveState.
    QStringList GetBars() const;
    void SetBars(const QStringList &bars);
    void SetLook(Look look);

    CImViewBar &FileBar() const { return *m_fileBar; }

signals:
    void boardClosing(CMultiSplitFrm *board, bool &refuse);

protected:
    bool event(QEvent *event) override;
    QMenu *createPopupMenu() override;

private:
    void BuildBars();
    void BuildShapePalette();
    void EnableShapes(PaletteGrid &grid) const;
    void TearOff(PaletteKind kind);
    void ShowPlaced(const QString &placement);
    void ShowFull();
    void BindWindowCommands();
    void ListBoards();
    void ShowNames();

    std::unique_ptr<ToolBox> m_tools;
    ToolBars *m_toolBars;
    CPropertyBar *m_propertyBar;
    CImViewBar *m_fileBar;
    CStatusBarEx *m_statusBar;
};

} // namespace editor
