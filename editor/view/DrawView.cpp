#include "editor/view/DrawView.h"

#include "common/Look.h"
#include "editor/dialogs/ObjectDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/export/Printing.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/Snapping.h"

#include <QApplication>
#include <QDesktopServices>
#include <QFileDialog>
#include <QMessageBox>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyleHints>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr std::array zoomSteps{1600., 1200., 700., 600., 500., 400., 300., 200., 100., 75.,
                               66.7,  50.,   33.3, 25.,  20.,  16.7, 14.,  12.,  8.33, 6.25};
constexpr double fitMargin = 100; // board units around a fitted page
constexpr int guideMenu = 42;
constexpr int qualityDelay = 300; // milliseconds after the last scrolling

} // namespace

// While objects are dragged, the rest of the page is two pictures: what lies below them and what lies above.
struct CDrawView::DragLayers
{
    QPixmap below, above;
    CDrawObjList moving;
    ViewTransform transform; // of the pictures; another one makes them stale
};

CDrawView::CDrawView(CMultiDoc &board, ToolBox &tools, QWidget *parent)
    : QAbstractScrollArea(parent), m_board(board), m_tools(tools), m_guides(*this)
{
    setFrameShape(NoFrame);
    viewport()->setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    setAcceptDrops(true);
    m_qualityTimer.setSingleShot(true);
    connect(&m_qualityTimer, &QTimer::timeout, this, [this] {
        m_draft = false;
        viewport()->update();
    });
    connect(&m_caretTimer, &QTimer::timeout, this, &CDrawView::BlinkCaret);
    connect(&m_tools, &ToolBox::toolAboutToChange, this, [this] {
        if (m_tools.Current().IsBusy())
            GiveUpTool();
    });
    connect(&m_tools, &ToolBox::toolChanged, this, [this] {
        UpdateCursor();
        emit statusText(m_tools.Current().GetPrompt());
        viewport()->update();
    });
    connect(&m_board, &CMultiDoc::pageAboutToBeRemoved, this, [this](CDrawDoc *page) {
        if (page == m_page)
            SetPage(nullptr);
    });
}

CDrawView::~CDrawView()
{
    GiveUpTool(); // tools are shared by all views and must not keep this one's objects
}

// ---- Page

void CDrawView::SetPage(CDrawDoc *page)
{
    if (page == m_page)
        return;
    if (m_page) {
        GiveUpTool();
        EndEditing();
        CloseOpenGroups();
        ClearSelection();
        m_page->disconnect(this);
        m_guides.DeselectAll();
    }
    m_construction.reset();
    m_drag.reset();
    m_page = page;
    if (page) {
        RenewDateFrames(*page);
        connect(page, &CDrawDoc::areaChanged, this, [this](const Rect &area) { InvalRect(area); });
        connect(page, &CDrawDoc::objectChanged, this, [this](CDrawObj *object) {
            InvalObj(object);
            if (IsSelected(object))
                emit selectionChanged();
        });
        connect(page, &CDrawDoc::objectAboutToBeRemoved, this, &CDrawView::ForgetObject);
        connect(page, &CDrawDoc::objectsChanged, viewport(), qOverload<>(&QWidget::update));
        connect(page, &CDrawDoc::settingsChanged, this, [this] {
            UpdateScrollSizes();
            viewport()->update();
        });
    }
    if (m_fit != Fit::None)
        FitPage(m_fit);
    else
        UpdateScrollSizes();
    viewport()->update();
    emit pageChanged(page);
    emit selectionChanged();
}

void CDrawView::ForgetObject(CDrawObj *object)
{
    InvalObj(object);
    if (m_selection.removeAll(object))
        emit selectionChanged();
    if (m_drag)
        m_drag->moving.removeAll(object);
}

// ---- Selection

void CDrawView::Select(CDrawObj *object, bool add)
{
    if (!add)
        ClearSelection();
    if (!object || !object->IsShown())
        return;
    if (IsSelected(object)) {
        Deselect(object);
        return;
    }
    // Protected and free objects never mix, so that a command means the same for all that is selected.
    for (const CDrawObj *other : m_selection) {
        if (other->IsProtected() != object->IsProtected())
            return;
    }
    m_selection.append(object);
    object->OnListMembership(true);
    InvalObj(object);
    emit selectionChanged();
}

