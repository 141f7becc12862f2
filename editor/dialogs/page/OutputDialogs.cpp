/*
 * Helps with writing out a board: the request for a file name, the choice of pages, the choice of
 * an estimate template and a view of finished text. Each piece stands alone, and the caller puts
 * them in order.
 */
#include "editor/dialogs/page/OutputDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/document/MultiDoc.h"

#include <QPlainTextEdit>
#include <QRadioButton>

using namespace Qt::StringLiterals;

FileDialogRequest MakeOutputRequest(const CMultiDoc &board, const QString &folder, const QString &extension)
{
    FileDialogRequest request;
    request.save = true;
    request.folder = folder.isEmpty() ? QFileInfo(board.GetPathName()).path() : folder;
    // Only the last suffix of the title is cut, so "plan.v2.abc" with ".pdf" gives "plan.v2.pdf".
    // The extension has to bring its own dot.
    request.name = QFileInfo(board.GetTitle()).completeBaseName() + extension;
    return request;
}

CSelectDlg::CSelectDlg(QWidget *parent, const QString &caption, const QStringList &texts)
    : QDialog(parent), m_choices(new QButtonGroup(this))
{
    setWindowTitle(caption.isEmpty() ? u"出力ページの選択"_s : caption);
    auto *column = new QVBoxLayout;
    column->setSpacing(Space::rows);
    column->addStrut(300); // room for the title
    const QStringList standard{u"選択ページ"_s, u"全ページ"_s};
    for (const QString &text : texts.isEmpty() ? standard : texts) {
        auto *button = new QRadioButton(text);
        // The count before adding serves as id, giving 0, 1, 2 in the order of the texts, to match
        // Choice.
        m_choices->addButton(button, int(m_choices->buttons().size()));
        column->addWidget(button);
    }
    MakeColumn(this, {column, MakeOkCancel(this)})->setSizeConstraint(QLayout::SetFixedSize);
    SetChoice(AllPages);
}

void CSelectDlg::SetChoice(int choice)
{
    // A choice that has no button, such as ThirdChoice with the two standard texts, leaves the
    // present one checked.
    if (QAbstractButton *button = m_choices->button(choice))
        button->setChecked(true);
}

CEstimateDlg::CEstimateDlg(const QFileInfoList &templates, QWidget *parent)
    : QDialog(parent), m_templates(new QComboBox)
{
    setWindowTitle(u"見積書出力"_s);
    for (const QFileInfo &file : templates)
        m_templates->addItem(file.fileName(), file.filePath());
    m_templates->setMinimumWidth(240);
    MakeForm(this)->addRow(u"テンプレート:"_s, m_templates);
}

int CEstimateDlg::exec()
{
    if (m_templates->count() > 0)
        return QDialog::exec();
    // This dialog was never shown, so the message belongs to its parent.
    AppMessageBox(parentWidget(), u"見積書テンプレートが存在しません！"_s, QMessageBox::Warning);
    return Rejected;
}

CTextPrevDlg::CTextPrevDlg(const QString &text, const QString &title, QWidget *parent) : QDialog(parent)
{
    setWindowTitle(title.isEmpty() ? u"テキストプレビュー"_s : title);
    auto *view = new QPlainTextEdit(text);
    view->setReadOnly(true);
    // Long lines scroll sideways instead of breaking, which keeps the lines as they are in the
    // text.
    view->setLineWrapMode(QPlainTextEdit::NoWrap);
    MakeColumn(this, {view, MakeOk(this)});
    ResizeWithinScreen(*this, {720, 480});
}
