/*
 * Carries an object's properties into a PROPINFO for the property pages and takes changed ones
 * back. The fields are optional on the way back: an empty one leaves the object's value as it is,
 * so one PROPINFO can change a single property. CDrawRect calls the base method first in both
 * directions and then adds text, corners and vertices. GetPageMask decides which pages an object
 * offers, and through them which parts GetPropData reports.
 */
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/PropInfo.h"

// Between objects and the property pages.

namespace {

// Calls set with the field's value, or does nothing if the field is empty.
template <class T, class Set>
void apply(const std::optional<T> &field, Set set)
{
    if (field)
        set(*field);
}

// Works on a copy and returns it, so the caller decides when the line end changes. A given colour
// also raises its changed flag, even if it equals the former one.
LineEnd changedHead(LineEnd end, const PROPINFO::Head &head)
{
    end.kind = head.kind.value_or(end.kind);
    end.width = head.width.value_or(end.width);
    end.length = head.length.value_or(end.length);
    end.centre = head.centre.value_or(end.centre);
    apply(head.lineColor, [&](const QColor &c) { end.lineColor = toColorRef(c), end.lineColorChanged = 1; });
    apply(head.fillColor, [&](const QColor &c) { end.fillColor = toColorRef(c), end.fillColorChanged = 1; });
    return end;
}

} // namespace

void CDrawObj::GetPropData(PROPINFO &info) const
{
    info.kind = m_kind;
    info.closedOutline = !IsOpenOutline();
    info.shadowAllowed = CanHaveShadow();
    info.transparencyAllowed = CanBeTransparent();
    const int pages = GetPageMask();
    info.parts = (pages & ObjPage::Fill ? PROPINFO::Fill : 0) | (pages & ObjPage::Arrows ? PROPINFO::Heads : 0);
    info.SetPosition(GetShownPlace());
    info.angle = m_angle;
    info.slantX = m_slantX;
    info.slantY = m_slantY;
    info.locked = m_locked;
    info.SetStyle(m_style);
}

// Goes through the object's setters for most fields. Line ends and shadow are merged into copies
// first, because each is handed over as a whole and fields that were not given must keep their
// present values.
void CDrawObj::SetPropData(const PROPINFO &info)
{
    apply(info.locked, [&](bool v) { SetLock(v); });
    apply(info.angle, [&](double v) { SetAngle(v); });
    apply(info.slantX, [&](double v) { SetSlantX(v); });
    apply(info.slantY, [&](double v) { SetSlantY(v); });
    TakeShownPlace(info);

    apply(info.lineColor, [&](const QColor &v) { SetLineColor(v); });
    apply(info.lineOn, [&](bool v) { SetLineOn(v); });
    apply(info.lineWidth, [&](double v) { SetLineWidth(v); });
    apply(info.pen.dash, [&](int v) { SetDash(v); });
    apply(info.pen.flatEnds, [&](bool v) { SetFlatEnds(v); });
    SetLineEnds(changedHead(m_style.startEnd, info.startHead), changedHead(m_style.endEnd, info.endHead));

    // Without a fill kind this is true for each kind, so a gradation, texture or pattern given
    // alone is still taken.
    const auto fillIs = [&](FillKind kind) { return !info.fillKind || *info.fillKind == kind; };
    if (CanFill()) {
        if (info.fillKind) {
            SetFillOn(*info.fillKind != FillKind::None);
            SetFillType(*info.fillKind);
        }
        // Read after the new kind was set above. SetFillType(kind) follows SetFillColor to hold
        // the kind that applies now, whatever setting a colour does to it. A figure whose fill is
        // off takes no colour.
        const FillKind kind = m_style.fillKind;
        const bool on = m_style.fillOn;
        if (fillIs(FillKind::Solid) && on)
            apply(info.fillColor, [&](const QColor &v) { SetFillColor(v), SetFillType(kind); });
        if (fillIs(FillKind::Gradation))
            apply(info.gradation, [&](const CGradationInfo &v) { SetGradation(v); });
        if (fillIs(FillKind::Texture))
            apply(info.texture, [&](const CTextureInfo &v) {
                SetTextureFile(v.file);
                if (m_style.texture.content.isEmpty())
                    HoldTexture(v.content); // the board has it, the disk no longer
            });
        if (fillIs(FillKind::Pattern)) {
            apply(info.patternFile, [&](const QString &v) { SetPatternFile(v); });
            // Runs even when neither colour was given; the present colours then go back in
            // unchanged.
            SetPatternColors(info.patternColor1.value_or(fromColorRef(m_style.pattern.color1)),
                             info.patternColor2.value_or(fromColorRef(m_style.pattern.color2)));
        }
    }
    apply(info.transparency, [&](int v) { SetTransparency(v); });

    CShadowData shadow = m_style.shadow;
    shadow.style = info.shadowStyle.value_or(shadow.style);
    apply(info.shadowColor, [&](const QColor &v) { shadow.color = toColorRef(v); });
    shadow.transparency = info.shadowTransparency.value_or(shadow.transparency);
    shadow.blur = info.shadowBlur.value_or(shadow.blur);
    shadow.offsetX = info.shadowOffsetX.value_or(shadow.offsetX);
    shadow.offsetY = info.shadowOffsetY.value_or(shadow.offsetY);
    shadow.angle = info.shadowAngle.value_or(shadow.angle);
    shadow.height = info.shadowHeight.value_or(shadow.height);
    // SetShadow is called once with the merged result, and not at all if nothing differs.
    if (shadow != m_style.shadow)
        SetShadow(shadow);
}

