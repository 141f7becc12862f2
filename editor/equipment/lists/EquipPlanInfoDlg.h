#pragma once

#include <QDialog>
#include <QDirIterator>
#include <QTimer>

#include <memory>

class CListCtrlEx;
class QCheckBox;
class QComboBox;
class QLabel;
class QPushButton;
struct EQUIPPLANINFO;

// "プラン形態管理表": the sales plans of all boards of a folder as one table, to sort and to save for spreadsheets.
class CEquipPlanInfoDlg : public QDialog
{
    Q_OBJECT
public:
    // The folders that were listed before, the newest last; they come back with what the user did.
    explicit CEquipPlanInfoDlg(QStringList &folders, QWidget *parent = nullptr);
    ~CEquipPlanInfoDlg() override;

    void ScanFolder(const QString &folder); // the boards appear one after another

    static QStringList PlanRow(const EQUIPPLANINFO &plan);
    static QByteArray MakePlanFormTable(const QList<QStringList> &rows); // for spreadsheets

private:
    void OnBrowse();
    void OnOutput();
    void AddPlanRows(); // for some milliseconds
    bool AddPlanRow(const QString &path);
    void ShowCount();

    QStringList &m_folders;
    QComboBox *m_folder;
    QCheckBox *m_subFolders;
    CListCtrlEx *m_list;
    QLabel *m_count;
    QPushButton *m_output;
    std::unique_ptr<QDirIterator> m_files;
    QTimer m_next;
    int m_unreadable = 0, m_unplanned = 0;
};
