#pragma once

#include "editor/document/DrawDoc.h"

#include <QPointer>

class CDrawObj;

// A button that is switched on in a slide show. It is known again by its page and id, else by its name.
struct CSlideLogItem
{
    QString fileName;
    int id = -1;
    QPointer<CDrawDoc> page;
};

// What the customer chose in the shows of a board, as long as the board is open.
class CSlideLogMng
{
public:
    CSlideLogItem *FindButtonEntry(const CDrawObj &button);
    bool HasButtonEntry(const CDrawObj &button) const;
    void AddButtonEntry(const CDrawObj &button); // once, however often
    bool RemoveButtonEntry(const CDrawObj &button);

private:
    std::vector<CSlideLogItem> m_items;
};
