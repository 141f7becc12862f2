/*
 * Runs a slide show in a window that fills the screen. Keys, wheel, clicks, the bar and m_advance
 * lead to ShowPage, which takes the old screen, changes m_page and m_picture, and gives both
 * pictures to m_anim; PageEntered then starts media and prepares the neighbours. m_picture is the
 * page in device pixels, patched in place by InvalObj; m_ink is a layer of strokes above it.
 * m_held, m_follows and a running transition hold back input that would interfere. Links, menus
 * and printing go out as signals, and End tells the owner.
 */
#include "editor/view/SlideShowView.h"

#include "common/Look.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/show/MMediaObj.h"
#include "editor/show/SoundMng.h"
#include "editor/view/SlideShowBar.h"
#include "platform/Paths.h"
#include "platform/Pointer.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPaintEvent>
#include <QPainter>
#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

constexpr int eraserReach = 10;   // pixels
constexpr int staysPressed = 500; // milliseconds, so that everybody sees what was pressed
constexpr int noticeFor = 6000;
constexpr int pointerStays = 3000;
constexpr int barMargin = 16;
constexpr int largestPen = 64; // pixels of a pointer

} // namespace

CSlideShowView::CSlideShowView(CMultiDoc &board, QWidget *owner)
    : QWidget(owner, Qt::Window | Qt::FramelessWindowHint), m_board(board), m_bar(new SlideShowBar(this)),
      m_notice(new QLabel(this))
{
    setWindowTitle(board.GetTitle());
    setWindowModality(Qt::ApplicationModal); // the board rests meanwhile
    // Qt then clears nothing before painting, so Paint has to cover the whole area, black margins
    // included.
    setAttribute(Qt::WA_OpaquePaintEvent);
    // Without this, moves would arrive only while a button is down, and neither the bar nor the
    // shape of the pointer could follow.
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    m_notice->setStyleSheet(
        u"color: white; background: rgba(24, 27, 32, 200); border-radius: 6px; padding: 10px 16px;"_s);
    m_notice->hide();
    m_noticeTimer.setSingleShot(true);
    connect(&m_noticeTimer, &QTimer::timeout, m_notice, &QWidget::hide);

    m_pointerRests.setSingleShot(true);
    m_pointerRests.setInterval(pointerStays);
    connect(&m_pointerRests, &QTimer::timeout, this, [this] { // an arrow in the middle of a picture disturbs
        if (m_tool.GetMode() == InkMode::Arrow && !m_held && isActiveWindow() && !QApplication::activePopupWidget())
            setCursor(Qt::BlankCursor);
    });

    connect(&m_anim, &CSlideAnim::framed, this, qOverload<>(&QWidget::update));
    connect(&m_anim, &CSlideAnim::finished, this, &CSlideShowView::PageEntered);
    m_advance.setSingleShot(true);
    connect(&m_advance, &QTimer::timeout, this, [this] {
        if (m_tool.GetMode() == InkMode::Arrow && !m_held && !m_follows && isActiveWindow() && !m_stage.PlaysToAnEnd())
            ShowNextSlidePage();
        else
            m_advance.start(1000); // whoever writes, or sees a film, is not done with the page
    });

    connect(m_bar, &SlideShowBar::previousWanted, this, &CSlideShowView::ShowPrevSlidePage);
    connect(m_bar, &SlideShowBar::nextWanted, this, &CSlideShowView::ShowNextSlidePage);
    connect(m_bar, &SlideShowBar::penWanted, this, &CSlideShowView::SetInkPenType);
    connect(m_bar, &SlideShowBar::colorWanted, this, &CSlideShowView::colorWanted);
    connect(m_bar, &SlideShowBar::printWanted, this, &CSlideShowView::printWanted);
    connect(m_bar, &SlideShowBar::endWanted, this, &CSlideShowView::End);

    connect(&m_stage, &MediaStage::started, &m_pageSound, &CMovie::Stop); // one sound at a time
    connect(&m_stage, &MediaStage::failed, this, &CSlideShowView::ShowMessage);
    connect(&m_stage, &MediaStage::addressOpened, this, &CSlideShowView::addressOpened);
    connect(&m_stage, &MediaStage::framed, this, [this](CMovieObj *movie) { FilmChanged(*movie); });
    connect(&m_stage, &MediaStage::stillRead, this, [this](CMovieObj *movie) { StillRead(*movie); });
    connect(&m_pageSound, &CMovie::failed, this, &CSlideShowView::ShowMessage);
}

