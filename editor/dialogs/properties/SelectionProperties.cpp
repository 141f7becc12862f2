/*
 * Edits the properties of what is selected in a view, or of what a link button shows. The objects'
 * page masks are joined into the set of pages, and their abilities become the options of these
 * pages. The sheet is then filled from a PROPINFO and gives back the changes, which are written to
 * the objects inside an EditSession. Leader lines need extra care: taking one away asks what
 * becomes of its start, and turning one on may have to create it. The Has... functions use the
 * same masks as the Edit... functions, so both agree on whether there are pages.
 */
#include "editor/dialogs/properties/SelectionProperties.h"

#include "common/Messages.h"
#include "editor/dialogs/properties/EquipMarkPage.h"
#include "editor/dialogs/properties/ObjPropertySheet.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/image/MetaObj.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/EditSession.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/UsedColors.h"

using namespace Qt::StringLiterals;

namespace {

// Looks in the object itself if it is a text, else in the text inside a shape. Other kinds of
// objects have no such size and give none.
std::optional<int> smallestSize(const CDrawObj &object)
{
    if (const auto *text = dynamic_cast<const CDrawEdit *>(&object))
        return text->GetVectText().GetSmallestSize();
    if (const auto *shape = dynamic_cast<const CDrawRect *>(&object))
        return shape->GetShapeText().text.GetSmallestSize();
    return std::nullopt;
}

// Art texts and dimensions know only font, size, slant, colour and spacing of their characters.
bool hasTextStyle(const CDrawObj *object)
{
    const ObjectKind kind = object->GetKind();
    return (object->GetPageMask() & ObjPage::Text) && kind != ObjectKind::ArtText &&
           kind != ObjectKind::DimensionLine && !dynamic_cast<const CMeasurePoly *>(object);
}

// Needs at least one object, since the document and the drawing are taken from the first.
// Permissions for place, size and angle hold when all objects agree; fill kinds and text style are
// offered as soon as one object has them.
ObjPageOptions optionsFor(const CDrawObjList &selection, int mask)
{
    ObjPageOptions options;
    options.documentColors = UsedColors(*selection.first()->GetDocument()->GetBoard());
    // The loop builds a union, so it has to start from nothing and not from whatever the options
    // hold by default.
    options.fillKinds = {};
    for (const CDrawObj *object : selection)
        options.fillKinds |= object->GetFillKinds();
    // Offered for lines alone: as soon as the mask also has a fill page, this stays off, even when
    // all objects can be transparent.
    options.lineTransparency = selection.All(&CDrawObj::CanBeTransparent) && (mask & ObjPage::Line) &&
                               !(mask & ObjPage::Fill);
    options.positionEditable = selection.All(&CDrawObj::IsMovable);
    options.sizeEditable = selection.All(&CDrawObj::IsEditable);
    if (selection.size() == 1 && mask & ObjPage::Leader)
        options.sample = selection.first()->Snapshot();
    if (selection.size() == 1)
        options.smallestSize = smallestSize(*selection.first());
    options.textStyleEditable = std::ranges::any_of(selection, hasTextStyle);
    options.angleEditable = selection.All(&CDrawObj::CanRotate);
    if (const auto *drawing = dynamic_cast<const CMetaObj *>(selection.first()))
        options.drawing = drawing->GetDrawing();
    return options;
}

const CImageGuideBox *equipmentFrame(const CDrawObj *object)
{
    return object->IsEquipmentFrame() ? dynamic_cast<const CImageGuideBox *>(object) : nullptr;
}

// Marks take the colours of the board. Equal marks of a page can be told apart by theirs.
void addMarkColors(ObjPageOptions &options, const CDrawView &view)
{
    // Without an equipment frame in the selection the options stay as optionsFor made them.
    // Otherwise the board's equipment colours replace the colours collected from the document, for
    // marks and for the rest alike.
    const CDrawObjList &selection = view.GetSelection();
    if (std::ranges::none_of(selection, equipmentFrame))
        return;
    const CProfileInfo &defaults = view.GetBoard().DefaultAttributes();
    options.markColors = options.documentColors = defaults.equipmentColors;
    for (const CDrawObj *object : view.GetDocument()->GetObjects()) {
        const CImageGuideBox *frame = equipmentFrame(object);
        // Collects, by mark number, the colours in use on frames outside the selection. If two
        // unselected frames carry number 3 in red and blue, entry 3 gets both. A frame inside a
        // selected group counts as selected, so its colour is not listed as taken.
        if (frame && defaults.sameColorChange && !selection.contains(object) &&
            !selection.contains(object->GetTopGroup()))
            options.takenMarkColors[frame->GetEquipInfo().markNumber] += fromColorRef(frame->GetEquipInfo().markColour);
    }
}

// Joins the pages of all objects: a line and a text together get the pages of both, less those
// removed below for several objects. An empty selection gives 0. The last step drops bits for
// which the sheet has no page, so a result other than 0 means that there is something to show.
int pageMask(const CDrawObjList &selection)
{
    int mask = 0;
    for (const CDrawObj *object : selection)
        mask |= object->GetPageMask();
    if (selection.size() > 1) {
        mask &= ~ObjPage::Colors; // each has its own
        // Bare marks get one colour together; whole frames keep theirs.
        if (std::ranges::any_of(selection,
                                [](const CDrawObj *o) { return o->IsEquipmentFrame() && !o->IsMarkOnlyFrame(); }))
            mask &= ~ObjPage::MarkColor;
    }
    // Slant goes with the size, and one object that cannot slant is enough for it not to be added
    // here.
    if ((mask & ObjPage::Size) && selection.All(&CDrawObj::CanSlant))
        mask |= ObjPage::Slant;
    return mask & CObjPropertySheet::KnownPages();
}

CHyperLinkImgBtn *buttonWithContent(const CDrawView &view)
{
    auto *button = SelectedAs<CHyperLinkImgBtn>(view);
    return button && button->GetContentObject() ? button : nullptr;
}

int contentPageMask(const CHyperLinkImgBtn &button)
{
    // These pages belong to the button that carries the content, so they are taken out of the
    // content's own mask.
    constexpr int ofTheButton = ObjPage::Size | ObjPage::Slant | ObjPage::Shadow;
    return button.GetContentObject()->GetPageMask() & ~ofTheButton & CObjPropertySheet::KnownPages();
}

} // namespace

