#pragma once

#include "editor/drawobj/PageId.h"
#include "platform/Archive.h"

#include <memory>
#include <vector>

// Targets of page links that are no page, as boards hold them above the numbers of pages. What link buttons do has the
// same numbers.
namespace PageTarget {
enum : int {
    Next = 10000,
    Previous,
    First,
    Last,
    EndOfShow,
    Home,
    Help,
    Information,
    Document,
    Sound,
    Video,
    LastShown,
    Print = 10013,
    PrintPreview,
};
}

// Where a click on an object leads. The class says what the target is.
class CHyperLink : public CObject
{
public:
    enum Kind { NoKind = -1, File = 0, Web = 1, Page = 2 };

    const char *ClassName() const override { return "CHyperLink"; }
    void Serialize(CArchive &ar) override { ar.Field(m_target); }
    virtual std::unique_ptr<CHyperLink> Clone() const { return std::make_unique<CHyperLink>(*this); }
    virtual Kind GetKind() const { return NoKind; }

    QString GetTarget() const { return m_target; }
    void SetTarget(const QString &target) { m_target = target; }

protected:
    QString m_target;
};

// A file. Boards store its path relative to their own folder.
class CAppLink : public CHyperLink
{
public:
    const char *ClassName() const override { return "CAppLink"; }
    void Serialize(CArchive &ar) override;
    std::unique_ptr<CHyperLink> Clone() const override { return std::make_unique<CAppLink>(*this); }
    Kind GetKind() const override { return File; }
};

class CWebLink : public CHyperLink
{
public:
    const char *ClassName() const override { return "CWebLink"; }
    std::unique_ptr<CHyperLink> Clone() const override { return std::make_unique<CWebLink>(*this); }
    Kind GetKind() const override { return Web; }
};

// A page, or one of PageTarget.
class CPageLink : public CHyperLink
{
public:
    CPageLink() = default;
    explicit CPageLink(PageId page) : m_page(page) {}
    const char *ClassName() const override { return "CPageLink"; }
    void Serialize(CArchive &ar) override;
    std::unique_ptr<CHyperLink> Clone() const override { return std::make_unique<CPageLink>(*this); }
    Kind GetKind() const override { return Page; }

    PageId GetPage() const { return m_page; }  // None: nowhere, or an action
    int GetAction() const { return m_action; } // a PageTarget, or 0
    void SetTargetNumber(int action) { *this = {}, m_action = action; }
    bool operator==(const CPageLink &other) const { return m_page == other.m_page && m_action == other.m_action; }

private:
    PageId m_page = PageId::None;
    int m_action = 0;
};

// The name of a target that is no page: "次のページ" for Next. "" for others.
QString GetPageTargetName(int target);

// The links of one object; only the first is followed. Copies are deep.
class CHyperLinkList
{
public:
    CHyperLinkList() = default;
    CHyperLinkList(const CHyperLinkList &other) { *this = other; }
    CHyperLinkList &operator=(const CHyperLinkList &other);
    CHyperLinkList(CHyperLinkList &&) = default;
    CHyperLinkList &operator=(CHyperLinkList &&) = default;

    bool IsEmpty() const { return m_links.empty(); }
    CHyperLink *First() const { return m_links.empty() ? nullptr : m_links.front().get(); }
    const std::vector<std::unique_ptr<CHyperLink>> &Links() const { return m_links; }
    void Add(std::unique_ptr<CHyperLink> link) { m_links.push_back(std::move(link)); }
    void RemoveAll() { m_links.clear(); }
    void Serialize(CArchive &ar);

private:
    std::vector<std::unique_ptr<CHyperLink>> m_links;
};