void CDrawRect::GetPropData(PROPINFO &info) const
{
    CDrawObj::GetPropData(info);
    info.vertices = m_values.vertices;
    info.fold = m_lineEndStyle;
    info.cornerWidth = m_values.corner.width();
    info.cornerHeight = m_values.corner.height();
    info.SetTextStyle(m_text.style);
    info.MergeTextRuns(m_text.text);
    info.text = GetText();
    info.hAlign = m_text.hAlign;
    info.vAlign = m_text.vAlign;
    info.marginLeft = m_text.margins[0];
    info.marginTop = m_text.margins[1];
    info.marginRight = m_text.margins[2];
    info.marginBottom = m_text.margins[3];
    info.wordWrap = m_text.wordWrap;
    info.fitMode = m_text.fitMode;
    // Depends on the mask of the present kind: a figure without the text page must not offer text
    // settings.
    if (!(GetPageMask() & ObjPage::Text))
        info.parts &= ~PROPINFO::Text; // lines
}

// Takes the formatting of the text, but not info.text; who wants other words sets them separately,
// as CDrawPoly::ConvertToShape does. Several values are written straight into the members, so the
// calls at the end have to announce the change.
void CDrawRect::SetPropData(const PROPINFO &info)
{
    CDrawObj::SetPropData(info);
    m_values.vertices = info.vertices.value_or(m_values.vertices);
    m_lineEndStyle = info.fold.value_or(m_lineEndStyle);
    m_values.corner = {info.cornerWidth.value_or(m_values.corner.width()),
                       info.cornerHeight.value_or(m_values.corner.height())};
    info.GetTextStyle(m_text.style);
    m_text.text.SetCharAttributes(info.GetCharAttributes());
    apply(info.hAlign, [&](HAlign v) { m_text.SetHAlign(v); });
    m_text.vAlign = info.vAlign.value_or(m_text.vAlign);
    m_text.margins = {info.marginLeft.value_or(m_text.margins[0]), info.marginTop.value_or(m_text.margins[1]),
                      info.marginRight.value_or(m_text.margins[2]), info.marginBottom.value_or(m_text.margins[3])};
    m_text.wordWrap = info.wordWrap.value_or(m_text.wordWrap);
    m_text.fitMode = info.fitMode.value_or(m_text.fitMode);
    // The fitted box belongs to the former margins, wrapping and fit mode. It is emptied before
    // Layout runs.
    m_text.fittedBox = {};
    OutlineChanged();
    Layout();
}

// Starts from the pages for areas and narrows or widens them by kind. Text follows from Fill: an
// arc has line and size pages only, so it gets no text page, while a free outline gains or loses
// it as it is closed or opened.
int CDrawRect::GetPageMask() const
{
    int mask = ObjPage::OfAreas;
    switch (GetKind()) {
    case ObjectKind::Line:
        mask = ObjPage::OfLines;
        break;
    case ObjectKind::FreeOutline:
        mask = IsOpenOutline() ? ObjPage::OfLines : ObjPage::OfAreas;
        break;
    case ObjectKind::Arc:
        mask = ObjPage::Line | ObjPage::Size;
        break;
    case ObjectKind::CornerLine:
        mask = ObjPage::OfLines | ObjPage::Fold;
        break;
    case ObjectKind::RegularPolygon:
        mask = ObjPage::OfAreas | ObjPage::Polygon;
        break;
    default:
        break;
    }
    return mask | (CanHaveShadow() ? int(ObjPage::Shadow) : 0) | (mask & ObjPage::Fill ? int(ObjPage::Text) : 0);
}
