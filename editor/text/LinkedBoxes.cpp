/*
 * Lets linked files follow an undone or redone step. A LinkedTexts has to be made before the step,
 * and Follow is called after it on the same board, which must still exist.
 */
#include "editor/text/LinkedBoxes.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/TextGuideBox.h"

QList<CDrawEdit *> LinkedBoxes(const CMultiDoc &board)
{
    QList<CDrawEdit *> boxes;
    for (CDrawDoc *page : board.GetPages())
        for (CDrawObj *object : page->GetObjects())
            if (CDrawEdit *box = TextIn(object); box && box->IsLinked())
                boxes += box;
    return boxes;
}

LinkedTexts::LinkedTexts(const CMultiDoc &board) : m_board(board)
{
    for (const CDrawEdit *box : LinkedBoxes(board))
        m_shown[box->GetWorkingFilePath()] += box->GetText();
}

void LinkedTexts::Follow(EditHost &view) const
{
    QHash<QString, QStringList> left = m_shown;
    for (CDrawEdit *box : LinkedBoxes(m_board)) {
        const QString path = box->GetWorkingFilePath();
        // A text that was on show before the step needs no writing.
        if (!left.contains(path) || left[path].contains(box->GetText()))
            continue;
        // Taking the entry out lets one box at most write each file.
        const QStringList shown = left.take(path);
        box->WriteBackLinkedText(m_board.Files().IsKeptForOthers(path) ? QStringList() : shown, &view);
    }
}
