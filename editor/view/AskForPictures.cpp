/*
 * Asks for files with a dialog made for one kind of file and hands back the chosen paths, an empty
 * list if the user cancels. The start folder comes from the caller or from the callbacks set with
 * SetPictureFolder, which are also told where the question ended. While the dialog is open, a
 * change of filter may move it to another start folder, and a callback draws the previews.
 */
#include "editor/view/AskForPictures.h"

#include "common/FileDialog.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {
PictureFolder pictureFolder;
} // namespace

void SetPictureFolder(PictureFolder folder)
{
    pictureFolder = std::move(folder);
}

QStringList AskForPictures(CDrawView &view, const QString &title, bool several, PictureFiles kind,
                           const QString &folder)
{
    // Without a start callback this gives an empty string, and the callers below then have no
    // folder to offer.
    const auto startOf = [](PictureFiles files) {
        return pictureFolder.start ? pictureFolder.start(files) : QString();
    };
    FileDialogRequest request;
    request.several = several;
    request.title = title;
    // An empty folder, the default, is no directory either, so the start folder of the kind is
    // used.
    const bool stays = QFileInfo(folder).isDir() &&
                       !folder.startsWith(Folders::temporary()); // not of what a board holds
    request.folder = stays ? folder : startOf(kind);
    const QString pictures = u"画像|%1|テキスト(*.txt)|*.txt|"_s.arg(ImageFilePatterns(";"_L1));
    request.filters = (kind == PictureFiles::Drawings ? QString() : pictures) +
                      u"図面(*.dxf,*.emf,*.wmf)|*.dxf;*.emf;*.wmf|すべてのファイル(*.*)|*.*||"_s;
    if (kind == PictureFiles::Pictures) // furniture and plants to stand in photographs
        for (const QString &folder : library::cutOuts())
            request.places += library::installed(folder);
    request.preview = [](const QString &path, QSize size) {
        if (IsCadFileExt(path) || IsMetafileExt(path))
            return ThumbnailLoader::ofPicture(path, std::max(size.width(), size.height())).value_or({});
        const Result<picture::Info> info = picture::probe(path);
        if (!info || info->pages.isEmpty())
            return QImage();
        picture::Want want;
        // Asks for the first page at the largest size that fits with its proportions kept: 4000 by
        // 3000 into 200 by 200 decodes at 200 by 150.
        want.size = info->pages.first().size.scaled(size, Qt::KeepAspectRatio);
        return picture::decode(path, want).value_or({});
    };
    CFileDlg dialog(&view, request);
    constexpr int texts = 1;           // the filter
    QDir offered = dialog.directory(); // whoever went elsewhere stays there
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, [&] {
        // For Drawings the picture and text filters are left out, so index 1 has another meaning
        // there.
        const bool wantsText = kind != PictureFiles::Drawings && dialog.GetFilterIndex() == texts;
        const QString folder = startOf(wantsText ? PictureFiles::Texts : kind);
        if (!QFileInfo(folder).isDir() || dialog.directory() != offered)
            return;
        dialog.setDirectory(folder);
        // Read back from the dialog, so that the next comparison is with the directory in the
        // dialog's own form.
        offered = dialog.directory();
    });
    if (dialog.exec() != QDialog::Accepted)
        return {};
    // Installed library folders are not remembered, or the next question would start there and not
    // among the user's files.
    if (pictureFolder.remember && !library::isInstalled(dialog.GetPathName()))
        pictureFolder.remember(IsTextFileExt(dialog.GetPathName()) ? PictureFiles::Texts : kind,
                               QFileInfo(dialog.GetPathName()).path());
    return dialog.GetPathNames();
}

void AskAndInsertFiles(CDrawView &view, QPoint at)
{
    InsertFiles(view, AskForPictures(view, u"ファイルの挿入"_s, true), at);
}
