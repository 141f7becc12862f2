#pragma once

#include "albumdb/CabinetReader.h"

#include <QObject>

#include <memory>

class ThumbnailLoader;

// What commands changed in a cabinet, for those who show it.
struct CabinetChange
{
    bool albums = false;      // their names and places, or which are in the dustbin
    FolderIds items = {};     // albums whose live items changed: which, their order, data, texts, contents, relations
    bool dustbin = false;     // its entries
    ItemIds pictures = {};    // items whose stored picture changed
    bool information = false; // information items, categories, patterns
    ItemIds shortened = {};   // items with contents that were longer than a cabinet takes
    bool made = false;        // only pictures that workers made, and what they found out about the files
    bool operator==(const CabinetChange &) const = default;
};

// The cabinet that a program works on: its own copy of the user's file, in a local folder (CKdDatabase::RemoveFile
// removes it with what may lie beside it). Commands use db on the main thread; whoever shows the cabinet listens to
// changed() and reads on other threads beside them.
class WorkCabinet : public QObject
{
    Q_OBJECT

public:
    CKdDatabase db;

    explicit WorkCabinet(QObject *parent = nullptr);
    ~WorkCabinet() override;
    Result<> Open(const QString &path); // exclusively, as DB2_DBOpenExclude
    void Close();                       // waits for reads that are on their way

    // For workers; after Close() it answers with errors.
    const std::shared_ptr<CabinetReader> &Reader() const { return m_reader; }

    // Lets the loader show items, until Close(): thumbnail(PictureKey(item)). The stored picture serves as long as the
    // file is unchanged or cannot be reached; else a new one is made and stored.
    void ServePictures(ThumbnailLoader &loader) const;
    // As how many pixels an inch metafiles and CAD drawings count whose files are read from now on.
    void SetDrawingSizes(int metafileDpi, int drawingDpi);
    static QString PictureKey(ItemId item, int textSide = 0); // text files are drawn that large; 0: as all others

    void TellNow(); // sends changed() at once, for a command that goes on with what is shown

signals:
    // After commands that changed something, once for all since the last time; never for what was rolled back.
    void changed(const CabinetChange &change);
    // Once until the cabinet is opened anew: pictures that workers made cannot be stored, as on a full disk.
    void picturesUnkept(const Error &error);

private:
    struct Made;
    void note(const CKdDatabase::Notes &notes);
    void keepPictures();

    std::shared_ptr<CabinetReader> m_reader;
    std::shared_ptr<Made> m_made;
    CKdDatabase::Notes m_notes;
    bool m_keeping = false, m_onlyMade = true, m_toldUnkept = false;
};
