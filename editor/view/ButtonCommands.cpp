#include "editor/commands/Cmd.h"
#include "editor/image/PicturePatterns.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/CommandBinder.h"
#include "platform/DropInfo.h"

using namespace Qt::StringLiterals;

// Making link buttons and giving them another form.

namespace {

CHyperLinkBtnObj *SelectedButton(const CDrawView &view)
{
    auto *button = dynamic_cast<CHyperLinkBtnObj *>(view.GetSingleSelection());
    return button && button->IsEditable() ? button : nullptr;
}

CHyperLinkImgBtn *SelectedImageButton(const CDrawView &view)
{
    return dynamic_cast<CHyperLinkImgBtn *>(SelectedButton(view));
}

void ChooseContent(CDrawView &view)
{
    const std::optional<QString> file = view.ChooseFile(
        {FileQuestion::Open,
         u"ボタンの内容"_s,
         {},
         {},
         {u"画像とテキスト (%1 *.txt)"_s.arg(PicturePatterns()), u"すべてのファイル (*)"_s}});
    if (!file)
        return;
    CDropInfo drop;
    drop.AddItem(u"ファイル名"_s, *file);
    if (!SelectedImageButton(view)->AcceptDrop(drop, &view))
        view.ShowMessage(u"このファイルは未サポートです"_s);
}

} // namespace

void BindButtonCommands(const CommandBinder &binder)
{
    constexpr int tools[] = {Cmd::NextPageButton,    Cmd::PreviousPageButton, Cmd::FirstPageButton,
                             Cmd::LastPageButton,    Cmd::BackToStartButton,  Cmd::HelpButton,
                             Cmd::InformationButton, Cmd::DocumentButton,     Cmd::SoundButton,
                             Cmd::VideoButton,       Cmd::LastSlideButton};
    for (int i = 0; i < int(std::size(tools)); ++i)
        binder.Bind(tools[i], [i](CDrawView &view) { view.Tools().SetCurrent(ToolId(int(ToolId::FirstButton) + i)); });

    constexpr int firstShape = Cmd::ButtonShapeRectangle;
    for (int shape = 0; shape <= CHyperLinkBtnObj::LastShape; ++shape) {
        binder.BindChange(
            firstShape + shape,
            [shape](CDrawView &view) {
                CHyperLinkBtnObj *button = SelectedButton(view);
                button->Invalidate(&view);
                button->SetShape(shape);
                button->Invalidate(&view);
                button->SetDocModified();
            },
            [shape](CDrawView &view) {
                const CHyperLinkBtnObj *button = SelectedButton(view);
                return CommandState{button != nullptr, button && button->GetShape() == shape};
            });
    }

    using Content = CHyperLinkImgBtn::Content;
    const auto shows = [](std::initializer_list<Content> kinds) {
        return [kinds = std::vector(kinds)](CDrawView &view) {
            const CHyperLinkImgBtn *button = SelectedImageButton(view);
            return CommandState{button &&
                                std::find(kinds.begin(), kinds.end(), button->GetContentKind()) != kinds.end()};
        };
    };
    binder.Bind(Cmd::ChooseButtonContent, ChooseContent,
                [](CDrawView &view) { return CommandState{SelectedImageButton(view) != nullptr}; });
    binder.Bind(
        Cmd::EditButtonText, [](CDrawView &view) { SelectedImageButton(view)->EditContent(&view, 3); },
        shows({Content::None, Content::Text}));
    binder.BindChange(
        Cmd::DeleteButtonContent,
        [](CDrawView &view) {
            SelectedImageButton(view)->ClearContent();
            SelectedImageButton(view)->SetDocModified();
        },
        shows({Content::Drawing, Content::Picture, Content::Text}));
}
