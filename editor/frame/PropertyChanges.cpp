/*
 * Turns a choice into an EditSession::Change, a function that is run on an object later. Plain
 * attributes travel in a PROPINFO that holds what the choice sets, while shapes, gradations, art
 * texts and missing shadows need calls on the object itself. PresentChoice and PresentLineCommand
 * go the other way and find the choice that a PROPINFO matches. LineEndsOf and lineWidths serve
 * both directions, so a change to them keeps the two in step.
 */
#include "editor/frame/PropertyChanges.h"

#include "editor/dialogs/properties/ObjTermPage.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/text/DrawGlyph.h"
#include "editor/view/DrawView.h"
#include "editor/view/ShapeTools.h"

using namespace Qt::StringLiterals;

namespace {

constexpr double mmPerPoint = 0.3514; // of line widths

// The info is copied into the function, which may run after the caller's own is gone.
EditSession::Change attributes(const PROPINFO &info)
{
    return [info](CDrawObj &object) { EditSession::SetAttributes(object, info); };
}

PROPINFO::Head headOf(const LineEnd &end)
{
    return {end.kind, end.width, end.length, end.centre, {}, {}};
}

const ShapeTool *figureOf(int command)
{
    const std::span<const ShapeTool> tools = ShapeTools();
    const auto row = std::ranges::find_if(tools, [=](const auto &t) { return t.figure && t.command == command; });
    return row == tools.end() ? nullptr : &*row;
}

// The class alone does not settle it, as lines can be CDrawRects too: the kind must also be that
// of a figure in the tool table.
bool isFigure(const CDrawObj *object)
{
    const auto *rect = dynamic_cast<const CDrawRect *>(object);
    return rect &&
           std::ranges::any_of(ShapeTools(), [=](const auto &t) { return t.figure && t.kind == object->GetKind(); });
}

// The figure takes the place that the object covers: arrows up and down lie on their side.
void takeShape(CDrawObj &object, const ShapeTool &figure)
{
    const auto upright = [](double angle) { return std::fmod(angle, 180) == 90; };
    // The sides are swapped when just one of the two angles is 90 or 270. A place of 400 by 200 at
    // (100, 100) has its middle at (300, 200) and becomes 200 by 400 at (200, 0). This compares
    // with the old angle, so it has to stand before SetAngle.
    if (upright(object.GetAngle()) != upright(figure.angle)) {
        const Rect place = object.GetPositionRef();
        const QPoint middle = place.center();
        const int w = place.height(), h = place.width();
        object.SetPosition(Rect({middle.x() - w / 2, middle.y() - h / 2}, {w, h}));
    }
    object.SetKind(figure.kind);
    object.SetKindWord(quint16(figure.direction));
    object.SetAngle(figure.angle);
    // The cast holds because the caller asks isFigure first, which finds a CDrawRect.
    if (figure.kind == ObjectKind::Sector)
        OpenWholeEllipse(static_cast<CDrawRect &>(object));
}

} // namespace

EditSession::Change DashChange(int dash)
{
    return [dash](CDrawObj &object) {
        // Choosing a dash also turns on a line that was off, as the choice would not be seen
        // otherwise.
        object.SetLineOn(true);
        object.SetDash(dash);
    };
}

EditSession::Change LineWidthChange(double millimetres)
{
    PROPINFO info;
    info.lineOn = true;
    info.lineWidth = millimetres / mmPerPoint;
    return attributes(info);
}

std::pair<LineEnd, LineEnd> LineEndsOf(int arrow)
{
    // 1 to 5 and 6 to 10 share five heads: 3 gives (3 - 1) % 5 + 1 = 3, and 8 gives 3 as well, but
    // being above 5 it puts the head at the start too.
    const LineEnd head = PresetLineEnd(arrow == 0 ? 0 : (arrow - 1) % 5 + 1);
    return {arrow > 5 ? head : LineEnd(), head};
}

EditSession::Change ArrowChange(int index)
{
    const auto [start, end] = LineEndsOf(index);
    PROPINFO info;
    // Both ends are set even where one is bare, so that a choice for the end alone takes a head
    // off the start.
    info.startHead = headOf(start);
    info.endHead = headOf(end);
    return attributes(info);
}

