/*
 * Turns delimited text into rows of cells, and cells back into delimited text. ParseCsv walks the
 * text once by index and asks closingQuote where a cell that opens with a quote ends; separatorOf
 * picks the separator if the caller names none. Writing goes through ToCsvCell for one cell or
 * ToCsvLine for a row. looksLikeFormula serves both directions, so that the apostrophe put in
 * front on writing is taken off on reading. WithPlainCells stands apart and works on tab-separated
 * text.
 */
#include "platform/Csv.h"

#include "platform/Cp932.h"
#include "platform/WriteFile.h"

#include <QRegularExpression>

#include <map>

using namespace Qt::StringLiterals;

namespace {

// Both patterns count: "=1+1" is a formula, while "-10" matches the first but is a plain number by
// the second. Apostrophes in front are skipped, so "'=1" gets a second one on writing, and reading
// removes just one.
bool looksLikeFormula(const QString &text)
{
    static const QRegularExpression formula(u"^'*[=+\\-@\\t\\r]"_s), number(u"^[+-]?[0-9.]*$"_s);
    return text.contains(formula) && !text.contains(number);
}

QChar separatorOf(const QString &text)
{
    QChar separator = u',';
    qsizetype most = 0;
    bool quoted = false;
    // The lead changes only on a strictly higher count, so at a tie the first to get there stays:
    // "a;b,c" gives the semicolon.
    std::map<QChar, qsizetype> counts;
    for (const QChar c : text) {
        if (c == u'"')
            quoted = !quoted;
        else if (!quoted && most > 0 && (c == u'\n' || c == u'\r'))
            break;
        else if (!quoted && (c == u',' || c == u';' || c == u'\t') && ++counts[c] > most)
            most = counts[separator = c];
    }
    return separator;
}

qsizetype afterBlanks(QStringView text, qsizetype at)
{
    while (at < text.size() && text[at] == u' ')
        ++at;
    return at;
}

bool endsCell(QStringView text, qsizetype at, QChar separator, bool quotedFollows)
{
    at = afterBlanks(text, at);
    if (at == text.size() || text[at] == u'\r' || text[at] == u'\n')
        return true;
    if (text[at] != separator)
        return false;
    at = afterBlanks(text, at + 1);
    return !quotedFollows || (at < text.size() && text[at] == u'"');
}

// The quote that closes a cell whose text begins at `from`; -1 when the one before opened nothing.
qsizetype closingQuote(QStringView text, qsizetype from, QChar separator)
{
    qsizetype at = text.indexOf(u'"', from);
    while (at >= 0 && at + 1 < text.size() && text[at + 1] == u'"')
        at = text.indexOf(u'"', at + 2);
    if (at >= 0 && endsCell(text, at + 1, separator, false))
        return at;
    // Quotes inside that are not doubled: the cell goes on to where the next quoted one begins.
    const qsizetype lineEnd = text.indexOf(u'\n', from);
    const QStringView line = lineEnd < 0 ? text : text.first(lineEnd);
    // A quote in the text may stand before a separator, so here the next cell must open with a
    // quote too: in "邸 "新築", 2期" , "5" the quote after 築 is passed over.
    for (at = line.indexOf(u'"', from); at >= 0; at = line.indexOf(u'"', at + 1))
        if (endsCell(line, at + 1, separator, true))
            return at;
    return -1;
}

} // namespace

CsvTable ParseCsv(const QString &text, QChar separator)
{
    if (separator.isNull())
        separator = separatorOf(text);
    CsvTable table;
    QStringList row;
    for (qsizetype at = 0; at < text.size();) {
        const qsizetype quote = afterBlanks(text, at);
        const qsizetype closing = quote < text.size() && text[quote] == u'"' ? closingQuote(text, quote + 1, separator)
                                                                             : -1;
        qsizetype end = closing < 0 ? at : closing + 1;
        while (end < text.size() && text[end] != separator && text[end] != u'\r' && text[end] != u'\n')
            ++end;
        QString cell = closing < 0 ? text.mid(at, end - at)
                                   : text.mid(quote + 1, closing - quote - 1).replace(u"\"\""_s, u"\""_s);
        if (cell.startsWith(u'\'') && looksLikeFormula(cell.mid(1)))
            cell.remove(0, 1);
        const bool endsRow = end == text.size() || text[end] != separator;
        // An empty cell at the end of a row counts only if it was quoted: "a,,b," gives three
        // cells.
        if (!endsRow || closing >= 0 || !cell.isEmpty())
            row += cell;
        at = end + 1;
        // The \n of a \r\n is met as an empty line: it adds no cell, and an empty row isn't
        // stored.
        if ((endsRow || at >= text.size()) && !row.isEmpty())
            table.push_back(std::exchange(row, {}));
    }
    return table;
}

Result<CsvTable> ReadCsv(const QString &path)
{
    const Result<QByteArray> bytes = ReadFile(path);
    return bytes ? Result(ParseCsv(DecodeText(*bytes))) : bytes.error();
}

QString WithPlainCells(const QString &text)
{
    static const QRegularExpression quoted(uR"re((^|\n|\t)"([^"]*+(?:""[^"]*+)*+)"(?=\t|\r?\n|$))re"_s),
        needsQuotes(u"[\t\r\n\"]"_s), breaks(u"[\t\r\n]+"_s);
    QString plain;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : quoted.globalMatch(text)) {
        QString cell = match.captured(2);
        const bool inRow = match.captured(1) == u'\t' || text.mid(match.capturedEnd(), 1) == u'\t';
        if (!inRow || !cell.contains(needsQuotes))
            continue; // somebody's own quotes
        // What was passed over since the last cell is copied as it stands, with the tab or break
        // in front.
        plain += text.mid(done, match.capturedEnd(1) - done) + cell.replace(breaks, u" "_s).replace(u"\"\""_s, u"\""_s);
        done = match.capturedEnd();
    }
    return plain + text.mid(done);
}

QString ToCsvCell(const QString &text)
{
    static const QRegularExpression special(uR"([,;"\t\r\n]|^ | $)"_s);
    return text.contains(special) ? u'"' + QString(text).replace(u'"', u"\"\""_s) + u'"' : text;
}

QString ToCsvLine(const QStringList &cells)
{
    QStringList quoted = cells;
    quoted.replaceInStrings(u"\""_s, u"\"\""_s);
    QString line = u'"' + quoted.join(u"\",\""_s) + u'"';
    // Several breaks in a row leave one blank: "a\r\n\r\nb" becomes "a\r\nb", then "a\rb", then "a
    // b".
    return line.remove(u"\n\r"_s).remove(u'\n').replace(u'\r', u' ');
}

QString KeptFromRunning(const QString &text)
{
    return looksLikeFormula(text) ? u'\'' + text : text;
}

QString ToSpreadsheetLine(const QStringList &cells)
{
    QStringList safe = cells;
    // Commas and outer blanks are left out for the test alone: "-5,000" is judged as "-5000", a
    // number, and stays as it is.
    for (QString &cell : safe)
        if (looksLikeFormula(QString(cell).remove(u',').trimmed()))
            cell = u'\'' + cell.trimmed();
    return ToCsvLine(safe);
}
