#pragma once

#include "platform/FileStamp.h"
#include "platform/Result.h"

#include <QHash>
#include <QLockFile>
#include <QString>
#include <QStringList>

#include <memory>

class CMultiDoc;

namespace editor {

// Copies of unsaved boards, for the day on which the program or the machine stops. Each board has its own copy, which
// goes once the board was saved or given up. What a run left behind is offered at the next start.
class Recovery
{
public:
    Recovery();
    ~Recovery();

    // Writes a copy of each modified board that changed since its last copy. Where that fails the last one stays.
    Result<> WriteBackups(const QList<CMultiDoc *> &boards);
    void Forget(const CMultiDoc *board); // saved, or closed by the user

    struct Copy
    {
        QString file, title, originalPath;
        FileStamp original = {}; // the board's file when it was opened or last saved
    };
    QList<Copy> LeftBehind() const; // by runs that ended without an end
    static void Remove(const Copy &copy);

private:
    struct Written
    {
        QString file;
        quint64 changes = 0; // of the board when it was written
    };
    QString m_run; // a name that no other run has
    QHash<const CMultiDoc *, Written> m_copies;
    int m_next = 1;
    std::unique_ptr<QLockFile> m_lock; // held until the process ends, however it ends
};

} // namespace editor