CSlideShowView::~CSlideShowView()
{
    m_stage.StopAll();
}

void CSlideShowView::Start()
{
    // Puts the objects of all pages back to their state outside a show, not only those of the
    // pages that will be shown, before any picture is drawn.
    for (CDrawDoc *page : m_board.GetPages())
        for (CDrawObj *object : page->GetObjects()) {
            object->OnSlideShowChange(nullptr);
            if (auto *button = dynamic_cast<CHyperLinkImgBtn *>(object))
                button->Refresh();
        }
    // Placed on the owner's screen first, so that the full screen opens there and not on another
    // one.
    if (const QWidget *owner = parentWidget())
        setGeometry(owner->window()->screen()->geometry());
    showFullScreen();
    activateWindow();
    setFocus();
    m_pointerRests.start();
    ShowFirstSlidePage();
}

void CSlideShowView::End()
{
    // Ending can be asked for from several sides, by key, bar, last page or closing; only the
    // first gets through, so ended is emitted once.
    if (std::exchange(m_ending, true))
        return;
    m_advance.stop();
    // A transition that still runs must not call PageEntered and start media again after the stop.
    m_anim.disconnect(this);
    m_stage.StopAll();
    m_pageSound.Stop();
    m_tool.Release();
    for (CDrawDoc *page : m_board.GetPages())
        for (CDrawObj *object : page->GetObjects())
            object->OnSlideShowChange(nullptr);
    emit ended();
}

void CSlideShowView::closeEvent(QCloseEvent *event)
{
    event->ignore(); // its owner deletes it
    End();
}

// ---- Pages

int CSlideShowView::Step(int from, int by) const
{
    // Passes over pages that are not shown: with page 3 hidden, Step(2, 1) gives 4. The loop also
    // ends where GetPage gives null, so the result may lie outside the board and callers have to
    // compare it with the first or last page, or test the page.
    int index = from + by;
    while (m_board.GetPage(index) && !m_board.GetPage(index)->IsPageShown())
        index += by;
    return index;
}

void CSlideShowView::ShowNextSlidePage()
{
    const int next = Step(m_index, 1);
    if (next <= m_board.GetLastSlidePage())
        ShowPage(next);
    else if (m_board.DefaultAttributes().slideRepeat)
        ShowFirstSlidePage();
    else
        End();
}

void CSlideShowView::ShowPrevSlidePage()
{
    if (const int previous = Step(m_index, -1); previous >= m_board.GetFirstSlidePage())
        ShowPage(previous);
}

void CSlideShowView::GoToPage(int index)
{
    const CDrawDoc *page = m_board.GetPage(index);
    // A link may lead to a hidden page or to one outside the range of this show; both are refused
    // with a message, and the present page stays.
    if (page && page->IsPageShown() && index >= m_board.GetFirstSlidePage() && index <= m_board.GetLastSlidePage())
        ShowPage(index);
    else
        ShowMessage(u"このスライドショーには、リンク先がありません。"_s);
}

