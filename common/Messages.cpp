/*
 * Finds the texts that the user is told or asked, shortens them and puts them in boxes. Errors,
 * questions and file checks all end in AppMessageBox, which opens a box or, while a MessageAnswers
 * exists, notes the text and answers by itself. Numbers are looked up in the program's own table
 * before the common one. That table and the pointer to the current MessageAnswers are globals
 * without a lock, and boxes are widgets, so everything here belongs on the GUI thread.
 */
#include "common/Messages.h"

#include "common/ProgramTitle.h"
#include "platform/Language.h"
#include "platform/Paths.h"

#include <QApplication>
#include <QFileInfo>
#include <QFontMetrics>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

// clang-format off
const QHash<int, AppMessage> &commonMessages()
{
    struct Row { int code; QMessageBox::Icon icon; const char16_t *text; };
    // Keep the codes unique: the rows are inserted in order, and a later one would replace an
    // earlier one with the same code.
    static const Row rows[] = {
        {1, QMessageBox::Critical, u"予期しないエラーが発生しました。"},
        {2, QMessageBox::Critical, u"指定されたデータに誤りがあるため、処理を実行できません。"},
        {3, QMessageBox::Critical, u"メモリが不足しています。"},
        {7, QMessageBox::Warning, u"処理の対象が見つかりません。"},
        {8, QMessageBox::Critical, u"画像のサイズが正しくないため、処理できません。"},
        {9, QMessageBox::Warning, u"ファイルが見つかりません。"},
        {12, QMessageBox::Critical, u"ファイルを開けませんでした。\n移動または削除されていないか、確かめてください。"},
        {13, QMessageBox::Critical, u"画像を読み込むことができませんでした。"},
        {14, QMessageBox::Critical, u"ファイルに書き込むことができませんでした。\n書き込み禁止になっているか、使用中の可能性があります。"},
        {15, QMessageBox::Critical, u"この機能は利用できません。"},
        {17, QMessageBox::Critical, u"ファイルの形式が正しくありません。"},
        {18, QMessageBox::Critical, u"データが壊れています。"},
        {20, QMessageBox::Critical, u"描画データを作成できませんでした。"},
        {24, QMessageBox::Warning, u"以下の文字を使用することはできません。\n\\/:,;*?\"<>|"},
        {25, QMessageBox::Warning, u"文字を入力してください。"},
        {26, QMessageBox::Warning, u"値を入力してください。"},
        {30, QMessageBox::Warning, u"%s から %s までの値を入力してください。"},
        {300, QMessageBox::Critical, u"必要なプラグインが見つかりません。"},
        {401, QMessageBox::Warning, u"コピー元のファイルが存在しないため、コピーできませんでした。"},
        {402, QMessageBox::Warning, u"対応していないファイル形式です。"},
        {1000, QMessageBox::Critical, u"メモリを確保できませんでした。"},
        {1005, QMessageBox::Critical, u"ディスクの空き容量が不足しているため、キャビネットを開くことができません。"},
        {2100, QMessageBox::Critical, u"指定されたページが見つかりません。"},
        {9000, QMessageBox::Critical, u"アプリケーションを起動できませんでした。"},
        {20000, QMessageBox::Critical, u"キャビネットの処理中にエラーが発生しました。"},
        {20001, QMessageBox::Warning, u"ファイルが選択されていません。"},
        {20002, QMessageBox::Warning, u"対象となるファイルがありません。"},
        {20003, QMessageBox::Critical, u"キャビネットが見つからないか、利用できません。"},
        {20004, QMessageBox::Warning, u"複数のファイルが選択されています。\nファイルを1つだけ選択してください。"},
        {20006, QMessageBox::Critical, u"クリップボードを開くことができませんでした。"},
        {20007, QMessageBox::Critical, u"クリップボードを空にすることができませんでした。"},
        {20008, QMessageBox::Critical, u"クリップボードにコピーすることができませんでした。"},
        {20009, QMessageBox::Critical, u"クリップボードを閉じることができませんでした。"},
        {20010, QMessageBox::Critical, u"キャビネットに必要な情報が見つかりません。"},
        {20013, QMessageBox::Warning, u"対象となるアルバムがありません。"},
        {20014, QMessageBox::Critical, u"CSVファイルの内容が正しくないため、インポートできません。"},
        {20015, QMessageBox::Critical, u"これ以上キャビネットを開くことができません。\n開いているキャビネットを閉じてから、もう一度実行してください。"},
        {20016, QMessageBox::Warning, u"ディスクの空き容量が不足しています。\n不要なファイルを削除してから、もう一度実行してください。"},
        {20017, QMessageBox::Warning, u"キャビネットは、ほかのプログラムまたはユーザーが使用しています。\nほかで閉じてから、もう一度開いてください。"},
    };
    // Built at the first call and kept until the program ends, so references to it stay valid.
    static const QHash<int, AppMessage> table = [] {
        QHash<int, AppMessage> made;
        for (const auto &[code, icon, text] : rows)
            made.insert(code, {icon, QString::fromUtf16(text)});
        return made;
    }();
    return table;
}
// clang-format on

