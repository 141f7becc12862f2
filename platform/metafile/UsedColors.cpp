/*
 * Lists the colours a metafile paints with, sorted by RGB value. A collector walks the records
 * once and keeps a small model of the drawing state: text and background colour, chosen pen and
 * brush, saved states and created objects. Setting a colour or making an object merely updates
 * that model; a colour enters the list when a painting record finds it in force. A drawing
 * embedded in a comment gets a collector of its own, whose finds are merged into the outer list.
 */
#include "platform/Metafile.h"
#include "platform/metafile/EmfFormat.h"

#include <QHash>

#include <algorithm>
#include <optional>
#include <vector>

namespace {

bool isText(Emr type)
{
    return type == Emr::ExtTextOutA || type == Emr::ExtTextOutW || type == Emr::PolyTextOutA ||
           type == Emr::PolyTextOutW || type == Emr::SmallTextOut;
}

// The ranges compare enum values as numbers, so they depend on Emr keeping the numbering of the
// file format.
bool paints(Emr type)
{
    const auto between = [type](Emr first, Emr last) { return type >= first && type <= last; };
    return between(Emr::PolyBezier, Emr::PolyPolygon) || between(Emr::AngleArc, Emr::Pie) ||
           between(Emr::LineTo, Emr::PolyDraw) || between(Emr::FillPath, Emr::StrokePath) ||
           between(Emr::FillRgn, Emr::PaintRgn) || between(Emr::BitBlt, Emr::StretchDiBits) ||
           between(Emr::PolyBezier16, Emr::PolyDraw16) || isText(type) || type == Emr::AlphaBlend ||
           type == Emr::TransparentBlt || type == Emr::GradientFill;
}

// Follows which pen, brush and colours are in force, and notes them when something is painted.
class Collector
{
public:
    void read(QByteArrayView records);
    QList<MetaColor> sorted();

private:
    enum Kind { Pen, Brush, Kinds };
    using Slot = std::optional<MetaColor>; // empty: draws nothing, or is one of the system's own
    struct Object
    {
        Kind kind;
        Slot color;
    };
    // SaveDc copies this whole, flags included. Objects and found colours stand outside, since a
    // restore does not undo them.
    struct State
    {
        Slot text, background;
        Slot selected[Kinds];
        bool wasSelected[Kinds] = {}; // until then the object made last counts
    };
    void create(Kind kind, quint32 handle, Slot color);
    void select(quint32 handle);
    void use(const Slot &color);

    State m_state;
    std::vector<State> m_saved;
    QHash<quint32, Object> m_objects;
    QList<MetaColor> m_colors;
};

void Collector::use(const Slot &color)
{
    if (color && !m_colors.contains(*color))
        m_colors << *color;
}

void Collector::create(Kind kind, quint32 handle, Slot color)
{
    m_objects.insert(handle, {kind, color});
    if (!m_state.wasSelected[kind])
        m_state.selected[kind] = color;
}

// Created objects come first. For the rest the unsigned difference picks out the stock objects:
// stockObjects + 7 gives 7, an empty pen, while a small unknown handle wraps to a huge number and
// changes nothing.
void Collector::select(quint32 handle)
{
    const auto choose = [this](Kind kind, const Slot &color) {
        m_state.selected[kind] = color;
        m_state.wasSelected[kind] = true;
    };
    if (const auto object = m_objects.constFind(handle); object != m_objects.constEnd())
        choose(object->kind, object->color);
    else if (const quint32 stock = handle - stockObjects; stock <= 5 || stock == 18)
        choose(Brush, {});
    else if (stock <= 8 || stock == 19)
        choose(Pen, {});
}

void Collector::read(QByteArrayView data)
{
    constexpr quint32 nullPen = 5, nullBrush = 1;
    EmfRecords records(data);
    quint32 skip = 0;
    for (EmfRecord r; records.next(r);) {
        if (skip) {
            --skip;
            continue;
        }
        // Offsets count from the start of the record. The top byte is no part of the colour and is
        // masked off; the record type is kept with it.
        const auto color = [&r](quint64 offset) { return MetaColor{r.data.u32(offset) & 0xFFFFFF, int(r.type)}; };
        switch (r.type) {
        case Emr::SetTextColor:
            m_state.text = color(8);
            break;
        case Emr::SetBkColor:
            m_state.background = color(8);
            break;
        case Emr::CreatePen:
            create(Pen, r.data.u32(8), (r.data.u32(12) & 15) == nullPen ? Slot() : color(24));
            break;
        case Emr::ExtCreatePen:
            create(Pen, r.data.u32(8), (r.data.u32(28) & 15) == nullPen ? Slot() : color(40));
            break;
        case Emr::CreateBrush:
            create(Brush, r.data.u32(8), r.data.u32(12) == nullBrush ? Slot() : color(16));
            break;
        case Emr::SelectObject:
            select(r.data.u32(8));
            break;
        case Emr::SaveDc:
            if (m_saved.size() < 256)
                m_saved.push_back(m_state);
            break;
        case Emr::RestoreDc: {
            // A negative level counts from the newest state, a positive one from the oldest: with
            // three saved, -1 gives index 2 and 1 gives index 0. The restored state and those
            // above it are dropped. Level 0 gives -1 and is ignored.
            const qint64 level = r.data.i32(8), index = level < 0 ? qint64(m_saved.size()) + level : level - 1;
            if (index >= 0 && index < qint64(m_saved.size())) {
                m_state = m_saved[size_t(index)];
                m_saved.resize(size_t(index));
            }
            break;
        }
        case Emr::SetPixel:
        case Emr::ExtFloodFill:
            use(color(16));
            break;
        case Emr::Comment:
            if (const Bytes comment = r.data.part(12, r.data.u32(8)); comment.view().startsWith(vectorComment)) {
                Collector inner;
                inner.read(comment.from(12).view());
                for (const MetaColor &found : inner.m_colors)
                    use(found);
                // That many records after the comment are passed over; the drawing inside it has
                // been counted in their place.
                skip = comment.u32(8);
            }
            break;
        default:
            if (!paints(r.type))
                break;
            if (isText(r.type))
                use(m_state.text);
            use(m_state.background);
            use(m_state.selected[Pen]);
            use(m_state.selected[Brush]);
        }
    }
}

QList<MetaColor> Collector::sorted()
{
    // Stable, so colours with the same RGB value stay in the order in which they were first
    // painted.
    std::ranges::stable_sort(m_colors, {}, [](const MetaColor &c) { return fromColorRef(c.color).rgb(); });
    return m_colors;
}

} // namespace

QList<MetaColor> Metafile::usedColors() const
{
    Collector collector;
    collector.read(m_emf);
    return collector.sorted();
}
