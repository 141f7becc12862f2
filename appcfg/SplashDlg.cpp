/*
 * Draws the converter's start window and its version box. Both render one shared drawing into a
 * pixmap in their constructors; a paint event then copies that pixmap and writes a line of text
 * over it in the font kept by CibAppCfgApp. The start window gets its text through SetProgress,
 * which paints at once, while the version box reads the version from CibAppCfgApp as it paints and
 * leaves the library notices to a text field. An application object must exist before either
 * window is made, since the drawing asks it for pixel ratio and font.
 */
#include "appcfg/SplashDlg.h"

#include "appcfg/AppCfgApp.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>
#include <QPlainTextEdit>
#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

constexpr QColor ground(0xf4, 0xf5, 0xf7), line(0xd5, 0xd9, 0xe0), ink(0x23, 0x27, 0x2f), accent(0x2f, 0x6f, 0x8f),
    softAccent(0xdc, 0xeb, 0xf1), mark(0xd9, 0x82, 0x2b);

constexpr QSize splashSize(480, 280), boxSize(660, 390);
constexpr QPoint progressAt(30, 240);
// The notices end at 328 + 50 = 378, which leaves the margin of 12 above the lower edge of the box
// at 390.
constexpr int versionTop = 313, margin = 12, noticesTop = 328, noticesHeight = 50;

