/*
 * Checks how ShownValue words the name and value of a recorded step, first with chosen samples and
 * then with the changes of all the options set here. The expected words are Japanese, so the
 * samples depend on that language being in use.
 */
#include "imaging/engine/ParamSpecs.h"
#include "retouch/commands/AppOptions.h"
#include "retouch/commands/Keywords.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

TEST(StepValues, AreToldInWords)
{
    // These run without dialog rows, so the wording has to come from the parameter alone. A
    // resolution is recorded per metre: 5905.511811 * 0.0254 is 150 ppi. A colour may come as a
    // number with red in the high byte or as text. Position stays a bare 3, and File2 keeps its
    // digit.
    const struct
    {
        Param param;
        QString name, value;
    } cases[] = {{{u"Resolution"_s, ParamType::Double, 5905.511811}, u"解像度"_s, u"150 ppi"_s},
                 {{u"Color format"_s, ParamType::Int32, 1}, u"カラーモード"_s, u"グレースケール"_s},
                 {{u"Color"_s, ParamType::Int32, 0xff0000}, u"色"_s, u"赤:255, 緑:0, 青:0"_s},
                 {{u"Color"_s, ParamType::Text, u"#0000ff"_s}, u"色"_s, u"赤:0, 緑:0, 青:255"_s},
                 {{u"Use"_s, ParamType::Int32, 0}, u"使用"_s, u"オフ"_s},
                 {{u"Position"_s, ParamType::Int32, 3}, u"位置"_s, u"3"_s},
                 {{u"File2"_s, ParamType::Text, u"/a.png"_s}, u"ファイル2"_s, u"/a.png"_s}};
    for (const auto &[param, name, value] : cases)
        EXPECT_EQ(ShownValue(param, {}), std::pair(name, value)) << param.name.toStdString();
    // A dialog row of the same name wins: Use is no longer a switch but a count, shown without the
    // access key and with its unit.
    const QList<ParamSpec> dialog = {spec::whole(u"Use", u"回数(&N)", u"&Number", 1, 1, 9, u"回")};
    EXPECT_EQ(ShownValue({u"Use"_s, ParamType::Int32, 2}, dialog), std::pair(u"回数"_s, u"2 回"_s));
}

// Whatever can be changed there.
TEST(StepValues, OfAllOptionsHaveNames)
{
    // Each field set here has to differ from its default, or ChangesFrom leaves it out and the
    // count falls short of 20. A new option needs a value here and a higher count.
    AppOptions changed;
    changed.interpolation = 1;
    changed.defaultResolution = 100;
    changed.exactHistogram = changed.firstOperation = changed.smoothEnlarged = changed.limitThumbnails = true;
    changed.lengthUnit = changed.colorInfo[0] = changed.colorInfo[1] = changed.checkerColors = 1;
    changed.checkerStyle = changed.checkerSize = 0;
    changed.checkerFront = changed.checkerBack = changed.maskColor = changed.guideColor = Qt::green;
    changed.maskTransparency = 20;
    changed.largestThumbnail = 2000;
    changed.memoryShare = 50;
    changed.cacheLevels = 5;
    const ParamSet steps = changed.ChangesFrom({});
    EXPECT_EQ(steps.params.size(), 20);
    // Getting the raw name back would mean that no wording was found for it.
    for (const Param &param : steps.params)
        EXPECT_NE(ShownValue(param, {}).first, param.name);
}

} // namespace retouch
