#pragma once

#include "albumdb/InfoDatabases.h"

#include <QWidget>

class QListWidget;
class QToolButton;

namespace album {

// Two lists: what is chosen, in its order, and what could be added. Buttons, double clicks and the mouse move items.
class ItemChooser : public QWidget
{
    Q_OBJECT
public:
    // chosenFirst: the chosen ones stand at the left. emptyText: what to do when nothing can be added.
    ItemChooser(const QString &chosenTitle, bool chosenFirst, const QString &emptyText, QWidget *parent = nullptr);

    void SetItems(const std::vector<PatternItem> &chosen, const std::vector<PatternItem> &available);
    std::vector<PatternItem> GetChosen() const; // fixed ones cannot be taken away

signals:
    void changed();

private:
    void Move(QListWidget &from, QListWidget &to);
    void ShowButtons();

    QListWidget *m_chosen, *m_available;
    QToolButton *m_add, *m_remove;
};

} // namespace album
