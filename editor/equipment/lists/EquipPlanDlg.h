#pragma once

#include "common/Dialog2.h"
#include "editor/document/PlanInfo.h"

class QComboBox;

// What the choices of the plan's sheet are called, in the order in which boards number them.
QStringList PropertyKinds();
QStringList PlanClasses();
QStringList SalesRoutes();
QStringList PlanStatuses();   // the first is blank
QStringList PlanCategories(); // "全体", "照明器具" ...

// When, what, for whom and by whom.
class CEquipPlanBasePage : public QWidget
{
    Q_OBJECT
public:
    explicit CEquipPlanBasePage(const EQUIPPLANINFO &plan);
    QStringList GetTexts() const;

private:
    QList<QWidget *> m_fields; // by EQUIPPLANINFO::Text
};

// How the talks about each kind of product stand, and what it comes to.
class CEquipPlanStatusPage : public QWidget
{
    Q_OBJECT
public:
    explicit CEquipPlanStatusPage(const EQUIPPLANINFO &plan);
    void Store(EQUIPPLANINFO &plan) const;

private:
    QList<QComboBox *> m_statuses;
};

// The sales plan of a board.
class CEquipPlanDlg : public CPropertySheet2
{
    Q_OBJECT
public:
    explicit CEquipPlanDlg(const EQUIPPLANINFO &plan, QWidget *parent = nullptr);
    EQUIPPLANINFO GetPlan() const;

protected:
    bool HoldsWork() const override { return GetPlan() != m_shown; }

private:
    EQUIPPLANINFO m_plan, m_shown; // m_shown: with what the empty fields propose
    CEquipPlanBasePage *m_base;
    CEquipPlanStatusPage *m_status;
};
