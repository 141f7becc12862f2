#pragma once

#include <QDialog>

class CMultiDoc;
class QLabel;
class QPrintPreviewWidget;
class QPrinter;

// The sheets of a board as the printer will give them, page by page.
class CPrintPreview : public QDialog
{
    Q_OBJECT
public:
    // boardActions step to other open boards; close ends the preview.
    CPrintPreview(const QList<QAction *> &boardActions, QAction *close, QWidget *parent);
    ~CPrintPreview() override;

    void ShowBoard(const CMultiDoc &board);
    const CMultiDoc &GetBoard() const { return *m_board; }
    int GetPageCount() const;

signals:
    void printWanted();

private:
    void TurnTo(int page); // from 1
    void ShowPageNumber();

    const CMultiDoc *m_board = nullptr;
    std::unique_ptr<QPrinter> m_printer;
    QPrintPreviewWidget *m_sheets;
    QLabel *m_number;
    QAction *m_back, *m_on;
};
