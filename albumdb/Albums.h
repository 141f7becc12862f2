#pragma once

#include "albumdb/Types.h"

#include <optional>

// Albums form a tree by their paths: "Cabinet\Living rooms\North\". Paths are compared without case and width; a
// missing "\" at the end is added.
constexpr int longestAlbumPath = 255;

extern const QString relationAlbumName;       // below the root album; nobody sees it
QString AlbumNameOf(const QString &text);     // a file, folder or cabinet name as an album name: "\" becomes "＼"
QString ParentAlbumPath(const QString &path); // "" for the top
QString LastAlbumName(const QString &path);   // without "\"

Result<AlbumRecord> RootAlbum(CKdDatabase &db);
// All live albums, or all in the dustbin, each before its sub-albums.
Result<std::vector<AlbumRecord>> DB2_TreeFromDB(CKdDatabase &db, bool inDustbin = false);
Result<std::optional<FolderId>> DB2_getvFolderID(CKdDatabase &db, const QString &albumPath); // live ones only
Result<QString> DB2_GetFNameFromvFolderID(CKdDatabase &db, FolderId album); // "" when there is no such album
Result<std::optional<AlbumRecord>> DB2_GetRsobjfromVFolder(CKdDatabase &db, FolderId album);
Result<bool> DB2_CheckRegisterFolder(CKdDatabase &db, const QString &albumPath); // is the path taken, dustbin included?
Result<QString> DB2_GetFolderMax(CKdDatabase &db, std::optional<FolderId> album); // the longest path of the subtree

// An album and all below it in path order, relation albums left out; no album: the whole cabinet.
Result<std::vector<AlbumRecord>> DB2_GetFolderPartALL(CKdDatabase &db, std::optional<FolderId> album, AlbumScope scope);
Result<std::vector<AlbumRecord>> DB2_GetFolderPart(CKdDatabase &db, FolderId album); // relation albums too
// Of these the albums without sub-albums; then only those with customer items.
Result<std::vector<AlbumRecord>> DB2_GetFolderPartOnlyL(CKdDatabase &db, FolderId album);
Result<std::vector<AlbumRecord>> DB2_GetFolderPartOnlyLFile(CKdDatabase &db, FolderId album,
                                                            AlbumScope scope = AlbumScope::All);

Result<AlbumContent> DB2_AlbumContent(CKdDatabase &db, FolderId album);                // live items, direct sub-albums
Result<std::vector<ItemRecord>> DB2_GetFolderOnlyOne(CKdDatabase &db, FolderId album); // first item of each album
Result<std::vector<ItemRecord>> DB2_GetvFRsobj(CKdDatabase &db, const QString &albumPath); // discarded items too
Result<QString> DB2_GetFolderName(CKdDatabase &db, ItemId item);

// Makes sure that the album and those above it are there and not in the dustbin.
Result<FolderId> DB2_DBRegisterFO(CKdDatabase &db, const QString &albumPath);

// Gives the album a new path, and all below it. A path that another album has is refused.
Result<> DB2_EditvFolderNameWithChild(CKdDatabase &db, FolderId album, const QString &newPath);
// Replaces the beginning of every live path that starts with oldPrefix.
Result<> DB2_FoldernameChange(CKdDatabase &db, const QString &newPrefix, const QString &oldPrefix);
// With all below it and all that hangs on its items.
Result<> DB2_DBFolderDelete(CKdDatabase &db, FolderId album, const Progress &progress = {});
