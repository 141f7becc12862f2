#pragma once

#include "platform/Database.h"
#include "platform/FileLocation.h"
#include "platform/Progress.h"
#include "platform/Result.h"

#include <QByteArray>
#include <QDateTime>
#include <QString>

#include <functional>
#include <map>
#include <vector>

// The records of a cabinet. Fields carry the names of the table columns.

enum class ItemId : qint64 {};
enum class FolderId : qint64 {};
enum class InfoId : qint64 {};
enum class CategoryId : qint64 {};
using ItemIds = std::vector<ItemId>;
using FolderIds = std::vector<FolderId>;

struct ThumbnailRecord
{
    QString ThumbExtension; // "KVC" for a picture, "Icon" for the file's icon
    QByteArray ThumbBin;
    int ThumbSizeW = 0, ThumbSizeH = 0;
};

struct FileData : FileLocation
{
    QString Media, Volume;
    QDateTime Stamp;
    quint64 FileSize = 0;
    int ImgSizeW = 0, ImgSizeH = 0, ResW = 0, ResH = 0, Bpp = 0;
};

struct RegistFileInfo : FileData
{
    ThumbnailRecord thumbnail;
};

// A file in an album, or (AlbumMarker) the entry that stands for a discarded album in the dustbin.
enum ItemType { FileItem = 1, AlbumMarker = 2 };

struct ItemRecord : FileData
{
    ItemId itemID{};
    FolderId vFolderID{};
    int itemType = FileItem, ThumbOrder = 0, HistoryCount = 0;
    QString Comment, Spec;
    bool SelectFlag = false; // in the dustbin
    bool CustomerFlag = false, hasRelation = false;
};

struct AlbumRecord
{
    FolderId vFolderID{};
    QString FolderName; // the whole path, "\" at its end
    bool SelectFlag = false;
    bool relationAlbum = false; // holds files that are there only because others relate to them
};

struct AlbumContent
{
    std::vector<ItemRecord> items;
    std::vector<AlbumRecord> children;
};

// The kinds of information, as cabinets and records number them.
enum InfoAttribute { InfoText = 0, InfoNumber = 1, InfoDate = 2 };
inline constexpr int infoAttributes = 3;

struct InfoItemRecord
{
    InfoId infoID{};
    QString InfoName;
    int Attribute = InfoText, infoOrder = 0;
};

struct InfoContent
{
    QString InfoName;
    int Attribute = InfoText;
    QString Contents = {};
};

struct CategoryRecord
{
    CategoryId CateID{};
    QString CateName;
    int CateOrder = 0;
    bool PatternFlag = false;
};

struct CabinetVersion
{
    QString DBversion, Appname, AppVersion;
};

struct SizeTotals
{
    int count = 0;
    quint64 bytes = 0;
    int dustbinCount = 0; // these two are part of the first two
    quint64 dustbinBytes = 0;
};

enum class AlbumScope { All, Live, Dustbin };
enum class SortField { Filename, Extension, FileSize, Stamp };
struct SortKey
{
    SortField field;
    bool descending = false;
};
enum class ThumbnailKind { Bitmap, Layered };
