/*
 * Shows the data of a plan on two tabs and gives back an edited copy. The base page builds one
 * input widget per text, of a kind that suits the text, and GetTexts reads each back by its widget
 * type. The status page edits the state of each category and merely displays the amounts. The
 * choice lists are stored by position, so their order is part of the saved data. GetPlan lays the
 * contents of both pages over the plan that was passed in.
 */
#include "editor/equipment/lists/EquipPlanDlg.h"

#include "common/DialogParts.h"
#include "common/Labels.h"
#include "platform/Text.h"

#include <QComboBox>
#include <QDateEdit>
#include <QGridLayout>
#include <QLineEdit>

using namespace Qt::StringLiterals;

namespace {

// Used both for display and for writing the date back as text, so the two agree: 5 March 2024 is
// 2024/3/5.
const QString dateFormat = u"yyyy/M/d"_s;

struct Field
{
    EQUIPPLANINFO::Text text;
    const char16_t *label;
};
using Plan = EQUIPPLANINFO;

// As the eye goes through the sheet.
const std::pair<const char16_t *, QList<Field>> columns[] = {
    {u"プラン",
     {{Plan::Subject, u"件名(&N):"},
      {Plan::ManagementNumber, u"管理番号(&M):"},
      {Plan::Date, u"日付(&D):"},
      {Plan::ChangeDate, u"プラン変更日(&C):"},
      {Plan::Property, u"物件種別(&K):"},
      {Plan::PlanClass, u"プラン分類(&T):"},
      {Plan::Route, u"販売ルート(&R):"}}},
    {u"お客様",
     {{Plan::Owner, u"施主名(&E):"},
      {Plan::Customer1, u"得意先1(&U):"},
      {Plan::Branch1, u"拠点名1(&V):"},
      {Plan::Person1, u"担当者1(&W):"},
      {Plan::Customer2, u"得意先2(&X):"},
      {Plan::Branch2, u"拠点名2(&Y):"},
      {Plan::Person2, u"担当者2(&Z):"}}},
    {u"自社",
     {{Plan::OwnCompany, u"自社名(&A):"},
      {Plan::OwnBranch, u"支店・営業所(&B):"},
      {Plan::Salesperson, u"担当営業マン(&L):"},
      {Plan::Planner, u"プランナー名(&P):"},
      {Plan::Contractor, u"工事業者(&O):"}}},
};

QWidget *makeField(EQUIPPLANINFO::Text which, const QString &text)
{
    const bool isDay = which == Plan::Date || which == Plan::ChangeDate;
    // An empty date starts as today. A text that cannot be read as a date falls through to the
    // plain line edit below, so it stays visible and is returned unchanged. The day is worked out
    // for other fields too, but isDay keeps them out.
    if (const QDate day = text.isEmpty() ? QDate::currentDate() : ReadDate(text); isDay && day.isValid()) {
        auto *date = new QDateEdit(day);
        date->setDisplayFormat(dateFormat);
        date->setCalendarPopup(true);
        return date;
    }
    if (which == Plan::Property || which == Plan::PlanClass || which == Plan::Route) {
        auto *choice = new QComboBox;
        choice->addItems(which == Plan::Property    ? PropertyKinds()
                         : which == Plan::PlanClass ? PlanClasses()
                                                    : SalesRoutes());
        // The text holds a position in the list: "2" selects the third entry, and an empty text
        // the first.
        choice->setCurrentIndex(text.isEmpty() ? 0 : text.toInt());
        return choice;
    }
    return new QLineEdit(text);
}

} // namespace

QStringList PropertyKinds()
{
    // Plans store the position, not the word. A new kind belongs at the end; inserted in between,
    // it would change the meaning of saved plans.
    return {u"戸建"_s, u"マンション"_s, u"アパート"_s, u"事務所"_s, u"店舗"_s, u"併用一戸建て"_s, u"その他"_s};
}

QStringList PlanClasses()
{
    return {u"新規プラン"_s, u"パターンプラン"_s, u"変更"_s, u"販促活用"_s};
}

QStringList SalesRoutes()
{
    return {u"A（家電）"_s, u"B（量販）"_s,   u"C（電材）"_s,      u"D（住設）"_s,
            u"E（特販）"_s, u"F（代理店）"_s, u"ハウスメーカー"_s, u"その他"_s};
}

QStringList PlanStatuses()
{
    // The first entry is a blank one for status 0, so a category can stand without a status.
    return {u" "_s, u"商談中"_s, u"受注"_s, u"失注"_s};
}

QStringList PlanCategories()
{
    // Position i belongs to plan.categories[i] and to the i-th shortcut letter on the status page,
    // so the three must be extended together.
    return {u"全体"_s, u"照明器具"_s, u"換気扇"_s, u"空調"_s, u"エアリゾート"_s, u"温水器"_s, u"その他"_s};
}

