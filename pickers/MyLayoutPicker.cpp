/*
 * Lets a user gather template files in an order of their own and then name the new template. The
 * tree chooses a folder, LoadFolder lists its templates, and a drop or double click hands paths to
 * Add, which puts them into the second list. That list is itself the state: GetTemplates reads the
 * result from its rows. Adding, removing and moving rows end in Renumber, which renews the
 * captions and the OK button. The save dialog closes with OK only when the name passes its checks.
 */
#include "pickers/MyLayoutPicker.h"

#include "common/DialogParts.h"
#include "common/FolderTree.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/BoardHead.h"

#include <QDir>
#include <QDropEvent>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPushButton>
#include <QShortcut>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize pictureSize(150, 120);
constexpr int previewHeight = 230;

// Both the test during a drag and the drop itself use this, so they agree on what counts. Other
// files in the same drag are passed over, and a URL that is not local has an empty path and falls
// out.
QStringList TemplatesIn(const QMimeData &data)
{
    QStringList paths;
    for (const QUrl &url : data.urls())
        if (url.toLocalFile().endsWith(u".tmt"_s, Qt::CaseInsensitive))
            paths += url.toLocalFile();
    return paths;
}

} // namespace

CMyLayoutPicker::CMyLayoutPicker(const QString &folder, QWidget *parent)
    : QDialog(parent), m_pictures(pictureSize.width()), m_tree(new CFolderTree), m_templates(new CThumbnailCtrl),
      m_mine(new CThumbnailCtrl), m_preview(new QLabel)
{
    setWindowTitle(u"マイテンプレートの作成"_s);
    // The two lists share one loader and its pictures.
    for (CThumbnailCtrl *list : {m_templates, m_mine}) {
        list->SetCellSize(pictureSize);
        list->SetLoader(&m_pictures);
    }
    m_templates->SetEmptyText(u"このフォルダにはテンプレートがありません。"_s);
    m_mine->SetEmptyText(u"左の一覧からドラッグするか、ダブルクリックすると追加されます"_s);
    m_mine->SetRearrangeable(true);
    // The first function tells whether a drag is welcome, the second carries out the drop; before
    // is the row in front of which the files go.
    m_mine->SetDrops({[](const QDropEvent &event) {
                          return TemplatesIn(*event.mimeData()).isEmpty() ? Qt::IgnoreAction : Qt::CopyAction;
                      },
                      [this](const QDropEvent &event, int before) { Add(TemplatesIn(*event.mimeData()), before); }});
    m_mine->setContextMenuPolicy(Qt::CustomContextMenu);

    const auto column = [](const QString &title, QWidget *content) {
        return InColumn({new QLabel(title), {content, 1}});
    };
    m_preview->setFrameShape(QFrame::StyledPanel);
    m_preview->setAlignment(Qt::AlignCenter);
    m_preview->setBackgroundRole(QPalette::Base);
    m_preview->setAutoFillBackground(true);
    m_preview->setFixedHeight(previewHeight);
    // A label asks for the width of its pixmap. Ignored keeps a wide preview from pushing the
    // columns apart.
    m_preview->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    QVBoxLayout *folders = column(u"テンプレートフォルダ:"_s, m_tree);
    folders->addLayout(column(u"プレビュー:"_s, m_preview));
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    InColumn(this, {{InRow({{folders, 4},
                            {column(u"テンプレート一覧:"_s, m_templates), 5},
                            {column(u"マイテンプレート:"_s, m_mine), 5}},
                           Space::around),
                     1},
                    buttons});
    ResizeWithinScreen(*this, {1100, 640});

    connect(m_tree, &CFolderTree::folderChanged, this, &CMyLayoutPicker::LoadFolder);
    // The count as position means behind the last row.
    connect(m_templates, &QAbstractItemView::doubleClicked, this,
            [this] { Add({m_templates->GetSelectedPath()}, m_mine->GetCount()); });
    for (const auto &[list, other] : {std::pair{m_templates, m_mine}, {m_mine, m_templates}}) {
        // The pointers are copied into the lambda, because the loop's variables are gone when the
        // signal comes.
        connect(list, &CThumbnailCtrl::itemSelected, this, [this, list = list, other = other](int index) {
            // Clearing the other list's selection can make it signal in turn, with no item; that
            // must neither clear this list nor touch the preview.
            if (index < 0)
                return;
            other->clearSelection();
            ShowPreview(list->GetSelectedPath());
        });
    }
    connect(m_mine, &CThumbnailCtrl::itemsMoved, this, &CMyLayoutPicker::Renumber);
    // With WidgetShortcut the key works only while this list has the focus, so Delete elsewhere
    // removes nothing.
    connect(new QShortcut(Qt::Key_Delete, m_mine, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated, this,
            &CMyLayoutPicker::RemoveSelected);
    connect(m_mine, &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        QMenu menu;
        QAction *remove = menu.addAction(u"削除(&D)"_s, this, &CMyLayoutPicker::RemoveSelected);
        remove->setEnabled(m_mine->GetSelectedIndex() != -1);
        // Item views give the position relative to their viewport, not to the widget with its
        // frame.
        menu.exec(m_mine->viewport()->mapToGlobal(at));
    });
    m_tree->SetFolder(folder);
    // LoadFolder empties the list first, so it does no harm if setting the folder has already
    // called it. Renumber needs m_ok and turns it off, as nothing is chosen yet.
    LoadFolder();
    Renumber();
}

