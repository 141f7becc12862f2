/*
 * Searches an album and those below it by several conditions and shows the hits as pictures in the
 * same window. The constructor loads the searchable fields and builds the condition rows; Switch
 * and ChooseField watch over which rows are in use and which field each has. Find turns the rows
 * into conditions and stores the hits in m_found, and ShowFound reads their records and fills the
 * view. StepThrough opens another dialog on the hits and then calls ShowFound again. m_found is
 * shared by all of these and is what GetFound hands out.
 */
#include "album/dialogs/FindDlg.h"

#include "album/browse/ItemsModel.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/dialogs/ConditionRow.h"
#include "album/dialogs/InfoInputDlg.h"
#include "album/view/ViewDialogs.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/LongWork.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"

#include <QLabel>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int rowCount = 5, pictureSide = 108;

} // namespace

CFindDlg::CFindDlg(CKORDIADoc &cabinet, FolderId album, const AlbumOptions &options, QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_options(options), m_chosen(rowCount, -1), m_result(new QWidget),
      m_count(new QLabel), m_pictures(new CThumbnailCtrl), m_items(new ItemsModel(this))
{
    setWindowTitle(u"検索"_s);
    const QString name = LastAlbumName(DB2_GetFNameFromvFolderID(cabinet.Db(), album).value_or({}));
    auto *head = new QLabel(u"<span style='color:%1'>探すアルバム</span>&nbsp;&nbsp;&nbsp;<b>%2</b>&nbsp;&nbsp;&nbsp;"
                            u"<span style='color:%1'>と、その下のアルバム</span>"_s.arg(lookColours().softText.name(),
                                                                                        name.toHtmlEscaped()));
    head->setTextFormat(Qt::RichText);
    auto *rows = InColumn(this, {head});
    // If loading fails, m_fields stays empty and the rows have no fields to offer. The message
    // belongs to the parent, as this dialog is not on the screen yet.
    if (const Result<SearchFields> fields = LoadSearchFields(cabinet.Db(), album); !ShowFailure(parent, fields))
        m_fields = *fields;
    for (int i = 0; i < rowCount; ++i) {
        auto *row = new ConditionRow(i + 1, m_fields.fields);
        m_rows.push_back(row);
        rows->addWidget(row);
        connect(row, &ConditionRow::switched, this, [this, i](bool on) { Switch(i, on); });
        connect(row, &ConditionRow::fieldChosen, this, [this, i](bool fromList) {
            ChooseField(i);
            if (fromList)
                m_rows[size_t(i)]->EnterValue();
        });
    }

    cabinet.Work().ServePictures(m_loader);
    m_items->SetNumbered(false);
    m_pictures->setModel(m_items);
    m_pictures->SetLoader(&m_loader);
    m_pictures->SetCellSize({pictureSide, pictureSide});
    m_pictures->SetSpread(true);
    m_pictures->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_pictures->setFrameShape(QFrame::NoFrame);
    m_pictures->SetEmptyText(u"該当する項目は、ありませんでした。"_s);
    m_pictures->setMinimumHeight(300);
    m_result->setAutoFillBackground(true);
    m_result->setBackgroundRole(QPalette::Base);
    m_count->setTextFormat(Qt::RichText);
    InColumn(m_result, {m_count, {m_pictures, 1}}, Space::rows, QMargins(Space::around, Space::rows, 0, 0));
    m_result->hide();
    rows->addWidget(m_result, 1);

    auto *buttons = new QDialogButtonBox;
    m_create = buttons->addButton(u"キャビネットを作成(&R)"_s, QDialogButtonBox::AcceptRole);
    m_edit = buttons->addButton(u"情報入力(&I)..."_s, QDialogButtonBox::ActionRole);
    m_find = buttons->addButton(u"検索(&F)"_s, QDialogButtonBox::ActionRole);
    buttons->addButton(u"閉じる"_s, QDialogButtonBox::RejectRole);
    m_create->hide();
    m_edit->hide();
    m_edit->setAutoDefault(false);
    m_find->setDefault(true);
    rows->addWidget(buttons);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_find, &QPushButton::clicked, this, &CFindDlg::Find);
    connect(m_edit, &QPushButton::clicked, this, &CFindDlg::StepThrough<CInfoInputDlg>);
    connect(m_pictures, &QListView::doubleClicked, this, &CFindDlg::StepThrough<CPlayFileDlg>);
    // Enter finds as long as a condition was changed since the last search.
    for (const QComboBox *list : findChildren<QComboBox *>())
        connect(list, &QComboBox::currentTextChanged, this, [this] { m_find->setDefault(true); });
    // findChildren sees only what exists already, so this has to come after the rows are built.
    for (const QLineEdit *text : findChildren<QLineEdit *>()) {
        connect(text, &QLineEdit::textEdited, this, [this] { m_find->setDefault(true); });
        // After a search with hits m_create is the default, so Enter makes the cabinet; an edit
        // hands Enter back to m_find. Queued, so that the click comes after the field has dealt
        // with the key.
        connect(
            text, &QLineEdit::returnPressed, this, // lists keep Enter
            [this] { (m_create->isDefault() ? m_create : m_find)->click(); }, Qt::QueuedConnection);
    }
    // Leaves the first condition on and switches off the other four.
    Switch(1, false);
    setMinimumWidth(760);
}

