#pragma once

#include "editor/document/PageSettings.h"

#include <functional>
#include <optional>

class CDrawView;
class QWidget;

// A change of the page's background that the user tries out first, as an EditSession is for objects. What is only
// tried out is no change of the board.
class BackgroundSession
{
public:
    using Change = std::function<void(BACKINFO &)>;

    explicit BackgroundSession(CDrawView &view) : m_view(view) {}

    void Preview(const Change &change);
    void Commit(const Change &change); // one undo step
    void Cancel();
    bool IsPreviewing() const { return m_before.has_value(); }

private:
    CDrawView &m_view;
    std::optional<BACKINFO> m_before;
};

// A master page's background hides the page's own.
bool IsUnderMasterBackground(const CDrawView &view);
bool AskToLeaveMaster(QWidget *parent);
