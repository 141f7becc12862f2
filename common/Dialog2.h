#pragma once

#include "common/NumberRule.h"

#include <QDialog>
#include <QHash>
#include <QPointer>

#include <vector>

class QTabWidget;

// Watches the numbers that are typed into a window. Number edits bring their rule along; other fields get one here.
// A wrong text is told when the focus leaves its field, and before anything uses it; the former one comes back then.
class CCtrlCheckInfoList : public QObject
{
    Q_OBJECT

public:
    explicit CCtrlCheckInfoList(QWidget *window);

    void AddCheck(QWidget *field, const NumberRule &rule); // a line edit or an editable combo box

    // False when the field holds a wrong text; it has been told then, and the field has the focus. Fields that cannot
    // be used are right, and so are those in which the user has not typed.
    bool CheckCtrlInput(QWidget *field);
    bool CheckAll(); // before a dialog closes with OK, or shows another page

private:
    struct Field
    {
        QPointer<QWidget> control;
        NumberRule rule;
    };
    std::optional<NumberRule> ruleOf(QWidget *field) const;
    QWidget *fieldOf(QWidget *focused) const;
    void followFocus(QWidget *from, QWidget *to);

    QWidget *m_window;
    std::vector<Field> m_fields;
    QHash<const QWidget *, QString> m_former; // what each field held before the user typed
    bool m_telling = false;
};

// The base of dialogs with numbers: OK works only when all are right.
class CDialog2 : public QDialog
{
    Q_OBJECT

public:
    explicit CDialog2(QWidget *parent = nullptr);
    CCtrlCheckInfoList &Checks() { return m_checks; }
    void accept() override;

private:
    CCtrlCheckInfoList m_checks;
};

class CPropertyPage2 : public QWidget
{
    Q_OBJECT

public:
    explicit CPropertyPage2(QWidget *parent = nullptr);
    CCtrlCheckInfoList &Checks() { return m_checks; }

private:
    CCtrlCheckInfoList m_checks;
};

// Pages behind tabs, with OK and Cancel. A page with a wrong number stays in front.
class CPropertySheet2 : public QDialog
{
    Q_OBJECT

public:
    explicit CPropertySheet2(const QString &title, QWidget *parent = nullptr);
    void accept() override;

protected:
    void AddTab(CPropertyPage2 *page, const QString &title);
    template <class Page = CPropertyPage2>
    QList<Page *> PagesAs() const
    {
        QList<Page *> pages;
        for (CPropertyPage2 *page : m_pages)
            pages += static_cast<Page *>(page);
        return pages;
    }

private:
    void changePage(int index);

    QTabWidget *m_tabs;
    QList<CPropertyPage2 *> m_pages;
    int m_current = 0;
    bool m_changing = false;
};
