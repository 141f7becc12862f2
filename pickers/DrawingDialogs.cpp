/*
 * Asks how a CAD drawing is to be brought in and returns it as a metafile. OpenCadDrawing loads
 * the file, asks for a scale if none is set and the drawing exceeds the page, then on request for
 * layers and kinds of lines, and draws with the answers. Both dialogs work on their own copy of
 * the options, and the caller's are changed only by OpenCadDrawing. The layer dialog draws its
 * preview on a pool thread and hands the picture back to the thread of the widgets.
 */
#include "pickers/DrawingDialogs.h"

#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/PictureBox.h"
#include "platform/Each.h"
#include "platform/PaperTable.h"

#include <QApplication>
#include <QComboBox>
#include <QFileInfo>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPointer>
#include <QTabWidget>
#include <QThreadPool>

using namespace Qt::StringLiterals;

namespace {

struct LineRow
{
    const char16_t *name;
    LineClass lines;
};
// The order is that of the rows on the page of lines: HiddenLines takes a row's number as the
// index here.
constexpr LineRow lineRows[] = {{u"実線", LineClass::Solid},
                                {u"点線", LineClass::Dotted},
                                {u"破線", LineClass::Dashed},
                                {u"一点鎖線", LineClass::DashDot},
                                {u"二点鎖線", LineClass::DashDotDot}};

QStringList lineNames()
{
    return Each<QStringList>(lineRows, [](const LineRow &row) { return QString::fromUtf16(row.name); });
}

constexpr int largestScale = 1000;

// The smallest paper that holds the drawing, either way round.
QString paperFor(QSizeF mm)
{
    // Tenths of a millimetre, like the paper sizes, rounded to whole ones. A drawing of 297 by 210
    // mm needs 2970 by 2100 and fits a sheet of 2100 by 2970 once that is turned.
    const QSize needed = (mm * 10).toSize();
    const Paper *best = nullptr;
    for (const Paper &paper : CPaperTable::BuiltIn()) {
        const auto holds = [&](QSize size) {
            return size.width() >= needed.width() && size.height() >= needed.height();
        };
        // Of several papers that hold the drawing the smallest area wins, and the first one among
        // equals. Entries with a negative id are passed over.
        if (paper.id >= 0 && (holds(paper.size) || holds(paper.size.transposed())) &&
            (!best || paper.size.width() * paper.size.height() < best->size.width() * best->size.height()))
            best = &paper;
    }
    // Only the first word of the name is shown, or a dash if no paper is large enough.
    return best ? best->name.section(u' ', 0, 0) : u"―"_s;
}

} // namespace

