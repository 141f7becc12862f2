// Commands that bring pages out to paper, files and other programs.
#include "imaging/Picture.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/commands/Commands.h"
#include "platform/Language.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// The general builder plus two settings that the commands below share. Whatever else a command
// needs is set on the returned element.
CommandElement command(const QString &plugin, int number, const Caption &name, const QString &place,
                       QList<ParamSpec> params, std::function<Result<>(RunContext &)> run)
{
    CommandElement element = commandElement(plugin, number, name, place, std::move(params), std::move(run));
    element.ownTransaction = true; // nothing of the image changes
    element.batch = BatchMode::AllPages;
    return element;
}

// The pictures folder may be configured and yet not exist; the home folder then takes its place.
QString folderOfPictures()
{
    const QString pictures = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    return QFileInfo::exists(pictures) ? pictures : QDir::homePath();
}

// Starts from the defaults and fills in folder and name. An image from /a/room.v2.png suggests /a
// and room.v2, since only the last ending is cut off. An image without a file gets the pictures
// folder and its document title.
ParamSet besideTheImage(const RunContext &context, const QList<ParamSpec> &specs)
{
    const QString path = context.engine.images.GetImageFilePath(context.image);
    ParamSet set = defaultsOf(specs);
    for (Param &param : set.params)
        if (param.name == u"folder")
            param.value = path.isEmpty() ? folderOfPictures() : QFileInfo(path).path();
        else if (param.name == u"name")
            param.value = path.isEmpty() ? context.engine.images.GetImageDocTitle(context.image)
                                         : QFileInfo(path).completeBaseName();
    return set;
}

// The page in pieces, each a file of its own: name_1_1 is the top left one.
Result<> splitSave(RunContext &context, const QList<ParamSpec> &specs)
{
    const ParamValues v(specs, context.params);
    CQXImageManager &images = context.engine.images;
    const PageSnapshot page = images.Snapshot(context.page);
    const QDir folder(v.text(u"folder"_s));
    // The text is tested by itself because an empty QDir means the current directory, which
    // exists.
    if (v.text(u"folder"_s).isEmpty() || !folder.exists())
        return ErrorCode::CannotOpen;
    const int columns = v.whole(u"columns"_s), rows = v.whole(u"rows"_s), overlap = v.whole(u"overlap"_s);
    const QSize size = page->size;
    // With fewer pixels than pieces some pieces would have no width or height.
    if (size.width() < columns || size.height() < rows)
        return ErrorCode::BadArgument;
    const QString own = images.GetImageFilePath(context.image);
    // The name comes from the parameters, else from the file of the image, else it is "image".
    QString name = v.text(u"name"_s).isEmpty() ? QFileInfo(own).completeBaseName() : v.text(u"name"_s);
    if (name.isEmpty())
        name = u"image"_s;
    const QString ending = v.text(u"extension"_s);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            // Both edges are computed from the whole size, so rounding neither leaves gaps nor
            // loses the last pixels: 100 pixels in 3 columns give 0–32, 33–65 and 66–99. The −1 is
            // there because a QRect of two points includes both. An overlap of 5 makes the middle
            // piece 28–70, and the intersection keeps the outer ones inside the page.
            const QRect part = QRect(QPoint(size.width() * column / columns, size.height() * row / rows),
                                     QPoint(size.width() * (column + 1) / columns - 1,
                                            size.height() * (row + 1) / rows - 1))
                                   .adjusted(-overlap, -overlap, overlap, overlap) &
                               page->rect();
            const ImageCreation piece(images); // gone again when its file is written
            const auto copy = images.CreateImage(ImageKind::Work);
            // Each piece starts from a new copy of the full page in a work image, so the crop
            // never touches the user's page.
            const auto made = Need(images.CopyPage(context.image, images.GetPageNo(context.page), *copy, 1));
            Need(images.CropPage(made, part));
            const QString path = folder.filePath(u"%1_%2_%3%4"_s.arg(name).arg(row + 1).arg(column + 1).arg(ending));
            // Checked piece by piece, just before writing. If the third name is taken, the first
            // two files are already on the disk and stay there.
            if (QFileInfo::exists(path) && !v.flag(u"overwrite"_s))
                return Error(ErrorCode::CannotWrite,
                             InLanguage(u"\"%1\" は既に存在します。", u"\"%1\" exists already.").arg(path));
            Need(images.SaveImageExtOptions(*copy, path, {}, {{}, own}));
            // Progress may be empty and is tested before the call. Four pieces report 25, 50, 75
            // and 100. Cancelling keeps the files written so far.
            if (context.progress && !context.progress(100 * (row * columns + column + 1) / (rows * columns)))
                return ErrorCode::Cancelled;
        }
    }
    return {};
}

