#pragma once

#include "editor/document/DrawDoc.h"
#include "editor/document/Undo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/view/DrawTool.h"
#include "editor/view/GuideLines.h"
#include "editor/view/PointEditing.h"
#include "editor/view/ViewTransform.h"

#include <QAbstractScrollArea>
#include <QPointer>
#include <QTimer>

class CDropInfo;
class CImageGuideBox;
class QMimeData;
class CMultiDoc;
class MediaStage;
struct PageOptions;

// The window in which one page of a board is seen and edited. It owns no objects: it knows the page in view,
// what is selected there, and how the page lies in the window; presses and keys go to the current tool.
// Commands live beside it in files of their own and reach it through this interface.
class CDrawView : public QAbstractScrollArea, public EditHost
{
    Q_OBJECT
public:
    CDrawView(CMultiDoc &board, ToolBox &tools, QWidget *parent = nullptr);
    ~CDrawView() override;

    CMultiDoc &GetBoard() const { return m_board; }
    ToolBox &Tools() const { return m_tools; }
    CDrawDoc *GetDocument() const override { return m_page; }
    // Shows another page; edits in progress end first.
    void SetPage(CDrawDoc *page);

    // ---- Selection: objects of the page in view, in the order in which they were chosen.
    const CDrawObjList &GetSelection() const { return m_selection; }
    CDrawObj *GetSingleSelection() const { return m_selection.size() == 1 ? m_selection.first() : nullptr; }
    int SelectionCount() const override { return int(m_selection.size()); }
    bool IsLeading(const CDrawObj *object) const override
    {
        return m_selection.size() > 1 && m_selection.last() == object;
    }
    bool IsSelected(const CDrawObj *object) const override
    {
        return m_selection.contains(const_cast<CDrawObj *>(object));
    }
    void Select(CDrawObj *object, bool add = false) override;
    void Select(const CDrawObjList &objects);
    void SelectWhole(CDrawObj &object); // with the group that it is in
    void Deselect(CDrawObj *object);
    void ClearSelection() override;
    void NotifySelectionChanged() override { emit selectionChanged(); }
    void SelectInRect(const Rect &area, bool add);
    // From the single selected object to the next one in the order of their distance, and round again.
    CDrawObj *NextNearest(const CDrawObjList &among);
    // The uppermost object at a point of the page.
    CDrawObj *ObjectAt(QPoint at) const;

    CGuideLineMng &GuideLines() { return m_guides; }
    PointEditing &Points() { return m_points; }

    // While on, the handles of a selected picture crop it.
    void SetCropping(bool on); // ends with the selection
    bool IsCropping() const;
    void ReplaceFromDropText(const QString &records); // the one selected object takes what they describe
    void PutOnPage(const QMimeData &data); // as if it were dropped beside everything, into the visible middle
    CDrawObj *DropTargetAt(QPoint at, const CDropInfo &drop) const; // the object that would take it there

    // ---- Undo. Steps are taken by a Transaction.
    void BeginTransaction(UndoScope scope) override;
    void EndTransaction(TransactionEnd how) override;
    void MarkStepAsTyping() override;
    void JoinTypingSteps(bool keep) override;
    void FollowChange(); // all that follows from it
    void TakeBackUndo(); // the newest step, as if it had never been
    void OnEditUndo() { UndoRedo(false); }
    void OnEditRedo() { UndoRedo(true); }
    void GoAlong(quint64 common, bool redo, CDrawView *&other); // with a step that another board takes, too

    // ---- Zoom in percent, and scrolling.
    double GetZoom() const { return m_zoom; }
    void SetZoom(double percent);                   // about the middle of the window
    void SetZoomAt(double percent, QPointF client); // the point under client stays there
    void ZoomStepAt(int direction, QPointF client); // one step of the table, in for 1
    void ZoomStepTo(int direction, QPointF doc);    // one step, and doc comes into the middle
    void ZoomIn();
    void ZoomOut();
    void ZoomBack();                           // to the zoom before the last change
    void ZoomAgain() { SetZoom(m_zoomAfter); } // to the one that ZoomBack left
    bool CanZoomBack() const { return m_zoomBefore > 0; }
    bool CanZoomAgain() const { return m_zoomAfter > 0; }
    bool CanZoomIn() const { return m_zoom < maxZoom; }
    bool CanZoomOut() const { return m_zoom > minZoom; }
    void FitPage(); // and keeps it so when the window changes its size
    void ZoomToRect(const QRectF &doc);
    void CenterOn(QPointF doc);
    void ScrollBy(QPoint pixels);
    void KeepPageInPlace(const std::function<void()> &change); // in the window, whatever comes or goes beside it
    static constexpr double minZoom = 6.25, maxZoom = 1200;

