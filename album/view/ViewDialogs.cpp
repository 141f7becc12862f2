/*
 * Two dialogs that show files one after another: one wraps an ItemViewer, the other runs a slide
 * show on a bare CImageView. In the slide show, keys, wheel, clicks and timer all lead to
 * ShowSlide, which picks the position and asks the view for the file. When the view reports shown,
 * Arrange either fits the slide and starts its time, or notes the failure and goes on in the same
 * direction. The options are held by reference and must outlive the slide show.
 */
#include "album/view/ViewDialogs.h"

#include "album/cabinet/AlbumOptions.h"
#include "album/view/ImageView.h"
#include "album/view/ItemViewer.h"
#include "common/DialogParts.h"
#include "common/Look.h"

#include <QKeyEvent>
#include <QPainter>
#include <QShortcut>

using namespace Qt::StringLiterals;

namespace album {

CPlayFileDlg::CPlayFileDlg(CKORDIADoc &cabinet, const ItemIds &items, int first, const AlbumOptions &options,
                           QWidget *parent)
    : QDialog(parent), m_viewer(new ItemViewer(cabinet, items, options))
{
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Close);
    buttons->button(QDialogButtonBox::Close)->setText(u"閉じる"_s);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_viewer, &ItemViewer::itemShown, this,
            [this] { setWindowTitle(u"拡大・再生 - [%1]"_s.arg(m_viewer->GetPath())); });
    InColumn(this, {{m_viewer, 1}, buttons}, Space::rows,
             QMargins(Space::around, Space::rows, Space::around, Space::around));
    for (const auto &[key, by] : {std::pair{Qt::Key_Left, -1}, {Qt::Key_Right, 1}})
        connect(new QShortcut(key, this), &QShortcut::activated, m_viewer, [this, by = by] { m_viewer->Step(by); });
    setWindowState(Qt::WindowMaximized);
    // The title is set by itemShown, so the first item has to wait for the connection above.
    m_viewer->ShowItem(first);
}

ItemId CPlayFileDlg::GetItem() const
{
    return m_viewer->GetItem();
}

void CPlayFileDlg::done(int result)
{
    // The viewer is a child that lives on until the dialog is destroyed, and would go on playing
    // after it is closed.
    m_viewer->Stop();
    QDialog::done(result);
}

namespace {

// These are bits: 3 means both. With neither set, keys and wheel still change the slide.
enum Mode { ByClick = 1, ByTime = 2 };          // AlbumOptions::slideMode
enum ViewType { WholeScreen = 0, OwnSize = 1 }; // AlbumOptions::slideViewType

} // namespace

CSlideShowDlg::CSlideShowDlg(const QStringList &files, int first, const AlbumOptions &options, QWidget *parent)
    : QDialog(parent), m_files(files), m_options(options), m_view(new CImageView)
{
    setWindowState(Qt::WindowFullScreen);
    setCursor(Qt::BlankCursor);
    m_view->SetDpi(options.metafileDpi, options.drawingDpi);
    // Lets clicks and wheel through to the dialog; otherwise the canvas would zoom and drag the
    // slide.
    m_view->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_view->setFocusPolicy(Qt::NoFocus);
    m_view->Canvas().SetGround(options.slideGround);
    // Without desk around it, a fitted slide reaches the edges of the screen.
    m_view->Canvas().SetMargin(0);
    InColumn(this, {m_view}, 0, QMargins());
    // Arrange starts it anew for each slide, so the time a file takes to load is not taken from
    // its showing.
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, [this] { ShowSlide(m_position + 1); });
    connect(m_view, &CImageView::shown, this, &CSlideShowDlg::Arrange);
    ShowSlide(std::min(first, int(files.size()) - 1));
}

