/*
 * Lets a user replace the product shown in a frame by one related to it. kvChangeRel_Execute finds
 * the candidates from the record text, shows them in CMainDlg and writes the record of the chosen
 * one into its parameter. The texts of the rows are read when the dialog is built, while pictures
 * come through the loader when a row is painted, under keys such as "item:42". The rows stand in
 * the same order as the items, and GetChosenItem depends on that.
 */
#include "pickers/RelatedItemPicker.h"

#include "albumdb/CabinetReader.h"
#include "albumdb/Information.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/frames/ProductKeys.h"
#include "editor/frames/ProductText.h"
#include "platform/DropInfo.h"

#include <QPainter>
#include <QStyledItemDelegate>

using namespace Qt::StringLiterals;

namespace {

// The picture starts 12 from the left and has 13 above and below it, (176 - 150) / 2. It ends at
// 162, so 32 remain before the text.
constexpr int pictureSide = 150, rowHeight = 176, textLeft = 194;
const QString itemKind = u"item"_s;

// No price and "0" both count as an open price. Otherwise what follows the decimal point is cut
// off: "1200.50" is formatted as "1200".
QString priceText(const QString &price)
{
    return price.isEmpty() || price == "0"_L1 ? OpenPrice.toString() : FormatPrice(price.section(u'.', 0, 0));
}

// A line for each thing that the cabinet knows about it. Cabinets have different names for the same.
QString describe(const std::vector<InfoContent> &contents)
{
    struct Line
    {
        QString label;
        QStringList names;
        bool price = false;
    };
    QStringList lines;
    // The names in a line stand in order of preference: a plain 価格 is taken as the price with tax
    // only if neither of the more exact names has a value.
    for (const Line &line : {Line{u"関連形名："_s, {u"関連形名"_s}},
                             {u"形名："_s, {u"形名"_s}},
                             {u"品番："_s, {u"品番"_s}},
                             {u"品名："_s, {u"品名"_s}},
                             {u"税込価格："_s, {u"価格(税込)"_s, u"税込価格"_s, u"価格"_s}, true},
                             {u"税抜価格："_s, {u"価格(税抜)"_s, u"税抜価格"_s}, true}}) {
        for (const QString &name : line.names) {
            const auto known = std::ranges::find_if(contents, [&](const InfoContent &content) {
                return content.InfoName == name && !content.Contents.isEmpty();
            });
            if (known == contents.end())
                continue;
            // The cabinet holds a line break as the four characters \r\n spelled out, not as
            // control characters.
            const QString value = QString(known->Contents).replace(u"\\r\\n"_s, u"\n"_s);
            lines += line.label + (line.price ? priceText(value) : value);
            break;
        }
    }
    return lines.join(u'\n');
}

} // namespace

class CItemsView::Delegate : public QStyledItemDelegate
{
public:
    explicit Delegate(CItemsView *view) : QStyledItemDelegate(view), m_view(view) {}

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return {300, rowHeight}; }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const LookColours &look = lookColours();
        const bool selected = option.state & QStyle::State_Selected;
        painter->save();
        painter->fillRect(option.rect, selected ? look.softAccent : look.panel);
        painter->setPen(look.line);
        painter->drawLine(option.rect.bottomLeft(), option.rect.bottomRight());
        if (selected) {
            painter->setPen(look.accent);
            // drawRect() reaches one pixel beyond the width and height it is given, so the frame
            // is made smaller to stay within the row.
            painter->drawRect(option.rect.adjusted(0, 0, -1, -1));
        }
        const QRect box(option.rect.left() + 12, option.rect.top() + (rowHeight - pictureSide) / 2, pictureSide,
                        pictureSide);
        // The picture may be null while it is still being made. The row is then painted with its
        // text alone, and again once the loader reports ready.
        if (const QImage picture = m_view->Pictures().thumbnail(index.data(Qt::UserRole).toString());
            !picture.isNull()) {
            // Fits the longer side to the box and enlarges small pictures too: 300 x 200 becomes
            // 150 x 100, centred with 25 above and below.
            const QSize size = QSizeF(picture.size()).scaled(box.size(), Qt::KeepAspectRatio).toSize();
            const QRect place = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, box);
            painter->setRenderHint(QPainter::SmoothPixmapTransform);
            painter->drawImage(place, picture);
            painter->setPen(look.line);
            // One pixel further left and up, with the right and bottom edges falling just outside,
            // so the frame covers nothing of the picture.
            painter->drawRect(place.adjusted(-1, -1, 0, 0));
        }
        painter->setPen(look.text);
        const QRect text = option.rect.adjusted(textLeft, 4, -12, -4);
        painter->drawText(text, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWordWrap, index.data().toString());
        painter->restore();
    }

