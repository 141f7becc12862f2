#pragma once

#include "imaging/Picture.h"

#include <QComboBox>
#include <QDialog>

class QLabel;

// Which page of a picture file comes onto the board.
class CMultiPageDlg : public QDialog
{
    Q_OBJECT
public:
    CMultiPageDlg(const QString &file, const QList<picture::PageInfo> &pages, QWidget *parent = nullptr);
    int GetPage() const { return std::max(m_page->currentIndex(), 0); }

    static QStringList PageTexts(const QList<picture::PageInfo> &pages); // their numbers and names

private:
    void ShowPreview();

    QString m_file;
    QList<picture::PageInfo> m_pages;
    QComboBox *m_page;
    QLabel *m_preview;
};
