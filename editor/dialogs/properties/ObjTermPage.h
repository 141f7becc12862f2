#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CColorItemButton;
class CTermCombo;

// What the pictures in lists of line ends stand for: 0 none, 1 to 3 arrows, 4 a rhombus, 5 a dot.
LineEnd PresetLineEnd(int index);

// The heads at the two ends of a line.
class CObjTermPage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjTermPage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

private:
    struct End
    {
        CTermCombo *head;
        CNumEdit *width, *length, *centre;
        CColorItemButton *fill, *line;
    };
    QWidget *MakeEnd(End &end, bool start);
    void OnSelectHead(const End &end);
    static void EnableOptions(const End &end);
    static void Load(const End &end, const PROPINFO::Head &head, const PROPINFO &info);
    static void Store(const End &end, PROPINFO::Head &head);

    ObjPageOptions m_options;
    End m_start{}, m_end{};
};
