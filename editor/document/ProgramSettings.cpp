#include "editor/document/ProgramSettings.h"

#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

struct FolderKey
{
    const char16_t *key, *otherwise, *permission;
};

constexpr FolderKey folderKeys[] = {
    {u"Dir_Open", u"\\Morrel\\work", u"開く設定許可フラグ"},
    {u"Dir_Save", u"\\Morrel\\work", u"保存設定許可フラグ"},
    {u"Dir_Template", u"Q:\\Pelta\\template", u"テンプレート開く設定許可フラグ"},
    {u"Dir_Tempsave", u"\\Pelta\\template", u"テンプレート保存設定許可フラグ"},
    {u"Dir_Image", u"\\Morrel\\work", u"画像設定許可フラグ"},
    {u"Dir_Building", u"\\Morrel\\work", u"建物画像設定許可フラグ"},
    {u"Dir_DXF", u"\\Morrel\\work", u"図面設定許可フラグ"},
    {u"Dir_Text", u"\\Morrel\\work", u"外部テキスト設定許可フラグ"},
    {u"Dir_MP", u"Q:\\", nullptr},
    {u"ビデオフォルダ", u"c:\\video\\", u"ビデオ設定許可フラグ"},
    {u"サウンドフォルダ", u"c:\\sound\\", u"サウンド設定許可フラグ"},
    {u"テンプレートデザイン開くフォルダ", u"c:\\tmd\\", u"テンプレートデザイン開く許可フラグ"},
    {u"テンプレートデザイン保存フォルダ", u"c:\\tmd\\", u"テンプレートデザイン保存許可フラグ"},
    {u"スライドを開くフォルダ", u"c:\\dms\\", u"スライドを開く許可フラグ"},
    {u"スライドを保存フォルダ", u"c:\\dms\\", u"スライドを保存許可フラグ"},
    {u"EB-ROMフォルダ", u"", u"Lumivox設定許可フラグ"},
    {u"Dir_DB", u"\\Cabinet", u"アルバム設定許可フラグ"},
    {u"Path_RetouchExe", u"\\Halvern\\HALVPRO2.EXE", u"レタッチソフト設定許可フラグ"},
    {u"Path_AlbumExe", u"c:\\album\\", nullptr},
    {u"Dir_Favorite", u"d:\\Favorite\\", u"お気に入り設定許可フラグ"},
    {u"Dir_CSV", u"\\Pelta\\CSV", u"CSV設定許可フラグ"},
    {u"Carvenaフォルダ", u"", nullptr},
};
static_assert(std::size(folderKeys) == size_t(FolderOf::Count));

constexpr const char16_t *lastFolderKeys[] = {
    u"開くワークフォルダ",
    u"保存ワークフォルダ",
    u"テンプレート開くワークフォルダ",
    u"テンプレート保存ワークフォルダ",
    u"画像ワークフォルダ",
    u"建物ワークフォルダ",
    u"図面ワークフォルダ",
    u"テキストワークフォルダ",
    u"ビデオワークフォルダ",
    u"サウンドワークフォルダ",
    u"テンプレートデザイン開くワークフォルダ",
    u"テンプレートデザイン保存ワークフォルダ",
    u"スライドを開くワークフォルダ",
    u"スライドを保存ワークフォルダ",
};
static_assert(std::size(lastFolderKeys) == size_t(LastFolderOf::Count));

const QString environment = u"Environment"_s, view = u"表示"_s, windows = u"Settings"_s;
const QString filterSection = u"フィルタ情報"_s, favouriteSection = u"お気に入り"_s,
              serverSection = u"EBサーバーリスト"_s, equipmentSection = u"設備画像枠"_s;
const QString filterWord = u"フィルタ"_s, favouriteWord = u"テンプレート"_s, serverWord = u"サーバー"_s,
              planFolderWord = u"プラン情報フォルダ"_s, cabinetWord = u"アルバムファイル"_s,
              favouriteAlbumWord = u"お気に入りアルバム"_s;

QString word(const char16_t *text)
{
    return QString::fromUtf16(text);
}

// Keys with a number from 1 on; the first missing or empty one ends the list.
QStringList numbered(const CProfile &image, const QString &section, const QString &key)
{
    QStringList values;
    for (int n = 1;; ++n) {
        const QString value = image.GetString(section, key + QString::number(n));
        if (value.isEmpty())
            return values;
        values.append(value);
    }
}

void storeNumbered(CProfile &image, const QString &section, const QString &key, const QStringList &values)
{
    for (qsizetype i = 0; i <= values.size(); ++i)
        image.SetString(section, key + QString::number(i + 1), values.value(i));
}

// "number,number,number,path". The path may hold blanks and commas.
CFilterInfo filterFromText(const QString &text)
{
    CFilterInfo filter;
    for (int i = 0; i < 3; ++i)
        filter.numbers[size_t(i)] = quint8(text.section(u',', i, i).toInt());
    filter.path = text.section(u',', 3);
    if (!QFileInfo::exists(filter.path))
        filter.path = Folders::data(u"filter/"_s + GetFileName(filter.path));
    return filter;
}

} // namespace

CEnviron::CEnviron()
{
#ifdef Q_OS_WIN // places that only exist there
    for (size_t i = 0; i < folders.size(); ++i)
        folders.at(i).path = word(folderKeys[i].otherwise);
#endif
    lastFolders.fill(Folders::documents());
    lastFolders[LastFolderOf::Image] = Folders::pictures();
    lastFolders[LastFolderOf::TemplateOpen] = Folders::data(u"templates"_s); // those that come with the program
    lastFolders[LastFolderOf::DesignOpen] = lastFolders[LastFolderOf::TemplateOpen];
}