private:
    CItemsView *m_view;
};

// Twice the drawn side, 300 pixels, keeps pictures sharp on screens with a device pixel ratio of
// up to 2.
CItemsView::CItemsView(QWidget *parent) : QListWidget(parent), m_pictures(2 * pictureSide)
{
    setItemDelegate(new Delegate(this));
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // The signal redraws the whole viewport, so no row has to be found for the finished picture.
    connect(&m_pictures, &ThumbnailLoader::ready, viewport(), qOverload<>(&QWidget::update));
}

void CItemsView::AddLine(const QString &text, const QString &pictureKey)
{
    // Giving the list as parent also appends the item, so rows keep the order of the calls.
    auto *item = new QListWidgetItem(text, this);
    item->setData(Qt::UserRole, pictureKey);
}

CMainDlg::CMainDlg(const RelatedItems &items, int otherFrames, QWidget *parent)
    : QDialog(parent), m_items(items), m_cabinet(std::make_shared<CabinetReader>(items.cabinet)),
      m_view(new CItemsView),
      m_others(new QCheckBox(u"同じ商品の画像枠（あと%1）もすべて変更する(&A)"_s.arg(otherFrames)))
{
    setWindowTitle(u"商品画像変更"_s);
    m_others->setVisible(otherFrames > 0);
    MakeColumn(this, {{m_view, 1}, m_others, MakeOkCancel(this)});
    // The maker holds its own share of the reader, which therefore lives as long as the maker,
    // even past the dialog's members. The id is what follows the first colon of the key.
    m_view->Pictures().setMaker(itemKind, [cabinet = m_cabinet](const QString &key, int side) {
        return PictureOfItem(*cabinet, ItemId(key.section(u':', 1).toLongLong()), side);
    });
    FillRows();
    connect(m_view, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    ResizeWithinScreen(*this, {560, 680});
    m_view->setFocus();
}

CMainDlg::~CMainDlg()
{
    // Pictures still waiting are of no use once the dialog goes.
    m_view->Pictures().cancelWaiting();
}

void CMainDlg::FillRows()
{
    for (const ItemId item : m_items.items) {
        const auto contents = m_cabinet->Read([item](CKdDatabase &db) { return DB2_GetInfoItemConAll(db, item); });
        // An item that cannot be read still gets a row, with no text. Leaving it out would shift
        // the rows against m_items.items, and another item would be chosen than the one clicked.
        m_view->AddLine(contents ? describe(*contents) : QString(), itemKind + u':' + QString::number(qint64(item)));
        if (item == m_items.source)
            m_view->setCurrentRow(m_view->count() - 1);
    }
}

ItemId CMainDlg::GetChosenItem() const
{
    // Without a current row the answer is the present item, which the caller takes as no change.
    return m_view->currentRow() < 0 ? m_items.source : m_items.items[size_t(m_view->currentRow())];
}

bool kvChangeRel_Execute(ChangeRelParam &param)
{
    const Result<RelatedItems> related = FindRelatedItems(param.sourceItemText, param.albumFolder);
    if (!related) {
        // Cancelled comes with a sentence meant for the user, such as that nothing is related, so
        // it is shown as it is and not as a failure.
        if (related.error().is(ErrorCode::Cancelled))
            AppMessageBox(param.parentWindow, related.error().text, QMessageBox::Warning);
        else
            ShowError(param.parentWindow, related.error());
        return false;
    }
    CMainDlg dialog(*related, param.otherFrames, param.parentWindow);
    // Choosing the item that is already there counts as cancelling.
    if (dialog.exec() != QDialog::Accepted || dialog.GetChosenItem() == related->source)
        return false;
    CabinetReader cabinet(related->cabinet);
    const Result<QString> text = cabinet.Read([&](CKdDatabase &db) {
        // The new record keeps the kind of source that the old one had, favourites or album.
        const auto source = ItemSource(CDropInfo(param.sourceItemText).GetKind());
        return BuildRelatedItemText(db, related->cabinet, dialog.GetChosenItem(), source, related->folder);
    });
    if (ShowFailure(param.parentWindow, text))
        return false;
    // Written only after everything has succeeded, so a result of false means that the parameter
    // is unchanged.
    param.resultItemText = *text;
    param.changeOthers = dialog.ChangesOthers();
    return true;
}
