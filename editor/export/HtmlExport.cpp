/*
 * Turns the shown pages of a board into a folder of web pages. ExportHtml builds everything in a
 * temporary folder: CExportHTML numbers the files of all pages beforehand, then WritePage runs on
 * several cores and makes the picture, script and HTML of one page from the script lines of its
 * objects. Saved pictures, linked files and notes on incomplete media are shared between the
 * threads under one mutex. At the end ListFiles records the names in index.html, which has to
 * exist by then, and MoveInto puts the result in place, using the list of the earlier export to
 * tell old output from the user's files.
 */
#include "editor/export/HtmlExport.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/export/PartRecorder.h"
#include "editor/export/WebLinks.h"
#include "editor/export/WebMedia.h"
#include "editor/image/DrawImage.h"
#include "editor/show/MMediaObj.h"
#include "editor/show/SoundMng.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCryptographicHash>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>

#include <filesystem>
#include <map>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

const QStringList viewerFiles{u"viewer.css"_s, u"viewer.js"_s};
constexpr int longestOnTablets = 1400;
constexpr char16_t maker[] = u"<meta name=\"generator\" content=\"TAVLO\">";

// A text as scripts have it.
QString Quoted(const QString &text)
{
    // A JSON document needs an array or object at its top, so the text goes in as the one element
    // of a list and the brackets are cut off again: ["a\"b"] becomes "a\"b", with quotes and
    // escapes in place.
    const QByteArray list = QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact);
    return QString::fromUtf8(list.mid(1, list.size() - 2));
}

QString Truth(bool on)
{
    return on ? u"true"_s : u"false"_s;
}

// Drops the shift and keeps turn, slant and scale, so that the same picture at two places of a
// page gives the same result.
QTransform TurnOf(const QTransform &place)
{
    return {place.m11(), place.m12(), place.m21(), place.m22(), 0, 0};
}

// Units are tenths of a millimetre: 1234 becomes "123.4". The decimal sign is a point in every
// locale, as scripts need it.
QString Millimetres(int units)
{
    return QString::number(units / 10.0, 'f', 1);
}

QString Area(const CDrawObj &object)
{
    // A rectangle may have its sides swapped; from left 500 and right 200 this makes left 20.0 and
    // width 30.0 instead of a negative width.
    const Rect r = object.GetPositionRef().normalized();
    return u"%1, %2, %3, %4"_s.arg(Millimetres(r.left), Millimetres(r.top), Millimetres(r.width()),
                                   Millimetres(r.height()));
}

// A click on the object, which may be turned or slanted, opens the file or address.
QString OnClick(const QString &event, const CDrawObj &object, const QString &url)
{
    const QTransform t = object.GetTransform();
    const QString turn = t.isIdentity() ? QString()
                                        : u", [%1, %2, %3, %4]"_s.arg(t.m11()).arg(t.m12()).arg(t.m21()).arg(t.m22());
    // One call of arg with all four texts: what it puts in is not searched for markers again. With
    // chained calls the %20 of an encoded file name would count as marker 20.
    return u"%1(%2, %3%4);"_s.arg(event, Area(object), Quoted(url), turn);
}

// What lies in front of a link takes its clicks, as in a show. Texts may stand on a button.
bool CoversOthers(const CDrawObj &object)
{
    // Without a filling or an enclosed area the link beneath still gets the click, and a group
    // counts just when it draws its members.
    return object.CanBeHit() && !object.IsTextObject() && (!object.IsGroup() || object.DrawsMembers()) &&
           !object.IsOpenOutline() && object.GetFillType() != FillKind::None;
}

QString Cover(const CDrawObj &object)
{
    QStringList corners;
    // Joins the parts of the outline into one polygon and rounds its corners to whole units, a
    // tenth of a millimetre.
    for (const QPointF corner : object.GetOutline().toFillPolygon())
        corners += u"[%1, %2]"_s.arg(Millimetres(qRound(corner.x())), Millimetres(qRound(corner.y())));
    return u"Cover([%1]);"_s.arg(corners.join(u", "_s));
}

// The file that a click opens; "" for links of other kinds.
QString FileOnClick(const CDrawObj &object)
{
    // Both the export and FilesBehindLinks ask here, so they agree on which files belong to the
    // links.
    const CHyperLink *link = LinkOnClick(object);
    return link && link->GetKind() == CHyperLink::File && !link->GetTarget().isEmpty()
               ? object.ResolvePath(link->GetTarget())
               : QString();
}

