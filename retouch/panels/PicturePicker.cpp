/*
 * A widget to choose a picture from the library's categories or from a folder of the user's own
 * pictures. The category box keeps a folder with each entry, and ShowCategory fills the grid from
 * the current one. A picture selected in the grid is announced through the chosen signal, and
 * GetPath reads it from there. AddPictures copies files into the user's folder and then shows that
 * category, which it expects to be the last entry.
 */
#include "retouch/panels/PicturePicker.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "platform/Folders.h"
#include "platform/Language.h"
#include "platform/Paths.h"

#include <QComboBox>
#include <QDir>
#include <QStandardPaths>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

constexpr QSize cell(40, 40);
constexpr int gridHeight = 116;

// The path also serves as the key of its category: picturesOf compares against it to tell the
// user's folder from a library.
QString ownFolder()
{
    return Folders::user(u"retouch-pictures"_s);
}

// A category is a library, or the folder of what the user has added.
QStringList picturesOf(const QString &category)
{
    QStringList paths;
    if (category == ownFolder()) {
        const QDir folder(category);
        // The patterns come as one string parted by semicolons, while entryList wants a list. A
        // folder that does not exist yet gives no entries.
        for (const QString &file : folder.entryList(picture::patterns(picture::photographs).split(u';'), QDir::Files,
                                                    QDir::Name | QDir::IgnoreCase))
            paths += folder.filePath(file);
    } else {
        for (const library::Entry &entry : library::pictures(category))
            paths += entry.path;
    }
    return paths;
}

} // namespace

PicturePicker::PicturePicker(const QString &chosenPath) : m_categories(new QComboBox), m_pictures(new CThumbnailCtrl)
{
    for (const QString &folder : library::cutOuts())
        m_categories->addItem(library::shownName(folder.section(u'/', -1)), folder);
    m_categories->addItem(InLanguage(u"追加した画像", u"My pictures"), ownFolder());
    // Runs backwards, so the first category that holds the path is set last and wins. If none
    // does, the box stays at its first entry.
    for (int i = m_categories->count() - 1; i >= 0 && !chosenPath.isEmpty(); --i)
        if (picturesOf(m_categories->itemData(i).toString()).contains(chosenPath))
            m_categories->setCurrentIndex(i);
    m_categories->setAccessibleName(InLanguage(u"分類", u"Category"));
    auto *add = new QToolButton;
    add->setIcon(Icon(u"add"_s));
    add->setAutoRaise(true);
    add->setToolTip(InLanguage(u"画像を追加", u"Add pictures"));
    m_pictures->SetCellSize(cell);
    m_pictures->SetCaptionLines(0);
    m_pictures->SetSpread(true);
    m_pictures->SetEmptyText(InLanguage(u"「＋」で画像を追加できます。", u"Add pictures with +."));
    m_pictures->setFixedHeight(gridHeight);
    InColumn(this, {InRow({{m_categories, 1}, add}), m_pictures}, Space::rows, QMargins());
    // activated comes only from the user's choice and not from setCurrentIndex, so code that
    // changes the category has to call ShowCategory itself.
    connect(m_categories, &QComboBox::activated, this, [this] { ShowCategory(); });
    connect(m_pictures, &CThumbnailCtrl::itemSelected, this, [this](int item) {
        // A negative item means that nothing is selected.
        if (item >= 0)
            emit chosen(GetPath());
    });
    connect(add, &QToolButton::clicked, this, &PicturePicker::AddPictures);
    ShowCategory(chosenPath);
}

QString PicturePicker::GetPath() const
{
    return m_pictures->GetSelectedPath();
}

void PicturePicker::ShowCategory(const QString &selected)
{
    m_pictures->RemoveAllItems();
    for (const QString &path : picturesOf(m_categories->currentData().toString()))
        m_pictures->AddItem({path, library::titleOf(path)});
    if (selected.isEmpty())
        m_pictures->SelectItem(0);
    else
        m_pictures->SelectItemByPath(selected);
}

// They are copied: the brush goes on working when the user tidies up.
void PicturePicker::AddPictures()
{
    FileDialogRequest request;
    request.several = true;
    request.title = InLanguage(u"画像を追加", u"Add Pictures");
    request.folder = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    request.filters = InLanguage(u"画像", u"Pictures") + u'|' + picture::patterns(picture::photographs) + u"||"_s;
    CFileDlg dialog(window(), request);
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QDir folder(ownFolder());
    QString last;
    for (const QString &path : dialog.GetPathNames()) {
        // QFile::copy refuses to overwrite, so a name that is already taken has to be changed
        // first.
        const QString own = FreePath(folder.filePath(QFileInfo(path).fileName()));
        // mkpath also succeeds when the folder exists. The first failure ends the loop, but files
        // copied before it stay and are shown.
        if (!QDir().mkpath(folder.path()) || !QFile::copy(path, own)) {
            ShowError(window(), ErrorCode::CannotWrite, own);
            break;
        }
        last = own;
    }
    m_categories->setCurrentIndex(m_categories->count() - 1);
    // Selects the picture copied last; if none was copied the path is empty and the first one is
    // selected.
    ShowCategory(last);
}

} // namespace retouch
