#pragma once

#include "imaging/Picture.h"
#include "platform/ZipWriter.h"

#include <QHash>

// The parts of a PowerPoint file, written as they come. Slides may be made on several threads.
class PptxPackage
{
public:
    explicit PptxPackage(QIODevice &device) : m_zip(device) {}

    void AddPart(const QString &name, const QByteArray &xml) { Note(m_zip.Add(name, xml)); }
    // Pictures, sounds and films: their names in the package, seen from a slide. What is there already is not added
    // again; "" for a file that cannot be read.
    QString AddMedia(const QByteArray &bytes, const QString &extension);
    QString AddMediaFile(const QString &path, const QString &extension);
    // A sound that comes with a slide: those are WAV only. The name tells its kind.
    QString AddSlideSound(const QString &name, const picture::Source &source);

    Result<> Finish();
    void Stop() { Note(ErrorCode::Cancelled); }              // what is still being written is not wanted
    bool HasFailed() const;                                  // or was stopped
    const QStringList &LeftOut() const { return m_leftOut; } // sounds that nothing here understands

private:
    // The name under which content lies in the package, and whether it has yet to be written.
    std::pair<QString, bool> NameOf(const QByteArray &key, const QString &extension);
    void Note(const Result<> &written);

    mutable std::mutex m_mutex;
    ZipWriter m_zip;
    QHash<QByteArray, QString> m_media;
    std::mutex m_soundMutex; // of what follows: many slides may have one sound
    QHash<QString, QString> m_slideSounds;
    QStringList m_leftOut;
    Result<> m_result;
};

// What a part of the package refers to.
class PptxRelations
{
public:
    // The id of the relationship; the same target has only one.
    QString Add(const char *type, const QString &target, bool outside = false);
    QString Add(const QString &id, const char *type, const QString &target);
    QByteArray ToXml() const;

    static constexpr char Office[] = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";

private:
    struct Relation
    {
        QString id, type, target;
        bool outside = false;
    };
    QList<Relation> m_relations;
};
