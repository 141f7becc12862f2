/*
 * Checks that effects survive the way through an archive, that older layouts load with the right
 * values, and that extreme numbers do no harm. The helpers turn lists and plain numbers into bytes
 * and read an effect back as if from a file of a chosen version. The first tests go through the
 * registry and makeEffect, so a new class or type is covered without a change here. The expected
 * numbers for old versions are written by hand and follow the Serialize methods.
 */
#include "imaging/effects/EffectValues.h"
#include "imaging/effects/Effects.h"

#include <gtest/gtest.h>
#include <limits>

using namespace effects;

namespace {

QByteArray stored(CEffectList &list)
{
    return Archived([&](CArchive &ar) { list.Serialize(ar); });
}

// Lays out the numbers as the machine holds them, four bytes each, to stand in for the body of a
// stored effect.
QByteArray numbers(std::initializer_list<qint32> values)
{
    QByteArray bytes;
    for (qint32 value : values)
        bytes.append(reinterpret_cast<const char *>(&value), sizeof value);
    return bytes;
}

// Fails unless exactly `left` bytes remain. A field read for the wrong version is thus noticed
// even if the values look right.
template <class Effect>
Effect read(const QByteArray &bytes, int version, qsizetype left = 0)
{
    CArchive ar(bytes);
    ArchiveContext context;
    context.version = version;
    ar.SetContext(&context);
    Effect effect;
    effect.Serialize(ar);
    EXPECT_TRUE(ar.ok());
    EXPECT_EQ(ar.BytesLeft(), left);
    return effect;
}

} // namespace

// Every class under its stored name, with values that differ from its defaults.
TEST(Effects, AListIsWrittenBackUnchanged)
{
    CEffectList all;
    int count = 0;
    for (const QByteArray &name : ArchiveRegistry::Names()) {
        auto made = ArchiveRegistry::Make(name);
        auto *effect = dynamic_cast<CEffect *>(made.get());
        if (!effect)
            continue;
        EXPECT_EQ(effect->ClassName(), name);
        // Fills the fields with equal bytes, changing from class to class: bytes of 1 give the
        // number 16843009, bytes of 2 give 33686018, and each third class gets zeros. Serialize
        // may alter them, as CWPers does with numbers out of range, so the test compares two
        // stored lists and not these raw bytes.
        CArchive ar(QByteArray(400, char(++count % 3)));
        effect->Serialize(ar);
        // The list takes over the object through the cast pointer. Without the release it would be
        // deleted twice.
        made.release();
        all.AddTail(std::unique_ptr<CEffect>(effect));
    }
    const QByteArray bytes = stored(all);
    CArchive ar(bytes);
    CEffectList back;
    back.Serialize(ar);
    EXPECT_TRUE(ar.ok());
    EXPECT_EQ(ar.BytesLeft(), 0);
    EXPECT_EQ(stored(back), bytes);
    CEffectList copy = back;
    EXPECT_EQ(stored(copy), bytes);

    // Cut anywhere, a list breaks off with an error.
    for (qsizetype length = 0; length < bytes.size(); length += 13) {
        CArchive cut(bytes.first(length));
        CEffectList part;
        part.Serialize(cut);
        EXPECT_FALSE(cut.ok()) << length;
    }
}

// A class that is not registered would be gone from the next board that is opened.
TEST(Effects, WhatDialogsMakeComesBackFromFiles)
{
    for (int type = 0; type < 100; ++type) {
        // Numbers without an effect give null and pass. The range goes beyond the last type, so
        // new ones are included.
        const std::unique_ptr<CEffect> effect = makeEffect(FilterType(type), {}, {100, 100});
        EXPECT_TRUE(!effect || ArchiveRegistry::Knows(effect->ClassName())) << type;
    }
}

