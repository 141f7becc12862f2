#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QColor>
#include <QString>

#include <list>

struct CProfileItem
{
    QString key, value;
};

struct CProfileSection
{
    QString name;
    std::list<CProfileItem> items;

    CProfileItem *FindItem(const QString &key); // the first; none for an empty key
};

// A settings file in memory: sections and keys in the order of the file, duplicates kept, the first one read.
// Names are compared exactly. Pointers stay good until their section or item is removed.
// Texts are code page 932; one that does not fit there makes the whole text UTF-8 with its mark.
class CProfile
{
public:
    // False: not readable (the image stays as it was) or without a section.
    bool Load(const QString &path);
    // Replaces the file in one step. An image without sections is refused.
    Result<> Save(const QString &path) const;
    // The same as bytes, as boards hold it.
    bool FromText(const QByteArray &text);
    QByteArray ToText() const;

    CProfileSection *FindSection(const QString &name);
    const CProfileItem *FindItem(const QString &section, const QString &key) const;
    // Sets the first item of that key, or adds one; the section too when it is missing.
    bool AddItem(const QString &section, const QString &key, const QString &value);

    // A missing key and an empty value both give the default.
    int GetInt(const QString &section, const QString &key, int otherwise = 0) const;
    double GetDouble(const QString &section, const QString &key, double otherwise = 0) const;
    QString GetString(const QString &section, const QString &key, const QString &otherwise = {}) const;
    QColor GetRGB(const QString &section, const QString &key, const QColor &otherwise = Qt::black) const;

    bool SetInt(const QString &section, const QString &key, int value);
    bool SetDouble(const QString &section, const QString &key, double value); // rounded to two decimals
    bool SetString(const QString &section, const QString &key, const QString &value);
    bool SetRGB(const QString &section, const QString &key, const QColor &value);

    bool RemoveSection(const QString &name);
    void RemoveAll() { m_sections.clear(); }
    const std::list<CProfileSection> &Sections() const { return m_sections; }

private:
    std::list<CProfileSection> m_sections;
};
