#include "editor/dialogs/page/NewDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/PrinterInfo.h"
#include "editor/dialogs/properties/GradationDlg.h"
#include "imaging/Picture.h"
#include "platform/Dib.h"
#include "platform/Folders.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize previewSize(180, 126);

// A small square that gives the colour button its colour.
QAbstractButton *makeSwatch(const QColor &color, CColorItemButton *target)
{
    auto *swatch = new QPushButton;
    swatch->setFixedSize(20, 20);
    QPixmap pixmap(12, 12);
    pixmap.fill(color);
    swatch->setIcon(pixmap);
    QObject::connect(swatch, &QAbstractButton::clicked, target, [target, color] { target->SetColor(color); });
    return swatch;
}

} // namespace

CNewDlg::CNewDlg(Mode mode, const BACKINFO &back, QWidget *parent) : CDialog2(parent), m_mode(mode), m_back(back)
{
    setWindowTitle(mode == Mode::NewBoard ? u"新規作成"_s : mode == Mode::PageSetup ? u"ページ設定"_s : u"背景設定"_s);
    m_gradation = back.back.gradation;

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::around);
    auto *groups = new QHBoxLayout;
    groups->setSpacing(Space::around);
    if (mode != Mode::Background)
        groups->addWidget(MakePaperGroup());
    if (mode != Mode::PageSetup)
        groups->addWidget(MakeBackgroundGroup());
    layout->addLayout(groups);

    auto *bottom = new QHBoxLayout;
    m_applyToAll = new QCheckBox(u"すべてのページに反映(&M)"_s);
    m_applyToAll->setVisible(mode == Mode::Background);
    bottom->addWidget(m_applyToAll);
    bottom->addStretch();
    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    bottom->addWidget(buttons);
    layout->addLayout(bottom);
    layout->setSizeConstraint(QLayout::SetFixedSize);

    if (!back.image.isEmpty()) {
        if (const Result<QImage> picture = fromDib(back.image))
            SetPicture(*picture);
        m_pictureChanged = false;
    }
    UpdateControls();
}

QWidget *CNewDlg::MakePaperGroup()
{
    auto *group = new QGroupBox(u"作成サイズ"_s);
    auto *form = new QFormLayout(group);
    form->setLabelAlignment(Qt::AlignLeft);
    m_name = new QLineEdit(u"新規画像"_s);
    m_name->setMinimumWidth(220);
    if (m_mode == Mode::NewBoard)
        form->addRow(u"ファイル名(&N):"_s, m_name);

    m_printer = new QComboBox;
    QStringList printers = CPrinterInfo::EnumPrinterNames();
    if (!m_back.printerName.isEmpty() && !printers.contains(m_back.printerName))
        printers.prepend(m_back.printerName);
    m_printer->addItems(printers);
    m_printer->setCurrentText(m_back.printerName.isEmpty() ? CPrinterInfo::GetDefaultPrinterName()
                                                           : m_back.printerName);
    m_printer->setPlaceholderText(u"プリンタがありません"_s);
    m_printer->setEnabled(!printers.isEmpty());
    form->addRow(u"プリンタ名(&P):"_s, m_printer);
    m_paper = new QComboBox;
    form->addRow(u"用紙(&A):"_s, m_paper);

    auto *orientation = new QHBoxLayout;
    m_upright = new QRadioButton(u"縦(&T)"_s);
    m_landscape = new QRadioButton(u"横(&L)"_s);
    orientation->addWidget(m_upright);
    orientation->addSpacing(Space::rows);
    orientation->addWidget(m_landscape);
    orientation->addStretch();
    form->addRow(u"用紙方向:"_s, orientation);

    m_width = new CNumEdit;
    m_height = new CNumEdit;
    auto *size = new QHBoxLayout;
    for (CNumEdit *edit : {m_width, m_height}) {
        edit->SetUnit(u"mm"_s);
        edit->SetRange(1, 10000);
        size->addWidget(edit);
        if (edit == m_width)
            size->addWidget(new QLabel(u"×"_s));
    }
    form->addRow(u"幅・高さ:"_s, size);

    // The stored size tells how the paper lies, whatever the flag beside it says.
    const bool landscape = m_back.paper.width() == m_back.paper.height() ? m_back.orientation == 1
                                                                         : m_back.paper.width() > m_back.paper.height();
    (landscape ? m_landscape : m_upright)->setChecked(true);
    m_width->SetValue(m_back.paper.width());
    m_height->SetValue(m_back.paper.height());
    FillPaperList();
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_paper->currentText());
    m_width->setEnabled(own);
    m_height->setEnabled(own);

    connect(m_printer, &QComboBox::activated, this, [this] {
        FillPaperList();
        UpdatePaperSize();
    });
    connect(m_paper, &QComboBox::activated, this, &CNewDlg::UpdatePaperSize);
    connect(m_landscape, &QRadioButton::toggled, this, &CNewDlg::UpdatePaperSize);
    return group;
}

