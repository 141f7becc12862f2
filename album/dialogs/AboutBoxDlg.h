#pragma once

#include <QDialog>

namespace album {

// "バージョン情報": what the program is, and the notices of the libraries that read its pictures.
class CAboutBoxDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CAboutBoxDlg(QWidget *parent = nullptr);
};

} // namespace album