QHash<int, AppMessage> programMessages;
// The innermost MessageAnswers, or null when boxes really open. It is not owned here: the object
// enters and removes itself.
MessageAnswers *answers = nullptr;

// A modal dialog goes before the active window, so that a box without an owner belongs to the
// dialog that blocks the others. The result is null when the program has no active window.
QWidget *ownerOrActive(QWidget *owner)
{
    if (owner)
        return owner;
    QWidget *top = QApplication::activeModalWidget();
    return top ? top : QApplication::activeWindow();
}

} // namespace

// An entry with an empty text counts as known here. By such an entry a program can silence a
// common message, which ShowError must tell apart from a number that nobody knows.
static std::optional<AppMessage> KnownMessage(int code)
{
    // The list needs one pointer type, hence as_const for the table that can be changed.
    for (const QHash<int, AppMessage> *table : {&std::as_const(programMessages), &commonMessages()})
        if (const auto found = table->constFind(code); found != table->cend())
            return *found;
    return {};
}

// Gives nothing both for an unknown number and for one whose text is empty.
std::optional<AppMessage> GetMessageByCode(int code)
{
    const std::optional<AppMessage> known = KnownMessage(code);
    return known && known->text.isEmpty() ? std::nullopt : known;
}

// Replaces the whole table of the program; entries of an earlier call are not kept.
void SetProgramMessages(const QHash<int, AppMessage> &messages)
{
    programMessages = messages;
}

// A list of many files, or of long names, would push the buttons off the screen.
static QString WithShortLists(const QString &text)
{
    constexpr int most = 15, wide = 330; // rows of a message on a small screen, and their pixels
    const QFontMetrics letters(QApplication::font());
    // Each paragraph is cut by itself, so a question that follows a long list after an empty line
    // is still shown.
    QStringList paragraphs = text.split(u"\n\n"_s);
    for (QString &paragraph : paragraphs) {
        const QStringList lines = paragraph.split(u'\n');
        qsizetype shown = 0;
        // A line counts as one row plus one for each full 330 pixels: 700 pixels make 1 + 2 = 3
        // rows. Of 100 short names 15 are shown, as the sixteenth brings the rows to 16. The first
        // line stays however long it is, so a paragraph never shrinks to a bare count.
        for (int rows = 0; shown < lines.size(); ++shown)
            if (rows += 1 + letters.horizontalAdvance(lines[shown]) / wide; rows > most && shown > 0)
                break;
        // A single line left over is not replaced, since the line with the count would take its
        // place: 16 short names are all shown.
        if (const qsizetype more = lines.size() - shown; more > 1)
            paragraph = lines.first(shown).join(u'\n') + InLanguage(u"\nほか%1件", u"\nand %1 more").arg(more);
    }
    return paragraphs.join(u"\n\n"_s);
}

