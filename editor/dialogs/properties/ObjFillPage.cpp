/*
 * Edits how an object is filled: a choice of kinds, each with a sample picture, and below it the
 * options of the chosen kind. LoadProperties spreads the values over the controls, which hold the
 * state from then on, apart from m_color; StoreProperties writes back only what belongs to the
 * selected kind. A choice runs through OnSelectKind and ShowKind, while edits of colours,
 * gradation, pattern or texture end in UpdateKindPictures, which redraws the samples. The pattern
 * and texture lists are refilled from their folders and find their items by file path.
 */
#include "editor/dialogs/properties/ObjFillPage.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/PictureBox.h"
#include "common/ThumbnailCtrl.h"
#include "editor/dialogs/properties/GradationDlg.h"
#include "editor/dialogs/properties/PictureChoices.h"
#include "editor/drawobj/FillImages.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QCheckBox>
#include <QDir>
#include <QGroupBox>
#include <QPushButton>
#include <QStackedLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize kindPicture(128, 88); // twice its size on the screen
constexpr QSize listPicture(72, 72);

// The order counts: ShowKind derives the panel from the position here, so gradation, pattern and
// texture must stay third to fifth, in the order in which the constructor adds their panels.
constexpr struct
{
    FillKind kind;
    const char16_t *caption;
    const char16_t *options; // title of its options
} kinds[] = {{FillKind::None, u"塗りつぶしなし(&L):", u""},
             {FillKind::Solid, u"カラー(&C):", u""},
             {FillKind::Gradation, u"グラデーション(&G):", u"グラデーション"},
             {FillKind::Pattern, u"パターン(&P):", u"パターン(&N)"},
             {FillKind::Texture, u"テクスチャ(&T):", u"テクスチャ(&X)"}};

// Installed pictures go by their name, so that a board finds them on every machine; others by their path.
QString storedName(const QString &path, const QString &folder)
{
    const QFileInfo file(path);
    // Only the parent folder is compared, so a file in a subfolder of the data folder keeps its
    // path.
    return QDir(file.path()) == QDir(Folders::data(folder)) ? file.fileName() : path;
}

QVBoxLayout *makePanelLayout(QWidget *panel)
{
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    return layout;
}

CThumbnailCtrl *makeList(const QString &emptyText)
{
    auto *list = new CThumbnailCtrl;
    list->SetCellSize(listPicture);
    list->SetCaptionLines(0);
    list->SetEmptyText(emptyText);
    list->setFixedHeight(180);
    return list;
}

void select(CThumbnailCtrl *list, const QString &path)
{
    list->SelectItemByPath(path);
    // A path that the list does not hold falls back to the first item; an empty list stays without
    // a selection.
    if (list->GetSelectedIndex() < 0 && list->GetCount() > 0)
        list->SelectItem(0);
}

} // namespace

CObjFillPage::CObjFillPage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_kind(new PictureChoices),
      m_transparent(new QCheckBox(u"半透明(&K)"_s)), m_group(new QGroupBox), m_gradation(new GradationPanel)
{
    // Only the kinds on offer get a choice. For the others GetPicture gives null, which is why its
    // result is tested here and in UpdateKindPictures.
    for (const auto &kind : kinds)
        if (options.fillKinds.testFlag(kind.kind))
            m_kind->AddChoice(int(kind.kind), QString::fromUtf16(kind.caption));
    if (CBmpStatic *none = m_kind->GetPicture(int(FillKind::None)))
        none->SetBitmap(MakeNonePicture(kindPicture));
    connect(m_kind, &PictureChoices::chosen, this, &CObjFillPage::OnSelectKind);
    connect(m_gradation, &GradationPanel::changed, this, &CObjFillPage::UpdateKindPictures);

    m_panels = new QStackedLayout(m_group);
    auto *gradation = new QWidget; // keeps the panel as low as it is
    QVBoxLayout *column = makePanelLayout(gradation);
    column->addWidget(m_gradation);
    column->addStretch();
    m_panels->addWidget(gradation);
    m_panels->addWidget(MakePatternPanel());
    m_panels->addWidget(MakeTexturePanel());

    MakeColumn(this, {m_kind, m_transparent, m_group})->addStretch();
    QSizePolicy keepsItsPlace = m_group->sizePolicy();
    // If at most none and solid are on offer, no panel is ever shown and the hidden group gives up
    // its room. Otherwise it keeps the room, so that the page does not jump when the kind changes.
    keepsItsPlace.setRetainSizeWhenHidden((options.fillKinds & ~(FillKind::None | FillKind::Solid)) != FillKinds());
    m_group->setSizePolicy(keepsItsPlace);
}

