/*
 * Lists the art text styles, draws a sample of one and lets the user step through them.
 * CGlyphLayout holds the current style; Step moves it along the list and ShowStyle draws it anew,
 * so GetStyle gives what is on display.
 */
#include "editor/dialogs/text/GlyphLayout.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/text/DrawGlyphPaths.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

using namespace Qt::StringLiterals;

const QList<int> &ArtTextStyles()
{
    static const QList<int> styles{0, 1, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}; // 3 looks like 0
    return styles;
}

QImage DrawArtTextStyle(int style, const QSize &size)
{
    ShortTextStyle font;
    font.font.face = u"Courier New"_s;
    font.pointSize = 20;
    const bool arch = style == 1 || style == 2; // more letters show it better
    std::vector<QPainterPath> letters = BuildCharacterPaths(arch ? u"ABCDEVWXYZ"_s : u"ABCDE"_s, font);
    LayoutCharacterPaths(letters, style);
    QPainterPath all;
    // Letters that overlap stay filled; the default odd-even rule would leave holes.
    all.setFillRule(Qt::WindingFill);
    for (const QPainterPath &letter : letters)
        all.addPath(letter);

    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF from = all.boundingRect();
    // The tighter side decides, and a tenth stays free at each end: a box of 160 by 20 in 320 by
    // 200 gives 0.8 * min(2, 10) = 1.6, a width of 256.
    const double scale = 0.8 * std::min(size.width() / from.width(), size.height() / from.height());
    painter.translate(size.width() / 2.0, size.height() / 2.0);
    painter.scale(scale, scale);
    painter.translate(-from.center());
    painter.fillPath(all, Qt::black);
    return image;
}

CGlyphLayout::CGlyphLayout(int style, QWidget *parent) : QDialog(parent), m_style(style), m_preview(new QLabel)
{
    setWindowTitle(u"スタイルの選択"_s);
    m_preview->setFixedSize(320, 200);
    m_preview->setFrameShape(QFrame::StyledPanel);

    auto *steps = new QHBoxLayout;
    steps->setSpacing(Space::rows);
    for (const auto &[caption, by] : {std::pair{u"戻る(&B)"_s, -1}, {u"進む(&N)"_s, 1}}) {
        QPushButton *button = MakeButton(caption);
        connect(button, &QPushButton::clicked, this, [this, by = by] { Step(by); });
        steps->addWidget(button);
    }
    InColumn(this, {m_preview, steps, Space::rows, MakeOkCancel(this)})->setSizeConstraint(QLayout::SetFixedSize);
    ShowStyle();
}

void CGlyphLayout::Step(int by)
{
    const QList<int> &styles = ArtTextStyles();
    // A style missing from the list, such as 3, counts as the first.
    const qsizetype at = std::max<qsizetype>(styles.indexOf(m_style), 0);
    // Adding the size keeps the index from going negative: back from place 0 gives (0 - 1 + 15) %
    // 15 = 14, which is style 15.
    m_style = styles[(at + by + styles.size()) % styles.size()];
    ShowStyle();
}

void CGlyphLayout::ShowStyle()
{
    // Drawn in device pixels and then marked with the ratio, so it is sharp on scaled screens and
    // still fits the label.
    QImage picture = DrawArtTextStyle(m_style, m_preview->contentsRect().size() * devicePixelRatioF());
    picture.setDevicePixelRatio(devicePixelRatioF());
    m_preview->setPixmap(QPixmap::fromImage(picture));
}
