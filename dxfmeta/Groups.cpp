/*
 * Splits a drawing into groups of code and value and gathers them into entities, whose values are
 * converted when asked for. GroupReader keeps nothing but a position and the current group, so a
 * copy of it can look ahead. Names and values are views, so the data must outlive what is read
 * from it. Numbers that cannot be read become 0 instead of an error.
 */
#include "dxfmeta/Groups.h"

#include <QPointF>

#include <charconv>
#include <cmath>
#include <cstring>

namespace dxf {

namespace {

// Without the blanks and the plus sign that the conversion does not take.
QByteArrayView numberPart(QByteArrayView value)
{
    while (!value.isEmpty() && (value.front() == ' ' || value.front() == '\t'))
        value = value.sliced(1);
    return value.startsWith('+') ? value.sliced(1) : value;
}

// The whole line must be a number, blanks aside: 10 with blanks around it is a code, 10 mm is not.
bool isCode(QByteArrayView line, int *code)
{
    const QByteArrayView part = numberPart(line);
    const auto [end, error] = std::from_chars(part.begin(), part.end(), *code);
    if (error != std::errc())
        return false;
    for (const char *rest = end; rest != part.end(); ++rest) {
        if (*rest != ' ' && *rest != '\t')
            return false;
    }
    return true;
}

} // namespace

double DxfGroup::number() const
{
    const QByteArrayView part = numberPart(value);
    double result = 0;
    // Stops at the first character that does not fit, so 12.5mm gives 12.5, and leaves 0 on an
    // error. It also takes inf and nan, hence the check below.
    std::from_chars(part.begin(), part.end(), result);
    return std::isfinite(result) ? result : 0;
}

int DxfGroup::whole() const
{
    // The lowest int is left out of the range, so callers may take std::abs of the result.
    const double all = std::trunc(number());
    return int(std::clamp(all, -2147483647.0, 2147483647.0));
}

quint64 DxfGroup::handle() const
{
    constexpr int hexadecimal = 16;
    const QByteArrayView part = numberPart(value);
    quint64 result = 0;
    std::from_chars(part.begin(), part.end(), result, hexadecimal);
    return result;
}

const DxfGroup *DxfEntity::find(int code) const
{
    for (const DxfGroup &group : groups) {
        if (group.code == code)
            return &group;
    }
    return nullptr;
}

void DxfGroup::read(int x, QPointF &point) const
{
    if (code == x)
        point.setX(number());
    else if (code == x + 10)
        point.setY(number());
}

void DxfGroup::read(int x, QList<QPointF> &points) const
{
    // Codes 10, 20, 10, 20 make two points; a y before the first x is dropped.
    if (code == x)
        points.emplaceBack();
    if (!points.isEmpty())
        read(x, points.last());
}

double DxfEntity::number(int code, double missing) const
{
    const DxfGroup *group = find(code);
    return group ? group->number() : missing;
}

int DxfEntity::whole(int code, int missing) const
{
    const DxfGroup *group = find(code);
    return group ? group->whole() : missing;
}

QList<double> DxfEntity::numbers(int code) const
{
    QList<double> numbers;
    for (const DxfGroup &group : groups)
        if (group.code == code)
            numbers << group.number();
    return numbers;
}

QPolygonF DxfEntity::points(int code) const
{
    QPolygonF points;
    for (const DxfGroup &group : groups)
        group.read(code, points);
    return points;
}

QByteArrayView DxfEntity::text(int code) const
{
    const DxfGroup *group = find(code);
    return group ? group->value : QByteArrayView();
}

QByteArrayView GroupReader::line()
{
    const char *start = m_data.data() + m_at;
    const auto *end = static_cast<const char *>(std::memchr(start, '\n', size_t(m_data.size() - m_at)));
    qsizetype length = end ? end - start : m_data.size() - m_at;
    m_at += length + (end ? 1 : 0);
    if (length > 0 && start[length - 1] == '\r')
        --length;
    return {start, length};
}

bool GroupReader::ReadDxfPair()
{
    while (m_at < m_data.size()) {
        if (!isCode(line(), &m_group.code))
            continue;
        // A code with no line behind it ends the reading.
        if (m_at >= m_data.size())
            return false;
        m_group.value = line();
        // Names are compared whole, so blanks around them must go.
        if (m_group.code == 0)
            m_group.value = m_group.value.trimmed();
        if (m_group.code != 999) // a remark
            return true;
    }
    return false;
}

bool GroupReader::readEntity(DxfEntity &entity)
{
    while (true) {
        if (!ReadDxfPair())
            return false;
        if (m_group.code == 0)
            break;
    }
    entity.name = m_group.value;
    entity.groups.clear();
    bool isEmbedded = false; // what follows describes the entity once more, in another way
    // A group 0 is known only once it is read, so the position before it is kept to step back to.
    for (qsizetype before = m_at; ReadDxfPair(); before = m_at) {
        if (m_group.code == 0) {
            m_at = before;
            break;
        }
        // From 101 on, groups are dropped up to the next entity, except those from 1000 up.
        isEmbedded |= m_group.code == 101;
        if (!isEmbedded || m_group.code >= 1000)
            entity.groups.push_back(m_group);
    }
    return true;
}

} // namespace dxf