QWidget *CObjFillPage::MakePatternPanel()
{
    auto *panel = new QWidget;
    QVBoxLayout *layout = makePanelLayout(panel);
    m_patterns = makeList(u"パターンの画像がありません。"_s);
    layout->addWidget(m_patterns);
    m_patternColor1 = new CColorItemButton;
    m_patternColor2 = new CColorItemButton;
    auto *colors = new QHBoxLayout;
    for (const auto &[caption, button] :
         {std::pair{u"前景色(&F):"_s, m_patternColor1}, {u"背景色(&B):"_s, m_patternColor2}}) {
        colors->addWidget(MakeLabel(caption, button));
        colors->addWidget(button);
        colors->addSpacing(Space::around);
        button->SetDocumentColors(m_options.documentColors);
        // The pictures in the list are drawn in these two colours, so a new colour means filling
        // it again. The selected path is passed along because the refill removes all items.
        connect(button, &CColorItemButton::colorChosen, this,
                [this] { FillPatternList(m_patterns->GetSelectedPath()); });
    }
    colors->addStretch();
    layout->addLayout(colors);
    connect(m_patterns, &CThumbnailCtrl::itemSelected, this, &CObjFillPage::UpdateKindPictures);
    return panel;
}

QWidget *CObjFillPage::MakeTexturePanel()
{
    auto *panel = new QWidget;
    QVBoxLayout *layout = makePanelLayout(panel);
    m_textures = makeList(u"「ファイルから」で画像を選んでください。"_s);
    layout->addWidget(m_textures);
    auto *open = new QPushButton(u"ファイルから(&F)..."_s);
    layout->addWidget(open, 0, Qt::AlignLeft);
    connect(open, &QPushButton::clicked, this, &CObjFillPage::OnTextureFromFile);
    connect(m_textures, &CThumbnailCtrl::itemSelected, this, &CObjFillPage::UpdateKindPictures);
    return panel;
}

void CObjFillPage::LoadProperties(const PROPINFO &info)
{
    m_color = info.fillColor;
    m_kind->Select(info.fillKind ? std::optional(int(*info.fillKind)) : std::nullopt);
    m_gradation->SetGradation(info.gradation.value_or(DefaultGradation()));
    // Both colours must be set before FillPatternList, which draws its pictures with them.
    m_patternColor1->SetColor(info.patternColor1.value_or(Qt::black));
    m_patternColor2->SetColor(info.patternColor2.value_or(Qt::white));
    // The list finds an item by its path, while the stored value may be a bare name; hence the
    // detour through GetPatternPath, and GetTexturePath below.
    FillPatternList(GetPatternPath(info.patternFile.value_or(QString())));
    FillTextureList(GetTexturePath(info.texture.value_or(CTextureInfo()).file));
    ShowCheck(m_transparent, info.transparency ? std::optional(*info.transparency > 0) : std::nullopt);
    m_transparent->setEnabled(info.transparencyAllowed);
    // Reads the selection made above, so it has to follow Select.
    ShowKind();
    UpdateKindPictures();
}

void CObjFillPage::StoreProperties(PROPINFO &info) const
{
    const std::optional<int> kind = m_kind->GetSelected();
    // Without a selected kind nothing is written, and info keeps all its values.
    if (!kind)
        return;
    info.fillKind = FillKind(*kind);
    switch (*info.fillKind) {
    case FillKind::None:
        break;
    case FillKind::Solid:
        if (m_color)
            info.fillColor = m_color;
        // A tick stores 50 and no tick 0; a partly checked or disabled box leaves the transparency
        // as it was.
        if (m_transparent->isEnabled() && m_transparent->checkState() != Qt::PartiallyChecked)
            info.transparency = m_transparent->isChecked() ? 50 : 0;
        break;
    case FillKind::Gradation:
        info.gradation = m_gradation->GetGradation();
        break;
    case FillKind::Pattern:
        // Without a selected pattern the file is left alone, but the colours are still written.
        if (const QString path = m_patterns->GetSelectedPath(); !path.isEmpty())
            info.patternFile = storedName(path, u"パターン"_s);
        info.patternColor1 = m_patternColor1->GetColor();
        info.patternColor2 = m_patternColor2->GetColor();
        break;
    case FillKind::Texture:
        if (const QString path = m_textures->GetSelectedPath(); !path.isEmpty())
            info.texture.emplace().file = storedName(path, u"テクスチャ"_s);
        break;
    }
}

void CObjFillPage::OnSelectKind(int kind)
{
    ShowKind();
    // The picked colour comes back through the callback. Until then m_color is unchanged; white is
    // only where the picker starts if no colour is known.
    if (FillKind(kind) == FillKind::Solid)
        PickColor(m_kind->GetPicture(kind), m_color.value_or(Qt::white), m_options.documentColors,
                  [this](const QColor &color) { OnFillColorChanged(color); });
}