EditSession::Change AngleChange(double degrees)
{
    // Taking from 720 rather than 360 keeps the angle from going below zero for anything up to two
    // turns: 90 gives 270 and 400 gives 320.
    return [angle = std::fmod(720 - degrees, 360)](CDrawObj &object) { object.SetAngle(angle); };
}

std::optional<ColourTarget> ColoursOf(PaletteKind kind)
{
    switch (kind) {
    case PaletteKind::FillColor:
        return ColourTarget::Fill;
    case PaletteKind::LineColor:
        return ColourTarget::Line;
    case PaletteKind::ShadowColor:
        return ColourTarget::Shadow;
    case PaletteKind::TextColor:
        return ColourTarget::Text;
    default:
        return {};
    }
}

EditSession::Change PaletteChange(PaletteKind kind, const QVariant &choice)
{
    // toInt gives 0 for a QColor as well, so the type has to be looked at too; otherwise a colour
    // would be taken for none.
    if (const std::optional<ColourTarget> target = ColoursOf(kind))
        return choice.toInt() == 0 && choice.typeId() == QMetaType::Int ? NoColorChange(*target)
                                                                        : ColorChange(*target, choice.value<QColor>());
    PROPINFO info;
    switch (kind) {
    case PaletteKind::Gradation:
        return [choice](CDrawObj &object) { object.SetGradationFill(GradationKind(choice.toInt())); };
    case PaletteKind::Pattern:
        info.fillKind = FillKind::Pattern;
        info.patternFile = choice.toString();
        break;
    case PaletteKind::Texture:
        info.fillKind = FillKind::Texture;
        info.texture.emplace().file = choice.toString();
        break;
    case PaletteKind::ArtText:
        return [choice](CDrawObj &object) {
            if (auto *text = dynamic_cast<CDrawGlyph *>(&object); text && text->SetLayoutShape(choice.toInt()))
                text->UpdateAspectRatio(-1);
        };
    case PaletteKind::Shape:
        return [choice](CDrawObj &object) {
            if (const ShapeTool *figure = figureOf(choice.toInt()); figure && isFigure(&object))
                takeShape(object, *figure);
        };
    default:
        break;
    }
    return attributes(info);
}

QVariant PresentChoice(PaletteKind kind, const PROPINFO &info)
{
    // Cuts off the folders, whichever slash they are written with. Without a slash both searches
    // give -1, and mid(0) keeps the whole name.
    const auto name = [](const QString &stored) {
        return stored.mid(std::max(stored.lastIndexOf(u'\\'), stored.lastIndexOf(u'/')) + 1);
    };
    const auto color = [](const std::optional<QColor> &value) { return value ? QVariant(*value) : QVariant(); };
    // Compares numbers across two enums: FillKind has to keep the values 4, 8 and 16 that
    // PaletteKind gives to gradation, pattern and texture.
    const auto fills = [&] { return info.fillKind && int(*info.fillKind) == int(kind); };
    switch (kind) {
    case PaletteKind::Gradation:
        return fills() && info.gradation ? QVariant(int(info.gradation->kind)) : QVariant();
    case PaletteKind::Pattern:
        return fills() && info.patternFile ? name(*info.patternFile) : QVariant();
    case PaletteKind::Texture:
        return fills() && info.texture ? name(info.texture->file) : QVariant();
    case PaletteKind::FillColor:
        return color(info.fillColor);
    case PaletteKind::LineColor:
        return color(info.lineColor);
    case PaletteKind::ShadowColor:
        return color(info.shadowColor);
    case PaletteKind::TextColor:
        return color(info.textColor);
    default:
        return {};
    }
}

bool CanUsePalette(PaletteKind kind, const CDrawObjList &selection)
{
    if (kind == PaletteKind::Shape)
        return true; // to draw one
    // One editable object that fits is enough, and an empty selection has none. Line and text
    // colours fit any object, while the fill palettes ask CanFill.
    return std::ranges::any_of(selection, [kind](const CDrawObj *object) {
        const bool fits = kind == PaletteKind::ArtText ? dynamic_cast<const CDrawGlyph *>(object) != nullptr
                          : kind == PaletteKind::ShadowColor
                              ? object->CanHaveShadow()
                              : kind == PaletteKind::LineColor || kind == PaletteKind::TextColor || object->CanFill();
        return fits && object->IsEditable();
    });
}

