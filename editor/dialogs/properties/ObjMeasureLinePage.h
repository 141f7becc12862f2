#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CImageComboBox;
class QButtonGroup;

// The marks at the ends of dimension lines, and the lines that lead from them to what is measured.
class CObjMeasureLinePage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjMeasureLinePage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    void UpdateControlStates();

    QButtonGroup *m_marks, *m_leaders;
    CImageComboBox *m_markStyle;
    CNumEdit *m_length, *m_toBase, *m_toValue;
};
