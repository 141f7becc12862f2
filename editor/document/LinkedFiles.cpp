/*
 * Runs one small visitor after another over the file references of a board. VisitFiles hands out
 * each UsedFile of a page, first from its settings and then from its objects, and for a whole
 * board the sounds of the slide show last. Visitors mostly read the reference, while
 * MapLinkedFiles writes a new path back through it. What is stored may be relative, so paths go
 * through the board's ResolvePath before they are looked up or reported. SavePack joins the
 * pieces: it saves a copy, opens that as a second board, embeds there and saves the result.
 */
#include "editor/document/LinkedFiles.h"

#include "editor/document/Derived.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/DrawImage.h"
#include "editor/show/SoundMng.h"
#include "platform/Paths.h"
#include "platform/TemporaryFile.h"

#include <QFileInfo>

namespace {

bool IsThere(const QString &path)
{
    return !FindLinkedFile(path).isEmpty() || QFileInfo::exists(path); // links may lead to folders, too
}

} // namespace

void VisitFiles(CDrawDoc &page, const BoardFileVisitor &visit)
{
    // Builds a visitor for one owner, so that the caller's function learns whose file it sees. The
    // settings of the page have no object and pass null.
    const auto visitOf = [&](CDrawObj *object) {
        return [&visit, object, board = page.GetBoard()](UsedFile &file) {
            // The sound store is asked with the path as the reference has it, before a visitor
            // changes it. A page outside a board has no store, and held stays as it came.
            if (file.use == UsedFile::Sound && board)
                file.held = board->Sounds().GetSoundData(file.path);
            visit(file, object);
        };
    };
    page.ChangeSettings([&](PageSettings &settings) { settings.VisitFiles(visitOf(nullptr)); });
    for (CDrawObj *object : page.GetObjects())
        object->VisitFiles(visitOf(object));
}

void VisitFiles(const CMultiDoc &board, const BoardFileVisitor &visit)
{
    const LinkedFileAnswers once;
    for (CDrawDoc *page : board.GetPages())
        VisitFiles(*page, visit);
    for (const auto &sound : board.SlideSettings().sounds)
        sound->VisitFiles([&](UsedFile &file) { visit(file, sound.get()); });
}

int MapLinkedFiles(CMultiDoc &board, const CUnitMap &map)
{
    int changed = 0;
    VisitFiles(board, [&](UsedFile &file, CDrawObj *) {
        // The map answers with an empty or the same path where nothing moved. Data that the board
        // holds itself needs no place on the disk, so its path stays.
        const QString path = board.ResolvePath(file.path), mapped = map.MapPath(path);
        if (!file.held.isEmpty() || mapped.isEmpty() || mapped == path)
            return;
        file.path = mapped;
        ++changed;
    });
    return changed;
}

LinkedFilesState RenewLinkedFiles(const CMultiDoc &board)
{
    LinkedFilesState state;
    VisitFiles(board, [&](const UsedFile &file, CDrawObj *object) {
        const QString path = board.ResolvePath(file.path);
        // CheckLinkUpdate comes first: a file that was just shown anew is not tested for being
        // missing. Otherwise a file is missing when neither the board nor the disk has it, or when
        // its picture could not be shown although a file is there, such as one that is only half
        // written.
        if (file.use == UsedFile::Content && object->CheckLinkUpdate()) {
            state.renewed += path;
            if (auto *group = dynamic_cast<CImageGroup *>(object->GetTopGroup()))
                group->FitToMembers();
        } else if (const CDrawImage *picture = PictureIn(object);
                   (file.held.isEmpty() && !IsThere(path)) ||
                   (file.use == UsedFile::Content && picture && picture->HasGone()))
            (file.use == UsedFile::Sound || file.use == UsedFile::Target ? state.missingAtClick
                                                                         : state.missing) += path;
    });
    // Told once after the walk, however many objects changed, and not at all when everything is as
    // before.
    if (!state.renewed.isEmpty()) {
        board.ForgetPreview();
        emit board.linksRenewed();
    }
    // Several objects may show the same file.
    state.renewed.removeDuplicates();
    state.missing.removeDuplicates();
    state.missingAtClick.removeDuplicates();
    return state;
}

