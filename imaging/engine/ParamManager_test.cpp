/*
 * Checks that typed values survive a file unchanged, and that sets of pages and layers follow
 * rollback, undo, redo and copying. The first test saves with one manager and loads with another;
 * the second works on a single document through the fixture's undo.
 */
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/ParamManager.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace engine {

struct ParamManager : EngineFixture
{
    CQXParamManager params{images};
};

TEST_F(ParamManager, KeepsTypesAndTellsMissingFromWrong)
{
    const ParamSetId set = *params.CreateParamSet(u"AppConfiguration"_s);
    // This needs more than 53 bits, so it survives the file only because whole numbers are written
    // as text.
    ASSERT_TRUE(params.CreateParam(set, u"Big"_s, ParamType::UInt64, std::numeric_limits<quint64>::max()));
    ASSERT_TRUE(params.CreateParam(set, u"Small"_s, ParamType::Int8, -5));
    ASSERT_TRUE(params.CreateParam(set, u"Ratio"_s, ParamType::Double, 5905.511811023625));
    ASSERT_TRUE(params.CreateParam(set, u"名前"_s, ParamType::Text, u"影"_s));
    // The refused call leaves -5 in place.
    EXPECT_EQ(params.CreateParam(set, u"Small"_s, ParamType::Int8, 300).error().code, 205);
    EXPECT_EQ(params.QueryParam(set, u"none"_s).error().code, 200);

    ASSERT_TRUE(params.CreateParamSet(u"ActionCommandParams2026"_s));
    QTemporaryDir folder;
    ASSERT_TRUE(params.Save(folder.filePath(u"p.json"_s)));
    // Stands for the next run: its application sets start empty and come from the file alone.
    CQXParamManager later(images);
    ASSERT_TRUE(later.Load(folder.filePath(u"p.json"_s)));
    const ParamSetId again = *later.QueryParamSet(u"AppConfiguration"_s);
    EXPECT_EQ(later.Content(again), params.Content(set));
    EXPECT_FALSE(later.QueryParamSet(u"ActionCommandParams2026"_s)) << "of one run only";
}

TEST_F(ParamManager, SetsOfLayersAreUndoneAndCopiedButModifyNothing)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {10, 10});
    images.SetImageInfo(image, true);
    const ParamSetId measure = *params.CreateParamSet(ParamScope::Page, quint32(page), u"qxTMeasure"_s);
    ASSERT_TRUE(params.CreateParam(measure, u"Coord1X"_s, ParamType::Double, 4.0));
    EXPECT_FALSE(undo.IsModified(image));
    ASSERT_TRUE(undo.BeginTransaction(image, u"fails"_s));
    ASSERT_TRUE(params.CreateParam(measure, u"Coord1X"_s, ParamType::Double, 9.0));
    ASSERT_TRUE(undo.RollbackTransaction(image));
    EXPECT_EQ(*params.QueryParam(measure, u"Coord1X"_s), 4.0) << "a command that failed leaves no values behind";

    ASSERT_TRUE(undo.BeginTransaction(image, u"x"_s));
    const LayerId layer = *images.CreateLayer(page, 0, {});
    ASSERT_TRUE(params.CreateParamSet(ParamScope::Layer, quint32(layer), u"brush"_s));
    // The new layer is number 2, above the page's first one, and its set has to come along to the
    // copy.
    const LayerId copy = *images.CopyLayer(page, 2, page, 3);
    EXPECT_TRUE(params.QueryParamSet(ParamScope::Layer, quint32(copy), u"brush"_s));
    ASSERT_TRUE(undo.CommitTransaction(image));
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    // With the layer gone its owner is not found. The page's set was made before this transaction,
    // so it stays.
    EXPECT_FALSE(params.QueryParamSet(ParamScope::Layer, quint32(layer), u"brush"_s));
    EXPECT_TRUE(params.QueryParamSet(ParamScope::Page, quint32(page), u"qxTMeasure"_s));
    ASSERT_TRUE(undo.ExecuteREDO(image));
    EXPECT_TRUE(params.QueryParamSet(ParamScope::Layer, quint32(layer), u"brush"_s));
}

} // namespace engine
