#pragma once

#include "editor/show/HyperLink.h"

#include <QDialog>

class CMultiDoc;
class QButtonGroup;
class QComboBox;

// Where a click on an object leads: to a file, a web page, or a page of the board.
class CHyperLinkDlg : public QDialog
{
    Q_OBJECT
public:
    CHyperLinkDlg(const CMultiDoc &board, const CHyperLink *link, QWidget *parent = nullptr);
    std::unique_ptr<CHyperLink> MakeLink() const;

    void accept() override;

private:
    void FillPages(const CMultiDoc &board, const CPageLink *present);
    void EnableFields();
    QComboBox *FieldOfKind() const;

    QButtonGroup *m_kind;
    QComboBox *m_file, *m_web, *m_page;
    std::vector<CPageLink> m_targets; // in the order of the list of pages
};