void CSlideShowView::ShowPage(int index)
{
    CDrawDoc *page = m_board.GetPage(index);
    if (!page || page == m_page || m_ending)
        return;
    if (m_anim.IsRunning()) { // whoever turns pages quickly need not wait
        // The signal is held back because finished would run PageEntered for the page that is just
        // being left. Finishing first also lets TakeScreen paint the old page whole and not a
        // frame halfway.
        const QSignalBlocker block(m_anim);
        m_anim.Finish();
    }
    // Has to come before anything below changes: it paints from m_page's picture, the ink and the
    // stroke still being written.
    const QImage before = TakeScreen();
    m_notice->hide(); // it was about the old page
    m_stage.StopAll();
    m_advance.stop();
    m_tool.Release();
    // A button held while the page turns belongs to the old page. With these two reset, its
    // release does nothing on the new one.
    m_held = false;
    m_pressed = nullptr;
    m_lastShown = std::exchange(m_index, index);
    m_page = page;
    TakePicture();

    const CSlideShowInfo &slide = page->Settings().slide;
    PlayPageSound();
    // The time counts from the end of the transition, but the timer starts with it: 5 seconds and
    // a transition of 2 give 7000 milliseconds. With 0 seconds the page waits for the user.
    if (slide.advanceAutomatically && slide.secondsUntilAdvance > 0)
        m_advance.start(1000 * (slide.secondsUntilAdvance + (slide.transition ? slide.transitionSeconds : 0)));
    // Counts shown pages only. With pages 0 to 4, page 2 hidden and index 3, the loop visits 0, 1,
    // 3 and 4, and the bar tells 3 / 4. A negative first page leaves both at 0.
    int shown = 0, place = 0;
    for (int i = m_board.GetFirstSlidePage(); i >= 0 && i <= m_board.GetLastSlidePage(); i = Step(i, 1)) {
        ++shown;
        place += i <= index;
    }
    m_bar->ShowPlace(place, shown);
    PlaceBar();
    UpdateTools();

    const double ratio = devicePixelRatioF();
    // In device pixels, like the pictures of the transition. Parts of the old page beyond the area
    // of the new one turn black at once, since the effect draws only inside that area.
    QImage screen(before.size(), QImage::Format_RGB32);
    screen.fill(Qt::black);
    const QRect area((m_transform.origin * ratio).toPoint(), m_picture.size());
    QPainter(&screen).drawImage(area.topLeft(), before, area); // the old page, where the new one comes
    // The ink goes onto a copy, as m_picture has to stay without it: strokes can still be erased.
    QImage picture = m_picture;
    if (!m_ink.isNull())
        QPainter(&picture).drawImage(0, 0, m_ink);
    // Either the transition starts and its finished signal calls PageEntered, or it is called
    // here.
    if (!m_anim.RunTransition(screen, area.topLeft(), slide.transition, 1000 * slide.transitionSeconds, picture))
        PageEntered();
}

void CSlideShowView::PageEntered()
{
    // Paint now turns from the screen of the transition to m_picture and m_ink.
    update();
    for (const CDrawDoc *page : ShownPages())
        m_stage.PlayWhatStartsItself(*page);
    PrepareNeighbours();
}

void CSlideShowView::PrepareNeighbours()
{
    // The present page is in the list too, or Prepare would forget its picture. At either end of
    // the board a neighbour may be null.
    const QList<CDrawDoc *> pages{m_page, m_board.GetPage(Step(m_index, 1)), m_board.GetPage(Step(m_index, -1))};
    m_pictures.Prepare(pages);
    for (CDrawDoc *page : pages)
        for (CDrawDoc *each : {page, page ? m_board.GetAppliedMasterPage(page) : nullptr})
            if (each && !m_stillsAsked.contains(each)) {
                m_stillsAsked += each;
                m_stage.ReadStills(*each);
            }
}

void CSlideShowView::FilmChanged(CMovieObj &movie)
{
    if (m_stage.IsPlaying(movie) || !movie.IsMissing())
        return InvalObj(&movie);
    // Forgotten before TakePicture, which would otherwise get the old picture back.
    m_pictures.Forget(*movie.GetDocument()); // its file went while it played: the page shows through
    TakePicture();
    update();
}

// Its page was drawn with a black box in its place.
void CSlideShowView::StillRead(CMovieObj &movie)
{
    m_pictures.Forget(*movie.GetDocument());
    InvalObj(&movie);
    // During a transition this can wait: PageEntered prepares the neighbours when it is over.
    if (!m_anim.IsRunning())
        PrepareNeighbours();
}

