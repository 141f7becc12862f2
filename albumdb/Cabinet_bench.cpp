/*
 * Measures registering, opening, reordering and searching in large cabinets. Each benchmark builds
 * its own Cabinet in a temporary folder and fills it through the functions that the library
 * offers. Work before the state loop is not timed; registerItems needs a new cabinet inside the
 * loop and therefore stops the clock around it. The other three check their results, because an
 * operation that fails could pass for a fast one.
 */
#include "albumdb/kvDBase2.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int itemCount = 100000;

struct Cabinet
{
    QTemporaryDir folder;
    // Stands after folder, so that it is destroyed before the files are removed.
    WorkCabinet work;
    CKdDatabase &db = work.db;
    FolderId root{};

    Cabinet()
    {
        const QString path = folder.filePath(u"a.mms"_s);
        (void)DB2_DBCreate(path);
        (void)work.Open(path);
        root = *DB2_DBRegisterFO(db, u"R"_s);
    }

    RegistFileInfo file(int number) const
    {
        // Built once and shared by all items, so that making the 4002 bytes does not count in the
        // measured time.
        static const QByteArray picture = "KV" + QByteArray(4000, 'p');
        RegistFileInfo info;
        static_cast<FileLocation &>(info) = {u"/"_s, u"home/anna/写真/2024"_s, u"IMG_%1"_s.arg(number), u"jpg"_s};
        info.Stamp = QDateTime::fromMSecsSinceEpoch(1700000000000 + number);
        info.FileSize = 3'000'000;
        info.ImgSizeW = 4000;
        info.ImgSizeH = 3000;
        info.thumbnail = {u"KVC"_s, picture, 128, 96};
        return info;
    }

    void fill(int count)
    {
        (void)Change(db, [&] {
            for (int i = 0; i < count; ++i)
                Need(DB2_DBRegisterFI(db, root, file(i)));
        });
    }
};

// Registers 100,000 prepared files in one transaction.
void registerItems(benchmark::State &state)
{
    for (auto _ : state) {
        state.PauseTiming();
        auto cabinet = std::make_unique<Cabinet>();
        state.ResumeTiming();
        cabinet->fill(itemCount);
        state.PauseTiming();
        // Destroyed while the clock stands still, as this also deletes the temporary folder.
        cabinet.reset();
        state.ResumeTiming();
    }
}
// One pass is enough, since it already registers 100,000 items.
BENCHMARK(registerItems)->Unit(benchmark::kMillisecond)->Iterations(1);

// Opens a cabinet and reads the list of an album of 50,000 items.
void openAlbum(benchmark::State &state)
{
    Cabinet cabinet;
    cabinet.fill(itemCount / 2);
    const QString path = cabinet.db.GetName();
    for (auto _ : state) {
        (void)cabinet.work.Open(path);
        if (DB2_GetRsobj(cabinet.db, cabinet.root)->size() != itemCount / 2)
            state.SkipWithError("items are missing");
    }
}
BENCHMARK(openAlbum)->Unit(benchmark::kMillisecond);

// Moves one item to the end of an album of 50,000.
void reorder(benchmark::State &state)
{
    Cabinet cabinet;
    cabinet.fill(itemCount / 2);
    for (auto _ : state) {
        // Read anew in each pass, because after a move another item stands at 1 and the moved one
        // is last. The time of both queries is part of the result.
        const ItemIds ends = {*FirstValue<ItemId>(cabinet.db, "SELECT itemID FROM Item WHERE ThumbOrder = 1"),
                              *FirstValue<ItemId>(cabinet.db, "SELECT itemID FROM Item ORDER BY ThumbOrder DESC")};
        if (!DB2_OrderChange(cabinet.db, ends[1], true, {ends[0]}))
            state.SkipWithError("refused");
    }
}
BENCHMARK(reorder)->Unit(benchmark::kMillisecond);

// Looks for a word in 100,000 items that have five information values each.
void search(benchmark::State &state)
{
    Cabinet cabinet;
    cabinet.fill(itemCount);
    const QStringList names = {u"メーカー名"_s, u"品番"_s, u"品名"_s, u"色"_s, u"備考"_s};
    (void)Change(cabinet.db, [&] {
        std::vector<InfoItemRecord> items;
        for (const QString &name : names)
            items.push_back({{}, name});
        Need(DB2_SetInfoItem(cabinet.db, items));
        // The ids of a new cabinet start at 1 and rise by one, so the loop reaches each item
        // without asking for its id.
        for (int i = 1; i <= itemCount; ++i)
            Need(DB2_EditInfoItemConAll(cabinet.db, ItemId(i),
                                        {{names[0], 0, u"メーカー%1"_s.arg(i % 40)},
                                         {names[1], 0, u"ABC-%1"_s.arg(i)},
                                         {names[2], 0, u"ソファ %1"_s.arg(i % 5000)},
                                         {names[3], 0, u"ホワイト"_s},
                                         {names[4], 0, u"在庫 %1"_s.arg(i % 100)}}));
    });
    std::vector<tagCONDITION> conditions;
    for (int i = 0; i < int(state.range(0)); ++i)
        conditions.push_back({FieldKind::InfoText, names[i], u"777"_s, SearchOperator::Equal, {}, i ? 1 : -1});
    for (auto _ : state) {
        // Makers end in 0 to 39, so a single condition finds no 777 and an empty result is right.
        // The second field adds hits such as ABC-777.
        if (SearchItems(cabinet.db, {cabinet.root}, conditions)->empty() && conditions.size() > 1)
            state.SkipWithError("nothing found");
    }
}
// The argument is the number of conditions and must not exceed the five names.
BENCHMARK(search)->ArgName("fields")->Arg(1)->Arg(3)->Arg(5)->Unit(benchmark::kMillisecond);

} // namespace
