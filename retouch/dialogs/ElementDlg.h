#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterPreview.h"

#include <QDialog>

class QCheckBox;

class ParamPage;

namespace retouch {

class CFOTENZAView;

// Asks for the parameters of a filter or command. A filter shows what it would do on the image behind the dialog.
class CElementDlg : public QDialog
{
    Q_OBJECT
public:
    CElementDlg(engine::Engine &engine, const engine::Element &element, const engine::ParamSet &values,
                CFOTENZAView &view, const engine::FilterElement *filter = nullptr);
    ~CElementDlg() override;

    engine::ParamSet GetValues() const;

private:
    void Preview();

    engine::Engine &m_engine;
    const engine::FilterElement *m_filter;
    CFOTENZAView &m_view;
    ParamPage *m_page;
    QCheckBox *m_previews = nullptr;
    std::unique_ptr<engine::FilterPreview> m_preview;
};

} // namespace retouch
