/*
 * Makes broken boards out of sound ones and checks that the editor survives them and that no
 * objects vanish without a warning. SetUp builds one seed from a filled board and three from
 * testdata; a seed holds the raw bytes, the count of objects and the place of each number that the
 * Python reader lists. Use copies a seed, changes it and takes it through loading, painting,
 * editing, undo, saving and loading again. One number starts the random generator for all of these
 * choices, so the order of the draws decides what a given number produces.
 */
#include "editor/document/EveryObjectFixture.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/ImageGroup.h"
#include "tests/SourceFile.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <random>

using namespace Qt::StringLiterals;

// Boards whose structure is right and whose numbers are wild: negative, huge or not a number; and boards that are
// damaged in one place. They are opened, painted, edited and saved. A few dozen run with the other tests;
// WILD_BOARDS_SECONDS=600 goes on for that long, best with the sanitizers. WILD_BOARDS_FIRST=n begins with the n-th
// board, which a failure names.

namespace {

struct Seed
{
    struct Value
    {
        qsizetype at, size;
        char form; // as Python's struct names it; r: a record of numbers
    };
    QString ending;
    QByteArray bytes;
    qsizetype objects;
    QList<Value> values;
};

using Random = std::mt19937;

int below(Random &random, qsizetype end)
{
    // An end of 0 or less counts as 1, so the answer is then 0; otherwise it lies between 0 and
    // end - 1.
    return int(random() % quint64(std::max<qsizetype>(end, 1)));
}

template <class T>
void put(QByteArray &bytes, qsizetype at, T value)
{
    // Numbers in a file need not be aligned, hence memcpy. Nothing is checked here: the caller
    // must leave sizeof value bytes from at onwards. The call of data also detaches the copy, so
    // the bytes of the seed stay as they were.
    std::memcpy(bytes.data() + at, &value, sizeof value);
}

template <class T>
T wildNumber(Random &random)
{
    using Limits = std::numeric_limits<T>;
    if constexpr (std::is_floating_point_v<T>) {
        // lowest is the most negative number, while min is the smallest normal number above zero.
        const T wild[] = {0,
                          -1,
                          T(0.001),
                          45,
                          1000,
                          T(1e9),
                          T(-1e9),
                          T(1e30),
                          Limits::max(),
                          Limits::lowest(),
                          Limits::min(),
                          Limits::infinity(),
                          -Limits::infinity(),
                          Limits::quiet_NaN()};
        return wild[below(random, std::size(wild))];
    } else {
        // Narrow types get the low bits: 1000000 becomes 16960 as a qint16, and 30000 becomes 48
        // as a qint8. The last entry is drawn whether it is chosen or not, so each call for an
        // integer takes two random numbers.
        const T wild[] = {0,           1,           T(-1),         T(-2),         2,
                          3,           7,           100,           T(30000),      T(1000000),
                          T(-1000000), T(10000000), Limits::max(), Limits::min(), T(Limits::max() - 1),
                          T(random())};
        return wild[below(random, std::size(wild))];
    }
}

void makeWild(QByteArray &bytes, const Seed::Value &value, Random &random)
{
    switch (value.form) {
    case 'd':
        return put(bytes, value.at, wildNumber<double>(random));
    case 'f':
        return put(bytes, value.at, wildNumber<float>(random));
    case 'i':
    case 'I':
        return put(bytes, value.at, wildNumber<qint32>(random));
    case 'h':
    case 'H':
        return put(bytes, value.at, wildNumber<qint16>(random));
    default:
        break;
    }
    // A record has no single type, so a random place in it is hit. With at 100 and size 10 the
    // step is 2; a draw of 3 gives place 106 with 4 bytes left, where a qint32 just fits. What is
    // written ends within the record.
    const qsizetype step = value.size % 2 ? 1 : 2;
    const qsizetype at = value.at + below(random, value.size / step) * step, left = value.at + value.size - at;
    if (left >= 8 && random() % 2)
        put(bytes, at, wildNumber<double>(random));
    else if (left >= 4)
        put(bytes, at, wildNumber<qint32>(random));
    else if (left >= 1)
        put(bytes, at, wildNumber<qint8>(random));
}

// What a disk, a mail program or a broken transfer does to a file.
void damage(QByteArray &bytes, Random &random)
{
    // The length is a power of two from 1 to 2048.
    const qsizetype at = below(random, bytes.size()), size = 1 << below(random, 12);
    switch (random() % 5) {
    case 0:
        // Near the end fewer bytes go than come: at 90 of 100 with size 64, 10 are replaced by 64
        // and the file grows to 154.
        return void(bytes.replace(at, std::min(size, bytes.size() - at), QByteArray(size, char(random()))));
    case 1:
        return void(bytes.insert(at, QByteArray(size, char(random()))));
    case 2:
        return void(bytes.remove(at, size));
    case 3:
        return void(bytes[at] = char(bytes[at] ^ 1 << random() % 8));
    default:
        // Moved back from the end where needed, so that all four bytes fit.
        return put(bytes, std::min(at, bytes.size() - 4), wildNumber<qint32>(random));
    }
}

qsizetype countObjects(const CMultiDoc &board)
{
    qsizetype count = 0;
    for (CDrawDoc *page : board.GetPages())
        count += page->GetObjects().size();
    return count;
}

// What a user does with an object, one after the other.
void useObject(CDrawObj &object, Random &random)
{
    const Rect bounds = object.GetBoundRect();
    for (const QPoint at : {bounds.center(), object.GetPositionRef().topLeft(), QPoint(500, 500)})
        object.HitTest(at, nullptr, random() % 2);
    object.Intersects({0, 0, 3000, 2000});
    object.GetInfoText();
    object.GetConnectionPoints();
    object.Layout();
    PROPINFO info;
    object.GetPropData(info);
    object.SetPropData(info);
    // The cap keeps the loop short when an object reports a huge number of handles.
    for (int handle = 1; handle <= std::min(object.GetLastHandle(), 40); ++handle)
        object.GetHandle(handle);
    // An object that reports no handles is still dragged by handle 1.
    const int handle = 1 + below(random, std::clamp(object.GetLastHandle(), 1, 40));
    object.BeginTrack(handle);
    object.TrackHandle(handle, object.GetHandle(handle) + QPoint(130, -70), nullptr);
    object.TrackFinished(handle);
    switch (random() % 6) {
    case 0:
        object.Offset(100, -200);
        break;
    case 1:
        object.SetAngle(30);
        break;
    case 2:
        object.Flip(random() % 2 ? Mirror::Vertical : Mirror::Horizontal);
        break;
    case 3:
        object.RotateStep(1 + below(random, 3));
        break;
    case 4:
        object.ScaleBy(random() % 2 ? 0.5 : 2);
        break;
    default:
        object.MoveTo({100, 100, 900, 700});
        break;
    }
}

// gtest makes a new fixture for each test, so the seeds are built again and both counters start at
// 0.
class WildBoards : public testing::Test
{
protected:
    void SetUp() override
    {
        CMultiDoc every;
        EveryObject::Fill(every);
        ASSERT_TRUE(every.SaveCopy(m_folder.filePath(u"every.dmt"_s)));
        const QString others = SourceFile("editor/document/testdata/");
        for (const QString &path : {m_folder.filePath(u"every.dmt"_s), others + u"board-1000.dmt"_s,
                                    others + u"board-0599.dmt"_s, others + u"figures-0491.dmt"_s})
            AddSeed(path);
        // A failed ASSERT in AddSeed leaves only AddSeed, and the loop goes on; this one ends
        // SetUp when a seed is missing.
        ASSERT_EQ(m_seeds.size(), 4);
    }

