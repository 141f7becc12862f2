#pragma once

#include "editor/drawobj/EditHost.h"

#include <QtGlobal>

// One change of the user, and the only door to the objects of a board while it is edited:
//
//     Transaction change(view);
//     ... change objects, pages, settings ...
//     change.commit();
//
// It takes the undo step, and tells everyone when all is done. Left without commit, the board is again as it was
// before; its objects are then others with the same ids. Inside another one it joins that: the whole is one step, or
// is taken back when the outermost ends. A commit that changed nothing leaves no step.
class Transaction
{
public:
    explicit Transaction(EditHost *host, UndoScope scope = UndoScope::Page) : m_host(host)
    {
        if (m_host)
            m_host->BeginTransaction(scope);
    }
    explicit Transaction(EditHost &host, UndoScope scope = UndoScope::Page) : Transaction(&host, scope) {}
    ~Transaction() { End(TransactionEnd::Restore); }
    Q_DISABLE_COPY(Transaction)

    void commit() { End(TransactionEnd::Keep); }
    // Nothing was changed after all: no step, and all objects stay.
    void forget() { End(TransactionEnd::Forget); }

private:
    void End(TransactionEnd how)
    {
        if (EditHost *host = std::exchange(m_host, nullptr))
            host->EndTransaction(how);
    }

    EditHost *m_host;
};
