#pragma once

#include "editor/export/Printing.h"

#include <QDialog>

class QLabel;
class QScrollArea;

// The sheets of a board as the printer will give them, one after the other.
class CPrintPreview : public QDialog
{
    Q_OBJECT
public:
    // boardActions step to other open boards; close ends the preview.
    CPrintPreview(const QList<QAction *> &boardActions, QAction *close, QWidget *parent);

    void ShowBoardOf(const CDrawDoc &page); // begins with that page
    int GetSheetCount() const { return int(m_sheets.size()); }

signals:
    void printWanted(const CDrawDoc &inView);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void TurnTo(int sheet);
    void ZoomBy(double factor);
    void FitSheet(); // and keeps it so when the window changes its size
    void PaintCurrent();

    QList<PrintSheet> m_sheets;
    const CDrawDoc *m_page = nullptr;
    int m_current = 0;
    double m_zoom = 0; // pixels for 0.1 mm
    bool m_fitted = true;
    QScrollArea *m_desk;
    QLabel *m_paper, *m_number;
    QAction *m_back, *m_on;
};
