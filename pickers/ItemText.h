#pragma once

#include "albumdb/Types.h"

#include <optional>

// Items of a cabinet on their way to a board: a record holds where the item is, its file and all its product data.

enum class ItemSource { Favourites = 1, Album = 2 };

// Where the files of the partner's cabinet lie, which names them without a drive; "" for every other one.
Result<QString> BuildRelatedItemText(CKdDatabase &db, const QString &cabinet, ItemId item,
                                     ItemSource source = ItemSource::Album, const QString &folder = {});
// The file of an item, with that folder in front where the cabinet names no drive.
QString FileOfItem(const ItemRecord &item, const QString &folder = {});

// The stored picture of an item, else one of its file. Runs on any thread.
class CabinetReader;
Result<QImage> PictureOfItem(CabinetReader &cabinet, ItemId item, int side);

// An item, those that may take its place, and which of them is shown now.
struct RelatedItems
{
    QString cabinet, folder; // as above
    ItemIds items;           // the first is the one that the others are related to
    ItemId source{};
};
// Of the item that a record tells about. albumFolder: where the partner's cabinet lies on this machine, if it does.
// Fails with ErrorCode::Cancelled and a text when nothing is related to it.
Result<RelatedItems> FindRelatedItems(const QString &itemText, const QString &albumFolder = {});
