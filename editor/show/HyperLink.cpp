#include "editor/show/HyperLink.h"

namespace {
const ArchiveClass<CHyperLink> linkClass("CHyperLink");
const ArchiveClass<CAppLink> appLinkClass("CAppLink");
const ArchiveClass<CWebLink> webLinkClass("CWebLink");
const ArchiveClass<CPageLink> pageLinkClass("CPageLink");
} // namespace

void CHyperLink::Serialize(CArchive &ar)
{
    ar.Field(m_target);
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
