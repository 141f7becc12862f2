#pragma once

#include "editor/show/ObjAction.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>

// The sound that a click on an object plays during a slide show.
class CObjActionDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CObjActionDlg(const CObjAction &action, QWidget *parent = nullptr);
    CObjAction GetAction() const { return {m_play->isChecked(), m_file->currentText().trimmed()}; }

    void accept() override;

private:
    QString m_before; // it may be on another machine: the board holds the sound
    QCheckBox *m_play;
    QComboBox *m_file;
};
