#pragma once

#include <QByteArrayView>
#include <QPolygonF>

#include <vector>

namespace dxf {

// A drawing is a row of groups: a line with a code and a line with its value. Values are views into the file.
struct DxfGroup
{
    int code = 0;
    QByteArrayView value;

    double number() const; // the number that the value begins with, else 0
    int whole() const;
    quint64 handle() const; // a hexadecimal number; 0 for none
    bool is(int wanted, const char *text) const { return code == wanted && value == QByteArrayView(text); }
    // A point is two groups: x, and y with a number that is 10 higher. Others change nothing.
    void read(int x, QPointF &point) const;
    void read(int x, QList<QPointF> &points) const; // x begins the next one
};

// Something that begins with a group 0, with all its groups up to the next one.
class DxfEntity
{
public:
    QByteArrayView name;
    std::vector<DxfGroup> groups;

    const DxfGroup *find(int code) const; // the first of them
    bool has(int code) const { return find(code); }
    double number(int code, double missing = 0) const;
    int whole(int code, int missing = 0) const;
    QByteArrayView text(int code) const;
    QPointF point(int code = 10) const { return {number(code), number(code + 10)}; }
    QList<double> numbers(int code) const;
    QPolygonF points(int code = 10) const;
};

class GroupReader
{
public:
    explicit GroupReader(QByteArrayView data, qsizetype at = 0) : m_data(data), m_at(at) {}

    // False at the end of the file. A line that is no code is passed over, so that one surplus line does no more harm.
    bool ReadDxfPair();
    const DxfGroup &group() const { return m_group; }
    qsizetype position() const { return m_at; } // behind the current group

    // From the next group 0 on. The group 0 behind the entity is read again by the next call.
    bool readEntity(DxfEntity &entity);

private:
    QByteArrayView line();

    QByteArrayView m_data;
    qsizetype m_at = 0;
    DxfGroup m_group;
};

} // namespace dxf
