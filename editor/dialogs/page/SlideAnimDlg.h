#pragma once

#include "common/Dialog2.h"
#include "editor/show/SlideShowInfo.h"

class CNumEdit;
class QCheckBox;
class QComboBox;
class QListWidget;
class TransitionPreview;

// How a page comes in the slide show: its transition, its sound, and when the next one follows.
class CSlideAnimDlg : public CDialog2
{
    Q_OBJECT
public:
    explicit CSlideAnimDlg(const CSlideShowInfo &slide, QWidget *parent = nullptr);

    void ApplyTo(CSlideShowInfo &slide) const; // what the dialog has chosen; all else stays
    bool ForAllPages() const { return m_forAllPages; }
    QString GetSoundFile() const; // "" for none
    void accept() override;

private:
    void EnableFields();

    QListWidget *m_transition;
    TransitionPreview *m_preview;
    QComboBox *m_sound;
    QCheckBox *m_repeat, *m_onClick, *m_automatically;
    CNumEdit *m_seconds;
    bool m_forAllPages = false;
};

// The keys of a slide show.
class CSlideHlpDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CSlideHlpDlg(QWidget *parent = nullptr);
};