// FindPages counts by this test and BuildObjectScript takes numbers by it. Both have to go by the
// same rule, or a page would run into the file numbers of the next one.
bool HasFile(const CDrawObj &object)
{
    return object.IsImage() || object.IsSoundObject() || object.IsMovieObject();
}

// The pages that visitors see, with the numbers under which they know them.
struct Pages
{
    // The first five lists run in parallel: one index stands for the same page in each of them.
    QList<const CDrawDoc *> shown;
    QList<PageId> ids;
    QList<int> numbers;
    QStringList pictures;
    QList<int> firstFile;   // of each page, in the next list
    QList<int> fileNumbers; // the names of all pictures, sounds and films

    // Takes the index among the shown pages, not the number of the page. With numbers 2 and 5,
    // index 1 gives page5.html; -1 and 2 give "", which callers treat as no such page.
    QString UrlOf(qsizetype at) const
    {
        return at >= 0 && at < numbers.size() ? u"page%1.html"_s.arg(numbers[at]) : QString();
    }
};

// Files of the user, who may have photographs with numbers for names, keep theirs.
Pages FindPages(const CMultiDoc &board, const QStringList &filesOfUser)
{
    Pages pages;
    int file = 0;
    // Master pages come first in the board and get no web page of their own.
    for (int i = board.GetMasterPageCount(); i < board.GetPageCount(); ++i) {
        const CDrawDoc *page = board.GetPage(i);
        if (!page->IsPageShown())
            continue;
        const CDrawObjList objects = GetShownObjects(*page);
        // One photograph among the pictures is enough to save the whole page as JPEG; pages
        // without one become PNG.
        const bool photos = std::ranges::any_of(objects, [](const CDrawObj *o) {
            constexpr PictureKind kinds[] = {PictureKind::Jpeg, PictureKind::Bmp, PictureKind::Tiff, PictureKind::Kvc};
            return o->IsImage() && std::count(std::begin(kinds), std::end(kinds),
                                              static_cast<const CDrawImage *>(o)->GetImageFile().GetKind());
        });
        pages.shown += page;
        pages.ids += page->GetId();
        pages.numbers += board.GetPageNumber(i);
        pages.pictures += u"page%1_image.%2"_s.arg(board.GetPageNumber(i)).arg(photos ? u"jpg"_s : u"png"_s);
        pages.firstFile += file;
        // The extra one is for the sound of the page itself and is set aside even if there is
        // none. A page with two pictures thus takes the slots 0 to 2, and the next page begins at
        // 3.
        file += 1 + int(std::ranges::count_if(objects, [](const CDrawObj *o) { return HasFile(*o); }));
    }
    QSet<QString> taken;
    // Compared without suffix, because the suffix of an exported file is settled later: the user's
    // 12.jpg rules out the number 12 altogether.
    for (const QString &name : filesOfUser)
        taken += QFileInfo(name).completeBaseName();
    // Slots stay dense while the numbers may skip: if the user has a 1.jpg, the slots 0, 1 and 2
    // get the numbers 0, 2 and 3.
    for (int number = 0; pages.fileNumbers.size() < file; ++number)
        if (!taken.contains(QString::number(number)))
            pages.fileNumbers += number;
    return pages;
}

// Holds what the pages of one export share. WritePage may run for several pages at once: the page
// lists, folder and options are fixed by the constructor and just read, the flag and the counters
// are atomic, and the containers after m_mutex are changed under it. A caller of Incomplete has to
// wait until the pages are done, since it does not lock.
class CExportHTML
{
public:
    CExportHTML(const CMultiDoc &board, const QStringList &filesOfUser, const QString &folder,
                const HtmlOptions &options)
        : m_pages(FindPages(board, filesOfUser)), m_held(board.Sounds()), m_folder(folder), m_options(options)
    {}

    const QList<const CDrawDoc *> &ShownPages() const { return m_pages.shown; }
    const QStringList &Incomplete() const { return m_incomplete; }
    Result<> WritePage(const CDrawDoc &page, int index);
    void Stop() { m_stop = true; } // also what is being converted
    QString Doing() const;

private:
    QString Path(const QString &name) const { return m_folder + u'/' + name; }
    QString PageHtml(const CDrawDoc &page, int index) const;
    Result<QString> BuildObjectScript(const CDrawObj &object, int index, int &file);
    // The flag lets one thread make the file while others with the same picture wait; afterwards
    // they read the name, or the error, without a lock.
    struct Photograph
    {
        std::once_flag once;
        Result<QString> name = QString();
    };
    Result<QString> SaveFile(const QByteArray &bytes, PictureKind kind,
                             int file); // its name: equal ones are there once
    Result<QString> SavePixels(QImage image, const QTransform &place, int file);
    Result<QString> SavePhotograph(const CDrawImage &photo, int file);
    Photograph &FindPhotograph(const CDrawImage &photo);
    Result<QString> BuildPictureScript(const CDrawObj &object, int file);
    Result<QString> BuildMediaScript(const CMMediaObj &object, int file);
    Result<std::optional<WebMedia>> Convert(const QString &source, int file);
    Result<std::optional<WebMedia>> Convert(const picture::Source &source, const QString &name, int file);
    Result<QString> BuildLinkScript(const CDrawObj &object, int index);
    Result<QString> TakeAlong(const QFileInfo &source);

