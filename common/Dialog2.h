#pragma once

#include <QDialog>

class QTabWidget;

// The base of dialogs with numbers: OK works only when all are right.
class CDialog2 : public QDialog
{
    Q_OBJECT

public:
    using QDialog::QDialog;
    void accept() override;
};

// Pages behind tabs, with OK and Cancel. A page with a wrong number stays in front.
class CPropertySheet2 : public QDialog
{
    Q_OBJECT

public:
    explicit CPropertySheet2(const QString &title, QWidget *parent = nullptr);
    void accept() override;

protected:
    void AddTab(QWidget *page, const QString &title);
    template <class Page>
    QList<Page *> PagesAs() const
    {
        QList<Page *> pages;
        for (QWidget *page : m_pages)
            pages += static_cast<Page *>(page);
        return pages;
    }

private:
    void changePage(int index);

    QTabWidget *m_tabs;
    QWidgetList m_pages;
    int m_current = 0;
    bool m_changing = false;
};