void CObjFillPage::ShowKind()
{
    const std::optional<int> selected = m_kind->GetSelected();
    const auto kind = std::find_if(std::begin(kinds), std::end(kinds),
                                   [&](const auto &entry) { return selected == int(entry.kind); });
    // Gradation at position 2 gives panel 0 and texture at 4 gives panel 2, while none and solid
    // turn negative. Without a selection the search ends at 5, which gives 3, the number of
    // panels; hasPanel is then false and the end iterator is not read.
    const int panel = int(kind - std::begin(kinds)) - 2;
    const bool hasPanel = panel >= 0 && panel < m_panels->count();
    m_group->setVisible(hasPanel);
    m_transparent->setVisible(selected == int(FillKind::Solid));
    if (hasPanel) {
        m_group->setTitle(QString::fromUtf16(kind->options));
        m_panels->setCurrentIndex(panel);
    }
}

// The other kinds take the colour over, so that a change of kind keeps it.
void CObjFillPage::OnFillColorChanged(const QColor &color)
{
    m_color = color;
    // Read back from the panel, so that the style, end colour and mid-point set there survive;
    // only the start colour is replaced.
    CGradationInfo gradation = m_gradation->GetGradation();
    gradation.color1 = color;
    m_gradation->SetGradation(gradation);
    m_patternColor1->SetColor(color);
    FillPatternList(m_patterns->GetSelectedPath());
    UpdateKindPictures();
}

void CObjFillPage::OnTextureFromFile()
{
    FileDialogRequest request;
    request.title = u"テクスチャ画像の選択"_s;
    request.folder = Folders::data(u"テクスチャ"_s);
    request.filters = picture::fileFilters({PictureKind::Bmp, PictureKind::Jpeg, PictureKind::Png, PictureKind::Kvc});
    // An empty path leaves the list and its selection as they are.
    if (const QString path = PromptFileName(this, request); !path.isEmpty())
        FillTextureList(path);
}

void CObjFillPage::FillPatternList(const QString &selected)
{
    // Unblocked, a selection made during the refill would redraw the kind pictures through
    // itemSelected; the call at the end does it once, with the list complete.
    const QSignalBlocker block(m_patterns);
    m_patterns->RemoveAllItems();
    const QDir folder(Folders::data(u"パターン"_s));
    for (const QFileInfo &file : folder.entryInfoList(QDir::Files, QDir::Name)) {
        const CPatternInfo pattern{file.filePath(), toColorRef(m_patternColor1->GetColor()),
                                   toColorRef(m_patternColor2->GetColor())};
        // The picture is 144 x 144, twice the cell, and the full path is what GetSelectedPath
        // later returns.
        m_patterns->AddItem(
            {file.filePath(), file.completeBaseName(), MakeFillPicture(listPicture * 2, LoadPatternTile(pattern)), {}});
    }
    select(m_patterns, selected);
    UpdateKindPictures();
}

void CObjFillPage::FillTextureList(const QString &selected)
{
    const QSignalBlocker block(m_textures);
    m_textures->RemoveAllItems();
    const QDir folder(Folders::data(u"テクスチャ"_s));
    for (const QFileInfo &file : folder.entryInfoList(QDir::Files, QDir::Name))
        m_textures->AddItem({file.filePath(), file.completeBaseName(), {}, {}});
    // A picture from elsewhere goes to the end of the list. One from the folder is listed already,
    // and a file that does not exist is not added, so that select falls back to the first item.
    if (QFileInfo(selected).isFile() && QDir(QFileInfo(selected).path()) != folder)
        m_textures->AddItem({selected, QFileInfo(selected).completeBaseName(), {}, {}});
    select(m_textures, selected);
    UpdateKindPictures();
}

// Redraws the picture of each of the four kinds, whichever control has changed. Kinds that are not
// on offer have no picture and are skipped; an unknown solid colour is shown as transparent.
void CObjFillPage::UpdateKindPictures()
{
    const auto set = [this](FillKind kind, const auto &make) {
        if (CBmpStatic *picture = m_kind->GetPicture(int(kind)))
            make(picture);
    };
    set(FillKind::Solid, [this](CBmpStatic *p) { p->SetColor(m_color.value_or(Qt::transparent)); });
    set(FillKind::Gradation,
        [this](CBmpStatic *p) { p->SetBitmap(CGradation::MakePicture(kindPicture, m_gradation->GetGradation())); });
    set(FillKind::Pattern, [this](CBmpStatic *p) {
        const CPatternInfo pattern{m_patterns->GetSelectedPath(), toColorRef(m_patternColor1->GetColor()),
                                   toColorRef(m_patternColor2->GetColor())};
        p->SetBitmap(MakeFillPicture(kindPicture, LoadPatternTile(pattern)));
    });
    set(FillKind::Texture, [this](CBmpStatic *p) {
        // The file is the one selected in the list, so a refill has to select its item before it
        // calls this method.
        p->SetBitmap(MakeFillPicture(kindPicture, LoadTextureTile({m_textures->GetSelectedPath(), 0, {}})));
    });
}
