/*
 * Builds the windows that ask for values while a plan is drawn: a length window whose texts and
 * fields follow its mode, the questions for parallel lines and a plain choice list. The length
 * window shows real millimetres and hands out millimetres on paper by dividing by its scale. It
 * reports in two ways: lengthEntered fixes one side and leaves it open, while accepting it closes
 * it after CheckLength has agreed. Digits typed over the drawing come in through TakeKey.
 */
#include "editor/plan/PlanDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QScreen>
#include <QStyle>

using namespace Qt::StringLiterals;

namespace {

constexpr double longest = 1'000'000; // mm

struct ModeText
{
    CMeasurePolyDlg::Mode mode;
    const char16_t *title, *label, *message, *ok;
};
using Mode = CMeasurePolyDlg::Mode;
// SetMode expects a row for each mode. An empty message or button text hides that widget.
constexpr ModeText modeTexts[] = {
    {Mode::SideLength, u"長さ指示", u"長さ:", u"", u"完了"},
    {Mode::ParallelLine, u"平行線入力", u"距離：", u"", u"OK"},
    {Mode::BaseLine, u"長さ指示", u"", u"基準線となる２点を入力してください", u""},
    {Mode::LineSide, u"長さ指示", u"", u"寸法線の描画方向を指定してください", u""},
    {Mode::MeasuredPoints, u"長さ指示", u"", u"寸法ポイントを指定してください", u"完了"},
    {Mode::WallThickness, u"長さ指示", u"壁の厚さ:", u"", u"OK"},
};

CNumEdit *makeNumber(const NumberRule &rule, const QString &unit = {})
{
    auto *edit = new CNumEdit(rule, unit);
    edit->SetStep(1);
    edit->setMinimumWidth(110);
    return edit;
}

// A null label lets the field take the whole row. The field of the last row gets the focus, so the
// order of the rows matters.
void layOut(QDialog *dialog, std::initializer_list<std::pair<QWidget *, QWidget *>> rows)
{
    QFormLayout *form = MakeForm(dialog);
    for (const auto &[label, field] : rows) {
        if (label)
            form->addRow(label, field);
        else
            form->addRow(field);
    }
    // The window cannot be resized by hand and follows its contents, which SetMode shows and
    // hides.
    dialog->layout()->setSizeConstraint(QLayout::SetFixedSize);
    (*std::prev(rows.end())).second->setFocus();
}

} // namespace

// A scale of 0 becomes 100, because GetLength divides by it. SetMode has to come after layOut:
// until then the labels and the field have no parent, and showing one would open it as a window of
// its own.
CMeasurePolyDlg::CMeasurePolyDlg(Mode mode, double scale, QWidget *parent)
    : CDialog2(parent), m_scale(scale == 0 ? 100 : scale), m_label(new QLabel), m_message(new QLabel),
      m_length(makeNumber({.maximum = longest, .mayBeEmpty = true}, u"mm"_s))
{
    m_length->SetButtons(false);
    m_length->Clear();
    m_label->setBuddy(m_length);
    m_length->setMinimumWidth(160);
    layOut(this, {{nullptr, m_message}, {m_label, m_length}});
    SetMode(mode);
}

CMeasurePolyDlg *CMeasurePolyDlg::OpenBeside(QWidget &view, Mode mode, double scale)
{
    auto *dialog = new CMeasurePolyDlg(mode, scale, &view);
    dialog->setWindowFlag(Qt::Tool);
    dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    // The size must be settled before the position is worked out from width and height.
    dialog->adjustSize();
    // Over the bars: what is drawn may lie anywhere on the page.
    const QPoint corner = view.mapToGlobal(view.rect().topRight());
    const int frame = dialog->style()->pixelMetric(QStyle::PM_TitleBarHeight);
    // height() leaves out the title bar, so that is added. The larger value wins, which keeps the
    // window from rising above the usable screen.
    const int top = std::max(corner.y() - dialog->height() - frame - Space::around,
                             view.screen()->availableGeometry().top());
    dialog->move(corner.x() - dialog->width() - Space::around, top);
    dialog->show();
    return dialog;
}