QWidget *CNewDlg::MakeBackgroundGroup()
{
    auto *group = new QGroupBox(u"背景"_s);
    auto *grid = new QGridLayout(group);
    m_kind = new QButtonGroup(this);
    const auto addKind = [&](int row, const QString &caption, PageBackground kind) {
        auto *radio = new QRadioButton(caption);
        m_kind->addButton(radio, int(kind));
        grid->addWidget(radio, row, 0);
    };
    addKind(0, u"なし(&B)"_s, PageBackground::None);
    addKind(1, u"カラー(&C):"_s, PageBackground::Colour);
    addKind(2, u"グラデーション(&G):"_s, PageBackground::Gradation);
    addKind(3, u"画像(&I):"_s, PageBackground::Image);
    m_kind->button(int(m_back.back.kind))->setChecked(true);

    m_color = new CColorItemButton;
    m_color->SetColor(m_back.color);
    auto *colors = new QHBoxLayout;
    colors->addWidget(m_color);
    for (const QColor &color : {QColor(Qt::white), QColor(Qt::black), QColor(0xC0, 0xC0, 0xC0)}) {
        QAbstractButton *swatch = makeSwatch(color, m_color);
        colors->addWidget(swatch);
        connect(swatch, &QAbstractButton::clicked, this, [this] {
            m_kind->button(int(PageBackground::Colour))->setChecked(true);
            UpdatePreview();
        });
    }
    connect(m_color, &CColorItemButton::colorChosen, this, &CNewDlg::UpdatePreview);
    colors->addStretch();
    grid->addLayout(colors, 1, 1);

    m_gradationButton = new QPushButton(u"設定(&F)..."_s);
    grid->addWidget(m_gradationButton, 2, 1, Qt::AlignLeft);
    m_open = new QPushButton(u"開く(&O)..."_s);
    grid->addWidget(m_open, 3, 1, Qt::AlignLeft);

    m_placement = new QButtonGroup(this);
    auto *placements = new QHBoxLayout;
    for (const auto &[caption, mode] : {std::pair{u"リピート(&R)"_s, BackgroundImageMode::Tiled},
                                        {u"ストレッチ(&E)"_s, BackgroundImageMode::Stretched},
                                        {u"センター(&J)"_s, BackgroundImageMode::Centred}}) {
        auto *radio = new QRadioButton(caption);
        m_placement->addButton(radio, int(mode));
        placements->addWidget(radio);
    }
    m_placement->button(int(m_back.imageMode))->setChecked(true);
    grid->addLayout(placements, 4, 0, 1, 2);
    m_preview = new QLabel;
    m_preview->setFrameShape(QFrame::StyledPanel);
    m_preview->setFixedHeight(previewSize.height() + 4);
    m_preview->setMinimumWidth(previewSize.width() + 4);
    m_preview->setAlignment(Qt::AlignCenter);
    grid->addWidget(m_preview, 5, 0, 1, 2);

    connect(m_kind, &QButtonGroup::idToggled, this, &CNewDlg::UpdateControls);
    connect(m_kind, &QButtonGroup::idClicked, this, [this](int kind) {
        // From white to white nobody would see what was chosen.
        if (kind == int(PageBackground::Gradation) && m_gradation.color1 == m_gradation.color2) {
            m_gradation.color2 = QColor(0xC9, 0xDC, 0xE6);
            UpdatePreview();
        }
    });
    connect(m_open, &QPushButton::clicked, this, &CNewDlg::OnOpenBackgroundImage);
    connect(m_gradationButton, &QPushButton::clicked, this, [this] {
        CGradationDlg dialog(m_gradation, this);
        if (dialog.exec() == Accepted)
            m_gradation = dialog.GetGradation();
        UpdatePreview();
    });
    return group;
}

void CNewDlg::FillPaperList()
{
    const QString printer = m_printer->currentText();
    m_paper->clear();
    m_paper->addItems(CPrinterInfo::GetPaperNamesOrBuiltIn(printer));
    int index = m_paper->findText(m_back.paperName);
    if (index < 0) {
        const QSize size(m_width->GetInt(), m_height->GetInt());
        index = m_paper->findText(CPrinterInfo::GetPaperName(
            printer, QSize(std::min(size.width(), size.height()), std::max(size.width(), size.height())) * 10));
    }
    m_paper->setCurrentIndex(std::max(index, 0));
}

// The size of the chosen paper, as it lies. The user's own paper keeps the size that is there.
void CNewDlg::UpdatePaperSize()
{
    const bool own = CPrinterInfo::IsUserDefinedPaper(m_paper->currentText());
    m_width->setEnabled(own);
    m_height->setEnabled(own);
    QSize size(m_width->GetInt(), m_height->GetInt());
    if (!own) {
        const QSize paper = CPrinterInfo::GetPaperSizeByName(m_printer->currentText(), m_paper->currentText()) / 10;
        if (!paper.isEmpty())
            size = paper;
    }
    if (size.width() != size.height() && (size.width() > size.height()) != m_landscape->isChecked())
        size.transpose();
    m_width->SetValue(size.width());
    m_height->SetValue(size.height());
}

