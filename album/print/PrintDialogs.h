#pragma once

#include "album/print/Catalogue.h"
#include "common/Dialog2.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/Progress.h"

#include <QDialog>
#include <QScrollBar>

#include <functional>
#include <optional>

class CNumEdit;
class QGridLayout;
class QLabel;
class QPrinter;
class QToolButton;

namespace album {

class CKORDIADoc;

// "ページ設定": how a catalogue is printed.
class CPageSettingsDlg : public CDialog2
{
    Q_OBJECT
public:
    // caption: what stands under the pictures.
    CPageSettingsDlg(const PrinterItemSetting &setting, const CataloguePaper &paper, const QString &caption,
                     QWidget *parent = nullptr);

    const PrinterItemSetting &GetSetting() const { return m_setting; }
    void accept() override;

private:
    void AddText(QGridLayout &grid, const QString &title, PrinterItemSetting::Text &text, int *position);
    void AddFrame(QGridLayout &grid, const QString &title, bool &shown, QColor &color);
    QWidget *MakeNumber(int &value, CataloguePaper::Range range, const QString &unit = QStringLiteral("mm"));

    const CataloguePaper m_paper;
    PrinterItemSetting m_setting;
};

// "印刷選択": only the selected items, or the album? None: the user cancelled.
std::optional<bool> AskSelectedOnly(bool proposed, QWidget *owner);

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
Result<QStringList> PrintPages(const Catalogue &catalogue, QPrinter &printer, CKdDatabase &db, const QList<int> &pages,
                               const Progress &progress = {});

} // namespace album
