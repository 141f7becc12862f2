/*
 * Reads and writes the font and the text styles, one function serving both directions, so the
 * order of the fields is the format. Each style starts with its font record. Bytes without a use
 * here are carried along, so that loading and saving keeps them.
 */
#include "editor/drawobj/LogFont.h"

#include "editor/drawobj/StoredValues.h"
#include "platform/Archive.h"
#include "platform/Cp932.h"

namespace {
constexpr qsizetype FaceSize = 32;
}

void LogFont::Serialize(CArchive &ar)
{
    ar.Field<qint32>(height).Field<qint32>(width).Field<qint32>(escapement).Field<qint32>(orientation);
    LimitStored(height, 100'000, 0);
    ar.Field<qint32>(weight).Field<quint8>(italic).Field<quint8>(underline).Field<quint8>(strikeOut);
    ar.Field<quint8>(charSet);
    for (quint8 &byte : carried)
        ar.Field<quint8>(byte);

    // A name of the full length has no terminator. What stands behind one is written back while the name is the same.
    const auto nameOf = [](const QByteArray &bytes) {
        const qsizetype end = bytes.indexOf('\0');
        return end < 0 ? bytes : bytes.left(end);
    };
    if (ar.IsLoading()) {
        m_faceBytes = ar.ReadBytes(FaceSize);
        face = Cp932::decode(nameOf(m_faceBytes));
        return;
    }
    QByteArray name = Cp932::encodeCut(face, FaceSize);
    // After a change of face the old tail is dropped and zeros fill the rest.
    if (m_faceBytes.size() == FaceSize && nameOf(m_faceBytes) == name)
        name = m_faceBytes;
    // Padding and cutting keep the name at exactly 32 bytes; otherwise the fields after it would
    // shift.
    ar.WriteBytes(name.leftJustified(FaceSize, '\0', true));
}

void TEXTSTYLEINFO::Serialize(CArchive &ar)
{
    font.Serialize(ar);
    // These bytes stand between the first font and the sizes: 60 + 60 + 16 + 8 + 8 = 152.
    for (quint8 &byte : secondFont)
        ar.Field<quint8>(byte);
    ar.Field<qint32>(pointSize).Field<qint32>(lineSpacing).Field<qint32>(charSpacing).Field<qint32>(hAlign);
    LimitStored(pointSize, LargestPointSize, 12);
    LimitStored(lineSpacing, 10'000, 100);
    LimitStored(charSpacing, 10'000, 100);
    for (qint32 &word : carried)
        ar.Field<qint32>(word);
    ar.Field<qint32>(fitted).Field<quint32>(color);
}

void ShortTextStyle::Serialize(CArchive &ar)
{
    font.Serialize(ar);
    ar.Field<qint32>(pointSize).Field<qint32>(charSpacing).Field<quint32>(color).Field<quint32>(background);
    LimitStored(pointSize, LargestPointSize, 12);
    LimitStored(charSpacing, 10'000, 100);
}
