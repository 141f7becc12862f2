#pragma once

#include "album/print/Catalogue.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/Progress.h"

#include <QDialog>
#include <QScrollBar>

class CNumEdit;
class QLabel;
class QPrinter;
class QToolButton;

namespace album {

class CKORDIADoc;

// A page of a catalogue on the desk, as it will lie in the printer.
class CKdPrintView : public QWidget
{
    Q_OBJECT
public:
    CKdPrintView(const Catalogue &catalogue, ThumbnailLoader &pictures, QWidget *parent = nullptr);
    void ShowPage(int page);

signals:
    void turned(int pages); // by the wheel

protected:
    void paintEvent(QPaintEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    const Catalogue &m_catalogue;
    ThumbnailLoader &m_pictures;
    int m_page = 0;
};

CataloguePaper SessionPaper(); // of the chosen printer

// "印刷": the pages of a catalogue, with the number of pictures a page, and the way to paper or a PDF.
class CKdPrintDlg : public QDialog
{
    Q_OBJECT
public:
    // title: of what is printed. selectedOnly: some items of one album, which may be repeated.
    CKdPrintDlg(CKORDIADoc &cabinet, const QString &title, std::vector<CatalogueAlbum> albums,
                const PrinterItemSetting &setting, bool selectedOnly, QWidget *parent = nullptr);

private:
    void Turn(int page);
    void Rebuild(); // after another grid
    void Print();

    CKORDIADoc &m_cabinet;
    const QString m_title;
    Catalogue m_catalogue;
    ThumbnailLoader m_pictures;
    CKdPrintView *m_view;
    QScrollBar *m_scroll;
    CNumEdit *m_number;
    QLabel *m_count;
    QToolButton *m_first, *m_back, *m_on, *m_last, *m_repeat;
    int m_page = 0;
    const bool m_selectedOnly;
};

// Prints or writes a PDF, as the printer says. Gives the files that could not be read and have a cross in place of
// their picture. ErrorCode::Cancelled when the user stopped.
Result<QStringList> PrintPages(const Catalogue &catalogue, QPrinter &printer, CKdDatabase &db, int from, int to,
                               const Progress &progress = {});

} // namespace album
