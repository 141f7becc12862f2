#include "album/cabinet/FileKinds.h"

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
    {FileKind::Picture, u"*.kvc;*.bmp;*.jpg;*.jpeg;*.png;*.tif;*.tiff;*.gif", u"画像", u"picture"},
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

} // namespace

std::optional<FileKind> KindOf(const QString &path)
{
    for (const Kind &kind : kinds) {
        if (MatchFileExtension(path, kind.patterns))
            return kind.kind;
    }
    return {};
}

QString KindIcon(const QString &path)
{
    for (const Kind &kind : kinds) {
        if (MatchFileExtension(path, kind.patterns))
            return QString::fromUtf16(kind.icon);
    }
    return u"file"_s;
}

QString FileFilters()
{
    QString all, each;
    for (const Kind &kind : kinds) {
        const QString patterns = QString::fromUtf16(kind.patterns);
        all += (all.isEmpty() ? QString() : u";"_s) + patterns;
        each += u"%1(%2)|%2|"_s.arg(QString::fromUtf16(kind.title), patterns);
    }
    return u"登録できるファイル|%1|%2|"_s.arg(all, each);
}

} // namespace album
