#pragma once

#include "editor/dialogs/properties/EquipMarkPicker.h"
#include "editor/dialogs/properties/ObjPropPage.h"

class QButtonGroup;
class QCheckBox;

// The mark of a piece of equipment on a plan: which one, how large and how it is turned.
class CEquipMarkPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CEquipMarkPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;
    void ShowNames() { m_picker->SetNamesShown(true); } // below the marks
    void ShowCategory(int category) { m_picker->ShowCategory(category); }
    std::optional<int> GetMark() const { return m_picker->GetMark(); } // 0 for none

private:
    struct Size
    {
        std::optional<double> width, height, lineWidth; // mm
    };
    QWidget *MakeSizeGroup();
    QWidget *MakeTurnGroup();
    void OnMarkChosen(int mark);
    void ShowSize(const CMarkInfo &info);
    Size GetSize() const;
    void OnSizeEdited(bool widthLeads);
    void CoupleAspect(bool widthLeads);
    void UpdateControlStates();

    ObjPageOptions m_options;
    EquipMarkPicker *m_picker;
    QWidget *m_sizeGroup, *m_turnGroup;
    CNumEdit *m_width, *m_height, *m_lineWidth, *m_angle;
    QCheckBox *m_lock;
    QButtonGroup *m_turn;
    std::optional<int> m_sized; // the mark whose size is shown
    std::optional<double> m_loadedAngle;
    Size m_shown; // before the present edit
    CMarkInfoTbl m_sizes;
};
