/*
 * Lets the user choose what a brush paints with: a tile from a fixed set of small images, or a
 * picture from a category of files. The first widget scans its folder once, in its constructor,
 * and then reports clicks by file name and size. The second refills its thumbnails whenever the
 * category changes and reports full paths. Both rebuild the earlier choice from the string given
 * to their constructor. The user's own pictures sit in one folder, whose path doubles as the key
 * of the last category, so adding pictures ends by switching to that entry.
 */
#include "retouch/panels/BrushPickers.h"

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

#include <QButtonGroup>
#include <QComboBox>
#include <QDir>
#include <QGridLayout>
#include <QPainter>
#include <QStandardPaths>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

constexpr int across = 4;
constexpr QSize tile(52, 40);

// White in the file is where the brush paints.
QImage pictureOf(const QString &path, int size)
{
    // The side grows with the brush but stays between 4 and 32 pixels: size 20 gives 20 * 3 / 8 +
    // 3 = 10, size 1 gives 3 and is raised to 4, size 100 gives 40 and is cut to 32. Size 0 has no
    // scale of its own and gets 30.
    QImage brush(path);
    const int side = size ? std::clamp(size * 3 / 8 + 3, 4, 32) : 30;
    brush = brush.convertToFormat(QImage::Format_Grayscale8)
                .scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    // Both formats hold one byte per pixel, so the grey values become opacity without being
    // touched: white turns opaque and black transparent. The conversion to greyscale above has to
    // come first for this to work.
    brush.reinterpretAsFormat(QImage::Format_Alpha8);
    return brush;
}

QImage inked(const QImage &brush, const QColor &colour)
{
    // The sheet starts as solid colour, and DestinationIn then keeps of it only as much as the
    // brush is opaque. The brush gives the shape and none of its own colour.
    QImage ink(brush.size(), QImage::Format_ARGB32_Premultiplied);
    ink.fill(colour);
    QPainter painter(&ink);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, brush);
    return ink;
}

// Keeps the brush as a bare opacity mask and colours it at each painting, so that no coloured copy
// can go stale.
class Tile : public QToolButton
{
public:
    explicit Tile(QImage brush) : m_brush(std::move(brush))
    {
        // Without this the setChecked call in the picker would have no effect, and the group could
        // not mark one tile as chosen.
        setCheckable(true);
        setMinimumSize(tile);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        const LookColours &colours = lookColours();
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(isChecked() || hasFocus() ? colours.accent : colours.line);
        painter.setBrush(isChecked() || underMouse() ? colours.softAccent : colours.panel);
        // Moved in by half a pixel, the one pixel wide outline falls on whole pixels and is not
        // smeared over two by antialiasing.
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
        painter.drawImage((width() - m_brush.width()) / 2, (height() - m_brush.height()) / 2,
                          inked(m_brush, colours.iconLine)); // another look has another one
    }

private:
    QImage m_brush;
};

} // namespace

BrushPicker::BrushPicker(Kind kind, const QString &chosenFile) : m_buttons(new QButtonGroup(this))
{
    // Indexed by Kind, so the order here has to follow that of the enum. Patterns are listed one
    // after the other: the soft brushes come before the hard ones, each group sorted by name.
    const QStringList patterns[] = {
        {u"soft-*.png"_s, u"hard-*.png"_s}, {u"pen-*.png"_s}, {u"leaf-*.png"_s}, {u"chalk-*.png"_s}};
    const bool sized = kind == Kind::Brush || kind == Kind::Pen;
    const QDir folder(Folders::data(u"brushes"_s));
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(6);
    for (const QString &pattern : patterns[int(kind)])
        for (const QString &file : folder.entryList({pattern}, QDir::Files, QDir::Name)) {
            // The size is read from the file name: "soft-20.png" gives "20.png" after the hyphen,
            // then "20" before the dot. Stamps and textures report 0.
            const int size = sized ? file.section(u'-', 1).section(u'.', 0, 0).toInt() : 0;
            auto *button = new Tile(pictureOf(folder.filePath(file), size));
            button->setToolTip(sized ? u"%1 px"_s.arg(size) : QString());
            button->setChecked(file == chosenFile);
            // The count before this button joins the group is its place: with five there already,
            // the sixth goes to row 1, column 1. Adding it to the group earlier would shift the
            // tiles by one.
            const int place = int(m_buttons->buttons().size());
            grid->addWidget(button, place / across, place % across);
            m_buttons->addButton(button);
            // The signal clicked comes from the user and not from setChecked, so marking the
            // earlier choice reports nothing. File and size are copied into the lambda, as the
            // loop variables are gone by then.
            connect(button, &QToolButton::clicked, this, [this, file, size] { emit chosen(file, size); });
        }
}

namespace {

constexpr QSize cell(40, 40);
constexpr int gridHeight = 116;

QString ownFolder()
{
    return Folders::user(u"retouch-pictures"_s);
}

// A category is a library, or the folder of what the user has added.
QStringList picturesOf(const QString &category)
{
    // The own folder is read from disk at each call, so files just copied there are found. Any
    // other category is taken as a library.
    QStringList paths;
    if (category == ownFolder()) {
        const QDir folder(category);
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
    // This entry has to stay the last one: AddPictures finds it by count() - 1.
    m_categories->addItem(InLanguage(u"追加した画像", u"My pictures"), ownFolder());
    // Runs backwards without stopping, so if several categories hold the picture the first of them
    // wins. If none does, or no path was given, the box stays on its first entry.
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
    // The signal activated follows the user's choice only. Code that sets the index, as
    // AddPictures does, has to call ShowCategory itself.
    connect(m_categories, &QComboBox::activated, this, [this] { ShowCategory(); });
    connect(m_pictures, &CThumbnailCtrl::itemSelected, this, [this](int item) {
        // A negative item means that nothing is selected, and that is not passed on as a choice.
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
    // Without a wanted path, as after a change of category, the first picture is selected.
    if (selected.isEmpty())
        m_pictures->SelectItem(0);
    else
        m_pictures->SelectItemByPath(selected);
}

// They are copied: the brush goes on working when the user tidies up.
void PicturePicker::AddPictures()
{
    CFileDlg dialog(window(), {.several = true,
                               .title = InLanguage(u"画像を追加", u"Add Pictures"),
                               .folder = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation),
                               .filters = InLanguage(u"画像", u"Pictures") + u'|' +
                                          picture::patterns(picture::photographs) + u"||"_s});
    if (dialog.exec() != QDialog::Accepted)
        return;
    const QDir folder(ownFolder());
    QString last;
    for (const QString &path : dialog.GetPathNames()) {
        // QFile::copy does not overwrite an existing file, so a name that is already taken in the
        // folder would make the copy fail.
        const QString own = FreePath(folder.filePath(QFileInfo(path).fileName()));
        if (!QDir().mkpath(folder.path()) || !QFile::copy(path, own)) {
            ShowError(window(), ErrorCode::CannotWrite, own);
            // The first failure ends the loop. Pictures copied before it stay, and the last of
            // them is selected below; if there was none, the empty path selects the first picture
            // of the folder.
            break;
        }
        last = own;
    }
    m_categories->setCurrentIndex(m_categories->count() - 1);
    ShowCategory(last);
}

} // namespace retouch
