#pragma once

#include "album/browse/KORDIAView.h"
#include "album/browse/KdAlbumTreeView.h"

#include <QLabel>
#include <QSplitter>

class CommandRegistry;
class QStackedWidget;
class QTabBar;

namespace album {

class CKdInfoDialogBar;
struct AlbumOptions;
struct AlbumState;

// The window of one cabinet: its albums, the items of the selected one, and what is known about them.
class CChildFrame : public QWidget
{
    Q_OBJECT
public:
    CChildFrame(std::unique_ptr<CKORDIADoc> cabinet, CommandRegistry &commands, const AlbumOptions &options);
    ~CChildFrame() override;

    CKORDIADoc &GetCabinet() const { return *m_cabinet; }
    CKORDIAView &GetView() const { return *m_view; }
    CKdAlbumTreeView &GetTree() const { return *m_tree; }

    void GetState(AlbumState &state) const; // what commands depend on
    const QString &GetStatusText() const { return m_status; }
    QString GetCaption() const; // of its tab
    void GetWidths(AlbumOptions &options) const;
    void ShowAlbums() { m_tabs->setCurrentIndex(0); } // where they share their place with the information
    void SetChoosing(bool on); // while a window waits for a click on an item, nothing else can be shown or dropped

signals:
    void closing(bool &refuse);
    void stateChanged();
    void contextMenuWanted(int menu, QPoint global);

protected:
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void FocusNextPane(int by);
    QWidget *MakePane(QWidget *head, QWidget *content) const;
    QWidget *MakeHead(const QString &title, std::initializer_list<int> commands, CommandRegistry &registry);
    void ShowPlace();
    void ShowHead();
    void CountFiles();
    void Arrange(); // where the information stands, by the room there is

    std::unique_ptr<CKORDIADoc> m_cabinet;
    CKdAlbumTreeView *m_tree;
    CKORDIAView *m_view;
    CKdInfoDialogBar *m_info;
    QSplitter *m_panes;
    QLabel *m_path;
    QTabBar *m_tabs; // where there is no room for three panes
    QStackedWidget *m_left;
    QWidget *m_albumPane, *m_infoPane;
    QString m_status;
    int m_infoWidth;
    bool m_hasItems = false;
};

} // namespace album