QString CMyLayoutPicker::GetFolder() const
{
    return m_tree->GetFolder();
}

// In the order of the rows. Add does not look for duplicates, so one path may come several times.
QStringList CMyLayoutPicker::GetTemplates() const
{
    QStringList paths;
    for (int i = 0; i < m_mine->GetCount(); ++i)
        paths += m_mine->GetItem(i)->path;
    return paths;
}

int CMyLayoutPicker::LoadFolder()
{
    m_templates->RemoveAllItems();
    m_preview->clear();
    const QDir folder(m_tree->GetFolder());
    for (const QString &name : m_tree->GetFiles({u"*.tmt"_s}))
        m_templates->AddItem({.path = folder.filePath(name), .caption = QFileInfo(name).completeBaseName()});
    return m_templates->GetCount();
}

void CMyLayoutPicker::ShowPreview(const QString &path)
{
    const double ratio = devicePixelRatioF();
    // Counted in device pixels: 300 x 228 at a ratio of 1.5 is 450 x 342. At least 1 x 1, since a
    // label without room would ask for a picture of size 0.
    const QSize room = (m_preview->contentsRect().size() * ratio).expandedTo({1, 1});
    // A template without a readable picture gives a null image, which skips the scaling and
    // empties the preview.
    QImage picture = ReadBoardPicture(path, std::max(room.width(), room.height())).value_or(QImage());
    // Pictures are only made smaller; a small one keeps its size and is centred.
    if (picture.width() > room.width() || picture.height() > room.height())
        picture = picture.scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(ratio);
    m_preview->setPixmap(QPixmap::fromImage(picture));
}

void CMyLayoutPicker::Add(const QStringList &paths, int before)
{
    for (const QString &path : paths)
        if (!path.isEmpty())
            m_mine->InsertItem(before++, {.path = path});
    Renumber();
}

void CMyLayoutPicker::RemoveSelected()
{
    QList<int> selected = m_mine->GetSelectedIndexes();
    // From the last row to the first, because a removal moves up the rows behind it. Removing 1
    // before 3 would take away what used to be row 4.
    std::ranges::sort(selected, std::greater());
    for (const int index : std::as_const(selected))
        m_mine->RemoveItem(index);
    Renumber();
}

void CMyLayoutPicker::Renumber()
{
    // The name is filled in last, so a "%1" within a file name is not mistaken for a place to
    // fill.
    for (int i = 0; i < m_mine->GetCount(); ++i)
        m_mine->SetCaption(i, u"%1  %2"_s.arg(i + 1).arg(QFileInfo(m_mine->GetItem(i)->path).completeBaseName()));
    m_ok->setEnabled(m_mine->GetCount() > 0);
}

CMyTemplateSaveDlg::CMyTemplateSaveDlg(const QString &folder, const QString &name, QWidget *parent)
    : QDialog(parent), m_folder(folder), m_name(new QLineEdit(name))
{
    setWindowTitle(u"マイテンプレートの名称"_s);
    m_name->setMinimumWidth(280);
    m_name->selectAll();
    auto *layout = new QFormLayout(this);
    layout->setVerticalSpacing(Space::around);
    layout->addRow(u"名称(&N):"_s, m_name);
    layout->addRow(MakeOkCancel(this));
}

QString CMyTemplateSaveDlg::GetPathName() const
{
    return QDir(m_folder).filePath(m_name->text().trimmed() + u".tmt"_s);
}

// The checks stop at the first that fails, so overwriting is asked about only for a usable name.
// Spaces around the name are dropped here as in GetPathName, so what is checked is what will be
// used.
void CMyTemplateSaveDlg::accept()
{
    const QString name = m_name->text().trimmed();
    if (name.isEmpty())
        AppMessageBox(this, u"ファイル名を入力してください。"_s, QMessageBox::Warning);
    else if (CheckFileNameChars(this, name) && ConfirmOverwrite(this, GetPathName()))
        return QDialog::accept();
    // Reached only after a refusal: the dialog stays open and the name can be typed anew.
    m_name->setFocus();
}
