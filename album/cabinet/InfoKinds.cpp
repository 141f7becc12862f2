/*
 * Looks up names, icon and search field in one static table by attribute number; numbers outside
 * it are clamped, so -1 gives the first row.
 */
#include "album/cabinet/InfoKinds.h"

using namespace Qt::StringLiterals;

namespace album {

const InfoKind &InfoKindOf(int attribute)
{
    static const InfoKind kinds[] = {
        {u"文字"_s, u"文字(&S)"_s, u"text-file"_s, FieldKind::InfoText},
        {u"数値"_s, u"数値(&N)"_s, u"parts-total"_s, FieldKind::InfoNumber},
        {u"日付"_s, u"日付(&D)"_s, u"date"_s, FieldKind::InfoDate},
    };
    static_assert(std::size(kinds) == infoAttributes);
    return kinds[std::clamp(attribute, 0, infoAttributes - 1)];
}

} // namespace album
