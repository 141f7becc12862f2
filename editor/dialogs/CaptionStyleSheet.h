#pragma once

#include "editor/dialogs/ObjPropertySheet.h"
#include "editor/document/ProfileInfo.h"

class QComboBox;

// The boxes and texts of the captions below pictures: one page of attributes for each kind of caption, chosen in a
// list.
class CGuideTextPropSheet : public CObjPropertySheet
{
    Q_OBJECT
public:
    enum class Mode { Frames, EquipmentFrames };
    using Styles = EnumArray<CaptionLine, CaptionStyle>;

    CGuideTextPropSheet(const QString &caption, Mode mode, const Styles &styles, QWidget *parent = nullptr);
    const Styles &GetStyles() const { return m_styles; }

    void accept() override;

private:
    void OnSelectItem(int item);
    void StoreItem();

    Mode m_mode;
    Styles m_styles;
    QComboBox *m_items;
    CaptionLine m_line;
};
