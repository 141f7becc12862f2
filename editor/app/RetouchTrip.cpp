/*
 * Sends a picture to the retouch program as a temporary file and puts the answer back into the
 * same object. Send() writes the file, starts the program and remembers board, page, object and
 * source. TakeBack() reads the answer later, compares its file with the remembered one and hands
 * it to PutBack(). What cannot be put back is saved among the user's pictures by SaveForUser().
 * One trip is remembered at a time, and Send() refuses while a retouch program runs.
 */
#include "editor/app/RetouchTrip.h"

#include "common/Messages.h"
#include "common/SaveError.h"
#include "common/WhenFree.h"
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/Transaction.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/image/DrawImage.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/DrawView.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/ProgramChannel.h"
#include "platform/RetouchAnswer.h"
#include "platform/TemporaryFile.h"

#include <QApplication>
#include <QDir>
#include <QProcess>
#include <QStatusBar>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

constexpr int readable = 10000; // milliseconds

// The picture as the file shows it now.
Result<> renew(CDrawImage &picture, const QString &file)
{
    // Read before loading, because an embedded picture would otherwise go by the name of the
    // temporary file.
    const QString name = picture.GetTagText();
    const Result<> loaded = picture.LoadPictureFile(file, picture.IsLinked());
    if (loaded && !picture.IsLinked())
        picture.SetTagText(name); // the file is about to go
    return loaded;
}

// What no board takes any more stays with the user, among the photographs.
Result<QString> keep(const QString &file)
{
    const QString folder = Folders::pictures();
    QDir().mkpath(folder); // new users may have none yet
    const QString kept = FreePath(folder + u'/' + QFileInfo(file).fileName());
    const Result<> copied = CopyFileOrFail(file, kept, true);
    return copied ? Result<QString>(kept) : copied.error();
}

// The object itself, or what a button or a frame shows.
CDrawImage *pictureIn(CDrawObj *object)
{
    auto *button = dynamic_cast<CHyperLinkImgBtn *>(object);
    return button ? button->GetPicture() : PictureIn(object);
}

} // namespace

CDrawImage *RetouchTrip::PictureOf(const CMultiSplitFrm &board)
{
    // Protection is asked of the selected object, the rest of the picture in it, which differ for
    // a button. A picture without a tag text has nothing that HandOver() could name the file by.
    const CDrawObjList &selection = board.GetView().GetSelection();
    CDrawImage *picture = selection.size() == 1 ? pictureIn(selection.first()) : nullptr;
    return picture && !selection.first()->IsProtected() && !picture->IsMetafile() && !picture->GetTagText().isEmpty()
               ? picture
               : nullptr;
}

QString RetouchTrip::HandOver(CDrawImage &picture)
{
    const QString path = picture.ResolvePath(picture.GetTagText());
    QString fault, copy;
    if (picture.IsLinked()) {
        copy = Folders::temporary() + u'/' + AsFileName(GetFileName(path)); // the user knows it by its name
        // Another file of that name may still lie there, perhaps from an earlier trip; it is left
        // alone and a new name is taken.
        if (QFileInfo::exists(copy))
            copy = GetTempFileNameWithExt(GetFileExtension(path));
        // The order matters: a missing file gets its own message before copying is tried.
        if (!QFileInfo::exists(path))
            fault = u"リンク先の画像ファイルがありません！ [%1]"_s.arg(path);
        else if (!CopyFileOrFail(path, copy, true))
            fault = u"リンク画像のコピーに失敗しました！"_s;
        else
            QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner); // of a protected file, too
    } else {
        const Result<QString> written = picture.ExportPictureAs(
            Folders::temporary() + u'/' + AsFileName(GetFileTitleOnly(path)) + u".kvc"_s, PictureKind::Kvc);
        // The path that the export reports is used, not the one asked for.
        if (written)
            copy = *written;
        else
            fault = u"埋めこみ画像の出力に失敗しました！"_s;
    }
    if (fault.isEmpty())
        return copy;
    AppMessageBox(&m_frame, fault, QMessageBox::Warning);
    return {};
}

bool RetouchTrip::Start(const QString &program, const QStringList &arguments)
{
    return QProcess::startDetached(program, arguments);
}

void RetouchTrip::Send(CMultiSplitFrm &board, const QString &program)
{
    if (ProgramChannel::IsProcessRunning(u"retouch"_s)) {
        AppMessageBox(&m_frame,
                      u"レタッチは起動済みです！\nレタッチを終了してから、もう一度「レタッチ」を選んでください。"_s);
        return;
    }
    // Ends an edit under way before the picture is looked up and written out.
    board.GetView().EndEditing();
    // The caller must have made sure that PictureOf() is not null for this board.
    CDrawImage &picture = *PictureOf(board);
    picture.CheckLinkUpdate();
    const QString file = HandOver(picture);
    if (file.isEmpty())
        return;
    const QFileInfo chosen(program);
    // Started when the chosen program is not an executable file.
    const QString own = QApplication::applicationDirPath() + u"/DRAVO_R"_s;
    QStringList words = {picture.IsLinked() ? u"/f"_s : u"/b"_s, file};
    // Pages count from 0 here and from 1 in the argument: 2 becomes /page=3. The first page is
    // left out.
    if (picture.GetPage() > 0)
        words += u"/page=%1"_s.arg(picture.GetPage() + 1);
    if (!Start(chosen.isFile() && chosen.isExecutable() ? program : own, words)) {
        QFile::remove(file);
        AppMessageBox(&m_frame, u"プログラムの起動に失敗しました：%1"_s.arg(program), QMessageBox::Warning);
        return;
    }
    // Set after the program has started, so a failed start leaves nothing half remembered. For a
    // linked picture the stamp is that of the original, not of the copy, so that StillShows() can
    // see whether others changed it meanwhile.
    m_board = &board;
    m_page = board.GetView().GetDocument();
    m_object = board.GetView().GetSingleSelection()->GetId();
    m_file = file;
    m_linked = picture.IsLinked();
    m_source = m_linked ? picture.ResolvePath(picture.GetTagText()) : picture.GetTagText();
    m_stamp = m_linked ? FileStamp(m_source) : FileStamp();
}

