#pragma once

#include "album/cabinet/KORDIADoc.h"
#include "common/Dialog2.h"

class QPlainTextEdit;
class StatusProgress;

namespace album {

class CInfoInputList;

// "情報一括入力": gives many files the same information. Only what the user changes is written.
class CInfoLumpInputDlg : public CDialog2
{
    Q_OBJECT
public:
    CInfoLumpInputDlg(CKORDIADoc &cabinet, const ItemIds &items, StatusProgress &progress, QWidget *parent = nullptr);

    void accept() override;

protected:
    bool HoldsWork() const override;

private:
    Result<> Load();
    std::vector<InfoContent> ChangedContents() const;
    void UpdateOkButton() { m_ok->setEnabled(HoldsWork()); }

    CKORDIADoc &m_cabinet;
    const ItemIds m_items;
    StatusProgress &m_progress;
    CInfoInputList *m_list;
    QPlainTextEdit *m_spec, *m_comment;
    QPushButton *m_ok;
    std::map<QString, QString> m_common; // what all files share, by the name of the information item
    QString m_commonSpec, m_commonComment;
};

} // namespace album