QMessageBox::StandardButton AppMessageBox(QWidget *owner, const QString &whole, QMessageBox::Icon icon,
                                          QMessageBox::StandardButtons buttons, QMessageBox::StandardButton first,
                                          const QHash<QMessageBox::StandardButton, QString> &captions)
{
    const QString text = WithShortLists(whole);
    if (answers) {
        // The shortened text is kept, just as a box would show it.
        answers->texts << text;
        // Prepared answers are used up in order and are not compared with the buttons. After them
        // comes the default button, so AskBeforeLoss gets Cancel, and then the first of Ok, Yes
        // and Save that the box has.
        if (!answers->m_answers.isEmpty())
            return answers->m_answers.takeFirst();
        if (first != QMessageBox::NoButton)
            return first;
        for (auto button : {QMessageBox::Ok, QMessageBox::Yes, QMessageBox::Save})
            if (buttons.testFlag(button))
                return button;
        return QMessageBox::Cancel;
    }
    // A splash window is not shown again after the box.
    for (QWidget *window : QApplication::topLevelWidgets())
        if (window->isVisible() && window->windowType() == Qt::SplashScreen)
            window->hide();
    QMessageBox box(icon, ProgramName(), text, buttons, ownerOrActive(owner));
    box.setTextFormat(Qt::PlainText); // a file's name may look like markup
    if (first != QMessageBox::NoButton)
        box.setDefaultButton(first);
    // Each key must be one of the buttons, because button() returns null for one that the box does
    // not hold.
    for (const auto &[button, caption] : captions.asKeyValueRange())
        box.button(button)->setText(caption);
    if (buttons.testFlag(QMessageBox::No) && !buttons.testFlag(QMessageBox::Cancel)) {
        // With Yes and No alone, QMessageBox would take No for Esc. The hidden button makes exec()
        // return Cancel, which is how AskYesNo can give Reply::Cancel.
        box.addButton(QMessageBox::Cancel)->hide(); // Esc has not said No
        box.setEscapeButton(QMessageBox::Cancel);
    }
    return QMessageBox::StandardButton(box.exec());
}

void ShowError(QWidget *owner, const Error &error, const QString &file)
{
    if (error.is(ErrorCode::Cancelled))
        return;
    // Only the last part of the path is shown, on a line of its own above the message.
    const QString name = file.isEmpty() ? QString()
                                        : InLanguage(u"「%1」\n", u"\"%1\"\n").arg(QFileInfo(file).fileName());
    if (!error.text.isEmpty()) {
        AppMessageBox(owner, name + error.text, QMessageBox::Warning);
        return;
    }
    // An unknown number is replaced by that of ErrorCode::Other, and this is also the number that
    // the user then reads.
    const int code = KnownMessage(error.code) ? error.code : int(ErrorCode::Other);
    // The message is a copy, so filling in %d leaves the tables as they are.
    if (auto message = GetMessageByCode(code)) // a known code without a text is nothing to tell
        AppMessageBox(owner,
                      name + message->text.replace(u"%d"_s, QString::number(code)) +
                          InLanguage(u"\n\n(コード : %1)", u"\n\n(Code: %1)").arg(code),
                      message->icon);
}

bool AskOkCancel(QWidget *owner, const QString &question)
{
    return AppMessageBox(owner, question, QMessageBox::Question, QMessageBox::Ok | QMessageBox::Cancel) ==
           QMessageBox::Ok;
}

// The casts work in both directions because Reply has the values of the matching buttons.
static Reply ask(QWidget *owner, const QString &question, QMessageBox::StandardButtons buttons, Reply first)
{
    return Reply(AppMessageBox(owner, question, QMessageBox::Question, buttons, QMessageBox::StandardButton(first)));
}

bool AskBeforeLoss(QWidget *owner, const QString &question)
{
    return AppMessageBox(owner, question, QMessageBox::Question, QMessageBox::Ok | QMessageBox::Cancel,
                         QMessageBox::Cancel) == QMessageBox::Ok;
}

Reply AskYesNo(QWidget *owner, const QString &question, Reply first)
{
    return ask(owner, question, QMessageBox::Yes | QMessageBox::No, first);
}