void CSlideShowView::PlayPageSound()
{
    const CSlideShowInfo &slide = m_page->Settings().slide;
    // A page without a sound file leaves the sound of an earlier page playing. This setting ends
    // it, and then no new one starts.
    if (slide.stopPreviousSound)
        return m_pageSound.Stop();
    if (slide.soundFile.isEmpty())
        return;
    m_pageSound.Open(m_board.Sounds().GetSource(slide.soundFile, *m_page), GetFileName(slide.soundFile),
                     slide.repeatSound);
    m_pageSound.Play();
}

void CSlideShowView::TakePicture()
{
    const double ratio = devicePixelRatioF();
    // Comes before Get, as a changed size throws away all pictures drawn for the old one.
    m_pictures.SetScreen(size() * ratio);
    m_picture = m_pictures.Get(*m_page).convertToFormat(QImage::Format_RGB32);
    m_overFilms.clear();
    // The margin is rounded to whole device pixels, so that the picture is painted pixel for pixel
    // and not blurred. A screen of 1920 and a picture of 1441 pixels leave 239.5, which becomes
    // 240; at a ratio of 1.5 the origin is then 160.
    const QPointF margin((width() * ratio - m_picture.width()) / 2, (height() * ratio - m_picture.height()) / 2);
    m_transform.scale = m_picture.width() / ratio / m_page->GetExtent().width();
    m_transform.origin = QPointF(margin.toPoint()) / ratio;
    // Last, because the ink layer takes its size from the new picture and its scale from
    // m_transform.
    RenewInk();
}

void CSlideShowView::resizeEvent(QResizeEvent *)
{
    // Sizes may come before the first page does. A running transition is ended, since its screen
    // has the old size.
    if (m_page) {
        m_anim.Finish();
        TakePicture();
        PlaceBar();
    }
}

// ---- The bar, and what is told

// Nearer to the lower right corner than the buttons of the page allow.
void CSlideShowView::PlaceBar()
{
    m_bar->resize(m_bar->sizeHint());
    const int right = width() - m_bar->width() - barMargin, bottom = height() - m_bar->height() - barMargin;
    const auto isFree = [this](QPoint at) {
        const QRectF place(at, m_bar->size());
        for (const CDrawDoc *page : ShownPages())
            for (const CDrawObj *object : page->GetObjects())
                if (object->IsShown() && (object->IsActionButton() || object->HasHyperLinks()) &&
                    m_transform.toClient(object->GetBoundRect()).intersects(place))
                    return false;
        return true;
    };
    QPoint at(right, bottom);
    // Tries lower right, lower left and upper right. If all are taken, the bar stays at the last
    // one tried and covers what is there.
    for (const QPoint corner : {QPoint(right, bottom), QPoint(barMargin, bottom), QPoint(right, barMargin)})
        if (at = corner; isFree(corner))
            break;
    m_bar->move(at);
}

void CSlideShowView::ShowMessage(const QString &text)
{
    m_notice->setText(text);
    m_notice->adjustSize();
    m_notice->move((width() - m_notice->width()) / 2, barMargin);
    m_notice->show();
    m_notice->raise();
    m_noticeTimer.start(noticeFor);
}

QList<const CDrawDoc *> CSlideShowView::ShownPages() const
{
    // The page comes before its master, the upper layer first. ObjectAt searches in this order;
    // PaintFilm goes through it backwards to get the order of painting.
    QList<const CDrawDoc *> pages{m_page};
    if (const CDrawDoc *master = m_board.GetAppliedMasterPage(m_page))
        pages += master;
    return pages;
}

// ---- Painting

QImage CSlideShowView::TakeScreen()
{
    QImage screen(size() * devicePixelRatioF(), QImage::Format_RGB32);
    screen.setDevicePixelRatio(devicePixelRatioF());
    QPainter painter(&screen);
    Paint(painter, rect());
    painter.end();
    // The ratio was needed only to paint in the coordinates of the widget. ShowPage and the
    // transition count in plain pixels.
    screen.setDevicePixelRatio(1);
    return screen;
}

