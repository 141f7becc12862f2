/*
 * Offers the date styles as the present moment written in each, and uses the choice to insert a
 * date frame or to change the selected one. BindDateCommands ties both actions to their commands.
 */
#include "editor/dialogs/page/TimeSettingDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/Transaction.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/CommandBinder.h"

using namespace Qt::StringLiterals;

CTimeSettingDlg::CTimeSettingDlg(int style, QWidget *parent) : QDialog(parent), m_styles(new QListWidget)
{
    setWindowTitle(u"日付枠"_s);
    const QDateTime now = QDateTime::currentDateTime();
    // Row i shows style i, which lets GetStyle return the row as the style. All rows write the
    // same moment, so they differ in style only.
    for (int i = 0; i < CTimeSetting::StyleCount; ++i)
        m_styles->addItem(CTimeSetting(i).Format(now));
    m_styles->setCurrentRow(style);
    m_styles->setMinimumSize(280, m_styles->sizeHintForRow(0) * CTimeSetting::StyleCount + Space::rows);
    connect(m_styles, &QListWidget::itemDoubleClicked, this, &QDialog::accept);

    auto *label = MakeLabel(u"スタイルを選択してください(&S):"_s, m_styles);
    InColumn(this, {label, m_styles, Space::rows, MakeOkCancel(this)});
    m_styles->setFocus();
}

namespace {

// Gives null unless the selection is a text box that is a date frame.
CDrawEdit *SelectedDateFrame(const CDrawView &view)
{
    auto *box = SelectedAs<CDrawEdit>(view);
    return box && box->IsDateFrame() ? box : nullptr;
}

void InsertDateFrame(CDrawView &view)
{
    CTimeSettingDlg dialog(0, &view);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QPoint at = view.FreeMiddle();
    // The box starts without a size, because its size depends on the date text that MakeDateFrame
    // puts in.
    auto box = std::make_unique<CDrawEdit>(Rect(at, QSize(0, 0)), view.GetDocument());
    box->ApplyDefaultTextStyle(TextDefaultsOf::Date, view.GetBoard().DefaultAttributes());
    box->MakeDateFrame(CTimeSetting(dialog.GetStyle()));
    const Rect place = box->GetPositionRef();
    // Only now is the size known, so the box is moved to have its middle at the free place: with
    // at = (500, 300) and a middle at (540, 310), it moves by (-40, -10).
    box->SetPosition(place.translated(at - place.center()));
    view.PutIntoPage(std::move(box), at);
}

void ChangeDateFormat(CDrawView &view)
{
    CDrawEdit *box = SelectedDateFrame(view);
    CTimeSettingDlg dialog(box->GetDateFormat().GetStyle(), &view);
    // Choosing the style that the frame already has changes nothing on the page.
    if (dialog.exec() != QDialog::Accepted || dialog.GetStyle() == box->GetDateFormat().GetStyle())
        return;
    ChangeObject(view, *box, [&] {
        box->InitRectFromFont(); // a shorter date has a smaller box
        box->MakeDateFrame(CTimeSetting(dialog.GetStyle()));
    });
}

} // namespace

void BindDateCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::InsertDate, InsertDateFrame);
    // ChangeDateFormat needs a selected date frame, so SelectedDateFrame is bound along with it.
    binder.Bind(Cmd::DateFormat, ChangeDateFormat, SelectedDateFrame);
}
