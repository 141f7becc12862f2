#include "platform/PaperTable.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr int userDefinedId = 256; // what printing systems call a paper of the user's own size

template <class Test>
const Paper *first(const QList<Paper> &papers, Test test)
{
    const auto found = std::find_if(papers.begin(), papers.end(), test);
    return found == papers.end() ? nullptr : &*found;
}

} // namespace

const QList<Paper> &CPaperTable::BuiltIn()
{
    static const QList<Paper> papers = {
        {u"A1 594.0 × 840.0 [mm]"_s, {5940, 8400}, 140}, {u"A2 420.0 × 594.0 [mm]"_s, {4200, 5940}, 66},
        {u"A3 297.0 × 420.0 [mm]"_s, {2970, 4200}, 8},   {u"A4 210.0 × 297.0 [mm]"_s, {2100, 2970}, 9},
        {u"A5 148.0 × 210.0 [mm]"_s, {1480, 2100}, 11},  {u"A6 105.0 × 148.0 [mm]"_s, {1050, 1480}, 70},
        {u"B4 257.0 × 364.0 [mm]"_s, {2570, 3640}, 12},  {u"B5 182.0 × 257.0 [mm]"_s, {1820, 2570}, 13},
        {u"B6 128.0 × 182.0 [mm]"_s, {1280, 1820}, 88},  {u"ユーザ定義"_s, {2970, 4200}, -1},
    };
    return papers;
}

int CPaperTable::GetBuiltInPaperId(QSize size)
{
    const Paper *paper = first(BuiltIn(),
                               [&](const Paper &each) { return each.size == size || each.size.transposed() == size; });
    return paper ? paper->id : -1;
}

bool CPaperTable::IsUserDefinedPaper(const QString &name)
{
    return name.contains(u"定義"_s);
}

QSize CPaperTable::ToMillimetres(QSize size, bool swap)
{
    const QSize result(int(size.width() / 10.0 + 0.5), int(size.height() / 10.0 + 0.5));
    return swap ? result.transposed() : result;
}

const Paper *CPaperTable::FindById(const QList<Paper> &papers, int id)
{
    return first(papers, [&](const Paper &paper) { return paper.id == id; });
}

const Paper *CPaperTable::FindByName(const QList<Paper> &papers, const QString &name)
{
    return first(papers, [&](const Paper &paper) { return paper.name == name; });
}

const Paper *CPaperTable::FindBySize(const QList<Paper> &papers, QSize size, bool bothWays)
{
    const QSize wanted = ToMillimetres(size);
    const auto isSize = [&](const Paper &paper) { return ToMillimetres(paper.size) == wanted; };
    const auto isTurned = [&](const Paper &paper) { return ToMillimetres(paper.size, true) == wanted; };
    const Paper *found = first(papers, isSize);
    return found || !bothWays ? found : first(papers, isTurned);
}

int CPaperTable::IdOrBuiltIn(const QList<Paper> &papers, QSize size)
{
    if (const Paper *paper = FindBySize(papers, size))
        return paper->id;
    const int id = GetBuiltInPaperId(size);
    return id < 0 ? userDefinedId : id;
}

QString CPaperTable::NameOfSize(const QList<Paper> &papers, QSize size)
{
    const Paper *paper = FindBySize(papers, size);
    if (!paper)
        paper = first(papers, [](const Paper &each) { return IsUserDefinedPaper(each.name); });
    return paper ? paper->name : u"ユーザ定義サイズ"_s;
}
