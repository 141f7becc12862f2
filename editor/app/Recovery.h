#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

class CMultiDoc;

namespace editor {

// Copies of unsaved boards, for the day on which the program or the machine stops. Each board has its own copy, which
// goes once the board was saved or given up. What a run left behind is offered at the next start.
class Recovery
{
public:
    Recovery();

    // Writes a copy of each modified board that changed since its last copy.
    void WriteBackups(const QList<CMultiDoc *> &boards);
    void Forget(const CMultiDoc *board); // saved, or closed by the user

    struct Copy
    {
        QString file, title, originalPath;
    };
    QList<Copy> LeftBehind() const; // by runs that ended without an end
    static void Remove(const Copy &copy);

private:
    QString m_folder; // of this run
    QHash<const CMultiDoc *, QString> m_copies;
    int m_next = 1;
};

} // namespace editor
