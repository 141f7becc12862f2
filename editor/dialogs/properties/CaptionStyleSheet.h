/*
 * Declares two sheets that edit a list of styles item by item. Each copies the styles into a
 * member, changes only that copy through StoreItem and hands it out with GetStyles, so the caller
 * decides whether the answer replaces its own.
 */
#pragma once

#include "editor/dialogs/properties/StyleListSheet.h"
#include "editor/document/ProfileInfo.h"

// The boxes and texts of the captions below pictures.
class CGuideTextPropSheet : public StyleListSheet
{
    Q_OBJECT
public:
    // EquipmentFrames also fixes the horizontal alignment of two of the lines.
    enum class Mode { Frames, EquipmentFrames };
    using Styles = EnumArray<CaptionLine, CaptionStyle>;

    CGuideTextPropSheet(const QString &caption, Mode mode, const Styles &styles, QWidget *parent = nullptr);
    const Styles &GetStyles() const { return m_styles; }

protected:
    PROPINFO LoadItem(int item) override;
    void StoreItem(int item, const PROPINFO &changes) override;

private:
    Mode m_mode;
    QList<CaptionLine> m_lines; // by item
    Styles m_styles;
};

// The arrows that show how air flows, in five sizes.
class CWindflowsPropSheet : public StyleListSheet
{
    Q_OBJECT
public:
    using Styles = EnumArray<WindArrowSize, WindArrowDefaults>;

    CWindflowsPropSheet(const QString &caption, const Styles &styles, QWidget *parent = nullptr);
    const Styles &GetStyles() const { return m_styles; }

protected:
    PROPINFO LoadItem(int item) override;
    void StoreItem(int item, const PROPINFO &changes) override;

private:
    Styles m_styles;
};