void CDrawView::Select(const CDrawObjList &objects)
{
    ClearSelection();
    const bool someFree = !objects.isEmpty() && !objects.All(&CDrawObj::IsProtected);
    for (CDrawObj *object : objects) {
        if (!IsSelected(object) && !(someFree && object->IsProtected()))
            Select(object, true);
    }
}

void CDrawView::Deselect(CDrawObj *object)
{
    if (!m_selection.contains(object))
        return;
    InvalObj(object);
    m_selection.removeAll(object);
    object->OnListMembership(false);
    emit selectionChanged();
}

void CDrawView::ClearSelection()
{
    if (m_selection.isEmpty())
        return;
    for (CDrawObj *object : m_selection)
        InvalObj(object);
    const CDrawObjList former = std::exchange(m_selection, {});
    for (CDrawObj *object : former)
        object->OnListMembership(false);
    emit selectionChanged();
}

void CDrawView::NotifySelectionChanged()
{
    emit selectionChanged();
}

void CDrawView::SelectInRect(const Rect &area, bool add)
{
    if (!m_page)
        return;
    CDrawObjList found = add ? m_selection : CDrawObjList();
    const bool partly = m_board.DefaultAttributes().selectionMode == 1;
    for (CDrawObj *object : m_page->GetObjects()) {
        if (object->IsShown() && !object->IsProtected() && !object->IsGrouped() && !object->HasOwner() &&
            (partly ? object->Intersects(area) : object->IsInRect(area)) && !found.contains(object))
            found.append(object);
    }
    Select(found);
}

CDrawObj *CDrawView::ObjectAt(QPoint at, bool groups) const
{
    if (!m_page)
        return nullptr;
    const CDrawObjList &objects = m_page->GetObjects();
    for (auto it = objects.crbegin(); it != objects.crend(); ++it) {
        if ((*it)->IsShown() && !(*it)->IsGrouped() && (groups || !(*it)->IsGroup()) && (*it)->HitInside(at, this))
            return *it;
    }
    return nullptr;
}

CDrawObj *CDrawView::NextNearest(const CDrawObjList &among)
{
    CDrawObj *current = GetSingleSelection();
    if (!current)
        return nullptr;
    const bool stale = !m_nearestOrder.contains(current->GetId()) || m_nearestOrder.size() != among.size();
    if (stale) {
        const QPoint from = current->GetPositionRef().center();
        CDrawObjList sorted = among;
        std::stable_sort(sorted.begin(), sorted.end(), [from](const CDrawObj *a, const CDrawObj *b) {
            const auto distance = [from](const CDrawObj *o) {
                const QPoint by = o->GetPositionRef().center() - from;
                return int(std::hypot(by.x(), by.y()));
            };
            return distance(a) < distance(b);
        });
        m_nearestOrder.clear();
        for (const CDrawObj *object : sorted)
            m_nearestOrder.append(object->GetId());
    }
    const qsizetype next = (std::max<qsizetype>(m_nearestOrder.indexOf(current->GetId()), 0) + 1) %
                           m_nearestOrder.size();
    return m_page->FindObject(m_nearestOrder[next]);
}

// ---- Undo

void CDrawView::PushUndo(UndoScope scope)
{
    EditPlace place{m_page, {}};
    for (const CDrawObj *object : m_selection)
        place.selection.append(object->GetId());
    m_board.Undo().Push(place, scope, m_board.DefaultAttributes().undoDepth);
    m_board.SetModifiedFlag();
}

void CDrawView::DropUndo()
{
    m_board.Undo().DropLast();
}

void CDrawView::UndoRedo(bool redo)
{
    EndEditing();
    EditPlace now{m_page, {}};
    for (const CDrawObj *object : m_selection)
        now.selection.append(object->GetId());
    m_selection.clear(); // the step brings other objects with the same ids
    if (const std::optional<EditPlace> place = m_board.Undo().UndoRedo(now, redo))
        ApplyPlace(*place);
    else
        ApplyPlace(now);
}

void CDrawView::ApplyPlace(const EditPlace &place)
{
    m_guides.DeselectAll();
    SetPage(place.page);
    m_selection.clear();
    if (m_page) {
        for (const quint16 id : place.selection) {
            if (CDrawObj *object = m_page->FindObject(id))
                m_selection.append(object);
        }
    }
    viewport()->update();
    emit selectionChanged();
}

