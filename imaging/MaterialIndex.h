#pragma once

#include "platform/Result.h"

#include <QImage>
#include <QList>
#include <QString>

// The small pictures of a folder of materials (gradations, patterns, textures, frames) in one file.
class MaterialIndex
{
public:
    struct Entry
    {
        QString path; // of the material
        QByteArray bmp;
        QString title() const; // the file name without its extension
        QImage image() const;  // null for an entry that holds no picture
    };

    static Result<MaterialIndex> load(const QString &path);
    Result<> save(const QString &path) const;

    const QList<Entry> &entries() const { return m_entries; }
    Result<> add(const QString &material, const QImage &small);
    // The entry of that title; else the first whose title contains the name or is contained in it.
    const Entry *find(const QString &name) const;

private:
    QList<Entry> m_entries;
};
