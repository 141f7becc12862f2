#include "editor/show/HyperLink.h"

#include "editor/drawobj/BoardContext.h"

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
    return n >= 0 && n < int(names.size()) ? QString::fromUtf16(names[size_t(n)]) : QString();
}

void CHyperLink::Serialize(CArchive &ar)
{
    ar.Field(m_target);
}

void CAppLink::Serialize(CArchive &ar)
{
    QString target = BoardContext::StoredPath(ar, m_target);
    ar.Field(target);
    if (ar.IsLoading())
        m_target = BoardContext::ReadPath(ar, target);
}

CHyperLinkList &CHyperLinkList::operator=(const CHyperLinkList &other)
{
    if (this == &other)
        return *this;
    m_links.clear();
    for (const auto &link : other.m_links)
        m_links.push_back(link->Clone());
    return *this;
}

void CHyperLinkList::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar.WriteCount(quint32(m_links.size()));
        for (const auto &link : m_links)
            ar.WriteObject(link.get());
        return;
    }
    m_links.clear();
    const quint32 count = ar.ReadCount(2);
    for (quint32 i = 0; i < count && ar.ok(); ++i)
        if (auto link = ar.ReadObjectAs<CHyperLink>())
            m_links.push_back(std::move(link));
}