// ---- Zoom and scrolling. The page lies in the middle of an area three pages wide and high.

double CDrawView::GetFitZoom(QSizeF doc) const
{
    const double perUnit = ViewTransform::scaleFor(100, logicalDpiX());
    return std::min(viewport()->width() / (perUnit * (doc.width() + 2 * fitMargin)),
                    viewport()->height() / (perUnit * (doc.height() + 2 * fitMargin))) *
           100;
}

void CDrawView::SetZoom(double percent)
{
    SetZoomAt(percent, QRectF(viewport()->rect()).center());
}

void CDrawView::SetZoomAt(double percent, QPointF client)
{
    m_fit = Fit::None;
    const QPointF doc = ClientToDoc(client);
    m_zoomBefore = m_zoom;
    m_zoomAfter = 0;
    m_zoom = std::clamp(percent, minZoom, maxZoom);
    UpdateScrollSizes();
    ScrollBy((DocToClient(doc) - client).toPoint());
    m_draft = true;
    m_qualityTimer.start(qualityDelay);
    viewport()->update();
    emit zoomChanged(m_zoom);
}

void CDrawView::ZoomBack()
{
    const double left = m_zoom;
    SetZoom(m_zoomBefore);
    m_zoomBefore = 0;
    m_zoomAfter = left;
}

void CDrawView::ZoomStepAt(int direction, QPointF client)
{
    double next = m_zoom;
    if (direction > 0) {
        for (const double step : zoomSteps) {
            if (step > m_zoom + 0.01)
                next = step;
        }
    } else {
        const auto step = std::find_if(zoomSteps.begin(), zoomSteps.end(),
                                       [this](double s) { return s < m_zoom - 0.01; });
        next = step == zoomSteps.end() ? minZoom : *step;
    }
    SetZoomAt(next, client);
}

void CDrawView::ZoomIn()
{
    ZoomStepAt(1, QRectF(viewport()->rect()).center());
}

void CDrawView::ZoomOut()
{
    ZoomStepAt(-1, QRectF(viewport()->rect()).center());
}

void CDrawView::FitPage(Fit how)
{
    if (!m_page)
        return;
    QRectF area(QPointF(), QSizeF(m_page->GetExtent()));
    if (how == Fit::Selection && !m_selection.isEmpty())
        area = m_selection.GetUnionRect().normalized().toRectF();
    QSizeF size = area.size();
    if (how == Fit::Width)
        size.setHeight(1);
    if (how == Fit::Height)
        size.setWidth(1);
    m_zoom = std::clamp(GetFitZoom(size), minZoom, maxZoom);
    UpdateScrollSizes();
    CenterOn(area.center());
    m_fit = how;
    viewport()->update();
    emit zoomChanged(m_zoom);
}

void CDrawView::ZoomToRect(const QRectF &doc)
{
    const double perUnit = ViewTransform::scaleFor(100, logicalDpiX());
    m_fit = Fit::None;
    m_zoom = std::clamp(100 * std::min(viewport()->width() / (perUnit * std::max(doc.width(), 1.0)),
                                       viewport()->height() / (perUnit * std::max(doc.height(), 1.0))),
                        minZoom, maxZoom);
    UpdateScrollSizes();
    CenterOn(doc.center());
    viewport()->update();
    emit zoomChanged(m_zoom);
}

void CDrawView::CenterOn(QPointF doc)
{
    ScrollBy((DocToClient(doc) - QRectF(viewport()->rect()).center()).toPoint());
}

void CDrawView::ScrollBy(QPoint pixels)
{
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + pixels.x());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + pixels.y());
}

void CDrawView::UpdateScrollSizes()
{
    const QSize extent = m_page ? m_page->GetExtent() : QSize();
    const double scale = ViewTransform::scaleFor(m_zoom, logicalDpiX());
    const auto apply = [](QScrollBar *bar, double page, int window) {
        const int total = std::max(qRound(3 * page), window);
        const double middle = bar->maximum() > 0 ? double(bar->value()) / bar->maximum() : 0.5;
        bar->setPageStep(window);
        bar->setSingleStep(std::max(window / 20, 10));
        bar->setRange(0, total - window);
        bar->setValue(qRound(middle * bar->maximum()));
    };
    {
        const QSignalBlocker horizontal(horizontalScrollBar()), vertical(verticalScrollBar());
        apply(horizontalScrollBar(), extent.width() * scale, viewport()->width());
        apply(verticalScrollBar(), extent.height() * scale, viewport()->height());
    }
    UpdateTransform();
}

