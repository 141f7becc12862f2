#pragma once

#include <QStringView>

// The names under which a frame keeps what it knows about its product. Boards and album records use the same ones, and
// some hold something else than they say: the constants tell what.
namespace ProductKey {
inline constexpr QStringView Maker = u"メーカー名", PartNumber = u"品番", Name = u"品名", Spec = u"スペック",
                             Comment = u"Comment";
inline constexpr QStringView Price = u"価格";      // of one piece, with tax; or "オープン価格"
inline constexpr QStringView NetPrice = u"単位";   // of one piece, without tax
inline constexpr QStringView SetModel = u"部材名"; // model name of the set that it belongs to
inline constexpr QStringView Quantity = u"その他"; // pieces; of a part of a set, pieces in one set
inline constexpr QStringView Room = u"テキスト";
inline constexpr QStringView Role = u"構成情報"; // in a set: one of ProductRole, or empty
inline constexpr QStringView RelatedPicture = u"関連画像", RelatedModel = u"関連形名", SetOrder = u"セット表示順序";
inline constexpr QStringView ShowsProduct = u"商品情報表示"; // "0": only the room and the quantity are shown
inline constexpr QStringView Kind = u"区分", Kind2 = u"区分2", Category = u"分類", Drawing = u"図面";
inline constexpr QStringView SortItem = u"ソート項目", FileKey = u"KEY_FILENAME";
inline constexpr QStringView PositionX = u"X座標", PositionY = u"Y座標", Attribute = u"属性", PartId = u"部品ID";
} // namespace ProductKey

namespace ProductRole {
inline constexpr QStringView Base = u"____@BASE_ITEM", Indoor = u"室内機", Outdoor = u"室外機";
}

inline constexpr QStringView OpenPrice = u"オープン価格"; // stands in the place of a price
