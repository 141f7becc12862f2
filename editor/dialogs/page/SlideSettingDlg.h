#pragma once

#include "common/Dialog2.h"
#include "common/NumEdit.h"

#include <QRadioButton>

// Which pages the slide show runs through: all, or from one to another, counted from 1.
class CSlideSettingDlg : public CDialog2
{
    Q_OBJECT
public:
    static constexpr int allPages = -1;

    CSlideSettingDlg(int start, int end, int pageCount, QWidget *parent = nullptr);
    // allPages for both when all are shown.
    int GetStart() const { return m_all->isChecked() ? allPages : m_start->GetInt(); }
    int GetEnd() const { return m_all->isChecked() ? allPages : m_end->GetInt(); }
    void accept() override;

private:
    QRadioButton *m_all;
    CNumEdit *m_start, *m_end;
};
