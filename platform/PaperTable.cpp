/*
 * Matches paper sizes against the standard papers and against lists that a printer brings. Each
 * lookup comes down to Find, which expects the user's own paper as the last entry of a list:
 * WithStandard builds such lists, and BuiltIn is one itself. GetBuiltInPaperId and NameFor ask
 * standardOf, which searches the built-in list by size alone.
 */
#include "platform/PaperTable.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool isSame(QSize a, QSize b)
{
    // In tenths of a millimetre, like the sizes: 2100 × 2970 is the same as 2965 × 2105, since the
    // turned one differs by 5 on each side.
    constexpr int rounding = 10;
    const auto near = [&](QSize c) {
        return std::abs(a.width() - c.width()) <= rounding && std::abs(a.height() - c.height()) <= rounding;
    };
    return near(b) || near(b.transposed());
}

bool has(const QList<Paper> &papers, QSize size)
{
    return std::ranges::any_of(papers, [size](const Paper &paper) { return isSame(paper.size, size); });
}

const Paper *standardOf(QSize size)
{
    const QList<Paper> &papers = CPaperTable::BuiltIn();
    // Without a name only the size decides. Find answers with the last index when nothing fits,
    // and that is the user-defined entry, so it counts as no standard.
    const int found = CPaperTable::Find(papers, {}, size);
    return found < papers.size() - 1 ? &papers[found] : nullptr;
}

} // namespace

const QList<Paper> &CPaperTable::BuiltIn()
{
    // The user-defined paper has the size of A3. Find leaves the last entry out of its comparison,
    // so 2970 × 4200 still gives A3.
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
    const Paper *paper = standardOf(size);
    return paper ? paper->id : -1;
}

bool CPaperTable::IsUserDefinedPaper(const QString &name)
{
    return name.contains(u"定義"_s);
}

QList<Paper> CPaperTable::WithStandard(QList<Paper> papers)
{
    papers.removeIf([](const Paper &paper) { return IsUserDefinedPaper(paper.name); });
    // The list as it was before the loop adds to it, so that only the printer's own papers keep a
    // standard one out. The user-defined paper was removed above and comes back last, where Find
    // needs it.
    const QList<Paper> printer = papers;
    for (const Paper &paper : BuiltIn()) {
        if (IsUserDefinedPaper(paper.name) || !has(printer, paper.size))
            papers += paper;
    }
    return papers;
}

int CPaperTable::Find(const QList<Paper> &papers, const QString &name, QSize size)
{
    int found = int(papers.size()) - 1;
    if (IsUserDefinedPaper(name))
        return found;
    // Going down, each match replaces the one before, so the first of the list wins unless a name
    // fits exactly. An empty list gives -1.
    for (int i = found - 1; i >= 0; --i) {
        if (isSame(papers[i].size, size)) {
            found = i;
            if (papers[i].name == name)
                break;
        }
    }
    return found;
}

QString CPaperTable::NameFor(const QString &name, QSize size)
{
    if (IsUserDefinedPaper(name))
        return name;
    // "A4 210.0 × 297.0 [mm]" is looked for as "A4": a printer's "A4 Plain" of that size keeps its
    // name, "A3" becomes the full name of A4.
    if (const Paper *standard = standardOf(size))
        return name.contains(standard->name.section(u' ', 0, 0)) ? name : standard->name;
    // Two standards have a B4 and a B5, and printers have papers of their own. A4 is always A4.
    static const QRegularExpression series(u"^A\\d\\b"_s);
    return name.contains(series) ? BuiltIn().last().name : name;
}
