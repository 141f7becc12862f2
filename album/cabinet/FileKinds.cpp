/*
 * Decides by extension what kind of file a path is, from one table of kinds. KindOf and KindIcon
 * read the first row that takes the path, and FileFilters turns the same rows into the text for
 * file dialogs, so a new row reaches them together. Photographs are the exception: their
 * extensions come from the imaging code.
 */
#include "album/cabinet/FileKinds.h"

#include "imaging/Picture.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

struct Kind
{
    FileKind kind;
    const char16_t *patterns, *title, *icon;
};

constexpr Kind kinds[] = {
    {FileKind::Picture, u"", u"画像", u"picture"}, // photographs
    {FileKind::Metafile, u"*.emf;*.wmf", u"メタファイル", u"drawing"},
    {FileKind::Drawing, u"*.dxf", u"図面", u"drawing"},
    {FileKind::Text, u"*.txt", u"テキスト", u"text-file"},
    {FileKind::Board, u"*.dmt;*.tmt", u"ボード・テンプレート", u"file-board"},
    {FileKind::Movie, u"*.avi;*.mpg;*.mpeg;*.wmv;*.mov;*.qt;*.mp4", u"動画", u"video"},
    {FileKind::ObjectFile, u"*.pof", u"オブジェクトファイル", u"object-file"},
    {FileKind::Sound, u"*.mid;*.rmi;*.wav;*.mp3;*.wma;*.aiff", u"音声", u"sound"},
    {FileKind::Unreadable, u"*.p21;*.sfc", u"SXF図面", u"drawing"},
    {FileKind::Unreadable, u"*.lzh", u"書庫", u"file"},
};

// The first row that fits wins; null when none does. Unreadable has two rows, so title and icon
// belong to the row, not to the kind.
const Kind *find(const QString &path)
{
    const auto takes = [&](const Kind &kind) {
        return kind.kind == FileKind::Picture ? picture::photographs.contains(picture::kindByExtension(path))
                                              : MatchFileExtension(path, kind.patterns);
    };
    const auto found = std::find_if(std::begin(kinds), std::end(kinds), takes);
    return found == std::end(kinds) ? nullptr : found;
}

} // namespace

std::optional<FileKind> KindOf(const QString &path)
{
    const Kind *kind = find(path);
    return kind ? std::optional(kind->kind) : std::nullopt;
}

QString KindIcon(const QString &path)
{
    const Kind *kind = find(path);
    return kind ? QString::fromUtf16(kind->icon) : u"file"_s;
}

QString FileFilters()
{
    QString all, each;
    for (const Kind &kind : kinds) {
        const QString patterns = kind.kind == FileKind::Picture ? picture::patterns(picture::photographs)
                                                                : QString::fromUtf16(kind.patterns);
        all += (all.isEmpty() ? QString() : u";"_s) + patterns;
        // The row for texts adds "テキスト(*.txt)|*.txt|". The last row's bar and the one that ends
        // the whole text make the closing "||".
        each += u"%1(%2)|%2|"_s.arg(QString::fromUtf16(kind.title), patterns);
    }
    return u"登録できるファイル|%1|%2|"_s.arg(all, each);
}

} // namespace album