// A drawing that becomes a photograph, and the program's name below.
QPixmap makePicture(QSize size)
{
    // The pixmap holds physical pixels while the painter counts logical ones. At a ratio of 1.5
    // the splash of 480 x 280 gets 720 x 420 pixels, and the coordinates below stay as they are.
    const double scale = qGuiApp->devicePixelRatio();
    QPixmap picture(size * scale);
    picture.setDevicePixelRatio(scale);
    picture.fill(ground);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const auto sheet = [&](QRectF place, const QColor &fill) {
        painter.setPen(QPen(accent, 2));
        painter.setBrush(fill);
        painter.drawRoundedRect(place, 4, 4);
    };
    // The outline starts at the left eave, and its last corner returns there, so the path is
    // closed for the dashed pen as well as for the filled brush.
    const auto house = [&](QPointF at) {
        QPainterPath path(at + QPointF(0, 34));
        for (const QPointF corner : {QPointF(32, 8), QPointF(64, 34), QPointF(56, 34), QPointF(56, 66), QPointF(8, 66),
                                     QPointF(8, 34), QPointF(0, 34)})
            path.lineTo(at + corner);
        return path;
    };
    // Two sheets of 116 with a gap of 68 are 300 wide, so the drawing starts 150 left of the
    // middle: at 90 for a width of 480.
    const double top = 44, left = size.width() / 2. - 150;
    sheet({left, top, 116, 92}, Qt::white);
    painter.setPen(QPen(accent, 1.5, Qt::DashLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawPath(house({left + 26, top + 10}));
    sheet({left + 184, top, 116, 92}, softAccent);
    painter.setPen(Qt::NoPen);
    painter.setBrush(accent);
    painter.drawPath(house({left + 210, top + 10}));
    // The arrow lies in the gap, from 132 to 168, and so keeps 16 from either sheet.
    painter.setPen(QPen(mark, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QPointF tip(left + 168, top + 46);
    painter.drawLine(QPointF(left + 132, top + 46), tip);
    painter.drawPolyline(QPolygonF{tip - QPointF(10, 10), tip, tip - QPointF(10, -10)});

    QFont font = qGuiApp->font();
    font.setPixelSize(26);
    painter.setFont(font);
    painter.setPen(ink);
    painter.drawText(QRectF(0, top + 108, size.width(), 40), Qt::AlignCenter, u"Quillex The Converter"_s);
    painter.setPen(QPen(line, 1));
    painter.setBrush(Qt::NoBrush);
    // Without antialiasing the thin frame stays sharp. Its size is one less than the picture's, or
    // the right and lower lines would fall outside.
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.drawRect(0, 0, size.width() - 1, size.height() - 1);
    return picture;
}

// Built while the library loads, when there may be no application object yet; it uses nothing but
// strings, which need none.
const QString notices = [] {
    const QString frame(65, u'=');
    QString text;
    for (const QString &notice :
         {u"libjpeg\nThis software is based in part on the work of the Independent JPEG Group."_s,
          u"libtiff\nCopyright (c) 1988-1997 Sam Leffler\nCopyright (c) 1991-1997 Silicon Graphics, Inc.\n\n"
          "Permission to use, copy, modify, distribute, and sell this software and its documentation for any purpose "
          "is hereby granted without fee, provided that (i) the above copyright notices and this permission notice "
          "appear in all copies of the software and related documentation, and (ii) the names of Sam Leffler and "
          "Silicon Graphics may not be used in any advertising or publicity relating to the software without the "
          "specific, prior written permission of Sam Leffler and Silicon Graphics.\n\n"
          "THE SOFTWARE IS PROVIDED \"AS-IS\" AND WITHOUT WARRANTY OF ANY KIND, EXPRESS, IMPLIED OR OTHERWISE, "
          "INCLUDING WITHOUT LIMITATION, ANY WARRANTY OF MERCHANTABILITY OR FITNESS FOR A PARTICULAR PURPOSE.\n\n"
          "IN NO EVENT SHALL SAM LEFFLER OR SILICON GRAPHICS BE LIABLE FOR ANY SPECIAL, INCIDENTAL, INDIRECT OR "
          "CONSEQUENTIAL DAMAGES OF ANY KIND, OR ANY DAMAGES WHATSOEVER RESULTING FROM LOSS OF USE, DATA OR PROFITS, "
          "WHETHER OR NOT ADVISED OF THE POSSIBILITY OF DAMAGE, AND ON ANY THEORY OF LIABILITY, ARISING OUT OF OR IN "
          "CONNECTION WITH THE USE OR PERFORMANCE OF THIS SOFTWARE."_s,
          u"libpng\nCopyright (c) 1995-2022 The PNG Reference Library Authors\n"
          "Copyright (c) 2018-2022 Cosmin Truta\nCopyright (c) 1998-2018 Glenn Randers-Pehrson"_s})
        text += frame + u'\n' + notice + u'\n' + frame + u"\n\n"_s;
    return text.trimmed();
}();

} // namespace

CSplashDlg::CSplashDlg()
    : QWidget(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint),
      m_picture(makePicture(splashSize))
{
    // Qt may skip clearing the background, because the picture is filled throughout and covers the
    // whole fixed window.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFixedSize(splashSize);
    // The fixed size must be set before, as width() and height() enter the sum. In a free area of
    // 1920 x 1040 at the origin the window lands at 720, 380.
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    move(screen.topLeft() + QPoint((screen.width() - width()) / 2, (screen.height() - height()) / 2));
}

void CSplashDlg::SetProgress(const QString &text)
{
    m_progress = text;
    repaint(); // nobody runs an event loop while the converter starts
}

void CSplashDlg::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_picture);
    painter.setFont(CibAppCfgApp::Get().font);
    painter.setPen(Qt::black);
    // The second point is the lower right corner, not a size: the text may reach from 30, 240 to
    // 468, 278, just above the frame line at 279.
    painter.drawText(QRect(progressAt, QPoint(width() - margin, height() - 2)), Qt::AlignLeft | Qt::AlignTop,
                     m_progress);
}

CAboutBoxDlg::CAboutBoxDlg() : m_picture(makePicture(boxSize))
{
    setWindowTitle(u"バージョン情報"_s);
    setFixedSize(boxSize);
    // The dialog is the parent of the field and deletes it.
    auto *libraries = new QPlainTextEdit(notices, this);
    libraries->setReadOnly(true);
    QFont small = libraries->font();
    small.setPixelSize(11); // the lines that frame the notices fit
    libraries->setFont(small);
    libraries->setGeometry(margin, noticesTop, boxSize.width() - 2 * margin, noticesHeight);
    libraries->setFocus();
}

void CAboutBoxDlg::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_picture);
    painter.setFont(CibAppCfgApp::Get().font);
    painter.setPen(Qt::black);
    // The line stands at 313 while the font is at most 15 high. With a height of 20 it moves up to
    // 308, or the text field, which lies over the dialog's own painting, would cover its lower
    // part.
    const int height = painter.fontMetrics().height();
    painter.drawText(QRect(margin, std::min(versionTop, noticesTop - height), width() - 2 * margin, height),
                     Qt::AlignRight | Qt::AlignTop, u"(%1)"_s.arg(CibAppCfgApp::Get().versionText));
}
