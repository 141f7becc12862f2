#pragma once

#include "common/Dialog2.h"
#include "common/NumberFields.h"
#include "editor/drawobj/PropInfo.h"
#include "platform/Metafile.h"

#include <QList>

#include <memory>

class CDrawObj;
class QCheckBox;

// What the pages must know beside the attributes that they edit.
struct ObjPageOptions
{
    FillKinds fillKinds = FillKind::None | FillKind::Solid | FillKind::Gradation | FillKind::Pattern |
                          FillKind::Texture;
    bool lineTransparency = false; // objects without an area are made transparent on the line page
    bool positionEditable = true, sizeEditable = true, angleEditable = true;
    bool textStyleEditable = true;   // off: only font, size, italic, colour and letter spacing
    std::optional<int> smallestSize; // of a text whose characters differ in size
    QList<QColor> documentColors;
    Metafile drawing;                 // whose colours can be changed
    std::shared_ptr<CDrawObj> sample; // a copy of the frame whose line is edited
    enum class Marks {
        OfObject,
        OfBareMark, // which cannot be without a mark
        Choice,     // the mark alone
        Sizes       // of every mark, for new objects
    } marks = Marks::OfObject;
    QList<QColor> markColors;
    QMap<int, QList<QColor>> takenMarkColors; // of the other frames, by their marks
};

// One page of the sheet that edits the attributes of objects. A page never touches an object: it shows a record of
// attributes and tells later what its controls show. Attributes in which objects differ are shown empty.
class CObjPropPage : public QWidget
{
    Q_OBJECT
public:
    explicit CObjPropPage(QWidget *parent = nullptr);

    virtual void LoadProperties(const PROPINFO &info) = 0;
    // What a control shows goes into info; for an empty one info stays as it is.
    virtual void StoreProperties(PROPINFO &info) const = 0;
};

// What a field shows goes into an attribute, which may count in another unit; an empty one leaves it as it is.
template <class Number>
void TakeNumber(const CNumEdit *edit, std::optional<Number> &attribute, double unit = 1)
{
    if (const std::optional<double> shown = ReadNumber(edit))
        attribute = std::is_integral_v<Number> ? qRound(*shown * unit) : *shown * unit;
}
// A box is neither on nor off where objects differ.
void ShowCheck(QCheckBox *box, const std::optional<bool> &on);

// A picture for "nothing": no fill, no line.
QImage MakeNonePicture(const QSize &size);
