/*
 * Moves the editor's settings between memory and two ini files in the user's folder. A CProfile
 * holds the contents of a file, and one template, CEnviron::Transfer, runs over it with a
 * SettingsReader to load or a SettingsWriter to store, so that both directions agree on keys and
 * sections. Filters and servers are handled beside it, because an entry of theirs is packed into a
 * single text. Saving the environment reads the file once more before writing, to keep favourites
 * that came into it from elsewhere.
 */
#include "editor/document/ProgramSettings.h"

#include "editor/document/SettingsImage.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Names the keys of one folder. A null permission or last means that the settings have no such key
// for it, and Transfer then leaves the field at its default.
struct FolderKey
{
    const char16_t *key, *otherwise, *permission, *last = nullptr;
};

// The rows are matched to FolderOf by position: row 0 belongs to Open, row 1 to Save, and so on. A
// new folder needs its row at the same place as its enumerator.
constexpr FolderKey folderKeys[] = {
    {u"Dir_Open", u"\\Morrel\\work", u"開く設定許可フラグ", u"開くワークフォルダ"},
    {u"Dir_Save", u"\\Morrel\\work", u"保存設定許可フラグ", u"保存ワークフォルダ"},
    {u"Dir_Template", u"Q:\\Pelta\\template", u"テンプレート開く設定許可フラグ", u"テンプレート開くワークフォルダ"},
    {u"Dir_Tempsave", u"\\Pelta\\template", u"テンプレート保存設定許可フラグ", u"テンプレート保存ワークフォルダ"},
    {u"Dir_Image", u"\\Morrel\\work", u"画像設定許可フラグ", u"画像ワークフォルダ"},
    {u"Dir_Building", u"\\Morrel\\work", u"建物画像設定許可フラグ", u"建物ワークフォルダ"},
    {u"Dir_DXF", u"\\Morrel\\work", u"図面設定許可フラグ", u"図面ワークフォルダ"},
    {u"Dir_Text", u"\\Morrel\\work", u"外部テキスト設定許可フラグ", u"テキストワークフォルダ"},
    {u"Dir_MP", u"Q:\\", nullptr},
    {u"ビデオフォルダ", u"c:\\video\\", u"ビデオ設定許可フラグ", u"ビデオワークフォルダ"},
    {u"サウンドフォルダ", u"c:\\sound\\", u"サウンド設定許可フラグ", u"サウンドワークフォルダ"},
    {u"テンプレートデザイン開くフォルダ", u"c:\\tmd\\", u"テンプレートデザイン開く許可フラグ",
     u"テンプレートデザイン開くワークフォルダ"},
    {u"テンプレートデザイン保存フォルダ", u"c:\\tmd\\", u"テンプレートデザイン保存許可フラグ",
     u"テンプレートデザイン保存ワークフォルダ"},
    {u"スライドを開くフォルダ", u"c:\\dms\\", u"スライドを開く許可フラグ", u"スライドを開くワークフォルダ"},
    {u"スライドを保存フォルダ", u"c:\\dms\\", u"スライドを保存許可フラグ", u"スライドを保存ワークフォルダ"},
    {u"EB-ROMフォルダ", u"", u"Lumivox設定許可フラグ"},
    {u"Dir_DB", u"\\Cabinet", u"アルバム設定許可フラグ"},
    {u"Path_RetouchExe", u"\\Halvern\\HALVPRO2.EXE", u"レタッチソフト設定許可フラグ"},
    {u"Path_AlbumExe", u"c:\\album\\", nullptr},
    {u"Dir_Favorite", u"d:\\Favorite\\", u"お気に入り設定許可フラグ"},
    {u"Dir_CSV", u"\\Pelta\\CSV", u"CSV設定許可フラグ"},
    {u"Carvenaフォルダ", u"", nullptr},
};
// Compares the counts only; two rows that have changed places would still compile and swap their
// folders.
static_assert(std::size(folderKeys) == size_t(FolderOf::Count));

const QString filterSection = u"フィルタ情報"_s, filterWord = u"フィルタ"_s;
const QString serverSection = u"EBサーバーリスト"_s, serverWord = u"サーバー"_s;

// Keys with a number from 1 on; the first missing or empty one ends the list.
template <class X>
void list(X &x, const QString &section, const QString &key, QStringList &values)
{
    // When reading, values has to come in empty, as what is found is appended behind what is
    // there. The loop runs one step past the end: two values are written as numbers 1 and 2 plus
    // an empty 3, which ends the list for the next reader.
    x.Section(section);
    for (qsizetype i = 0; i <= values.size(); ++i) {
        QString value = values.value(i);
        x(key + QString::number(i + 1), value);
        if (X::reading && !value.isEmpty())
            values.append(value);
    }
}

// "number,number,number,path". The path may hold blanks and commas.
CFilterInfo filterFromText(const QString &text)
{
    CFilterInfo filter;
    // A field that is no number gives 0, and the cast keeps the low 8 bits, so 256 becomes 0 too.
    for (int i = 0; i < 3; ++i)
        filter.numbers[size_t(i)] = quint8(text.section(u',', i, i).toInt());
    // Takes everything from the fourth field on: "1,2,3,C:\a,b.x" gives "C:\a,b.x".
    filter.path = text.section(u',', 3);
    // A path that does not exist here is replaced by the file of the same name in the program's
    // own filter folder.
    if (!QFileInfo::exists(filter.path))
        filter.path = Folders::data(u"filter/"_s + GetFileName(filter.path));
    return filter;
}

} // namespace

