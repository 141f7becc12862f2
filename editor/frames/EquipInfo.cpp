/*
 * Turns the equipment data of a frame into a block of bytes and back, and works out the lighter
 * fill colour. FromBytes begins with the defaults, takes the fields in the order in which ToBytes
 * writes them for as long as there are bytes, and limits sizes and positions at the end. ownNumber
 * is not in the block and is -1 after loading.
 */
#include "editor/frames/EquipInfo.h"

#include "editor/drawobj/ObjectStyle.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/EquipMarks.h"
#include "platform/Cp932.h"

namespace {
// 33 bytes up to the angle, 2 for links and lightness, 1 for the length of the order, 10 for the
// order and 1 for the zero of an empty room name.
constexpr int leastSize = 47;
} // namespace

QByteArray CEquipInfo::ToBytes() const
{
    return Archived([this](CArchive &ar) {
        ar << kind << markNumber << markColour << markWidth << markHeight << qint32(40) << qint32(40) << markAngle;
        ar << colourLinks << fillLightness << quint8(captionOrder.size());
        ar.Write(captionOrder.data(), qsizetype(captionOrder.size()));
        ar.WriteBytes(Cp932::encode(roomName) + '\0');
        ar << count << quint8(flags | CurrentScale) << markLineWidth;
        for (const double value : planRelative)
            ar << value;
    });
}

// The mark's colour, so much lighter.
QColor CEquipInfo::GetFillColor() const
{
    const QColor color = fromColorRef(markColour);
    if (fillLightness == 0)
        return color;
    float h, s, l;
    color.getHslF(&h, &s, &l);
    // Goes that share of the way to white: a lightness of 0.4 at 50 percent becomes 0.7. The upper
    // limit keeps even 100 percent just below white. Qt gives greys a hue of -1, hence the max.
    return QColor::fromHslF(std::max(h, 0.f), s, std::min(l + (1 - l) * fillLightness / 100.f, 239 / 240.f)).toRgb();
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
        std::ranges::copy(order, captionOrder.begin());
    // The length of the name is not stored, so all the rest is read and the archive then set back
    // to just behind the zero. With no zero the name takes everything and later fields keep their
    // defaults.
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
    if (ar.BytesLeft() >= qsizetype(sizeof markLineWidth)) {
        ar >> markLineWidth;
        const int usual = EquipMark::GetMarkSymbolSize(markNumber).width();
        // A line of 30 on a mark half the usual width becomes 15. The flag set afterwards, which
        // ToBytes writes too, keeps the next loading from scaling it again.
        if (!(flags & CurrentScale) && usual > 0 && markWidth > 0) // it was meant for a mark of the usual size
            markLineWidth = qint32(std::min(double(markWidth) / usual * markLineWidth, 1e6));
        flags |= CurrentScale;
    }
    for (double &value : planRelative)
        take(value);
    LimitStored(markWidth, 100'000, 40);
    LimitStored(markHeight, 100'000, 40);
    LimitStored(markAngle, 1e6, 0);
    for (double &value : planRelative)
        LimitStored(value, 1e6, 0);
    return true;
}
