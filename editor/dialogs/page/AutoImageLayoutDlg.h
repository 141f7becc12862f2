#pragma once

#include "common/Dialog2.h"
#include "editor/image/ImageLayout.h"

class CNumEdit;
class QComboBox;

// Into which part of the page linked plans are fitted, and how they lie there.
class CAutoImageLayoutDlg : public CDialog2
{
    Q_OBJECT
public:
    CAutoImageLayoutDlg(const ImageLayoutSettings &settings, int planCount, QWidget *parent = nullptr);
    ImageLayoutSettings GetSettings() const;
    void accept() override;

private:
    void UpdateControls();

    int m_planCount;
    QComboBox *m_style;
    QList<CNumEdit *> m_area, m_gaps; // left, top, right, bottom; across, down
    QWidget *m_areaBox, *m_gapBox;
};
