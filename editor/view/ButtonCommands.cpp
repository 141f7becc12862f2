/*
 * Binds the commands for the shape, switch state, exclusive group and content of selected link
 * buttons. Each handler finds its buttons in the selection anew and relies on the rule bound with
 * it, which disables the command when the button it needs is not there. Groups are lists of button
 * ids in the page settings, so changing one edits a copy of the settings and sets it back, while
 * the buttons themselves become switches.
 */
#include "editor/commands/Cmd.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/CommandBinder.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"

using namespace Qt::StringLiterals;

// Making link buttons and giving them another form.

namespace {

constexpr auto SelectedButton = SelectedAs<CHyperLinkImgBtn>;
constexpr auto SelectedButtons = AllSelectedAs<CHyperLinkImgBtn>;

// A switch does nothing else unless the user gives it a link: what it did as a button goes.
void MakeSwitch(CHyperLinkImgBtn &button, bool on)
{
    if (button.IsSwitch() == on)
        return;
    // A link to something other than a page action fails this cast and stays. One whose action
    // differs from that of the button data was given by the user and stays too.
    const auto *link = dynamic_cast<const CPageLink *>(button.GetHyperLink());
    const int action = int(button.GetButtonData().action);
    if (on && link && link->GetAction() == action)
        button.RemoveHyperLinks();
    else if (!on && !button.HasHyperLinks())
        button.SetAction(action);
    button.SetSwitch(on);
    button.SetDocModified();
}

QList<quint16> IdsOf(const QList<CHyperLinkImgBtn *> &buttons)
{
    QList<quint16> ids;
    for (const CHyperLinkImgBtn *button : buttons)
        ids += button->GetId();
    // Groups are compared as lists, where order counts. Sorted, the ids 7 and 3 give {3, 7}
    // whichever button was selected first.
    std::ranges::sort(ids);
    return ids;
}

bool AreExclusive(const CDrawView &view)
{
    // True when the selection is exactly one whole group; part of a group, or a group and one more
    // button, does not match.
    return view.GetDocument()->Settings().exclusiveButtons.contains(IdsOf(SelectedButtons(view)));
}

// Of the buttons of a group one is on at a time. The same command dissolves it.
void ChangeExclusiveGroup(CDrawView &view)
{
    const QList<CHyperLinkImgBtn *> buttons = SelectedButtons(view);
    const QList<quint16> ids = IdsOf(buttons);
    // A copy: the page keeps its old groups until SetSettings below.
    PageSettings settings = view.GetDocument()->Settings();
    const bool dissolves = AreExclusive(view);
    // A button belongs to one group at most, so the selected ones leave their former groups first.
    // With {1, 2, 3} on the page and 2, 3 and 4 selected, {1} is left, which the next step drops,
    // and {2, 3, 4} is added.
    for (QList<quint16> &group : settings.exclusiveButtons)
        group.removeIf([&](quint16 id) { return ids.contains(id); });
    settings.exclusiveButtons.removeIf([](const QList<quint16> &group) { return group.size() < 2; });
    // When dissolving, the removal above has already emptied the group. Its buttons stay switches.
    if (!dissolves) {
        settings.exclusiveButtons += ids;
        for (CHyperLinkImgBtn *button : buttons)
            MakeSwitch(*button, true);
    }
    view.GetDocument()->SetSettings(settings);
}

void ChooseContent(CDrawView &view)
{
    const std::optional<QString> file = view.ChooseFile(
        {FileQuestion::Open,
         u"ボタンの内容"_s,
         {},
         {},
         {u"画像、図面、テキスト (%1 *.emf *.wmf *.dxf *.pof *.txt)"_s.arg(ImageFilePatterns()),
          u"すべてのファイル (*)"_s}});
    // No file means that the question was cancelled, and the button keeps its content.
    if (!file)
        return;
    // The file takes the same way as one dropped onto the button, so AcceptDrop decides what can
    // be shown.
    CDropInfo drop;
    drop.AddItem(u"ファイル名"_s, *file);
    if (!SelectedButton(view)->AcceptDrop(drop, &view))
        view.ShowMessage(u"このファイルは未サポートです"_s);
}

} // namespace

void BindButtonCommands(const CommandBinder &binder)
{
    constexpr int firstShape = Cmd::ButtonShapeRectangle;
    // The command ids must follow the shape numbers without a gap: shape 2 answers to
    // ButtonShapeRectangle + 2.
    for (int shape = 0; shape <= CHyperLinkImgBtn::LastShape; ++shape) {
        binder.BindChange(
            firstShape + shape,
            [shape](CDrawView &view) {
                CHyperLinkImgBtn *button = SelectedButton(view);
                ChangeObject(view, *button, [=] { button->SetShape(shape); });
            },
            [shape](CDrawView &view) {
                const CHyperLinkImgBtn *button = SelectedButton(view);
                return CommandState{button != nullptr, button && button->GetShape() == shape};
            });
    }

    binder.BindChange(
        Cmd::ButtonAsSwitch,
        [](CDrawView &view) {
            const QList<CHyperLinkImgBtn *> buttons = SelectedButtons(view);
            // The first button decides for the whole selection: if it is plain, all become
            // switches, and MakeSwitch leaves those alone that are switches already.
            const bool on = !buttons.first()->IsSwitch();
            for (CHyperLinkImgBtn *button : buttons)
                MakeSwitch(*button, on);
        },
        [](CDrawView &view) {
            const QList<CHyperLinkImgBtn *> buttons = SelectedButtons(view);
            return CommandState{!buttons.isEmpty(), !buttons.isEmpty() && buttons.first()->IsSwitch()};
        });
    binder.BindChange(Cmd::ExclusiveGroup, ChangeExclusiveGroup, [](CDrawView &view) {
        const bool several = SelectedButtons(view).size() > 1;
        return CommandState{several, several && AreExclusive(view)};
    });

    using Content = CHyperLinkImgBtn::Content;
    const auto shows = [](std::initializer_list<Content> kinds) {
        // The kinds are copied into a vector because the array behind an initializer_list is gone
        // once the call of shows ends, while the rule is asked much later.
        return [kinds = std::vector(kinds)](CDrawView &view) {
            const CHyperLinkImgBtn *button = SelectedButton(view);
            return button && std::ranges::find(kinds, button->GetContentKind()) != kinds.end();
        };
    };
    binder.Bind(Cmd::ChooseButtonContent, ChooseContent, SelectedButton);
    binder.Bind(
        Cmd::EditButtonText, [](CDrawView &view) { SelectedButton(view)->EditContent(&view, 3); },
        shows({Content::None, Content::Text}));
    binder.BindChange(
        Cmd::DeleteButtonContent,
        [](CDrawView &view) {
            SelectedButton(view)->ClearContent();
            SelectedButton(view)->SetDocModified();
        },
        shows({Content::Drawing, Content::Picture, Content::Text}));
}
