#pragma once

#include "imaging/ThumbnailLoader.h"

#include <QDialog>

class CFolderTree;
class CThumbnailCtrl;
class QLabel;
class QLineEdit;

// Chooses the templates whose pages make a new one, in the order in which they shall come.
class CMyLayoutPicker : public QDialog
{
    Q_OBJECT
public:
    explicit CMyLayoutPicker(const QString &folder, QWidget *parent = nullptr);

    QString GetFolder() const; // that is shown
    QStringList GetTemplates() const;

private:
    int LoadFolder();
    void ShowPreview(const QString &path);
    void Add(const QStringList &paths, int before);
    void RemoveSelected();
    void Renumber();

    ThumbnailLoader m_pictures;
    CFolderTree *m_tree;
    CThumbnailCtrl *m_templates, *m_mine;
    QLabel *m_preview; // of the template that was chosen last, in either list
    QPushButton *m_ok;
};

// The name of the new template.
class CMyTemplateSaveDlg : public QDialog
{
    Q_OBJECT
public:
    CMyTemplateSaveDlg(const QString &folder, const QString &name, QWidget *parent = nullptr);
    QString GetPathName() const;
    void accept() override;

private:
    QString m_folder;
    QLineEdit *m_name;
};
