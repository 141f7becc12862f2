#pragma once

#include "editor/document/PageSettings.h"

#include <QFormLayout>
#include <QGroupBox>

class CNumEdit;
class CPaperCombo;
class QComboBox;
class QRadioButton;

// Printer, paper and resolution of a page.
class PaperSettings : public QGroupBox
{
    Q_OBJECT
public:
    explicit PaperSettings(const BACKINFO &page, QWidget *parent = nullptr);

    void InsertField(const QString &label, QWidget *field) { m_form->insertRow(0, label, field); } // above the others
    BACKINFO GetPaper() const; // with the background of the page that was given
    // Gives a page what the user has changed, and nothing else.
    void ApplyChanges(BACKINFO &page) const;

private:
    void ShowSize(const BACKINFO &page);

    BACKINFO m_page, m_shown;
    QFormLayout *m_form;
    QComboBox *m_printer;
    CPaperCombo *m_paper;
    QRadioButton *m_upright, *m_landscape;
    CNumEdit *m_width, *m_height, *m_resolution;
};
