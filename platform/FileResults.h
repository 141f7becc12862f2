#pragma once

#include <QByteArray>
#include <QString>

#include <mutex>

// What was made from files and took its time, kept on disk from one run to the next. A file that has changed gives
// another key; what nobody asks for in two months goes. Any thread may ask.
class FileResults
{
public:
    explicit FileResults(QString name) : m_name(std::move(name)) {} // of its folder among the caches

    // how: whatever else decides what is made of the file.
    static QString KeyOf(const QString &path, const QByteArray &how);

    QByteArray Get(const QString &key) const; // empty: there is none
    QString PathOf(const QString &key) const; // for what is a file itself, moved there when it is whole
    void Put(const QString &key, const QByteArray &bytes) const;

private:
    QString Folder() const;

    QString m_name;
    mutable std::once_flag m_prepared;
};
