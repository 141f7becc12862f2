/*
 * Keeps the list of information items in a cabinet and the contents that its items have for them,
 * along with specification, comment and the names of the patterns followed. Reading functions run
 * their queries inside Answer and writing functions inside Change; a store::Fail in either place
 * reaches the caller as the error of the Result. Names are looked up by their CompareKey in the
 * InfoKey column, so InfoName and InfoKey have to change together. Contents of one item pass
 * through writeAll, which leaves finding the information item and storing the text to the store
 * functions.
 */
#include "albumdb/Information.h"

#include "albumdb/Store.h"
#include "platform/CompareKey.h"

#include <QSet>

namespace {

// Rows with the same infoOrder are put in sequence by infoID, so that the list comes out the same
// each time. The columns of the SELECT have to stay in the sequence in which Read takes them.
std::vector<InfoItemRecord> infoItems(CKdDatabase &db)
{
    std::vector<InfoItemRecord> items;
    CKdRecordset rows(db, "SELECT infoID, InfoName, Attribute, infoOrder FROM InfoItem ORDER BY infoOrder, infoID");
    while (rows.MoveNext()) {
        InfoItemRecord &item = items.emplace_back();
        rows.Read(item.infoID, item.InfoName, item.Attribute, item.infoOrder);
    }
    return items;
}

// Closes the gaps that deleted items leave: 1, 3, 4 becomes 1, 2, 3. infoItems has read the whole
// list before the first UPDATE, so the changes can't disturb the reading.
void renumber(CKdDatabase &db)
{
    int order = 0;
    for (const InfoItemRecord &item : infoItems(db))
        db.Execute("UPDATE InfoItem SET infoOrder = ? WHERE infoID = ?", ++order, item.infoID);
}

// Gives one entry for each information item, also where the item has no contents. For this the
// itemID condition stands in the ON part: in a WHERE it would drop the rows that the LEFT JOIN
// fills with NULL, which coalesce turns into "".
std::vector<InfoContent> contentsOf(CKdDatabase &db, ItemId item)
{
    std::vector<InfoContent> contents;
    CKdRecordset rows(db,
                      "SELECT InfoName, Attribute, coalesce(Contents, '') FROM InfoItem LEFT JOIN InfoContents "
                      "ON InfoContents.infoID = InfoItem.infoID AND itemID = ? ORDER BY infoOrder, InfoItem.infoID",
                      item);
    while (rows.MoveNext()) {
        InfoContent &content = contents.emplace_back();
        rows.Read(content.InfoName, content.Attribute, content.Contents);
    }
    return contents;
}

// Names that the cabinet doesn't know are passed over without an error, whereas an unknown item is
// checked for first. Information items that aren't in the list keep their contents.
void writeAll(CKdDatabase &db, ItemId item, const std::vector<InfoContent> &contents)
{
    store::NeedItem(db, item);
    for (const InfoContent &content : contents) {
        // The kind is taken from the record found in the cabinet; the Attribute that came with the
        // content isn't used. Callers may therefore leave it at any value.
        if (const std::optional<InfoItemRecord> info = store::FindInfoItem(db, content.InfoName))
            store::WriteContents(db, item, *info, content.Contents);
    }
}

// Takes the first column of the rows that are left, in the order of the query.
QStringList texts(CKdRecordset &rows)
{
    QStringList found;
    while (rows.MoveNext())
        found << rows.Get<QString>(0);
    return found;
}

// Writes one field of many items; the field's name comes from this file only.
Result<> writeText(CKdDatabase &db, const ItemIds &items, const QByteArray &field, const QString &text)
{
    return Change(db, [&] {
        // The UPDATE would simply pass over ids that don't exist, so they are checked before it.
        store::NeedItems(db, items);
        // A column name can't be bound as a parameter and has to be joined into the statement.
        // Text and ids are bound.
        db.Execute("UPDATE Item SET " + field + " = ? WHERE itemID IN (SELECT value FROM json_each(?))", text,
                   store::List(items));
    });
}

// Takes off one "\" at most; a name without it comes back as it is.
QString withoutEnd(const QString &name)
{
    return name.endsWith(u'\\') ? name.chopped(1) : name;
}

// An empty text stands for no pattern, also when the query finds no value.
Result<QString> pattern(CKdDatabase &db, const QByteArray &field)
{
    return Answer(
        [&] { return withoutEnd(FirstValue<QString>(db, "SELECT " + field + " FROM Man").value_or(QString())); });
}

Result<> setPattern(CKdDatabase &db, const QByteArray &field, const QString &name)
{
    return Change(db, [&] {
        // One character is left free for the "\" added below, so a long name is cut to 254 and
        // stored with 255. Taking the end off first lets callers give the name with or without it.
        const QString plain = withoutEnd(name).left(longestContents - 1);
        // An empty name is stored without "\", so that it reads back as empty. No changed row
        // means that Man has no row to hold the name.
        if (db.Execute("UPDATE Man SET " + field + " = ?", plain.isEmpty() ? plain : plain + u'\\') == 0)
            store::Fail(ErrorCode::BadArgument);
    });
}

} // namespace

