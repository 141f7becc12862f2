/*
 * Shows the page as a small picture with a frame around the visible part, above a bar of zoom
 * controls. Dragging the frame or moving the slider acts on the view, and the view's signals then
 * bring the frame, slider and number up to date. Changes of the image only start a timer; when it
 * runs out the picture is dropped, and the next paint makes a new one. Both classes hold the view
 * in a QPointer and have to allow for null.
 */
#include "retouch/panels/Navigator.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/panels/SidePanel.h"

#include <QHBoxLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QSlider>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// How many units of Zoom make one percent.
constexpr double perCent = FullSize / 100.0;

// The zoom steps run from the largest to the smallest, so first() is the upper limit and last()
// the lower. They are built once, at the first use.
const CZoomRatioArray &ladder()
{
    static const CZoomRatioArray steps;
    return steps;
}

// The place of a zoom among the steps, the smallest first; between two steps the lower one.
int stepOf(Zoom zoom)
{
    // In a descending list the first step not above the zoom is the nearest lower one. The index
    // is then turned round for the slider: among 10 steps, index 3 becomes place 6. A zoom below
    // all steps finds the end, which is held to the last index and gives place 0.
    const auto at = std::find_if(ladder().begin(), ladder().end(), [zoom](Zoom step) { return step <= zoom; });
    return int(ladder().size()) - 1 - std::min(int(at - ladder().begin()), int(ladder().size()) - 1);
}

} // namespace

CQXNavigatorView::CQXNavigatorView(engine::Engine &engine) : m_engine(engine)
{
    setMinimumHeight(60);
}

void CQXNavigatorView::SetView(CFOTENZAView *view)
{
    // The old view may live on, and without this its signals would go on repainting this widget.
    if (m_view)
        m_view->disconnect(this);
    m_view = view;
    if (view) {
        // Scrolling and zooming move only the frame, so a repaint is enough and the picture is
        // kept.
        connect(view, &CFOTENZAView::viewportChanged, this, qOverload<>(&QWidget::update));
        connect(view, &CFOTENZAView::zoomChanged, this, qOverload<>(&QWidget::update));
    }
    RebuildPicture();
}

void CQXNavigatorView::RebuildPicture()
{
    m_picture = {};
    update();
}

QRect CQXNavigatorView::PicturePlace() const
{
    // The pixmap is counted in device pixels, the widget in logical ones. At a ratio of 2 a pixmap
    // 400 wide takes 200, and in a widget 300 wide it starts at 50.
    const QSize size = m_picture.size() / m_picture.devicePixelRatio();
    return {QPoint((width() - size.width()) / 2, (height() - size.height()) / 2), size};
}

QRectF CQXNavigatorView::FramePlace() const
{
    // Needs a view and a finished picture. If a page 2000 wide is drawn 200 wide, across is 0.1,
    // and a visible part that begins at 500 puts the frame 50 from the picture's left edge.
    const QRectF picture = PicturePlace(), seen = m_view->VisiblePart();
    const QSizeF page = m_engine.images.GetPageInfo(m_view->GetPage()).size;
    const double across = picture.width() / page.width(), down = picture.height() / page.height();
    return {picture.left() + seen.left() * across, picture.top() + seen.top() * down, seen.width() * across,
            seen.height() * down};
}

void CQXNavigatorView::paintEvent(QPaintEvent *)
{
    const LookColours &colours = lookColours();
    QPainter painter(this);
    painter.fillRect(rect(), colours.panel);
    if (!m_view || m_view->GetPage() == PageId::None)
        return;
    // Made here, so a hidden panel spends no time on it, and before PicturePlace() and
    // FramePlace(), which measure it. The thumbnail is asked for in device pixels to stay sharp on
    // a scaled screen, with 8 logical pixels left free on each side.
    if (m_picture.isNull()) {
        const double scale = devicePixelRatioF();
        const QSize room = rect().adjusted(8, 8, -8, -8).size();
        m_picture = QPixmap::fromImage(m_engine.images.GetPageThumbNail(m_view->GetPage(), room * scale));
        m_picture.setDevicePixelRatio(scale);
    }
    painter.drawPixmap(PicturePlace().topLeft(), m_picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colours.accent, 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.drawRect(FramePlace());
}

QPointF CQXNavigatorView::ToImage(QPointF at) const
{
    // The reverse of FramePlace(): 50 to the right of the picture's left edge is 500 on a page
    // drawn at a tenth. It divides by the picture's size, so callers first make sure that there is
    // a picture.
    const QRectF picture = PicturePlace();
    const QSizeF page = m_engine.images.GetPageInfo(m_view->GetPage()).size;
    return {(at.x() - picture.left()) * page.width() / picture.width(),
            (at.y() - picture.top()) * page.height() / picture.height()};
}

// Inside the frame it is taken where the pointer is, outside its middle comes there.
void CQXNavigatorView::mousePressEvent(QMouseEvent *event)
{
    if (!m_view || m_picture.isNull() || event->button() != Qt::LeftButton)
        return;
    const QRectF frame = FramePlace();
    // The grip keeps the frame from jumping when it is taken off its middle. With the middle at
    // 100 and a press at 110 it is 10, and moving the pointer to 130 puts the middle at 120.
    m_grip = frame.contains(event->position()) ? event->position() - frame.center() : QPointF();
    m_view->CenterOn(ToImage(event->position() - m_grip));
}

void CQXNavigatorView::mouseMoveEvent(QMouseEvent *event)
{
    // The picture can be dropped in the middle of a drag; moves are then passed over until a paint
    // has made it again.
    if (m_view && !m_picture.isNull() && event->buttons() & Qt::LeftButton)
        m_view->CenterOn(ToImage(event->position() - m_grip));
}

void CQXNavigatorView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!m_view || event->button() != Qt::LeftButton)
        return;
    if (event->modifiers() & Qt::ShiftModifier)
        m_view->SetZoom(FullSize);
    else
        m_view->FitOnWindow();
}

