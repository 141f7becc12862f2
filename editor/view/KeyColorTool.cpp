/*
 * Lets the user pick a colour from a selected picture and makes it the key colour of the selected
 * pictures. Moving the pointer reads the colour through ColorAt and shows it in a swatch; a click
 * or the dialog leads to Take, which changes the pictures, clears the tool's state and returns to
 * the selection tool. The decoded pixels are kept between moves, and while they exist the tool
 * counts as busy.
 */
#include "editor/view/KeyColorTool.h"

#include "common/Look.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/Transaction.h"
#include "editor/image/DrawImage.h"
#include "editor/view/AskForPictures.h"
#include "editor/view/DrawView.h"

#include <QColorDialog>
#include <QKeyEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

CKeyColorTool::CKeyColorTool() : CDrawTool(Cmd::TransparentColor) {}

QColor CKeyColorTool::ColorAt(const CDrawView &view, QPoint at)
{
    // The first selected picture with a pixel at this point answers, even if others lie there too.
    for (const CDrawImage *picture : SelectedPictures(view)) {
        const std::optional<QPoint> pixel = picture->GetPixelAt(at);
        if (!pixel)
            continue;
        // Decoding at every move would be slow, so it happens again only for another picture or
        // after a reset. The id is compared before it is overwritten below. A failed decode leaves
        // a null image and gives an invalid colour.
        if (m_pixels.isNull() || m_picture != picture->GetId())
            m_pixels = picture->GetPictureObject()->GetImageFile().Decode().value_or(QImage());
        m_picture = picture->GetId();
        return m_pixels.valid(*pixel) ? m_pixels.pixelColor(*pixel) : QColor();
    }
    return {};
}

void CKeyColorTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    m_pointer = event.client;
    m_color = ColorAt(view, event.at);
    view.viewport()->update();
}

void CKeyColorTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    // Read anew at the click, so it does not depend on an earlier move; beside the pictures
    // nothing happens.
    if (const QColor color = ColorAt(view, event.at); color.isValid())
        Take(view, color);
}

bool CKeyColorTool::OnKeyDown(CDrawView &view, QKeyEvent &event)
{
    if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter)
        return false;
    const QList<CDrawImage *> pictures = SelectedPictures(view);
    const QColor color = QColorDialog::getColor(m_color.isValid() ? m_color
                                                : pictures.isEmpty()
                                                    ? QColor(Qt::white)
                                                    : pictures.first()->GetPictureObject()->GetKeyColor(),
                                                &view, u"透過色設定"_s, QColorDialog::DontUseNativeDialog);
    if (color.isValid())
        Take(view, color);
    // The key counts as handled even if the dialog was cancelled.
    return true;
}

void CKeyColorTool::Take(CDrawView &view, const QColor &color)
{
    Transaction change(view);
    for (CDrawImage *picture : SelectedPictures(view)) {
        picture->GetPictureObject()->SetKeyColor(true, color);
        picture->Invalidate();
    }
    change.commit();
    // Empties the pixels as well, which ends IsBusy before the tool changes.
    OnCancel(view);
    view.Tools().SetCurrent(ToolId::Select);
}

void CKeyColorTool::OnCancel(CDrawView &view)
{
    m_pixels = {};
    m_color = {};
    view.viewport()->update();
}

QCursor CKeyColorTool::GetCursor(const CDrawView &) const
{
    static const QCursor picker(Icon(u"color-picker"_s).pixmap(24, 24), 3, 20);
    return picker;
}

QString CKeyColorTool::GetPrompt() const
{
    return u"透明にする色を画像の上でクリック（Enter: 色を指定、右クリック: 中止）"_s;
}

void CKeyColorTool::Paint(QPainter &painter, const CDrawView &) const
{
    if (!m_color.isValid())
        return;
    constexpr double side = 28, away = 14;
    const QRectF swatch(m_pointer + QPointF(away, away), QSizeF(side, side));
    // A white border with a thin line around it keeps the swatch visible on light and dark
    // pictures.
    painter.setPen(QPen(Qt::white, 3));
    painter.setBrush(m_color);
    painter.drawRect(swatch);
    painter.setPen(lookColours().iconLine);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(swatch.adjusted(-2, -2, 2, 2));
}
