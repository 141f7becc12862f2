/*
 * Builds pages of settings from labelled fields and ties fields to variables of the caller. A
 * field takes its value when it is added and registers a function that writes it back; nothing is
 * written until Store runs these functions, so a cancelled sheet leaves the variables as they
 * were. FieldSheet does this for its pages once its base class has accepted. The variables are
 * held by reference and must outlive the last Store.
 */
#include "common/FieldPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QRadioButton>

FieldPage::FieldPage() : m_groups(new QVBoxLayout(this))
{
    m_groups->setSpacing(Space::around);
}

// Beside joins the row that the latest Below opened, so the first group of a page has to be Below.
// Groups in a row share its width equally.
QBoxLayout *FieldPage::Group(const QString &title, Place place)
{
    auto *group = new QGroupBox(title);
    auto *layout = new QVBoxLayout(group);
    if (place == Place::Below) {
        m_groupRow = new QHBoxLayout;
        m_groupRow->setSpacing(Space::around);
        m_groups->addLayout(m_groupRow);
    }
    m_groupRow->addWidget(group, 1);
    return layout;
}

QBoxLayout *FieldPage::Row(QBoxLayout *group)
{
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::rows);
    group->addLayout(row);
    return row;
}

void FieldPage::Field(QBoxLayout *to, const QString &label, QWidget *field)
{
    QBoxLayout *row = Row(to);
    if (!label.isEmpty())
        row->addWidget(MakeLabel(label, field));
    row->addWidget(field);
    // Takes up the rest of the row, so the field keeps its own width at the left.
    row->addStretch();
}

QCheckBox *FieldPage::Check(QBoxLayout *to, const QString &text, bool &value)
{
    auto *box = new QCheckBox(text);
    box->setChecked(value);
    to->addWidget(box);
    OnStore([box, &value] { value = box->isChecked(); });
    return box;
}

// Qt lets only one radio button among those of the same parent be on, so each set needs a group of
// its own.
std::vector<QAbstractButton *> FieldPage::Radio(QBoxLayout *to, const QStringList &texts, int &value)
{
    std::vector<QAbstractButton *> buttons;
    for (const QString &text : texts) {
        auto *button = new QRadioButton(text);
        // The number of buttons made so far is the index of this one: a value of 1 turns on the
        // second. A value beyond the texts turns on none, and storing then leaves it alone.
        button->setChecked(int(buttons.size()) == value);
        to->addWidget(button);
        buttons.push_back(button);
    }
    OnStore([buttons, &value] {
        for (size_t i = 0; i < buttons.size(); ++i) {
            if (buttons[i]->isChecked())
                value = int(i);
        }
    });
    return buttons;
}

QComboBox *FieldPage::Choice(QBoxLayout *to, const QString &label, const QStringList &texts, int &value)
{
    auto *box = new QComboBox;
    box->addItems(texts);
    box->setCurrentIndex(value);
    box->setMinimumWidth(150); // so that those of a page look alike
    Field(to, label, box);
    // With nothing chosen the index is -1, which is stored as 0.
    OnStore([box, &value] { value = std::max(box->currentIndex(), 0); });
    return box;
}

void FieldPage::PictureLimit(QBoxLayout *to, const QString &text, const QString &label, const QString &pixels,
                             bool &limited, int &longest)
{
    QCheckBox *check = Check(to, text, limited);
    auto *box = new QComboBox;
    // The sizes rise, so the last one not above the limit stays chosen: 1700 shows 1600, and
    // confirming stores 1600. Below 1024 the first entry stays, which the box chose by itself.
    for (const int side : {1024, 1280, 1600, 2000, 3000, 4000, 5000}) {
        box->addItem(pixels.arg(side), side);
        if (side <= longest)
            box->setCurrentIndex(box->count() - 1);
    }
    // The signal comes only with a change, so the first state is set by hand.
    box->setEnabled(limited);
    connect(check, &QCheckBox::toggled, box, &QWidget::setEnabled);
    Field(to, label, box);
    OnStore([box, &longest] { longest = box->currentData().toInt(); });
}

// Shared by both kinds of Number, as a double holds every int exactly; they differ in how they
// write back.
CNumEdit *FieldPage::AddNumber(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule,
                               double value)
{
    auto *edit = new CNumEdit(rule, unit);
    edit->SetValueClamped(value);
    Field(to, label, edit);
    return edit;
}

CNumEdit *FieldPage::Number(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule,
                            int &value)
{
    CNumEdit *edit = AddNumber(to, label, unit, rule, value);
    OnStore([edit, &value] { value = edit->GetInt(); });
    return edit;
}

CNumEdit *FieldPage::Number(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule,
                            double &value)
{
    CNumEdit *edit = AddNumber(to, label, unit, rule, value);
    OnStore([edit, &value] { value = edit->GetValue(); });
    return edit;
}

// Runs in the order of registration, so a function added later finds the earlier fields already
// written.
void FieldPage::Store() const
{
    for (const auto &store : m_store)
        store();
}

FieldPage *FieldSheet::AddPage(const QString &title)
{
    auto *page = new FieldPage;
    AddTab(page, title);
    return page;
}

// Belongs after the last field of all pages, because a field group added later would land below
// the stretch.
void FieldSheet::FinishPages()
{
    for (FieldPage *page : PagesAs<FieldPage>())
        page->Finish();
}

void FieldSheet::accept()
{
    CPropertySheet2::accept();
    // The base class may keep the sheet open; then no page is stored, not even in part.
    if (result() != Accepted)
        return;
    for (const FieldPage *page : PagesAs<FieldPage>())
        page->Store();
}