void KeepLinkedFiles(const CMultiDoc &saved, const QList<CMultiDoc *> &others)
{
    // A relative path counts from the folder of the saved board, so that board resolves it, not
    // the one that receives it.
    VisitFiles(saved, [&](const UsedFile &file, const CDrawObj *) {
        for (CMultiDoc *other : others)
            other->Files().KeepForOthers(saved.ResolvePath(file.path));
    });
}

QStringList GetLinkedMedia(const CMultiDoc &board)
{
    QStringList names;
    VisitFiles(board, [&](const UsedFile &file, const CDrawObj *object) {
        // Folders are cut off, so two films of the same name in different folders appear once.
        if (file.use == UsedFile::Content && (object->IsSoundObject() || object->IsMovieObject()))
            names += GetFileName(file.path);
    });
    names.removeDuplicates();
    return names;
}

QStringList FindHiddenFromOthers(const CMultiDoc &board, bool opened)
{
    QStringList hidden;
    VisitFiles(board, [&](const UsedFile &file, const CDrawObj *) {
        const QString path = board.ResolvePath(file.path);
        // One comparison serves both questions: with opened set only targets pass, without it
        // everything except targets. The test of permissions comes last, and not again for a path
        // that is already in the list.
        if ((file.use == UsedFile::Target) == opened && file.held.isEmpty() && !hidden.contains(path) &&
            IsHiddenFromReadersOf(board.GetPathName(), path))
            hidden += path;
    });
    return hidden;
}

QStringList FilesFromElsewhere(const CMultiDoc &board, const QStringList &files)
{
    // The slash at the end keeps a neighbour out: for /a/show, the file /a/show2/x.png is
    // elsewhere. Canonical paths see through symbolic links. For a board without a path every
    // existing file is elsewhere.
    const QString own = QFileInfo(QFileInfo(board.GetPathName()).absolutePath()).canonicalFilePath() + u'/';
    QStringList others;
    for (const QString &path : files)
        if (const QFileInfo file(path); file.isFile())
            if (board.GetPathName().isEmpty() || !file.canonicalFilePath().startsWith(own))
                others += path;
    others.removeDuplicates();
    return others;
}

QStringList EmbedLinkedFiles(const CMultiDoc &board, ObjectStates &before)
{
    QStringList missing;
    VisitFiles(board, [&](const UsedFile &file, CDrawObj *object) {
        bool good = !file.held.isEmpty();
        if (file.use == UsedFile::Content) {
            // Must come before EmbedFile, which changes the object.
            before.Keep(*object);
            good = object->EmbedFile();
        } else if (file.use == UsedFile::Sound) {
            good = good || board.Sounds().AddSoundFile(file.path);
        }
        const QString path = board.ResolvePath(file.path);
        // Content that could not be embedded is reported even if its file exists. A target is
        // reported only when nothing lies at its path.
        if (!good && (file.use == UsedFile::Content || !IsThere(path)))
            missing += path;
    });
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
    // Set before opening, so that links which only the program's mapping can find are found in the
    // copy, too.
    copy.SetProgramMap(board.GetProgramMap());
    if (const Result<OpenReport> report = copy.OnOpenDocument(file->Path()); !report)
        return report.error();
    // EmbedLinkedFiles asks for it, but nothing is put back: the copy ends with this function.
    ObjectStates before;
    QStringList outside = EmbedLinkedFiles(copy, before);
    // Targets stay links even when they exist, so all of them are named.
    VisitFiles(copy, [&](const UsedFile &file, const CDrawObj *) {
        if (file.use == UsedFile::Target)
            outside += copy.ResolvePath(file.path);
    });
    outside.removeDuplicates();
    RenewDerived(copy); // the plan stays behind: the next customer reads no name of the last one
    copy.ForgetPreview();
    const Result<> saved = copy.OnSaveDocument(path, progress);
    return saved ? Result<QStringList>(outside) : saved.error();
}
