/*
 * Leads through a list of items, looking up the file name of the current one and handing it to a
 * CImageView under a bar. Step asks for leave and then calls ShowItem, which asks nothing. The
 * zoom is kept in the canvas's ladder: buttons and slider ask the canvas for an index, and
 * ShowZoom copies the outcome back to the bar. The constructor shows no item, so the owner has to
 * call ShowItem, best after connecting itemShown.
 */
#include "album/view/ItemViewer.h"

#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/view/ImageView.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Look.h"

#include <QLabel>
#include <QSlider>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

ItemViewer::ItemViewer(CKORDIADoc &cabinet, ItemIds items, const AlbumOptions &options, QWidget *parent)
    : QWidget(parent), m_cabinet(cabinet), m_items(std::move(items)), m_view(new CImageView),
      m_previous(MakeToolButton(u"arrow-left"_s, u"前のファイル"_s)),
      m_next(MakeToolButton(u"arrow-right"_s, u"次のファイル"_s)),
      m_out(MakeToolButton(u"zoom-out"_s, u"ズームアウト"_s)), m_in(MakeToolButton(u"zoom-in"_s, u"ズームイン"_s)),
      m_fit(MakeToolButton(u"fit-page"_s, u"全体表示"_s)), m_place(new QLabel), m_zoom(new QSlider(Qt::Horizontal))
{
    m_view->SetDpi(options.metafileDpi, options.drawingDpi);
    m_previous->setShortcut(Qt::Key_PageUp);
    m_next->setShortcut(Qt::Key_PageDown);
    m_zoom->setFixedWidth(110);
    InColumn(this, {InRow({m_previous, m_place, m_next, {}, m_out, m_zoom, m_in, m_fit}, Space::inside), {m_view, 1}});

    PictureCanvas &canvas = m_view->Canvas();
    connect(m_previous, &QToolButton::clicked, this, [this] { Step(-1); });
    connect(m_next, &QToolButton::clicked, this, [this] { Step(1); });
    // At the lowest step this asks for index -1, where GetScaleAt gives 0 and SetZoomIndex does
    // nothing.
    connect(m_out, &QToolButton::clicked, this, [&canvas] { canvas.SetZoomIndex(canvas.GetLadder().GetIndex() - 1); });
    connect(m_in, &QToolButton::clicked, this, [&canvas] { canvas.SetZoomIndex(canvas.GetLadder().GetIndex() + 1); });
    connect(m_fit, &QToolButton::clicked, this, [&canvas] { canvas.SetZoomIndex(canvas.GetLadder().FindFitIndex()); });
    connect(m_zoom, &QSlider::valueChanged, &canvas, &PictureCanvas::SetZoomIndex);
    connect(&canvas, &PictureCanvas::zoomChanged, this, &ItemViewer::ShowZoom);
    connect(m_view, &CImageView::shown, this, &ItemViewer::ShowZoom);
}

void ItemViewer::Step(int by)
{
    // With no question set, leaving is allowed.
    if (!m_mayLeave || m_mayLeave())
        ShowItem(m_index + by);
}

void ItemViewer::ShowItem(int index)
{
    // Of 5 items, index 7 shows the last and -1 the first.
    m_index = std::clamp(index, 0, int(m_items.size()) - 1);
    // Needs m_index to be set already, for GetItem reads it. An item without a file name gives an
    // empty path.
    m_path = DB2_getFilenameFromitemIDDbobj(m_cabinet.Db(), GetItem()).value_or({});
    m_place->setText(u"%1  /  %2"_s.arg(m_index + 1).arg(m_items.size()));
    m_previous->setEnabled(m_index > 0);
    m_next->setEnabled(m_index + 1 < int(m_items.size()));
    m_view->ShowFile(m_path);
    emit itemShown();
}

void ItemViewer::Stop()
{
    m_view->Stop();
}

void ItemViewer::ShowZoom()
{
    const ZoomLadder &ladder = m_view->Canvas().GetLadder();
    const bool on = m_view->IsZoomable();
    // A new range or value would emit valueChanged and so zoom the canvas, while its zoom is only
    // being reported here.
    const QSignalBlocker quiet(m_zoom);
    m_zoom->setRange(0, std::max(0, ladder.GetCount() - 1));
    m_zoom->setValue(ladder.GetIndex());
    m_zoom->setEnabled(on);
    m_zoom->setToolTip(u"%1%"_s.arg(qRound(ladder.GetScale() * 100)));
    m_fit->setEnabled(on);
    m_out->setEnabled(on && ladder.GetIndex() > 0);
    m_in->setEnabled(on && ladder.GetIndex() + 1 < ladder.GetCount());
}

} // namespace album