// These defaults also stand for each key that a settings file lacks, since Load starts from a
// fresh CEnviron.
CEnviron::CEnviron()
{
#ifdef Q_OS_WIN // places that only exist there
    for (size_t i = 0; i < folders.size(); ++i)
        folders.at(i).path = word(folderKeys[i].otherwise);
#endif
    for (FolderSetting &folder : folders)
        folder.last = Folders::documents();
    folders[FolderOf::Image].last = Folders::pictures();
    for (const FolderOf opened : {FolderOf::Template, FolderOf::DesignOpen})
        folders[opened].last = Folders::data(u"templates"_s); // those that come with the program
}

// The fields are passed by reference: a reader changes them, a writer takes their values. A key
// added here is therefore both loaded and stored.
template <class X>
void CEnviron::Transfer(X &x)
{
    x.Section(u"Settings"_s);
    x(u"WindowPos"_s, windowPlace);
    x(u"ToolPalettePos"_s, palettePlace);
    x.Section(u"表示"_s);
    x(u"ツールバー"_s, toolBar);
    x(u"ステータスバー"_s, statusBar);
    x(u"プロパティバー"_s, propertyBar);
    x(u"印刷領域"_s, printableArea);
    x.Section(u"Environment"_s);
    for (size_t i = 0; i < folders.size(); ++i) {
        x(word(folderKeys[i].key), folders.at(i).path);
        if (folderKeys[i].permission)
            x(word(folderKeys[i].permission), folders.at(i).mayChange);
    }
    for (size_t i = 0; i < folders.size(); ++i)
        if (folderKeys[i].last)
            x(word(folderKeys[i].last), folders.at(i).last);
    x(u"EBサーバー名"_s, server.name);
    x(u"EB情報取得サーバーURL"_s, server.informationUrl);
    x(u"EB画像取得サーバーURL"_s, server.imageUrl);
    x(u"EBサーバー選択フラグ"_s, chooseServer);
    x(u"画像として保存"_s, saveAsPicture);
    x(u"画像の種類"_s, exportFilter);
    x(u"画像解像度"_s, pictures.dpi);
    x(u"画像品質"_s, pictures.quality);
    x(u"PDF解像度"_s, pdfs.dpi);
    x(u"PDF品質"_s, pdfs.quality);
    x(u"アルバムファイル"_s, cabinet);
    x(u"お気に入りアルバム"_s, favouriteAlbum);
    list(x, u"お気に入り"_s, u"テンプレート"_s, favourites);
    list(x, u"設備画像枠"_s, u"プラン情報フォルダ"_s, planFolders);
    for (size_t i = 0; i < ownFirm.size(); ++i)
        x(u"自社%1"_s.arg(i + 1), ownFirm.at(i));
}

// Starts from the defaults, so that nothing of an earlier load survives and the lists are empty,
// as list needs them when reading.
void CEnviron::Load(const CProfile &image)
{
    *this = CEnviron();
    SettingsReader reader(image);
    Transfer(reader);
    unitMap.LoadSettings(image);
    QStringList texts;
    list(reader, filterSection, filterWord, texts);
    // Empties texts while its old content is walked through, or else the servers would be appended
    // behind the filters.
    for (const QString &text : std::exchange(texts, {}))
        filters.append(filterFromText(text));
    list(reader, serverSection, serverWord, texts);
    // The third part takes the rest with any further '#': "A#u#v#w" gives the name A, the
    // information URL u and the image URL "v#w".
    for (const QString &text : texts)
        servers.append({text.section(u'#', 0, 0), text.section(u'#', 1, 1), text.section(u'#', 2)});
}

void CEnviron::Store(CProfile &image) const
{
    SettingsWriter writer(image);
    // Transfer is not const because it also reads, so a copy is handed to the writer.
    CEnviron(*this).Transfer(writer);
    unitMap.SaveSettings(image);
    QStringList texts;
    // The path is appended after the numbers are filled in; as an argument's target it could
    // contain "%2" and have that replaced.
    for (const CFilterInfo &filter : filters)
        texts.append(u"%1,%2,%3,"_s.arg(filter.numbers[0]).arg(filter.numbers[1]).arg(filter.numbers[2]) + filter.path);
    list(writer, filterSection, filterWord, texts);
    texts.clear();
    for (const CEBServerInfo &info : servers)
        texts.append(info.name + u'#' + info.informationUrl + u'#' + info.imageUrl);
    list(writer, serverSection, serverWord, texts);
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
    // What the file holds now counts as this run's own, so that a favourite removed later is not
    // taken for a foreign one when saving.
    m_ownFavourites = environment.favourites;
}

void ProgramSettings::LoadProfileSettings(const QString &path)
{
    CProfile image;
    image.Load(path);
    options.Load(image);
    // Loading clears this flag when its key is absent, which would make a missing options file
    // differ from the defaults.
    options.gridPageFlag = true; // tells about boards only
}

// Merges the favourites. If this run has had a and b, now holds b, and the file lists a, b and x,
// then b and x are written: a was removed here, x is foreign. The merge happens in a copy, so x
// does not become an own favourite and is judged afresh at the next saving.
Result<> ProgramSettings::SaveEnvironmentSettings(const QString &path) const
{
    CProfile present, image;
    present.Load(path);
    CEnviron there, merged = environment;
    there.Load(present);
    // Only grows during a run, which is how removed favourites are still recognised; it is mutable
    // because saving is const.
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
