/*
 * Two dialogs for the captions of product frames: one chooses by check boxes which are shown, the
 * other sets the gaps between them. Both build their fields from the caption tables and keep the
 * values they were opened with; the getters start from these, so whatever has no field comes back
 * unchanged.
 */
#include "editor/dialogs/text/FrameTextDialogs.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/NumberFields.h"
#include "editor/frames/Captions.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>

using namespace Qt::StringLiterals;

CMPOptionDlg::CMPOptionDlg(const QString &caption, quint32 shown, QWidget *parent) : CDialog2(parent), m_before(shown)
{
    setWindowTitle(caption);
    auto *group = new QGroupBox(u"表示する情報"_s);
    auto *grid = new QGridLayout(group);
    grid->setHorizontalSpacing(2 * Space::around);
    for (const CaptionKind &kind : CaptionKinds()) {
        if (!kind.ofEquipment.name)
            continue;
        auto *check = new QCheckBox(QString::fromUtf16(kind.ofEquipment.name));
        check->setChecked(shown & kind.bit);
        const int place = int(m_checks.size());
        // Fills columns of five from top to bottom: place 7 goes to row 2, column 1.
        grid->addWidget(check, place % 5, place / 5);
        m_checks.emplace_back(kind.bit, check);
    }
    QDialogButtonBox *buttons = MakeOkCancel(this);
    MakeColumn(this, {group, buttons});
    m_ok = buttons->button(QDialogButtonBox::Ok);
    // Stays disabled until a toggle gives a different mask, and is disabled again when the user
    // returns to the first choice.
    m_ok->setEnabled(false);
    for (const auto &[bit, check] : m_checks)
        connect(check, &QCheckBox::toggled, this,
                [this] { m_ok->setEnabled(m_allowsUnchanged || GetShown() != m_before); });
}

void CMPOptionDlg::AllowUnchanged()
{
    m_allowsUnchanged = true;
    // Done at once, as the handler from the constructor runs only on a toggle.
    m_ok->setEnabled(true);
}

quint32 CMPOptionDlg::GetShown() const
{
    // With 0x9 before and boxes for bits 1 and 2, clearing the first gives 0x8: bit 8 has no box
    // and survives.
    quint32 shown = m_before;
    for (const auto &[bit, check] : m_checks)
        shown = check->isChecked() ? shown | bit : shown & ~bit;
    return shown;
}

CEquipTextPosDlg::CEquipTextPosDlg(const QString &caption, const Gaps &gaps, QWidget *parent)
    : CDialog2(parent), m_before(gaps)
{
    setWindowTitle(caption);
    auto *group = new QGroupBox(u"オフセット"_s);
    auto *form = new QFormLayout(group);
    for (const CaptionKind &kind : CaptionsIn(&CaptionKind::ofEquipment)) {
        if (kind.line == CaptionLine::Other || kind.line == CaptionLine::Inserted)
            continue; // beside others
        CNumEdit *field = MakeNumber(-5000, 5000, u"mm"_s);
        field->SetValueClamped(gaps[kind.line]);
        form->addRow(QString::fromUtf16(kind.ofEquipment.name), field);
        m_fields.emplace_back(kind.line, field);
    }
    MakeColumn(this, {group, MakeOkCancel(this)});
}

CEquipTextPosDlg::Gaps CEquipTextPosDlg::GetGaps() const
{
    Gaps gaps = m_before;
    for (const auto &[line, field] : m_fields) {
        // An empty field counts as the old gap. A stored 3.14 shown as 3.1 differs by 0.04 and
        // stays 3.14; typing 3.2 differs by 0.06 and is taken.
        const double shown = ReadNumber(field).value_or(gaps[line]);
        if (std::abs(shown - gaps[line]) > 0.05) // what was not edited keeps its decimals
            gaps[line] = shown;
    }
    return gaps;
}