    Pages m_pages;
    CSoundMng m_held; // by the board
    QString m_folder;
    HtmlOptions m_options;
    std::atomic<bool> m_stop = false;
    std::atomic<int> m_films = 0, m_sounds = 0; // being converted
    std::mutex m_mutex;                         // of what follows
    QStringList m_incomplete;
    QHash<QString, QString> m_linked;      // the names of files that came along, by their places
    QHash<QByteArray, QString> m_pictures; // by their content
    // A map of nodes: references given out by FindPhotograph stay valid while other threads
    // insert, and a once_flag could not be moved anyway.
    std::map<QByteArray, Photograph> m_photographs;
};

// Saves the picture of the page, gathers the script line by line and writes script and HTML last.
// The index is that of the page among the shown ones. The first error ends the page and goes back
// to the caller.
Result<> CExportHTML::WritePage(const CDrawDoc &page, int index)
{
    const Result<QImage> image = renderPage(page, m_options.iPad ? 90 : 150, DrawContext::Purpose::Slides);
    if (!image)
        return image.error();
    if (m_stop)
        return ErrorCode::Cancelled;
    if (const Result<> saved = picture::save(*image, Path(m_pages.pictures[index]), {.quality = 90}); !saved)
        return saved;

    const QString width = QString::number(page.GetExtent().width() / 10),
                  height = QString::number(page.GetExtent().height() / 10);
    QStringList script{u"document.title = %1;"_s.arg(Quoted(page.GetName())), u"InitPage(%1, %2);"_s.arg(width, height),
                       u"LayoutImage(%1, 0, 0, %2, %3);"_s.arg(Quoted(m_pages.pictures[index]), width, height)};
    // Runs through the file slots of this page: first the one for its sound, then one for each own
    // object with a file, advanced by BuildObjectScript.
    int file = m_pages.firstFile[index];
    const CSlideShowInfo &show = page.Settings().slide;
    // Stopping the earlier sound has precedence: a sound file of the page is then left out.
    if (show.stopPreviousSound) {
        script += u"StopAudio();"_s;
    } else if (!show.soundFile.isEmpty()) {
        const Result<std::optional<WebMedia>> media = Convert(m_held.GetSource(show.soundFile, page), show.soundFile,
                                                              m_pages.fileNumbers[file]);
        if (!media)
            return media.error();
        if (*media)
            script += u"LayoutAudio(%1, %2, true, %3);"_s.arg(
                Quoted((*media)->file), (*media)->other.isEmpty() ? u"null"_s : Quoted((*media)->other),
                Truth(show.repeatSound));
    }
    // Moves on even without a sound, as FindPages has set the slot aside in any case.
    ++file;
    // Grows in drawing order, master page first, so an object is compared with the links behind it
    // and not with those drawn later.
    QList<Rect> linked;
    const auto add = [&](const CDrawObj &object, bool own) -> Result<> {
        if (m_stop)
            return ErrorCode::Cancelled;
        // Objects of the master page can be links but take no file slot, since FindPages has
        // counted just the page's own objects.
        const Result<QString> line = own ? BuildObjectScript(object, index, file) : BuildLinkScript(object, index);
        if (!line)
            return line.error();
        const Rect place = object.GetBoundRect();
        if (LinkOnClick(object))
            linked += place;
        // An object with a line of its own takes its clicks itself. Without one it needs a Cover,
        // and that only where it meets a link.
        if (!line->isEmpty())
            script += *line;
        else if (CoversOthers(object) &&
                 std::ranges::any_of(linked, [&](const Rect &other) { return other.intersects(place); }))
            script += Cover(object);
        return {};
    };
    if (const CDrawDoc *master = page.GetBoard()->GetAppliedMasterPage(&page))
        for (const CDrawObj *object : GetShownObjects(*master))
            if (const Result<> added = add(*object, false); !added)
                return added;
    for (const CDrawObj *object : GetShownObjects(page))
        if (const Result<> added = add(*object, true); !added)
            return added;

    // CurPage counts the shown pages from 1 and may differ from the number in the file name: if
    // the pages 2 and 5 are shown, page5.html has CurPage 2.
    script += {u"MaxPage = %1;"_s.arg(m_pages.shown.size()), u"CurPage = %1;"_s.arg(index + 1),
               u"PrevPageURL = %1;"_s.arg(Quoted(m_pages.UrlOf(index - 1))),
               u"NextPageURL = %1;"_s.arg(Quoted(m_pages.UrlOf(index + 1)))};
    if (index + 1 < m_pages.pictures.size())
        script += u"PreloadImage(%1);"_s.arg(Quoted(m_pages.pictures[index + 1]));
    script += u"Navigation();\n"_s;
    const QString name = u"page%1"_s.arg(m_pages.numbers[index]);
    if (const Result<> written = WriteFile(Path(name + u".js"_s), script.join(u'\n').toUtf8()); !written)
        return written;
    const QByteArray html = PageHtml(page, index).toUtf8();
    if (const Result<> written = WriteFile(Path(name + u".html"_s), html); !written)
        return written;
    // The first page is written twice, under its number and as the start page, to which ListFiles
    // later appends.
    return index == 0 ? WriteFile(Path(u"index.html"_s), html) : Result<>();
}

