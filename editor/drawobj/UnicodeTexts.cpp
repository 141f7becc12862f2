/*
 * Keeps the texts that code page 932 cannot hold in a block beside the fixed fields, as a map from
 * field number to UTF-8. Storing and loading both read the block into a map first; storing then
 * changes one entry and writes the block anew, so that the texts of other fields survive.
 */
#include "editor/drawobj/UnicodeTexts.h"

#include "editor/drawobj/StoredTags.h"
#include "platform/Archive.h"
#include "platform/Cp932.h"

#include <QMap>

namespace {

QMap<quint16, QByteArray> readTexts(const CSerializeDataList &list)
{
    QMap<quint16, QByteArray> texts;
    const QByteArray *block = list.FindSerializeData(StoredTag::UnicodeTexts);
    if (!block)
        return texts;
    CArchive ar(*block);
    const int count = ar.Get<quint16>();
    // A block that ends early stops the loop, whatever its count says.
    for (int i = 0; i < count && ar.ok(); ++i) {
        const quint16 field = ar.Get<quint16>();
        texts.insert(field, ar.ReadBlob());
    }
    return texts;
}

void writeTexts(CSerializeDataList &list, const QMap<quint16, QByteArray> &texts)
{
    const auto write = [&texts](CArchive &ar) {
        ar << quint16(texts.size());
        for (auto text = texts.cbegin(); text != texts.cend(); ++text) {
            ar << text.key();
            ar.WriteBlob(text.value());
        }
    };
    list.SetSerializeData(StoredTag::UnicodeTexts, texts.isEmpty() ? QByteArray() : Archived(write));
}

} // namespace

void StoreFixedText(CSerializeDataList &list, FixedText field, const QString &text)
{
    const bool fits = Cp932::canEncode(text);
    // With a block there, a text that fits must go on: an older entry of this field has to be
    // removed.
    if (fits && !list.FindSerializeData(StoredTag::UnicodeTexts))
        return;
    QMap<quint16, QByteArray> texts = readTexts(list);
    if (fits)
        texts.remove(quint16(field));
    else
        texts.insert(quint16(field), text.toUtf8());
    writeTexts(list, texts);
}

QString LoadFixedText(const CSerializeDataList &list, FixedText field, const QString &fromField)
{
    const QMap<quint16, QByteArray> texts = readTexts(list);
    const auto found = texts.constFind(quint16(field));
    if (found == texts.cend())
        return fromField;
    const QString whole = QString::fromUtf8(*found);
    // The field may have been too short for all of it.
    const QByteArray held = Cp932::encode(fromField);
    // A field cut short still holds the beginning of the whole text; one changed since does not,
    // and then the field counts.
    return !held.isEmpty() && Cp932::encode(whole).startsWith(held) ? whole : fromField;
}
