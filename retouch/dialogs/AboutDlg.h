#pragma once

#include <QDialog>

namespace retouch {

// Name and version of the program.
class CAboutDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CAboutDlg(QWidget *owner);
};

} // namespace retouch
