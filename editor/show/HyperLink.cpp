/*
 * Moves the links of an object in and out of a board's archive. File and page links pass through a
 * single string: Serialize builds it from the current target, hands it to the archive and, on
 * loading, works the target out again. What a string means depends on the BoardContext of the
 * archive, which supplies the page order and the folder, so the pages must be listed there before
 * page links are read.
 */
#include "editor/show/HyperLink.h"

#include "editor/drawobj/BoardContext.h"
#include "platform/Paths.h"
#include "platform/UnitMap.h"

#include <array>

namespace {
const ArchiveClass<CHyperLink> linkClass("CHyperLink");
const ArchiveClass<CAppLink> appLinkClass("CAppLink");
const ArchiveClass<CWebLink> webLinkClass("CWebLink");
const ArchiveClass<CPageLink> pageLinkClass("CPageLink");
} // namespace

QString GetPageTargetName(int target)
{
    static constexpr std::array names{
        u"次のページ",           u"前のページ", u"最初のページ", u"最後のページ",
        u"スライドショーの終了", u"ホーム",     u"ヘルプ",       u"情報",
        u"ドキュメント",         u"サウンド",   u"ビデオ",       u"最後に表示したスライド"};
    const int n = target - PageTarget::Next;
    // Next is 10000, so LastShown, 10011, finds the last name at index 11. Print, 10013, gives 13
    // and so an empty string, as does an ordinary page number.
    return n >= 0 && n < int(names.size()) ? QString::fromUtf16(names[size_t(n)]) : QString();
}

void CAppLink::Serialize(CArchive &ar)
{
    QString target = BoardContext::StoredPath(ar, m_target);
    ar.Field(target);
    if (!ar.IsLoading())
        return;
    m_target = BoardContext::ReadPath(ar, target);
    const BoardContext *context = BoardContext::Of(ar);
    // The stored path wins if it leads to a file. If the second try fails too, m_target keeps the
    // path as read.
    if (!context || context->folder.isEmpty() || !FindLinkedFile(m_target).isEmpty())
        return;
    // Who got the board from somebody else got this file with it.
    if (const QString beside = PathFromFolder(GetFileName(m_target), context->folder);
        !FindLinkedFile(beside).isEmpty())
        m_target = beside;
}

void CPageLink::Serialize(CArchive &ar)
{
    const BoardContext *context = BoardContext::Of(ar);
    const QList<PageId> pages = context ? context->pages : QList<PageId>();
    const qsizetype place = m_page == PageId::None ? -1 : pages.indexOf(m_page);
    const bool isElsewhere = place < 0 && m_page != PageId::None && context && context->keepsLostLinks;
    // The third page is written as "2", Next as "10000". The '#' form holds the page's own number,
    // for pages that the list lacks.
    QString target = place >= 0    ? QString::number(place)
                     : m_action    ? QString::number(m_action)
                     : isElsewhere ? u'#' + QString::number(quint64(IdInFiles(m_page)), 16)
                                   : QString();
    ar.Field(target);
    if (ar.IsStoring())
        return;
    if (target.startsWith(u'#')) {
        *this = CPageLink(PageId(target.mid(1).toULongLong(nullptr, 16)));
        return;
    }
    bool isNumber = false;
    const int number = target.toInt(&isNumber);
    // Loading "2" takes the third page, "10000" the action Next. A number past the end of the list
    // leaves neither page nor action.
    m_action = isNumber && number >= PageTarget::Next ? number : 0;
    m_page = isNumber && !m_action ? pages.value(number, PageId::None) : PageId::None;
}

CHyperLinkList &CHyperLinkList::operator=(const CHyperLinkList &other)
{
    if (this == &other)
        return *this;
    m_links.clear();
    // Clone keeps the class of each link, which copying through the base class would lose.
    for (const auto &link : other.m_links)
        m_links.push_back(link->Clone());
    return *this;
}

void CHyperLinkList::Serialize(CArchive &ar)
{
    ar.Objects(m_links);
    if (ar.IsLoading()) // where the page is gone, a click means something else again
        std::erase_if(m_links, [](const auto &link) {
            const auto *page = dynamic_cast<const CPageLink *>(link.get());
            return page && *page == CPageLink();
        });
}
