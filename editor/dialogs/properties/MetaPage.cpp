/*
 * Lists the colours used by a vector drawing beside a preview and lets each be replaced. m_used
 * holds the drawing's colours in row order, and m_replaced maps changed ones to their new colour.
 * A click goes through OnRowClicked to SetReplacement, which updates the map and calls FillList;
 * that rebuilds the rows and hands the map to the preview. Both members keep the drawing's integer
 * colours, which become QColor only for display and picking.
 */
#include "editor/dialogs/properties/MetaPage.h"

#include "common/ColorButton.h"
#include "common/Look.h"
#include "editor/dialogs/properties/PictureChoices.h"
#include "platform/ColorRef.h"

#include <QHeaderView>
#include <QLabel>
#include <QPainter>
#include <QStyledItemDelegate>
#include <QTableWidget>

using namespace Qt::StringLiterals;

namespace {

enum Column { Original, Changed };

// The cells carry no text, only a QColor under Qt::UserRole, which is painted here as a swatch. As
// selection is off, the focus alone marks the current cell.
class SwatchDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;
    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const bool current = option.state & QStyle::State_HasFocus;
        PaintColorSwatch(painter, option.rect.adjusted(8, 5, -8, -5), index.data(Qt::UserRole).value<QColor>(),
                         current ? lookColours().accent : lookColours().line);
    }
};

} // namespace

// The drawing, as large as it fits.
class DrawingPreview : public QWidget
{
public:
    explicit DrawingPreview(const Metafile &drawing) : m_drawing(drawing) { setMinimumSize(260, 260); }
    void SetColors(const QMap<quint32, quint32> &replaced)
    {
        // The entries are rebuilt whole, so a replacement that was taken back leaves none behind.
        m_colors.entries.clear();
        for (const auto &[source, replacement] : replaced.asKeyValueRange())
            m_colors.entries.append({source, replacement, -1});
        update();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(lookColours().line);
        painter.setBrush(Qt::white);
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        const QRectF room = QRectF(rect()).adjusted(8, 8, -8, -8);
        // The drawing keeps its proportions: in a room of 244 x 244, one of 100 x 50 mm gets 244 x
        // 122, centred.
        QRectF place({}, m_drawing.sizeMm().scaled(room.size(), Qt::KeepAspectRatio));
        place.moveCenter(room.center());
        m_drawing.paint(painter, place, &m_colors);
    }

private:
    Metafile m_drawing;
    ColorMap m_colors;
};

CMetaPage::CMetaPage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_preview(new DrawingPreview(options.drawing)), m_list(new QTableWidget(0, 2))
{
    // A colour that turns up again gets no second row, since m_replaced is keyed by colour alone.
    for (const MetaColor &color : options.drawing.usedColors())
        if (!m_used.contains(color.color))
            m_used += color.color;
    m_list->setHorizontalHeaderLabels({u"オリジナル"_s, u"変更色"_s});
    m_list->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    m_list->horizontalHeader()->setHighlightSections(false);
    m_list->verticalHeader()->hide();
    m_list->setShowGrid(false);
    m_list->setSelectionMode(QAbstractItemView::NoSelection);
    m_list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_list->setItemDelegate(new SwatchDelegate(m_list));
    m_list->setFixedWidth(200);
    connect(m_list, &QTableWidget::cellClicked, this, &CMetaPage::OnRowClicked);

    auto *hint = new QLabel(u"変更色をクリックすると色を選べます。オリジナルをクリックすると元の色に戻ります。"_s);
    hint->setWordWrap(true);
    auto *layout = new QGridLayout(this);
    layout->setSpacing(Space::around);
    layout->addWidget(m_preview, 0, 0);
    layout->addWidget(m_list, 0, 1);
    layout->addWidget(hint, 1, 0, 1, 2);
    layout->setColumnStretch(0, 1);
}

void CMetaPage::LoadProperties(const PROPINFO &info)
{
    m_replaced = info.drawingColors.value_or(QMap<quint32, quint32>());
    FillList();
}

void CMetaPage::FillList()
{
    m_list->setRowCount(int(m_used.size()));
    for (int row = 0; row < m_used.size(); ++row) {
        const quint32 color = m_used[row];
        for (const auto &[column, shown] : {std::pair{Original, color}, {Changed, m_replaced.value(color, color)}}) {
            // The table owns the item after setItem and deletes the one it replaces, so refilling
            // leaks nothing.
            auto *item = new QTableWidgetItem;
            item->setData(Qt::UserRole, fromColorRef(shown));
            item->setToolTip(fromColorRef(shown).name());
            m_list->setItem(row, column, item);
        }
    }
    m_preview->SetColors(m_replaced);
}

void CMetaPage::OnRowClicked(int row, int column)
{
    const quint32 color = m_used[row];
    if (column == Original) {
        SetReplacement(color, color);
        return;
    }
    // The callback holds the original colour rather than the row, so it does not depend on the
    // items, which FillList replaces.
    PickColor(
        m_list->viewport(), fromColorRef(m_replaced.value(color, color)), {},
        [this, color](const QColor &picked) { SetReplacement(color, toColorRef(picked)); },
        m_list->visualItemRect(m_list->item(row, Changed)).bottomLeft());
}

void CMetaPage::SetReplacement(quint32 color, quint32 replacement)
{
    // Replacing a colour by itself removes its entry; this is how a click in the first column
    // undoes a change.
    if (replacement == color)
        m_replaced.remove(color);
    else
        m_replaced.insert(color, replacement);
    FillList();
}
