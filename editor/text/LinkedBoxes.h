#pragma once

#include <QHash>
#include <QList>
#include <QStringList>

class CDrawEdit;
class CMultiDoc;
class EditHost;

// The texts of all pages that show a file.
QList<CDrawEdit *> LinkedBoxes(const CMultiDoc &board);

// What those of a board show before a step is undone or redone. The files follow the step.
class LinkedTexts
{
public:
    explicit LinkedTexts(const CMultiDoc &board);
    void Follow(EditHost &view) const;

private:
    const CMultiDoc &m_board;
    QHash<QString, QStringList> m_shown; // by file
};
