/*
 * Edits the font of dimensions, whether they are shown, and their distance from the edge. The
 * dialog adds a row of its own to the general text dialog. EditDimensionFont works on a copy of
 * the object's measure data and writes it back if something differs.
 */
#include "editor/dialogs/text/DimensionFont.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/NumberFields.h"
#include "editor/dialogs/text/TextDialog.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/text/TextStyle.h"
#include "editor/view/CommandBinder.h"
#include "imaging/text/VectText.h"

#include <QCheckBox>

using namespace Qt::StringLiterals;

namespace {

class DimensionFontDlg : public CTextDialog
{
public:
    DimensionFontDlg(const CMeasureInfo &measures, QWidget *parent)
        : CTextDialog(u"寸法入力多角形フォント"_s, parent), shown(new QCheckBox(u"寸法を表示"_s)),
          distance(MakeNumber(0, 1000, u"mm"_s, 1))
    {
        PROPINFO format;
        format.SetTextStyle(measures.textStyle);
        SetFormat(format);
        // Paragraph settings and colour are switched off, which leaves the character format to
        // edit.
        EnableParagraphs(false);
        EnableColor(false);
        CVectText sample;
        const CCharData style = CharStyleOf(measures.textStyle);
        sample.AppendString(u"123,456"_s, style);
        SetSample(sample, style);
        shown->setChecked(measures.showDimensions);
        distance->SetValueClamped(measures.textOffset);
        auto *label = MakeLabel(u"辺からの距離(&D):"_s, distance);
        // The place 2 depends on the order in which the base class builds its layout.
        static_cast<QVBoxLayout *>(layout())->insertLayout(
            2, InRow({shown, Space::around, label, distance, {}}, Space::inside));
    }
    QCheckBox *shown;
    CNumEdit *distance;
};

} // namespace

bool ShowsDimensions(const CDrawObj *object)
{
    const auto *shape = dynamic_cast<const CDrawRect *>(object);
    // Covers two classes: the measuring object itself and a shape whose kind is a measuring
    // polygon. Null gives false, as both casts then fail.
    return dynamic_cast<const CMeasurePoly *>(object) || (shape && shape->GetKind() == ObjectKind::MeasurePolygon);
}

bool EditDimensionFont(CDrawView &view, CDrawObj &object)
{
    CMeasureInfo measures = object.GetMeasureInfo();
    DimensionFontDlg dialog(measures, &view);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    // Without format changes the text style in the copy stays as it was; the two fields of the
    // added row are read in either case.
    if (const std::optional<PROPINFO> changes = dialog.GetFormatChanges())
        changes->GetTextStyle(measures.textStyle);
    measures.showDimensions = dialog.shown->isChecked();
    measures.textOffset = float(dialog.distance->GetValue());
    if (measures == object.GetMeasureInfo())
        return false;
    // GetMeasureInfo() is assigned to here, so the whole data is replaced at once, inside the
    // change.
    ChangeObject(view, object, [&] { object.GetMeasureInfo() = measures; });
    return true;
}