Result<std::vector<InfoItemRecord>> DB2_GetInfoItemAttr(CKdDatabase &db)
{
    return Answer([&] { return infoItems(db); });
}

// Gives the items that are not in the list of names. Both sides are compared by CompareKey, so "ａ"
// also leaves out "A"; names that no item has make no difference.
Result<std::vector<InfoItemRecord>> DB2_GetResInfoItem(CKdDatabase &db, const QStringList &without)
{
    return Answer([&] {
        QSet<QString> left;
        for (const QString &name : without)
            left.insert(CompareKey(name));
        std::vector<InfoItemRecord> items = infoItems(db);
        std::erase_if(items, [&](const InfoItemRecord &item) { return left.contains(CompareKey(item.InfoName)); });
        return items;
    });
}

Result<std::optional<InfoItemRecord>> DB2_Seekinfoitem(CKdDatabase &db, const QString &infoName)
{
    return Answer([&] { return store::FindInfoItem(db, infoName); });
}

// Items whose name is there already stay as they are, with their own Attribute.
Result<> DB2_SetInfoItem(CKdDatabase &db, const std::vector<InfoItemRecord> &items)
{
    return Change(db, [&] {
        for (const InfoItemRecord &item : items)
            store::EnsureInfoItem(db, item.InfoName, item.Attribute);
    });
}

// Finds or makes each wanted item, deletes those that were not wanted, then numbers the rest from
// 1 in the given order. With A, B, C in the cabinet and B, a, D wanted, the result is B, A, D: "a"
// finds A, D is made and C goes.
Result<> DB2_EditInfoItem(CKdDatabase &db, const std::vector<InfoItemRecord> &wanted)
{
    return Change(db, [&] {
        std::vector<InfoId> kept;
        for (const InfoItemRecord &item : wanted) {
            const InfoId id = store::EnsureInfoItem(db, item.InfoName, item.Attribute);
            // The first place of a repeated name counts. A second entry would number the same item
            // again and move it to the later place.
            if (std::ranges::find(kept, id) == kept.end()) // a name may be given twice
                kept.push_back(id);
        }
        // The ids in kept include the items just made, so these survive. An empty list deletes all
        // information items.
        db.Execute("DELETE FROM InfoItem WHERE infoID NOT IN (SELECT value FROM json_each(?))", store::List(kept));
        for (size_t i = 0; i < kept.size(); ++i)
            db.Execute("UPDATE InfoItem SET infoOrder = ? WHERE infoID = ?", int(i) + 1, kept[i]);
    });
}

// A name that isn't found deletes nothing and is no error. The order is renumbered once, after the
// last deletion.
Result<> DB2_DellInfoItem(CKdDatabase &db, const QStringList &names)
{
    return Change(db, [&] {
        for (const QString &name : names)
            db.Execute("DELETE FROM InfoItem WHERE InfoKey = ?", CompareKey(name));
        renumber(db);
    });
}

Result<> RenameInfoItem(CKdDatabase &db, InfoId item, const QString &newName)
{
    return Change(db, [&] {
        // The name is brought to its fitting form first, so that the search for a namesake and the
        // UPDATE work with the same text.
        const QString name = store::FittingName(newName);
        const std::optional<InfoItemRecord> other = store::FindInfoItem(db, name);
        // Finding the item itself is allowed, which makes a change from "a" to "A" possible. It
        // fails when another item has the name or when no item has this id.
        if ((other && other->infoID != item) ||
            db.Execute("UPDATE InfoItem SET InfoName = ?, InfoKey = ? WHERE infoID = ?", name, CompareKey(name),
                       item) == 0)
            store::Fail(ErrorCode::BadArgument);
    });
}

