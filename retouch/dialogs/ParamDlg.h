#pragma once

#include "common/Dialog2.h"
#include "imaging/engine/Element.h"

class QVBoxLayout;

class ParamPage;

namespace retouch {

// Asks for the parameters of a command. What can be chosen may hang on what was chosen before it: the pages on the
// image, the masks on the page.
class CParamDlg : public CDialog2
{
    Q_OBJECT
public:
    using Specs = std::function<QList<engine::ParamSpec>(const engine::ParamSet &chosen)>;
    CParamDlg(const QString &title, Specs specs, QWidget *owner, const engine::ParamSet &first = {});

    engine::ParamSet GetValues() const;

private:
    void Follow();
    void ShowPage(const engine::ParamSet &values);

    Specs m_specs;
    QList<engine::ParamSpec> m_shown;
    QVBoxLayout *m_layout;
    QAbstractButton *m_ok;
    ParamPage *m_page = nullptr;
};

} // namespace retouch