void RetouchTrip::TakeBack()
{
    const std::optional<RetouchAnswer> answer = RetouchAnswer::Read();
    m_waits = false;
    if (!answer || !QFileInfo::exists(answer->file))
        return;
    // Also the case when none is away, since m_file is then empty.
    if (answer->file != m_file) { // sent by a run that did not end well: its folder may be cleaned at any moment
        if (answer->taken)
            SaveForUser(answer->file);
        return;
    }
    if (IsUserBusy()) {
        // Nothing has been used up yet: the later call reads the answer again and starts from the
        // top.
        m_waits = true;
        return RunWhenFree(this, [this] { TakeBack(); });
    }
    // From here on the trip is over; the same answer coming twice would not be put back a second
    // time.
    m_file.clear();
    // Read from left to right: a picture not taken is just deleted, else the board is tried, then
    // the user's folder. If both fail the temporary file stays, as it holds the last copy of the
    // work.
    if (!answer->taken || PutBack(answer->file) || SaveForUser(answer->file))
        QFile::remove(answer->file);
}

bool RetouchTrip::SaveForUser(const QString &file)
{
    // Copied at once, while the message waits until the user is free. The values are captured as
    // copies because they are used after this method has returned.
    const Result<QString> kept = keep(file);
    RunWhenFree(this, [this, kept, file] {
        if (kept)
            AppMessageBox(
                &m_frame,
                u"レタッチした画像は、ボードに戻せなかったため、次のファイルに保存しました。\n%1"_s.arg(*kept),
                QMessageBox::Warning);
        else
            ShowError(&m_frame, kept.error(), file);
    });
    return bool(kept);
}

bool RetouchTrip::StillShows(const CDrawImage &picture) const
{
    if (picture.IsLinked() != m_linked)
        return false;
    if (!m_linked)
        return picture.GetTagText() == m_source;
    const QString path = picture.ResolvePath(picture.GetTagText());
    // The user is asked just when the link still names the same file and that file has changed. If
    // it names another one with a different stamp, the answer is false without a question.
    return m_stamp.Compare(path) != FileStamp::Now::Changed ||
           (path == m_source && ChooseSavePlace(&m_frame, path, m_stamp) == SavePlace::Here);
}

bool RetouchTrip::PutBack(const QString &file)
{
    // The pointers turn null when board or page is deleted, and a page taken out of the board has
    // no index. Both end as -1, and no object is looked up.
    const int page = m_board && m_page ? m_board->GetBoard().GetPageIndex(m_page) : -1;
    CDrawObj *object = page >= 0 ? m_page->FindObject(quint16(m_object)) : nullptr;
    CDrawImage *picture = pictureIn(object);
    if (!picture || !StillShows(*picture))
        return false;
    // Board and page are brought to the front before the transaction begins, so that the change
    // happens where the user can see it.
    m_frame.ActivateBoard(m_board);
    m_board->GetView().EndEditing();
    m_board->SwitchToPage(page);
    Transaction change(m_board->GetView());
    const QString linked = picture->ResolvePath(picture->GetTagText());
    CMultiDoc &board = m_board->GetBoard();
    // A linked picture changes its file first and is then loaded from it. An embedded one writes
    // no file; the empty FormerFile merely lets both go on the same way.
    const Result<FormerFile> replaced = picture->IsLinked()
                                            ? board.Files().Write(linked, [&] { return CopyFileOrFail(file, linked); })
                                            : Result(FormerFile());
    const Result<> taken = replaced ? renew(*picture, picture->IsLinked() ? picture->GetTagText() : file)
                                    : replaced.error();
    // Undoes both halves: the transaction is dropped, and a linked file that was already replaced
    // gets its former content back. False then makes TakeBack() save the picture for the user.
    if (!taken) {
        change.forget();
        if (replaced && picture->IsLinked())
            (void)board.Files().Exchange(*replaced);
        ShowError(&m_frame, taken.error(), linked);
        return false;
    }
    if (object != picture)
        object->SetPosition(object->GetPositionRef()); // a picture of another size fits the button again
    object->SetDocModified();
    object->Invalidate();
    change.commit();
    if (picture->IsLinked()) {
        // Follows commit(), so that the last undo step is this change and the former file goes
        // with it.
        board.Undo().KeepWithLast(*replaced);
        m_frame.statusBar()->showMessage(u"リンク先の画像ファイルも更新しました。"_s, readable);
    }
    return true;
}

} // namespace editor
