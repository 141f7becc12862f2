#pragma once

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/EditHost.h"
#include "editor/view/MediaStage.h"
#include "editor/view/SlideAnim.h"
#include "editor/view/SlidePictures.h"
#include "editor/view/SlideShowTool.h"
#include "editor/view/ViewTransform.h"

#include <QSet>
#include <QTimer>
#include <QWidget>

class QLabel;
class SlideShowBar;

// A board as a slide show: its pages fill the screen, one after the other. The board stays as it is; what is written on
// the pages lies beside their objects until the owner takes it.
class CSlideShowView : public QWidget, public EditHost
{
    Q_OBJECT
public:
    CSlideShowView(CMultiDoc &board, QWidget *owner);
    ~CSlideShowView() override;

    void Start(); // on the screen of its owner
    void End();   // the window goes, and tells it

    CMultiDoc &GetBoard() const { return m_board; }
    CDrawDoc *GetDocument() const override { return m_page; }

    // ---- Pages of the show. After the last one it ends, or begins anew.
    void ShowNextSlidePage();
    void ShowPrevSlidePage();
    void ShowFirstSlidePage() { ShowPage(m_board.GetFirstSlidePage()); }
    void ShowLastSlidePage() { ShowPage(m_board.GetLastSlidePage()); }
    void ShowLastShownPage() { GoToPage(m_lastShown); } // the one before this

    void GoToPage(int index); // a page of the show; says that others are none

    // ---- Ink
    const CSlideShowTool &Tool() const { return m_tool; }
    void SetInkPenType(InkMode mode);
    void SetInkWidth(double points);
    void SetInkColor(const QColor &color);
    void EraseAllInk(); // of the page
    bool HasInk() const { return m_page && !m_page->GetInkStrokes().empty(); }

    MediaStage &Stage() { return m_stage; }
    bool IsRunningTransition() const { return m_anim.IsRunning(); }

    // ---- EditHost
    double UnitsPerPixel() const override { return 1 / m_transform.scale; }
    void InvalObj(const CDrawObj *object) override; // it looks different
    void ShowMessage(const QString &text) override;

signals:
    void ended();
    void linkClicked(CDrawObj *object);
    void menuWanted(QPoint global);
    void colorWanted(QPoint global);
    void helpWanted();
    void printWanted();
    void addressOpened(const QString &address);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void ShowPage(int index);
    void PageEntered(); // after its transition
    void PlayPageSound();
    void PrepareNeighbours();
    void FilmChanged(CMovieObj &movie);
    void StillRead(CMovieObj &movie);
    void TakePicture();
    void PlaceBar();
    void UpdateTools();
    int Step(int from, int by) const; // the next page of the show that way, or one outside
    CDrawObj *ObjectAt(QPoint at) const;
    void Click(CDrawObj &object, QPoint at, bool withoutSwitching);
    void SwitchesChanged(const CDrawObj &clicked);
    void Paint(QPainter &painter, const QRegion &area);
    QImage TakeScreen(); // as it is
    // A part of the page, or only these objects there.
    void PaintAgain(QPainter &painter, const Rect &area, const CDrawObjList *objects = nullptr) const;
    void PaintFilm(QPainter &painter, const CDrawObj &film, const Rect &area);
    void UpdatePage(const QRectF &area);
    void RenewInk();
    void InkChanged(const QRectF &area);
    QList<const CDrawDoc *> ShownPages() const; // the page, and the one behind it

    CMultiDoc &m_board;
    CDrawDoc *m_page = nullptr;
    int m_index = -1, m_lastShown = -1;
    ViewTransform m_transform;
    SlidePictures m_pictures;
    QImage m_picture, m_ink; // in pixels of the device; the ink only where there is some
    std::map<const CDrawObj *, QImage> m_overFilms;
    QSet<const CDrawDoc *> m_stillsAsked;
    CSlideAnim m_anim{this};
    CSlideShowTool m_tool;
    MediaStage m_stage{this};
    CMovie m_pageSound{this};
    QTimer m_advance{this};
    CDrawObj *m_pressed = nullptr;
    int m_wheelTurn = 0;
    bool m_held = false, m_follows = false, m_ending = false; // a button is held; a link is followed soon
    SlideShowBar *m_bar;
    QLabel *m_notice;
    QTimer m_noticeTimer{this}, m_pointerRests{this};
};