// Without scripts the picture shows, with the ways to the pages before and after.
QString CExportHTML::PageHtml(const CDrawDoc &page, int index) const
{
    const auto way = [&](qsizetype to, const QString &text) {
        const QString url = m_pages.UrlOf(to);
        return url.isEmpty() ? QString() : u"<a href=\"%1\">%2</a> "_s.arg(url, text);
    };
    const QString title = page.GetName().toHtmlEscaped();
    // The title is already escaped for the element and the attribute it stands in. All texts go in
    // by one call of arg, so a page called "%1" does not pull in another argument.
    return uR"(<!doctype html>
<html lang="ja">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
%1
<title>%2</title>
<link rel="stylesheet" href="viewer.css">
</head>
<body>
<main><div id="page"></div><div id="near"></div></main>
<nav>
<span class="where">%2</span>
<span class="steps"></span>
<span class="tools"><button id="sound" aria-label="サウンド" hidden></button><button id="full" aria-label="全画面"><svg viewBox="0 0 20 20"><path d="M4 8V4h4M12 4h4v4M16 12v4h-4M8 16H4v-4"/></svg></button></span>
</nav>
<div id="big" hidden><img alt=""></div>
<noscript>
<style>main, nav { display: none !important } body { display: block }</style>
<img src="%3" alt="%2" style="width: 100%">
<p style="padding: 12px 16px">%4</p>
</noscript>
<script src="viewer.js" data-page="page%5" data-first="%6"></script>
</body>
</html>
)"_s.arg(QString::fromUtf16(maker), title, m_pages.pictures[index],
         way(index - 1, u"前のページ"_s) + way(index + 1, u"次のページ"_s), QString::number(m_pages.numbers[index]),
         m_pages.UrlOf(0));
}

// One line for the script of a page: what a click on the object does. A link of its own comes first.
Result<QString> CExportHTML::BuildObjectScript(const CDrawObj &object, int index, int &file)
{
    // The number is taken before it is known whether a file will be written. Skipping it for an
    // object whose link wins would shift the numbers of those after it.
    const int number = HasFile(object) ? m_pages.fileNumbers[file++] : 0;
    // A web video has no file to convert and goes on to BuildLinkScript, which opens its address.
    if ((object.IsSoundObject() || object.IsMovieObject()) && !object.IsWebVideo())
        return BuildMediaScript(static_cast<const CMMediaObj &>(object), number);
    const Result<QString> link = BuildLinkScript(object, index);
    if (!link || !link->isEmpty() || !object.IsImage())
        return link;
    return BuildPictureScript(object, number);
}

// Is asked by the progress callback while pages are being written, hence the atomic counters.
// Films go before sounds if both are running.
QString CExportHTML::Doing() const
{
    return m_films    ? u"動画ファイルを変換しています"_s
           : m_sounds ? u"音声ファイルを変換しています"_s
                      : u"HTMLデータを保存しています"_s;
}

