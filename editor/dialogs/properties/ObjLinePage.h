#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"

class CLineStyleCombo;
class CLineTermCombo;
class CLineWidthCombo;
class PictureChoices;
class QCheckBox;
class QFormLayout;

// Whether an object has an outline, and its colour, width, dashes and ends.
class CObjLinePage : public CObjPropPage
{
    Q_OBJECT
public:
    explicit CObjLinePage(const ObjPageOptions &options, QWidget *parent = nullptr);
    void LoadProperties(const PROPINFO &info) override;
    void StoreProperties(PROPINFO &info) const override;

signals:
    void changed(); // another kind or colour was chosen

protected:
    // For lines that are not the object's own.
    static ObjPageOptions WithoutTransparency(ObjPageOptions options)
    {
        options.lineTransparency = false;
        return options;
    }
    void AddDetail(const QString &label, QWidget *field, const QString &unit = {}); // shown while there is a line
    void ShowOnlyDetail(QWidget *field);
    void HideLineEnds();

private:
    void OnSelectLineKind(int kind);
    void ShowKind();
    void SetColor(const std::optional<QColor> &color);

    enum Kind { NoLine, Line };
    ObjPageOptions m_options;
    PictureChoices *m_kind;
    QWidget *m_details;
    QFormLayout *m_form;
    CLineWidthCombo *m_width;
    CLineStyleCombo *m_style;
    CLineTermCombo *m_ends;
    QCheckBox *m_transparent;
    std::optional<QColor> m_color;
};