TEST(Effects, OlderBoardsHoldOtherValues)
{
    const auto hsb = read<CHsb>(numbers({60, 50, 30}), 528);
    // Version 528 is the last fine one: 60 / 2, 50 / 10 and 30 / 10. With 529 the hue stays 60.
    EXPECT_EQ((std::array{hsb.hue, hsb.saturation, hsb.brightness}), (std::array{30, 5, 3}));
    EXPECT_EQ(read<CHsb>(numbers({60, 50, 30}), 529).hue, 60);
    // The fifth number is the lineColor, and 11 is above its limit of 10.
    EXPECT_EQ(read<CWPers>(numbers({1, 1, 1, 1, 11, 1, 1, 1, 1, 1}), 1000).lineColor, 0);

    // Ten numbers are all that version 505 holds. The 3 in third place switches on both kinds of
    // bold, while crossText and mode come with later versions and keep their defaults.
    const auto plan = read<CPlan>(numbers({0, 7, 3, 2, 0, 1, 1, 20, 30, 0}), 505);
    EXPECT_EQ(plan.lines.crossLevel, 7);
    EXPECT_EQ(plan.lines.wallWobble, 30);
    EXPECT_EQ(plan.lines.boldAll, 1);
    EXPECT_EQ(plan.lines.boldWalls, 1);
    EXPECT_EQ(plan.lines.crossText, 5);
    EXPECT_EQ(plan.mode, 3);

    // Before version 500 there is neither a place nor a file, so four numbers use up the bytes.
    EXPECT_EQ(read<CPictorial>(numbers({1, 2, 3, 4}), 499).contrast, 4);
}

TEST(Effects, FoundByClassOrBaseClass)
{
    CEffectList list;
    list.AddTail(std::make_unique<CPlan>());
    list.AddTail(std::make_unique<CSepia>());
    // CPlan derives from CHandWritting, so a search for the base finds it.
    EXPECT_EQ(list.FindByClass<CHandWritting>(), list.GetAt(0));
    EXPECT_EQ(list.FindByClass<CRgb>(), nullptr);
    EXPECT_TRUE(list.RemoveByClass<CHandWritting>());
    EXPECT_EQ(list.GetCount(), 1);
}

// Damaged boards may hold any number. An effect then shows something or nothing, soon, and takes no harm.
TEST(Effects, AnyNumberCanBeApplied)
{
    // Unequal sides, so that a result with width and height swapped fails the size check.
    constexpr QSize size(90, 60);
    QImage photo(size, QImage::Format_RGBA8888);
    photo.fill(QColor(90, 140, 200));
    const QMap<QString, QString> files = {
        {QStringLiteral("FrontStyleName"), QStringLiteral("pictures/家具/ソファ.kvc")},
        {QStringLiteral("style_name"), QStringLiteral("photo/shape/円.kvc")},
        {QStringLiteral("st_bifilename"), QStringLiteral("ぼかし枠/円.kvc")}};
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    for (int type = int(FilterType::CPers); type <= int(FilterType::SoftFrame); ++type) {
        const auto usual = makeEffect(FilterType(type), {}, size);
        if (!usual)
            continue;
        for (const int number : {lowest, -1000, -1, 0, 1, 7, 100'000, highest}) {
            QVariantMap values = valuesOf(*usual, size);
            // Only whole numbers and known file names are replaced. Values of other types stay as
            // valuesOf gave them, so the effect still gets the types it expects.
            for (auto value = values.begin(); value != values.end(); ++value)
                *value = files.contains(value.key())         ? QVariant(files[value.key()])
                         : value->typeId() == QMetaType::Int ? QVariant(number)
                                                             : *value;
            // No check for null is needed, since this type has just made an effect. An error from
            // Apply is accepted, but a picture must keep its size.
            const Result<QImage> image = makeEffect(FilterType(type), values, size)->Apply(photo, {size});
            EXPECT_TRUE(!image || image->size() == size) << type << ' ' << number;
        }
    }
    // Sets the fields directly, without makeEffect in between, as loading from a file would.
    for (const int number : {lowest, -1, 1, highest}) {
        CPhotoFrame frame;
        frame.frameFile = files[QStringLiteral("style_name")];
        frame.x = frame.y = frame.width = frame.height = frame.transparency = number;
        CDim dim;
        dim.file = files[QStringLiteral("st_bifilename")];
        dim.style = dim.level = dim.size = number;
        CNoise noise;
        noise.amount = number;
        CEdge edge;
        edge.direction = edge.strength = number;
        CConvertColor colors;
        colors.bits = number;
        // The element type is spelled out because pointers to different classes do not agree on
        // one by themselves.
        for (const CEffect *effect : std::initializer_list<const CEffect *>{&frame, &dim, &noise, &edge, &colors}) {
            const Result<QImage> image = effect->Apply(photo, {size});
            EXPECT_TRUE(!image || image->size() == size) << effect->ClassName() << ' ' << number;
        }
    }
}
