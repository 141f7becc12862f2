#include "retouch/panels/LayerWindow.h"

#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/commands/Cmd.h"

#include <QComboBox>
#include <QFormLayout>
#include <QListWidget>
#include <QMouseEvent>
#include <QPainter>
#include <QSlider>
#include <QStyledItemDelegate>
#include <QToolBar>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int rowHeight = 36;
constexpr int eyeWidth = 32;
constexpr QSize pictureSize(32, 24);
enum Role { LayerRole = Qt::UserRole, VisibleRole, MaskRole };

// The eye, the layer's picture, its name, and at the right the picture of its mask.
class RowPainter : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return {0, rowHeight}; }
    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const LookColours &colours = lookColours();
        const bool current = option.state & QStyle::State_Selected;
        const QRect row = option.rect;
        painter->save();
        if (current)
            painter->fillRect(row, colours.softAccent);
        if (index.data(VisibleRole).toBool())
            Icon(u"show"_s).paint(painter, QRect(row.left() + 8, row.top() + 10, 16, 16));
        const auto drawPicture = [&](const QPixmap &picture, int left) {
            const QRect place(QPoint(left, row.top() + (rowHeight - picture.height()) / 2), picture.size());
            painter->drawPixmap(place.topLeft(), picture);
            painter->setPen(colours.line);
            painter->drawRect(place.adjusted(-1, -1, 0, 0));
        };
        drawPicture(index.data(Qt::DecorationRole).value<QPixmap>(), row.left() + eyeWidth + 8);
        int right = row.right() - 8;
        if (const QPixmap mask = index.data(MaskRole).value<QPixmap>(); !mask.isNull()) {
            right -= mask.width() + 8;
            drawPicture(mask, right + 8);
        }
        QFont font = option.font;
        font.setBold(current);
        painter->setFont(font);
        painter->setPen(current ? colours.accent : colours.text);
        const QRect name(QPoint(row.left() + eyeWidth + 8 + pictureSize.width() + 8, row.top()),
                         QPoint(right, row.bottom()));
        painter->drawText(name, Qt::AlignVCenter,
                          QFontMetrics(font).elidedText(index.data().toString(), Qt::ElideRight, name.width()));
        painter->restore();
    }
};

const Caption blendNames[] = {{u"通常"_s, u"Normal"_s},   {u"加算"_s, u"Add"_s},    {u"減算"_s, u"Subtract"_s},
                              {u"乗算"_s, u"Multiply"_s}, {u"暗く"_s, u"Darken"_s}, {u"明るく"_s, u"Lighten"_s}};

} // namespace

CQXLayerWindow::CQXLayerWindow(Engine &engine, CommandRegistry &commands) : m_engine(engine), m_body(new QWidget)
{
    m_blend = new QComboBox;
    for (const Caption &name : blendNames)
        m_blend->addItem(name.in());
    m_transparency = new QSlider(Qt::Horizontal);
    m_transparency->setRange(0, 100);
    m_percent = new CNumEdit;
    m_percent->SetDecimals(0);
    m_percent->SetRange(0, 100);
    m_percent->SetUnit(u"%"_s);
    m_percent->setFixedWidth(64);
    auto *row = new QHBoxLayout;
    row->addWidget(m_transparency, 1);
    row->addWidget(m_percent);
    auto *form = new QFormLayout;
    form->setContentsMargins(12, 12, 12, 8);
    form->addRow(InLanguage(u"描画モード:", u"Blending:"), m_blend);
    form->addRow(InLanguage(u"透明度:", u"Transparency:"), row);

    m_list = new QListWidget;
    m_list->setItemDelegate(new RowPainter(m_list));
    m_list->setFrameShape(QFrame::NoFrame);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    auto *bar = new QToolBar;
    bar->setIconSize({16, 16});
    for (const int id : std::initializer_list<int>{Cmd::NewLayer, Cmd::DeleteLayer, Cmd::DuplicateLayer, 0,
                                                   Cmd::AddLayerMask, 0, Cmd::MergeVisibleLayers, Cmd::FlattenLayers})
        id ? bar->addAction(commands.action(id)) : void(bar->addSeparator());

    auto *inner = new QVBoxLayout(m_body);
    inner->setContentsMargins(0, 0, 0, 0);
    inner->setSpacing(0);
    inner->addLayout(form);
    inner->addWidget(m_list, 1);
    inner->addWidget(bar);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_body);

    connect(m_blend, &QComboBox::activated, this, &CQXLayerWindow::SetBlend);
    connect(m_transparency, &QSlider::valueChanged, this, [this](int percent) { SetTransparency(percent, false); });
    connect(m_transparency, &QSlider::sliderReleased, this, [this] { SetTransparency(m_transparency->value(), true); });
    connect(m_percent, &CNumEdit::valueCommitted, this,
            [this](double percent) { SetTransparency(int(percent), true); });
    connect(m_list, &QListWidget::currentRowChanged, this, &CQXLayerWindow::ChooseRow);
    m_list->viewport()->installEventFilter(this);
    connect(m_list, &QListWidget::itemPressed, this, [this](QListWidgetItem *item) {
        if (m_list->viewport()->mapFromGlobal(QCursor::pos()).x() >= eyeWidth)
            return;
        const auto layer = LayerId(item->data(LayerRole).toUInt());
        (void)m_engine.images.SetLayerVisible(layer, !item->data(VisibleRole).toBool());
        m_engine.images.NotifyLayerInfoUpdate(layer);
    });

    const CQXImageManager &images = m_engine.images;
    const auto refresh = [this] { UpdateLayers(); };
    connect(&images, &CQXImageManager::pageUpdated, this, refresh);
    connect(&images, &CQXImageManager::imageUpdated, this, refresh);
    connect(&images, &CQXImageManager::layerInfoUpdated, this, refresh);
    connect(&images, &CQXImageManager::activePageChanged, this, refresh);
    connect(&images, &CQXImageManager::targetChanged, this, refresh);
    connect(&images, &CQXImageManager::layerUpdated, this, [this](LayerId, const QRect &, bool duringStroke) {
        if (!duringStroke)
            UpdateLayers();
    });
    connect(&images, &CQXImageManager::maskUpdated, this, refresh);
    SetImage(ImageId::None);
}

