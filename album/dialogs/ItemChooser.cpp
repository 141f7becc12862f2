/*
 * Moves pattern items between a chosen and an available list by button, double click or drag. A
 * row carries its attribute and fixed mark as item data, so it can change lists without any table
 * beside it, and GetChosen rebuilds the items from the rows alone. Inserted, removed or moved rows
 * in either list raise changed, which also refreshes the buttons. SetItems fills both lists
 * without raising it.
 */
#include "album/dialogs/ItemChooser.h"

#include "album/cabinet/InfoKinds.h"
#include "common/DialogParts.h"
#include "common/Labels.h"

#include <QListWidget>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

enum Role { Attribute = Qt::UserRole, Fixed };

// Says what to do when it is empty.
class ItemList : public QListWidget
{
public:
    using QListWidget::QListWidget;
    QString emptyText;

protected:
    // The base class paints first, so the hint lies over the finished empty view.
    void paintEvent(QPaintEvent *event) override
    {
        QListWidget::paintEvent(event);
        if (count() == 0)
            PaintEmptyText(*this, emptyText);
    }
};

void fill(QListWidget &list, const std::vector<PatternItem> &items)
{
    list.clear();
    for (const PatternItem &item : items) {
        auto *row = new QListWidgetItem(Icon(InfoKindOf(item.attribute).icon), item.name, &list);
        row->setData(Attribute, item.attribute);
        row->setData(Fixed, item.fix);
        if (item.fix) {
            // Stops the mouse from taking the row away; Move and ShowButtons test the mark for the
            // other ways.
            row->setFlags(row->flags() & ~Qt::ItemIsDragEnabled);
            row->setForeground(lookColours().softText);
            row->setToolTip(u"この項目は外せません。"_s);
        }
    }
    list.setCurrentRow(0);
}

} // namespace

ItemChooser::ItemChooser(const QString &chosenTitle, bool chosenFirst, const QString &emptyText, QWidget *parent)
    : QWidget(parent), m_chosen(new QListWidget), m_available(new ItemList), m_add(new QToolButton),
      m_remove(new QToolButton)
{
    for (QListWidget *list : {m_chosen, m_available}) {
        list->setMinimumSize(200, 240);
        list->setDragDropMode(QAbstractItemView::DragDrop);
        list->setDefaultDropAction(Qt::MoveAction);
        connect(list, &QListWidget::currentRowChanged, this, &ItemChooser::ShowButtons);
        // A move between the lists touches two models, so changed comes twice. After the first the
        // item is in both lists (drag) or in neither (Move); listeners should go by the last
        // state.
        connect(list->model(), &QAbstractItemModel::rowsInserted, this, &ItemChooser::changed);
        connect(list->model(), &QAbstractItemModel::rowsRemoved, this, &ItemChooser::changed);
        connect(list->model(), &QAbstractItemModel::rowsMoved, this, &ItemChooser::changed);
    }
    static_cast<ItemList *>(m_available)->emptyText = emptyText;
    connect(this, &ItemChooser::changed, this, &ItemChooser::ShowButtons);
    connect(m_available, &QListWidget::itemDoubleClicked, this, [this] { Move(*m_available, *m_chosen); });
    connect(m_chosen, &QListWidget::itemDoubleClicked, this, [this] { Move(*m_chosen, *m_available); });
    connect(m_add, &QToolButton::clicked, this, [this] { Move(*m_available, *m_chosen); });
    connect(m_remove, &QToolButton::clicked, this, [this] { Move(*m_chosen, *m_available); });
    m_add->setIcon(Icon(chosenFirst ? u"arrow-left"_s : u"arrow-right"_s));
    m_remove->setIcon(Icon(chosenFirst ? u"arrow-right"_s : u"arrow-left"_s));
    m_add->setToolTip(u"追加"_s);
    m_remove->setToolTip(u"外す"_s);

    const auto column = [](const QString &title, QListWidget *list) {
        auto *label = MakeLabel(title, list);
        return InColumn({label, {list, 1}}, Space::inside);
    };
    QLayout *chosen = column(chosenTitle, m_chosen), *available = column(u"追加可能な項目(&A):"_s, m_available);
    InRow(this,
          {chosenFirst ? chosen : available, InColumn({{}, m_add, m_remove, {}}), chosenFirst ? available : chosen});
    ShowButtons();
}

void ItemChooser::SetItems(const std::vector<PatternItem> &chosen, const std::vector<PatternItem> &available)
{
    // Holds back changed and with it the ShowButtons hung on it, hence the direct call at the end.
    const QSignalBlocker quiet(this);
    fill(*m_chosen, chosen);
    fill(*m_available, available);
    ShowButtons();
}

std::vector<PatternItem> ItemChooser::GetChosen() const
{
    std::vector<PatternItem> items;
    for (int row = 0; row < m_chosen->count(); ++row) {
        const QListWidgetItem &item = *m_chosen->item(row);
        items.push_back({item.text(), item.data(Attribute).toInt(), item.data(Fixed).toBool()});
    }
    return items;
}

void ItemChooser::Move(QListWidget &from, QListWidget &to)
{
    const int row = from.currentRow();
    if (row < 0 || from.item(row)->data(Fixed).toBool())
        return;
    // takeItem gives up ownership and addItem takes it over, so the same row object moves with its
    // data.
    to.addItem(from.takeItem(row));
    // The moved row becomes current, so the opposite button would bring it straight back.
    to.setCurrentRow(to.count() - 1);
}

void ItemChooser::ShowButtons()
{
    for (QListWidget *list : {m_chosen, m_available}) { // dragging leaves the icons behind
        for (int row = 0; row < list->count(); ++row) {
            // The attribute survives the drop, so the icon can be looked up again. Setting it
            // changes data, not rows, so this does not raise changed once more.
            if (QListWidgetItem &item = *list->item(row); item.icon().isNull() && item.data(Attribute).isValid())
                item.setIcon(Icon(InfoKindOf(item.data(Attribute).toInt()).icon));
        }
    }
    const QListWidgetItem *chosen = m_chosen->currentItem();
    m_add->setEnabled(m_available->currentItem());
    m_remove->setEnabled(chosen && !chosen->data(Fixed).toBool());
}

} // namespace album
