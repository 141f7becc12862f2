#pragma once

#include "common/Look.h"
#include "common/commands/CommandRegistry.h"

#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>

class QSessionManager;
class ToolBars;

// What the main windows of the programs share: a desk with the windows of the open documents, files that are dropped
// beside them, and the dialog for bars and keys.
class ProgramFrame : public QMainWindow
{
    Q_OBJECT
public:
    void ComeToFront();                     // another start of the program has handed something over
    void ShowDeskHint(const QString &hint); // on the desk while no document is open

signals:
    void filesDropped(const QStringList &paths); // beside the documents
    void closing(bool &refuse);

protected:
    ProgramFrame(CommandRegistry &commands, const QString &hint, QColor LookColours::*ground = &LookColours::desk);

    template <class Document>
    QList<Document *> Documents() const // in order of opening
    {
        QList<Document *> documents;
        for (const QMdiSubWindow *window : m_area->subWindowList(QMdiArea::CreationOrder))
            if (auto *document = qobject_cast<Document *>(window->widget()))
                documents += document;
        return documents;
    }
    template <class Document>
    Document *ActiveDocument() const // null without one
    {
        const QMdiSubWindow *window = m_area->currentSubWindow();
        return window ? qobject_cast<Document *>(window->widget()) : nullptr;
    }
    void CascadeDocuments();
    void TileDocuments(bool below); // or beside each other, over the whole desk
    void Customise(ToolBars &bars);
    void BindLooks(int first);                 // the commands that choose them, one after the other
    void BindPart(int command, QWidget *part); // shows and hides it

    bool event(QEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    void closeEvent(QCloseEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dropEvent(QDropEvent *event) override;

    CommandRegistry &m_commands;
    QMdiArea *m_area;

private:
    void CloseAtLogOut(QSessionManager &session);
};