void CSlideShowView::Paint(QPainter &painter, const QRegion &area)
{
    // This screen already holds margins, page and ink, so nothing else is painted.
    if (m_anim.IsRunning()) {
        QImage screen = m_anim.GetScreen();
        screen.setDevicePixelRatio(devicePixelRatioF());
        painter.drawImage(0, 0, screen);
        return;
    }
    const QRectF place(m_transform.origin, QSizeF(m_picture.size()) / devicePixelRatioF());
    for (const QRect &margin : area - place.toRect())
        painter.fillRect(margin, Qt::black);
    if (m_picture.isNull())
        return;
    painter.drawImage(place, m_picture);
    if (!m_ink.isNull())
        painter.drawImage(place, m_ink);
    // Drawn from its points with every painting, so that a move need not build m_ink anew;
    // mouseReleaseEvent does that once. The clip keeps a stroke that runs over the edge of the
    // page off the margins.
    if (const CInkPenStroke *stroke = m_tool.GetStroke()) {
        painter.setClipRect(place, Qt::IntersectClip);
        painter.setTransform(m_transform.matrix(), true);
        stroke->Draw(painter);
    }
}

void CSlideShowView::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    Paint(painter, event->region());
}

void CSlideShowView::UpdatePage(const QRectF &area)
{
    // One pixel more on each side, for soft edges and rounding. An empty area means that nothing
    // changed.
    if (!area.isEmpty())
        update(QRectF(m_transform.toClient(area.topLeft()), m_transform.toClient(area.bottomRight()))
                   .toAlignedRect()
                   .adjusted(-1, -1, 1, 1));
}

void CSlideShowView::PaintAgain(QPainter &painter, const Rect &area, const CDrawObjList *objects) const
{
    // Without a list of objects, the whole page is painted with background and master; with one,
    // only those objects, over what the painter already holds. The painter has to count in pixels
    // of m_picture.
    PageOptions options;
    options.purpose = DrawContext::Purpose::Show;
    options.background = options.master = !objects;
    options.objects = objects;
    options.clip = area;
    const PainterState state(painter);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const QSizeF page = m_page->GetExtent(), pixels = m_picture.size(); // to a hair as the whole page was drawn
    // Whole pixels make the two quotients differ a little: a page of 297 by 210 in a height of
    // 1080 becomes 1527 wide, which gives 5.1414 across and 5.1429 down. The smaller one is taken
    // and the page centred.
    const double scale = std::min(pixels.width() / page.width(), pixels.height() / page.height());
    painter.translate(pixels.width() / 2, pixels.height() / 2);
    painter.scale(scale, scale);
    painter.translate(-page.width() / 2, -page.height() / 2);
    paintPage(painter, *m_page, options);
}

void CSlideShowView::InvalObj(const CDrawObj *object)
{
    // Objects of other pages may report changes too; they have no place in this picture.
    if (!m_page || m_picture.isNull() || !ShownPages().contains(object->GetDocument()))
        return;
    const Rect area = object->GetBoundRect();
    QPainter painter(&m_picture);
    if (object->IsMovieObject()) {
        PaintFilm(painter, *object, area);
    } else {
        // The changed object may be part of a picture kept for what lies above a film.
        m_overFilms.clear();
        PaintAgain(painter, area);
    }
    UpdatePage(area.toRectF());
}

// It hides what lies below. All above it is one picture for all its frames.
void CSlideShowView::PaintFilm(QPainter &painter, const CDrawObj &film, const Rect &area)
{
    CDrawObjList self, above;
    const QList<const CDrawDoc *> pages = ShownPages();
    // Goes in the order of painting, from the master up. What comes before the film is left out
    // because self is still empty; what comes after it and touches its area belongs above.
    for (auto page = pages.rbegin(); page != pages.rend(); ++page)
        for (CDrawObj *each : (*page)->GetObjects()) {
            if (each == &film)
                self.append(each);
            else if (!self.isEmpty() && area.intersects(each->GetBoundRect()))
                above.append(each);
        }
    PaintAgain(painter, area, &self);
    if (above.isEmpty())
        return;
    QImage &over = m_overFilms[&film];
    // Painted for the first frame only. TakePicture and changes of other objects clear these
    // pictures, and the next frame makes a new one.
    if (over.isNull()) {
        over = QImage(m_picture.size(), QImage::Format_ARGB32_Premultiplied);
        over.fill(Qt::transparent);
        QPainter once(&over);
        PaintAgain(once, area, &above);
    }
    const double scale = m_transform.scale * devicePixelRatioF();
    const QRectF place = area.normalized().toRectF();
    // A film may stand out over the edge of the page, so the area is cut to the picture.
    const QRect pixels = QRectF(place.topLeft() * scale, place.size() * scale).toAlignedRect() & over.rect();
    painter.drawImage(pixels.topLeft(), over, pixels);
}

