#pragma once

#include "editor/dialogs/properties/ObjPropPage.h"
#include "editor/drawobj/ObjPages.h"

#include <QDialog>

class CDrawView;
class QTabWidget;

// The attributes of one object, of several, or of new ones. Only what the user changes is told afterwards.
//     CObjPropertySheet sheet(u"線分"_s, parent);
//     sheet.AddPages(ObjPage::Line | ObjPage::Arrows, info, {});
//     if (sheet.exec() == QDialog::Accepted)
//         use(sheet.GetChanges());
class CObjPropertySheet : public QDialog
{
    Q_OBJECT
public:
    explicit CObjPropertySheet(const QString &caption, QWidget *parent = nullptr);

    static int KnownPages(); // every page that there is
    void AddPages(int mask, const PROPINFO &info, const ObjPageOptions &options);
    QList<CObjPropPage *> GetPages() const;
    // None when everything is as it was.
    std::optional<PROPINFO> GetChanges() const;

    void accept() override;

protected:
    // Other attributes in the same pages; changes count from here on.
    void ShowProperties(const PROPINFO &info);

private:
    void ChangePage(int index);

    QTabWidget *m_tabs;
    PROPINFO m_shown; // what the pages showed at first
    int m_current = 0;
    bool m_changingPage = false;
};

// Whether there is a page for the selection.
bool HasPropertyPages(const CDrawView &view);
// The sheet for the objects that are selected in the view, as one undo step. False when nothing was changed.
bool EditSelectionProperties(CDrawView &view);
