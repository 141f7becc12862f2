#include "editor/frame/PropertyChanges.h"

#include "editor/dialogs/ObjTermPage.h"
#include "editor/drawobj/DrawObj.h"

namespace {

constexpr double mmPerPoint = 0.3514; // of line widths

EditSession::Change attributes(const PROPINFO &info)
{
    return [info](CDrawObj &object) { EditSession::SetAttributes(object, info); };
}

PROPINFO::Head headOf(const LineEnd &end)
{
    return {end.kind, end.width, end.length, end.centre, {}, {}};
}

} // namespace

EditSession::Change DashChange(int dash)
{
    return [dash](CDrawObj &object) {
        object.SetLineOn(true);
        object.SetPenStyle((object.GetPenStyle() & ~0xF) | dash);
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
    const LineEnd head = PresetLineEnd(arrow == 0 ? 0 : (arrow - 1) % 5 + 1);
    return {arrow > 5 ? head : LineEnd(), head};
}

EditSession::Change ArrowChange(int index)
{
    const auto [start, end] = LineEndsOf(index);
    PROPINFO info;
    info.startHead = headOf(start);
    info.endHead = headOf(end);
    return attributes(info);
}

EditSession::Change AngleChange(double degrees)
{
    return [angle = std::fmod(720 - degrees, 360)](CDrawObj &object) { object.SetAngle(angle); };
}

EditSession::Change GradationChange(int kind)
{
    return [kind](CDrawObj &object) {
        ObjectStyle style = object.GetStyle();
        style.fillOn = true;
        style.fillKind = FillKind::Gradation;
        style.gradation.kind = GradationKind(kind);
        object.SetStyle(style);
    };
}

EditSession::Change FileFillChange(FillKind kind, const QString &path)
{
    PROPINFO info;
    info.fillKind = kind;
    (kind == FillKind::Pattern ? info.patternFile : info.textureFile) = path;
    return attributes(info);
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
        // A colour for a shadow that is not there yet makes one.
        return [info](CDrawObj &object) {
            if (object.CanHaveShadow() && !object.HasShadow())
                object.SetShadowStyle(ShadowKind::Drop);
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

int LineChoices(LineCommand kind)
{
    return kind == LineCommand::Dash ? 5 : kind == LineCommand::Width ? int(std::size(lineWidths)) : 11;
}

EditSession::Change LineChange(int command)
{
    if (command >= int(LineCommand::Arrow))
        return ArrowChange(command - int(LineCommand::Arrow));
    if (command >= int(LineCommand::Width))
        return LineWidthChange(lineWidths[command - int(LineCommand::Width)]);
    return DashChange(command - int(LineCommand::Dash));
}

int PresentLineCommand(LineCommand kind, const PROPINFO &info)
{
    if (!info.lineOn.value_or(false))
        return 0;
    for (int i = 0; i < LineChoices(kind); ++i) {
        const auto same = [](const PROPINFO::Head &head, const LineEnd &end) {
            return head.kind == end.kind &&
                   (end.kind == LineEnd::None ||
                    (head.width == end.width && head.length == end.length && head.centre == end.centre));
        };
        const bool has = kind == LineCommand::Dash ? info.penStyle && (*info.penStyle & 0xF) == i
                         : kind == LineCommand::Width
                             ? info.lineWidth && std::abs(*info.lineWidth * mmPerPoint - lineWidths[i]) < 0.02
                             : same(info.startHead, LineEndsOf(i).first) && same(info.endHead, LineEndsOf(i).second);
        if (has)
            return int(kind) + i;
    }
    return 0;
}
