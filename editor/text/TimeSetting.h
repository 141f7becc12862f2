#pragma once

#include <QDateTime>
#include <QString>

class CArchive;

// How a date frame writes the date: one of nine styles.
class CTimeSetting
{
public:
    static constexpr int StyleCount = 9;

    explicit CTimeSetting(int style = 0) : m_style(style) {}
    int GetStyle() const { return m_style; }
    void SetStyle(int style) { m_style = style; }
    QString Format(const QDateTime &time = QDateTime::currentDateTime()) const;

    // Other programs stored more or less than the four bytes that we write: size tells how many this file has.
    void Serialize(CArchive &ar, int size = 4);

    bool operator==(const CTimeSetting &) const = default;

private:
    int m_style;
};
