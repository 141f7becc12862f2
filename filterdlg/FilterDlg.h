#pragma once

#include "common/Dialog2.h"
#include "filterdlg/FilterPage.h"

#include <QTimer>

class CSectionPage;
class QCheckBox;
class QPushButton;
class QVBoxLayout;

struct FilterRequest
{
    FilterType type;
    std::optional<QVariantMap> values = {}; // those that the picture has; none: the user's usual ones
    FilterPicture picture = {};
    // Shows the values on the page behind the dialog, or takes them back.
    std::function<void(const std::optional<QVariantMap> &values)> showOnPage = {};
};

// Asks for the values of an effect, with a preview beside them and presets at their foot.
class CFilterDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CFilterDlg(const FilterRequest &request, QWidget *owner = nullptr);
    ~CFilterDlg() override;

    QVariantMap GetParams() const { return m_page->GetValues(); }
    void accept() override;

private:
    void BuildBeside(QVBoxLayout &layout);
    void BuildAround(QVBoxLayout &layout);
    void Place(bool around);
    void SetParams(const QVariantMap &values);
    void OnChanged();
    void OnReset() { SetParams(QVariantMap(m_loaded)); }
    void ShowOnPage();
    void FollowBox() { m_preview->SetBox(m_page->GetBox(), m_page->KeepsShape()); }

    FilterRequest m_request;
    FilterPage *m_page;
    PreviewPane *m_preview;
    CSectionPage *m_presets;
    QCheckBox *m_onPage;
    QPushButton *m_reset;
    QTimer m_pageTimer;
    QVariantMap m_loaded; // what Reset brings back
};

// The values that the user chose; none after Cancel.
std::optional<QVariantMap> DoModalFilterDialog(QWidget *owner, const FilterRequest &request);
