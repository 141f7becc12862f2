/*
 * Decides whether a document may go back into its file, and tells the user why a write failed.
 * ChooseSavePlace belongs before saving and turns the state of folder and file into a reason, a
 * set of buttons and a SavePlace. ShowSaveError belongs after a failed write and looks for the
 * cause in the error first, then on the disk.
 */
#include "common/SaveError.h"

#include "common/Messages.h"
#include "platform/Language.h"
#include "platform/Paths.h"

#include <QFileInfo>

bool IsSameFile(const QString &a, const QString &b)
{
    const QFileInfo first(a), second(b);
    // Two files that exist are compared as files; otherwise the texts must match exactly, and two
    // empty paths are not the same file.
    return first.exists() && second.exists() ? first == second : !a.isEmpty() && a == b;
}

void ShowSaveError(QWidget *owner, const Error &error, const QString &path)
{
    if (error.is(ErrorCode::DiskFull))
        return ShowFileOutputError(owner, DiskFull, path);
    if (!error.is(ErrorCode::CannotWrite))
        return ShowError(owner, error);
    const QString folder = QFileInfo(path).absolutePath();
    // A missing folder does not count as protected by itself, so that the user is not told of
    // access rights.
    const bool isProtected = IsWriteProtected(path) || (QFileInfo::exists(folder) && !CanCreateFileInFolder(folder));
    ShowFileOutputError(owner, isProtected ? int(AccessDenied) : int(ErrorCode::Other), path);
}

SavePlace ChooseSavePlace(QWidget *owner, const QString &path, const FileStamp &known)
{
    const QString folder = QFileInfo(path).absolutePath();
    QString reason, replace;
    // The checks go from folder to file to content: comparing with known matters only where
    // writing can succeed.
    if (!QFileInfo::exists(folder)) {
        reason = InLanguage(u"%1のあったフォルダが見つかりません。", u"The folder that held %1 cannot be found.");
    } else if (IsWriteProtected(path)) {
        reason = InLanguage(u"%1は書き込み禁止のため、上書きできません。",
                            u"%1 is write-protected and cannot be replaced.");
    } else if (IsWriteProtected(folder) || !CanCreateFileInFolder(folder)) {
        reason = InLanguage(u"%1のあるフォルダは書き込み禁止のため、保存できません。",
                            u"The folder of %1 is write-protected.");
    } else {
        switch (known.Compare(path)) {
        case FileStamp::Now::Same:
            return SavePlace::Here;
        case FileStamp::Now::Changed:
            reason = InLanguage(u"%1は、ほかのユーザーまたはプログラムによって変更されています。\n"
                                "上書きすると、その変更は失われます。",
                                u"%1 was changed by another user or program.\nReplacing it would lose these changes.");
            replace = InLanguage(u"上書き保存(&R)", u"&Replace");
            break;
        case FileStamp::Now::Gone:
            reason = InLanguage(u"%1は、移動または削除されています。", u"%1 was moved or deleted.");
            replace = InLanguage(u"元の場所に保存(&R)", u"Save &There Again");
            break;
        }
    }
    QMessageBox::StandardButtons buttons = QMessageBox::No | QMessageBox::Cancel;
    QHash<QMessageBox::StandardButton, QString> captions = {
        {QMessageBox::No, InLanguage(u"別の名前で保存(&A)...", u"Save &As...")}};
    // Only a changed or missing file may be written in place. For the other reasons there is no
    // Yes button, and so no way to Here.
    if (!replace.isEmpty()) {
        buttons |= QMessageBox::Yes;
        captions.insert(QMessageBox::Yes, replace);
    }
    switch (AppMessageBox(owner, reason.arg(InLanguage(u"「%1」", u"\"%1\"").arg(QFileInfo(path).fileName())),
                          QMessageBox::Warning, buttons, QMessageBox::No, captions)) {
    case QMessageBox::Yes:
        return SavePlace::Here;
    case QMessageBox::No:
        return SavePlace::OtherName;
    default:
        return SavePlace::Nowhere;
    }
}
