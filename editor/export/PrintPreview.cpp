#include "editor/export/PrintPreview.h"

#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/export/Printing.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPrintPreviewWidget>
#include <QPrinter>
#include <QToolBar>

using namespace Qt::StringLiterals;

CPrintPreview::CPrintPreview(const QList<QAction *> &boardActions, QAction *close, QWidget *parent)
    : QDialog(parent), m_printer(std::make_unique<QPrinter>(QPrinter::HighResolution)),
      m_sheets(new QPrintPreviewWidget(m_printer.get())), m_number(new QLabel)
{
    resize(1100, 760);
    auto *bar = new QToolBar;
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bar->addActions(boardActions);
    bar->addSeparator();
    m_back = bar->addAction(Icon(u"previous-page"_s), u"前のページ"_s, [this] { TurnTo(m_sheets->currentPage() - 1); });
    m_back->setShortcut(Qt::Key_PageUp);
    m_number->setMinimumWidth(m_number->fontMetrics().horizontalAdvance(u" 000 / 000 "_s));
    m_number->setAlignment(Qt::AlignCenter);
    bar->addWidget(m_number);
    m_on = bar->addAction(Icon(u"next-page"_s), u"次のページ"_s, [this] { TurnTo(m_sheets->currentPage() + 1); });
    m_on->setShortcut(Qt::Key_PageDown);
    bar->addSeparator();
    bar->addAction(Icon(u"fit-page"_s), u"全体表示"_s, [this] { m_sheets->fitInView(); });
    bar->addAction(Icon(u"zoom-in"_s), u"ズームアップ"_s, [this] { m_sheets->zoomIn(); });
    bar->addAction(Icon(u"zoom-out"_s), u"ズームダウン"_s, [this] { m_sheets->zoomOut(); });
    bar->addSeparator();
    bar->addAction(Icon(u"print"_s), u"印刷..."_s, this, &CPrintPreview::printWanted);
    bar->addAction(close);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(bar);
    layout->addWidget(m_sheets, 1);
    connect(m_sheets, &QPrintPreviewWidget::paintRequested, this,
            [this](QPrinter *target) { printBoard(*target, PrintingPages(*m_board)); });
    connect(m_sheets, &QPrintPreviewWidget::previewChanged, this, &CPrintPreview::ShowPageNumber);
}

CPrintPreview::~CPrintPreview() = default;

void CPrintPreview::ShowBoard(const CMultiDoc &board)
{
    m_board = &board;
    setWindowTitle(u"印刷プレビュー - %1"_s.arg(board.GetTitle()));
    m_sheets->updatePreview();
    TurnTo(1);
    m_sheets->fitInView();
}

int CPrintPreview::GetPageCount() const
{
    return m_sheets->pageCount();
}

void CPrintPreview::TurnTo(int page)
{
    m_sheets->setCurrentPage(page);
    ShowPageNumber();
}

void CPrintPreview::ShowPageNumber()
{
    const int page = m_sheets->currentPage(), count = m_sheets->pageCount();
    m_number->setText(u"%1 / %2"_s.arg(page).arg(count));
    m_back->setEnabled(page > 1);
    m_on->setEnabled(page < count);
}
