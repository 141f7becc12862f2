#pragma once

#include <QList>
#include <QObject>
#include <QString>

class CommandRegistry;
class QMainWindow;
class QMenu;
class QToolBar;

// A tool bar's commands in their order; 0 is a separator.
struct ToolBarContent
{
    QString title;
    QList<int> commands;

    bool operator==(const ToolBarContent &) const = default;
};

// The tool bars that the user arranges: the standard bar, and up to ten of their own.
class ToolBars : public QObject
{
    Q_OBJECT
public:
    ToolBars(QMainWindow &window, CommandRegistry &commands);

    static constexpr int mostOwn = 10;
    static ToolBarContent Standard(const CommandRegistry &commands); // as the program comes

    const QList<ToolBarContent> &GetContents() const { return m_contents; } // the standard bar first
    void SetContents(const QList<ToolBarContent> &contents);
    QToolBar *GetStandardBar() const { return m_bars.first(); }
    // Shows the user's bars in the menu of the command that shows the standard one, below it.
    void ListOwn(int standardBarCommand);

    // As the settings keep them. A bar that is as the program comes gives an empty text.
    QStringList ToTexts() const;
    void FromTexts(const QStringList &texts);

private:
    void Fill(int index);
    void FillQuickMenu();

    QMainWindow &m_window;
    CommandRegistry &m_commands;
    QList<ToolBarContent> m_contents;
    QList<QToolBar *> m_bars;
    QMenu *m_quickMenu; // at the customise button: shows and hides the standard commands
};
