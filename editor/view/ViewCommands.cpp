/*
 * Connects the editor's commands to the active view and the toolbox. Before a command runs, a
 * guard ends the work that it would disturb, which may be all that the command was to do. Once it
 * has been executed, typing that the guard ended is taken up again, provided that nothing else has
 * changed. Choosing a tool and showing which one is current both go through the toolbox. Cancel,
 * undo and redo look at unfinished work as well, since a tool may hold points that no undo step
 * covers.
 */
#include "editor/view/ViewCommands.h"

#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/view/AskForPictures.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/ShapeTools.h"
#include "editor/view/TablePages.h"
#include "editor/view/TextBoxTool.h"

using namespace Qt::StringLiterals;

namespace {

// Whoever takes one of these begins with nothing selected.
constexpr int deselecting[] = {Cmd::Polygon, Cmd::Freehand, Cmd::Curve, Cmd::Polyline, Cmd::DimensionPolygon};
// Choosing one of these leaves the selection as it is.
constexpr int otherTools[] = {Cmd::Select,          Cmd::RoundedCallout, Cmd::CloudCallout,   Cmd::LineCallout1,
                              Cmd::LineCallout2,    Cmd::LineCallout3,   Cmd::EllipseCallout, Cmd::LineConnector,
                              Cmd::LeaderConnector, Cmd::ElbowConnector};

constexpr int cancel = Cmd::Cancel, typing = Cmd::EnterText, movingPoints = Cmd::EditPoints, undo = Cmd::Undo,
              redo = Cmd::Redo;

// Commands that only show another part of the page, or whose values the bars set while one goes on.
constexpr int besideEditing[] = {cancel,
                                 undo,
                                 redo,
                                 Cmd::FitPage,
                                 Cmd::ZoomOut,
                                 Cmd::ZoomIn,
                                 Cmd::ZoomBack,
                                 Cmd::ZoomAgain,
                                 Cmd::ZoomMode,
                                 Cmd::Zoom,
                                 Cmd::Hand,
                                 Cmd::PositionX,
                                 Cmd::PositionY,
                                 Cmd::ObjectWidth,
                                 Cmd::ObjectHeight,
                                 Cmd::ObjectAngle,
                                 Cmd::FillColor,
                                 Cmd::ShadowColor,
                                 Cmd::LineColor,
                                 Cmd::TextColor,
                                 Cmd::LineStyle,
                                 Cmd::LineWidth,
                                 Cmd::FontName,
                                 Cmd::FontSize};
// Commands that mean the text while one is edited.
constexpr int ofText[] = {Cmd::Delete,    Cmd::Copy,    Cmd::Cut,        Cmd::Paste,      Cmd::SelectAll,
                          Cmd::Bold,      Cmd::Italic,  Cmd::Underline,  Cmd::TextLeft,   Cmd::TextCentre,
                          Cmd::TextRight, Cmd::TextTop, Cmd::TextMiddle, Cmd::TextBottom, typing};
// While points are edited, these reach the command with that work still going on.
constexpr int ofPoints[] = {Cmd::Delete, movingPoints};

template <size_t size>
bool Has(const int (&ids)[size], int id)
{
    return std::find(std::begin(ids), std::end(ids), id) != std::end(ids);
}

// Ends what is going on before a command that it would disturb. False: with that the command has done its work.
bool EndWorkFor(CDrawView &view, int id)
{
    // Asked before anything else: even a zoom, which leaves typing open, makes a held tool give
    // up.
    if (view.IsToolHeld()) {
        view.GiveUpTool(); // the pointer must not hold what the command changes
        // Undo during a drag only gives up the drag; going on would also take back an earlier
        // step.
        return id != undo;
    }
    if (Has(besideEditing, id))
        return true;
    // Commands of the text itself leave typing open; the others end it first.
    if (view.GetEditedObject() && !Has(ofText, id)) {
        view.EndTyping();
        // The command for editing points only ends typing here and doesn't go on to the points.
        return id != movingPoints;
    }
    if (view.Points().Figure() && !Has(ofPoints, id)) {
        view.Points().End();
        // In the same way the command for entering text only ends the editing of points.
        return id != typing;
    }
    return true;
}

// Whoever saves while he types, or opens a pane, goes on at the same place.
void EndAndResumeWork(CommandRegistry &commands, ToolBox &tools, const ActiveView &view)
{
    // What it takes to go on typing. The text is kept by its id, since the object may be gone
    // after the command, and the view by a pointer that turns null when it is deleted.
    struct Typing
    {
        QPointer<CDrawView> view;
        quint16 text;
        QPoint caret;
        quint64 revision;
    };
    // Shared by the guard and the slot below, which both outlive this call.
    const auto left = std::make_shared<std::optional<Typing>>();
    commands.setGuard([view, left](int id) {
        // A place left by an earlier command must not count for this one.
        left->reset();
        CDrawView *v = view();
        CDrawObj *text = v ? v->GetEditedObject() : nullptr;
        // Without a view there is nothing to disturb, and the command goes ahead.
        if (!text)
            return !v || EndWorkFor(*v, id);
        const quint16 edited = text->GetId();
        // Asks the text for its caret as an input method would. This has to come before
        // EndWorkFor, which may end the editing.
        QInputMethodQueryEvent caret(Qt::ImCursorRectangle);
        text->OnEditEvent(caret, nullptr);
        const bool goesOn = EndWorkFor(*v, id);
        // Remembers the place only if typing really ended, and not for the two commands that are
        // to leave it. The revision is read after the end, so a step written by the typing itself
        // doesn't count: if that takes it from 12 to 13, the command has to leave it at 13.
        if (!v->GetEditedObject() && id != Cmd::Select && id != Cmd::RunSlideShow)
            *left = {v, edited, caret.value(Qt::ImCursorRectangle).toRectF().center().toPoint(),
                     v->GetBoard().Undo().Revision()};
        return goesOn;
    });
    QObject::connect(&commands, &CommandRegistry::executed, &tools, [&tools, left] {
        // Taken out at once, so a place is used for one command at most.
        const std::optional<Typing> typing = std::exchange(*left, {});
        CDrawView *v = typing ? typing->view.data() : nullptr;
        CDrawObj *text = v && v->isVisible() ? v->GetSingleSelection() : nullptr;
        // Typing resumes only if the same text is still the single selection, nothing else is
        // being edited, the selection tool is current and no step was added or undone.
        if (!text || text->GetId() != typing->text || v->GetEditedObject() || tools.CurrentId() != ToolId::Select ||
            v->GetBoard().Undo().Revision() != typing->revision)
            return;
        v->TypeInto(*text, typing->caret);
        v->NotifySelectionChanged();
    });
}

void BindTools(const CommandBinder &binder, ToolBox &tools)
{
    // These bindings hold the toolbox by reference, so it has to live as long as they can be
    // called.
    const auto isCurrent = [&tools](int tool) {
        return [&tools, tool](CDrawView &) { return CommandState{true, tools.CurrentId() == tool}; };
    };
    const auto bind = [&](int tool) {
        binder.Bind(
            tool,
            [&tools, tool](CDrawView &view) {
                // Cleared before the tool is chosen, so the new tool starts without a selection.
                if (Has(deselecting, tool))
                    view.ClearSelection();
                tools.SetCurrent(tool);
            },
            isCurrent(tool));
    };
    std::ranges::for_each(deselecting, bind);
    std::ranges::for_each(otherTools, bind);
    // Each shape is bound by its command number, which serves as the tool id too.
    std::ranges::for_each(ShapeTools(), bind, &ShapeTool::command);
    // The same command again goes back to the selection tool. ZoomMode shares the tool of Zoom, so
    // either of them switches off what the other has switched on.
    for (const auto &[command, tool] :
         {std::pair{Cmd::Hand, Cmd::Hand}, {Cmd::Zoom, Cmd::Zoom}, {Cmd::ZoomMode, Cmd::Zoom}})
        binder.Bind(
            command,
            [&tools, tool = tool](CDrawView &) { tools.SetCurrent(tools.CurrentId() == tool ? ToolId::Select : tool); },
            isCurrent(tool));
    for (const auto &[command, direction] : {std::pair{Cmd::HorizontalText, TextDirection::Horizontal},
                                             {Cmd::VerticalText, TextDirection::VerticalRightToLeft}}) {
        // Looked up once while binding and kept by both functions below. The cast relies on the
        // tool with this id being a CTextBoxTool.
        auto *tool = static_cast<CTextBoxTool *>(tools.FindTool(Cmd::EnterText));
        binder.Bind(
            command,
            [&tools, tool, direction = direction](CDrawView &) {
                // Set before the tool is chosen: toolChanged refreshes the commands, and their
                // state depends on the direction.
                tool->SetDirection(direction);
                tools.SetCurrent(Cmd::EnterText);
            },
            [&tools, tool, direction = direction](CDrawView &) {
                return CommandState{true, tools.CurrentId() == Cmd::EnterText && tool->GetDirection() == direction};
            });
    }
}

} // namespace

