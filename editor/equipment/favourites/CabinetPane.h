#pragma once

#include "albumdb/CabinetReader.h"
#include "imaging/ThumbnailLoader.h"
#include "pickers/ItemText.h"

#include <QComboBox>
#include <QFileSystemWatcher>
#include <QTimer>
#include <QWidget>

class CThumbnailCtrl;
class QHBoxLayout;
class QLabel;
class QMimeData;

// The products of a cabinet beside the board: its albums, the items of one as pictures, and what the cabinet knows
// about the one under the pointer. It follows what other programs change in the file.
class CabinetPane : public QWidget
{
    Q_OBJECT
public:
    explicit CabinetPane(ItemSource source, QWidget *parent = nullptr);
    ~CabinetPane() override;

    Result<> Open(const QString &cabinet); // a path; one that is not there shows nothing
    const QString &GetCabinet() const { return m_path; }
    void Reload();

    FolderId GetAlbum() const { return FolderId(m_albums->currentData().toLongLong()); } // the one that is shown
    void ShowAlbum(FolderId album);
    QString GetAlbumName() const { return m_albums->currentText().trimmed(); }
    void ShowAlbumNamed(const QString &name); // nothing when there is none
    ItemIds GetSelectedItems() const;
    // When the album that is shown has it. Several products may share a photograph.
    void SelectProduct(const QString &file, const std::vector<InfoContent> &contents);
    CThumbnailCtrl &Grid() const { return *m_grid; }
    QHBoxLayout &Head() const { return *m_head; }  // beside the albums is room for buttons
    enum class Caption { PartNumber, Name, File }; // the next one where an item has none
    void SetCaption(Caption caption);
    void SetNewAlbums(bool on) { m_newAlbums = on; } // the list of albums offers to add one

    // What a drag of items carries: records with all their data, and the files for other programs.
    std::unique_ptr<QMimeData> MakeData(const ItemIds &items) const;

signals:
    void itemChosen(const QMimeData &data); // by a double-click
    void newAlbumWanted();
    void albumShown(); // another one than before

private:
    struct Item
    {
        ItemId id{};
        QString caption, file;
    };
    Result<> FillAlbums();
    void FillItems();
    void ShowInformation(int row);

    const ItemSource m_source;
    QString m_path;
    FolderId m_shown{};
    QStringList m_files; // of the items that are shown, without folders: these differ between machines
    std::shared_ptr<CabinetReader> m_cabinet;
    ThumbnailLoader m_pictures;
    QFileSystemWatcher m_watcher;
    QTimer m_reload;
    bool m_newAlbums = false;
    Caption m_caption = Caption::PartNumber;
    QHBoxLayout *m_head;
    QComboBox *m_albums;
    CThumbnailCtrl *m_grid;
    QWidget *m_information;
    std::array<QLabel *, 4> m_values{};
};
