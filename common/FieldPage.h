#pragma once

#include "common/Dialog2.h"
#include "common/NumberLine.h"

#include <QWidget>

#include <functional>
#include <vector>

class CNumEdit;
class QBoxLayout;
class QCheckBox;
class QComboBox;

// A page of settings whose fields show values and write them back when the user confirms.
class FieldPage : public QWidget
{
public:
    FieldPage();

    enum class Place { Below, Beside };                                  // the group before
    QBoxLayout *Group(const QString &title, Place place = Place::Below); // with a frame around what is added to it
    QBoxLayout *Row(QBoxLayout *group);
    void Field(QBoxLayout *to, const QString &label, QWidget *field); // in a row of its own
    QCheckBox *Check(QBoxLayout *to, const QString &text, bool &value);
    // One of several; the value is the index of the chosen one.
    std::vector<QAbstractButton *> Radio(QBoxLayout *to, const QStringList &texts, int &value);
    QComboBox *Choice(QBoxLayout *to, const QString &label, const QStringList &texts, int &value);
    // Whether pictures above a size go without a thumbnail, and the longest side that still gets one.
    void PictureLimit(QBoxLayout *to, const QString &text, const QString &label, const QString &pixels, bool &limited,
                      int &longest);
    CNumEdit *Number(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule, int &value);
    CNumEdit *Number(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule, double &value);
    void OnStore(std::function<void()> store) { m_store.push_back(std::move(store)); }

    void Finish() { m_groups->addStretch(); } // after the last field: the rest of the page stays empty
    void Store() const;

private:
    CNumEdit *AddNumber(QBoxLayout *to, const QString &label, const QString &unit, const NumberRule &rule,
                        double value);

    QBoxLayout *m_groups, *m_groupRow = nullptr;
    std::vector<std::function<void()>> m_store;
};

// A sheet of such pages: OK writes all of them back.
class FieldSheet : public CPropertySheet2
{
public:
    using CPropertySheet2::CPropertySheet2;
    void accept() override;

protected:
    FieldPage *AddPage(const QString &title);
    void FinishPages();
};