void CDrawView::UpdateTransform()
{
    const QSize extent = m_page ? m_page->GetExtent() : QSize();
    m_transform.scale = ViewTransform::scaleFor(m_zoom, logicalDpiX());
    const auto origin = [](const QScrollBar *bar, double page) {
        return (bar->maximum() + bar->pageStep() - page) / 2 - bar->value();
    };
    m_transform.origin = QPointF(origin(horizontalScrollBar(), extent.width() * m_transform.scale),
                                 origin(verticalScrollBar(), extent.height() * m_transform.scale));
    emit viewportChanged();
}

void CDrawView::scrollContentsBy(int dx, int dy)
{
    UpdateTransform();
    viewport()->scroll(dx, dy);
    m_draft = true;
    m_qualityTimer.start(qualityDelay);
}

void CDrawView::resizeEvent(QResizeEvent *event)
{
    QAbstractScrollArea::resizeEvent(event);
    if (m_fit != Fit::None)
        FitPage(m_fit);
    else
        UpdateScrollSizes();
}

QRectF CDrawView::VisibleArea() const
{
    return m_transform.toDoc(QRectF(viewport()->rect()));
}

QPoint CDrawView::VisibleMiddle() const
{
    const QRectF page(QPointF(), m_page ? QSizeF(m_page->GetExtent()) : QSizeF());
    const QRectF seen = VisibleArea() & page;
    return (seen.isEmpty() ? page : seen).center().toPoint();
}

// ---- Editing in place, and objects under construction

CDrawObj *CDrawView::GetEditedObject() const
{
    for (CDrawObj *object : m_selection) {
        if (object->IsEditing())
            return object;
    }
    return nullptr;
}

void CDrawView::ShowPrintableArea(bool on)
{
    m_printableAreaShown = on;
    viewport()->update();
}

SnapSettings CDrawView::GetSnapSettings() const
{
    const CProfileInfo &options = m_board.DefaultAttributes();
    return {options.snapToGrid, options.snapToGuides, options.snapToPaper, options.snapToObjects};
}

void CDrawView::SetSnapSettings(const SnapSettings &settings)
{
    CProfileInfo &options = m_board.DefaultAttributes();
    options.snapToGrid = settings.toGrid;
    options.snapToGuides = settings.toGuides;
    options.snapToPaper = settings.toPaper;
    options.snapToObjects = settings.toObjects;
}

bool CDrawView::IsCropping() const
{
    return m_cropping && GetSingleSelection() && GetSingleSelection()->IsImage();
}

// A selected text box or shape takes the first character that is typed.
CDrawObj *CDrawView::GetTypingTarget() const
{
    CDrawObj *edited = GetEditedObject();
    return edited || m_selection.size() != 1 ? edited : m_selection.first();
}

void CDrawView::EndEditing()
{
    CDrawObj *object = GetEditedObject();
    if (!object)
        return;
    CDrawObj *remaining = object->EndEdit(this);
    if (!remaining)
        return;
    const bool fresh = remaining->IsNewText();
    remaining->SetEditMode(false);
    if (fresh && !remaining->AcceptNewContent(this, -1)) {
        remaining->Delete();
        DropUndo(); // nothing was made after all
        return;
    }
    InvalObj(remaining);
    emit selectionChanged();
}

void CDrawView::CloseOpenGroups()
{
    if (!m_page || m_page->CloseOpenGroup().isEmpty())
        return;
    ClearSelection();
    viewport()->update();
}

void CDrawView::SetUnderConstruction(std::unique_ptr<CDrawObj> object)
{
    m_construction = std::move(object);
    viewport()->update();
}

CDrawObj *CDrawView::PlaceUnderConstruction(QPoint at)
{
    return m_construction ? PutIntoPage(std::move(m_construction), at) : nullptr;
}

