/*
 * Lists the products of one page or of the whole board with their totals, and lets the user set
 * their order. ShowDocument attaches the dialog to a board, FillPages offers its pages, and
 * FillList rebuilds the rows for the chosen entry, so it has to run after FillPages. Moving or
 * sorting rows stores the order per page, and a refresh then reads it back. Changes of the board
 * reach the list through a timer, which turns a burst of them into one refill.
 */
#include "editor/equipment/lists/EquipInfoDlg.h"

#include "common/DialogParts.h"
#include "common/Labels.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProductList.h"
#include "editor/drawobj/Transaction.h"
#include "editor/equipment/lists/FollowBoard.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/view/DrawView.h"
#include "platform/Text.h"

#include <QComboBox>
#include <QHeaderView>

using namespace Qt::StringLiterals;

namespace {

// Both are kept on column 0 of a row and lead from the row back to its frame and page.
enum Role { FrameId = Qt::UserRole, PageIndex };
constexpr int group = 1; // the column of what frames of a set share

Qt::Alignment alignmentOf(const ProductColumn &column)
{
    return (column.kind == ProductColumn::Text ? Qt::AlignLeft : Qt::AlignRight) | Qt::AlignVCenter;
}

QRect lastPlace; // of the window, while the program runs

} // namespace

void CEquipInfoList::startDrag(Qt::DropActions actions)
{
    // Widens the selection to whole sets before the drag starts: if one selected row has group 2,
    // every other row with group 2 is selected too. The groups are collected first, since
    // selecting changes what GetSelectedRows returns.
    QSet<QString> groups;
    for (const int row : GetSelectedRows())
        groups += GetText(row, group);
    for (int row = 0; row < GetRowCount(); ++row)
        if (groups.contains(GetText(row, group)))
            topLevelItem(row)->setSelected(true);
    CDragChangeListCtrl::startDrag(actions);
}

CEquipInfoDlg::CEquipInfoDlg(QWidget *parent)
    : QDialog(parent), m_pages(new QComboBox), m_list(new CEquipInfoList), m_hint(MakeSoft(new QLabel)),
      m_quantity(new QLabel), m_withoutTax(MakeSoft(new QLabel)), m_withTax(new QLabel)
{
    setWindowTitle(u"商品情報"_s);
    QStringList titles;
    for (const ProductColumn &column : ProductColumns())
        titles += QString::fromUtf16(column.title);
    m_list->SetColumns(titles);
    for (int i = 0; const ProductColumn &column : ProductColumns())
        m_list->setColumnWidth(i++, column.width);
    m_list->SetRowDragging(true);
    m_pages->setMinimumWidth(180);
    QFont large = m_withTax->font();
    large.setBold(true);
    // A font may be given in points, where its pixelSize is -1; QFontInfo yields the real size. 12
    // pixels become 16.
    large.setPixelSize(QFontInfo(large).pixelSize() * 4 / 3);
    m_withTax->setFont(large);
    QPushButton *close = MakeButton(u"閉じる"_s);

    auto *bottom = InRow({MakeSoft(new QLabel(u"数量"_s)),
                          m_quantity,
                          {},
                          MakeSoft(new QLabel(u"税抜合計"_s)),
                          m_withoutTax,
                          Space::rows,
                          MakeSoft(new QLabel(u"税込合計"_s)),
                          m_withTax,
                          Space::rows,
                          close});
    InColumn(this, {InRow({MakeLabel(u"ページ(&P):"_s, m_pages), m_pages, {}, m_hint}), {m_list, 1}, bottom});

    connect(close, &QPushButton::clicked, this, &QDialog::reject);
    // activated fires just for choices of the user, so the index changes made in code here do not
    // fill the list a second time.
    connect(m_pages, &QComboBox::activated, this, &CEquipInfoDlg::FillList);
    connect(m_list, &CListCtrlEx::rowsMoved, this, &CEquipInfoDlg::StoreFrameOrder);
    connect(m_list->header(), &QHeaderView::sectionClicked, this, [this] {
        // ShownPage is null while all pages are listed; that view has no sorting, so a click on
        // the header has no order to store.
        if (ShownPage()) // the list has sorted itself
            StoreFrameOrder();
    });
    m_refresh.setSingleShot(true);
    // An interval of 0 waits for the event loop to come round; starting the running timer again
    // does not add a second refresh.
    m_refresh.setInterval(0);
    connect(&m_refresh, &QTimer::timeout, this, &CEquipInfoDlg::Refresh);
    ResizeWithinScreen(*this, {1080, 420});
    if (!lastPlace.isEmpty())
        setGeometry(lastPlace);
}

CEquipInfoDlg::~CEquipInfoDlg()
{
    lastPlace = geometry();
}

void CEquipInfoDlg::ShowDocument(CDrawView *view)
{
    // A null view always goes on: the QPointer may have cleared itself already, and the rows of
    // the lost board must still be removed.
    if (view == m_view && view)
        return;
    FollowBoard(*this, m_view, view, m_refresh);
    // The board can end while the dialog stays open, and the list must not go on asking it.
    if (view)
        connect(&view->GetBoard(), &QObject::destroyed, this, [this] { ShowDocument(nullptr); });
    FillPages();
    if (view) { // that of the view, or all: an estimate tells about the products of other pages
        // The entry is sought by page index, because a skipped master page makes combo positions
        // and page indexes differ. It is -1 if the page is not offered.
        const int entry = m_pages->findData(view->GetBoard().GetPageIndex(view->GetDocument()));
        const bool own = entry >= 0 && !ListProducts(view->GetBoard(), view->GetDocument()).isEmpty();
        m_pages->setCurrentIndex(own ? entry : m_pages->count() - 1);
    }
    FillList();
}

