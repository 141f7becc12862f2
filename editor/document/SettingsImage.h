/*
 * Gives settings code one interface for both directions: a template that takes either class calls
 * Section and then the object itself with a key and a field. The reader fills the field and passes
 * its present value as the default, while the writer stores it. Both hold a reference to the
 * CProfile, which has to outlive them, and remember the section that later keys belong to.
 */
#pragma once

#include "editor/document/PageSettings.h"
#include "platform/Profile.h"

inline QString word(const char16_t *text)
{
    return QString::fromUtf16(text);
}

// No length and no number that anybody sets comes near this. Settings and boards from elsewhere may say anything.
template <class Number>
Number within(Number value)
{
    return std::clamp(value, Number(-100'000), Number(100'000));
}

// Reads a settings text into the fields; what it does not hold keeps its value.
class SettingsReader
{
public:
    // Lets a shared template tell the direction at compile time, as list does to append what it
    // reads.
    static constexpr bool reading = true;
    explicit SettingsReader(const CProfile &image) : m_image(image) {}

    void Section(const QString &name) { m_section = name; }
    bool Has(const QString &key) const { return m_image.FindItem(m_section, key); }
    void operator()(const QString &key, int &value) const { value = within(m_image.GetInt(m_section, key, value)); }
    void operator()(const QString &key, quint32 &value) const
    {
        // Goes through a 64-bit number, so that both "-1", as the writer puts it, and
        // "4294967295", as the default is spelled, give 0xFFFFFFFF.
        value = quint32(m_image.GetString(m_section, key, QString::number(value)).toLongLong());
    }
    // Not limited by within: the cast keeps the low 8 bits, so 300 becomes 44.
    void operator()(const QString &key, quint8 &value) const { value = quint8(m_image.GetInt(m_section, key, value)); }
    void operator()(const QString &key, bool &value) const { value = m_image.GetInt(m_section, key, value) != 0; }
    void operator()(const QString &key, double &value) const
    {
        value = within(m_image.GetDouble(m_section, key, value));
    }
    void operator()(const QString &key, QString &value) const { value = m_image.GetString(m_section, key, value); }
    void operator()(const QString &key, QColor &value) const { value = m_image.GetRGB(m_section, key, value); }
    // Needs a name of its own, as a colour in a quint32 has the same type as a plain number.
    void Color(const QString &key, quint32 &value) const
    {
        value = toColorRef(m_image.GetRGB(m_section, key, fromColorRef(value)));
    }

private:
    const CProfile &m_image;
    QString m_section;
};

// Writes them, by the same function that reads.
class SettingsWriter
{
public:
    static constexpr bool reading = false;
    explicit SettingsWriter(CProfile &image) : m_image(image) {}

    void Section(const QString &name) { m_section = name; }
    // True for any key, so that code which asks for a key before using it writes it too.
    bool Has(const QString &) const { return true; }
    void operator()(const QString &key, int value) const { m_image.SetInt(m_section, key, value); }
    void operator()(const QString &key, quint32 value) const
    {
        // Values above the range of int are written as negative numbers: 4294967295 becomes "-1".
        m_image.SetString(m_section, key, QString::number(qint32(value)));
    }
    void operator()(const QString &key, quint8 value) const { m_image.SetInt(m_section, key, value); }
    void operator()(const QString &key, bool value) const { m_image.SetInt(m_section, key, value); }
    void operator()(const QString &key, double value) const { m_image.SetDouble(m_section, key, value); }
    void operator()(const QString &key, const QString &value) const { m_image.SetString(m_section, key, value); }
    void operator()(const QString &key, const QColor &value) const { m_image.SetRGB(m_section, key, value); }
    void Color(const QString &key, quint32 value) const { m_image.SetRGB(m_section, key, fromColorRef(value)); }

private:
    CProfile &m_image;
    QString m_section;
};