bool HasPropertyPages(const CDrawView &view)
{
    return pageMask(view.GetSelection()) != 0;
}

bool EditSelectionProperties(CDrawView &view)
{
    // Nothing to edit ends it here, before a sheet is built.
    const std::optional<PROPINFO> info = SelectionProperties(view);
    if (!info)
        return false;
    const CDrawObjList &selection = view.GetSelection();
    const int mask = pageMask(selection);
    CObjPropertySheet sheet(u"オブジェクトのプロパティ"_s, &view);
    ObjPageOptions options = optionsFor(selection, mask);
    addMarkColors(options, view);
    sheet.AddPages(mask, *info, options);
    const CDrawObj *single = view.GetSingleSelection();
    const CImageGuideBox *marked = single ? equipmentFrame(single) : nullptr;
    // A single frame whose mark is selected opens the sheet at the page of the mark.
    if (auto *page = sheet.findChild<CEquipMarkPage *>(); page && marked && marked->GetMarkSelected(-1))
        sheet.ShowPage(page);
    const CImageGuideBox *frame = GetFrameForLeader(view);
    std::optional<PROPINFO> changes;
    bool lineGoes = false;
    Reply markStays = Reply::Cancel;
    while (markStays == Reply::Cancel) { // then the sheet is there again, as it was filled in
        changes = mask ? sheet.Ask() : std::nullopt;
        if (!changes)
            return false;
        // A value that is not set means that the user left it alone, and counts as on. So the line
        // goes only when there is one now and the sheet turned it off explicitly.
        lineGoes = frame && frame->GetLeaderLine() && !changes->leader.on.value_or(true);
        // When no line goes there is nothing to ask; No just ends the loop and is not used
        // afterwards. Cancel leads back to the sheet, while cancelling the sheet itself leaves
        // without a change.
        markStays = !lineGoes
                        ? Reply::No
                        : AskYesNoCancel(&view, frame->HasMark() ? u"マークを残しますか？"_s : u"始点を残しますか？"_s);
    }
    EditSession(view).Commit([&](CDrawObj &object) {
        object.SetPropData(*changes);
        object.UpdateAspectRatio(-1);
        if (auto *changed = lineGoes ? dynamic_cast<CImageGuideBox *>(&object) : nullptr)
            changed->SetAnchorMarkerShown(markStays == Reply::Yes);
    });
    // Looked up anew, because the earlier pointer dates from before the commit. A line that was
    // turned on without an anchor gets its start from AddLeader.
    frame = GetFrameForLeader(view);
    if (changes->leader.on.value_or(false) && frame && !frame->HasAnchor())
        AddLeader(view); // it must begin somewhere
    return true;
}

bool HasButtonContentPages(const CDrawView &view)
{
    const CHyperLinkImgBtn *button = buttonWithContent(view);
    return button && contentPageMask(*button);
}

bool EditButtonContentProperties(CDrawView &view)
{
    // Both pointers are used unchecked, so HasButtonContentPages must hold for the view before
    // this is called.
    CHyperLinkImgBtn &button = *buttonWithContent(view);
    const CDrawObj &content = *button.GetContentObject();
    PROPINFO info;
    content.GetPropData(info);
    const int mask = contentPageMask(button);
    CObjPropertySheet sheet(u"ボタンの内容のプロパティ"_s, &view);
    // The cast only serves the type of the list; optionsFor reads the object. As a list of one,
    // the content also gets the options meant for a single object, such as the smallest size.
    sheet.AddPages(mask, info, optionsFor({const_cast<CDrawObj *>(&content)}, mask));
    const std::optional<PROPINFO> changes = sheet.Ask();
    if (!changes)
        return false;
    // The changes go through the button, which is what the session hands over, and not to the
    // content directly. The cast to a reference throws if another kind of object arrives.
    EditSession(view).Commit(
        [&](CDrawObj &object) { dynamic_cast<CHyperLinkImgBtn &>(object).SetContentProperties(*changes); });
    return true;
}
