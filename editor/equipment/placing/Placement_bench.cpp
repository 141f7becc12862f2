#include "editor/document/MultiDoc.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/equipment/placing/ProductMarks.h"
#include "editor/equipment/placing/ProductPlacement.h"

#include <QImage>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

CPointDataList marksOnPlan() // from 1000, 800 to 3200, 2200
{
    CPointDataList marks;
    for (int i = 0; i < 200; ++i)
        marks.append({.at = {1010 + i * 7919 % 2180, 810 + i * 6007 % 1380}});
    return marks;
}

} // namespace

// With their pictures, captions and lines, on a page that is soon full.
static void MakeFramesAroundAPlan(benchmark::State &state)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"a.png"_s);
    QImage picture(600, 600, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    picture.save(file);
    const CDropInfo product(u"<No>1<ファイル名>%1<品名>ペンダントライト<品番>LP-2045W<税込価格>38500"_s.arg(file));
    for (auto _ : state) {
        CMultiDoc board;
        board.OnNewDocument();
        CDrawDoc &page = *board.GetPage(board.FindNormalPage(0));
        page.SetPaper({420, 297}, 0);
        auto made = std::make_unique<CDrawImage>(Rect(), &page);
        if (!made->PlacePictureFile(file, {}, false))
            return state.SkipWithError("no plan");
        made->SetPosition({1000, 800, 3200, 2200});
        auto &plan = static_cast<CDrawImage &>(*page.Add(std::move(made)));
        for (const CPointData &mark : marksOnPlan())
            if (!PlaceProduct(plan, product, {{.at = mark.at, .equipment = MakeMark(page, &plan)}}, {}, 1))
                return state.SkipWithError("no frame");
    }
}
BENCHMARK(MakeFramesAroundAPlan)->Unit(benchmark::kMillisecond);
