#pragma once

#include "common/Dialog2.h"
#include "common/NumEdit.h"

#include <QComboBox>

class QKeyEvent;
class QLabel;

// A small window for what is typed while a plan is drawn: lengths as they are in reality, in whole millimetres. The
// drawing goes on behind it. It also says what comes next while a dimension line is drawn.
class CMeasurePolyDlg : public CDialog2
{
    Q_OBJECT
public:
    enum class Mode {
        SideLength = 0,
        ParallelLine = 1,
        BaseLine = 3,
        LineSide = 4,
        MeasuredPoints = 5,
        WallThickness = 6,
    };
    CMeasurePolyDlg(Mode mode, double scale, QWidget *parent = nullptr);
    // Beside the drawing in a view, which keeps the keys.
    static CMeasurePolyDlg *OpenBeside(QWidget &view, Mode mode, double scale);

    void SetMode(Mode mode);
    // Millimetres on paper, where 1:scale counts; 0 when nothing was typed.
    double GetLength() const { return m_length->IsEmpty() ? 0 : m_length->GetValue() / m_scale; }
    void SetLength(double paper);
    bool CheckLength(); // tells what is wrong
    void SelectLength() { m_length->selectAll(); }
    void ClearLength() { m_length->Clear(); }
    bool TakeKey(const QKeyEvent &event); // digits that were typed over the drawing
    void accept() override;

signals:
    void lengthEntered(); // by Return: the side is meant, not the whole drawing

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    bool AsksLength() const
    {
        return m_mode != Mode::BaseLine && m_mode != Mode::LineSide && m_mode != Mode::MeasuredPoints;
    }

    Mode m_mode;
    double m_scale;
    QLabel *m_label, *m_message;
    CNumEdit *m_length;
};

// Copies of a line: how many, how far from each other and on which side.
class CCreateParallelObjDlg : public CDialog2
{
    Q_OBJECT
public:
    // The names of both sides, that of positive distances first.
    explicit CCreateParallelObjDlg(const QStringList &sides, QWidget *parent = nullptr);
    // Millimetres; negative for the other side.
    double GetInterval() const { return m_interval->GetValue() * (m_side->currentIndex() == 0 ? 1 : -1); }
    int GetCount() const { return m_count->GetInt(); }

private:
    CNumEdit *m_interval, *m_count;
    QComboBox *m_side;
};

// One of several texts.
class CSelectListDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CSelectListDlg(const QStringList &choices, int selected, QWidget *parent = nullptr);
    int GetSelected() const { return m_choices->currentIndex(); } // -1 for none

private:
    QComboBox *m_choices;
};