// An empty optional means that there is nothing to play, and the export goes on; an error ends it.
// A source that does not exist gives the former and is not noted as incomplete.
Result<std::optional<WebMedia>> CExportHTML::Convert(const QString &source, int file)
{
    if (!QFileInfo(source).isFile())
        return std::optional<WebMedia>();
    std::atomic<int> &running = IsSoundFileExt(source) ? m_sounds : m_films;
    ++running;
    Result<std::optional<WebMedia>> media = ConvertMedia(source, m_folder, QString::number(file), m_options, m_stop);
    --running;
    // Notes sources that gave no file or a film without its sound, so that the user learns of them
    // although the export succeeds.
    if (media && (!*media || (*media)->isSilent)) {
        const std::lock_guard lock(m_mutex);
        m_incomplete += (*media ? u"%1 (音声なしで保存しました)"_s : u"%1 (保存されませんでした)"_s)
                            .arg(QFileInfo(source).fileName());
    }
    return media;
}

Result<std::optional<WebMedia>> CExportHTML::Convert(const picture::Source &source, const QString &name, int file)
{
    if (!source.isBytes())
        return Convert(source.path(), file);
    // Sounds and films inside the board become a file for the converter, such as 7-source.mp3. It
    // is removed whether or not the conversion worked, or ListFiles would count it among the
    // exported ones.
    const QString path = Path(u"%1-source.%2"_s.arg(file).arg(QFileInfo(name).suffix())); // held by the board
    if (const Result<> written = WriteFile(path, source.bytes()); !written)
        return written.error();
    Result<std::optional<WebMedia>> media = Convert(path, file);
    QFile::remove(path);
    return media;
}

Result<QString> CExportHTML::BuildMediaScript(const CMMediaObj &object, int file)
{
    const Result<std::optional<WebMedia>> media = Convert(object.GetPlaySource(), object.GetTagText(), file);
    if (!media)
        return media.error();
    // Without a converted file the object gets no line, and WritePage may still treat it as a
    // cover.
    if (!*media)
        return QString();
    const QString name = Quoted((*media)->file),
                  other = (*media)->other.isEmpty() ? u"null"_s : Quoted((*media)->other);
    if (object.IsMovieObject())
        return u"AddClickMoviePlayEvent(%1, %2, %3);"_s.arg(Area(object), name, other);
    const CMMediaObj::MediaData &data = object.GetMediaData();
    return u"LayoutAudio(%1, %2, %3, %4, %5);"_s.arg(name, other, Truth(data.playMode == 1), Truth(data.repeat),
                                                     Area(object));
}

Result<QString> CExportHTML::SaveFile(const QByteArray &bytes, PictureKind kind, int file)
{
    const QString name = QString::number(file) + picture::extension(kind);
    {
        // The lock is held for the look-up alone, not for the writing. If files 3 and 9 have the
        // same bytes, the second caller gets the name of the first, perhaps before that file is
        // complete; this does no harm, as a failed write ends the whole export.
        const std::lock_guard lock(m_mutex);
        QString &known = m_pictures[QCryptographicHash::hash(bytes, QCryptographicHash::Sha1)];
        if (!known.isEmpty())
            return known;
        known = name;
    }
    const Result<> written = WriteFile(Path(name), bytes);
    return written ? Result<QString>(name) : written.error();
}

// Turned as on the page.
Result<QString> CExportHTML::SavePixels(QImage image, const QTransform &place, int file)
{
    if (m_options.iPad)
        image = picture::fitted(image, longestOnTablets);
    // JPEG cannot hold transparency, so pictures with an alpha channel become PNG.
    const PictureKind kind = image.hasAlphaChannel() ? PictureKind::Png : PictureKind::Jpeg;
    const Result<QByteArray> bytes = picture::encode(image.transformed(TurnOf(place), Qt::SmoothTransformation), kind);
    return bytes ? SaveFile(*bytes, kind, file) : bytes.error();
}

// Whole photographs as they are, unless they are finer than anybody sees; of others what the page shows. "" for one
// that cannot be read.
Result<QString> CExportHTML::SavePhotograph(const CDrawImage &photo, int file)
{
    const CImageFile &source = photo.GetImageFile();
    const QSize size = source.GetInfo().size();
    const QTransform place = TransformOfPicture(photo);
    QImage image = PhotographForPlace(photo);
    // No image here means that no reduced one was made. The file then goes out byte for byte if it
    // is neither cropped nor turned and, for tablets, not too long; otherwise it is decoded in
    // full.
    if (image.isNull()) {
        const bool fits = !m_options.iPad || std::max(size.width(), size.height()) <= longestOnTablets;
        if (fits && !photo.IsCropped() && place.isIdentity()) {
            const Result<QByteArray> bytes = source.GetAs(source.GetKind());
            return bytes ? SaveFile(*bytes, source.GetKind(), file) : bytes.error();
        }
        const Result<QImage> decoded = source.Decode();
        // Not an error: the empty name leaves the object without a click, and the page is exported
        // all the same.
        if (!decoded)
            return QString();
        image = *decoded;
    }
    const Rect crop = photo.GetCrop();
    // The crop is in pixels of the source, the image may be smaller. From a source 6000 wide and
    // an image 1500 wide comes 0.25, so a crop that starts at 2000 starts at 500 here.
    const double part = double(image.width()) / size.width();
    const QRectF shown(crop.left * part, crop.top * part, crop.width() * part, crop.height() * part);
    // Rounding to whole pixels goes outwards and could reach past the edge, where copy would add
    // empty pixels; the intersection prevents that.
    return SavePixels(image.copy(shown.toAlignedRect() & image.rect()), place, file);
}

