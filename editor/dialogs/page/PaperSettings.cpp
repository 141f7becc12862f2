/*
 * Edits printer, paper, direction, size and resolution of a page in one group of fields. GetPaper
 * reads the fields into a copy of the page that was given, and a change of paper, direction or
 * side sends that reading to ShowSize, which writes size and direction back into the fields. The
 * constructor ends by keeping one reading in m_shown, and ApplyChanges compares later readings
 * with it.
 */
#include "editor/dialogs/page/PaperSettings.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "editor/dialogs/page/PaperCombo.h"

#include <QLabel>
#include <QPrinterInfo>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

CNumEdit *makeWhole(int most, const QString &unit, int value)
{
    auto *edit = new CNumEdit({1, double(most), 0, u"1から%1までの数値を入力してください!"_s.arg(most)}, unit);
    // A stored page can hold a value outside 1 to most, so it is clamped into the range.
    edit->SetValueClamped(value);
    edit->setMinimumWidth(96);
    return edit;
}

} // namespace

PaperSettings::PaperSettings(const BACKINFO &page, QWidget *parent)
    : QGroupBox(u"作成サイズ"_s, parent), m_page(page), m_form(new QFormLayout(this)), m_printer(new QComboBox),
      m_paper(new CPaperCombo), m_upright(new QRadioButton(u"縦(&T)"_s)), m_landscape(new QRadioButton(u"横(&L)"_s)),
      m_width(makeWhole(LargestPaperSide, u"mm"_s, page.paper.width())),
      m_height(makeWhole(LargestPaperSide, u"mm"_s, page.paper.height())),
      m_resolution(makeWhole(5000, u"dpi"_s, page.resolution))
{
    QStringList printers = QPrinterInfo::availablePrinterNames();
    // A stored printer that is not installed here is listed all the same. Otherwise setCurrentText
    // would not find it, and GetPaper would read another printer as the user's choice.
    if (!page.printerName.isEmpty() && !printers.contains(page.printerName))
        printers.prepend(page.printerName);
    m_printer->addItems(printers);
    m_printer->setCurrentText(page.printerName.isEmpty() ? QPrinterInfo::defaultPrinterName() : page.printerName);
    m_printer->setPlaceholderText(u"プリンタがありません"_s);
    m_printer->setEnabled(!printers.isEmpty());
    (page.IsLandscape() ? m_landscape : m_upright)->setChecked(true);
    // Must come before the first GetPaper: CPaperCombo::Apply takes the paper at the current row
    // of the list filled here.
    m_paper->ShowPaper(page);

    const auto row = [](std::initializer_list<QWidget *> fields) {
        auto *layout = new QHBoxLayout;
        layout->setSpacing(Space::rows);
        for (QWidget *field : fields)
            layout->addWidget(field);
        layout->addStretch();
        return layout;
    };
    m_form->addRow(u"プリンタ名(&P):"_s, m_printer);
    m_form->addRow(u"用紙(&A):"_s, m_paper);
    m_form->addRow(u"用紙方向:"_s, row({m_upright, m_landscape}));
    m_form->addRow(u"幅・高さ:"_s, row({m_width, new QLabel(u"×"_s), m_height}));
    m_form->addRow(MakeLabel(u"解像度(&S):"_s, m_resolution), row({m_resolution}));

    // activated comes from the user's choice only, not from setCurrentIndex, so ShowPaper can
    // select a row without starting this again.
    connect(m_printer, &QComboBox::activated, this, [this] { m_paper->ShowPaper(GetPaper()); });
    connect(m_paper, &QComboBox::activated, this, [this] { ShowSize(GetPaper()); });
    // The buttons exclude each other, so this one toggles whichever is clicked. The side fields
    // still lie the old way at this point, so the reading is turned: 225 × 400 becomes 400 × 225.
    connect(m_landscape, &QRadioButton::toggled, this, [this](bool landscape) {
        BACKINFO turned = GetPaper();
        turned.Turn(landscape);
        ShowSize(turned);
    });
    // Typed sides decide the direction: 225 × 400 checks the upright button.
    for (CNumEdit *side : {m_width, m_height})
        connect(side, &CNumEdit::valueCommitted, this, [this] { ShowSize(GetPaper()); });
    ShowSize(page);
    // Read from the fields and not copied from page, so that a clamped value or the printer's own
    // name for a paper does not count as a change by the user.
    m_shown = GetPaper();
}

void PaperSettings::ShowSize(const BACKINFO &page)
{
    m_width->setEnabled(m_paper->IsOwnSize());
    m_height->setEnabled(m_paper->IsOwnSize());
    m_width->SetValue(page.paper.width());
    m_height->SetValue(page.paper.height());
    // Checking either button toggles m_landscape, whose handler would call ShowSize again.
    const QSignalBlocker quiet(m_landscape);
    (page.IsLandscape() ? m_landscape : m_upright)->setChecked(true);
}

BACKINFO PaperSettings::GetPaper() const
{
    BACKINFO page = m_page;
    // A board that nobody gave another printer follows the system's one, also when that changes.
    const QString printer = m_printer->currentText(), usual = QPrinterInfo::defaultPrinterName();
    // An unset page shows the usual printer, so it compares equal and stays unset. Choosing the
    // usual printer after another one stores an empty name again.
    if (printer != (page.printerName.isEmpty() ? usual : page.printerName))
        page.printerName = printer == usual ? QString() : printer;
    page.orientation = m_landscape->isChecked() ? 1 : 0;
    // The sides must be in place before Apply, which takes the direction from them and keeps them
    // for the user's own size. For a listed paper it replaces them: A4 on a lying page gives 297 ×
    // 210.
    page.paper = {m_width->GetInt(), m_height->GetInt()};
    m_paper->Apply(page);
    page.resolution = m_resolution->GetInt();
    return page;
}

void PaperSettings::ApplyChanges(BACKINFO &page) const
{
    const BACKINFO now = GetPaper();
    if (now.printerName != m_shown.printerName)
        page.printerName = now.printerName;
    if (now.resolution != m_shown.resolution)
        page.resolution = now.resolution;
    // Size, name, kind and direction describe one paper, so a change in one of those compared here
    // carries all four over.
    if (now.paper == m_shown.paper && now.paperName == m_shown.paperName && now.orientation == m_shown.orientation)
        return;
    page.paper = now.paper;
    page.paperName = now.paperName;
    page.paperKind = now.paperKind;
    page.orientation = now.orientation;
}
