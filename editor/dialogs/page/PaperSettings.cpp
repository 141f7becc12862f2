#include "editor/dialogs/page/PaperSettings.h"

#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/PrinterInfo.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

CNumEdit *makeWhole(int most, const QString &unit, int value)
{
    auto *edit = new CNumEdit;
    edit->SetDecimals(0);
    edit->SetRange(1, most);
    edit->SetMessage(u"1から%1までの数値を入力してください!"_s.arg(most));
    edit->SetUnit(unit);
    edit->SetValueClamped(value);
    edit->setMinimumWidth(96);
    return edit;
}

} // namespace

PaperSettings::PaperSettings(const BACKINFO &page, QWidget *parent)
    : QGroupBox(u"作成サイズ"_s, parent), m_page(page), m_form(new QFormLayout(this)), m_printer(new QComboBox),
      m_paper(new QComboBox), m_upright(new QRadioButton(u"縦(&T)"_s)), m_landscape(new QRadioButton(u"横(&L)"_s)),
      m_width(makeWhole(LargestPaperSide, u"mm"_s, page.paper.width())),
      m_height(makeWhole(LargestPaperSide, u"mm"_s, page.paper.height())),
      m_resolution(makeWhole(5000, u"dpi"_s, page.resolution))
{
    QStringList printers = CPrinterInfo::EnumPrinterNames();
    if (!page.printerName.isEmpty() && !printers.contains(page.printerName))
        printers.prepend(page.printerName);
    m_printer->addItems(printers);
    m_printer->setCurrentText(page.printerName.isEmpty() ? CPrinterInfo::GetDefaultPrinterName() : page.printerName);
    m_printer->setPlaceholderText(u"プリンタがありません"_s);
    m_printer->setEnabled(!printers.isEmpty());
    // The stored size tells how the paper lies, whatever the flag beside it says.
    const QSize size = page.paper;
    const bool landscape = size.width() == size.height() ? page.orientation == 1 : size.width() > size.height();
    (landscape ? m_landscape : m_upright)->setChecked(true);
    FillPaperList();

    const auto row = [](std::initializer_list<QWidget *> fields) {
        auto *layout = new QHBoxLayout;
        layout->setSpacing(Space::rows);
        for (QWidget *field : fields)
            layout->addWidget(field);
        layout->addStretch();
        return layout;
    };
    m_form->setLabelAlignment(Qt::AlignLeft);
    m_form->addRow(u"プリンタ名(&P):"_s, m_printer);
    m_form->addRow(u"用紙(&A):"_s, m_paper);
    m_form->addRow(u"用紙方向:"_s, row({m_upright, m_landscape}));
    m_form->addRow(u"幅・高さ:"_s, row({m_width, new QLabel(u"×"_s), m_height}));
    QLayout *last = row({m_resolution});
    m_form->addRow(u"解像度(&S):"_s, last);
    static_cast<QLabel *>(m_form->labelForField(last))->setBuddy(m_resolution);

    connect(m_printer, &QComboBox::activated, this, [this] {
        FillPaperList();
        UpdatePaperSize();
    });
    connect(m_paper, &QComboBox::activated, this, &PaperSettings::UpdatePaperSize);
    connect(m_landscape, &QRadioButton::toggled, this, &PaperSettings::UpdatePaperSize);
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_paper->currentText());
    m_width->setEnabled(own);
    m_height->setEnabled(own);
    m_shown = GetPaper();
}

void PaperSettings::InsertField(const QString &label, QWidget *field)
{
    m_form->insertRow(0, label, field);
}

void PaperSettings::FillPaperList()
{
    const QString printer = m_printer->currentText();
    m_paper->clear();
    m_paper->addItems(CPrinterInfo::GetPaperNamesOrBuiltIn(printer));
    int index = m_paper->findText(m_page.paperName);
    if (index < 0) {
        const QSize size(m_width->GetInt(), m_height->GetInt());
        index = m_paper->findText(CPrinterInfo::GetPaperName(
            printer, QSize(std::min(size.width(), size.height()), std::max(size.width(), size.height())) * 10));
    }
    m_paper->setCurrentIndex(std::max(index, 0));
}

// The size of the chosen paper, as it lies. The user's own paper keeps the size that is there.
void PaperSettings::UpdatePaperSize()
{
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_paper->currentText());
    m_width->setEnabled(own);
    m_height->setEnabled(own);
    QSize size(m_width->GetInt(), m_height->GetInt());
    if (!own) {
        const QSize paper = CPrinterInfo::GetPaperSizeByName(m_printer->currentText(), m_paper->currentText()) / 10;
        if (!paper.isEmpty())
            size = paper;
    }
    if (size.width() != size.height() && (size.width() > size.height()) != m_landscape->isChecked())
        size.transpose();
    m_width->SetValue(size.width());
    m_height->SetValue(size.height());
}

BACKINFO PaperSettings::GetPaper() const
{
    BACKINFO page = m_page;
    page.printerName = m_printer->currentText();
    page.paperName = m_paper->currentText();
    page.orientation = m_landscape->isChecked() ? 1 : 0;
    page.paper = {m_width->GetInt(), m_height->GetInt()};
    page.paperKind = CPrinterInfo::GetPaperIdOrBuiltIn(page.printerName, page.paper * 10);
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
    if (now.paper == m_shown.paper && now.paperName == m_shown.paperName && now.orientation == m_shown.orientation)
        return;
    page.paper = now.paper;
    page.paperName = now.paperName;
    page.paperKind = now.paperKind;
    page.orientation = now.orientation;
}
