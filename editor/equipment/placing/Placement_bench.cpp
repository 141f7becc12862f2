/*
 * Measures two things with Google Benchmark: building a page with a plan and 200 products around
 * it, and computing the lead lines of one product on such a page. One helper class writes a
 * picture to a temporary folder and builds the page from it, for both cases. The first case builds
 * a new board in each round; the second builds its board once, before the timed loop.
 */
#include "editor/document/MultiDoc.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductMarks.h"
#include "editor/equipment/placing/ProductPlacement.h"

#include <QImage>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

// Multiplying and taking remainders scatters the marks the same way in each run: mark 1 has 7919 %
// 2180 = 1379 and 6007 % 1380 = 487, so it stands at (2389, 1297).
CPointDataList marksOnPlan() // from 1000, 800 to 3200, 2200
{
    CPointDataList marks;
    for (int i = 0; i < 200; ++i)
        marks.append({.at = {1010 + i * 7919 % 2180, 810 + i * 6007 % 1380}});
    return marks;
}

// A page with a plan and frames around it: their pictures, captions and lines.
class FullPlan
{
public:
    FullPlan()
    {
        QImage picture(600, 600, QImage::Format_RGB32);
        picture.fill(Qt::darkCyan);
        picture.save(m_file);
    }
    // The page owns the returned plan, so the pointer is good only as long as the board. Null when
    // the picture can't be loaded or a product can't be placed.
    CDrawImage *Make(CMultiDoc &board)
    {
        board.OnNewDocument();
        CDrawDoc &page = *board.GetPage(board.FindNormalPage(0));
        page.SetPaper({420, 297}, 0);
        auto made = std::make_unique<CDrawImage>(Rect(), &page);
        if (!made->PlacePictureFile(m_file, {}, false))
            return nullptr;
        made->SetPosition({1000, 800, 3200, 2200});
        auto &plan = static_cast<CDrawImage &>(*page.Add(std::move(made)));
        for (const CPointData &mark : marksOnPlan())
            if (!PlaceProduct(plan, m_product, {{.at = mark.at, .equipment = MakeMark(page, &plan)}}, {}, 1))
                return nullptr;
        ArrangeLinkedFrames(plan);
        return &plan;
    }

private:
    // The order of these members matters: the path is made from the folder, and the product from
    // the path.
    const QTemporaryDir m_folder;
    const QString m_file = m_folder.filePath(u"a.png"_s);
    const CDropInfo m_product{u"<No>1<ファイル名>%1<品名>ペンダントライト<品番>LP-2045W<税込価格>38500"_s.arg(m_file)};
};

} // namespace

static void MakeFramesAroundAPlan(benchmark::State &state)
{
    FullPlan full;
    for (auto _ : state) {
        CMultiDoc board;
        if (!full.Make(board))
            return state.SkipWithError("no frames");
    }
}
BENCHMARK(MakeFramesAroundAPlan)->Unit(benchmark::kMillisecond);

static void LeadLinesOfAPlan(benchmark::State &state) // as when a frame is dropped
{
    FullPlan full;
    CMultiDoc board;
    const CDrawImage *plan = full.Make(board);
    if (!plan)
        return state.SkipWithError("no frames");
    for (auto _ : state)
        LeadLines(*plan, GetMovableProducts(*plan).first(1));
}
BENCHMARK(LeadLinesOfAPlan)->Unit(benchmark::kMillisecond);
