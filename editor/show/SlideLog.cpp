#include "editor/show/SlideLog.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObj.h"

#include <algorithm>

using namespace Qt::StringLiterals;

CSlideLogItem *CSlideLogMng::FindButtonEntry(const CDrawObj &button)
{
    const auto item = std::find_if(m_items.begin(), m_items.end(), [&](const CSlideLogItem &i) {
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

QString CSlideLogMng::WriteText() const
{
    QString text = u"<log date=\"%1\">\r\n"_s.arg(m_date.toString(u"yyyy/MM/dd HH:mm:ss"_s));
    for (const CSlideLogItem &item : m_items) {
        const CMultiDoc *board = item.page ? item.page->GetBoard() : nullptr;
        text += u"\t<item>\r\n\t\t<filename>%1</filename>\r\n\t\t<id>%2</id>\r\n\t\t<page>%3</page>\r\n\t</item>\r\n"_s
                    .arg(item.fileName)
                    .arg(item.id)
                    .arg(board ? board->GetPageIndex(item.page) : -1);
    }
    return text + u"</log>\r\n\r\n"_s;
}
