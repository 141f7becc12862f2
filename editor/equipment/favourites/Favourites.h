#pragma once

#include "albumdb/Types.h"

class CDrawObjList;
class CMMediaObj;

// The products that a user wants at hand: a cabinet of their own, "お気に入り.mms". Each change opens it for a moment,
// so that other windows and programs can use it, too.
class Favourites
{
public:
    explicit Favourites(QString folder, int limit = 0) : m_folder(std::move(folder)), m_limit(limit) {}
    // The same for any other cabinet. What only the board holds is saved beside it.
    static Favourites OfCabinet(const QString &file);

    QString GetFile() const;
    // Makes the cabinet when there is none yet, with the products that come with the programs.
    Result<> Prepare();
    Result<FolderId> AddAlbum(const QString &name);

    // What was dragged from an album, with all its data; files without any.
    Result<> AddRecords(FolderId album, const QString &records);
    Result<> AddFiles(FolderId album, const QStringList &files);
    // Frames of products as products, films and sounds as their files, everything else as one object file.
    Result<> AddObjects(FolderId album, const CDrawObjList &objects);
    Result<> Remove(const ItemIds &items);

private:
    struct Product
    {
        QString file;
        QString comment = {}, spec = {};
        std::vector<InfoContent> contents = {};
    };
    Result<> FollowFolder();
    Result<> Change(const std::function<void(CKdDatabase &)> &work);
    Result<> CheckRoom();                          // before something is saved in the folder
    QSet<QString> OwnFiles(CKdDatabase &db) const; // of favourites, in the folder
    ItemId Add(CKdDatabase &db, FolderId album, const Product &product) const;
    Result<QString> FileOf(const CMMediaObj &media) const;

    QString m_folder, m_cabinet;
    int m_limit = 0; // MB that the folder may hold; 0: any
};
