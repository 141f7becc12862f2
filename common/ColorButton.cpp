/*
 * Lets the user pick a colour from a button. Its popup menu holds two grids of swatches, for a
 * palette and for the colours of the document, and an entry that opens the colour dialog. The
 * grids and the dialog hand their colour to the popup's choose, which marks it, closes the menu
 * and then emits colorChosen. The button makes a new popup for each click, copies its own state
 * into it and passes its signals on. An invalid QColor stands for no colour: nothing hovered,
 * nothing marked or no automatic entry.
 */
#include "common/ColorButton.h"

#include "common/Look.h"
#include "platform/ColorRef.h"
#include "platform/Language.h"

#include <QColorDialog>
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionButton>
#include <QWidgetAction>

using namespace Qt::StringLiterals;

// A colour that is not opaque is laid over a grey and white pattern, so that its transparency can
// be seen. The painter gets its pen and brush back, which lets callers draw several swatches in a
// row.
void PaintColorSwatch(QPainter *painter, const QRect &rect, const QColor &color, const QColor &frame)
{
    painter->save();
    if (color.alpha() < 255) {
        painter->fillRect(rect, Qt::white);
        painter->fillRect(rect, QBrush(QColor(0xC0, 0xC0, 0xC0), Qt::Dense4Pattern));
    }
    painter->fillRect(rect, color);
    painter->setPen(frame);
    painter->setBrush(Qt::NoBrush);
    // A pen of one pixel draws one pixel beyond the given size, hence one less for the frame to
    // stay inside.
    painter->drawRect(rect.adjusted(0, 0, -1, -1));
    painter->restore();
}

// The colours of a popup, reached by mouse and arrow keys.
class CColorPopupEx::Grid : public QWidget
{
public:
    explicit Grid(CColorPopupEx *popup) : QWidget(popup), m_popup(popup)
    {
        // Without tracking, moves would arrive only while a mouse button is held down, and
        // hovering would go unnoticed.
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
    }
    void setColors(const QList<QColor> &colors)
    {
        m_colors = colors;
        // Rounds up: 50 colours take 5 rows, 51 take 6 and none take 0. The 4 pixels less in
        // height match cellRect, which starts 2 higher than the margin: 5 rows give 4 + 110 + 4 =
        // 118.
        const int rows = (int(colors.size()) + columns - 1) / columns;
        setFixedSize(columns * cell + 2 * margin, rows * cell + 2 * margin - 4);
        // The old index may lie outside the new list.
        m_current = -1;
        update();
    }
    void mark(const QColor &color)
    {
        // A colour that is not in the list gives -1, and then no cell is marked.
        m_marked = int(m_colors.indexOf(color));
        update();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter p(this);
        const LookColours &look = lookColours();
        for (int i = 0; i < m_colors.size(); ++i) {
            const QRect place = cellRect(i);
            // The current cell takes precedence over the marked one when both are the same.
            if (i == m_current || i == m_marked) {
                p.setPen(QPen(i == m_current ? look.accent : look.softText, 1));
                p.setBrush(i == m_current ? QBrush(look.softAccent) : Qt::NoBrush);
                p.drawRect(place.adjusted(0, 0, -1, -1));
            }
            PaintColorSwatch(&p, place.adjusted(3, 3, -3, -3), m_colors[i], look.line);
        }
    }
    void mouseMoveEvent(QMouseEvent *event) override
    {
        for (int i = 0; i < m_colors.size(); ++i)
            if (cellRect(i).contains(event->position().toPoint()))
                return point(i);
        point(-1);
    }
    void leaveEvent(QEvent *) override { point(-1); }
    void mouseReleaseEvent(QMouseEvent *) override { chooseCurrent(); }
    void focusInEvent(QFocusEvent *) override
    {
        // Coming by keyboard, the user starts at the marked colour, or at the first when none is
        // marked. A cell that the mouse has already reached is kept.
        if (m_current < 0)
            point(std::max(0, m_marked));
    }
    void keyPressEvent(QKeyEvent *event) override
    {
        const int step = event->key() == Qt::Key_Left    ? -1
                         : event->key() == Qt::Key_Right ? 1
                         : event->key() == Qt::Key_Up    ? -columns
                         : event->key() == Qt::Key_Down  ? columns
                                                         : 0;
        // Left and right run on across the ends of rows: right from 9 leads to 10, the first of
        // the second row. Up from 3 would be -7, so the key falls through to the menu.
        if (step && m_current + step >= 0 && m_current + step < m_colors.size())
            return point(m_current + step);
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space)
            return chooseCurrent();
        event->ignore(); // the menu takes the arrows that lead out of the grid, and Esc
    }

