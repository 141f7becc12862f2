#pragma once

#include "common/PanelDock.h"
#include "editor/view/ViewCommands.h"

class CDrawObjList;
class CabinetPane;
class QDropEvent;
struct CEnviron;

// The user's favourite products beside the board: dragged onto a page they bring all their data along, and what is
// dragged here from a page or an album is kept.
class CKT4Bar : public PanelDock
{
    Q_OBJECT
public:
    // album: the name of the one that was shown last; it follows the user.
    CKT4Bar(QMainWindow &window, ActiveView view, QString &album);

    void SetFavoriteFolder(const QString &folder);                // shows its products instead, if others are shown
    void SetSaveLimitCapa(int megabytes) { m_limit = megabytes; } // 0: none
    void OpenFavorites();                                         // each time that the bar is shown
    void AddSelection();                                          // of the board in front
    CabinetPane &Pane() const { return *m_pane; }

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override; // for what is dragged out of a page

private:
    void Take(const QDropEvent &event);
    bool TakePlan(const QStringList &files); // what the partner's program hands over for the board in front
    void AddAlbum();
    void RemoveSelected();

    const ActiveView m_view;
    QString m_folder;
    int m_limit = 0;
    QString &m_album;
    QPoint m_scrolled; // where the page lay when the mouse button went down
    CabinetPane *m_pane;
};

// The albums of a cabinet of the user's beside the board.
class AlbumBar : public PanelDock
{
    Q_OBJECT
public:
    // Knows which cabinet was open last, and where others lie.
    AlbumBar(QMainWindow &window, ActiveView view, CEnviron &environment);
    CabinetPane &Pane() const { return *m_pane; }
    bool HasAlbum() const; // to register something in
    void Register(const CDrawObjList &objects);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void Choose();

    CEnviron &m_environment;
    CabinetPane *m_pane;
};

struct ProgramSettings;
// Both bars with their commands, behind one another and the given one.
void AddProductBars(QMainWindow &window, CommandRegistry &commands, const ActiveView &view, ProgramSettings &settings,
                    QDockWidget *beside);
