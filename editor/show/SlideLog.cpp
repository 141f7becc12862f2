/*
 * Keeps the entries of switched-on buttons. Queries, additions and removals share one lookup, so
 * they agree on which entry belongs to a button.
 */
#include "editor/show/SlideLog.h"

#include "editor/drawobj/DrawObj.h"

#include <algorithm>

CSlideLogItem *CSlideLogMng::FindButtonEntry(const CDrawObj &button)
{
    const auto item = std::ranges::find_if(m_items, [&](const CSlideLogItem &i) {
        // QPointer turns null when its page is destroyed; without the null test such an entry
        // would match a button that has no document.
        return (i.id == button.GetId() && i.page && i.page == button.GetDocument()) ||
               (!button.GetTagText().isEmpty() && !i.fileName.compare(button.GetTagText(), Qt::CaseInsensitive));
    });
    return item == m_items.end() ? nullptr : &*item;
}

bool CSlideLogMng::HasButtonEntry(const CDrawObj &button) const
{
    return const_cast<CSlideLogMng *>(this)->FindButtonEntry(button);
}

void CSlideLogMng::AddButtonEntry(const CDrawObj &button)
{
    CSlideLogItem *item = FindButtonEntry(button);
    // A known button keeps its entry, which is refreshed with the current name, id and page.
    if (!item)
        item = &m_items.emplace_back();
    *item = {button.GetTagText(), button.GetId(), button.GetDocument()};
}

bool CSlideLogMng::RemoveButtonEntry(const CDrawObj &button)
{
    const CSlideLogItem *item = FindButtonEntry(button);
    if (item)
        m_items.erase(m_items.begin() + (item - m_items.data()));
    return item;
}
