#pragma once

#include "common/Combos.h"
#include "platform/PaperTable.h"

#include <optional>

struct BACKINFO;

// The papers that a page can have: the one list of all dialogs and bars.
class CPaperCombo : public CComboBox2
{
    Q_OBJECT
public:
    using CComboBox2::CComboBox2;

    void ShowPaper(const BACKINFO &page);
    void Apply(BACKINFO &page) const; // the chosen paper, lying as the page does; the user's own leaves the size alone
    bool IsOwnSize() const { return currentIndex() == count() - 1; }

private:
    std::optional<QString> m_printer; // whose papers the list has
    QList<Paper> m_papers;
};