// ---- Ink

void CSlideShowView::RenewInk()
{
    // A null image stands for no ink, and spares Paint a layer that is empty.
    m_ink = {};
    if (!HasInk())
        return;
    m_ink = QImage(m_picture.size(), QImage::Format_ARGB32_Premultiplied);
    m_ink.fill(Qt::transparent);
    QPainter painter(&m_ink);
    const double scale = m_transform.scale * devicePixelRatioF();
    painter.scale(scale, scale);
    m_page->GetInkStrokes().RenderAll(painter);
}

void CSlideShowView::InkChanged(const QRectF &area)
{
    // What is erased is still in m_ink, so the layer is built anew, and the eraser on the bar goes
    // off with the last stroke. While writing, painting the area is enough.
    if (m_tool.GetMode() == InkMode::Eraser && !area.isEmpty()) {
        RenewInk();
        UpdateTools();
    }
    UpdatePage(area);
}

void CSlideShowView::SetInkPenType(InkMode mode)
{
    m_tool.SetInkPenType(mode);
    UpdateTools();
}

void CSlideShowView::SetInkWidth(double points)
{
    m_tool.SetWidth(points);
    UpdateTools();
}

void CSlideShowView::SetInkColor(const QColor &color)
{
    m_tool.SetColor(color);
    UpdateTools();
}

void CSlideShowView::EraseAllInk()
{
    m_page->GetInkStrokes().clear();
    RenewInk();
    UpdateTools();
    update();
}

// The pointer is the tip of the pen.
void CSlideShowView::UpdateTools()
{
    m_bar->ShowPen(m_tool.GetMode(), m_tool.GetColor(), HasInk());
    if (m_tool.GetMode() == InkMode::Arrow) {
        if (cursor().shape() != Qt::BlankCursor) // until it moves again
            setCursor(Qt::ArrowCursor);
        return;
    }
    if (m_tool.GetMode() == InkMode::Eraser)
        return setCursor(MakePointer(Icon(u"eraser"_s).pixmap(24, 24), {6, 20}));
    // Two points almost in one place give a dot as wide as the pen, painted like a real stroke.
    CInkPenStroke tip(m_tool.GetMode(), m_tool.GetWidth(), m_tool.GetColor());
    tip.AddPoint({0, 0});
    tip.AddPoint({0.1, 0});
    const QRectF bounds = tip.ComputeBounds();
    // A tip of 3 pixels still gets a pointer of 8, so that it can be seen. The drawing itself is
    // not scaled down, so a tip wider than 64 is cut at the edges.
    const int side = std::clamp(qCeil(bounds.width() * m_transform.scale), 8, largestPen);
    QPixmap pixmap(QSize(side, side) * devicePixelRatioF());
    pixmap.setDevicePixelRatio(devicePixelRatioF());
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.translate(side / 2.0, side / 2.0);
    painter.scale(m_transform.scale, m_transform.scale);
    tip.Draw(painter);
    painter.end();
    setCursor(MakePointer(pixmap, {side / 2.0, side / 2.0}));
}

// ---- Pointer and keys

CDrawObj *CSlideShowView::ObjectAt(QPoint at) const
{
    for (const CDrawDoc *page : ShownPages()) {
        const CDrawObjList &objects = page->GetObjects();
        // Searches from the top down. A linked group answers for its members. The first object
        // that can be clicked is the hit; a text that cannot lets the search go on below it, and
        // anything else hides what is below and ends the search with null, which counts as a click
        // on the page.
        for (auto object = objects.rbegin(); object != objects.rend(); ++object) {
            if (!(*object)->IsShown() || !(*object)->HitInside(at, this))
                continue;
            CDrawObj *group = (*object)->GetTopGroup();
            CDrawObj *hit = group && group->HasHyperLinks() ? group : *object;
            if (hit->HasHyperLinks() || hit->IsActionButton() || hit->IsSoundObject() || hit->IsMovieObject())
                return hit;
            if (!hit->IsTextObject()) // texts may stand on a button
                return nullptr;
        }
    }
    return nullptr;
}