CQXNavigator::CQXNavigator(engine::Engine &engine, CommandRegistry &commands)
    : m_picture(new CQXNavigatorView(engine)), m_slider(new QSlider(Qt::Horizontal)), m_percent(new CNumEdit),
      m_bar(new QWidget)
{
    // The slider counts steps, not zooms, so each of its positions is exactly one step.
    m_slider->setRange(0, int(ladder().size()) - 1);
    m_percent->SetDecimals(2);
    m_percent->SetTrimZeros(true);
    m_percent->SetRange(ladder().last() / perCent, ladder().first() / perCent);
    m_percent->SetUnit(u"%"_s);
    m_percent->SetButtons(false);
    m_percent->setFixedWidth(62);
    auto *row = new QHBoxLayout(m_bar);
    row->setContentsMargins(4, 2, 4, 2);
    row->setSpacing(2);
    const auto addButton = [&](int command) {
        auto *button = new QToolButton;
        button->setAutoRaise(true);
        button->setIconSize({16, 16});
        button->setDefaultAction(commands.action(command));
        row->addWidget(button);
    };
    addButton(Cmd::ZoomOut);
    row->addWidget(m_slider, 1);
    addButton(Cmd::ZoomIn);
    addButton(Cmd::ActualPixels);
    addButton(Cmd::FitOnWindow);
    row->addWidget(m_percent);
    InColumn(this, {{m_picture, 1}, m_bar}, 0, QMargins());

    // Turns the place back into an index of the descending steps, the counterpart of stepOf():
    // among 10 steps, place 6 is index 3.
    connect(m_slider, &QSlider::valueChanged, this, [this](int step) {
        if (m_view)
            m_view->SetZoom(ladder().at(ladder().size() - 1 - step));
    });
    connect(m_percent, &CNumEdit::valueCommitted, this, [this](double percent) {
        if (const Zoom zoom = Zoom(percent * perCent + 0.5); m_view && zoom != m_view->GetZoom())
            m_view->SetZoom(zoom);
    });
    ShowMenuOf(m_picture, commands, 217);
    // Each start() begins the 100 ms again, so a burst of changes gives one new picture after the
    // last of them.
    m_later.setSingleShot(true);
    m_later.setInterval(100);
    connect(&m_later, &QTimer::timeout, m_picture, &CQXNavigatorView::RebuildPicture);
    const CQXImageManager &images = engine.images;
    const auto renew = [this] { m_later.start(); };
    connect(&images, &CQXImageManager::layerUpdated, this, renew);
    connect(&images, &CQXImageManager::layerInfoUpdated, this, renew);
    connect(&images, &CQXImageManager::maskUpdated, this, renew);
    connect(&images, &CQXImageManager::pageUpdated, this, renew);
    connect(&images, &CQXImageManager::imageUpdated, this, renew);
    connect(&images, &CQXImageManager::activePageChanged, this, renew);
    // Begins in the state without an image, with the bar disabled.
    SetView(nullptr);
}

void CQXNavigator::SetView(CFOTENZAView *view)
{
    if (m_view)
        m_view->disconnect(this);
    m_view = view;
    m_bar->setEnabled(view);
    m_picture->SetView(view);
    if (view)
        connect(view, &CFOTENZAView::zoomChanged, this, &CQXNavigator::SyncWithActiveView);
    SyncWithActiveView();
}

void CQXNavigator::SyncWithActiveView()
{
    if (!m_view)
        return;
    // Without the blocker setValue() would call the slider's handler, which sets the view to a
    // whole step. A zoom typed between two steps would then fall to the lower one at once.
    const QSignalBlocker quiet(m_slider);
    m_slider->setValue(stepOf(m_view->GetZoom()));
    m_percent->SetValue(m_view->GetZoom() / perCent);
}

} // namespace retouch