    void AddSeed(const QString &path)
    {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        CMultiDoc whole;
        ASSERT_TRUE(whole.OnOpenDocument(path));
        Seed seed{QFileInfo(path).suffix(), file.readAll(), countObjects(whole), {}};
        QProcess reader;
        reader.start(u"python3"_s, {SourceFile("tools/read_board.py"), u"--values"_s, path});
        ASSERT_TRUE(reader.waitForFinished());
        // A useful line has an offset, a form and a size; others, and values without bytes, are
        // passed over, as makeWild needs at least one byte.
        for (const QByteArray &line : reader.readAllStandardOutput().split('\n'))
            if (const QList<QByteArray> parts = line.split(' '); parts.size() == 3 && parts[2].toInt() > 0)
                seed.values.append({parts[0].toLongLong(), parts[2].toLongLong(), parts[1][0]});
        // waitForFinished also succeeds when the script ends with an error, which shows here as
        // too few values.
        ASSERT_GT(seed.values.size(), 1000);
        m_seeds.append(seed);
    }

    // A number tells which board, and what happens to it.
    void Use(quint32 number, bool damagedPlace)
    {
        Random random(number);
        const Seed &seed = m_seeds[below(random, m_seeds.size())];
        QByteArray bytes = seed.bytes;
        if (damagedPlace)
            damage(bytes, random);
        else
            for (int count = 1 << below(random, 8); count > 0; --count)
                makeWild(bytes, seed.values[below(random, seed.values.size())], random);
        // It stays there when anything fails. Each run has its own: a file that another one cuts off ends both.
        const QString path = QDir::temp().filePath(
            u"wild-board-%1.%2"_s.arg(QCoreApplication::applicationPid()).arg(seed.ending));
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        // Writes out what is still buffered, before the editor opens the same path.
        file.close();

        CMultiDoc board;
        const Result<OpenReport> opened = board.OnOpenDocument(path);
        m_damaged += !opened || !opened->warning.isEmpty();
        // Refusing a board is a valid outcome; it counts as damaged, and there is nothing left to
        // edit.
        if (!opened)
            return void(QFile::remove(path));
        // A changed count of objects is accepted only together with a warning.
        EXPECT_TRUE(countObjects(board) == seed.objects || !opened->warning.isEmpty()) << "lost without a word";
        for (CDrawDoc *page : board.GetPages()) {
            const auto purpose = std::array{DrawContext::Purpose::Screen, DrawContext::Purpose::Export,
                                            DrawContext::Purpose::Thumbnail}[random() % 3];
            (void)renderPageInto(*page, {200, 150}, purpose);
            board.Undo().Begin({page, {}}, UndoScope::Page);
            // The ids are taken first, because the edits may change the list; each object is then
            // looked up anew.
            QList<quint16> ids;
            for (const CDrawObj *object : page->GetObjects())
                ids.append(object->GetId());
            for (const quint16 id : ids)
                if (CDrawObj *object = page->FindObject(id))
                    useObject(*object, random);
            (void)renderPageInto(*page, {200, 150}, purpose);
            if (CDrawObj *group = page->GetObjects().value(below(random, ids.size())); group && group->IsGroup())
                UngroupObject(*group);
            board.Undo().End(TransactionEnd::Keep, 20);
            // About half of the pages are saved as edited, the others after a step back.
            if (random() % 2)
                board.Undo().UndoRedo({page, {}}, false);
        }
        const QString saved = m_folder.filePath(u"saved."_s + seed.ending);
        ASSERT_TRUE(board.SaveCopy(saved));
        CMultiDoc again;
        const Result<OpenReport> report = again.OnOpenDocument(saved);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->warning, QString()) << "what was put right once is right";
        if (!HasFailure())
            QFile::remove(path);
    }