CheckListPage::CheckListPage(const QStringList &names, QWidget *parent) : QWidget(parent), m_list(new QListWidget)
{
    m_list->addItems(names);
    // Setting a state is what gives the items their check boxes. It happens before itemChanged is
    // connected, so filling the page does not emit changed.
    CheckAll(true);
    connect(m_list, &QListWidget::itemDoubleClicked, this, [](QListWidgetItem *item) {
        item->setCheckState(item->checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    });
    connect(m_list, &QListWidget::itemChanged, this, &CheckListPage::changed);
    auto *buttons = new QHBoxLayout;
    for (const bool checked : {true, false}) {
        QPushButton *button = MakeButton(checked ? u"すべて選択(&A)"_s : u"すべて解除(&N)"_s);
        connect(button, &QPushButton::clicked, this, [this, checked] { CheckAll(checked); });
        buttons->addWidget(button);
    }
    buttons->addStretch();
    InColumn(this, {{m_list, 1}, buttons});
}

// Emits changed once for each row whose state really changes, so listeners should expect many
// signals in a row.
void CheckListPage::CheckAll(bool checked)
{
    for (int row = 0; row < m_list->count(); ++row)
        m_list->item(row)->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
}

// Row numbers in rising order. They equal the positions in the list of names given to the
// constructor, which the dialog uses to find its layers and line kinds.
QList<int> CheckListPage::UncheckedRows() const
{
    QList<int> rows;
    for (int row = 0; row < m_list->count(); ++row) {
        if (m_list->item(row)->checkState() != Qt::Checked)
            rows << row;
    }
    return rows;
}

CCheckDlg::CCheckDlg(const DxfDrawing &drawing, const DxfOptions &options, QWidget *parent)
    : QDialog(parent), m_drawing(drawing), m_options(options), m_preview(new CDIBCtrl)
{
    setWindowTitle(u"レイヤ/線種選択"_s);
    // Layers that the drawing itself hides are not offered. Row numbers therefore count in
    // m_offered, not in the drawing's layers.
    for (const DxfLayer &layer : drawing.layers()) {
        if (layer.isVisible)
            m_offered << layer.name;
    }
    m_layerPage = new CheckListPage(m_offered);
    m_layerPage->setObjectName(u"layers"_s);
    m_linePage = new CheckListPage(lineNames());
    m_linePage->setObjectName(u"lines"_s);
    auto *pages = new QTabWidget;
    pages->addTab(m_layerPage, u"レイヤ名"_s);
    pages->addTab(m_linePage, u"線種"_s);
    m_preview->SetGround(Qt::white);

    QDialogButtonBox *buttons = MakeOkCancel(this);
    InColumn(this, {{InRow({{pages, 2}, {m_preview, 3}}, Space::around), 1}, buttons});
    // At least one layer has to stay checked. With three offered and three unchecked, 3 < 3 fails
    // and OK is disabled. The kinds of lines are not tested here.
    connect(m_layerPage, &CheckListPage::changed, buttons->button(QDialogButtonBox::Ok), [this, buttons] {
        buttons->button(QDialogButtonBox::Ok)->setEnabled(HiddenLayers().size() < m_offered.size());
    });
    ResizeWithinScreen(*this, {840, 520});

    constexpr int pause = 100; // ms
    // Each change starts the pause again, so a click that unchecks fifty layers leads to one
    // preview and not to fifty.
    m_later.setSingleShot(true);
    m_later.setInterval(pause);
    connect(&m_later, &QTimer::timeout, this, &CCheckDlg::ShowPreview);
    for (const CheckListPage *page : {m_layerPage, m_linePage})
        connect(page, &CheckListPage::changed, &m_later, qOverload<>(&QTimer::start));
    // The first preview also goes through the timer, which fires only from the event loop and so
    // after the constructor is done.
    m_later.start();
}

// Large drawings take a moment: they are drawn beside, and only the last choice is shown.
void CCheckDlg::ShowPreview()
{
    DxfOptions options = m_options;
    options.hiddenLayers = HiddenLayers();
    options.hiddenLines = HiddenLines();
    // In device pixels, so that the picture is sharp on scaled screens.
    const QSize room = m_preview->size() * devicePixelRatioF();
    QThreadPool::globalInstance()->start(
        [drawing = m_drawing, options, room, self = QPointer(this), number = ++m_request] {
            const Result<Metafile> metafile = drawing.draw(options);
            if (!metafile)
                return;
            // As large as the room allows in the drawing's proportions: 400 by 200 mm in 600 by
            // 600 pixels gives 600 by 300. At least one pixel each way, since an image without
            // area cannot be painted on.
            QImage picture(metafile->sizeMm().scaled(room, Qt::KeepAspectRatio).toSize().expandedTo({1, 1}),
                           QImage::Format_RGB32);
            picture.fill(Qt::white);
            QPainter painter(&picture);
            metafile->paint(painter, picture.rect());
            painter.end();
            // Widgets may be touched only on the application's thread, so the result is passed
            // there.
            QMetaObject::invokeMethod(qApp, [picture, self, number] {
                // The dialog may be gone by now, or a newer request may be under way. In both
                // cases the picture is dropped, so a slow old preview cannot cover a newer one.
                if (self && number == self->m_request)
                    self->m_preview->SetDIB(picture);
            });
        });
}

QStringList CCheckDlg::HiddenLayers() const
{
    return Each<QStringList>(m_layerPage->UncheckedRows(), [&](const int row) { return m_offered[row]; });
}

QList<LineClass> CCheckDlg::HiddenLines() const
{
    return Each<QList<LineClass>>(m_linePage->UncheckedRows(), [&](const int row) { return lineRows[row].lines; });
}

CSizeDlg::CSizeDlg(const DxfDrawing &drawing, const DxfOptions &options, double usualScale, QWidget *parent)
    : CDialog2(parent), m_drawing(drawing), m_options(options),
      m_scale(new CNumberCombo(
          {.minimum = 1, .maximum = largestScale},
          {u"400"_s, u"300"_s, u"200"_s, u"100"_s, u"50"_s, u"30"_s, u"20"_s, u"10"_s, u"5"_s, u"3"_s, u"1"_s})),
      m_width(new QLabel), m_height(new QLabel), m_paper(new QLabel)
{
    setWindowTitle(u"図面サイズ"_s);
    // A usual scale above the limit is cut to it: 1500 is shown as 1/1000.
    m_scale->SetValue(std::min<double>(usualScale, largestScale));
    m_scale->lineEdit()->selectAll();

    auto *scale = InRow({new QLabel(u"1/"_s), {m_scale, 1}});
    auto *form = new QFormLayout;
    form->addRow(u"縮尺(&S):"_s, scale);
    // A row made of a layout gets no buddy by itself, and without one the label's shortcut would
    // not reach the box.
    static_cast<QLabel *>(form->labelForField(scale))->setBuddy(m_scale);
    form->addRow(u"幅:"_s, m_width);
    form->addRow(u"高さ:"_s, m_height);
    form->addRow(u"用紙:"_s, m_paper);

    InColumn(this, {new QLabel(u"縮尺を設定して下さい。"_s), form, MakeOkCancel(this)});
    connect(m_scale, &QComboBox::currentTextChanged, this, &CSizeDlg::ShowSize);
    // The scale was set before the signal was connected, so the first size has to be shown by
    // hand.
    ShowSize();
}

// While the box holds no valid number the scale is 1, so ShowSize can work during typing.
int CSizeDlg::Scale() const
{
    return int(m_scale->GetValue().value_or(1));
}

void CSizeDlg::ShowSize()
{
    constexpr int decimals = 3;
    // A copy, so that trying out scales leaves the dialog's options alone.
    DxfOptions options = m_options;
    options.scale = Scale();
    const QSizeF size = m_drawing.sizeMm(options);
    m_width->setText(u"%1 mm"_s.arg(size.width(), 0, 'f', decimals));
    m_height->setText(u"%1 mm"_s.arg(size.height(), 0, 'f', decimals));
    m_paper->setText(paperFor(size));
}

// The options are both input and output: the scale and the hidden layers and lines chosen here are
// left in them for the caller.
Result<Metafile> OpenCadDrawing(QWidget *parent, const QString &path, const DrawingPlace &place, bool asksForLayers,
                                DxfOptions &options)
{
    constexpr double slack = 1; // mm, for the lines at the edge of a sheet
    const Result<DxfDrawing> drawing = DxfDrawing::load(path);
    if (!drawing)
        return drawing.error();
    const auto ask = [name = QFileInfo(path).fileName()](QDialog &dialog) { // several may come together
        dialog.setWindowTitle(u"%1 - %2"_s.arg(dialog.windowTitle(), name));
        constexpr int buttons = 130; // beside the title
        // Wide enough for the whole title, as the file's name is what tells several dialogs apart.
        dialog.setMinimumWidth(dialog.fontMetrics().horizontalAdvance(dialog.windowTitle()) + buttons);
        return dialog.exec() == QDialog::Accepted;
    };
    // Zero stands for a scale not yet chosen. Full size is tried first, and the question comes
    // only if that exceeds the page: with a page 420 mm wide, 420.8 passes and 421.5 asks.
    if (options.scale == 0) {
        options.scale = 1;
        const QSizeF size = drawing->sizeMm(options);
        if (size.width() > place.page.width() + slack || size.height() > place.page.height() + slack) {
            CSizeDlg dialog(*drawing, options, place.usualScale, parent);
            if (!ask(dialog))
                return ErrorCode::Cancelled;
            options.scale = dialog.Scale();
        }
    }
    // After the scale, so that the preview is drawn with the one just chosen.
    if (asksForLayers) {
        CCheckDlg dialog(*drawing, options, parent);
        if (!ask(dialog))
            return ErrorCode::Cancelled;
        options.hiddenLayers = dialog.HiddenLayers();
        options.hiddenLines = dialog.HiddenLines();
    }
    // Only a warning: the part that was read is still drawn.
    if (!drawing->isWhole())
        AppMessageBox(parent, u"図形が多すぎるため、図面の一部は表示されません。[%1]"_s.arg(QFileInfo(path).fileName()),
                      QMessageBox::Warning);
    Result<Metafile> picture = drawing->draw(options);
    // A picture without any colour has nothing drawn in it, which can happen when the checked
    // layers hold no lines of the checked kinds. A failed drawing skips this and is returned with
    // its own error.
    if (picture && picture->usedColors().isEmpty())
        return {ErrorCode::NotSupported, u"選択したレイヤと線種には図形がありません。"_s};
    return picture;
}
