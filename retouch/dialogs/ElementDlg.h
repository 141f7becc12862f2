#pragma once

#include "common/Dialog2.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterPreview.h"

class QCheckBox;

class FilterPage;
class ParamPage;

namespace retouch {

class CFOTENZAView;

// Asks for the parameters of a filter or command. A filter or a turn shows what it would do on the image behind the
// dialog, in all its windows. They can be zoomed and moved meanwhile; the rest of the program waits.
class CElementDlg : public CDialog2
{
    Q_OBJECT
public:
    CElementDlg(engine::Engine &engine, const engine::Element &element, const engine::ParamSet &values,
                CFOTENZAView &view, const engine::FilterElement *filter = nullptr);
    ~CElementDlg() override;

    engine::ParamSet GetValues() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *MakePage(const engine::ParamSet &values);
    void SetValues(const engine::ParamSet &values);
    void Preview();
    void LetViewsMove();
    void ComeBack(); // before the windows that wait for it
    CFOTENZAView *ViewAt(QPoint global) const;

    engine::Engine &m_engine;
    QList<engine::ParamSpec> m_params;
    const engine::FilterElement *m_filter;
    CFOTENZAView &m_view;
    ParamPage *m_page = nullptr;
    FilterPage *m_pictures = nullptr; // instead, of filters that put a picture over or around the image
    engine::ParamSet m_loaded;        // with those, what Reset brings back
    QCheckBox *m_previews = nullptr;
    // The windows that show the page. Each has a preview of its own, as each has its zoom.
    std::vector<std::pair<CFOTENZAView *, std::unique_ptr<engine::FilterPreview>>> m_shown;
    CFOTENZAView *m_dragged = nullptr;
    QPoint m_dragFrom;
};

} // namespace retouch