CDrawObj *CDrawView::PutIntoPage(std::unique_ptr<CDrawObj> object, QPoint at)
{
    if (!m_page || !object)
        return nullptr;
    PushUndo();
    CDrawObj *placed = m_page->Add(std::move(object));
    Select(placed);
    placed->OnPlaced(this, at);
    return placed;
}

// ---- What objects ask of the editor

QPoint CDrawView::SnapPoint(QPoint at) const
{
    return m_page && m_snapping && !(m_modifiers & Qt::AltModifier) ? Snapping(*this).Point(at) : at;
}

Rect CDrawView::SnapRect(const Rect &rect) const
{
    return m_page && m_snapping && !(m_modifiers & Qt::AltModifier) ? Snapping(*this).Moved(rect) : rect;
}

QPoint CDrawView::CursorPosition() const
{
    return m_transform.toDoc(viewport()->mapFromGlobal(QCursor::pos()));
}

void CDrawView::InvalObj(const CDrawObj *object)
{
    if (object)
        InvalRect(object->GetBoundRect(this));
}

void CDrawView::InvalRect(const Rect &area)
{
    // Lines may reach over their bounds by half a pixel, handles by their size.
    viewport()->update(m_transform.toClient(area.normalized()).toAlignedRect().adjusted(-8, -8, 8, 8));
}

void CDrawView::ShowMessage(const QString &text)
{
    QMessageBox::information(this, QApplication::applicationDisplayName(), text);
}

bool CDrawView::Confirm(const QString &question)
{
    return QMessageBox::question(this, QApplication::applicationDisplayName(), question) == QMessageBox::Yes;
}

std::optional<QString> CDrawView::ChooseFile(const FileQuestion &question)
{
    const QString start = QDir(question.folder).filePath(question.name);
    const QString filters = question.filters.join(u";;"_s);
    const QString path = question.mode == FileQuestion::Open
                             ? QFileDialog::getOpenFileName(this, question.title, start, filters)
                             : QFileDialog::getSaveFileName(this, question.title, start, filters);
    return path.isEmpty() ? std::nullopt : std::optional(path);
}

bool CDrawView::EditProperties(CDrawObj *object)
{
    emit propertiesWanted(object);
    return true;
}

bool CDrawView::EditText(CDrawObj *object)
{
    emit textDialogWanted(object);
    return true;
}

bool CDrawView::EditSpecially(CDrawObj *object, QPoint at)
{
    return EditObjectSpecially(*this, *object, at);
}

void CDrawView::OpenExternally(const QString &target)
{
    QDesktopServices::openUrl(QUrl::fromUserInput(target, {}, QUrl::AssumeLocalFile));
}

// ---- Painting

static PageOptions paintOptions()
{
    const DisplaySwitches &display = DisplaySwitches::Get();
    PageOptions options;
    options.purpose = display.cleanCopy ? DrawContext::Purpose::Export : DrawContext::Purpose::Screen;
    options.fullQuality = !display.fast;
    options.oleObjects = display.oleObjects;
    return options;
}

void CDrawView::BeginDrag(const CDrawObjList &moving)
{
    if (!m_page || moving.isEmpty())
        return;
    const CDrawObjList &all = m_page->GetObjects();
    const bool framesOnly = m_board.DefaultAttributes().draftDrawing; // the objects wait where they are
    const auto moves = [&](CDrawObj *object) {
        if (framesOnly)
            return false;
        return moving.contains(object) || std::any_of(moving.begin(), moving.end(), [&](CDrawObj *m) {
                   return m->OwnsGroupId(object->GetParentId());
               });
    };
    CDrawObjList below, above, dragged;
    for (CDrawObj *object : all)
        (moves(object) ? dragged : dragged.isEmpty() ? below : above).append(object);
    auto layers = std::make_unique<DragLayers>();
    const auto paint = [&](QPixmap &picture, const CDrawObjList &objects, bool background) {
        picture = QPixmap(viewport()->size() * devicePixelRatioF());
        picture.setDevicePixelRatio(devicePixelRatioF());
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        if (background)
            painter.fillRect(viewport()->rect(), lookColours().desk);
        painter.setTransform(m_transform.matrix(), true);
        PageOptions options = paintOptions();
        options.background = options.master = background;
        options.objects = &objects;
        options.clip = Rect::around(VisibleArea());
        paintPage(painter, *m_page, options);
    };
    paint(layers->below, below, true);
    if (!above.isEmpty())
        paint(layers->above, above, false);
    layers->moving = dragged;
    layers->transform = m_transform;
    m_drag = std::move(layers);
}

