/*
 * Edits the background of a page: kind, colour, gradation, picture and how the picture is placed.
 * The constructor takes these from a BACKINFO and Apply writes them into one, which may be another
 * page. A change of kind or a newly opened picture goes through UpdateControls, which enables what
 * fits the kind, redraws the preview and emits changed, so that the dialog around it can ask
 * IsComplete. The picture is held decoded in m_picture for preview and scaling, while m_stored
 * keeps the page's own bytes until another file is opened.
 */
#include "editor/dialogs/page/BackgroundSettings.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "editor/dialogs/properties/GradationDlg.h"
#include "imaging/Picture.h"
#include "platform/Dib.h"
#include "platform/Folders.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {
constexpr QSize previewSize(180, 126);
}

BackgroundSettings::BackgroundSettings(const BACKINFO &page, QWidget *parent)
    : QGroupBox(u"背景"_s, parent), m_stored(page.image), m_gradation(page.back.gradation),
      m_kind(new QButtonGroup(this)), m_placement(new QButtonGroup(this)), m_color(new CColorItemButton),
      m_gradationButton(new QPushButton(u"設定(&F)..."_s)), m_open(new QPushButton(u"開く(&O)..."_s)),
      m_preview(new QLabel)
{
    // Bytes that cannot be read leave m_picture null, so IsComplete is false while the picture
    // kind is chosen.
    if (!m_stored.isEmpty())
        m_picture = fromDib(m_stored).value_or(QImage());
    auto *grid = new QGridLayout(this);
    int row = 0;
    // The order here gives the grid rows 0 to 3, and the controls placed below in rows 1 to 3
    // count on it. The button ids are the values of PageBackground, which lets GetKind cast the
    // checked id back.
    for (const auto &[caption, kind] : {std::pair{u"なし(&B)"_s, PageBackground::None},
                                        {u"カラー(&C):"_s, PageBackground::Colour},
                                        {u"グラデーション(&G):"_s, PageBackground::Gradation},
                                        {u"画像(&I):"_s, PageBackground::Image}}) {
        auto *radio = new QRadioButton(caption);
        radio->setChecked(kind == page.back.kind);
        m_kind->addButton(radio, int(kind));
        grid->addWidget(radio, row++, 0);
    }
    grid->addLayout(MakeColors(page.color), 1, 1);
    grid->addWidget(m_gradationButton, 2, 1, Qt::AlignLeft);
    grid->addWidget(m_open, 3, 1, Qt::AlignLeft);
    grid->addLayout(MakeRadioRow(m_placement,
                                 {{int(BackgroundImageMode::Tiled), u"リピート(&R)"_s},
                                  {int(BackgroundImageMode::Stretched), u"ストレッチ(&E)"_s},
                                  {int(BackgroundImageMode::Centred), u"センター(&J)"_s}},
                                 int(page.imageMode)),
                    4, 0, 1, 2);
    m_preview->setFrameShape(QFrame::StyledPanel);
    m_preview->setFixedHeight(previewSize.height() + 4);
    m_preview->setMinimumWidth(previewSize.width() + 4);
    m_preview->setAlignment(Qt::AlignCenter);
    grid->addWidget(m_preview, 5, 0, 1, 2);

    // idToggled also comes when code checks a button, as the colour swatches do. One change brings
    // it twice, for the button going off and the one going on, so listeners to changed must bear
    // repeated calls.
    connect(m_kind, &QButtonGroup::idToggled, this, &BackgroundSettings::UpdateControls);
    // idClicked comes only from the user, after the toggle has drawn the preview with the old
    // colours; hence the second drawing here.
    connect(m_kind, &QButtonGroup::idClicked, this, [this](int kind) {
        // From white to white nobody would see what was chosen.
        if (kind == int(PageBackground::Gradation) && m_gradation.color1 == m_gradation.color2) {
            m_gradation.color2 = QColor(0xC9, 0xDC, 0xE6);
            UpdatePreview();
        }
    });
    connect(m_open, &QPushButton::clicked, this, &BackgroundSettings::OnOpenBackgroundImage);
    connect(m_gradationButton, &QPushButton::clicked, this, [this] {
        CGradationDlg dialog(m_gradation, this);
        if (dialog.exec() == QDialog::Accepted)
            m_gradation = dialog.GetGradation();
        UpdatePreview();
    });
    UpdateControls();
}

// The colour, and three that are wanted often.
QLayout *BackgroundSettings::MakeColors(const QColor &color)
{
    m_color->SetColor(color);
    connect(m_color, &CColorItemButton::colorChosen, this, &BackgroundSettings::UpdatePreview);
    auto *row = InRow({m_color});
    for (const QColor &choice : {QColor(Qt::white), QColor(Qt::black), QColor(0xC0, 0xC0, 0xC0)}) {
        auto *swatch = new QPushButton;
        swatch->setFixedSize(20, 20);
        QPixmap pixmap(12, 12);
        pixmap.fill(choice);
        swatch->setIcon(pixmap);
        row->addWidget(swatch);
        // The swatches stay enabled for every kind, so a click also switches to the plain colour.
        // If that kind is checked already, nothing toggles and UpdateControls does not run, which
        // is why the preview is refreshed here.
        connect(swatch, &QAbstractButton::clicked, this, [this, choice] {
            m_color->SetColor(choice);
            m_kind->button(int(PageBackground::Colour))->setChecked(true);
            UpdatePreview();
        });
    }
    row->addStretch();
    return row;
}

