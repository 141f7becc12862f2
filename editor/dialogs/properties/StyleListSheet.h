#pragma once

#include "editor/dialogs/properties/ObjPropertySheet.h"

class QComboBox;

// The same pages for each of several things, which are chosen in a list above them.
class StyleListSheet : public CObjPropertySheet
{
    Q_OBJECT
public:
    StyleListSheet(const QString &caption, QWidget *parent = nullptr);
    void accept() override;

protected:
    void AddItems(const QStringList &names, int pages, const ObjPageOptions &options);
    virtual PROPINFO LoadItem(int item) = 0; // before its pages show it
    virtual void StoreItem(int item, const PROPINFO &changes) = 0;

private:
    void OnSelectItem(int item);
    void StoreShown();

    QComboBox *m_items;
    int m_shown = 0;
};