void CSlideShowView::mousePressEvent(QMouseEvent *event)
{
    m_bar->PointerMoved(event->position().toPoint());
    if (event->button() != Qt::LeftButton || !m_page || m_follows)
        return;
    // m_held stays false here, so the release of this click does nothing either.
    if (m_anim.IsRunning()) // a click in haste; one that turned another page would turn too many
        return m_anim.Finish();
    m_held = true;
    if (m_tool.GetMode() != InkMode::Arrow)
        return InkChanged(m_tool.Press(*m_page, m_transform.toDocF(event->position()), eraserReach * UnitsPerPixel()));
    const QPoint at = m_transform.toDoc(event->position());
    // Remembered for the release, which counts as a click only on the same object.
    m_pressed = ObjectAt(at);
    if (!m_pressed)
        return;
    if (const CObjAction &action = m_pressed->Action(); m_pressed->IsActionButton() && action.enabled)
        m_stage.PlaySound(m_board.Sounds().GetSource(action.soundFile, *m_page), GetFileName(action.soundFile));
    m_pressed->OnShowPress(this, at);
}

// Pages turn and switches change with every click. A film or a link is meant once, however often it is clicked.
void CSlideShowView::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt sends the second press of a quick pair as a double click. It is passed on as a press for
    // pens, buttons and the bare page; on a film or link it is dropped, and as m_held stays false
    // the release is too.
    const bool points = m_tool.GetMode() == InkMode::Arrow && m_page;
    const CDrawObj *object = points ? ObjectAt(m_transform.toDoc(event->position())) : nullptr;
    if (!object || object->IsActionButton())
        mousePressEvent(event);
}