// The paper size and resolution of the page must be set before this call, because FittingSize
// reads them. The placement is written before the picture for the same reason.
void BackgroundSettings::Apply(BACKINFO &page) const
{
    if (page.back.kind != GetKind()) { // some files keep the second word for themselves
        page.back.kind = GetKind();
        page.back.gradationOn = page.back.kind == PageBackground::Gradation;
    }
    page.back.gradation = m_gradation;
    page.color = m_color->GetColor();
    page.imageMode = BackgroundImageMode(m_placement->checkedId());
    // Other kinds drop the picture from the page. A picture that was not replaced goes back as the
    // very bytes it came in, without being scaled or encoded again.
    if (GetKind() != PageBackground::Image)
        page.image.clear();
    else
        page.image = m_stored.isEmpty() ? PictureOf(FittingSize(m_picture.size(), page)) : m_stored;
}

// Only a stretched picture is reduced, and each side by itself, as stretching gives up the
// proportions anyway. A4 (210 x 297 mm) at 300 dpi is reckoned with 220 and needs 1819 x 2572
// pixels, so 4000 x 3000 becomes 1819 x 2572. Smaller sides are never enlarged.
QSize BackgroundSettings::FittingSize(QSize picture, const BACKINFO &page)
{
    constexpr double finest = 220; // dots per inch
    const QSize needed = (QSizeF(page.paper) / 25.4 * std::min<double>(page.resolution, finest)).toSize();
    return page.imageMode == BackgroundImageMode::Stretched ? picture.boundedTo(needed) : picture;
}

// Patterns stay as they are. A photograph would take 30 MB as DIB, and every page keeps its own.
QByteArray BackgroundSettings::PictureOf(QSize size) const
{
    constexpr qint64 mostOfPattern = 1'000'000; // pixels
    // The last result is kept with its size, so applying to many pages of equal paper scales and
    // encodes once.
    if (m_made.first != size) {
        const QImage fitting = size == m_picture.size()
                                   ? m_picture
                                   : m_picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        // 1000 x 1000 pixels still make a DIB, one row more a JPEG. The product is taken in 64
        // bits so that large pictures cannot overflow it. A failed encoding gives empty bytes.
        m_made = {size, qint64(size.width()) * size.height() > mostOfPattern
                            ? picture::encode(fitting, PictureKind::Jpeg).value_or(QByteArray())
                            : toDib(fitting)};
    }
    return m_made.second;
}

void BackgroundSettings::OnOpenBackgroundImage()
{
    // Static, so the folder is remembered between dialogs until the program ends.
    static QString lastFolder = Folders::data(u"テクスチャ"_s);
    FileDialogRequest request;
    request.title = u"背景画像の選択"_s;
    request.folder = lastFolder;
    request.filters = picture::fileFilters({PictureKind::Bmp, PictureKind::Jpeg, PictureKind::Png, PictureKind::Kvc});
    const QString path = PromptFileName(this, request);
    if (path.isEmpty())
        return;
    lastFolder = QFileInfo(path).path();
    // Until decoding has succeeded nothing is replaced, so a file that fails leaves the former
    // picture in use.
    const Result<QImage> picture = picture::decode(path);
    if (ShowFailure(this, picture, path))
        return;
    m_picture = *picture;
    // Apply would prefer the old bytes if they stayed. The cache must go too: it is looked up by
    // size alone and would return the old picture for a new one of equal size.
    m_stored.clear();
    m_made = {};
    UpdateControls();
}

void BackgroundSettings::UpdateControls()
{
    m_color->setEnabled(GetKind() == PageBackground::Colour);
    m_gradationButton->setEnabled(GetKind() == PageBackground::Gradation);
    m_open->setEnabled(GetKind() == PageBackground::Image);
    for (QAbstractButton *button : m_placement->buttons())
        button->setEnabled(GetKind() == PageBackground::Image);
    UpdatePreview();
    emit changed();
}

// What the background will be.
void BackgroundSettings::UpdatePreview()
{
    // Pixmaps are made in device pixels and then told their ratio: at 2 they have 360 x 252
    // pixels, while painting still counts 180 x 126.
    const double ratio = devicePixelRatioF();
    QPixmap shown;
    if (GetKind() == PageBackground::Image && !m_picture.isNull()) {
        shown = QPixmap::fromImage(
            m_picture.scaled(previewSize * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation));
        shown.setDevicePixelRatio(ratio);
    } else if (GetKind() == PageBackground::Colour || GetKind() == PageBackground::Gradation) {
        shown = QPixmap(previewSize * ratio);
        shown.setDevicePixelRatio(ratio);
        shown.fill(m_color->GetColor());
        QPainter painter(&shown);
        if (GetKind() == PageBackground::Gradation)
            CGradation::Prepare(painter, QRectF(QPointF(), previewSize), m_gradation);
    }
    // With no background, or no picture yet, the pixmap is null and empties the label.
    m_preview->setPixmap(shown);
}