Reply AskYesNoCancel(QWidget *owner, const QString &question, Reply first)
{
    return ask(owner, question, QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, first);
}

Reply AskToSave(QWidget *owner, const QString &document, const QString &warning)
{
    const QString question = InLanguage(u"%1への変更を保存しますか？", u"Save changes to %1?").arg(document);
    // The empty line makes the warning a paragraph of its own, which is shortened apart from the
    // question.
    return AskYesNoCancel(owner, warning.isEmpty() ? question : question + u"\n\n"_s + warning);
}

// Up to two questions: OK to the first opens the document. Otherwise only a plain Yes to the
// second removes the backup, while No, Enter and Esc keep it.
RecoveryAnswer AskToRecover(QWidget *owner, const QString &document)
{
    if (AskOkCancel(owner, u"前回システムが異常終了しています。\n%1 を開きますか？"_s.arg(document)))
        return RecoveryAnswer::Open;
    // Two careless keys keep it: it is offered again at the next start.
    return AskYesNo(owner, u"%1 のバックアップを削除しますか？"_s.arg(document), Reply::No) == Reply::Yes
               ? RecoveryAnswer::Remove
               : RecoveryAnswer::Keep;
}

bool ConfirmOverwrite(QWidget *owner, const QString &path)
{
    // Without a file there is nothing to ask, and a folder passes as well. The empty path is
    // refused without a message.
    if (!QFileInfo::exists(path) || QFileInfo(path).isDir())
        return !path.isEmpty();
    if (!IsWriteProtected(path))
        return AskBeforeLoss(
            owner, InLanguage(u"%1は既に存在します。\n上書きしますか？", u"%1 already exists.\nReplace it?").arg(path));
    AppMessageBox(owner,
                  InLanguage(u"%1は書き込み禁止のため、上書きできません。\n別の名前を付けてください。",
                             u"%1 is write-protected and cannot be replaced.\nChoose another name.")
                      .arg(path),
                  QMessageBox::Warning);
    return false;
}

bool CheckFileNameChars(QWidget *owner, const QString &name)
{
    // A name is too long when FittingFileName gives back a different one. Only the part after the
    // last slash is compared, while the check of the characters below gets the whole name.
    if (const QString file = QFileInfo(name).fileName(); FittingFileName(file) != file) {
        AppMessageBox(owner,
                      InLanguage(u"ファイル名が長すぎます。短い名前を付けてください。",
                                 u"The file name is too long. Choose a shorter one."),
                      QMessageBox::Warning);
        return false;
    }
    if (IsFileNameAllowed(name))
        return true;
    AppMessageBox(owner,
                  InLanguage(u"ファイル名には、次の文字は使えません。", u"File names cannot hold these characters.") +
                      u"\n \\ / : , ; * ? \" < > |"_s,
                  QMessageBox::Warning);
    return false;
}

void ShowFileOutputError(QWidget *owner, int cause, const QString &path)
{
    if (cause == 0)
        return;
    // Any cause other than these two gets the general text. The path is filled in once, below, for
    // all three.
    const QString text = cause == AccessDenied ? InLanguage(u"ディスクは書き込み保護されています！ [%1]",
                                                            u"The disk is write-protected. [%1]")
                         : cause == DiskFull
                             ? InLanguage(u"ディスク容量が不足しています！ [%1]", u"The disk is full. [%1]")
                             : InLanguage(u"ファイルの出力に失敗しました！ [%1]",
                                          u"The file could not be written. [%1]");
    AppMessageBox(owner, text.arg(path), QMessageBox::Warning);
}

// Puts itself in front of the one that was there and remembers it, so these objects can be nested.
MessageAnswers::MessageAnswers(QList<QMessageBox::StandardButton> prepared)
    : m_answers(std::move(prepared)), m_outer(std::exchange(answers, this))
{}

// Gives the place back to the outer one. Nested objects must therefore go in reverse order, as
// local variables do.
MessageAnswers::~MessageAnswers()
{
    answers = m_outer;
}
