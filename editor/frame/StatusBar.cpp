/*
 * Builds the labels and the zoom box once, in the constructor, and lets SetView wire them to one
 * view at a time. SetView cuts the ties to the view it had, joins the new one and its board, and
 * fills the fields at once; from then on their signals drive the display. The zoom goes both ways:
 * a number committed in the box is sent to the view, and a change in the view comes back through
 * ShowZoom.
 */
#include "editor/frame/StatusBar.h"

#include "common/Labels.h"
#include "common/NumEdit.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProductList.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

QLabel *addLabel(QStatusBar &bar, const QString &widest, Qt::Alignment alignment)
{
    auto *label = new QLabel;
    // Room for the widest usual text, so that the neighbours do not shift while the numbers
    // change.
    label->setMinimumWidth(label->fontMetrics().horizontalAdvance(widest) + 2 * Space::rows);
    label->setAlignment(alignment | Qt::AlignVCenter);
    bar.addPermanentWidget(label);
    return label;
}

} // namespace

CStatusBarEx::CStatusBarEx(QWidget *parent) : QStatusBar(parent)
{
    m_text = new CutLabel;
    // Ignored lets the label be narrower than its text asks, so a long prompt cannot widen the
    // window.
    m_text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    m_text->setContentsMargins(Space::inside, 0, 0, 0);
    addWidget(m_text, 1);
    m_pointer = addLabel(*this, u"X: 1000.0  Y: 1000.0"_s, Qt::AlignLeft);
    m_zoom = new CNumEdit(
        {.minimum = CDrawView::minZoom, .maximum = CDrawView::maxZoom, .decimals = 2, .trimZeros = true}, u"%"_s);
    m_zoom->SetButtons(false);
    m_zoom->setFixedSize(64, 22);
    m_zoom->setToolTip(u"表示倍率"_s);
    addPermanentWidget(m_zoom);
    m_price = addLabel(*this, {}, Qt::AlignRight);
    m_page = addLabel(*this, u"100/100"_s, Qt::AlignRight);
    m_page->setContentsMargins(0, 0, Space::rows, 0);
    const auto apply = [this](double percent) {
        if (!m_view)
            return;
        m_view->SetZoom(percent);
        m_view->setFocus();
    };
    connect(m_zoom, &CNumEdit::valueCommitted, this, apply, Qt::QueuedConnection); // the box is done with the key first
    // Has to come last, as it clears and disables the fields made above.
    SetView(nullptr);
}

void CStatusBarEx::SetView(CDrawView *view)
{
    // Without this a view left behind would go on writing into the bar. The pointer turns null by
    // itself when its view is destroyed.
    if (m_view) {
        m_view->disconnect(this);
        m_view->GetBoard().disconnect(this);
    }
    m_view = view;
    m_pointer->clear();
    m_zoom->setEnabled(view);
    if (view) {
        connect(view, &CDrawView::statusText, this, &CStatusBarEx::ShowText);
        connect(view, &CDrawView::pointerMoved, this, &CStatusBarEx::ShowPointer);
        connect(view, &CDrawView::zoomChanged, this, &CStatusBarEx::ShowZoom);
        connect(view, &CDrawView::pageChanged, this, &CStatusBarEx::ShowPage);
        connect(&view->GetBoard(), &CMultiDoc::pagesChanged, this, &CStatusBarEx::ShowPage);
        connect(&view->GetBoard(), &CMultiDoc::undoChanged, this, &CStatusBarEx::ShowPage, Qt::QueuedConnection);
        ShowZoom(view->GetZoom());
    } else {
        m_zoom->Clear();
    }
    ShowText(view ? view->Tools().Current().GetPrompt() : QString());
    ShowPage();
}

void CStatusBarEx::ShowText(const QString &text)
{
    static const QRegularExpression breaks(u"\\s*[\\n\\r\\x{2028}\\x{2029}]\\s*"_s);
    constexpr int longest = 300; // more than any window shows
    // Cut first, so that the search runs over 300 characters at most.
    m_text->setText(text.left(longest).trimmed().replace(breaks, u" "_s));
}

void CStatusBarEx::ShowPointer(QPointF doc)
{
    m_pointer->setText(u"X: %1  Y: %2"_s.arg(doc.x() / 10, 0, 'f', 1).arg(doc.y() / 10, 0, 'f', 1));
}

void CStatusBarEx::ShowZoom(double percent)
{
    m_zoom->SetValueClamped(qRound(percent));
}

void CStatusBarEx::ShowPage()
{
    const CDrawDoc *page = m_view ? m_view->GetDocument() : nullptr;
    // Without a page the sum is 0, and a sum of 0 hides the label.
    const qint64 price = page ? AddUp(ListProducts(m_view->GetBoard(), page)).withTax : 0;
    m_price->setVisible(price > 0);
    m_price->setText(QLocale(QLocale::Japanese).toString(price) + u"円"_s);
    const CMultiDoc *board = page ? page->GetBoard() : nullptr;
    const int index = board ? board->GetPageIndex(page) : 0;
    // Masters are counted apart: with six pages, two of them masters, the total behind the slash
    // is 4.
    m_page->setText(
        !board ? QString()
        : page->IsMasterPage()
            ? u"マスター%1"_s.arg(index + 1)
            : u"%1/%2"_s.arg(board->GetPageNumber(index)).arg(board->GetPageCount() - board->GetMasterPageCount()));
}