void CSlideShowDlg::ShowSlide(int position)
{
    m_timer.stop();
    const int count = int(m_files.size());
    // Remembered so that Arrange passes over a bad file the way the user was going. It is worked
    // out before the position wraps: from the last of 5 files to position 5 is forward, though the
    // slide is then number 0.
    m_step = position < m_position ? -1 : 1;
    if (position < 0 || position >= count) {
        // Repeating stops when the failed files are as many as the files, or it would go round for
        // ever. This also catches an empty list before the division by count.
        if (!m_options.slideRepeats || m_failed.size() == count) {
            reject();
            return;
        }
        // Of 5 files, -1 becomes 4 and 5 becomes 0.
        position = (position + count) % count;
    }
    m_position = position;
    m_view->ShowFile(m_files[position]);
}

void CSlideShowDlg::Arrange()
{
    if (m_view->HasFailed()) {
        // A repeating show meets the same file again, but it is named once.
        if (!m_failed.contains(m_files[m_position]))
            m_failed += m_files[m_position];
        // Queued, so that the view can finish its signal before it is asked for another file, and
        // a row of bad files does not nest calls.
        QMetaObject::invokeMethod(
            this, [this] { ShowSlide(m_position + m_step); }, Qt::QueuedConnection);
        return;
    }
    Fit();
    if (m_options.slideMode & ByTime)
        m_timer.start(m_options.slideSeconds * 1000);
}

// Called both when a slide arrives and when the window changes size, as either changes the fitting
// scale. A fit below 1 means the slide is larger than the screen. WholeScreen also enlarges small
// slides, since the fit may be above 1.
void CSlideShowDlg::Fit()
{
    if (!m_view->IsZoomable())
        return;
    PictureCanvas &canvas = m_view->Canvas();
    const ZoomLadder &ladder = canvas.GetLadder();
    // In its own size, but never only a part of it.
    if (m_options.slideViewType == WholeScreen || ladder.GetFitScale() < 1)
        canvas.SetZoomIndex(ladder.FindFitIndex());
    else if (m_options.slideViewType == OwnSize)
        for (int i = 0; i < ladder.GetCount(); ++i) {
            // The step 1 is stored exactly, so a plain comparison finds it.
            if (ladder.GetScaleAt(i) == 1)
                canvas.SetZoomIndex(i);
        }
}

// The first slide may be there before the window has the whole screen.
void CSlideShowDlg::resizeEvent(QResizeEvent *event)
{
    QDialog::resizeEvent(event);
    Fit();
}

void CSlideShowDlg::mousePressEvent(QMouseEvent *event)
{
    // Tests the bit, so clicks also work when slides change by time as well.
    if (event->button() == Qt::LeftButton && (m_options.slideMode & ByClick))
        ShowSlide(m_position + 1);
}

void CSlideShowDlg::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Right:
    case Qt::Key_Down:
    case Qt::Key_PageDown:
    case Qt::Key_Space:
    case Qt::Key_Return:
    case Qt::Key_Enter:
        ShowSlide(m_position + 1);
        break;
    case Qt::Key_Left:
    case Qt::Key_Up:
    case Qt::Key_PageUp:
    case Qt::Key_Backspace:
        ShowSlide(m_position - 1);
        break;
    case Qt::Key_Home:
        ShowSlide(0);
        break;
    case Qt::Key_End:
        ShowSlide(int(m_files.size()) - 1);
        break;
    // Escape comes here, and QDialog closes the show.
    default:
        QDialog::keyPressEvent(event);
    }
}

void CSlideShowDlg::wheelEvent(QWheelEvent *event)
{
    // Turning up goes back. Each event moves one slide however far it turned, and a purely
    // sideways one moves none.
    if (const int turned = event->angleDelta().y())
        ShowSlide(m_position + (turned > 0 ? -1 : 1));
}

void CSlideShowDlg::paintEvent(QPaintEvent *event)
{
    // The same colour as the canvas's ground, so the dialog does not stand out around the view.
    QPainter(this).fillRect(event->rect(), m_options.slideGround);
}

void CSlideShowDlg::done(int result)
{
    // A timer left running would call ShowSlide on the closed dialog and start another file.
    m_timer.stop();
    m_view->Stop();
    QDialog::done(result);
}

} // namespace album
