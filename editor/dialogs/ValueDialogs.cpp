/*
 * Small dialogs that ask for an angle, a slant, a scale or the options for optimising a picture.
 * The number dialogs share layOut for their form, and the angles come from makeAngle. Slants are
 * tangents outside the dialog and degrees inside it, so the constructor and the getters of
 * CSlantDlg must convert in exactly opposite ways.
 */
#include "editor/dialogs/ValueDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>

#include <numbers>

using namespace Qt::StringLiterals;

namespace {

constexpr double degree = std::numbers::pi / 180;

CNumEdit *makeAngle(double value, double limit)
{
    auto *edit = new CNumEdit({-limit, limit, 1}, u"度"_s);
    edit->SetStep(1);
    edit->SetValueClamped(value);
    edit->setMinimumWidth(110);
    return edit;
}

void layOut(QDialog *dialog, std::initializer_list<std::pair<QString, CNumEdit *>> fields)
{
    QFormLayout *form = MakeForm(dialog);
    for (const auto &[caption, field] : fields)
        form->addRow(caption, field);
    dialog->layout()->setSizeConstraint(QLayout::SetFixedSize);
    // The first number is selected so that typing replaces it; the list must therefore hold at
    // least one field.
    fields.begin()->second->selectAll();
}

} // namespace

CRotateDlg::CRotateDlg(double angle, QWidget *parent) : CDialog2(parent), m_angle(makeAngle(angle, 360))
{
    setWindowTitle(u"回転"_s);
    layOut(this, {{u"角度:"_s, m_angle}});
}

// A positive X leans the top to the right, a positive Y lets the right side sink.
CSlantDlg::CSlantDlg(double slantX, double slantY, QWidget *parent)
    : CDialog2(parent), m_x(makeAngle(-std::atan(slantX) / degree, 89)), m_y(makeAngle(std::atan(slantY) / degree, 89))
{
    setWindowTitle(u"斜変形"_s);
    layOut(this, {{u"X方向:"_s, m_x}, {u"Y方向:"_s, m_y}});
}

// Undoes the constructor's conversion, sign included: a slant of 1 is shown as -45 degrees, and
// -tan(-45°) is 1 again. The limit of 89 degrees keeps clear of 90, where the tangent has no
// value.
double CSlantDlg::GetSlantX() const
{
    return -std::tan(m_x->GetValue() * degree);
}

double CSlantDlg::GetSlantY() const
{
    return std::tan(m_y->GetValue() * degree);
}

CImageResDlg::CImageResDlg(int denominator, QWidget *parent)
    : CDialog2(parent), m_denominator(new CNumEdit({1, 10000, 0, u"1から10000までの整数を入力してください!"_s}))
{
    setWindowTitle(u"縮尺変更"_s);
    m_denominator->SetValueClamped(denominator);
    layOut(this, {{u"1/"_s, m_denominator}});
}

CImageOptimizeDlg::CImageOptimizeDlg(QWidget *parent)
    : CDialog2(parent), m_filters(new QCheckBox(u"画像処理フィルタを実行する"_s)),
      m_trimmed(new QCheckBox(u"トリミング部分を削除する"_s))
{
    setWindowTitle(u"画像最適化"_s);
    auto *options = new QGroupBox(u"オプション"_s);
    auto *rows = new QVBoxLayout(options);
    for (QCheckBox *box : {m_filters, m_trimmed}) {
        // Both steps are checked whenever the dialog is built, whatever was chosen the last time.
        box->setChecked(true);
        rows->addWidget(box);
    }
    MakeColumn(this, {new QLabel(u"現在のレイアウトサイズに最適な品質に調整します"_s), options, MakeOkCancel(this)})
        ->setSizeConstraint(QLayout::SetFixedSize);
}