bool ChangesShape(const CDrawView &view)
{
    return !view.IsJustDrawn() && std::ranges::any_of(view.GetSelection(), isFigure);
}

bool CanTakeShape(const CDrawObjList &selection, int command)
{
    // Each object has to be an editable figure. An empty selection passes this test, so there the
    // command alone decides.
    return figureOf(command) && std::ranges::all_of(selection, [](const CDrawObj *object) {
               return isFigure(object) && object->IsEditable();
           });
}

EditSession::Change ColorChange(ColourTarget target, const QColor &color)
{
    PROPINFO info;
    switch (target) {
    case ColourTarget::Fill:
        info.fillKind = FillKind::Solid;
        info.fillColor = color;
        break;
    case ColourTarget::Line:
        info.lineOn = true;
        info.lineColor = color;
        break;
    case ColourTarget::Shadow:
        info.shadowColor = color;
        // A colour for a shadow that is not there yet makes one; in a group each member has its own.
        return [info](CDrawObj &object) {
            // Members that have a shadow are passed over and so keep its kind. The colour is set
            // after the loop, when there is a shadow to take it.
            for (CDrawObj *member : WithMembers(&object))
                if (!member->IsGroup() && member->CanHaveShadow() && !member->HasShadow())
                    member->SetShadowStyle(ShadowKind::Drop);
            EditSession::SetAttributes(object, info);
        };
    case ColourTarget::Text:
        info.textColor = color;
        break;
    case ColourTarget::PageBackground:
        break;
    }
    return attributes(info);
}

EditSession::Change NoColorChange(ColourTarget target)
{
    PROPINFO info;
    if (target == ColourTarget::Fill)
        info.fillKind = FillKind::None;
    if (target == ColourTarget::Line)
        info.lineOn = false;
    if (target == ColourTarget::Shadow)
        info.shadowStyle = ShadowKind::None;
    return attributes(info);
}

QString NoColorCaption(ColourTarget target)
{
    switch (target) {
    case ColourTarget::Fill:
        return u"塗りつぶしなし"_s;
    case ColourTarget::Line:
        return u"線なし"_s;
    case ColourTarget::Shadow:
        return u"影なし"_s;
    case ColourTarget::PageBackground:
        return u"背景なし"_s;
    case ColourTarget::Text:
        break;
    }
    return {};
}

int LineChoices(LineCommand kind)
{
    return kind == LineCommand::Dash ? 5 : kind == LineCommand::Width ? int(std::size(lineWidths)) : 11;
}

EditSession::Change LineChange(int command)
{
    // Tested from the highest first number down, which needs Arrow above Width and Width above
    // Dash. Width + 5 gives lineWidths[5], 1 mm. The command must be one of the choices: Width +
    // 13 has no entry in the list.
    if (command >= int(LineCommand::Arrow))
        return ArrowChange(command - int(LineCommand::Arrow));
    if (command >= int(LineCommand::Width))
        return LineWidthChange(lineWidths[command - int(LineCommand::Width)]);
    return DashChange(command - int(LineCommand::Dash));
}

int PresentLineCommand(LineCommand kind, const PROPINFO &info)
{
    // A lineOn without a value counts as off, so no choice is reported then.
    if (!info.lineOn.value_or(false))
        return 0;
    for (int i = 0; i < LineChoices(kind); ++i) {
        // Two bare ends are alike whatever measures they carry.
        const auto same = [](const PROPINFO::Head &head, const LineEnd &end) {
            return head.kind == end.kind &&
                   (end.kind == LineEnd::None ||
                    (head.width == end.width && head.length == end.length && head.centre == end.centre));
        };
        // Widths have been converted to points and back, so they are compared with a margin. The
        // closest entries, 0.05 and 0.1, lie 0.05 apart, so a margin of 0.02 cannot fit two of
        // them.
        const bool has = kind == LineCommand::Dash ? info.pen.dash == i
                         : kind == LineCommand::Width
                             ? info.lineWidth && std::abs(*info.lineWidth * mmPerPoint - lineWidths[i]) < 0.02
                             : same(info.startHead, LineEndsOf(i).first) && same(info.endHead, LineEndsOf(i).second);
        if (has)
            return int(kind) + i;
    }
    return 0;
}
