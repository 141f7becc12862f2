#pragma once

#include "imaging/Gradation.h"

#include <QAbstractButton>
#include <QDialog>

#include <functional>

class CColorItemButton;
class QSlider;

// A button that shows what one style of a gradation looks like.
class GradationSample : public QAbstractButton
{
    Q_OBJECT
public:
    explicit GradationSample(GradationKind kind, QWidget *parent = nullptr);
    void SetColors(const QColor &color1, const QColor &color2, int midPoint);
    GradationKind GetKind() const { return m_info.kind; }
    QSize sizeHint() const override { return {64, 64}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    CGradationInfo m_info;
};

// Style, two colours and mid-point of a gradation, with samples that follow every change.
class GradationPanel : public QWidget
{
    Q_OBJECT
public:
    explicit GradationPanel(QWidget *parent = nullptr);
    void SetGradation(const CGradationInfo &info);
    CGradationInfo GetGradation() const; // a style that no sample shows stays as it was

signals:
    void changed();

private:
    void UpdateSamples();

    CGradationInfo m_info;
    QList<GradationSample *> m_samples;
    CColorItemButton *m_start, *m_end;
    QSlider *m_midPoint;
};

class CGradationDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CGradationDlg(const CGradationInfo &info, QWidget *parent = nullptr);
    CGradationInfo GetGradation() const { return m_panel->GetGradation(); }

private:
    GradationPanel *m_panel;
};