void CSlideShowView::mouseMoveEvent(QMouseEvent *event)
{
    if (m_held && m_tool.GetMode() != InkMode::Arrow)
        return InkChanged(m_tool.Move(m_transform.toDocF(event->position())));
    m_pointerRests.start();
    m_bar->PointerMoved(event->position().toPoint());
    if (m_tool.GetMode() == InkMode::Arrow && m_page && !m_held)
        setCursor(ObjectAt(m_transform.toDoc(event->position())) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void CSlideShowView::mouseReleaseEvent(QMouseEvent *event)
{
    // Without a press that was taken, the release is not ours.
    if (event->button() != Qt::LeftButton || !std::exchange(m_held, false))
        return;
    if (m_tool.GetMode() != InkMode::Arrow) {
        // Release comes before RenewInk, which then draws the stroke in its final form, or without
        // it if it was only a click.
        const QRectF written = m_tool.Release();
        RenewInk();
        UpdateTools();
        return UpdatePage(written);
    }
    const QPoint at = m_transform.toDoc(event->position());
    CDrawObj *pressed = std::exchange(m_pressed, nullptr);
    if (!pressed) {
        // Reached only if both press and release met no object, so dragging onto a link does not
        // turn the page.
        if (!ObjectAt(at) && m_page->Settings().slide.advanceOnClick)
            ShowNextSlidePage();
    } else if (ObjectAt(at) == pressed) {
        Click(*pressed, at, event->modifiers() & Qt::AltModifier);
    } else {
        pressed->OnSlideShowChange(this); // let go beside it
        if (auto *button = dynamic_cast<CHyperLinkImgBtn *>(pressed))
            button->Refresh();
    }
}

void CSlideShowView::Click(CDrawObj &object, QPoint at, bool withoutSwitching)
{
    if (auto *media = dynamic_cast<CMMediaObj *>(&object); media && !object.HasHyperLinks())
        return m_stage.Toggle(*media);
    const auto *button = dynamic_cast<const CHyperLinkImgBtn *>(&object);
    const bool isSwitch = button && button->IsSwitch();
    if (!isSwitch) {
        if (!button) {
            emit linkClicked(&object);
            return;
        }
        // Blocks clicks, keys, wheel and m_advance while the button is seen pressed. Escape and
        // closing still work, hence the look at m_ending afterwards. The object is held by
        // reference and has to live until then.
        m_follows = true;
        QTimer::singleShot(staysPressed, this, [this, &object, at] {
            m_follows = false;
            if (m_ending)
                return;
            object.OnShowRelease(this, at);
            emit linkClicked(&object);
        });
        return;
    }
    // Read before the switch changes. Its link is followed when it goes on, not when it goes off;
    // with withoutSwitching it is followed either way and the switch stays as it is.
    const bool wasOn = m_board.SlideLog().HasButtonEntry(object);
    if (!withoutSwitching) {
        m_board.ReleaseExclusiveGroup(object);
        object.OnShowRelease(this, at);
        SwitchesChanged(object);
    }
    if ((!wasOn || withoutSwitching) && object.HasHyperLinks())
        emit linkClicked(&object);
}

// One choice may show in several places: it releases others, and switches of one product are on together.
void CSlideShowView::SwitchesChanged(const CDrawObj &clicked)
{
    // The page of the clicked switch is in the set from the start, whatever Refresh reports.
    QSet<CDrawDoc *> changed{clicked.GetDocument()};
    for (CDrawDoc *page : m_board.GetPages())
        for (CDrawObj *object : page->GetObjects())
            if (auto *button = dynamic_cast<CHyperLinkImgBtn *>(object); button && button->Refresh()) {
                button->Invalidate(this);
                changed += button->GetDocument();
            }
    // InvalObj patches only the picture on the screen; those kept for turning back and forth would
    // still show the old switches.
    for (const CDrawDoc *page : changed)
        m_pictures.Forget(*page);
    PrepareNeighbours();
}

// A notch turns a page. Turning on does not end the show: that would come as a surprise.
void CSlideShowView::wheelEvent(QWheelEvent *event)
{
    event->accept();
    if (m_held || m_follows || m_anim.IsRunning()) {
        m_wheelTurn = 0; // one page at a time, however long a touch pad goes on
        return;
    }
    // Small steps of a touch pad add up: 40, 40 and 40 make the 120 of one notch and turn a page.
    // Turning back in between takes away from the sum.
    m_wheelTurn += event->angleDelta().y();
    if (std::abs(m_wheelTurn) < QWheelEvent::DefaultDeltasPerStep)
        return;
    // Above 0 means away from the user, which goes back. The sum starts at 0 again after each
    // page.
    if (std::exchange(m_wheelTurn, 0) > 0)
        ShowPrevSlidePage();
    else if (Step(m_index, 1) <= m_board.GetLastSlidePage())
        ShowNextSlidePage();
}

void CSlideShowView::contextMenuEvent(QContextMenuEvent *event)
{
    if (!m_held && !m_anim.IsRunning())
        emit menuWanted(event->globalPos());
}

void CSlideShowView::keyPressEvent(QKeyEvent *event)
{
    // Comes before the other tests, so that Escape works during a transition or while a button is
    // seen pressed.
    if (!m_held && event->key() == Qt::Key_Escape)
        return End();
    // A key held down turns one page per transition, while a fresh press cuts the transition short
    // in ShowPage.
    if (m_held || m_follows || (event->isAutoRepeat() && m_anim.IsRunning()))
        return;
    switch (event->key()) {
    case Qt::Key_Space:
    case Qt::Key_Right:
    case Qt::Key_PageDown:
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return ShowNextSlidePage();
    case Qt::Key_Left:
    case Qt::Key_PageUp:
    case Qt::Key_Backspace:
        return ShowPrevSlidePage();
    case Qt::Key_Home:
        return ShowFirstSlidePage();
    case Qt::Key_End:
        return ShowLastSlidePage();
    case Qt::Key_F1:
        emit helpWanted();
        return;
    default:
        break;
    }
}
