#include "editor/frames/EquipInfo.h"

#include "editor/drawobj/StoredValues.h"
#include "platform/Cp932.h"

#include <QBuffer>

namespace {
constexpr int leastSize = 47;
constexpr quint8 currentScale = 4;
} // namespace

QByteArray CEquipInfo::ToBytes() const
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    ar << kind << markNumber << markColour << markWidth << markHeight << qint32(40) << qint32(40) << markAngle;
    ar << colourLinks << fillLightness << quint8(captionOrder.size());
    ar.Write(captionOrder.data(), qsizetype(captionOrder.size()));
    ar.WriteBytes(Cp932::encode(roomName) + '\0');
    ar << count << quint8(flags | currentScale) << markLineWidth;
    for (const double value : planRelative)
        ar << value;
    return ar.Close() ? buffer.data() : QByteArray();
}

bool CEquipInfo::FromBytes(const QByteArray &bytes)
{
    if (bytes.size() < leastSize)
        return false;
    *this = {};
    CArchive ar(bytes);
    qint32 unused;
    ar >> kind >> markNumber >> markColour >> markWidth >> markHeight >> unused >> unused >> markAngle;
    ar >> colourLinks >> fillLightness;
    const QByteArray order = ar.ReadBytes(ar.Get<quint8>());
    if (order.size() == qsizetype(captionOrder.size()))
        std::copy(order.begin(), order.end(), captionOrder.begin());
    const QByteArray rest = ar.ReadBytes(ar.BytesLeft());
    const qsizetype end = rest.indexOf('\0');
    roomName = Cp932::decode(rest.left(end < 0 ? rest.size() : end));
    ar.Seek(bytes.size() - rest.size() + (end < 0 ? rest.size() : end + 1));

    const auto take = [&](auto &field) {
        if (ar.BytesLeft() >= qsizetype(sizeof field))
            ar >> field;
    };
    take(count);
    take(flags);
    take(markLineWidth);
    for (double &value : planRelative)
        take(value);
    LimitStored(markWidth, 100'000, 40);
    LimitStored(markHeight, 100'000, 40);
    LimitStored(markAngle, 1e6, 0);
    for (double &value : planRelative)
        LimitStored(value, 1e6, 0);
    return true;
}
