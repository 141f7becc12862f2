#pragma once

#include "editor/export/HtmlExport.h"

#include <QDialog>

class QCheckBox;
class QRadioButton;

// For which devices the web pages are made.
class CHTMLExportDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CHTMLExportDlg(QWidget *parent = nullptr);
    HtmlOptions GetOptions() const;

private:
    QRadioButton *m_iPad;
    QCheckBox *m_otherFormats, *m_originalSize;
};