// The conditions in use are always the first ones.
void CFindDlg::Switch(int row, bool on)
{
    // Row 0 is never switched. Switching on row 3 also switches on 1 and 2; switching off row 2
    // also switches off 3 and 4. So no gap arises.
    for (int i = 1; i < rowCount; ++i) {
        if (on ? i <= row : i >= row)
            m_rows[size_t(i)]->SetOn(on);
    }
    // A row becomes available once the one before it has a field; -1 stands for none.
    for (int i = 1; i < rowCount; ++i)
        m_rows[size_t(i)]->SetAvailable(m_rows[size_t(i) - 1]->GetField() >= 0);
    if (on && m_rows[size_t(row)]->GetField() >= 0) { // another one may have taken its field meanwhile
        // With the accepted field forgotten, a clash makes ChooseField fall back to none and not
        // to the very field that clashes.
        m_chosen[size_t(row)] = -1;
        ChooseField(row);
    }
}

// Names the other rows with this row's field, counted from one as the user sees them: index 0
// gives 条件1. Rows that are off do not count, so their fields are free for others.
QStringList CFindDlg::RowsWithSameField(int row) const
{
    QStringList same;
    for (int i = 0; i < rowCount; ++i) {
        if (i != row && m_rows[size_t(i)]->IsOn() && m_rows[size_t(i)]->GetField() == m_rows[size_t(row)]->GetField())
            same += u"条件%1"_s.arg(i + 1);
    }
    return same;
}

// Accepts a row's new field or puts back the last accepted one. If row 0 has field 4 and row 1
// picks 4 too, the message names 条件1 and row 1 returns to m_chosen[1], which still holds the
// earlier value because it is written after the check.
void CFindDlg::ChooseField(int row)
{
    if (const QStringList same = RowsWithSameField(row); !same.isEmpty()) {
        AppMessageBox(this,
                      u"%1 と同じ情報項目を選択しています。情報項目を変更してください。"_s.arg(same.join(u", "_s)));
        m_rows[size_t(row)]->SetField(m_chosen[size_t(row)]);
        return;
    }
    m_chosen[size_t(row)] = m_rows[size_t(row)]->GetField();
    if (row + 1 < rowCount)
        m_rows[size_t(row) + 1]->SetAvailable(true);
}

// Stopping at the first row that is off is enough, because Switch keeps the rows in use together.
// A search that fails returns before m_found is touched, so the former hits remain.
void CFindDlg::Find()
{
    std::vector<tagCONDITION> conditions;
    for (ConditionRow *row : m_rows) {
        if (!row->IsOn())
            break;
        const Result<tagCONDITION> condition = row->GetCondition();
        if (!condition) {
            AppMessageBox(this, condition.error().text, QMessageBox::Warning);
            row->EnterMissing();
            return;
        }
        conditions.push_back(*condition);
    }
    // Filled by reference from the work beside the window and read right afterwards, so this
    // relies on RunBeside returning only when the work has ended.
    Result<ItemIds> found = ItemIds();
    LongWork(false).RunBeside([&] {
        found = m_cabinet.Work().Reader()->Read(
            [&](CKdDatabase &db) { return SearchItems(db, m_fields.albums, conditions); });
    });
    if (ShowFailure(this, found))
        return;
    m_found = *found;
    // Selected positions belong to the previous hits and would point at other items in the new
    // list.
    m_pictures->clearSelection();
    ShowFound();
}

// Of ten hits, selecting 2, 5 and 7 passes those three; selecting just 5 passes all ten and starts
// at 5; with no selection it starts at 0.
template <class Dialog>
void CFindDlg::StepThrough()
{
    const QList<int> selected = m_pictures->GetSelectedIndexes();
    ItemIds items = m_found;
    if (selected.size() > 1) {
        items.clear();
        for (const int index : selected)
            items.push_back(m_found[size_t(index)]);
    }
    const int first = selected.size() == 1 ? selected.front() : 0;
    Dialog(m_cabinet, items, first, m_options, this).exec();
    ShowFound(); // names may have changed
    if (selected.size() == 1)
        m_pictures->SelectItem(first);
}

void CFindDlg::ShowFound()
{
    ItemsModel::Content content;
    const auto read = [this, &content](CKdDatabase &db) {
        return Answer([&] {
            content = {Need(DB2_SetSeekFile(db, m_found)), Need(DB2_GetInfoItemConS(db, m_found, u"品名"_s))};
        });
    };
    Result<> done;
    LongWork(false).RunBeside([&] { done = m_cabinet.Work().Reader()->Read(read); });
    ShowFailure(this, done);
    // StepThrough takes a picture's position as an index into m_found, so the records must stand
    // in the same order as the ids there.
    std::ranges::sort(content.items, {}, &ItemRecord::itemID); // as they were found
    m_items->SetContent(std::move(content));
    const QString soft = lookColours().softText.name();
    m_count->setText(u"<b>%1件が該当します。</b> <span style='color:%2'>検索結果キャビネットを作成しますか？</span>"_s
                         .arg(m_found.size())
                         .arg(soft));
    m_count->setVisible(!m_found.empty());
    m_create->setVisible(!m_found.empty());
    m_edit->setVisible(!m_found.empty() && !m_cabinet.IsReadOnly());
    (m_found.empty() ? m_find : m_create)->setDefault(true);
    // Only the first showing gets here, as nothing hides the result again. Later searches leave
    // the size and place of the window alone.
    if (m_result->isHidden()) {
        m_result->show();
        layout()->activate();
        const int frame = frameGeometry().height() - geometry().height();
        ResizeWithinScreen(*this, {width(), std::max(height(), 700)});
        // The lowest top edge at which the window and its frame still fit. With the screen's
        // bottom at 1039, a height of 700 and a frame of 31 it is 308: a window at 400 moves up to
        // 308, one at 200 stays. The upper bound is kept at 0 or more because std::clamp needs its
        // bounds in order.
        const int lowest = screen()->availableGeometry().bottom() - height() - frame;
        move(x(), std::clamp(lowest, 0, std::max(0, y())));
    }
}

} // namespace album