private:
    // Cell 12 is in column 2 of row 1 and so starts at 6 + 44 = 50 and 4 + 22 = 26.
    QRect cellRect(int i) const { return {margin + i % columns * cell, margin - 2 + i / columns * cell, cell, cell}; }
    void point(int index)
    {
        // The mouse sends many moves within one cell; only a change of cell is reported.
        if (m_current == index)
            return;
        m_current = index;
        update();
        // For -1 value() gives an invalid colour, which tells the listener that nothing is hovered
        // any more.
        emit m_popup->colorHovered(m_colors.value(index));
    }
    void chooseCurrent()
    {
        if (m_current >= 0)
            m_popup->choose(m_colors[m_current]);
    }

    static constexpr int columns = 10, cell = 22, margin = 6;
    CColorPopupEx *m_popup;
    QList<QColor> m_colors;
    int m_current = -1, m_marked = -1;
};

CColorPopupEx::CColorPopupEx(QWidget *parent) : QMenu(parent), m_palette(new Grid(this)), m_document(new Grid(this))
{
    const auto addGrid = [this](Grid *grid) {
        auto *action = new QWidgetAction(this);
        action->setDefaultWidget(grid);
        addAction(action);
        return action;
    };
    m_palette->setObjectName(u"palette"_s);
    // Kept as the place before which AddEntry and AddEntryMenu insert, so their entries stand
    // above the palette in the order they were added.
    m_first = addGrid(m_palette);
    m_documentTitle = addSection(InLanguage(u"文書の色", u"Document Colors"));
    m_documentGrid = addGrid(m_document);
    addSeparator();
    connect(addAction(InLanguage(u"その他の色(&M)...", u"&More Colors...")), &QAction::triggered, this, [this] {
        const QColor color = QColorDialog::getColor(m_color, parentWidget(), InLanguage(u"色の選択", u"Choose a Color"),
                                                    QColorDialog::DontUseNativeDialog);
        // Cancelling the dialog gives an invalid colour, and the old one stays.
        if (color.isValid())
            choose(color);
    });
    // However the menu closes, by Esc too, listeners learn that the hovering is over.
    connect(this, &QMenu::aboutToHide, this, [this] { emit colorHovered({}); });
    SetPalette(DefaultPalette());
    SetDocumentColors({});
}

const QList<QColor> &CColorPopupEx::DefaultPalette()
{
    static const QList<QColor> palette = [] {
        QList<QColor> colors;
        // These have red in the lowest byte, so 0x0000FF is red, while the QRgb values further
        // down have blue there.
        for (const quint32 value : // four rows from strong to pale, then dark
             {0x0000FF, 0x007FFF, 0x00FFFF, 0x00FF7F, 0x00FF00, 0xFFFF00, 0xFF0000, 0xFF00FF, 0x7F00FF, 0x000000,
              0x7F7FFF, 0x7FBFFF, 0x7FFFFF, 0x7FFFBF, 0x7FFF7F, 0xFFFF7F, 0xFF7F7F, 0xFF7FFF, 0xBF7FFF, 0x7F7F7F,
              0xBFBFFF, 0xBFDFFF, 0xBFFFFF, 0xBFFFDF, 0xBFFFBF, 0xFFFFBF, 0xFFBFBF, 0xFFBFFF, 0xDFBFFF, 0xBFBFBF,
              0x00007F, 0x003F7F, 0x007F7F, 0x007F3F, 0x007F00, 0x7F7F00, 0x7F0000, 0x7F007F, 0x3F007F, 0xFFFFFF})
            colors << fromColorRef(value);
        // QColor ignores the alpha of a QRgb, so these are opaque although their top byte is 0.
        for (const QRgb value : // plaster, linen, woods, clay, plants, slate: what rooms are made of
             {0xF7F4EE, 0xEAE0D0, 0xD9C5A3, 0xB88B5A, 0x7A5236, 0xB5654A, 0xA9B59A, 0x5E7A6B, 0x7C93A6, 0x4A5058})
            colors << QColor(value);
        return colors;
    }();
    return palette;
}

