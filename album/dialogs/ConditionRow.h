#pragma once

#include "album/cabinet/SearchFields.h"

#include <QCheckBox>
#include <QWidget>

class CComboBox2;
class QComboBox;
class QDateEdit;
class QLineEdit;
class QStackedWidget;

namespace album {

// A value of a condition, as its field takes it: a text with proposals, one of several, a day, or a size.
class ConditionValue : public QWidget
{
    Q_OBJECT
public:
    explicit ConditionValue(QWidget *parent = nullptr);
    void SetField(const SearchField &field);
    QVariant GetValue() const; // invalid when there is none that fits

private:
    FieldKind m_kind = FieldKind::Filename;
    QStackedWidget *m_stack;
    QComboBox *m_text, *m_choice, *m_unit;
    QDateEdit *m_day;
    QLineEdit *m_size;
};

// One condition, which reads like a sentence. The second value is there only while the operator takes one.
class ConditionRow : public QWidget
{
    Q_OBJECT
public:
    ConditionRow(int number, const std::vector<SearchField> &fields, QWidget *parent = nullptr);

    bool IsOn() const { return !m_check || m_check->isChecked(); }
    void SetOn(bool on);
    void SetAvailable(bool available) { m_check->setEnabled(available || m_check->isChecked()); } // can be switched on
    int GetField() const;                                                                         // -1: none yet
    void SetField(int index);
    void EnterValue() { m_first->setFocus(); } // whoever chose a field goes on with its value
    void EnterMissing();
    // The condition, or what is missing.
    Result<tagCONDITION> GetCondition() const;

signals:
    void switched(bool on);
    void fieldChosen(bool fromList);

private:
    void ShowField();
    void ShowOperator();
    SearchOperator Operator() const;

    const int m_number;
    const std::vector<SearchField> &m_fields;
    QCheckBox *m_check = nullptr; // the first condition has none
    bool m_listClosed = false;    // just now, so what comes was chosen in it
    QComboBox *m_connector;
    CComboBox2 *m_field;
    QComboBox *m_operator;
    ConditionValue *m_first, *m_second;
};

} // namespace album
