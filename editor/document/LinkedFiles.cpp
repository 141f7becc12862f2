#include "editor/document/LinkedFiles.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"
#include "editor/show/MMediaObj.h"
#include "platform/Paths.h"
#include "platform/TemporaryFile.h"

namespace {

QList<CDrawObj *> linkedObjects(const CMultiDoc &board)
{
    QList<CDrawObj *> linked;
    for (int i = 0; i < board.GetPageCount(); ++i) {
        for (CDrawObj *object : board.GetPage(i)->GetObjects()) {
            if (object->IsLinked() && !object->GetTagText().isEmpty() && !IsHttpUrl(object->GetTagText()))
                linked += object;
        }
    }
    return linked;
}

// False: its file is missing.
bool embed(CDrawObj *object)
{
    if (auto *image = dynamic_cast<CDrawImage *>(object))
        image->PrepareForSave();
    else if (auto *media = dynamic_cast<CMMediaObj *>(object))
        media->EmbedFile();
    else
        object->SetLinked(false); // texts are there already
    return !object->IsLinked();
}

} // namespace

int MapLinkedFiles(CMultiDoc &board, const CUnitMap &map)
{
    int changed = 0;
    for (CDrawObj *object : linkedObjects(board)) {
        const QString path = object->ResolvePath(object->GetTagText());
        const QString mapped = map.MapPath(path);
        if (mapped.isEmpty() || mapped == path)
            continue;
        auto *image = dynamic_cast<CDrawImage *>(object);
        if (!image || !image->RelinkPicture(mapped)) // a picture that is not there yet keeps what the board shows
            object->SetTagText(mapped);
        ++changed;
    }
    return changed;
}

Result<QStringList> SavePack(const CMultiDoc &board, const QString &path, const BoardProgress &progress)
{
    // The open board keeps its links: a copy of it takes the files in.
    const CTemporaryFile::Ptr file = CTemporaryFile::Adopt(path, GetTempFileNameWithExt(GetFileExtension(path)));
    if (const Result<> saved = board.SaveCopy(file->Path()); !saved)
        return saved.error();
    CMultiDoc copy;
    if (const Result<OpenReport> report = copy.OnOpenDocument(file->Path()); !report)
        return report.error();
    QStringList missing;
    const bool embedsAlways = std::exchange(copy.DefaultAttributes().embedAll, true);
    for (CDrawObj *object : linkedObjects(copy)) {
        if (!embed(object))
            missing += object->GetTagText();
    }
    copy.DefaultAttributes().embedAll = embedsAlways;
    missing.removeDuplicates();
    const Result<> saved = copy.OnSaveDocument(path, progress);
    return saved ? Result<QStringList>(missing) : saved.error();
}
