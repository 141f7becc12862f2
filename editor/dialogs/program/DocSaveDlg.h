#pragma once

#include <QDialog>

#include <functional>

class QComboBox;
class QLineEdit;

// The file name of a board that is saved beside its pictures. In another folder the links to them would break:
// there the board takes them in.
class CDocSaveDlg : public QDialog
{
    Q_OBJECT
public:
    // filter as file dialogs take it: "ボード(*.dmt)|*.dmt||"
    CDocSaveDlg(const QString &path, const QString &boardFolder, const QString &filter, QWidget *parent = nullptr);
    QString GetPathName() const; // complete, with an extension
    bool GetEmbed() const { return m_embed; }
    // Why a file cannot be taken; "" when it can.
    void SetRefuse(std::function<QString(const QString &path)> refuse) { m_refuse = std::move(refuse); }
    void accept() override;

private:
    void OnBrowse();
    int KindOf(const QString &name) const; // -1 for a name without an extension that one of them has
    void TakeKind();
    void TakeTypedKind(const QString &name);
    bool BreaksLinks() const;
    bool AskToEmbed();

    QString m_folder, m_filter;
    std::function<QString(const QString &path)> m_refuse;
    QLineEdit *m_name;
    QComboBox *m_kind;
    bool m_embed = false;
};