void CNewDlg::UpdateControls()
{
    if (!m_kind)
        return;
    const auto kind = PageBackground(m_kind->checkedId());
    m_color->setEnabled(kind == PageBackground::Colour);
    m_gradationButton->setEnabled(kind == PageBackground::Gradation);
    m_open->setEnabled(kind == PageBackground::Image);
    for (QAbstractButton *button : m_placement->buttons())
        button->setEnabled(kind == PageBackground::Image);
    if (m_ok)
        m_ok->setEnabled(kind != PageBackground::Image || !m_picture.isNull());
    UpdatePreview();
}

void CNewDlg::OnOpenBackgroundImage()
{
    static QString lastFolder = Folders::data(u"back"_s);
    FileDialogRequest request;
    request.title = u"背景画像の選択"_s;
    request.folder = lastFolder;
    request.filters =
        u"利用可能なすべての形式(*.bmp,*.jpg,*.png,*.kvc)|*.bmp;*.jpg;*.png;*.kvc|Windows Bitmap(*.bmp)|*.bmp|"
        "JPEG(*.jpg)|*.jpg|PNG(*.png)|*.png|Orvane Compress(*.kvc)|*.kvc||"_s;
    const QString path = PromptFileName(this, request);
    if (path.isEmpty())
        return;
    lastFolder = QFileInfo(path).path();
    const Result<QImage> picture = picture::decode(path);
    if (!picture) {
        ShowError(this, picture.error());
        return;
    }
    SetPicture(*picture);
    UpdateControls();
}

void CNewDlg::SetPicture(const QImage &picture)
{
    m_picture = picture;
    m_pictureChanged = true;
    UpdatePreview();
}

// What the background will be.
void CNewDlg::UpdatePreview()
{
    if (!m_preview)
        return;
    const auto kind = PageBackground(m_kind->checkedId());
    QPixmap shown;
    if (kind == PageBackground::Image && !m_picture.isNull()) {
        shown = QPixmap::fromImage(m_picture.scaled(previewSize, Qt::KeepAspectRatio, Qt::SmoothTransformation));
    } else if (kind == PageBackground::Colour || kind == PageBackground::Gradation) {
        shown = QPixmap(previewSize);
        shown.fill(m_color->GetColor());
        QPainter painter(&shown);
        if (kind == PageBackground::Gradation)
            CGradation::Prepare(painter, QRectF(QPointF(), previewSize), m_gradation);
    }
    m_preview->setPixmap(shown);
}

void CNewDlg::SetFileName(const QString &name)
{
    m_name->setText(name);
    m_name->selectAll();
}

QString CNewDlg::GetFileName() const
{
    return m_name->text();
}

void CNewDlg::SetPageKind(PageKind kind)
{
    m_applyToAll->setText(kind == PageKind::Master  ? u"すべてのマスターページに反映"_s
                          : kind == PageKind::Cover ? u"すべての表紙ページに反映"_s
                                                    : u"すべてのページに反映(&M)"_s);
}

bool CNewDlg::GetApplyToAll() const
{
    return m_mode != Mode::Background || m_applyToAll->isChecked();
}

BACKINFO CNewDlg::GetBackInfo() const
{
    BACKINFO back = m_back;
    if (m_paper) {
        back.printerName = m_printer->currentText();
        back.paperName = m_paper->currentText();
        back.orientation = m_landscape->isChecked() ? 1 : 0;
        back.paper = {m_width->GetInt(), m_height->GetInt()};
        back.paperKind = CPrinterInfo::GetPaperIdOrBuiltIn(back.printerName, back.paper * 10);
    }
    if (m_kind) {
        back.back.kind = PageBackground(m_kind->checkedId());
        back.back.gradationOn = back.back.kind == PageBackground::Gradation;
        back.back.gradation = m_gradation;
        back.color = m_color->GetColor();
        back.imageMode = BackgroundImageMode(m_placement->checkedId());
        if (back.back.kind != PageBackground::Image)
            back.image.clear();
        else if (m_pictureChanged)
            back.image = toDib(m_picture);
    }
    return back;
}

void CNewDlg::accept()
{
    if (m_mode == Mode::NewBoard) {
        const QString name = m_name->text();
        if (!CheckFileNameChars(this, name)) {
            m_name->setFocus();
            return;
        }
        if (std::all_of(name.begin(), name.end(), [](QChar c) { return c == u'.'; })) {
            AppMessageBox(this, u"不正なファイル名です!"_s, QMessageBox::Warning);
            m_name->setFocus();
            return;
        }
    }
    if (m_width && m_width->isEnabled() && !(m_width->Validate() && m_height->Validate()))
        return;
    CDialog2::accept();
}