// What several pages show alike is made by the first of them; the others wait for it.
CExportHTML::Photograph &CExportHTML::FindPhotograph(const CDrawImage &photo)
{
    const CImageFile &source = photo.GetImageFile();
    QByteArray look;
    QDataStream stream(&look, QIODevice::WriteOnly);
    // The key holds what tells the saved pictures apart: the source, by content or by path, the
    // crop, the size on the page and the turn. The position is left out, so the same photograph
    // elsewhere shares the file.
    stream << (source.IsEmbedded() ? QString::number(qHash(source.GetFileData()))
                                   : QFileInfo(photo.GetWorkingFilePath()).canonicalFilePath())
           << photo.GetCrop().toRectF() << photo.GetPositionRef().normalized().size()
           << TurnOf(TransformOfPicture(photo));
    // Guards just the look-up, which creates the entry if it is new. The file is made later
    // without this lock, because SaveFile takes the same mutex and a std::mutex must not be locked
    // twice by one thread.
    const std::lock_guard lock(m_mutex);
    return m_photographs[look];
}

Result<QString> CExportHTML::BuildPictureScript(const CDrawObj &object, int file)
{
    const auto script = [&](const Result<QString> &name) {
        // Errors and empty names pass through unchanged; only a real file name becomes a script
        // line.
        return !name || name->isEmpty() ? name : OnClick(u"AddClickImageViewEvent"_s, object, *name);
    };
    PartRecorder recorder;
    // The first part that is a picture or pixels decides, and later parts are not looked at.
    // Metafiles skip the loop and are drawn anew below.
    for (const DrawnPart &part : object.IsMetafile() ? std::vector<DrawnPart>() : recorder.Record(object)) {
        if (const auto *whole = std::get_if<DrawnPart::Picture>(&part.what)) {
            Photograph &photo = FindPhotograph(*whole->image);
            // The file takes the number of whichever object comes first. The others leave their
            // own numbers unused, so gaps between the file names are normal.
            std::call_once(photo.once, [&] { photo.name = SavePhotograph(*whole->image, file); });
            return script(photo.name);
        }
        if (const auto *pixels = std::get_if<DrawnPart::Pixels>(&part.what))
            return script(SavePixels(pixels->image, pixels->place, file));
    }
    if (!object.IsMetafile() || !object.IsLoaded())
        return QString();
    // Drawings: larger than on the page, on white, but not without end where one reaches far beyond it.
    constexpr int largest = 5000;
    const CDrawObjList only{const_cast<CDrawObj *>(&object)};
    // Tenths of a millimetre times dots per inch over 254 give pixels: 2540 units are ten inches,
    // so 1500 pixels, or 900 for tablets. A drawing of 20000 units would need 11811 and is brought
    // down to 5000.
    const QSize size = picture::fitted(
        (object.GetBoundRect().size().toSizeF() * (m_options.iPad ? 90 : 150) / 254).toSize(), largest);
    // A flat line can come out with no height at all, so at least one pixel is kept each way.
    const Result<QImage> image = CreatePageBitmap(*object.GetDocument(), only, size.expandedTo({1, 1}));
    const QString name = u"%1.png"_s.arg(file);
    const Result<> saved = image ? picture::save(*image, Path(name)) : Result<>(image.error());
    return saved ? script(name) : saved.error();
}

// Files of the same name may come from several folders.
Result<QString> CExportHTML::TakeAlong(const QFileInfo &source)
{
    // Held during the copying too, so that two pages with the same link do not copy the file
    // twice.
    const std::lock_guard lock(m_mutex);
    QString &name = m_linked[source.canonicalFilePath()];
    if (name.isEmpty()) {
        // The new entry is already counted, so the first file becomes link1_plan.pdf, and a
        // plan.pdf from another folder link2_plan.pdf.
        name = u"link%1_%2"_s.arg(QString::number(m_linked.size()), FittingFileName(QFileInfo(source).fileName(), 230));
        if (const Result<> copied = CopyFileOrFail(source.filePath(), Path(name)); !copied)
            return copied.error();
    }
    return name;
}