// Only the list of information items is taken over, not the contents. Where both cabinets have a
// name, db keeps its own Attribute.
Result<> DB2_unionInfoItem(CKdDatabase &db, CKdDatabase &other)
{
    return Change(db, [&] {
        for (const InfoItemRecord &item : infoItems(other))
            store::EnsureInfoItem(db, item.InfoName, item.Attribute);
    });
}

Result<std::vector<InfoContent>> DB2_GetInfoItemConAllI(CKdDatabase &db, ItemId item)
{
    return Answer([&] { return contentsOf(db, item); });
}

Result<std::vector<InfoContent>> DB2_GetInfoItemConAll(CKdDatabase &db, ItemId item)
{
    return Answer([&] {
        std::vector<InfoContent> contents = contentsOf(db, item);
        std::erase_if(contents, [](const InfoContent &content) { return content.Contents.isEmpty(); });
        return contents;
    });
}

// An unknown item, an unknown name and missing contents all give an empty text; the caller can't
// tell them apart.
Result<QString> DB2_GetInfoItemCon(CKdDatabase &db, ItemId item, const QString &infoName)
{
    return Answer([&] {
        return FirstValue<QString>(
                   db,
                   "SELECT Contents FROM InfoContents JOIN InfoItem USING (infoID) WHERE itemID = ? AND InfoKey = ?",
                   item, CompareKey(infoName))
            .value_or(QString());
    });
}

Result<> DB2_EditInfoItemConAll(CKdDatabase &db, ItemId item, const std::vector<InfoContent> &contents)
{
    return Change(db, [&] { writeAll(db, item, contents); });
}

// The missing information items have to be made before writeAll, which would pass over their
// names.
Result<> DB2_SetInfoItemConAllQD(CKdDatabase &db, ItemId item, const std::vector<InfoContent> &contents)
{
    return Change(db, [&] {
        for (const InfoContent &content : contents) {
            // An empty text is no reason to make an information item. It still goes to writeAll,
            // where it clears the contents of an item that exists.
            if (!content.Contents.isEmpty())
                store::EnsureInfoItem(db, content.InfoName, content.Attribute);
        }
        writeAll(db, item, contents);
    });
}

// InfoText only fills the field, as writeAll goes by the kind in the cabinet: "20240305" for a
// date item is kept as 2024/03/05. An unknown name writes nothing and still succeeds.
Result<> DB2_SetInfoItemCon(CKdDatabase &db, ItemId item, const QString &infoName, const QString &contents)
{
    return DB2_EditInfoItemConAll(db, item, {{infoName, InfoText, contents}});
}

// contentsOf also gives the empty entries, so contents that the source lacks are cleared in the
// target. Information items that only one of the cabinets has are left alone.
Result<> DB2_unionOneRecord(CKdDatabase &from, ItemId source, CKdDatabase &to, ItemId target)
{
    return Change(to, [&] { writeAll(to, target, contentsOf(from, source)); });
}

// Items without contents are missing from the map instead of having an empty text there.
Result<std::map<ItemId, QString>> DB2_GetInfoItemConS(CKdDatabase &db, const ItemIds &items, const QString &infoName)
{
    return Answer([&] {
        std::map<ItemId, QString> contents;
        CKdRecordset rows(
            db,
            "SELECT itemID, Contents FROM InfoContents JOIN InfoItem USING (infoID) WHERE InfoKey = ? AND "
            "itemID IN (SELECT value FROM json_each(?))",
            CompareKey(infoName), store::List(items));
        while (rows.MoveNext())
            contents.emplace(rows.Get<ItemId>(0), rows.Get<QString>(1));
        return contents;
    });
}

Result<> DB2_EditInfoItemConAllComitem(CKdDatabase &db, const QString &infoName,
                                       const std::map<ItemId, QString> &contents, const Progress &progress)
{
    return Change(db, [&] {
        const std::optional<InfoItemRecord> info = store::FindInfoItem(db, infoName);
        // Here an unknown name is an error, unlike in writeAll: with a single name for all items
        // there would be nothing to write.
        if (!info)
            store::Fail(ErrorCode::BadArgument);
        store::Steps steps(progress, int(contents.size()));
        for (const auto &[item, text] : contents) {
            store::NeedItem(db, item);
            store::WriteContents(db, item, *info, text);
            steps.Next();
        }
    });
}

