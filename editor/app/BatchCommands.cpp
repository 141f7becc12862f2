/*
 * Binds five menu commands that each ask for folders in a dialog, list the files there and run one
 * step per file. The dialog's choices are read after it is accepted, and a cancelled dialog ends
 * the command with nothing done. All paths meet in Run, which hands the list and the step to
 * RunBatch and shows its report. Steps that write to boards in place are first wrapped by
 * ChangingOnly, which turns an open board into an error for that file alone.
 */
#include "editor/app/BatchCommands.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/program/BatchDialogs.h"
#include "editor/document/ProgramSettings.h"
#include "editor/export/BatchWork.h"
#include "editor/export/Printing.h"
#include "platform/Paths.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

const QString board = u".dmt"_s, boardTemplate = u".tmt"_s;

class Batch
{
public:
    Batch(const CEnviron &environment, IsOpen isOpen, QWidget *parent)
        : m_environment(environment), m_isOpen(std::move(isOpen)), m_parent(parent)
    {}

    void UpdateSystemMapping() const
    {
        CUpdateMappingDlg dialog(m_parent);
        if (dialog.exec() == QDialog::Accepted)
            Map(dialog, m_environment.unitMap);
    }

    void UpdateFolderMapping() const
    {
        CUpdateDirMapping dialog(m_parent);
        if (dialog.exec() != QDialog::Accepted)
            return;
        // Works on a copy, so the mode chosen here holds for this run only and the shared settings
        // keep theirs.
        CUnitMap map = m_environment.unitMap;
        map.mode = CUnitMap::Mode(dialog.GetMode());
        Map(dialog, map);
    }

    void Print() const
    {
        CPrintAll dialog(m_parent);
        if (dialog.exec() != QDialog::Accepted)
            return;
        // Stays empty when there is a printer. PrintFile gets it either way, so a folder must be
        // chosen before the batch may start without a printer.
        QString pdfFolder;
        if (!SessionPrinter::HasPrinter()) {
            if (!AskOkCancel(m_parent, u"プリンタがありません。PDFとして保存しますか？"_s))
                return;
            pdfFolder = BrowseForFolder(m_parent, dialog.GetFolder(), u"PDFの保存先"_s);
            if (pdfFolder.isEmpty())
                return;
        }
        Run(dialog.windowTitle(), FindBoards(dialog.GetFolder(), {board, boardTemplate}, dialog.WithSubFolders()),
            [&](const QString &path) { return PrintFile(path, pdfFolder); });
    }

    void CopyPlans() const
    {
        CTemplateCopyDlg dialog(m_parent);
        if (dialog.exec() != QDialog::Accepted)
            return;
        const QString source = dialog.GetSource(), destination = dialog.GetDestination();
        QStringList files = ListFilesRecursive(source);
        // What the boards show is there before them.
        std::ranges::stable_partition(files, [](const QString &path) { return !IsBoardFileExt(path); });
        // Open boards are refused only when a plan is copied onto its own folder. With another
        // destination the source is merely read, so being open does not matter.
        Run(dialog.windowTitle(), files, ChangingOnly(destination == source, [&](const QString &path) {
                return CopyPlanFile(path, source, destination);
            }));
    }

    void SaveBitmaps() const
    {
        CDmtToBmpDlg dialog(m_parent);
        if (dialog.exec() != QDialog::Accepted)
            return;
        const QDir boards(dialog.GetBoardFolder()), bitmaps(dialog.GetBitmapFolder());
        const QStringList files = FindBoards(boards.path(), {board}, dialog.WithSubFolders());
        // Keeps the subfolders, so boards of the same name do not collide: with boards in /a and
        // bitmaps in /b, /a/x/one.dmt becomes /b/x/one.bmp.
        const auto target = [&](const QString &path) {
            return ChangeFileExtension(bitmaps.filePath(boards.relativeFilePath(path)), u".bmp"_s);
        };
        const auto existing = std::ranges::count_if(
            files, [&](const QString &path) { return QFileInfo::exists(target(path)); });
        // Asked once for the whole batch, before anything is written. Any answer but Yes drops the
        // new files too.
        if (existing && AskYesNo(m_parent, u"%1個のファイルは既に存在します。\n上書きしますか？"_s.arg(existing),
                                 Reply::No) != Reply::Yes)
            return;
        const BitmapSize size{dialog.GetResolution(), dialog.WithThumbnailSize()};
        Run(dialog.windowTitle(), files, [&](const QString &path) { return ::SaveBitmap(path, target(path), size); });
    }

private:
    void Map(const BoardFolderDlg &dialog, const CUnitMap &map) const
    {
        Run(dialog.windowTitle(), FindBoards(dialog.GetFolder(), {board}, dialog.WithSubFolders()),
            ChangingOnly(true, [&](const QString &path) { return UpdateMapping(path, map); }));
    }

    // The editor would write over such a change with the next save.
    BatchStep ChangingOnly(bool changes, const std::function<Result<>(const QString &)> &step) const
    {
        // Captures step by value, because the parameter refers to a temporary function of the
        // caller. The open check runs when the file's turn comes, not when the list is made.
        // Success becomes an empty string, since a BatchStep returns text where the wrapped step
        // returns nothing.
        return [=, this](const QString &path) -> Result<QString> {
            if (changes && m_isOpen(path))
                return Error(ErrorCode::CannotWrite, u"編集中のため変更しませんでした。"_s);
            const Result<> changed = step(path);
            return changed ? Result<QString>(QString()) : changed.error();
        };
    }

    void Run(const QString &title, const QStringList &files, const BatchStep &step) const
    {
        if (files.isEmpty())
            AppMessageBox(m_parent, u"ファイルがありません！"_s);
        else
            ShowBatchReport(m_parent, title, RunBatch(m_parent, title, files, step));
    }

    // A reference, so each command sees the settings as they are when it runs. The object must
    // outlive the bound commands.
    const CEnviron &m_environment;
    IsOpen m_isOpen;
    QWidget *m_parent;
};

} // namespace

void BindBatchCommands(CommandRegistry &commands, const CEnviron &environment, const IsOpen &isOpen, QWidget *parent)
{
    // Each lambda takes its own copy, so this local may go away; the copies still share the
    // environment and the parent.
    const Batch batch(environment, isOpen, parent);
    commands.bind(Cmd::UpdateSystemMapping, [batch] { batch.UpdateSystemMapping(); });
    commands.bind(Cmd::UpdateFolderMapping, [batch] { batch.UpdateFolderMapping(); });
    commands.bind(Cmd::PrintFolder, [batch] { batch.Print(); });
    commands.bind(Cmd::CopyPlans, [batch] { batch.CopyPlans(); });
    commands.bind(Cmd::SaveFolderAsBitmaps, [batch] { batch.SaveBitmaps(); });
}

} // namespace editor
