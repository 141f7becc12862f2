#pragma once

#include <QHash>
#include <QString>

#include <array>

class CArchive;
class CProfile;

// Where linked files lie on this computer: up to five pairs of a folder as paths name it and the folders that
// stand for it here, separated by ";". A source that begins with "*" stands for any drive. One table belongs to
// the program, one travels in every board.
class CUnitMap
{
public:
    enum Mode {
        Off,
        Always,           // without looking whether the result exists
        MappedFirst,      // an existing mapped file, else the path itself when it exists
        ExistingPathFirst // the path itself when it exists, else an existing mapped file
    };
    struct Pair
    {
        QString source, destinations;
        bool operator==(const Pair &) const = default;
    };

    Mode mode = Off;
    int multi = 0; // stored only
    std::array<Pair, 5> pairs;

    // "" when no pair gave a result.
    QString MapPath(const QString &path) const;
    // The path to use for a linked file: by this table (the board's), by the program's, then below the folder of
    // the board. A path that leads nowhere comes back as far as it was mapped.
    QString ResolveLinkedPath(const QString &path, const QString &boardPath = {},
                              const CUnitMap *program = nullptr) const;

    void LoadSettings(const CProfile &profile);
    void SaveSettings(CProfile &profile) const;
    void Serialize(CArchive &ar); // the archive's version decides about the oldest form
    bool operator==(const CUnitMap &) const = default;
};

// The file that a stored path names here: letters may differ in case and separators may be Windows ones.
// "" when there is none.
QString FindLinkedFile(const QString &path);

// While one lives, its thread asks for each file once: servers are slow. For work that makes no such files itself.
class LinkedFileAnswers
{
public:
    LinkedFileAnswers();
    ~LinkedFileAnswers();
    Q_DISABLE_COPY_MOVE(LinkedFileAnswers)

private:
    QHash<QString, QString> m_found;
    const bool m_outermost;
};
