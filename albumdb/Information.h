#pragma once

#include "albumdb/Types.h"

#include <optional>

// Information items are the cabinet's own fields (maker, price, ...); items have contents for them. Names are
// compared without case and width. Numbers are kept in half-width characters, dates as yyyy/MM/dd.

Result<std::vector<InfoItemRecord>> DB2_GetInfoItemAttr(CKdDatabase &db); // in their order
Result<std::vector<InfoItemRecord>> DB2_GetResInfoItem(CKdDatabase &db, const QStringList &without);
Result<std::optional<InfoItemRecord>> DB2_Seekinfoitem(CKdDatabase &db, const QString &infoName);
Result<> DB2_SetInfoItem(CKdDatabase &db, const std::vector<InfoItemRecord> &items); // adds those that are missing
// Makes the list equal to the given one. Items not listed go with their contents; others keep their Attribute.
Result<> DB2_EditInfoItem(CKdDatabase &db, const std::vector<InfoItemRecord> &wanted);
Result<> DB2_DellInfoItem(CKdDatabase &db, const QStringList &names);
Result<> RenameInfoItem(CKdDatabase &db, InfoId item, const QString &newName);
QString NumberedInfoName(const QString &name, int number);       // "サイズ(2)", and no longer than a name may be
Result<> DB2_unionInfoItem(CKdDatabase &db, CKdDatabase &other); // adds what only the other cabinet has

constexpr int longestContents = 255; // what is longer is shortened when it is written

// Contents of one item.
Result<std::vector<InfoContent>> DB2_GetInfoItemConAllI(CKdDatabase &db, ItemId item); // "" where it has none
Result<std::vector<InfoContent>> DB2_GetInfoItemConAll(CKdDatabase &db, ItemId item);  // only those it has
Result<QString> DB2_GetInfoItemCon(CKdDatabase &db, ItemId item, const QString &infoName);
Result<> DB2_EditInfoItemConAll(CKdDatabase &db, ItemId item, const std::vector<InfoContent> &contents); // "" deletes
Result<> DB2_SetInfoItemConAllQD(CKdDatabase &db, ItemId item,
                                 const std::vector<InfoContent> &contents); // makes missing information items
Result<> DB2_SetInfoItemCon(CKdDatabase &db, ItemId item, const QString &infoName, const QString &contents);
Result<> DB2_unionOneRecord(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target);

// The contents as they are kept and compared: "１，２００" as 1200, "2024-1-5" as 2024/01/05. Nothing where they are no
// number or date.
std::optional<QString> KeptContents(int attribute, const QString &text);
QString StoredContents(int attribute, const QString &text); // KeptContents or what else stands there, as far as it fits
// Records that programs hand to each other have the kind in front: "1,1200".
QString ContentsWithKind(const InfoContent &content);
std::optional<InfoContent> ReadWithKind(const QString &infoName, const QString &text); // none without a kind

// One information item over many items.
Result<std::map<ItemId, QString>> DB2_GetInfoItemConS(CKdDatabase &db, const ItemIds &items, const QString &infoName);
Result<> DB2_EditInfoItemConAllComitem(CKdDatabase &db, const QString &infoName,
                                       const std::map<ItemId, QString> &contents, const Progress &progress = {});
Result<QStringList> DB2_GetInfoComItemCont(CKdDatabase &db, const QString &infoName); // the distinct ones
Result<QStringList> DB2_GetInfoComItemContitemID(CKdDatabase &db, const QString &infoName, const ItemIds &items);
Result<std::vector<ItemRecord>> DB2_SeeksameCont(CKdDatabase &db, const QString &infoName, const QString &contents);
Result<ItemIds> DB2_ExistsContentsFromFolderID(CKdDatabase &db, FolderId album, const QString &infoName,
                                               const QString &contents);

// Specification and comment; a text that is not given stays.
Result<> DB2_infoUpdate(CKdDatabase &db, ItemId item, const std::optional<QString> &spec,
                        const std::optional<QString> &comment);
Result<> DB2_RegistSpecManyID(CKdDatabase &db, const ItemIds &items, const QString &spec);
Result<> DB2_RegistCommentManyID(CKdDatabase &db, const ItemIds &items, const QString &comment);

// The patterns that the cabinet follows, by name.
Result<QString> DB2_GetPattern(CKdDatabase &db);
Result<QString> DB2_GetPatternCate(CKdDatabase &db);
Result<> DB2_SetPattern(CKdDatabase &db, const QString &name);
Result<> DB2_SetPatternCate(CKdDatabase &db, const QString &name);
