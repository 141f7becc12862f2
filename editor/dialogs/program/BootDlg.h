#pragma once

#include <QDialog>

class QCheckBox;

// What to begin with, asked when the editor starts without a file.
class CBootDlg : public QDialog
{
    Q_OBJECT
public:
    enum Choice { None = -1, ReadTemplate = 0, EditTemplate = 1, NewBoard = 2, Open = 3 };

    explicit CBootDlg(bool showAtStart, QWidget *parent = nullptr);
    Choice GetChoice() const { return m_choice; }
    bool ShowAtStart() const;

protected:
    void keyPressEvent(QKeyEvent *event) override; // Enter takes the choice that has the focus

private:
    Choice m_choice = None;
    QCheckBox *m_show;
};