Result<> scan(RunContext &context)
{
    // Scanning comes first, so a scan that fails or is cancelled leaves before an image is made.
    const auto picture = Need(context.engine.app().Scan());
    CQXImageManager &images = context.engine.images;
    // Until keep() is called, leaving early removes the new image again, with whatever page and
    // layer it has by then.
    ImageCreation creation(images);
    const ImageId image = *images.CreateImage();
    PageSpec spec{context.engine.app().DefaultName(CqxWinApp::NameKind::Page), picture.size()};
    // A scan without a known resolution keeps the default of PageSpec.
    if (const double known = picture::perMetre(picture); known > 0)
        spec.pxPerMeter = known;
    const auto page = Need(images.CreatePage(image, spec, 1));
    const auto layer = Need(images.CreateLayer(
        page, 1, {LayerKind::Image, context.engine.app().DefaultName(CqxWinApp::NameKind::Background)}));
    Need(images.OverwriteLayerBitmap(layer, {}, picture));
    // The window must open before keep(): an image that nobody can see would otherwise stay in the
    // engine.
    if (!context.engine.app().OpenImageDocument(image))
        return ErrorCode::Other;
    creation.keep();
    return {};
}

} // namespace

QList<CommandElement> fileCommands()
{
    using namespace spec;
    const QList<ParamSpec> printing = {
        choice(u"fit", u"サイズ", u"Size", 1,
               {{u"実寸"_s, u"Actual size"_s}, {u"用紙に合わせる"_s, u"Fit to paper"_s}}),
        flag(u"center", u"中央に配置", u"Centered", true),
        choice(u"pages", u"ページ", u"Pages", 0,
               {{u"表示中のページ"_s, u"Current page"_s}, {u"全ページ"_s, u"All pages"_s}})};
    QList<ParamSpec> splitting = {whole(u"columns", u"横の分割数", u"Columns", 2, 1, 50),
                                  whole(u"rows", u"縦の分割数", u"Rows", 2, 1, 50),
                                  whole(u"overlap", u"重なり", u"Overlap", 0, 0, 500, u"px"),
                                  text(u"folder", u"保存先フォルダ", u"Folder"),
                                  text(u"name", u"ファイル名", u"File name"),
                                  text(u"extension", u"ファイル形式", u"File type", u".png"),
                                  flag(u"overwrite", u"上書き", u"Overwrite", false)};
    // Folder and extension are reached by position, 3 and 5, so a parameter inserted before them
    // moves these numbers.
    splitting[3].form = ParamForm::Folder;
    for (const QString &type : {u".png"_s, u".jpg"_s, u".tif"_s, u".bmp"_s, u".kvc"_s})
        splitting[5].choices.append({type, type});
    // The functions copy the list, as they run after this function has returned. Form and choices
    // must therefore be complete by now.
    CommandElement splitSaving = command(u"qxCSplitSave"_s, 1, {u"分割保存"_s, u"Split Save"_s}, u"SaveFileExt"_s,
                                         splitting, [=](RunContext &c) { return splitSave(c, splitting); });
    splitSaving.suggest = [=](const RunContext &c) { return besideTheImage(c, splitting); };
    CommandElement print = command(u"qxCPrint"_s, 1, {u"印刷"_s, u"Print"_s}, u"Print"_s, printing,
                                   [](RunContext &c) { return c.engine.app().PrintPages(c.image, c.params); });
    print.shortcut = u"Ctrl+P"_s;
    // Declares no parameters of its own and hands on the set it is given. It is kept out of
    // recordings.
    CommandElement handedOver = command(u"qxCPrint"_s, 2, {u"印刷"_s, u"Print"_s}, {}, {},
                                        [](RunContext &c) { return c.engine.app().PrintPages(c.image, c.params); });
    handedOver.recordable = false;
    // Available only once the image has a file path.
    CommandElement intoAlbum = command(u"qxCAlbumInsert"_s, 1, {u"アルバムに追加"_s, u"Add to Album"_s}, u"Export"_s,
                                       {}, [](RunContext &c) { return c.engine.app().AddToAlbum(c.image); });
    intoAlbum.update = [](const RunContext &context) { // albums hold files
        return CommandState{!context.engine.images.GetImageFilePath(context.image).isEmpty()};
    };
    CommandElement scanning = command(u"qxCTwain"_s, 1, {u"スキャナから取り込み"_s, u"Scan"_s}, u"Import"_s, {}, scan);
    scanning.ownTransaction = true;
    // CqxWinApp itself answers that there is no scanner, so the command is off unless the
    // application says otherwise.
    scanning.update = [](const RunContext &context) { return CommandState{context.engine.app().HasScanner()}; };
    return {print, handedOver, splitSaving, intoAlbum, scanning};
}

} // namespace engine
