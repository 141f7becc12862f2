/*
 * Lets the user pick a template file from a folder tree or a list of favourites, with a preview of
 * its pages. A folder change refills the template list, while a chosen favourite replaces that
 * list with its one file, so opening and adding work on the template list's selection in both
 * cases. Each change ends in UpdateButtons, which derives the buttons' state from the two
 * selections. Open stores the path and accepts the dialog, and OpenTemplateDialog then hands back
 * the path and the edited favourites.
 */
#include "pickers/TemplatePicker.h"

#include "common/DialogParts.h"
#include "common/FolderTree.h"
#include "common/Look.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/BoardHead.h"
#include "imaging/Picture.h"
#include "platform/CompareKey.h"

#include <QDialogButtonBox>
#include <QDir>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QShortcut>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// The width also goes to the thumbnail loader, so the pictures change with the cells.
constexpr QSize pictureSize(180, 150);
constexpr int pathRole = Qt::UserRole;

// Paths that differ only in case count as one file, so that a favourite is not added twice.
bool samePath(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

} // namespace

CLayoutPicker::CLayoutPicker(const QString &folder, const QStringList &favourites, QWidget *parent)
    : QDialog(parent), m_favourites(favourites), m_pictures(pictureSize.width())
{
    setWindowTitle(u"テンプレートの読込"_s);
    BuildLayout();
    FillFavourites();

    connect(m_tree, &CFolderTree::folderChanged, this, [this] {
        // A folder and a favourite are not shown as chosen together. ShowFavourite may run from
        // here, but without a selected favourite it leaves the lists alone.
        m_favouriteList->setCurrentItem(nullptr);
        FillTemplateList();
    });
    connect(m_favouriteList, &QListWidget::itemSelectionChanged, this, &CLayoutPicker::ShowFavourite);
    connect(m_favouriteList, &QListWidget::itemDoubleClicked, this,
            [this](const QListWidgetItem *item) { Open(item->data(pathRole).toString()); });
    // With WidgetShortcut the Delete key acts only while the favourites list itself has the focus.
    connect(new QShortcut(Qt::Key_Delete, m_favouriteList, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated,
            this, &CLayoutPicker::RemoveFavorite);
    connect(m_templates, &CThumbnailCtrl::itemSelected, this, [this] {
        FillPageList(m_templates->GetSelectedPath());
        UpdateButtons();
    });
    connect(m_templates, &QAbstractItemView::doubleClicked, this, [this] { Open(m_templates->GetSelectedPath()); });
    connect(m_add, &QPushButton::clicked, this, &CLayoutPicker::AddFavorite);
    connect(m_remove, &QPushButton::clicked, this, &CLayoutPicker::RemoveFavorite);
    connect(m_open, &QPushButton::clicked, this, [this] { Open(m_templates->GetSelectedPath()); });
    // Comes after the connections, so that the folder change reaches FillTemplateList and the list
    // is filled at the start.
    m_tree->SetFolder(folder);
}

void CLayoutPicker::BuildLayout()
{
    m_tree = new CFolderTree;
    m_favouriteList = new QListWidget;
    m_add = MakeButton(u"追加"_s);
    m_remove = MakeButton(u"削除"_s);

    m_templates = new CThumbnailCtrl;
    m_templates->SetEmptyText(u"このフォルダにはテンプレートがありません。"_s);
    // Only the templates need the loader; FillPageList gives the pages pictures that are already
    // decoded.
    m_templates->SetLoader(&m_pictures);
    m_pages = new CThumbnailCtrl;
    for (CThumbnailCtrl *list : {m_templates, m_pages})
        list->SetCellSize(pictureSize);
    m_pagesTitle = new QLabel(u"ページ一覧"_s);

    auto *left = InColumn({new QLabel(u"テンプレートフォルダ"_s),
                           {m_tree, 3},
                           InRow({{new QLabel(u"お気に入り"_s), 1}, m_add, m_remove}),
                           {m_favouriteList, 2}});
    const auto column = [](QWidget *title, QWidget *list) { return InColumn({title, {list, 1}}); };

    auto *buttons = new QDialogButtonBox;
    m_open = buttons->addButton(u"開く(&O)"_s, QDialogButtonBox::AcceptRole);
    m_open->setDefault(true);
    buttons->addButton(u"キャンセル"_s, QDialogButtonBox::RejectRole);
    // Only rejected is connected here. The open button goes through Open, because the path must be
    // stored before the dialog is accepted.
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto *hint = new QLabel(u"※Ver.10以降で保存した複数ページファイルは、ページ一覧にサムネイルが表示されます。"_s);
    InColumn(this, {{InRow({{left, 4},
                            {column(new QLabel(u"テンプレート一覧"_s), m_templates), 6},
                            {column(m_pagesTitle, m_pages), 3}},
                           Space::around),
                     1},
                    hint,
                    buttons});
    ResizeWithinScreen(*this, {1000, 680});
}

void CLayoutPicker::FillTemplateList()
{
    // Pictures still waiting belong to the folder that is being left.
    m_pictures.cancelWaiting();
    m_templates->RemoveAllItems();
    const QDir folder(m_tree->GetFolder());
    for (const QString &name : m_tree->GetFiles({u"*.tmt"_s}))
        m_templates->AddItem({.path = folder.filePath(name), .caption = QFileInfo(name).completeBaseName()});
    FillPageList({});
    UpdateButtons();
}

// An empty path, an unreadable preview or an empty one all lead to an empty, disabled page list.
// With three pages the preview has four pictures: 0 for the whole and 1 to 3 for the pages, so
// three items are added. With one page there are at most two pictures and the loop does not run.
void CLayoutPicker::FillPageList(const QString &path)
{
    m_pages->RemoveAllItems();
    const Result<QByteArray> preview = path.isEmpty() ? Result<QByteArray>(QByteArray()) : ReadDocumentThumbnail(path);
    const Result<picture::Info> info = preview && !preview->isEmpty() ? picture::probe(*preview) : picture::Info();
    // The first picture stands for the whole template: one page alone needs no list.
    for (int i = 1; info && info->pages.size() > 2 && i < info->pages.size(); ++i) {
        // A page whose picture cannot be decoded is left out, and the others still appear.
        if (const Result<QImage> page = picture::decode(*preview, {.page = i}))
            m_pages->AddItem({.caption = info->pages[i].name, .picture = *page});
    }
    m_pages->setEnabled(m_pages->GetCount() > 0);
    m_pagesTitle->setEnabled(m_pages->GetCount() > 0);
}

void CLayoutPicker::FillFavourites()
{
    // Clearing the list would otherwise report a lost selection and run ShowFavourite halfway
    // through. The callers therefore bring the buttons up to date themselves.
    const QSignalBlocker quiet(m_favouriteList);
    m_favouriteList->clear();
    // Only the copy is sorted: m_favourites keeps its own order, and the stable sort keeps that
    // order among equal file names.
    QStringList sorted = m_favourites;
    std::ranges::stable_sort(sorted, ComesBefore, [](const QString &path) { return QFileInfo(path).fileName(); });
    for (const QString &path : sorted) {
        auto *item = new QListWidgetItem(QFileInfo(path).fileName(), m_favouriteList);
        item->setData(pathRole, path); // two folders may hold the same name
        item->setToolTip(path);
    }
}

void CLayoutPicker::ShowFavourite()
{
    const QListWidgetItem *item = m_favouriteList->currentItem();
    // An item can be current without being selected, for instance after Ctrl+click on it. What is
    // shown then stays, and only the buttons change.
    if (item && item->isSelected()) {
        const QString path = item->data(pathRole).toString();
        m_tree->setCurrentIndex({});
        m_templates->RemoveAllItems();
        FillPageList({});
        // A favourite whose file is gone leaves the list empty. It stays selected, so it can still
        // be removed.
        if (QFileInfo::exists(path)) {
            m_templates->AddItem({.path = path, .caption = QFileInfo(path).completeBaseName()});
            m_templates->SelectItem(0);
            FillPageList(path);
        }
    }
    UpdateButtons();
}

void CLayoutPicker::AddFavorite()
{
    const QString path = m_templates->GetSelectedPath();
    const bool known = std::ranges::any_of(m_favourites, [&](const QString &other) { return samePath(other, path); });
    if (path.isEmpty() || known)
        return;
    m_favourites.append(path);
    FillFavourites();
    UpdateButtons();
}

void CLayoutPicker::RemoveFavorite()
{
    // The Delete key can arrive while no favourite is current, although the button is disabled
    // then.
    const QListWidgetItem *item = m_favouriteList->currentItem();
    if (!item)
        return;
    // Compares whole paths, so a favourite of the same name in another folder stays. The path is
    // taken before FillFavourites, which deletes the item.
    m_favourites.removeAll(item->data(pathRole).toString());
    FillFavourites();
    m_templates->RemoveAllItems();
    FillPageList({});
    UpdateButtons();
}

void CLayoutPicker::UpdateButtons()
{
    const bool chosen = !m_templates->GetSelectedPath().isEmpty();
    const bool favourite = !m_favouriteList->selectedItems().isEmpty();
    m_open->setEnabled(chosen);
    // While a favourite is selected, the template shown is that favourite, so there is nothing to
    // add.
    m_add->setEnabled(chosen && !favourite);
    m_remove->setEnabled(favourite);
}

void CLayoutPicker::Open(const QString &path)
{
    if (path.isEmpty())
        return;
    // Stored before accept, which ends exec and lets the caller ask for the template.
    m_chosen = path;
    accept();
}

QString OpenTemplateDialog(QWidget *parent, const QString &folder, QStringList &favourites, const QString &title)
{
    CLayoutPicker picker(folder, favourites, parent);
    if (!title.isEmpty())
        picker.setWindowTitle(title);
    const bool chosen = picker.exec() == QDialog::Accepted;
    favourites = picker.GetFavourites();
    return chosen ? picker.GetTemplate() : QString();
}
