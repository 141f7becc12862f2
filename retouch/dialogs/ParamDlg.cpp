/*
 * Keeps a page of parameter fields in step with a function that tells which fields and choices fit
 * the values chosen so far. A change on the page leads to Follow, which asks that function again
 * and has ShowPage build a new page when choices or untouched proposals differ. m_shown holds the
 * specs of the page on screen, against which the next answer is compared.
 */
#include "retouch/dialogs/ParamDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/ParamPage.h"

using namespace engine;

namespace retouch {

namespace {

constexpr int wide = 420;

// Leaves out the proposed value, which Follow compares by itself.
bool sameChoices(const ParamSpec &a, const ParamSpec &b)
{
    return a.key == b.key && a.choices == b.choices && a.low == b.low && a.high == b.high;
}

} // namespace

CParamDlg::CParamDlg(const QString &title, Specs specs, QWidget *owner, const ParamSet &first)
    : CDialog2(owner), m_specs(std::move(specs)), m_layout(new QVBoxLayout(this))
{
    setWindowTitle(title);
    m_layout->setSpacing(Space::around);
    // The buttons come first because ShowPage already sets the state of m_ok.
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    m_layout->addWidget(buttons);
    m_shown = m_specs(first);
    ShowPage(first);
    m_page->SelectFirst();
    setMinimumWidth(wide);
}

ParamSet CParamDlg::GetValues() const
{
    return m_page->GetValues();
}

void CParamDlg::ShowPage(const ParamSet &values)
{
    const auto fields = [this] {
        QWidgetList found;
        for (QWidget *child : m_page->findChildren<QWidget *>())
            if (child->focusPolicy() & Qt::TabFocus)
                found += child;
        return found;
    };
    // Focus is kept as a position, since the old controls go away; -1 finds no field later.
    const qsizetype focused = m_page ? fields().indexOf(focusWidget()) : -1;
    if (m_page) {
        m_page->hide();
        m_page->deleteLater(); // one of its controls is still telling of the change
    }
    m_page = new ParamPage(m_shown, values);
    m_layout->insertWidget(0, m_page);
    // Connected after the page is filled, so filling it cannot call Follow.
    connect(m_page, &ParamPage::changed, this, &CParamDlg::Follow);
    m_ok->setEnabled(m_page->IsValid());
    if (QWidget *field = fields().value(focused))
        field->setFocus();
}

void CParamDlg::Follow()
{
    ParamSet values = m_page->GetValues();
    const QList<ParamSpec> next = m_specs(values);
    // A proposal that nobody has changed follows what it depends on.
    const auto outdated = [&](const Param &param) {
        const auto in = [&](const QList<ParamSpec> &specs) {
            const auto spec = std::ranges::find(specs, param.name, &ParamSpec::key);
            return spec == specs.end() ? QVariant() : spec->value;
        };
        // A typed value equal to the old proposal also counts as unchanged.
        return param.value == in(m_shown) && in(next).isValid() && in(next) != in(m_shown);
    };
    const bool renewed = values.params.removeIf(outdated) > 0;
    if (renewed || !std::equal(next.begin(), next.end(), m_shown.begin(), m_shown.end(), sameChoices)) {
        // What has other choices now starts anew.
        for (const ParamSpec &spec : next)
            if (std::ranges::none_of(m_shown, [&](const ParamSpec &old) { return sameChoices(old, spec); }))
                values.params.removeIf([&](const Param &param) { return param.name == spec.key; });
        m_shown = next;
        ShowPage(values);
        // Ends when the new values bring no further change, so m_specs must settle.
        return Follow(); // a list that starts anew may change what hangs on it
    }
    m_ok->setEnabled(m_page->IsValid());
}

} // namespace retouch