    const ViewTransform &Transform() const { return m_transform; }
    QPointF ClientToDoc(QPointF client) const { return m_transform.toDocF(client); }
    QPointF DocToClient(QPointF doc) const { return m_transform.toClient(doc); }
    QRectF VisibleArea() const; // in board units
    // Of the part of the page that the window shows, for what comes without a place; beside what came there before.
    QPoint FreeMiddle() const;

    // ---- Editing a text or a group in place.
    CDrawObj *GetEditedObject() const;
    CDrawObj *GetTypingTarget() const;        // where typed characters go
    void EndTyping();                         // an empty new text box goes
    void TypeInto(CDrawObj &text, QPoint at); // with the caret there
    void EndEditing();                        // whatever is being edited, text or points
    void CloseOpenGroups();                   // their members move as one again

    // ---- The object that an insert tool is drawing: painted last, not yet in the page.
    CDrawObj *GetUnderConstruction() const { return m_construction.get(); }
    void GiveUpTool(); // whatever the tool has begun here
    void SetUnderConstruction(std::unique_ptr<CDrawObj> object);
    // Puts it into the page as one undo step, selected.
    CDrawObj *PlaceUnderConstruction(QPoint at);
    bool IsJustDrawn() const; // what is selected: since then nothing was pressed on the page
    CDrawObj *PutIntoPage(std::unique_ptr<CDrawObj> object, QPoint at);

    // ---- EditHost
    double UnitsPerPixel() const override { return 1 / m_transform.scale; }
    int HandleLevel() const override { return 0; }
    QPoint SnapPoint(QPoint at, std::optional<QPoint> from = {}) const override;
    std::optional<ObjectPoint> CatchEnd(QPoint at, std::optional<QPointF> from = {}) const override;
    std::optional<ObjectPoint> CatchWall(QPoint at, std::optional<QPointF> from) const override;
    Rect SnapRect(const Rect &rect) const; // moved, never resized
    QPoint CursorPosition() const override;
    Qt::KeyboardModifiers Modifiers() const override { return m_modifiers; }
    bool LeansLines() const override { return m_leansLines; }
    void InvalObj(const CDrawObj *object) override;
    void InvalRect(const Rect &area) override;
    void ShowMessage(const QString &text) override;
    void ShowHint(const QString &text) override { emit statusText(text); }
    std::optional<QString> ChooseFile(const FileQuestion &question) override;
    bool EditProperties(CDrawObj *object) override;
    bool EditText(CDrawObj *object) override;
    bool EditSpecially(CDrawObj *object, QPoint at = {}) override;
    void OpenExternally(const QString &target);
    void PlayMedia(CMMediaObj &media) override;
    MediaStage &Stage(); // what plays on the page
    // The dialogs that only one kind of object has. False when the user changed nothing.
    using SpecialEditor = bool (*)(CDrawView &view, CDrawObj &object, QPoint at);
    void SetSpecialEditor(SpecialEditor editor) { m_specialEditor = editor; }
    // What happens with products that are dropped on a plan. Without it they become frames where they were dropped.
    using ProductPlacer = void (*)(CDrawView &view, CDrawObj &plan, const std::vector<CDropInfo> &products);
    void SetProductPlacer(ProductPlacer placer) { m_productPlacer = placer; }
    // What becomes of products of a plan that are dragged. Without it they only move.
    struct ProductDrags
    {
        void (*takeOut)(CImageGuideBox &frame); // one that was a further mark finds its place beside the plan
        void (*settle)(const QList<CImageGuideBox *> &frames);            // they have been moved
        void (*keepClear)(const CMultiDoc &board);                        // when plans, paper or captions have changed
        std::optional<Rect> (*findSet)(CImageGuideBox &frame, QPoint at); // that it would join: a bar shows where
        CDrawObj *(*joinSet)(CDrawView &view, CImageGuideBox &frame, QPoint at);
    };
    void SetProductDrags(const ProductDrags &drags);
    const std::optional<ProductDrags> &GetProductDrags() const { return m_productDrags; }
    // A tool asks for what it must know in a panel beside the page, which goes when the tool deletes it.
    void ShowSidePanel(QWidget *panel)
    {
        panel->setParent(this);
        emit sidePanelWanted(panel);
    }

    // Objects that follow the pointer: everything else is kept as pictures until the drag ends. Without objects, the
    // whole page: something is drawn over it. Objects that only move keep size and angle.
    void BeginDrag(const CDrawObjList &chosen, bool onlyMoves = false);
    void EndDrag();

