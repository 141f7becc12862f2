#pragma once

#include "editor/dialogs/properties/ObjLinePage.h"

class CDrawView;
class CImageComboBox;
class LeaderPreview;
class CNumberCombo;
class QComboBox;

// The line that leads from a frame to what it tells about: its look, its bends and where it leaves the frame. Callouts
// show only its distance from their box.
class CGuideOptionDlg : public CObjLinePage
{
    Q_OBJECT
public:
    explicit CGuideOptionDlg(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    void UpdateControlStates();
    void UpdatePreview();

    CNumEdit *m_gap, *m_radius;
    CImageComboBox *m_kind;
    CNumberCombo *m_angle;
    QComboBox *m_position;
    QCheckBox *m_fixed;
    LeaderPreview *m_preview = nullptr;
};

// Whether the first selected object has a leader line, and the dialog about it, as one undo step.
bool HasLeaderOptions(const CDrawView &view);
void ShowLeaderOptions(CDrawView &view);