void CDrawView::EndDrag()
{
    if (m_drag) {
        m_drag.reset();
        viewport()->update();
    }
}

void CDrawView::PaintPage(QPainter &painter, const QRect &area) const
{
    const QRectF page = m_transform.toClient(Rect({}, m_page->GetExtent()));
    // A soft shadow: the only one there is, so that the page lies on the desk.
    for (int i = 1; i <= 4; ++i)
        painter.fillRect(page.adjusted(i, i, i, i), QColor(0, 0, 0, 18));
    PageOptions options = paintOptions();
    options.clip = Rect::around(m_transform.toDoc(QRectF(area.adjusted(-2, -2, 2, 2))));
    painter.save();
    painter.setTransform(m_transform.matrix(), true);
    paintPage(painter, *m_page, options);
    painter.restore();
}

void CDrawView::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    const QRect area = event->rect();
    painter.setClipRegion(event->region());
    if (!m_page) {
        painter.fillRect(area, lookColours().desk);
        return;
    }
    const bool dragging = m_drag && m_drag->transform.origin == m_transform.origin &&
                          m_drag->transform.scale == m_transform.scale;
    if (dragging) {
        painter.drawPixmap(0, 0, m_drag->below);
        painter.save();
        painter.setTransform(m_transform.matrix(), true);
        PageOptions options = paintOptions();
        options.background = options.master = false;
        options.objects = &m_drag->moving;
        options.clip = Rect::around(m_transform.toDoc(QRectF(area)));
        paintPage(painter, *m_page, options);
        painter.restore();
        if (!m_drag->above.isNull())
            painter.drawPixmap(0, 0, m_drag->above);
    } else {
        painter.fillRect(area, lookColours().desk);
        PaintPage(painter, area);
    }
    PaintOverlay(painter);
    if (GetEditedObject() && !m_caretTimer.isActive())
        ShowCaret();
}

// What only helps while editing: guide lines, the object being drawn, selection frames with handles, the tool's marks.
void CDrawView::PaintOverlay(QPainter &painter) const
{
    if (!DisplaySwitches::Get().cleanCopy)
        m_guides.Draw(painter);
    if (m_printableAreaShown) {
        painter.setPen(QPen(lookColours().softText, 1, Qt::DashLine));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(m_transform.matrix().mapRect(QRectF(PrintableArea(*m_page).toRectF())));
    }
    if (m_construction) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setTransform(m_transform.matrix(), true);
        m_construction->Layout();
        DrawContext context(painter);
        m_construction->Draw(context);
        painter.restore();
    }
    painter.save();
    painter.setTransform(m_transform.matrix(), true);
    for (const CDrawObj *object : m_selection)
        object->DrawSelectionFrame(painter, *this);
    if (const CDrawObj *edited = GetEditedObject(); edited && m_caretShown)
        edited->DrawCaret(painter);
    painter.restore();
    if (m_dropTarget) {
        painter.setPen(QPen(lookColours().accent, 2));
        painter.drawRect(m_transform.matrix().mapRect(QRectF(m_dropTarget->GetDisplayRect().normalized().toRectF())));
    }
    m_tools.Current().Paint(painter, *this);
}

// ---- Events

ToolEvent CDrawView::MakeEvent(const QPointF &client, const QInputEvent &event, Qt::MouseButtons buttons)
{
    m_modifiers = event.modifiers();
    return {m_transform.toDoc(client), client, event.modifiers(), buttons, event.timestamp()};
}

void CDrawView::ShowCaret()
{
    if (!m_caretShown)
        BlinkCaret();
    const int flash = QGuiApplication::styleHints()->cursorFlashTime();
    if (flash > 0 && GetEditedObject())
        m_caretTimer.start(flash / 2);
}

void CDrawView::BlinkCaret()
{
    const CDrawObj *edited = GetEditedObject();
    m_caretShown = !edited || !m_caretShown;
    if (!edited) {
        m_caretTimer.stop();
        return;
    }
    const QRect caret = inputMethodQuery(Qt::ImCursorRectangle).toRectF().toAlignedRect();
    viewport()->update(caret.translated(-viewport()->pos()).adjusted(-3, -3, 3, 3));
}