    // Whether a button is held for the current tool. No command comes between.
    bool IsToolHeld() const { return m_held && m_tools.IsBusyIn(*this); }
    void OpenContextMenu(CDrawObj *object, QPoint client); // null: the one of the paper
    bool IsOverAnotherBoard(QPointF client) const;

signals:
    void pageChanged(CDrawDoc *page);
    void selectionChanged();
    void zoomChanged(double percent);
    void viewportChanged(); // scrolled or zoomed: rulers follow
    void pointerMoved(QPointF doc);
    void statusText(const QString &text);
    void stepsTogether(quint64 common, bool redo, CDrawView *&other); // who else took that step, and can go along
    void contextMenuWanted(int index, QPoint global);
    void propertiesWanted(CDrawObj *object);
    void textDialogWanted(CDrawObj *object);
    void sidePanelWanted(QWidget *panel);
    void linkClicked();                           // that of the selected object
    void boardsDropped(const QStringList &paths); // to be opened beside this one

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    bool event(QEvent *event) override;

private:
    ToolEvent MakeEvent(const QMouseEvent &event);
    void UpdateScrollSizes();
    void UpdateTransform();
    void RememberZoom();
    void ZoomTo(const QRectF &doc);
    QPointF Middle() const { return QRectF(viewport()->rect()).center(); } // of the window
    void UpdateCursor();
    void ShowCaret(); // at once, for what is typed or clicked; blinking goes on from there
    void BlinkCaret();
    bool GiveToText(const QMouseEvent &event);
    void BorrowHand(const ToolEvent &press);
    void Release(const ToolEvent &release);
    void ScrollAtEdge();
    void RepeatMove();
    void MoveTool(const ToolEvent &move);
    void ModifiersChanged();
    bool PressGuideLine(const ToolEvent &press, Qt::MouseButton button, QPoint global);
    bool IsObjectAt(QPoint at) const;
    void UndoRedo(bool redo);
    void Step(bool redo);
    CDrawObj *PauseTyping();
    EditPlace GetPlace() const;
    void ApplyPlace(const EditPlace &place);
    void PaintPage(QPainter &painter, const QRect &area, PageOptions options) const;
    void PaintMoving(QPainter &painter, const QRect &area, size_t layer); // of the drag
    void PaintOverlay(QPainter &painter, const QRect &area) const;
    void DropInto(CDrawObj &target, const CDropInfo &drop);
    void ForgetObject(CDrawObj *object);
    void ForgetDrawing();
    void RenewDrag();
    void FollowInDrag(CDrawObj *object);
    void ForgetInDrag(CDrawObj *object);

    CMultiDoc &m_board;
    ToolBox &m_tools;
    SpecialEditor m_specialEditor = nullptr;
    ProductPlacer m_productPlacer = nullptr;
    std::optional<ProductDrags> m_productDrags;
    bool m_haveLinksChanged = false; // since the board was opened
    QPointer<CDrawDoc> m_page;
    CDrawObj *m_dropTarget = nullptr; // framed while something is dragged over it
    CDrawObjList m_selection;
    CGuideLineMng m_guides;
    PointEditing m_points;
    QList<quint16> m_nearestOrder; // ids, by distance from the object where going round began, until the next press
    std::unique_ptr<CDrawObj> m_construction;
    std::optional<quint64> m_unchangedSince; // the undo step at which an unchanged board was drawn on

    double m_zoom = 100, m_zoomBefore = 0, m_zoomAfter = 0;
    bool m_fitted = true; // the page keeps fitting the window
    ViewTransform m_transform;
    QTimer m_qualityTimer{this}; // full quality again once scrolling and zooming rest
    bool m_draft = false;
    QTimer m_caretTimer{this}; // runs while a text is edited
    bool m_caretShown = true;

    QString m_refusal;            // of an object that is dragged, until it is shown
    int m_wheelTurn = 0;          // what is not a whole step yet
    std::optional<int> m_cropped; // the picture that handles crop
    Qt::KeyboardModifiers m_modifiers;
    bool m_leansLines = false;
    std::optional<int> m_savedTool;   // while the middle button pans
    std::optional<int> m_pressedTool; // that of the last press
    quint16 m_justDrawn = NoObject;
    std::optional<ToolEvent> m_held; // the last place of the pointer, while the left button is held for the tool
    QTimer m_edgeTimer{this};        // runs while the pointer is held outside the window
    QTimer m_changeTimer{this};      // collects the changes of selected objects

    struct DragLayers;
    std::unique_ptr<DragLayers> m_drag;
    std::unique_ptr<MediaStage> m_stage;
};

// The only selected object, when it is one of this class and can be changed.
template <class Object>
Object *SelectedAs(const CDrawView &view)
{
    auto *object = dynamic_cast<Object *>(view.GetSingleSelection());
    return object && object->IsEditable() ? object : nullptr;
}

// All selected ones of which that is true.
template <class Object>
QList<Object *> AllSelectedAs(const CDrawView &view)
{
    QList<Object *> objects;
    for (CDrawObj *selected : view.GetSelection())
        if (auto *object = dynamic_cast<Object *>(selected); object && object->IsEditable())
            objects += object;
    return objects;
}