void CEnviron::Load(const CProfile &image)
{
    *this = CEnviron();
    windowPlace = image.GetString(windows, u"WindowPos"_s);
    palettePlace = image.GetString(windows, u"ToolPalettePos"_s);
    toolBar = image.GetInt(view, u"ツールバー"_s, 1);
    statusBar = image.GetInt(view, u"ステータスバー"_s, 1);
    propertyBar = image.GetInt(view, u"プロパティバー"_s, 1);
    printableArea = image.GetInt(view, u"印刷領域"_s);
    for (size_t i = 0; i < folders.size(); ++i) {
        FolderSetting &folder = folders.at(i);
        folder.path = image.GetString(environment, word(folderKeys[i].key), folder.path);
        if (folderKeys[i].permission)
            folder.mayChange = image.GetInt(environment, word(folderKeys[i].permission), 1);
    }
    for (size_t i = 0; i < lastFolders.size(); ++i)
        lastFolders.at(i) = image.GetString(environment, word(lastFolderKeys[i]), lastFolders.at(i));
    server.name = image.GetString(environment, u"EBサーバー名"_s);
    server.informationUrl = image.GetString(environment, u"EB情報取得サーバーURL"_s);
    server.imageUrl = image.GetString(environment, u"EB画像取得サーバーURL"_s);
    chooseServer = image.GetInt(environment, u"EBサーバー選択フラグ"_s, 1);
    saveAsPicture = image.GetString(environment, u"画像として保存"_s);
    exportDpi = image.GetInt(environment, u"画像解像度"_s, exportDpi);
    exportQuality = image.GetInt(environment, u"画像品質"_s, exportQuality);
    unitMap.LoadSettings(image);

    for (const QString &text : numbered(image, filterSection, filterWord))
        filters.append(filterFromText(text));
    favourites = numbered(image, favouriteSection, favouriteWord);
    planFolders = numbered(image, equipmentSection, planFolderWord);
    cabinet = image.GetString(environment, cabinetWord);
    favouriteAlbum = image.GetString(environment, favouriteAlbumWord, favouriteAlbum);
    for (const QString &text : numbered(image, serverSection, serverWord))
        servers.append({text.section(u'#', 0, 0), text.section(u'#', 1, 1), text.section(u'#', 2)});
}

void CEnviron::Store(CProfile &image) const
{
    image.SetString(windows, u"WindowPos"_s, windowPlace);
    image.SetString(windows, u"ToolPalettePos"_s, palettePlace);
    image.SetInt(view, u"ツールバー"_s, toolBar);
    image.SetInt(view, u"ステータスバー"_s, statusBar);
    image.SetInt(view, u"プロパティバー"_s, propertyBar);
    image.SetInt(view, u"印刷領域"_s, printableArea);
    for (size_t i = 0; i < folders.size(); ++i) {
        image.SetString(environment, word(folderKeys[i].key), folders.at(i).path);
        if (folderKeys[i].permission)
            image.SetInt(environment, word(folderKeys[i].permission), folders.at(i).mayChange);
    }
    for (size_t i = 0; i < lastFolders.size(); ++i)
        image.SetString(environment, word(lastFolderKeys[i]), lastFolders.at(i));
    image.SetString(environment, u"EBサーバー名"_s, server.name);
    image.SetString(environment, u"EB情報取得サーバーURL"_s, server.informationUrl);
    image.SetString(environment, u"EB画像取得サーバーURL"_s, server.imageUrl);
    image.SetInt(environment, u"EBサーバー選択フラグ"_s, chooseServer);
    image.SetString(environment, u"画像として保存"_s, saveAsPicture);
    image.SetInt(environment, u"画像解像度"_s, exportDpi);
    image.SetInt(environment, u"画像品質"_s, exportQuality);
    unitMap.SaveSettings(image);

    QStringList texts;
    for (const CFilterInfo &filter : filters)
        texts.append(u"%1,%2,%3,"_s.arg(filter.numbers[0]).arg(filter.numbers[1]).arg(filter.numbers[2]) + filter.path);
    storeNumbered(image, filterSection, filterWord, texts);
    storeNumbered(image, favouriteSection, favouriteWord, favourites);
    storeNumbered(image, equipmentSection, planFolderWord, planFolders);
    image.SetString(environment, cabinetWord, cabinet);
    image.SetString(environment, favouriteAlbumWord, favouriteAlbum);
    texts.clear();
    for (const CEBServerInfo &info : servers)
        texts.append(info.name + u'#' + info.informationUrl + u'#' + info.imageUrl);
    storeNumbered(image, serverSection, serverWord, texts);
}

QString ProgramSettings::EnvironmentFile()
{
    return Folders::user(u"TAVLO_P.ini"_s);
}

QString ProgramSettings::OptionsFile()
{
    return Folders::user(u"TAVLO_P2.ini"_s);
}

void ProgramSettings::LoadEnvironmentSettings(const QString &path)
{
    CProfile image;
    image.Load(path);
    environment.Load(image);
    m_ownFavourites = environment.favourites;
}

void ProgramSettings::LoadProfileSettings(const QString &path)
{
    CProfile image;
    image.Load(path);
    options.Load(image);
    options.gridPageFlag = true; // tells about boards only
}

Result<> ProgramSettings::SaveEnvironmentSettings(const QString &path) const
{
    CProfile present, image;
    present.Load(path);
    CEnviron there, merged = environment;
    there.Load(present);
    m_ownFavourites += environment.favourites;
    m_ownFavourites.removeDuplicates();
    for (const QString &favourite : there.favourites)
        if (!m_ownFavourites.contains(favourite))
            merged.favourites += favourite;
    merged.Store(image);
    return image.Save(path);
}

Result<> ProgramSettings::SaveProfileSettings(const QString &path) const
{
    CProfile image;
    options.Store(image);
    return image.Save(path);
}
