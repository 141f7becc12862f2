/*
 * Checks, with a name and a check box, that a proposed value follows what it depends on and stays
 * once the user has typed another.
 */
#include "imaging/engine/ParamSpecs.h"
#include "retouch/dialogs/ParamDlg.h"

#include <QCheckBox>
#include <QLineEdit>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

TEST(ParamDlg, AProposedNameFollowsUntilItIsTyped)
{
    const auto rows = [](const ParamSet &chosen) {
        QList<ParamSpec> rows = {spec::text(u"Name", u"名前", u"Name"), spec::flag(u"Copy", u"コピー", u"Copy", false)};
        rows[0].value = ParamValues(rows, chosen).flag(u"Copy"_s) ? u"a copy"_s : u"a"_s;
        return rows;
    };
    CParamDlg dialog(u"Copy"_s, rows, nullptr);
    const auto name = [&] { return ParamValues(rows({}), dialog.GetValues()).text(u"Name"_s); };
    const auto copy = [&](bool on) {
        QCheckBox *box = nullptr;
        // A replaced page is hidden but waits for an event loop to delete it, so its box is still
        // found and must be passed over. isVisible() would not do, as the dialog is never shown.
        for (QCheckBox *each : dialog.findChildren<QCheckBox *>())
            box = each->isHidden() || each->parentWidget()->isHidden() ? box : each;
        box->setChecked(on);
    };
    EXPECT_EQ(name(), u"a"_s);
    copy(true);
    EXPECT_EQ(name(), u"a copy"_s);
    copy(false);
    EXPECT_EQ(name(), u"a"_s);
    for (QLineEdit *field : dialog.findChildren<QLineEdit *>())
        field->setText(u"mine"_s);
    copy(true);
    EXPECT_EQ(name(), u"mine"_s);
}

} // namespace retouch
