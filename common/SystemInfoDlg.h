#pragma once

#include <QDialog>
#include <QList>

// What a user is asked for on the telephone: versions, computer, printers, folders. It can be copied as text.
class CSystemInfoDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CSystemInfoDlg(QWidget *parent = nullptr);
    QString GetText() const;

private:
    QList<std::pair<QString, QString>> m_rows;
};
