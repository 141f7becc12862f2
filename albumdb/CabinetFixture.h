/*
 * Gives each test its own cabinet in a temporary folder, with short helpers to fill and query it.
 * SetUp creates the file, opens it exclusively and then writes the version and the root album,
 * which need the open database. The helpers work on db unless another database is passed. After
 * the test, TearDown checks the numbering, the foreign keys and the discarded albums of db.
 */
#pragma once

#include "albumdb/kvDBase2.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// A cabinet with the root album "R\" for tests.
struct CabinetTest : testing::Test
{
    // Declared first because path is built from it, and because db is then destroyed before the
    // folder is removed.
    QTemporaryDir folder;
    QString path = folder.filePath(QStringLiteral("a.mms"));
    CKdDatabase db;

    void SetUp() override
    {
        ASSERT_TRUE(DB2_DBCreate(path));
        ASSERT_TRUE(DB2_DBOpenExclude(path, db));
        db.ExecuteScript("PRAGMA synchronous = OFF"); // tests need no disk
        ASSERT_TRUE(DB2_InVersion(db, QStringLiteral("test"), QStringLiteral("10.0.0000")));
        album(QStringLiteral("R"));
    }

    // add calls this for every item, so a path that is already registered has to give the existing
    // album.
    FolderId album(const QString &albumPath) { return *DB2_DBRegisterFO(db, albumPath); }

    ItemId add(FolderId place, const QString &file, CKdDatabase *where = nullptr)
    {
        RegistFileInfo info;
        static_cast<FileLocation &>(info) = FileLocation::fromText(file);
        // More than 4294967295, the most that the column FileSize takes, so FileSizeUpper is
        // needed too.
        info.FileSize = 5'000'000'000;
        info.thumbnail = {QStringLiteral("KVC"), "KV" + file.toUtf8(), 96, 64};
        return *DB2_DBRegisterFI(where ? *where : db, place, info);
    }
    ItemId add(const QString &albumPath, const QString &file) { return add(album(albumPath), file); }

    // The names of an album's items in their order: "a b c".
    QString names(FolderId place, CKdDatabase *where = nullptr)
    {
        QStringList found;
        for (const ItemRecord &item : *DB2_GetRsobj(where ? *where : db, place))
            found << item.Filename;
        return found.join(u' ');
    }
    // A path without an album becomes a default FolderId.
    QString names(const QString &albumPath) { return names(DB2_getvFolderID(db, albumPath)->value_or(FolderId())); }
    QString dustbin()
    {
        QStringList found;
        for (const ItemRecord &item : *DB2_DustbinData(db))
            found << item.Filename;
        return found.join(u' ');
    }

    template <class... V>
    int count(const QByteArray &sql, const V &...values)
    {
        return FirstValue<int>(db, sql, values...).value_or(0);
    }
    // What holds after every operation.
    void checkWhole()
    {
        // Orders 1, 2, 2 fail because 3 rows exceed the maximum 2; orders 1, 3 fail because the
        // maximum 3 exceeds 2 distinct values.
        EXPECT_EQ(
            count("SELECT count(*) FROM (SELECT vFolderID FROM Item WHERE SelectFlag = 0 GROUP BY vFolderID HAVING "
                  "min(ThumbOrder) <> 1 OR max(ThumbOrder) <> count(DISTINCT ThumbOrder) OR count(*) <> "
                  "max(ThumbOrder))"),
            0)
            << "an album is not numbered 1 to n";
        // max is NULL for an empty dustbin; coalesce makes it 0, so that the sum is 0 as well.
        EXPECT_EQ(count("SELECT count(*) - count(DISTINCT ThumbOrder) + count(*) - coalesce(max(ThumbOrder), 0) FROM "
                        "Item WHERE SelectFlag = 1"),
                  0)
            << "the dustbin is not numbered 1 to n";
        EXPECT_EQ(count("SELECT count(*) FROM pragma_foreign_key_check"), 0);
        // Discarded are exactly the albums at and below a marker.
        EXPECT_EQ(
            count(
                "SELECT count(*) FROM VirtualFolder AS f WHERE SelectFlag <> EXISTS (SELECT 1 FROM Item JOIN "
                "VirtualFolder AS m "
                "USING (vFolderID) WHERE itemType = 2 AND substr(f.FolderKey, 1, length(m.FolderKey)) = m.FolderKey)"),
            0)
            << "albums are discarded without a marker, or live below one";
        EXPECT_EQ(count("SELECT count(*) FROM Item WHERE itemType = 2 AND SelectFlag = 0"), 0);
    }
    void TearDown() override { checkWhole(); }
};