void CDrawView::UpdateCursor()
{
    viewport()->setCursor(m_tools.Current().GetCursor(*this));
}

void CDrawView::mousePressEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent press = MakeEvent(event->position(), *event, event->buttons());
    ShowCaret();
    if (event->button() == Qt::MiddleButton && !m_savedTool &&
        (m_tools.CurrentId() == ToolId::Select || m_tools.CurrentId() == ToolId::Zoom)) {
        m_savedTool = m_tools.CurrentId();
        m_tools.SetCurrent(ToolId::Hand);
        m_tools.Current().OnLButtonDown(*this, press);
        return;
    }
    CDrawObj *edited = GetEditedObject();
    if (edited && event->button() == Qt::LeftButton) {
        QMouseEvent inPage(event->type(), ClientToDoc(event->position()), event->globalPosition(), event->button(),
                           event->buttons(), event->modifiers());
        if (edited->OnEditEvent(inPage, this))
            return;
        EndEditing();
    }
    if (PressGuideLine(press, event->button(), event->globalPosition().toPoint()))
        return;
    if (event->button() == Qt::LeftButton) {
        m_tools.Current().OnLButtonDown(*this, press);
        m_dragging = true;
    } else if (event->button() == Qt::RightButton) {
        m_tools.Current().OnRButtonDown(*this, press);
    }
    UpdateCursor();
}

// Objects lie over guide lines: a line takes the press only where there is none.
bool CDrawView::PressGuideLine(const ToolEvent &press, Qt::MouseButton button, QPoint global)
{
    if (m_tools.CurrentId() != ToolId::Select)
        return false;
    const bool free = !IsObjectAt(press.at);
    if (free && button == Qt::LeftButton && m_guides.BeginDrag(press.at, press.modifiers & Qt::ShiftModifier))
        return true;
    if (free && button == Qt::RightButton && m_guides.SelectAt(press.at, false)) {
        emit contextMenuWanted(guideMenu, global);
        return true;
    }
    m_guides.DeselectAll();
    return false;
}

// An object, or a handle of the selection beside it.
bool CDrawView::IsObjectAt(QPoint at) const
{
    return ObjectAt(at) || std::any_of(m_selection.begin(), m_selection.end(),
                                       [&](const CDrawObj *object) { return object->HitTest(at, this, true) != 0; });
}

void CDrawView::GiveUpDrag()
{
    if (m_dragging)
        GiveUpTool();
}

void CDrawView::GiveUpTool()
{
    if (std::exchange(m_dragging, false) || m_construction)
        m_tools.Current().OnCancel(*this);
}

void CDrawView::mouseReleaseEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent release = MakeEvent(event->position(), *event, event->buttons());
    m_dragging = false;
    if (m_guides.IsDragging()) {
        m_guides.EndDrag(!viewport()->rect().contains(event->position().toPoint()));
        return;
    }
    if (event->button() == Qt::MiddleButton && m_savedTool) {
        m_tools.Current().OnLButtonUp(*this, release);
        m_tools.SetCurrent(*std::exchange(m_savedTool, {}));
    } else if (CDrawObj *edited = GetEditedObject(); edited && event->button() == Qt::LeftButton) {
        QMouseEvent inPage(event->type(), ClientToDoc(event->position()), event->globalPosition(), event->button(),
                           event->buttons(), event->modifiers());
        if (!edited->OnEditEvent(inPage, this))
            m_tools.Current().OnLButtonUp(*this, release);
    } else if (event->button() == Qt::LeftButton) {
        m_tools.Current().OnLButtonUp(*this, release);
    } else if (event->button() == Qt::RightButton) {
        m_tools.Current().OnRButtonUp(*this, release);
    }
    UpdateCursor();
}

void CDrawView::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_page)
        return;
    const ToolEvent move = MakeEvent(event->position(), *event, event->buttons());
    emit pointerMoved(ClientToDoc(event->position()));
    if (CDrawObj *edited = GetEditedObject()) {
        QMouseEvent inPage(event->type(), ClientToDoc(event->position()), event->globalPosition(), event->button(),
                           event->buttons(), event->modifiers());
        if (edited->OnEditEvent(inPage, this))
            return;
    }
    if (m_guides.IsDragging()) {
        m_guides.Drag(move.at);
        return;
    }
    m_tools.Current().OnMouseMove(*this, move);
    UpdateCursor();
    if (m_tools.CurrentId() == ToolId::Select && !event->buttons() && !IsObjectAt(move.at))
        viewport()->setCursor(m_guides.CursorAt(move.at));
}

