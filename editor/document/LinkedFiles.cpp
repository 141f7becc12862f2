#include "editor/document/LinkedFiles.h"

#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"
#include "platform/Paths.h"
#include "platform/TemporaryFile.h"

#include <QFileInfo>

namespace {

struct Linked
{
    CDrawObj *object;  // of a page
    CDrawObj *content; // that names the file: the object, or the picture in its frame
};

QList<Linked> linkedObjects(const CMultiDoc &board)
{
    QList<Linked> linked;
    for (int i = 0; i < board.GetPageCount(); ++i) {
        for (CDrawObj *object : board.GetPage(i)->GetObjects()) {
            CDrawObj *picture = PictureIn(object), *content = picture ? picture : object;
            if (content->IsLinked() && !content->GetTagText().isEmpty() && !IsHttpUrl(content->GetTagText()))
                linked += Linked{object, content};
        }
    }
    return linked;
}

} // namespace

int MapLinkedFiles(CMultiDoc &board, const CUnitMap &map)
{
    int changed = 0;
    for (const auto &[owner, object] : linkedObjects(board)) {
        const QString path = object->ResolvePath(object->GetTagText());
        const QString mapped = map.MapPath(path);
        if (mapped.isEmpty() || mapped == path)
            continue;
        auto *image = dynamic_cast<CDrawImage *>(object);
        if (!image || !image->RelinkPicture(mapped)) // a picture that is not there yet keeps what the board shows
            object->SetTagText(mapped);
        else if (owner != object)
            owner->Layout(); // its frame is as large as before
        ++changed;
    }
    return changed;
}

LinkedFilesState RenewLinkedFiles(const CMultiDoc &board)
{
    LinkedFilesState state;
    for (const auto &[owner, object] : linkedObjects(board)) {
        const QString path = object->GetWorkingFilePath();
        auto *image = dynamic_cast<CDrawImage *>(object);
        if (image && image->CheckLinkUpdate()) {
            state.renewed += path;
            if (owner != object)
                owner->Layout();
        } else if (!QFileInfo::exists(path))
            state.missing += path;
    }
    if (!state.renewed.isEmpty())
        board.ForgetPreview();
    state.renewed.removeDuplicates();
    state.missing.removeDuplicates();
    return state;
}

QStringList GetLinkedMedia(const CMultiDoc &board)
{
    QStringList names;
    for (const auto &[object, _] : linkedObjects(board))
        if (object->IsSoundObject() || object->IsMovieObject())
            names += GetFileName(object->GetTagText());
    names.removeDuplicates();
    return names;
}

QStringList EmbedLinkedFiles(const CMultiDoc &board, ObjectStates &before)
{
    QStringList missing;
    for (const auto &[object, content] : linkedObjects(board)) {
        before.Keep(*object);
        if (!content->EmbedFile())
            missing += content->ResolvePath(content->GetTagText());
    }
    missing.removeDuplicates();
    return missing;
}

Result<QStringList> SavePack(const CMultiDoc &board, const QString &path, const Progress &progress)
{
    // The open board keeps its links: a copy of it takes the files in.
    const CTemporaryFile::Ptr file = CTemporaryFile::Adopt(path, GetTempFileNameWithExt(GetFileExtension(path)));
    if (const Result<> saved = board.SaveCopy(file->Path()); !saved)
        return saved.error();
    CMultiDoc copy;
    copy.SetProgramMap(board.GetProgramMap());
    if (const Result<OpenReport> report = copy.OnOpenDocument(file->Path()); !report)
        return report.error();
    ObjectStates before;
    const QStringList missing = EmbedLinkedFiles(copy, before);
    const Result<> saved = copy.OnSaveDocument(path, progress);
    return saved ? Result<QStringList>(missing) : saved.error();
}
