#pragma once

#include "editor/show/HyperLink.h"
#include "editor/show/ObjAction.h"

#include <QPoint>

class EditHost;

// What an object does in a slide show: the link that a click follows, its sound, and what the show tells it.
class SlideBehaviour
{
public:
    virtual ~SlideBehaviour() = default;

    CHyperLink *GetHyperLink() const { return m_links.First(); }
    void SetHyperLink(std::unique_ptr<CHyperLink> link)
    {
        m_links.RemoveAll();
        if (link)
            m_links.Add(std::move(link));
    }
    void RemoveHyperLinks() { m_links.RemoveAll(); }
    bool HasHyperLinks() const { return !m_links.IsEmpty(); }
    CObjAction &Action() { return m_action; }
    const CObjAction &Action() const { return m_action; }

    virtual void OnShowPress(EditHost *, QPoint) {}
    virtual void OnShowRelease(EditHost *, QPoint) {}
    virtual void OnSlideShowChange(EditHost *) {}

protected:
    CHyperLinkList m_links;
    CObjAction m_action;
};
