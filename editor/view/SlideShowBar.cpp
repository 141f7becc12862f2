/*
 * Shows a row of flat buttons that fades in when the pointer travels and fades out when it has
 * rested. PointerMoved and enterEvent bring the bar in; m_rest, started by the last movement or by
 * leaving the bar, sends it away. While m_rest runs the bar counts as called, which PointerMoved
 * uses to tell a first call from a renewal. The buttons only emit signals; whoever receives them
 * answers with ShowPlace and ShowPen.
 */
#include "editor/view/SlideShowBar.h"

#include "common/Look.h"
#include "editor/show/InkPenStroke.h"

#include <QApplication>
#include <QGraphicsOpacityEffect>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPropertyAnimation>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {

constexpr int barHeight = 40, iconSide = 18;
constexpr int calledBy = 8;    // pixels
constexpr int restsFor = 3000; // milliseconds
constexpr int fadesFor = 250;

QIcon lightIcon(const QString &name)
{
    const QIcon icon = Icon(name);
    QIcon light;
    for (const int ratio : {1, 2}) {
        const QSize size = QSize(iconSide, iconSide) * ratio;
        // The picture for selected items serves as the normal one. It is added for Disabled as
        // well, or Qt would make a greyed one itself. The sizes are 18 and 36 pixels, for plain
        // and for dense screens.
        light.addPixmap(icon.pixmap(size, 1, QIcon::Selected));
        light.addPixmap(icon.pixmap(size, 1, QIcon::Selected), QIcon::Disabled);
    }
    return light;
}

QIcon dot(const QColor &color)
{
    QPixmap pixmap(2 * iconSide, 2 * iconSide);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(255, 255, 255, 160), 2));
    painter.setBrush(color);
    // Leaves a circle 27 pixels wide in the square of 36, so that the outline is not cut at the
    // edge.
    painter.drawEllipse(pixmap.rect().adjusted(4, 4, -5, -5));
    return pixmap;
}

} // namespace

