#pragma once

#include <QDialog>
#include <QPointer>

#include <optional>
#include <vector>

class QComboBox;
class QLineEdit;

// The numbers that a field of a dialog may hold, and what to say about others.
struct CCtrlCheckInfo
{
    enum class Kind { Integer, Real };
    QPointer<QWidget> field; // a line edit, a number edit or an editable combo box
    Kind kind = Kind::Integer;
    double minimum = 0;
    double maximum = 0;
    QString message;
    int decimals = 1; // of the accepted value as it is written back
};

// Checks fields when Enter is pressed in them and when the focus leaves them. A wrong text is told, the former one
// comes back and the field keeps the focus.
class CCtrlCheckInfoList : public QObject
{
    Q_OBJECT

public:
    explicit CCtrlCheckInfoList(QWidget *window);

    void AddIntCheck(QWidget *field, int minimum, int maximum, const QString &message);
    void AddDoubleCheck(QWidget *field, double minimum, double maximum, const QString &message, int decimals = 1);
    const CCtrlCheckInfo *FindCheck(const QWidget *field) const;

    // False when the field holds a wrong text; it has been told then. Fields without a check are right, and so are
    // hidden and disabled ones and those whose text did not change.
    bool CheckCtrlInput(QWidget *field);
    // The field that has, or just lost, the focus. Dialogs ask before they close with OK.
    bool CheckCurrent();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void add(CCtrlCheckInfo check);
    QWidget *fieldOf(QObject *editor) const;

    QWidget *m_window;
    std::vector<CCtrlCheckInfo> m_checks;
    QPointer<QWidget> m_current;
    QString m_previousText;
    bool m_telling = false;
};

// The base of dialogs with such fields: OK works only when the last edited field is right.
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

// The same for a page of a property sheet; the sheet asks CheckCurrent before it changes the page or closes.
class CPropertyPage2 : public QWidget
{
    Q_OBJECT

public:
    explicit CPropertyPage2(QWidget *parent = nullptr);
    CCtrlCheckInfoList &Checks() { return m_checks; }

private:
    CCtrlCheckInfoList m_checks;
};