// The slots are indexed by the Text enum, not by place on the sheet. GetTexts uses each slot
// unchecked, so every Text value needs an entry in columns.
CEquipPlanBasePage::CEquipPlanBasePage(const EQUIPPLANINFO &plan) : m_fields(EQUIPPLANINFO::TextCount)
{
    auto *row = new QHBoxLayout(this);
    row->setSpacing(Space::around);
    for (const auto &[title, fields] : columns) {
        auto *grid = new QGridLayout;
        grid->setSpacing(Space::rows);
        grid->addWidget(MakeBold(new QLabel(QString::fromUtf16(title))), 0, 0, 1, 2);
        int line = 0;
        for (const Field &field : fields) {
            // value() yields an empty text for a missing index, so a plan with fewer texts than
            // the sheet still opens.
            QWidget *edit = makeField(field.text, plan.texts.value(field.text));
            edit->setFixedWidth(140);
            // Row 0 holds the title, hence the increment before the first field is placed.
            grid->addWidget(MakeLabel(QString::fromUtf16(field.label), edit), ++line, 0);
            grid->addWidget(edit, line, 1);
            m_fields[field.text] = edit;
        }
        // The empty row below takes up the spare height, so columns with fewer fields stay aligned
        // at the top.
        grid->setRowStretch(line + 1, 1);
        row->addLayout(grid);
    }
}

QStringList CEquipPlanBasePage::GetTexts() const
{
    QStringList texts;
    for (const QWidget *field : m_fields) {
        const auto *date = qobject_cast<const QDateEdit *>(field);
        const auto *choice = qobject_cast<const QComboBox *>(field);
        // Mirrors makeField: dates and choices are recognised by type, and what remains must be a
        // line edit. A choice goes back as its position, so the third entry is stored as "2".
        texts += date     ? date->date().toString(dateFormat)
                 : choice ? QString::number(choice->currentIndex())
                          : static_cast<const QLineEdit *>(field)->text();
    }
    return texts;
}

CEquipPlanStatusPage::CEquipPlanStatusPage(const EQUIPPLANINFO &plan)
{
    auto *grid = new QGridLayout(this);
    grid->setHorizontalSpacing(Space::around);
    for (int column = 1; const QString &title : {u"商談状況"_s, u"税抜金額"_s, u"税込金額"_s}) {
        auto *label = MakeSoft(new QLabel(title));
        grid->addWidget(label, 0, column, column > 1 ? Qt::AlignRight : Qt::AlignLeft);
        ++column;
    }
    // One shortcut letter per category in the order of PlanCategories: i = 0 takes Z, i = 6 takes
    // O.
    const QString keys = u"ZLVARHO"_s;
    for (int i = 0; i < PlanCategories().size(); ++i) {
        const EQUIPPLANINFO::Category &category = plan.categories[size_t(i)];
        auto *status = new QComboBox;
        status->addItems(PlanStatuses());
        status->setCurrentIndex(category.status);
        status->setFixedWidth(100);
        grid->addWidget(MakeLabel(u"%1(&%2):"_s.arg(PlanCategories()[i], keys[i]), status), i + 1, 0);
        grid->addWidget(status, i + 1, 1);
        for (int column = 2; const qint64 amount : {category.amountWithoutTax, category.amountWithTax}) {
            auto *number = new QLabel(FormatIntWithCommas(amount) + u'円');
            // The first category is the overall one, and its amounts are set off from the rest.
            if (i == 0)
                MakeBold(number);
            grid->addWidget(amount ? number : MakeSoft(number), i + 1, column++, Qt::AlignRight);
        }
        m_statuses += status;
    }
    grid->setColumnStretch(2, 1);
    grid->setColumnStretch(3, 1);
    grid->setRowStretch(int(m_statuses.size()) + 1, 1);
}

void CEquipPlanStatusPage::Store(EQUIPPLANINFO &plan) const
{
    // Boxes were appended in category order, so i addresses the same category here. The amounts
    // are not touched.
    for (int i = 0; i < m_statuses.size(); ++i) {
        if (m_statuses[i]->currentIndex() >= 0) // one that nobody knows stays until another is chosen
            plan.categories[size_t(i)].status = m_statuses[i]->currentIndex();
    }
}

CEquipPlanDlg::CEquipPlanDlg(const EQUIPPLANINFO &plan, QWidget *parent)
    : CPropertySheet2(u"プラン情報"_s, parent), m_plan(plan), m_base(new CEquipPlanBasePage(plan)),
      m_status(new CEquipPlanStatusPage(plan))
{
    AddTab(m_base, u"基本情報"_s);
    AddTab(m_status, u"商談状況"_s);
    // Read back from the fields, not copied from plan, because building them already fills gaps:
    // an empty date has become today's and an empty choice "0".
    m_shown = GetPlan();
}

EQUIPPLANINFO CEquipPlanDlg::GetPlan() const
{
    // Starting from the plan as passed in keeps what neither page edits, such as the amounts.
    EQUIPPLANINFO plan = m_plan;
    plan.texts = m_base->GetTexts();
    m_status->Store(plan);
    return plan;
}
