/*
 * Carries the settings of dimensions to the property pages and back. Each class lets its base
 * class fill or take the common part first and then adds its own. For the sheet a value is copied
 * into PROPINFO; on the way back only values that are present there replace those of the object.
 */
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/ObjPages.h"
#include "editor/drawobj/PropInfo.h"

// Between dimensions and the property pages.

int CMeasureLine::GetPageMask() const
{
    return ObjPage::Line | ObjPage::Text | ObjPage::MeasureLine;
}

void CMeasureLine::GetPropData(PROPINFO &info) const
{
    CDrawObj::GetPropData(info);
    info.SetTextStyle(GetMeasureInfo().textStyle);
    // Announces that the fields below are filled in.
    info.parts |= PROPINFO::Measures;
    info.dotsShown = m_measures.showDots;
    info.dotsFilled = m_measures.fillDots;
    info.extensionsShown = m_measures.showExtensionLines;
    info.extension = m_measures.extension;
    info.lineDistance = m_measures.lineDistance;
    info.textGap = m_measures.textGap;
}

void CMeasureLine::SetPropData(const PROPINFO &info)
{
    CDrawObj::SetPropData(info);
    info.GetTextStyle(GetMeasureInfo().textStyle);
    // A field without a value leaves the object's own setting as it is, so one changed field can
    // be written without touching the others.
    m_measures.showDots = info.dotsShown.value_or(m_measures.showDots);
    m_measures.fillDots = info.dotsFilled.value_or(m_measures.fillDots);
    m_measures.showExtensionLines = info.extensionsShown.value_or(m_measures.showExtensionLines);
    m_measures.extension = info.extension.value_or(m_measures.extension);
    m_measures.lineDistance = info.lineDistance.value_or(m_measures.lineDistance);
    m_measures.textGap = info.textGap.value_or(m_measures.textGap);
}

int CMeasurePoly::GetPageMask() const
{
    // The polygon keeps the pages of its base; its side lengths are texts and need the text page
    // too.
    return CDrawPoly::GetPageMask() | ObjPage::Text;
}

void CMeasurePoly::GetPropData(PROPINFO &info) const
{
    CDrawPoly::GetPropData(info);
    info.SetTextStyle(GetMeasureInfo().textStyle);
}

void CMeasurePoly::SetPropData(const PROPINFO &info)
{
    CDrawPoly::SetPropData(info);
    info.GetTextStyle(GetMeasureInfo().textStyle);
}
