#pragma once

#include "platform/Result.h"

#include <QHash>
#include <QMessageBox>
#include <QString>
#include <QStringList>

#include <optional>

// Everything the programs tell or ask in a box. The title is the name of the program; a splash window steps aside.

struct AppMessage
{
    QMessageBox::Icon icon = QMessageBox::NoIcon;
    QString text; // may hold %s for values that the caller gives
};

// The text of a numbered message; none for a number that shows no box, such as 16 (stopped by the user).
std::optional<AppMessage> GetMessageByCode(int code);
// A program with other texts or another language puts its own in front of the common ones.
void SetProgramMessages(const QHash<int, AppMessage> &messages);

// Lists in the text stand one a line, in a paragraph: of long ones, the first lines are shown and the others counted.
QMessageBox::StandardButton AppMessageBox(QWidget *owner, const QString &text,
                                          QMessageBox::Icon icon = QMessageBox::Information,
                                          QMessageBox::StandardButtons buttons = QMessageBox::Ok,
                                          QMessageBox::StandardButton first = QMessageBox::NoButton,
                                          const QHash<QMessageBox::StandardButton, QString> &captions = {});
// The one place where a failure reaches the user: its own text, else the text of its number, which stands below it, so
// that a user can name it on the telephone. Nothing when the user stopped the work.
void ShowError(QWidget *owner, const Error &error, const QString &file = {}); // the file that it is about
// The same for what may have gone well. True: it has not.
template <class T>
bool ShowFailure(QWidget *owner, const Result<T> &result, const QString &file = {})
{
    if (!result)
        ShowError(owner, result.error(), file);
    return !result;
}

bool AskOkCancel(QWidget *owner, const QString &question); // false: nothing happens
// The same before something that nothing brings back: Enter leaves it, too.
bool AskBeforeLoss(QWidget *owner, const QString &question);
// Yes and No both do something, or could one day. Esc and the close button are neither: each caller says what they do.
enum class Reply { Yes = QMessageBox::Yes, No = QMessageBox::No, Cancel = QMessageBox::Cancel };
Reply AskYesNo(QWidget *owner, const QString &question, Reply first = Reply::Yes);
Reply AskYesNoCancel(QWidget *owner, const QString &question, Reply first = Reply::Yes); // with a button for it
Reply AskToSave(QWidget *owner, const QString &document, const QString &warning = {}); // "%sへの変更を保存しますか？"
// At the start, about unsaved work of a run that was cut off.
enum class RecoveryAnswer { Open, Keep, Remove };
RecoveryAnswer AskToRecover(QWidget *owner, const QString &document);

// Whether a file may be written: it is not there yet, or the user lets it be replaced.
bool ConfirmOverwrite(QWidget *owner, const QString &path);
// False, with a message, when a file cannot have that name.
bool CheckFileNameChars(QWidget *owner, const QString &name);
enum FileCause { AccessDenied = 5, DiskFull = 13 };
// cause: FileCause, or 0 for a file that was written.
void ShowFileOutputError(QWidget *owner, int cause, const QString &path);

// While one exists no box opens: it keeps the texts and gives the prepared answers, then each box's first button.
// For tests, and for work that runs without a user.
class MessageAnswers
{
public:
    explicit MessageAnswers(QList<QMessageBox::StandardButton> answers = {});
    ~MessageAnswers();
    QStringList texts;

private:
    friend QMessageBox::StandardButton AppMessageBox(QWidget *, const QString &, QMessageBox::Icon,
                                                     QMessageBox::StandardButtons, QMessageBox::StandardButton,
                                                     const QHash<QMessageBox::StandardButton, QString> &);
    QList<QMessageBox::StandardButton> m_answers;
    MessageAnswers *m_outer;
};
