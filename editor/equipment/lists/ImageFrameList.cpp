/*
 * Shows the image frames of a board as a tree under their pages and lets the user show, hide or
 * select them. Page items carry their page index in UserRole and frame items their frame ID, so
 * the tree holds no pointers to objects that an edit could remove. The dialog follows the board in
 * front: its signals start a timer, and the timer has FillFromView rebuild the tree.
 */
#include "editor/equipment/lists/ImageFrameList.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/Transaction.h"
#include "editor/equipment/lists/FollowBoard.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ProductText.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

CIGListCtrl::CIGListCtrl(QWidget *parent) : QTreeWidget(parent)
{
    setHeaderLabels({u"項目名"_s, u"商品名"_s, u"価格"_s, u"品番"_s, u"メーカー名"_s});
    for (int column = 0; column < columnCount(); ++column)
        setColumnWidth(column, column == 0 ? 200 : 150);
    headerItem()->setTextAlignment(2, Qt::AlignRight | Qt::AlignVCenter);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::itemChanged, this, &CIGListCtrl::ShowFrame);
    connect(this, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem *item) {
        // Only a frame on the page being edited can be selected; page items and frames of other
        // pages are ignored.
        if (m_view && item->parent() &&
            item->parent()->data(0, Qt::UserRole) == m_view->GetBoard().GetPageIndex(m_view->GetDocument()))
            m_view->Select(m_view->GetDocument()->FindObject(quint16(item->data(0, Qt::UserRole).toInt())));
    });
}

void CIGListCtrl::FillFromView(CDrawView *view)
{
    if (!view || !view->GetDocument())
        return;
    m_view = view;
    // Without this, setting the ID of a new item would call ShowFrame before its check is set. It
    // would read as unchecked, and a visible frame would be hidden.
    const QSignalBlocker quiet(this);
    QSet<int> closed; // pages that the user folded
    for (int i = 0; i < topLevelItemCount(); ++i)
        if (!topLevelItem(i)->isExpanded())
            closed += topLevelItem(i)->data(0, Qt::UserRole).toInt();
    clear();
    const CMultiDoc &board = view->GetBoard();
    // Begins after the master pages but keeps the board's own numbering, which GetPage needs
    // later.
    for (int i = board.GetMasterPageCount(); i < board.GetPageCount(); ++i) {
        auto *page = new QTreeWidgetItem(this, {board.GetPage(i)->GetName()});
        page->setData(0, Qt::UserRole, i);
        page->setIcon(0, Icon(u"page"_s));
        page->setExpanded(!closed.contains(i));
        for (const CDrawObj *object : board.GetPage(i)->GetObjects()) {
            const auto *frame = dynamic_cast<const CImageBalloon *>(object);
            if (!frame || frame->IsGroup())
                continue;
            const ProductRow row = GetProductRow(*frame);
            const QString name = row.name.isEmpty() ? u"画像枠 %1"_s.arg(frame->GetId()) : row.name;
            auto *item = new QTreeWidgetItem(page, {name, row.name, row.PriceOf(1), row.partNumber, row.maker});
            item->setData(0, Qt::UserRole, int(frame->GetId()));
            item->setTextAlignment(2, Qt::AlignRight | Qt::AlignVCenter);
            item->setCheckState(0, frame->IsShown() ? Qt::Checked : Qt::Unchecked);
        }
    }
}

// Runs on every change of an item, so it compares the check with the frame and returns if they
// agree.
void CIGListCtrl::ShowFrame(QTreeWidgetItem *item)
{
    if (!m_view || !item->parent())
        return;
    CDrawDoc *page = m_view->GetBoard().GetPage(item->parent()->data(0, Qt::UserRole).toInt());
    CDrawObj *frame = page ? page->FindObject(quint16(item->data(0, Qt::UserRole).toInt())) : nullptr;
    const bool shown = item->checkState(0) == Qt::Checked;
    if (!frame || frame->IsShown() == shown)
        return;
    // A frame on a page other than the one being edited needs an undo step for the whole board.
    Transaction change(m_view.data(), page == m_view->GetDocument() ? UndoScope::Page : UndoScope::Board);
    // Looked up again by ID once the transaction has begun, rather than relying on the pointer
    // from before.
    frame = page->FindObject(frame->GetId());
    frame->SetShown(shown);
    frame->SetDocModified();
    frame->Invalidate();
    change.commit();
}

ImageFrameListDlg::ImageFrameListDlg(QWidget *parent) : QDialog(parent), m_list(new CIGListCtrl)
{
    setWindowTitle(u"部品リスト"_s);
    m_list->setFrameShape(QFrame::NoFrame);
    InColumn(this, {m_list}, 0, QMargins());
    // Several changes before control returns to the event loop lead to one refill.
    m_refresh.setSingleShot(true);
    m_refresh.setInterval(0);
    connect(&m_refresh, &QTimer::timeout, this, [this] { m_list->FillFromView(m_view); });
    ResizeWithinScreen(*this, {840, 420});
}

void ImageFrameListDlg::ShowDocument(CDrawView *view)
{
    // Callers may pass the same view again and again without a rebuild. A null view ends the
    // following of the old board, while the list keeps its rows.
    if (view == m_view)
        return;
    FollowBoard(*this, m_view, view, m_refresh);
    m_list->FillFromView(view);
}
