/*
 * Writes text as records that stay text, with the advance of each character. drawTextItem()
 * measures where the characters end and passes this to addText(), which builds the record apart,
 * selects font and colour, and only then appends it. Half transparent text goes through
 * transparent() together with its outlines, and leaning or mirrored text becomes filled areas.
 */
#include "platform/FontSubstitution.h"
#include "platform/metafile/EmfObjects.h"
#include "platform/metafile/GdiFonts.h"
#include "platform/metafile/RecordingEngine.h"

#include <QRawFont>
#include <QTextLayout>

#include <algorithm>
#include <cmath>

namespace {

// The face that really has the characters: a text may fall back to one behind the first.
QString faceFor(const QFont &font, const QString &text)
{
    // Spaces say little about a font, and half of a surrogate pair is no character. If nothing is
    // left to test, or no family has it, the first family is taken.
    const auto seen = std::ranges::find_if(text, [](QChar c) { return !c.isSpace() && !c.isSurrogate(); });
    const QStringList families = font.families().isEmpty() ? QStringList{font.family()} : font.families();
    if (seen != text.end()) {
        for (const QString &family : families) {
            if (QRawFont::fromFont(substitutedFont(family, 16)).supportsCharacter(*seen))
                return family;
        }
    }
    return families.first();
}

double pixelsOf(const QFont &font)
{
    constexpr double unitsPerPoint = 2540.0 / 72;
    // Sizes in points count on painter units of 0.01 mm: 12 points are 423.3 units.
    return font.pixelSize() > 0 ? font.pixelSize() : font.pointSizeF() * unitsPerPoint;
}

} // namespace

void RecordingEngine::drawTextItem(const QPointF &at, const QTextItem &item)
{
    const QString text = item.text();
    if (text.isEmpty())
        return;
    QTextLayout layout(text, item.font());
    layout.beginLayout();
    const QTextLine line = layout.createLine();
    layout.endLayout();
    QList<double> ends;
    for (int i = 1; i <= text.size(); ++i)
        ends << line.cursorToX(i);
    addText(item.font(), at, text, ends);
}

void RecordingEngine::addText(const QFont &font, QPointF at, const QString &text, const QList<double> &ends)
{
    const double opacity = m_pen.color().alphaF() * m_opacity;
    if (m_pen.style() == Qt::NoPen || opacity <= 0)
        return;
    applyClip();

    const QPointF across(m_transform.m11(), m_transform.m12()), down(m_transform.m21(), m_transform.m22());
    const double wide = std::hypot(across.x(), across.y()), high = std::hypot(down.x(), down.y());
    // Turned text passes, as its axes stay at right angles. The positive determinant rules out
    // mirroring and also keeps both lengths above zero for the division below.
    const bool upright = std::abs(QPointF::dotProduct(across, down)) < 1e-3 * wide * high &&
                         m_transform.determinant() > 0;
    const auto outlines = [&] {
        QPainterPath path;
        path.setFillRule(Qt::WindingFill);
        path.addText(at, font, text);
        return m_transform.map(path);
    };
    if (!upright) { // letters that lean or are turned over have no record: they become areas
        const QBrush brush = std::exchange(m_brush, m_pen.brush());
        fill(outlines());
        m_brush = brush;
        return;
    }

    constexpr quint32 textAt = 76;
    // The fixed fields take 76 bytes, and the advances start at a multiple of four: three letters
    // end at 82, so two zero bytes follow and the advances begin at 84.
    const quint32 length = quint32(text.size()), spacingAt = (textAt + 2 * length + 3) / 4 * 4;
    const QPointF start = m_transform.map(at);
    EmfWriter record;
    record.begin(Emr::ExtTextOutW);
    record.putBounds().put(quint32(2)).put(1.0f).put(1.0f);
    record.put(qint32(std::lround(start.x()))).put(qint32(std::lround(start.y())));
    record.put(length).put(textAt).put(quint32(0)).putBounds().put(spacingAt);
    for (const QChar c : text)
        record.put(quint16(c.unicode()));
    record.put(QByteArray(qsizetype(spacingAt - record.size()), '\0'));
    qint32 last = 0;
    // Needs one end for each UTF-16 unit. Ends at 10.4, 20.8 and 31.2 give the places 10, 21, 31
    // and the advances 10, 11, 10. An end that lies further back gives 0.
    for (const double end : ends) { // from whole place to whole place, so that no error adds up
        const qint32 place = qint32(std::lround(end * wide));
        record.put(std::max(0, place - last));
        last = std::max(last, place);
    }
    record.end();

    const QString face = faceFor(font, text);
    const double pixels = pixelsOf(font);
    const bool isStretched = std::abs(wide / high - 1) > 0.01;
    // Width 0 leaves the font its natural proportions. The angle is negated because y grows
    // downwards while fonts turn counterclockwise.
    use(FontHandle, fontObject(face, font, pixels * high, isStretched ? averageWidthOf(face) * pixels * wide : 0,
                               -std::atan2(across.y(), across.x()) * 180 / M_PI));
    // The stored colour starts out invalid, so the first text always writes its own.
    if (m_textColor != m_pen.color()) {
        m_textColor = m_pen.color();
        m_emf.record(Emr::SetTextColor, {toColorRef(m_textColor)});
    }
    if (opacity > 0.998)
        m_emf.append(record);
    else
        transparent(opacity, m_pen.color(), outlines(), record);
}