void CEquipInfoDlg::Refresh()
{
    FillPages();
    FillList();
}

void CEquipInfoDlg::FillPages()
{
    // Position and the "all" choice are read before clear() discards them.
    const int chosen = m_pages->currentIndex();
    const bool all = chosen >= 0 && chosen == m_pages->count() - 1;
    m_pages->clear();
    if (!m_view)
        return;
    const CMultiDoc &board = m_view->GetBoard();
    for (int i = 0; i < board.GetPageCount(); ++i) {
        const CDrawDoc *page = board.GetPage(i);
        // Master pages are offered only when they hold products. If page 1 is an empty master
        // among three pages, the entries carry 0 and 2.
        if (!page->IsMasterPage() || !ListProducts(board, page).isEmpty())
            m_pages->addItem(page->GetName(), i);
    }
    m_pages->addItem(u"全ページ"_s, -1);
    // "All" stays chosen even if the number of pages changes. Otherwise the position is kept
    // within range: -1 from an empty box becomes 0. The entry for all pages ensures that the upper
    // bound is at least 0.
    m_pages->setCurrentIndex(all ? m_pages->count() - 1 : std::clamp(chosen, 0, m_pages->count() - 1));
}

CDrawDoc *CEquipInfoDlg::ShownPage() const
{
    // The entry for all pages carries -1, for which GetPage has to give null; callers take null as
    // the whole board.
    return m_view ? m_view->GetBoard().GetPage(m_pages->currentData().toInt()) : nullptr;
}

void CEquipInfoDlg::FillList()
{
    // Rows are rebuilt below, so the selection is remembered by frame ids, which outlast the rows.
    QSet<int> selected;
    for (const int row : m_list->GetSelectedRows())
        selected += m_list->topLevelItem(row)->data(0, FrameId).toInt();
    m_list->clear();
    const CDrawDoc *page = ShownPage();
    for (int i = 0; const ProductColumn &column : ProductColumns()) { // with several pages, each keeps its rows
        m_list->SetColumnSort(i, !page                                ? CListCtrlEx::Sort::None
                                 : column.kind == ProductColumn::Text ? CListCtrlEx::Sort::Text
                                                                      : CListCtrlEx::Sort::Integer);
        m_list->headerItem()->setTextAlignment(i++, alignmentOf(column));
    }
    const QList<ListedProduct> rows = m_view ? ListProducts(m_view->GetBoard(), page) : QList<ListedProduct>();
    for (const ListedProduct &row : rows) {
        QTreeWidgetItem *item = m_list->topLevelItem(m_list->AddRow({}));
        for (int i = 0; const ProductColumn &column : ProductColumns()) {
            item->setText(i, column.text(row));
            item->setTextAlignment(i, alignmentOf(column));
            // Zeros are dimmed like the secondary numbers, so that the amounts that count stand
            // out.
            if (column.kind == ProductColumn::SoftNumber || item->text(i) == "0"_L1)
                item->setForeground(i, lookColours().softText);
            ++i;
        }
        item->setData(0, FrameId, int(row.frame->GetId()));
        item->setData(0, PageIndex, m_view->GetBoard().GetPageIndex(row.frame->GetDocument()));
        item->setSelected(selected.contains(int(row.frame->GetId())));
    }
    const ProductTotals totals = AddUp(rows);
    m_quantity->setText(QString::number(totals.quantity));
    m_withoutTax->setText(FormatIntWithCommas(totals.withoutTax) + u'円');
    m_withTax->setText(FormatIntWithCommas(totals.withTax) + u'円');
    m_hint->setText(!m_view          ? u"ボードを開くと、商品がここに並びます。"_s
                    : rows.isEmpty() ? u"商品を図面にドロップすると、ここに並びます。"_s
                                     : u"行をドラッグすると並べ替えられます。"_s);
}

// Sets stay together, and every page keeps its own: the list is filled anew from what was stored.
void CEquipInfoDlg::StoreFrameOrder()
{
    if (!m_view)
        return;
    // Splits the rows by page and keeps their sequence. Rows (page 0, frame 5), (page 1, frame 9),
    // (page 0, frame 3) give 0: 5, 3 and 1: 9.
    QMap<int, QList<int>> orders;
    for (int row = 0; row < m_list->GetRowCount(); ++row) {
        const QTreeWidgetItem *item = m_list->topLevelItem(row);
        orders[item->data(0, PageIndex).toInt()] += item->data(0, FrameId).toInt();
    }
    Transaction change(m_view.data());
    // Only pages with rows in the list are written; the stored order of others is untouched. One
    // transaction covers them all, so a single undo takes the reordering back.
    for (auto order = orders.cbegin(); order != orders.cend(); ++order)
        m_view->GetBoard().GetPage(order.key())->ChangeSettings([&](PageSettings &settings) {
            settings.frameOrder = *order;
        });
    change.commit();
    // Deferred by the timer, as filling at once would clear the list while it is still sending the
    // signal that led here.
    m_refresh.start();
}
