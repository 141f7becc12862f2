/*
 * Declares the dialog for the look of a page's grid, which takes a PageGrid and hands back a
 * changed copy, leaving the caller to apply it.
 */
#pragma once

#include "common/Dialog2.h"
#include "editor/document/PageSettings.h"

#include <QCheckBox>

class CColorItemButton;
class CNumEdit;
class QButtonGroup;

// How the grid of a page looks.
class CViewDialog : public CDialog2
{
    Q_OBJECT
public:
    CViewDialog(const PageGrid &grid, bool allPages, QWidget *parent = nullptr);
    PageGrid GetGrid() const;
    bool ApplyToAllPages() const { return m_allPages->isChecked(); }

private:
    QWidget *MakeKinds();
    QWidget *MakeSpacings();
    QWidget *MakeLines();
    void EnableLines();

    // As given to the constructor and not changed by the controls; GetGrid builds on it.
    PageGrid m_grid;
    QButtonGroup *m_kind;
    QCheckBox *m_printed, *m_allPages;
    CNumEdit *m_spacingX, *m_spacingY, *m_lineWidth, *m_divisionWidth;
    CColorItemButton *m_color, *m_divisionColor;
};