void CColorPopupEx::SetPalette(const QList<QColor> &palette)
{
    m_palette->setColors(palette);
    m_palette->mark(m_color);
}

// Title and grid vanish together when there are no colours. The mark is not renewed here, so
// SetColor has to follow, as it does in openPopup.
void CColorPopupEx::SetDocumentColors(const QList<QColor> &colors)
{
    m_document->setColors(colors);
    m_documentTitle->setVisible(!colors.isEmpty());
    m_documentGrid->setVisible(!colors.isEmpty());
}

void CColorPopupEx::SetColor(const QColor &color)
{
    m_color = color;
    m_palette->mark(color);
    m_document->mark(color);
}

QAction *CColorPopupEx::AddEntry(const QString &text)
{
    auto *action = new QAction(text, this);
    insertAction(m_first, action);
    return action;
}

// The menu stays the property of the caller, as inserting it does not pass on ownership.
void CColorPopupEx::AddEntryMenu(QMenu *menu)
{
    insertMenu(m_first, menu);
}

// Closing comes before the signal: listeners first hear that nothing is hovered and then get the
// chosen colour, so the end of the hovering cannot undo the choice.
void CColorPopupEx::choose(const QColor &color)
{
    SetColor(color);
    close();
    emit colorChosen(color);
}

CColorItemButton::CColorItemButton(QWidget *parent)
    : QAbstractButton(parent), m_palette(CColorPopupEx::DefaultPalette())
{
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_Hover);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    connect(this, &QAbstractButton::clicked, this, &CColorItemButton::openPopup);
}

// Sends no signal and leaves the mixed state alone; while that is set, the button still shows a
// dash.
void CColorItemButton::SetColor(const QColor &color)
{
    m_color = color;
    update();
}

void CColorItemButton::SetMixed(bool mixed)
{
    m_mixed = mixed;
    update();
}

// An empty palette is ignored, so the popup has at least the colours it had before.
void CColorItemButton::SetPalette(const QList<QColor> &palette)
{
    if (!palette.isEmpty())
        m_palette = palette;
}

// The popup lives on the stack during exec, and its connections end with it. A mixed button passes
// an invalid colour, so no single swatch is marked as the present one.
void CColorItemButton::openPopup()
{
    CColorPopupEx popup(this);
    popup.SetPalette(m_palette);
    popup.SetDocumentColors(m_documentColors);
    popup.SetColor(m_mixed ? QColor() : m_color);
    connect(&popup, &CColorPopupEx::colorHovered, this, &CColorItemButton::colorHovered);
    // The state is complete before the signal goes out, so a listener that asks the button gets
    // the new colour. The automatic entry calls this directly, without the popup's choose.
    const auto choose = [this](const QColor &color) {
        m_mixed = false;
        m_changed = true;
        SetColor(color);
        emit colorChosen(color);
    };
    connect(&popup, &CColorPopupEx::colorChosen, this, choose);
    if (m_automatic.isValid())
        connect(popup.AddEntry(InLanguage(u"自動", u"Automatic")), &QAction::triggered, this,
                [this, choose] { choose(m_automatic); });
    popup.exec(mapToGlobal(QPoint(0, height() + 2)));
}

void CColorItemButton::paintEvent(QPaintEvent *)
{
    QPainter p(this);
    const LookColours &look = lookColours();
    QStyleOptionButton option;
    option.initFrom(this);
    option.state |= isDown() ? QStyle::State_Sunken : QStyle::State_Raised;
    style()->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &p, this);
    // The 21 pixels on the right are for the arrow, which is 14 wide and starts 19 from the edge,
    // leaving 2 between it and the swatch and 5 behind it.
    const QRect place = rect().adjusted(5, 5, -21, -5);
    if (m_mixed) {
        p.setPen(look.softText);
        p.drawText(place, Qt::AlignCenter, u"―"_s);
    } else {
        PaintColorSwatch(&p, place, isEnabled() ? m_color : QColor(0x80, 0x80, 0x80), look.softText);
    }
    option.rect = QRect(width() - 19, 0, 14, height());
    style()->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &p, this);
}