SlideShowBar::SlideShowBar(QWidget *parent)
    : QWidget(parent), m_place(new QLabel), m_opacity(new QGraphicsOpacityEffect(this)),
      m_fade(new QPropertyAnimation(m_opacity, "opacity", this))
{
    setCursor(Qt::ArrowCursor);
    setFixedHeight(barHeight);
    setGraphicsEffect(m_opacity);
    m_opacity->setOpacity(0);
    hide();
    setStyleSheet(u"QToolButton { border: none; border-radius: 4px; padding: 5px; background: transparent; }"
                  u"QToolButton:hover { background: rgba(255, 255, 255, 40); }"
                  u"QToolButton:checked { background: rgba(255, 255, 255, 64); }"
                  u"QLabel { color: white; background: transparent; }"_s);

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(Space::rows, 0, Space::rows, 0);
    row->setSpacing(2);
    // Each call appends to the row, so the order of the calls below is the order on the bar.
    // Without a focus policy a click would take the keyboard away from the show.
    const auto button = [&](const QString &icon, const QString &tip) {
        auto *made = new QToolButton;
        made->setIcon(lightIcon(icon));
        made->setIconSize({iconSide, iconSide});
        made->setToolTip(tip);
        made->setAccessibleName(tip);
        made->setFocusPolicy(Qt::NoFocus);
        row->addWidget(made);
        return made;
    };
    const auto line = [&] {
        auto *made = new QWidget;
        made->setFixedSize(1, barHeight / 2);
        made->setStyleSheet(u"background: rgba(255, 255, 255, 60);"_s);
        row->addSpacing(Space::inside);
        row->addWidget(made);
        row->addSpacing(Space::inside);
    };
    connect(button(u"go-back"_s, u"前のページ"_s), &QToolButton::clicked, this, &SlideShowBar::previousWanted);
    m_place->setAlignment(Qt::AlignCenter);
    m_place->setMinimumWidth(56);
    row->addWidget(m_place);
    connect(button(u"go-forward"_s, u"次のページ"_s), &QToolButton::clicked, this, &SlideShowBar::nextWanted);
    line();
    for (const auto &[mode, icon, tip] : {std::tuple{InkMode::Arrow, u"select"_s, u"矢印"_s},
                                          {InkMode::Pen, u"pen"_s, u"ペン"_s},
                                          {InkMode::Highlighter, u"highlighter"_s, u"蛍光ペン"_s},
                                          {InkMode::Eraser, u"eraser"_s, u"消しゴム"_s}}) {
        QToolButton *pen = button(icon, tip);
        pen->setCheckable(true);
        // A click on a checkable button flips its mark by itself, even on the pen already chosen.
        // ShowPen has to follow to set all the marks right.
        connect(pen, &QToolButton::clicked, this, [this, mode = mode] { emit penWanted(mode); });
        m_pens += {mode, pen};
    }
    m_color = button(u"pen"_s, u"インクの色"_s);
    connect(m_color, &QToolButton::clicked, this, [this] { emit colorWanted(m_color->mapToGlobal(QPoint(0, 0))); });
    line();
    QToolButton *print = button(u"print"_s, u"印刷"_s);
    connect(print, &QToolButton::clicked, this, [this, print] {
        emit printWanted();
        QEvent left(QEvent::Leave); // while the dialog was open nobody told it
        QApplication::sendEvent(print, &left);
    });
    connect(button(u"close"_s, u"スライドショーの終了"_s), &QToolButton::clicked, this, &SlideShowBar::endWanted);

    m_fade->setDuration(fadesFor);
    // Comes after fading in as well, hence the look at the opacity. Stopping the animation halfway
    // does not bring it.
    connect(m_fade, &QPropertyAnimation::finished, this, [this] {
        if (m_opacity->opacity() == 0)
            hide();
    });
    m_rest.setSingleShot(true);
    m_rest.setInterval(restsFor);
    connect(&m_rest, &QTimer::timeout, this, [this] { Fade(false); });
}

void SlideShowBar::ShowPlace(int page, int pages)
{
    m_place->setText(u"%1 / %2"_s.arg(page).arg(pages));
}

void SlideShowBar::ShowPen(InkMode mode, const QColor &color, bool hasInk)
{
    for (const auto &[pen, button] : std::as_const(m_pens)) {
        button->setChecked(pen == mode);
        if (pen == InkMode::Eraser)
            button->setEnabled(hasInk);
    }
    m_color->setIcon(dot(color));
    m_color->setEnabled(mode != InkMode::Arrow && mode != InkMode::Eraser);
}

void SlideShowBar::PointerMoved(QPoint to)
{
    // A negative place means that none is known yet. The first report only sets the starting point
    // and does not call the bar.
    if (m_pointer.x() < 0)
        m_pointer = to;
    // Small steps leave m_pointer where it was, so they add up: three moves of 3 pixels to the
    // right measure 3, 6 and 9, and the third calls the bar. Once it is there, the slightest move
    // keeps it.
    if (!m_rest.isActive() && (to - m_pointer).manhattanLength() < calledBy)
        return;
    m_pointer = to;
    // Only for the first call, or each move would start the fading anew.
    if (!m_rest.isActive())
        Fade(true);
    m_rest.start();
}

void SlideShowBar::Fade(bool in)
{
    if (in) {
        show();
        raise();
    }
    m_fade->stop();
    // Starts from what is seen now: a bar that has faded to 0.4 comes back from there without a
    // jump.
    m_fade->setStartValue(m_opacity->opacity());
    m_fade->setEndValue(in ? 1.0 : 0.0);
    m_fade->start();
}

// It stays while the pointer is on it.
void SlideShowBar::enterEvent(QEnterEvent *)
{
    m_rest.stop();
    Fade(true);
}

void SlideShowBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(24, 27, 32, 178));
    painter.drawRoundedRect(rect(), 6, 6);
}
