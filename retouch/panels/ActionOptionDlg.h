#pragma once

#include <QDialog>
#include <QKeySequence>

class CQXCharEdit;
class QKeySequenceEdit;

namespace retouch {

// The name of a recorded action and the key that plays it.
class CActionOptionDlg : public QDialog
{
    Q_OBJECT
public:
    using Check = std::function<QString(const QString &name, const QKeySequence &key)>; // what speaks against them
    CActionOptionDlg(const QString &title, const QString &name, const QKeySequence &key, Check check, QWidget *owner);

    QString GetName() const;
    QKeySequence GetKey() const;
    void accept() override;

private:
    Check m_check;
    CQXCharEdit *m_name;
    QKeySequenceEdit *m_key;
};

} // namespace retouch
