/*
 * Plays metafile records in order: a record's type picks a method from a table, and that method
 * changes the state or draws to the sink. Some output is held back on the way: single lines are
 * gathered into a run, a picture may wait for its successor, and inverting figures wait until it
 * is clear whether they belong to a gradient. finish() lets go of what is still waiting, so the
 * drawing is complete only when play() has reached its end.
 */
#include "platform/metafile/EmfPlayer.h"

#include <array>
#include <cmath>

EmfPlayer::EmfPlayer(const EmfHeader &header, quint64 drawing, const QRectF &target, const ColorMap *colors,
                     MetaSink &sink)
    : m_header(header), m_drawing(drawing), m_target(target), m_sink(sink)
{
    // Target units for one unit of the frame. The sides of the frame are divisors here, so neither
    // may be zero.
    const double x = target.width() / header.frame.width(), y = target.height() / header.frame.height();
    // A pixel is first sized in frame units, then scaled; the shift brings the frame's corner onto
    // the target's. With a frame 1000 wide from 100 and a target 500 wide from 0, x is 0.5, a
    // pixel of 20 spans 10 and the shift is -50.
    m_deviceToTarget = QTransform(header.pixel.width() * x, 0, 0, header.pixel.height() * y,
                                  target.left() - header.frame.left() * x, target.top() - header.frame.top() * y);
    m_state.unitInTarget = std::sqrt(std::abs(x * y));
    if (colors) {
        for (const ColorMap::Entry &entry : colors->entries) { // the first entry of a colour counts
            if (const quint32 source = entry.source & 0xFFFFFF; !m_colors.contains(source))
                m_colors.insert(source, entry.replacement & 0xFFFFFF);
        }
    }
    transformChanged();
}

void EmfPlayer::play(QByteArrayView records)
{
    m_start = records.data();
    EmfRecords reader(records);
    for (EmfRecord record; reader.next(record);) {
        if (m_skip > 0)
            --m_skip;
        else
            play(record);
    }
    finish();
}

void EmfPlayer::finish()
{
    // A run drawn in an inverting mode is itself held back by figure(), so the inverted figures
    // must come last.
    flushLine();
    flushPicture();
    drawInverted();
}

void EmfPlayer::play(const EmfRecord &record)
{
    using Handler = void (EmfPlayer::*)(const EmfRecord &);
    static const auto handlers = [] {
        std::array<Handler, size_t(Emr::Last) + 1> table{};
        const auto set = [&table](Handler handler, std::initializer_list<Emr> types) {
            for (const Emr type : types)
                table[size_t(type)] = handler;
        };
        using P = EmfPlayer;
        set(&P::createPen, {Emr::CreatePen});
        set(&P::extCreatePen, {Emr::ExtCreatePen});
        set(&P::createBrush, {Emr::CreateBrush});
        set(&P::createPatternBrush, {Emr::CreateMonoBrush, Emr::CreateDibPatternBrush});
        set(&P::createFont, {Emr::ExtCreateFont});
        set(&P::selectObject, {Emr::SelectObject});
        set(&P::deleteObject, {Emr::DeleteObject});

        set(&P::setMapping,
            {Emr::SetMapMode, Emr::SetWindowExt, Emr::SetWindowOrg, Emr::SetViewportExt, Emr::SetViewportOrg,
             Emr::ScaleViewportExt, Emr::ScaleWindowExt, Emr::SetWorldTransform, Emr::ModifyWorldTransform});
        set(&P::setMode, {Emr::SetBkMode, Emr::SetPolyFillMode, Emr::SetRop2, Emr::SetTextAlign, Emr::SetArcDirection});
        set(&P::setColor, {Emr::SetTextColor, Emr::SetBkColor});
        set(&P::saveDc, {Emr::SaveDc});
        set(&P::restoreDc, {Emr::RestoreDc});
        set(&P::clipRect, {Emr::IntersectClipRect, Emr::ExcludeClipRect});
        set(&P::offsetClip, {Emr::OffsetClipRgn});
        set(&P::selectClipPath, {Emr::SelectClipPath});
        set(&P::selectClipRegion, {Emr::ExtSelectClipRgn});
        set(&P::comment, {Emr::Comment});

        set(&P::moveTo, {Emr::MoveTo});
        set(&P::lineTo, {Emr::LineTo});
        set(&P::poly, {Emr::PolyBezier, Emr::Polygon, Emr::Polyline, Emr::PolyBezierTo, Emr::PolylineTo,
                       Emr::PolyBezier16, Emr::Polygon16, Emr::Polyline16, Emr::PolyBezierTo16, Emr::PolylineTo16});
        set(&P::polyPoly, {Emr::PolyPolyline, Emr::PolyPolygon, Emr::PolyPolyline16, Emr::PolyPolygon16});
        set(&P::polyDraw, {Emr::PolyDraw, Emr::PolyDraw16});
        set(&P::boxFigure, {Emr::Ellipse, Emr::Rectangle, Emr::RoundRect});
        set(&P::arcFigure, {Emr::Arc, Emr::Chord, Emr::Pie, Emr::ArcTo});
        set(&P::angleArc, {Emr::AngleArc});
        set(&P::pathBracket,
            {Emr::BeginPath, Emr::EndPath, Emr::CloseFigure, Emr::AbortPath, Emr::FlattenPath, Emr::WidenPath});
        set(&P::paintPath, {Emr::FillPath, Emr::StrokeAndFillPath, Emr::StrokePath});
        set(&P::region, {Emr::FillRgn, Emr::FrameRgn, Emr::PaintRgn});
        set(&P::setPixel, {Emr::SetPixel});
        set(&P::gradientFill, {Emr::GradientFill});

        set(&P::bitBlt, {Emr::BitBlt, Emr::StretchBlt, Emr::MaskBlt, Emr::AlphaBlend, Emr::TransparentBlt});
        set(&P::plgBlt, {Emr::PlgBlt});
        set(&P::stretchDib, {Emr::SetDiBitsToDevice, Emr::StretchDiBits});

        set(&P::extTextOut, {Emr::ExtTextOutA, Emr::ExtTextOutW});
        set(&P::polyTextOut, {Emr::PolyTextOutA, Emr::PolyTextOutW});
        set(&P::smallTextOut, {Emr::SmallTextOut});
        return table;
    }();

    // Checked before the table is read, which ends at this type.
    if (record.type > Emr::Last)
        return;
    const Handler handler = handlers[size_t(record.type)];
    // Types without a handler are passed over and leave a run of lines unbroken.
    if (!handler)
        return;
    // The run must be drawn with the pen and mapping it was recorded under, before the handler can
    // change them. LineTo and MoveTo go on with it.
    if (m_lineLength && record.type != Emr::LineTo && record.type != Emr::MoveTo)
        flushLine();
    m_recordStart = record.data.view().data();
    (this->*handler)(record);
}