void CMeasurePolyDlg::SetMode(Mode mode)
{
    // Set first, since AsksLength below reads it.
    m_mode = mode;
    const ModeText &text = *std::find_if(std::begin(modeTexts), std::end(modeTexts),
                                         [mode](const ModeText &row) { return row.mode == mode; });
    setWindowTitle(QString::fromUtf16(text.title));
    m_label->setText(QString::fromUtf16(text.label));
    m_message->setText(QString::fromUtf16(text.message));
    m_message->setVisible(!m_message->text().isEmpty());
    m_label->setVisible(AsksLength());
    m_length->setVisible(AsksLength());
    QPushButton *ok = findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok);
    ok->setText(QString::fromUtf16(text.ok));
    ok->setVisible(!ok->text().isEmpty());
}

// The way back from GetLength: at 1:100, 36.4 mm on paper is shown as 3640. The number is selected
// so that typing replaces it.
void CMeasurePolyDlg::SetLength(double paper)
{
    m_length->SetValueClamped(std::round(paper * m_scale));
    SelectLength();
}

// The limits apply to real millimetres. An empty field counts as 0, which means "not typed" and
// passes, except for a wall thickness, which must be above 0. Otherwise 100 is refused and 101
// passes. Modes that ask for no length pass at once.
bool CMeasurePolyDlg::CheckLength()
{
    if (!AsksLength())
        return true;
    const double length = m_length->IsEmpty() ? 0 : m_length->GetValue();
    QString fault;
    if (m_mode == Mode::WallThickness && length <= 0)
        fault = u"0mm以下の値は入力できません！"_s;
    else if (m_mode != Mode::WallThickness && length > 0 && length <= 100)
        fault = u"100mm以下の値は入力できません！"_s;
    if (fault.isEmpty())
        return true;
    AppMessageBox(this, fault, QMessageBox::Warning);
    SelectLength();
    return false;
}

// Return behind a length is for that side; without one it is the button's.
void CMeasurePolyDlg::keyPressEvent(QKeyEvent *event)
{
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // The key is not passed on here, or the dialog would press its default button and end the
    // whole drawing.
    if (enter && m_mode == Mode::SideLength && GetLength() > 0)
        emit lengthEntered();
    else
        CDialog2::keyPressEvent(event);
}

// Tells whether the key was used. Backspace is taken only while the field holds something; on an
// empty field it is left to the caller, where CPlanTool takes back a point.
bool CMeasurePolyDlg::TakeKey(const QKeyEvent &event)
{
    const bool digit = event.text().size() == 1 && event.text()[0].isDigit();
    if (!AsksLength() || !(digit || (event.key() == Qt::Key_Backspace && !m_length->IsEmpty())))
        return false;
    QKeyEvent copy(event.type(), event.key(), event.modifiers(), event.text());
    QCoreApplication::sendEvent(m_length, &copy);
    return true;
}

void CMeasurePolyDlg::accept()
{
    // On a refused length the window stays open, and CheckLength has already told why.
    if (CheckLength())
        CDialog2::accept();
}

CCreateParallelObjDlg::CCreateParallelObjDlg(const QStringList &sides, QWidget *parent)
    : CDialog2(parent), m_interval(makeNumber({0, 10000, 1}, u"mm"_s)), m_count(makeNumber({0, 1000})),
      m_side(new QComboBox)
{
    setWindowTitle(u"平行線作成"_s);
    // An interval of 0 makes no copies, as copyLine skips shifts of nothing.
    m_interval->SetValue(0);
    m_count->SetValue(1);
    m_side->addItems(sides);
    layOut(this,
           {{new QLabel(u"間隔:"_s), m_interval}, {new QLabel(u"本数:"_s), m_count}, {new QLabel(u"方向:"_s), m_side}});
    // layOut has put the focus on the last row, so it is moved to the interval.
    m_interval->setFocus();
    m_interval->selectAll();
}

CSelectListDlg::CSelectListDlg(const QStringList &choices, int selected, QWidget *parent)
    : QDialog(parent), m_choices(new QComboBox)
{
    setWindowTitle(u"選択"_s);
    m_choices->addItems(choices);
    m_choices->setCurrentIndex(selected);
    m_choices->setMinimumWidth(220);
    layOut(this, {{nullptr, m_choices}});
}