// Gives one click line, or "" if there is no link or it leads nowhere. It takes no file slot and
// so serves the objects of master pages as well.
Result<QString> CExportHTML::BuildLinkScript(const CDrawObj &object, int index)
{
    if (object.IsWebVideo()) // its site plays it
        return OnClick(u"AddClickHyperLinkEvent"_s, object, WebAddress(object.GetTagText()));
    const CHyperLink *link = LinkOnClick(object);
    if (!link)
        return QString();
    QString url, event = u"AddClickHyperLinkEvent"_s;
    switch (link->GetKind()) {
    case CHyperLink::Page:
        switch (const auto &to = static_cast<const CPageLink &>(*link); to.GetAction()) {
        case PageTarget::Next:
            // Next on the last page and Previous on the first stay on that page instead of giving
            // an empty address.
            url = m_pages.UrlOf(std::min<qsizetype>(index + 1, m_pages.shown.size() - 1));
            break;
        case PageTarget::LastShown:
            // Uses its own event but still gets the address of the page before, by falling
            // through.
            event = u"AddClickWayBackEvent"_s;
            [[fallthrough]];
        case PageTarget::Previous:
            url = m_pages.UrlOf(std::max(index - 1, 0));
            break;
        case PageTarget::First:
        case PageTarget::Home:
            url = m_pages.UrlOf(0);
            break;
        case PageTarget::Last:
            url = m_pages.UrlOf(m_pages.shown.size() - 1);
            break;
        default:
            // A page that is not shown is not in ids; indexOf then gives -1, UrlOf "" and the
            // object no click.
            url = m_pages.UrlOf(m_pages.ids.indexOf(to.GetPage()));
        }
        break;
    case CHyperLink::Web:
        url = WebAddress(link->GetTarget());
        break;
    case CHyperLink::File: { // it comes along
        const QFileInfo source(FileOnClick(object));
        // A missing file leaves the address empty, so the link is dropped without an error.
        if (!source.isFile())
            break;
        const Result<QString> name = TakeAlong(source);
        if (!name)
            return name;
        // Names may hold signs with a meaning in addresses: in "a#1.pdf" the part from # on would
        // be lost without encoding.
        url = QString::fromLatin1(QUrl::toPercentEncoding(*name));
        break;
    }
    default:
        break;
    }
    return url.isEmpty() ? QString() : OnClick(event, object, url);
}

// An export tells at the end of its first page which files it has written. All else in the folder is the user's.
constexpr char listBegin[] = "<!-- files: ", listEnd[] = " -->\n";

// Has to run after the pages, linked files and viewer files are there, since it lists whatever the
// folder holds, index.html included.
Result<> ListFiles(const QString &folder)
{
    QByteArrayList names;
    // Spaces get encoded and can separate the names. The hyphen is encoded as well, so that no
    // name ends the HTML comment early: "a -- b.pdf" becomes "a%20%2D%2D%20b.pdf".
    for (const QString &name : QDir(folder).entryList(QDir::Files))
        names += QUrl::toPercentEncoding(name, {}, "-");
    QFile start(folder + u"/index.html"_s);
    const QByteArray list = listBegin + names.join(' ') + listEnd;
    // Flushing brings out a full disk here, while it can still be reported.
    return start.open(QIODevice::Append) && start.write(list) == list.size() && start.flush() ? Result<>()
                                                                                              : WriteFailure(start);
}

QStringList FilesOfExport(const QString &folder)
{
    QFile start(folder + u"/index.html"_s);
    if (!start.open(QIODevice::ReadOnly))
        return {};
    const QByteArray page = start.readAll();
    // The list is appended at the end, so the last match is the right one even if the page itself
    // contains such text.
    qsizetype begin = page.lastIndexOf(listBegin);
    const qsizetype end = page.indexOf(listEnd, begin);
    if (begin < 0 || end < 0)
        return {};
    // The size of the array includes its closing zero, which is not part of the text in the page.
    begin += qsizetype(std::size(listBegin)) - 1;
    const QStringList all = QDir(folder).entryList(QDir::Files);
    QStringList files;
    for (const QByteArray &name : page.sliced(begin, end - begin).split(' '))
        if (const QString file = QUrl::fromPercentEncoding(name); all.contains(file))
            files += file;
    return files;
}

