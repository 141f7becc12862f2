/*
 * Supplies a text box from its sources: a date format, product sums, a plan form or a linked text
 * file. RefreshText asks for them in this order, and FollowText changes the box when the text
 * differs. ForgetFields drops the first three; it is called before a box is given another source,
 * so that an old field does not win over the new one. Linked text also goes the other way:
 * WriteBackLinkedText saves it and hands it to the other boxes with the same file.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/ProductList.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/Transaction.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/LinkedBoxes.h"
#include "editor/text/LinkedText.h"
#include "editor/text/PartsTables.h"
#include "editor/text/TextStyle.h"
#include "platform/Cp932.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"
#include "platform/Text.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

// Leaves the link alone; callers that end it clear m_linked themselves.
void CDrawEdit::ForgetFields()
{
    m_isDateFrame = false;
    m_productSums = 0;
    m_planForm.clear();
}

void CDrawEdit::MakeDateFrame(const CTimeSetting &format)
{
    ForgetFields();
    m_isDateFrame = true;
    m_dateFormat = format;
    m_linked = false;
    SetTagText({});
    // Takes the date branch because flag and format are set by now. While the box is being edited
    // it does nothing.
    RefreshText();
}

// The sums appear with the next RefreshText, for example through RenewFields. Shrinking lets
// longer numbers fit into the same box.
void CDrawEdit::FollowProducts(quint8 sums)
{
    m_productSums = sums;
    m_fitMode = TextFit::TextShrinks;
}

// An empty form ends the following and leaves the fit mode as it was. Setting the same form again
// does not refresh the text.
void CDrawEdit::FollowPlan(const QString &form)
{
    m_fitMode = form.isEmpty() ? m_fitMode : TextFit::TextShrinks;
    if (std::exchange(m_planForm, form) != form)
        RefreshText();
}

void RenewFields(const CDrawDoc &page)
{
    for (CDrawObj *object : CDrawObjList(page.GetObjects())) {
        if (auto *box = dynamic_cast<CDrawEdit *>(object); box && box->HasFields()) {
            box->RefreshText();
        } else if (auto *table = dynamic_cast<CTotalTable *>(object); table && table->FollowsProducts()) {
            table->RenewRows();
        }
    }
    const CDrawDoc *master = page.GetBoard() ? page.GetBoard()->GetAppliedMasterPage(&page) : nullptr;
    // The comparison with the page itself ends the recursion where a page is its own master.
    if (master && master != &page)
        RenewFields(*master);
}

// Puts the sums in place of the numbers already in the text, from left to right, and keeps the
// words between them. With pieces and the sum with tax chosen, "3 pcs, 1,100 yen" becomes "5 pcs,
// 2,200 yen" for 5 pieces and 2200. The numbers must stand in the order of the list below; a sum
// that finds no number left is skipped.
QString CDrawEdit::GetTextWithSums() const
{
    QString text = GetText();
    const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    if (!board)
        return text;
    // Behind all pages it tells about all of them.
    const bool ofBoard = m_productSums & OfWholeBoard || GetDocument()->IsMasterPage();
    const ProductTotals sum = AddUp(ListProducts(*board, ofBoard ? nullptr : GetDocument()));
    static const QRegularExpression number(u"-?[0-9][0-9,]*"_s);
    qsizetype from = 0;
    for (const auto &[which, value] : {std::pair<ProductSum, qint64>{SumOfPieces, sum.quantity},
                                       {SumWithoutTax, sum.withoutTax},
                                       {SumOfTax, sum.withTax - sum.withoutTax},
                                       {SumWithTax, sum.withTax}}) {
        // A sum that is not chosen gets an empty match, so it uses up no number of the text.
        const QRegularExpressionMatch old = m_productSums & which ? number.match(text, from)
                                                                  : QRegularExpressionMatch();
        if (!old.hasMatch())
            continue;
        const QString now = FormatIntWithCommas(value);
        text.replace(old.capturedStart(), old.capturedLength(), now);
        // Goes on behind the new number, whose length may differ. Otherwise the next sum would
        // replace the one just written.
        from = old.capturedStart() + now.size();
    }
    return text;
}

// Tells whether the text changed. Editing comes first: what is being typed is not overwritten.
bool CDrawEdit::RefreshText()
{
    if (IsEditing())
        return false;
    QString text;
    if (m_isDateFrame) {
        text = m_dateFormat.Format();
    } else if (m_productSums) {
        text = GetTextWithSums();
    } else if (!m_planForm.isEmpty()) {
        const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
        // Without a board the box's own text is taken, which FollowText then reports as no change.
        text = board ? board->PlanInfo().FillIn(m_planForm) : GetText();
    } else if (IsLinked()) {
        const Result<QString> read = LinkedText::Read(GetWorkingFilePath());
        if (!read)
            return false; // the text that the board holds stays
        text = *read;
    } else {
        return false;
    }
    return FollowText(text);
}

// An equal text returns early, which keeps any formatting of single characters; a new one takes
// the box's style throughout.
bool CDrawEdit::FollowText(const QString &text)
{
    if (text == GetText())
        return false;
    // Redraws the old area here and the new one afterwards, since the box may change its size with
    // the text.
    Invalidate();
    ChangeText([&] { m_vectText.ReplaceString(text, CharStyleOf(m_textStyle)); });
    Invalidate();
    return true;
}

Result<> CDrawEdit::LinkTextFile(const QString &path)
{
    // Reads before anything is changed, so a file that cannot be read leaves the box as it was.
    const Result<QString> text = LinkedText::Read(path);
    if (!text)
        return text.error();
    ForgetFields();
    SetTagText(path);
    m_linked = true;
    SetPrintable(true);
    SetText(*text);
    return {};
}

bool CDrawEdit::CheckLinkUpdate()
{
    return IsLinked() && RefreshText();
}

bool CDrawEdit::EmbedFile()
{
    if (IsLinked() && !LinkedText::IsTextFile(GetWorkingFilePath()))
        return false;
    // Fetches the latest text while the link still stands. If that fails the link ends all the
    // same, with the text the box had.
    CheckLinkUpdate();
    m_linked = false; // the text is there already
    return true;
}

// When the file cannot take the text the board keeps it: as a text of its own it is still there after reopening.
bool CDrawEdit::WriteBackLinkedText(const QStringList &shown, EditHost *view)
{
    const QString path = GetWorkingFilePath();
    CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    // Does the writing for a box that belongs to no board.
    FilesBeside ofNone;
    const Result<FormerFile> written = (board ? board->Files() : ofNone).Write(path, [&] {
        return LinkedText::Write(path, GetText(), shown);
    });
    if (!written) {
        m_linked = false;
        if (view)
            view->ShowMessage(written.error().text);
        return false;
    }
    // FollowText does not write to the file, so passing the text on cannot start another round of
    // writing.
    for (CDrawEdit *other : board ? LinkedBoxes(*board) : QList<CDrawEdit *>()) {
        if (other != this && other->GetWorkingFilePath() == path)
            other->FollowText(GetText());
    }
    return true;
}

bool CDrawEdit::IsAcceptedFile(const QString &path) const
{
    return IsTextFileExt(path);
}

// True means that the drop was dealt with, which includes a file that could not be read and was
// reported.
bool CDrawEdit::AcceptDrop(const CDropInfo &drop, EditHost *view)
{
    const QString quickText = drop.GetValue(u"クイックテキスト"_s);
    const QString file = drop.GetFile();
    // A null text means that the drop brought none; an empty one counts and empties the box.
    if (quickText.isNull() && !IsAcceptedFile(file))
        return false;
    // Typing has to end first, because its session works on the text that is about to be replaced.
    SetEditMode(false);
    Transaction change(view);
    Invalidate(view);
    if (!quickText.isNull()) {
        ForgetFields();
        m_linked = false;
        SetTagText({});
        SetText(quickText);
    } else {
        const Result<QString> text = LinkedText::Read(ResolvePath(file));
        if (!text) {
            // The text is still the old one, so there is nothing to undo.
            change.forget();
            if (view && !text.error().text.isEmpty())
                view->ShowMessage(text.error().text);
            return true;
        }
        ForgetFields();
        m_linked = drop.IsLinked();
        // The name is kept without a link too; CopyFileToFolder forms its target name from it.
        SetTagText(file);
        SetText(*text);
    }
    SetDocModified();
    Invalidate(view);
    if (view)
        view->Select(this);
    change.commit();
    return true;
}

Result<> CDrawEdit::CopyFileToFolder(const QString &folder)
{
    if (!HasLinkedText() || folder.isEmpty())
        return ErrorCode::BadArgument;
    const QString target = QDir(folder).filePath(AsFileName(GetFileName(GetTagText())));
    // A file of that name is left untouched and reported as an error.
    if (QFileInfo::exists(target))
        return ErrorCode::CannotWrite;
    // A linked text file is copied as it is, with its own encoding. Otherwise the text in the box
    // is written out.
    if (IsLinked() && LinkedText::IsTextFile(GetWorkingFilePath()))
        return CopyFileOrFail(GetWorkingFilePath(), target, true);
    bool lost = false;
    const QString text = GetText().replace(u'\n', u"\r\n"_s);
    QByteArray bytes = Cp932::encode(text, &lost);
    // One character that code page 932 lacks, such as a Hangul letter, turns the whole file into
    // UTF-8 with a byte order mark.
    if (lost)
        bytes = "\xEF\xBB\xBF" + text.toUtf8();
    return WriteFile(target, bytes);
}
