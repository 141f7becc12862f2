/*
 * Decides what each kind of palette offers and shows a torn-off palette as a toolbar.
 * MakePalette() gathers title, entries, cell size and style; the entries carry functions that draw
 * their pictures later, when the grid asks for them. The bar builds its grid from that content,
 * and ShowPresent() then keeps it in step with the selection, making new entries when the colours
 * in the pictures change.
 */
#include "editor/frame/PaletteBar.h"

#include "common/ColorButton.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/text/GlyphLayout.h"

using namespace Qt::StringLiterals;

// What the selection leaves open is filled in: the default gradation, or black on white for
// patterns. The value of an entry is what the grid reports when it is chosen: a style number, a
// colour or a command, depending on the kind.
PaletteContent MakePalette(PaletteKind kind, CommandRegistry &commands, const PROPINFO &present)
{
    constexpr QSize picture(49, 49), icon(28, 28);
    const CGradationInfo gradation = present.gradation.value_or(DefaultGradation());
    switch (kind) {
    case PaletteKind::Gradation:
        return {u"グラデーション"_s, GradationEntries(gradation.color1, gradation.color2), picture};
    case PaletteKind::Pattern:
        return {u"パターン"_s,
                PatternEntries(present.patternColor1.value_or(Qt::black), present.patternColor2.value_or(Qt::white)),
                picture};
    case PaletteKind::Texture:
        return {u"テクスチャ"_s, TextureEntries(), picture};
    case PaletteKind::ArtText: {
        PaletteContent styles{u"アートテキストのスタイル"_s, {}, {72, 48}};
        // The first style is left out of the grid. Having no style is offered through `none`
        // instead, which stands for 0.
        for (const int style : ArtTextStyles().mid(1))
            styles.entries.append({style, {}, [style](QSize size) { return DrawArtTextStyle(style, size); }});
        styles.none = u"スタイルなし"_s;
        return styles;
    }
    case PaletteKind::FillColor:
    case PaletteKind::LineColor:
    case PaletteKind::ShadowColor:
    case PaletteKind::TextColor: {
        // The number of a colour palette is also the number of its command. Taking 色 out before
        // appending it makes the title end in it exactly once: 文字 and 文字色 both give 文字色.
        PaletteContent colors{commands.caption(int(kind)).remove(u'色') + u'色', {}, {18, 18}};
        for (const QColor &color : CColorPopupEx::DefaultPalette())
            colors.entries.append({color, {}, [color](QSize size) {
                                       QImage swatch(size, QImage::Format_RGB32);
                                       swatch.fill(color);
                                       return swatch;
                                   }});
        colors.none = NoColorCaption(*ColoursOf(kind));
        return colors;
    }
    case PaletteKind::Shape:
        break;
    }
    PaletteContent shapes{u"図形"_s, {}, icon, PaletteGrid::Style::Icons};
    for (const int id :
         {Cmd::Line,          Cmd::Polyline,     Cmd::CornerLine,       Cmd::Curve,          Cmd::Freehand,
          Cmd::Arc,           Cmd::Rectangle,    Cmd::RoundedRectangle, Cmd::Polygon,        Cmd::RegularPolygon,
          Cmd::Ellipse,       Cmd::Sector,       Cmd::LeftArrow,        Cmd::RightArrow,     Cmd::UpArrow,
          Cmd::DownArrow,     Cmd::Diamond,      Cmd::Trapezoid,        Cmd::Parallelogram,  Cmd::Triangle,
          Cmd::RightTriangle, Cmd::Star,         Cmd::EllipseCallout,   Cmd::RoundedCallout, Cmd::CloudCallout,
          Cmd::LineCallout1,  Cmd::LineCallout2, Cmd::LineCallout3}) {
        const QIcon icon = commands.action(id)->icon();
        // The grid asks for a size in device pixels, so the ratio is fixed at 1.0; otherwise a
        // high-resolution screen would be allowed for twice.
        shapes.entries.append(
            {id, commands.caption(id), [icon](QSize size) { return icon.pixmap(size, 1.0).toImage(); }});
    }
    return shapes;
}

CBCGPPaletteBar::CBCGPPaletteBar(PaletteKind kind, CommandRegistry &commands) : m_commands(commands), m_kind(kind)
{
    const PaletteContent content = MakePalette(kind, commands);
    // Qt tells toolbars apart by object name when it saves and restores the state of a window, so
    // each kind has a name of its own.
    setObjectName(u"Palette%1"_s.arg(int(kind)));
    setWindowTitle(content.title);
    m_grid = new PaletteGrid(content.entries, content.cell, content.style);
    m_grid->setFocusPolicy(Qt::NoFocus); // the keys stay with the page
    addWidget(m_grid);
    // The choice is sent out as if it came from the grid, so that whoever listens to the grid
    // needs no second connection.
    if (!content.none.isEmpty())
        connect(addAction(content.none), &QAction::triggered, m_grid, [this] { emit m_grid->chosen(0); });
    if (kind != PaletteKind::Shape && kind != PaletteKind::ArtText)
        connect(addAction(u"その他の%1..."_s.arg(content.title)), &QAction::triggered, this,
                [&commands] { commands.execute(Cmd::Properties); });
    connect(this, &QToolBar::orientationChanged, this, &CBCGPPaletteBar::Arrange);
    connect(this, &QToolBar::topLevelChanged, this, &CBCGPPaletteBar::Arrange);
}

void CBCGPPaletteBar::ShowPresent(const PROPINFO &selection)
{
    // Stays empty if the selection has no definite colours, which matches the bar as it was
    // constructed.
    QList<QColor> colors;
    if (m_kind == PaletteKind::Gradation && selection.gradation)
        colors = {selection.gradation->color1, selection.gradation->color2};
    else if (m_kind == PaletteKind::Pattern && selection.patternColor1 && selection.patternColor2)
        colors = {*selection.patternColor1, *selection.patternColor2};
    // New entries discard the pictures already drawn, so they are made only if the colours differ
    // from those shown. The framed choice is set in any case, since it can change by itself.
    if (colors != m_colors) {
        m_colors = colors;
        m_grid->SetEntries(MakePalette(m_kind, m_commands, selection).entries);
    }
    m_grid->SetCurrent(PresentChoice(m_kind, selection));
}

void CBCGPPaletteBar::Arrange()
{
    constexpr int all = 1000;
    // Floating, the number of columns is left to the grid (0). Docked at the top or bottom, 1000
    // columns put the 28 shapes into one row; docked at a side there are two columns.
    m_grid->SetColumns(isFloating() ? 0 : orientation() == Qt::Horizontal ? all : 2);
    adjustSize();
}