// The new files take the places of the old ones. What else lies in the folder stays, but for what an earlier export
// left there.
Result<> MoveInto(const QString &from, const QString &folder)
{
    // With no folder yet, the finished one is simply renamed.
    if (!QFileInfo::exists(folder) && QDir().rename(from, folder))
        return {};
    const QStringList names = QDir(from).entryList(QDir::Files);
    // The old list has to be read before the loop below replaces index.html, which holds it.
    for (const QString &old : FilesOfExport(folder))
        if (!names.contains(old))
            QFile::remove(folder + u'/' + old);
    for (const QString &name : names) {
        std::error_code error;
        // Unlike QFile::rename, this replaces an existing file. It cannot cross file systems,
        // which is one reason for making the new files beside the folder.
        std::filesystem::rename(QFileInfo(from + u'/' + name).filesystemFilePath(),
                                QFileInfo(folder + u'/' + name).filesystemFilePath(), error);
        if (error)
            return WriteFailure(error.value());
    }
    return {};
}

} // namespace

// Gathers the files that clicks open on the shown pages and their master pages. A master page used
// by several pages is visited for each of them, so repeated paths are removed at the end.
QStringList FilesBehindLinks(const CMultiDoc &board)
{
    QStringList files;
    const auto collect = [&](const CDrawDoc *page) {
        for (const CDrawObj *object : page ? GetShownObjects(*page) : CDrawObjList())
            files += FileOnClick(*object);
    };
    for (const CDrawDoc *page : FindPages(board, {}).shown) {
        collect(page);
        collect(board.GetAppliedMasterPage(page));
    }
    files.removeAll(QString());
    files.removeDuplicates();
    return files;
}

// Someone may pick a page of an earlier export: if shop/page2.html is in the list of that folder,
// shop itself is used again. Otherwise shop.html leads to a folder shop beside it.
QString HtmlFolder(const QString &path)
{
    const QFileInfo file(path);
    if (FilesOfExport(file.absolutePath()).contains(file.fileName()))
        return file.absolutePath();
    return file.absolutePath() + u'/' + file.completeBaseName();
}

// Succeeds with the notes on media saved incompletely or not at all, an empty list if there are
// none. Errors up to MoveInto leave the target folder untouched.
Result<QStringList> ExportHtml(const CMultiDoc &board, const QString &path, const HtmlOptions &options,
                               const Progress &progress)
{
    const QString skeleton = Folders::data(u"web"_s), folder = HtmlFolder(path);
    if (!QFileInfo::exists(skeleton + u"/viewer.js"_s))
        return Error(ErrorCode::Other, u"HTML生成に必要なデータがありません!\n[%1]"_s.arg(skeleton));
    // Everything is made beside the folder first: a disk that fills up leaves the old pages as they are.
    const QString around = QFileInfo(folder).absolutePath();
    const UnfinishedFolder made(around);
    // A plain file under the name of the folder cannot be replaced by one and ends the export
    // here.
    if (!made.isValid() || (QFileInfo::exists(folder) && !QFileInfo(folder).isDir()))
        return Error(ErrorCode::Other, u"HTML関連データフォルダの作成に失敗しました！\n[%1]"_s.arg(folder));
    // A temporary folder may be open to its owner alone. As MoveInto can turn it into the final
    // folder, it takes the rights of its surroundings.
    QFile::setPermissions(made.path(), QFile::permissions(around));
    for (const QString &name : viewerFiles)
        if (const Result<> copied = CopyFileOrFail(skeleton + u'/' + name, made.filePath(name)); !copied)
            return copied.error();
    // What an earlier export wrote may be overwritten, so just the remaining names are kept out of
    // the numbering.
    QStringList filesOfUser = QDir(folder).entryList(QDir::Files);
    for (const QString &old : FilesOfExport(folder))
        filesOfUser.removeAll(old);
    CExportHTML pages(board, filesOfUser, made.path(), options);
    if (pages.ShownPages().isEmpty())
        return Error(ErrorCode::BadArgument, u"表示するページがありません。"_s);
    const Result<> written = OnAllCores(
        pages.ShownPages(), [&](const PageCopy &page, int index) { return pages.WritePage(*page, index); },
        [&](int done, int total) {
            // A refusal reaches work already under way through Stop, which WritePage checks
            // between its steps and ConvertMedia gets as a flag.
            const bool goOn = progress(done, total, pages.Doing());
            if (!goOn)
                pages.Stop();
            return goOn;
        });
    if (!written)
        return written.error();
    if (const Result<> listed = ListFiles(made.path()); !listed)
        return listed.error();
    if (const Result<> moved = MoveInto(made.path(), folder); !moved)
        return moved.error();
    return pages.Incomplete();
}