Result<QStringList> DB2_GetInfoComItemCont(CKdDatabase &db, const QString &infoName)
{
    return Answer([&] {
        CKdRecordset rows(db,
                          "SELECT DISTINCT Contents FROM InfoContents JOIN InfoItem USING (infoID) WHERE InfoKey = ? "
                          "ORDER BY Contents",
                          CompareKey(infoName));
        return texts(rows);
    });
}

Result<QStringList> DB2_GetInfoComItemContitemID(CKdDatabase &db, const QString &infoName, const ItemIds &items)
{
    return Answer([&] {
        CKdRecordset rows(
            db,
            "SELECT DISTINCT Contents FROM InfoContents JOIN InfoItem USING (infoID) WHERE InfoKey = ? AND "
            "itemID IN (SELECT value FROM json_each(?)) ORDER BY Contents",
            CompareKey(infoName), store::List(items));
        return texts(rows);
    });
}

// Compares the whole contents, not a part of them, with case and width folded on both sides.
Result<std::vector<ItemRecord>> DB2_SeeksameCont(CKdDatabase &db, const QString &infoName, const QString &contents)
{
    return Answer([&] {
        return store::Items(
            db,
            "WHERE itemID IN (SELECT itemID FROM InfoContents JOIN InfoItem USING (infoID) WHERE InfoKey = ? AND "
            "fold(Contents) = ?) ORDER BY itemID",
            CompareKey(infoName), CompareKey(contents));
    });
}

Result<ItemIds> DB2_ExistsContentsFromFolderID(CKdDatabase &db, FolderId album, const QString &infoName,
                                               const QString &contents)
{
    return Answer([&] {
        const std::optional<InfoItemRecord> info = store::FindInfoItem(db, infoName);
        // An unknown name gives an empty list and no error.
        if (!info)
            return ItemIds();
        // The wanted text is brought to the form in which contents are kept, so "2024/3/5" finds
        // 2024/03/05. For numbers the commas are taken out of the stored side, since contents such
        // as "2,500" may still be there and have to match 2500. In other kinds a comma counts as
        // text.
        return store::Ids<ItemId>(
            db,
            "SELECT itemID FROM Item JOIN InfoContents USING (itemID) WHERE vFolderID = ? AND SelectFlag = 0 AND "
            "infoID = ? AND fold(iif(?, replace(Contents, ',', ''), Contents)) = ? ORDER BY ThumbOrder",
            album, info->infoID, info->Attribute == InfoNumber, CompareKey(StoredContents(info->Attribute, contents)));
    });
}

Result<> DB2_infoUpdate(CKdDatabase &db, ItemId item, const std::optional<QString> &spec,
                        const std::optional<QString> &comment)
{
    return Change(db, [&] {
        // A text that isn't given arrives as NULL, and coalesce then puts the old value back. The
        // row counts as changed even so, hence zero rows can only mean an unknown item.
        if (db.Execute("UPDATE Item SET Spec = coalesce(?, Spec), Comment = coalesce(?, Comment) WHERE itemID = ?",
                       spec, comment, item) == 0)
            store::Fail(ErrorCode::BadArgument);
    });
}

Result<> DB2_RegistSpecManyID(CKdDatabase &db, const ItemIds &items, const QString &spec)
{
    return writeText(db, items, "Spec", spec);
}

Result<> DB2_RegistCommentManyID(CKdDatabase &db, const ItemIds &items, const QString &comment)
{
    return writeText(db, items, "Comment", comment);
}

Result<QString> DB2_GetPattern(CKdDatabase &db)
{
    return pattern(db, "Pattern");
}

Result<QString> DB2_GetPatternCate(CKdDatabase &db)
{
    return pattern(db, "CatePattern");
}

Result<> DB2_SetPattern(CKdDatabase &db, const QString &name)
{
    return setPattern(db, "Pattern", name);
}

Result<> DB2_SetPatternCate(CKdDatabase &db, const QString &name)
{
    return setPattern(db, "CatePattern", name);
}