void CQXLayerWindow::SetImage(ImageId image)
{
    m_image = image;
    m_body->setVisible(image != ImageId::None);
    UpdateLayers();
    update();
}

void CQXLayerWindow::paintEvent(QPaintEvent *)
{
    if (m_image != ImageId::None)
        return;
    QPainter painter(this);
    painter.setPen(lookColours().softText);
    painter.drawText(rect().adjusted(12, 0, -12, 0), Qt::AlignCenter | Qt::TextWordWrap,
                     InLanguage(u"画像を開くと、ここにレイヤが並びます。", u"The layers of an open image stand here."));
}

LayerId CQXLayerWindow::ActiveLayer() const
{
    return m_engine.images.GetActiveLayer(m_engine.images.GetActivePage(m_image));
}

void CQXLayerWindow::UpdateLayers()
{
    if (m_image == ImageId::None)
        return;
    const CQXImageManager &images = m_engine.images;
    const PageId page = images.GetActivePage(m_image);
    const PageInfo info = images.GetPageInfo(page);
    m_filling = true;
    m_list->clear();
    for (int number = info.layerCount; number > 0; --number) {
        const LayerId layer = images.GetLayer(page, number);
        auto *item = new QListWidgetItem(images.GetLayerInfo(layer).name, m_list);
        item->setData(LayerRole, quint32(layer));
        item->setData(VisibleRole, images.GetLayerInfo(layer).visible);
        item->setData(Qt::DecorationRole, QPixmap::fromImage(images.GetLayerThumbNail(layer, pictureSize)));
        for (int i = 1; i < images.GetMaskCount(page); ++i) {
            const LayerId mask = images.GetMask(page, i);
            if (images.GetMaskInfo(mask).kind == MaskKind::Layer && images.GetMaskInfo(mask).layer == number)
                item->setData(MaskRole, QPixmap::fromImage(images.GetLayerThumbNail(mask, pictureSize)));
        }
    }
    m_list->setCurrentRow(info.layerCount - info.activeLayer);
    const LayerInfo active = images.GetLayerInfo(ActiveLayer());
    m_blend->setCurrentIndex(int(active.blend));
    const int percent = qRound((255 - active.opacity) / 2.55);
    m_transparency->setValue(percent);
    m_percent->SetValue(percent);
    const bool mixes = images.IsPageMultiLayerEnable(page) && !images.IsBackGroundLayer(ActiveLayer());
    for (QWidget *control :
         {static_cast<QWidget *>(m_blend), static_cast<QWidget *>(m_transparency), static_cast<QWidget *>(m_percent)})
        control->setEnabled(mixes);
    m_filling = false;
}

void CQXLayerWindow::ChooseRow(int row)
{
    if (m_filling || row < 0)
        return;
    if (const auto chosen = m_engine.images.SetActiveLayer(m_engine.images.GetActivePage(m_image),
                                                           m_list->count() - row);
        !chosen)
        emit failed(chosen.error());
}

void CQXLayerWindow::SetBlend(int index)
{
    if (m_filling)
        return;
    Transaction change(m_engine.undo, m_image, TextTable::shared().text(261, GetLanguage()));
    const LayerId layer = ActiveLayer();
    if (const auto done = m_engine.images.SetLayerOverlapMethod(layer, Blend(index)); !done)
        return emit failed(done.error());
    (void)change.commit();
    m_engine.images.NotifyLayerUpdate(layer);
}

// While the slider moves the image follows; the way it went is one undo step.
void CQXLayerWindow::SetTransparency(int percent, bool last)
{
    if (m_filling || (m_transparency->isSliderDown() && !last))
        return;
    const LayerId layer = ActiveLayer();
    const auto opacity = quint8((100 - percent) * 255 / 100.0 + 0.5);
    if (m_engine.images.GetLayerInfo(layer).opacity == opacity)
        return;
    Transaction change(m_engine.undo, m_image, TextTable::shared().text(262, GetLanguage()));
    if (const auto done = m_engine.images.SetLayerOpacity(layer, opacity); !done)
        return emit failed(done.error());
    (void)change.commit();
    m_engine.images.NotifyLayerUpdate(layer);
}

} // namespace retouch
