#pragma once

#include "common/Dialog2.h"
#include "editor/document/ProfileInfo.h"

class CNumEdit;
class QCheckBox;
class QPushButton;

// Which texts stand below the pictures of products: a bit for each.
class CMPOptionDlg : public CDialog2
{
    Q_OBJECT
public:
    CMPOptionDlg(const QString &caption, quint32 shown, QWidget *parent = nullptr);
    void AllowUnchanged();    // the choice is also for frames that show something else
    quint32 GetShown() const; // other bits are as they were

private:
    quint32 m_before;
    bool m_allowsUnchanged = false;
    QPushButton *m_ok;
    std::vector<std::pair<quint32, QCheckBox *>> m_checks;
};

// How far each text lies from the one above it, mm.
class CEquipTextPosDlg : public CDialog2
{
    Q_OBJECT
public:
    using Gaps = EnumArray<CaptionLine, double>;
    CEquipTextPosDlg(const QString &caption, const Gaps &gaps, QWidget *parent = nullptr);
    Gaps GetGaps() const;

private:
    Gaps m_before;
    std::vector<std::pair<CaptionLine, CNumEdit *>> m_fields;
};
