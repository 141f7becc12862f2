#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CBmpStatic;
class CColorItemButton;

// The colours of marks: the one of a frame, which no other frame with the same mark has; for new frames the numbered
// colours from which that is chosen.
class CIGCombinePage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CIGCombinePage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    bool IsForAll() const { return m_options.marks == ObjPageOptions::Marks::Sizes; }
    void Choose(const QColor &color);
    void LeaveTakenColor();
    void UpdateUsableColors();

    ObjPageOptions m_options;
    QList<CColorItemButton *> m_list; // for all
    QList<CBmpStatic *> m_cells;      // for one
    CColorItemButton *m_other = nullptr;
    std::optional<QColor> m_chosen;
    std::optional<int> m_mark;
};
