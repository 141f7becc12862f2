/*
 * Asks for a file name and writes the selection in the format that the extension of that name
 * stands for. SaveSelectionAsFile offers the formats that suit the selection, and save chooses the
 * writer: a metafile is recorded, a single picture is exported, and the rest goes into an object
 * file. The folder and the number for the next proposed name are kept between calls.
 */
#include "editor/view/SaveObjects.h"

#include "common/FileDialog.h"
#include "common/SaveError.h"
#include "editor/document/InsertClones.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/PageRenderer.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// The only selected object when it is a picture.
const CDrawImage *pictureOf(const CDrawObjList &selection)
{
    const CDrawImage *picture = selection.size() == 1 ? PictureIn(selection.first()) : nullptr;
    // Metafiles don't count as pictures here, since they are offered as EMF and not in the pixel
    // formats.
    return picture && picture->IsImage() && picture->IsLoaded() && !picture->IsMetafile() ? picture : nullptr;
}

bool isVector(const std::unique_ptr<CDrawObj> &object)
{
    const auto *picture = dynamic_cast<const CDrawImage *>(object.get());
    // A frame without an image file holds no pixels and may go into a metafile.
    const bool pixels = picture && !picture->IsGroup() && !picture->GetImageFile().IsEmpty();
    return !pixels && !object->IsOleObject() && !object->IsMovieObject() && !object->IsSoundObject();
}

Result<> saveMetafile(const CDrawDoc &page, const CDrawObjList &selection, const QString &path)
{
    // This owns the copies, while the list below only refers to them: it has to live until the
    // recording is done.
    const auto clones = CloneObjects(selection); // with the members of groups
    return WriteFile(path, RecordObjects(page, CDrawObjList(clones)).emf());
}

Result<> save(const CDrawView &view, const QString &path)
{
    const CDrawDoc &page = *view.GetDocument();
    const PictureKind kind = picture::kindByExtension(path);
    if (kind == PictureKind::Emf)
        return saveMetafile(page, view.GetSelection(), path);
    const CDrawImage *picture = pictureOf(view.GetSelection());
    // Without a single picture an object file is written, also when the extension names a pixel
    // format.
    if (!picture || kind == PictureKind::ObjectFile)
        return SaveObjectFile(page, view.GetSelection(), path);
    const Result<QString> written = picture->ExportPictureAs(path, kind);
    return written ? Result<>() : written.error();
}

} // namespace

void SaveSelectionAsFile(CDrawView &view)
{
    static QString lastFolder;
    static int number = 1;
    const CDrawImage *picture = pictureOf(view.GetSelection());
    const auto objects = CloneObjects(view.GetSelection());
    FileDialogRequest request;
    request.save = true;
    request.title = u"ファイルとして保存"_s;
    request.folder = lastFolder;
    const CDrawObj *single = view.GetSingleSelection();
    const bool named = picture || (single && single->IsMetafile() && !single->GetTagText().isEmpty());
    // The number goes up after a successful save only: file1 is proposed again until one has been
    // written, then file2.
    request.name = named ? GetFileTitleOnly((picture ? picture : single)->GetTagText()) : u"file%1"_s.arg(number);
    if (picture)
        request.filters = u"KVC(*.kvc)|*.kvc|BMP(*.bmp)|*.bmp|JPEG(*.jpg)|*.jpg|PNG(*.png)|*.png|"_s;
    const QString objectFile = u"オブジェクトファイル(*.pof)|*.pof|"_s, metafile = u"メタファイル(*.emf)|*.emf|"_s;
    // For a metafile EMF comes first in the list, otherwise the object file does or follows the
    // picture formats.
    if (single && single->IsMetafile())
        request.filters = metafile + objectFile;
    else
        request.filters += objectFile;
    // The copies are tested because they include the members of groups: one photo within a group
    // rules out EMF.
    if (!picture && !(single && single->IsMetafile()) && std::ranges::all_of(objects, isVector))
        request.filters += metafile;
    // Each entry ends with a bar, and one more ends the list.
    request.filters += u'|';
    const QString path = PromptFileName(&view, request);
    if (path.isEmpty())
        return;
    // Kept before the checks, so the next dialog opens here even if this save fails.
    lastFolder = QFileInfo(path).path();
    if (!QFileInfo(lastFolder).isWritable())
        view.ShowMessage(u"このディレクトリに保存するアクセス許可がありません。"_s);
    else if (!ShowSaveFailure(&view, save(view, path), path))
        ++number;
}