    void UseMany(bool damagedPlaces)
    {
        constexpr int usual = 30;
        const int seconds = qEnvironmentVariableIntValue("WILD_BOARDS_SECONDS");
        const quint32 first = quint32(qEnvironmentVariableIntValue("WILD_BOARDS_FIRST"));
        // Expires at once when no time is set, but then the loop counts boards instead: with both
        // variables unset it uses the numbers 0 to 29.
        const QDeadlineTimer end(seconds * 1000);
        quint32 number = first;
        for (; seconds > 0 ? !end.hasExpired() : number < first + usual; ++number) {
            SCOPED_TRACE(number);
            Use(number, damagedPlaces);
            if (HasFailure())
                return;
        }
        m_used = int(number - first);
        RecordProperty("boards", m_used);
        RecordProperty("damaged", m_damaged);
    }

    QTemporaryDir m_folder;
    QList<Seed> m_seeds;
    int m_used = 0;
    int m_damaged = 0; // so wild that the editor says so
};

} // namespace

TEST_F(WildBoards, OpenPaintEditAndSave)
{
    UseMany(false);
    EXPECT_LE(m_damaged, m_used / 2) << "their structure is right";
}

TEST_F(WildBoards, DamagedPlacesLoseNothingWithoutAWord)
{
    // There is no limit on m_damaged here, as a damaged structure may be refused or warned about
    // every time.
    UseMany(true);
}