void BindViewCommands(CommandRegistry &commands, ToolBox &tools, const ActiveView &view, CProfileInfo *program)
{
    // The guard and the resuming of typing apply to whatever is bound below.
    EndAndResumeWork(commands, tools, view);
    // Tools also change without a command, as when the right button goes back to selecting.
    QObject::connect(&tools, &ToolBox::toolChanged, &commands, &CommandRegistry::refresh);
    const CommandBinder binder(commands, view, program);
    BindTools(binder, tools);
    binder.Bind(Cmd::Cancel, [&tools](CDrawView &v) {
        // Asked before anything is cancelled, because afterwards it would always look as if
        // nothing had begun. So a first cancel ends the work, and the next one clears the
        // selection.
        const bool nothingBegun = tools.CurrentId() == ToolId::Select && !v.IsToolHeld() && !v.GetEditedObject() &&
                                  !v.Points().Figure();
        tools.Cancel(); // it may have begun in another window
        // The toolbox cancels only a busy tool in the view it remembers; this call reaches the
        // current tool in the active view in any case.
        tools.Current().OnCancel(v);
        v.EndEditing();
        v.CloseOpenGroups();
        tools.SetCurrent(ToolId::Select);
        if (nothingBegun)
            v.ClearSelection();
    });
    binder.Bind(
        Cmd::Undo,
        [](CDrawView &v) {
            // A busy tool first gives back its last point; only if it has none to give is a
            // finished step undone.
            if (!v.Tools().IsBusyIn(v) || !v.Tools().Current().TakePointBack(v))
                v.OnEditUndo();
        },
        [](CDrawView &v) {
            // Enabled during unfinished work even without any step, since points can still be
            // taken back.
            return EnabledIf(v.GetBoard().Undo().CanUndo() || v.Tools().IsBusyIn(v), u"元に戻す操作がありません。"_s);
        });
    binder.Bind(Cmd::Redo, &CDrawView::OnEditRedo, [](CDrawView &v) {
        return v.Tools().IsBusyIn(v) ? EnabledIf(false, u"操作を終えると使えます。"_s) // it would be lost
                                     : EnabledIf(v.GetBoard().Undo().CanRedo(), u"やり直す操作がありません。"_s);
    });
    binder.Bind(
        Cmd::EnterText,
        [](CDrawView &v) {
            // Types into what is selected; ends typing; else makes a new box.
            CDrawObj *object = v.GetSingleSelection();
            // The guard lets this command through while a text is edited, so ending the typing is
            // done here.
            if (v.GetEditedObject())
                v.EndEditing();
            else if (!object || !object->IsEditable() || !object->StartInPlaceEdit(&v) ||
                     !(object->IsEditing() || object->IsTextObject())) // pictures and others have no text
                v.Tools().SetCurrent(Cmd::EnterText);
            v.viewport()->update();
        },
        [](CDrawView &v) {
            return CommandState{true, v.Tools().CurrentId() == Cmd::EnterText};
        });
    binder.Bind(Cmd::InsertFiles, [](CDrawView &v) { AskAndInsertFiles(v, v.FreeMiddle()); });
    binder.Bind(
        Cmd::TextFrame, [](CDrawView &v) { v.Tools().SetCurrent(Cmd::TextFrame); },
        [](CDrawView &v) { return EnabledIf(v.GetSelection().isEmpty(), u"選択を解除すると使えます。"_s); });
    binder.Bind(Cmd::AddLeader, AddLeader, Needs(GetFrameForLeader, u"画像枠を1つ選択すると使えます。"_s));
    binder.Bind(Cmd::PartsTotalTable, [](CDrawView &v) { AddTablePages(v, ObjectKind::TotalsTable); });
    binder.Bind(Cmd::PartsListTable, [](CDrawView &v) { AddTablePages(v, ObjectKind::ListTable); });
    // The groups below share the binder, so they too act on the view that is active when a command
    // comes.
    BindEditCommands(binder);
    BindGroupCommands(binder);
    BindArrangeCommands(binder);
    BindFlagCommands(binder);
    BindTransformCommands(binder);
    BindShapeCommands(binder);
    BindTextCommands(binder);
    BindButtonCommands(binder);
    BindPictureCommands(binder);
    BindEffectCommands(binder);
    BindDrawingCommands(binder);
    BindOptionCommands(binder);
    BindDisplayCommands(binder);
}
