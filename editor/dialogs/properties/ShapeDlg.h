#pragma once

#include <QDialog>
#include <QListWidget>

class QLabel;

// The registered shapes as small drawings.
class CShapeListBox : public QListWidget
{
    Q_OBJECT
public:
    explicit CShapeListBox(QWidget *parent = nullptr);
};

// One of the registered shapes.
class CShapeDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CShapeDlg(int selected, QWidget *parent = nullptr);
    int GetSelected() const { return m_shapes->currentRow(); }
    void accept() override;

private:
    void ShowName();

    CShapeListBox *m_shapes;
    QLabel *m_name;
};
