#pragma once

#include "common/Dialog2.h"
#include "common/NumEdit.h"

#include <QCheckBox>

// One angle for the selected objects, in degrees as the user sees them: to the left.
class CRotateDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CRotateDlg(double angle, QWidget *parent = nullptr);
    double GetAngle() const { return m_angle->GetValue(); }

private:
    CNumEdit *m_angle;
};

// How far objects lean, entered in degrees and told as the factors that objects keep.
class CSlantDlg : public CDialog2
{
    Q_OBJECT
public:
    CSlantDlg(double slantX, double slantY, QWidget *parent = nullptr);
    double GetSlantX() const;
    double GetSlantY() const;

private:
    CNumEdit *m_x, *m_y;
};

// The scale 1/n at which a scale picture is shown.
class CImageResDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CImageResDlg(int denominator, QWidget *parent = nullptr);
    int GetDenominator() const { return m_denominator->GetInt(); }

private:
    CNumEdit *m_denominator;
};

// What goes when a picture is kept only as fine as its page shows it.
class CImageOptimizeDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CImageOptimizeDlg(QWidget *parent = nullptr);
    bool RunsFilters() const { return m_filters->isChecked(); }
    bool DeletesTrimmedParts() const { return m_trimmed->isChecked(); }

private:
    QCheckBox *m_filters, *m_trimmed;
};