void CDrawView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!m_page || event->button() != Qt::LeftButton)
        return;
    if (CDrawObj *edited = GetEditedObject()) {
        QMouseEvent inPage(event->type(), ClientToDoc(event->position()), event->globalPosition(), event->button(),
                           event->buttons(), event->modifiers());
        if (edited->OnEditEvent(inPage, this))
            return;
    }
    m_tools.Current().OnLButtonDblClk(*this, MakeEvent(event->position(), *event, event->buttons()));
}

void CDrawView::wheelEvent(QWheelEvent *event)
{
    m_modifiers = event->modifiers();
    const QPoint turn = event->pixelDelta().isNull() ? event->angleDelta() / 2 : event->pixelDelta();
    const CProfileInfo &options = m_board.DefaultAttributes();
    QPointF centre = event->position();
    if (options.wheelZoom != 1)
        centre = DocToClient(Rect({}, m_page->GetExtent()).toRectF().center());
    else if (options.wheelZoomAtObject && !m_selection.isEmpty())
        centre = DocToClient(m_selection.GetUnionRect().toRectF().center());
    if (event->modifiers() & Qt::ControlModifier) // scroll bars would take Ctrl for whole pages
        ScrollBy(-(event->modifiers() & Qt::ShiftModifier ? turn.transposed() : turn));
    else if (event->angleDelta().y())
        ZoomStepAt(event->angleDelta().y() > 0 ? 1 : -1, centre);
    event->accept();
}

void CDrawView::keyPressEvent(QKeyEvent *event)
{
    m_modifiers = event->modifiers();
    ShowCaret();
    if (CDrawObj *text = GetTypingTarget(); text && text->OnEditEvent(*event, this))
        return;
    if (!m_page || !m_tools.Current().OnKeyDown(*this, *event))
        QAbstractScrollArea::keyPressEvent(event);
}

void CDrawView::keyReleaseEvent(QKeyEvent *event)
{
    m_modifiers = event->modifiers();
    if (!m_page || !m_tools.Current().OnKeyUp(*this, *event))
        QAbstractScrollArea::keyReleaseEvent(event);
}

void CDrawView::inputMethodEvent(QInputMethodEvent *event)
{
    ShowCaret();
    if (CDrawObj *text = GetTypingTarget())
        text->OnEditEvent(*event, this);
}

QVariant CDrawView::inputMethodQuery(Qt::InputMethodQuery query) const
{
    CDrawObj *edited = GetEditedObject();
    if (query == Qt::ImEnabled)
        return GetTypingTarget() != nullptr;
    if (!edited)
        return QAbstractScrollArea::inputMethodQuery(query);
    QInputMethodQueryEvent question(query);
    edited->OnEditEvent(question, nullptr);
    const QVariant answer = question.value(query);
    if (query == Qt::ImCursorRectangle || query == Qt::ImAnchorRectangle)
        return m_transform.matrix().mapRect(answer.toRectF()).translated(viewport()->pos());
    return answer;
}

void CDrawView::focusOutEvent(QFocusEvent *event)
{
    // A menu or the input method's window only borrows the focus.
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason &&
        event->reason() != Qt::MenuBarFocusReason)
        viewport()->update();
    QAbstractScrollArea::focusOutEvent(event);
}

bool CDrawView::event(QEvent *event)
{
    // Keys that are shortcuts elsewhere belong to a text while it is edited.
    if (event->type() == QEvent::ShortcutOverride && GetEditedObject()) {
        const auto *key = static_cast<QKeyEvent *>(event);
        const bool plain = !(key->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
        if (plain || key->matches(QKeySequence::Copy) || key->matches(QKeySequence::Cut) ||
            key->matches(QKeySequence::Paste) || key->matches(QKeySequence::SelectAll)) {
            event->accept();
            return true;
        }
    }
    return QAbstractScrollArea::event(event);
}

bool CDrawView::viewportEvent(QEvent *event)
{
    return QAbstractScrollArea::viewportEvent(event);
}
