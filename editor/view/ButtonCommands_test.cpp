#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/ViewFixture.h"

class Buttons : public DrawViewTest
{};

TEST_F(Buttons, OfAGroupBecomeSwitchesAndStayOnesWithoutIt)
{
    auto *first = dynamic_cast<CHyperLinkImgBtn *>(Draw(Cmd::NextPageButton, {200, 200}, {600, 400}));
    auto *second = dynamic_cast<CHyperLinkImgBtn *>(Draw(Cmd::LastPageButton, {800, 200}, {1200, 400}));
    ASSERT_TRUE(first && second);
    EXPECT_FALSE(first->IsSwitch());
    EXPECT_FALSE(commands.isEnabled(Cmd::ExclusiveGroup)) << "one alone";
    view.Select(CDrawObjList{first, second});
    const auto groups = [&] { return view.GetDocument()->Settings().exclusiveButtons; };
    ASSERT_TRUE(commands.execute(Cmd::ExclusiveGroup));
    EXPECT_EQ(groups(), QList<QList<quint16>>({{first->GetId(), second->GetId()}}));
    EXPECT_TRUE(first->IsSwitch() && second->IsSwitch());
    EXPECT_FALSE(first->HasHyperLinks()) << "a choice of the customer turns no page";
    ASSERT_TRUE(commands.execute(Cmd::ExclusiveGroup));
    EXPECT_TRUE(groups().isEmpty() && first->IsSwitch());
    ASSERT_TRUE(commands.execute(Cmd::ButtonAsSwitch));
    ASSERT_TRUE(first->GetHyperLink());
    EXPECT_EQ(first->GetHyperLink()->GetPageNo(), PageTarget::Next);
    view.OnEditUndo();
    view.OnEditUndo();
    EXPECT_EQ(groups().size(), 1);
}
