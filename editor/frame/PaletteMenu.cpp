/*
 * Shows choices as a grid of small pictures, puts that grid into menus and supplies the entries
 * for gradations, patterns, textures and lines. An entry holds a value, a name and a function that
 * draws its picture; the grid calls the function when it first paints the entry and keeps the
 * result. Pointing at an entry is reported by hovered() and choosing it by chosen(). PaletteMenu
 * passes both on, but closes the open menus before it reports a choice.
 */
#include "editor/frame/PaletteMenu.h"

#include "common/Look.h"
#include "common/commands/CommandRegistry.h"
#include "editor/drawobj/FillImages.h"
#include "editor/drawobj/OutlinePainter.h"
#include "imaging/Gradation.h"
#include "imaging/MaterialIndex.h"
#include "platform/Folders.h"

#include <QAbstractButton>
#include <QHelpEvent>
#include <QPainter>
#include <QToolTip>
#include <QWidgetAction>

using namespace Qt::StringLiterals;

namespace {

// Space between the cells and around them. It is also the margin of icons within their cells and,
// doubled, that on either side of a name.
constexpr int gap = 4;

// The order in which the gradations stand in their palette.
constexpr int gradationKinds[] = {9, 1, 2, 0, 4, 7, 10, 8, 11, 5, 6};

} // namespace

// ---- The grid

PaletteGrid::PaletteGrid(QList<PaletteEntry> entries, QSize cell, Style style, QWidget *parent)
    : QWidget(parent), m_cell(cell), m_style(style), m_columns(style == Style::Names ? 1 : 0)
{
    // Without this Qt reports mouse movement only while a button is pressed, and nothing could
    // light up under the pointer.
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    SetEntries(std::move(entries));
}

void PaletteGrid::SetColumns(int columns)
{
    m_columns = columns;
    // The size follows from the columns, so it is fixed anew after they are set.
    setFixedSize(sizeHint());
}

void PaletteGrid::SetEntries(QList<PaletteEntry> entries)
{
    m_entries = std::move(entries);
    // Runs parallel to the entries by index. A null image means that the picture has still to be
    // drawn.
    m_pictures = QList<QImage>(m_entries.size());
    // The old index may lie outside the new list. The current choice can stay, as it is kept as a
    // value and not as an index.
    m_hot = -1;
    setFixedSize(sizeHint());
    update();
}

void PaletteGrid::Enable(const std::function<bool(const QVariant &value)> &rule)
{
    // The result is stored in the entries themselves, so it is gone after SetEntries() and has to
    // be applied again.
    for (PaletteEntry &entry : m_entries)
        entry.enabled = rule(entry.value);
    update();
}

void PaletteGrid::SetCurrent(const QVariant &value)
{
    // An invalid value marks nothing as current.
    m_current = value;
    update();
}

QSize PaletteGrid::CellSize() const
{
    int names = 0;
    for (const PaletteEntry &entry : m_entries)
        names = std::max(names, m_style == Style::Names ? fontMetrics().horizontalAdvance(entry.name) : 0);
    // With names, the cells are as wide as the longest one needs: a picture of 110 and a name of
    // 60 pixels make 110 + 60 + 16 = 186. In the other styles the cell is just the picture.
    return m_cell + QSize(names ? names + 4 * gap : 0, 0);
}

QSize PaletteGrid::sizeHint() const
{
    // Rounds up, so that a last row that is not full counts too. Eleven cells of 49 x 49 in four
    // columns need (11 + 3) / 4 = 3 rows, which makes 4 * 53 + 4 = 216 by 3 * 53 + 4 = 163 pixels.
    const int rows = (int(m_entries.size()) + Columns() - 1) / Columns();
    const QSize cell = CellSize();
    return {Columns() * (cell.width() + gap) + gap, rows * (cell.height() + gap) + gap};
}

QRect PaletteGrid::Place(int index) const
{
    const QSize cell = CellSize();
    // Fills row by row: in four columns of 49 pixel cells, index 5 is in column 1 and row 1, at
    // (57, 57).
    return {QPoint(gap + index % Columns() * (cell.width() + gap), gap + index / Columns() * (cell.height() + gap)),
            cell};
}

int PaletteGrid::At(QPoint point) const
{
    // Disabled entries count as empty space, just like the gaps, so the pointer can't reach them.
    for (int i = 0; i < m_entries.size(); ++i)
        if (m_entries[i].enabled && Place(i).contains(point))
            return i;
    return -1;
}

void PaletteGrid::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const LookColours &look = lookColours();
    for (int i = 0; i < m_entries.size(); ++i) {
        const QRect cell = Place(i);
        const bool hot = i == m_hot, current = m_current.isValid() && m_entries[i].value == m_current;
        // Icons and names get a coloured ground, which has to be painted before the picture. The
        // pictures style has its frame drawn on top further down instead.
        if (m_style != Style::Pictures && (hot || current)) {
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setPen(hot ? QPen(look.accent) : QPen(Qt::NoPen));
            painter.setBrush(look.softAccent);
            // Moved by half a pixel, so that the thin outline runs through the middle of the
            // pixels and stays sharp.
            painter.drawRoundedRect(QRectF(cell).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
            painter.setBrush(Qt::NoBrush);
            painter.setRenderHint(QPainter::Antialiasing, false);
        }
        const int inset = m_style == Style::Icons ? gap : 0;
        // Measured by m_cell and not by the whole cell, which is wider if a name stands beside the
        // picture.
        const QRect place = QRect(cell.topLeft(), m_cell).adjusted(inset, inset, -inset, -inset);
        // Drawn at the first painting, in device pixels, so that it is sharp on high-resolution
        // screens.
        if (m_pictures[i].isNull() && m_entries[i].picture)
            m_pictures[i] = m_entries[i].picture(place.size() * devicePixelRatioF());
        QRect picture({}, m_pictures[i].size().scaled(place.size(), Qt::KeepAspectRatio));
        picture.moveCenter(place.center());
        painter.setOpacity(isEnabled() && m_entries[i].enabled ? 1 : 0.35);
        painter.drawImage(picture, m_pictures[i]);
        painter.setOpacity(1);
        if (m_style == Style::Pictures) {
            painter.setPen(hot || current ? QPen(look.accent, 2) : QPen(look.line));
            // Both rectangles are pulled in to stay within the place: a pen of 2 reaches one pixel
            // to either side, and a thin one draws one pixel beyond the width and height.
            painter.drawRect(hot || current ? place.adjusted(1, 1, -1, -1) : place.adjusted(0, 0, -1, -1));
        } else if (m_style == Style::Names) {
            painter.setPen(look.text);
            painter.drawText(cell.adjusted(m_cell.width() + 2 * gap, 0, 0, 0), Qt::AlignVCenter, m_entries[i].name);
        }
    }
}

void PaletteGrid::focusInEvent(QFocusEvent *event)
{
    // Reached by keyboard, the grid lights up its first entry so that the arrows have a place to
    // start from. With the mouse, the pointer decides.
    if (m_hot < 0 && event->reason() != Qt::MouseFocusReason && !underMouse())
        SetHot(0);
}

void PaletteGrid::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    const int step = key == Qt::Key_Left    ? -1
                     : key == Qt::Key_Right ? 1
                     : key == Qt::Key_Up    ? -Columns()
                     : key == Qt::Key_Down  ? Columns()
                                            : 0;
    // A step that would leave the list is not taken, and the key falls through to ignore(). With
    // 11 entries in four columns, Down leads from 2 to 6, but from 8 it would lead to 12 and goes
    // to the menu. Right goes on from the end of a row to the start of the next.
    if (step && m_hot + step >= 0 && m_hot + step < m_entries.size() && !(Columns() == 1 && std::abs(step) != 1))
        return SetHot(m_hot + step);
    if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space)
        return Choose(m_hot);
    event->ignore(); // the menu takes the arrows that lead out of the grid, and Esc
}

void PaletteGrid::changeEvent(QEvent *event)
{
    // Emptying the images keeps the list as long as that of the entries, and the next painting
    // draws them anew.
    if (event->type() == QEvent::PaletteChange)
        m_pictures.fill({}); // drawn in the colours of the look
    QWidget::changeEvent(event);
}

bool PaletteGrid::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip || m_style == Style::Names)
        return QWidget::event(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const int index = At(help->pos());
    // Between the entries the text is empty, which makes Qt hide a tooltip that is still showing.
    QToolTip::showText(help->globalPos(), index < 0 ? QString() : m_entries[index].name, this);
    return true;
}

void PaletteGrid::SetHot(int index)
{
    // The same entry is reported once, however often the pointer moves within it.
    if (index == m_hot)
        return;
    m_hot = index;
    update();
    // An invalid value tells that nothing is pointed at any more, so that a preview can be taken
    // back.
    emit hovered(index < 0 ? QVariant() : m_entries[index].value);
}

void PaletteGrid::Choose(int index)
{
    if (index < 0 || !m_entries[index].enabled)
        return;
    // Set directly instead of through SetHot(), which would emit hovered() with an invalid value
    // just before the choice.
    m_hot = -1; // what was previewed is replaced by the choice
    update();
    emit chosen(m_entries[index].value);
}

// ---- The menu

namespace {

// The menus out of which this one opened close with it.
void closeAll(QWidget *menu)
{
    // Goes up through all the parents. Widgets between the menus that are no menus themselves are
    // passed over, not taken as the end.
    for (; menu; menu = menu->parentWidget())
        if (auto *popup = qobject_cast<QMenu *>(menu))
            popup->close();
}

} // namespace

PaletteMenu::PaletteMenu(const QString &title, QList<PaletteEntry> entries, QSize cell, QWidget *parent,
                         PaletteGrid::Style style)
    : QMenu(title, parent)
{
    // Without entries the menu stays empty, and AddTearOff() then adds no handle to it either.
    if (entries.isEmpty())
        return;
    m_grid = new PaletteGrid(std::move(entries), cell, style, this);
    auto *action = new QWidgetAction(this);
    // The action takes over the grid and deletes it along with itself.
    action->setDefaultWidget(m_grid);
    addAction(action);
    connect(m_grid, &PaletteGrid::hovered, this, &PaletteMenu::hovered);
    connect(m_grid, &PaletteGrid::chosen, this, [this](const QVariant &value) {
        // The menus close first, so that whatever the choice sets off does not run beneath an open
        // popup.
        closeAll(this);
        emit chosen(value);
    });
}

namespace {

// A row of dots, as at the bars that can be moved.
class TearHandle : public QAbstractButton
{
public:
    explicit TearHandle(QWidget *parent) : QAbstractButton(parent)
    {
        // Makes Qt repaint the handle when the pointer enters or leaves, which the highlight in
        // paintEvent() relies on.
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::NoFocus);
        setToolTip(u"独立したツールバーにする"_s);
    }
    QSize sizeHint() const override { return {60, 12}; }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        const LookColours &look = lookColours();
        if (underMouse())
            painter.fillRect(rect().adjusted(gap, 1, -gap, -1), look.softAccent);
        // Thirteen dots, 4 pixels apart around the middle: in a width of 60 they reach from 6 to
        // 56.
        for (int i = -6; i <= 6; ++i)
            painter.fillRect(QRect(width() / 2 + 4 * i, height() / 2 - 1, 2, 2), look.softText);
    }
};

} // namespace

void AddTearOff(QMenu &menu, const std::function<void()> &tear)
{
    // Needs a menu that is already filled, because the handle goes in front of its first action.
    if (menu.isEmpty())
        return;
    auto *handle = new TearHandle(&menu);
    auto *action = new QWidgetAction(&menu);
    action->setDefaultWidget(handle);
    menu.insertAction(menu.actions().first(), action);
    // The menu is the context of the connection, so the reference to it is not used after it is
    // gone. `tear` is copied and may be a temporary of the caller.
    QObject::connect(handle, &QAbstractButton::clicked, &menu, [&menu, tear] {
        closeAll(&menu);
        tear();
    });
}

// ---- What the palettes show

namespace {

// A drawing on nothing, so that the ground of the palette shows through.
template <class Draw>
std::function<QImage(QSize)> drawing(Draw draw)
{
    // The drawing function is copied, as it runs long after this call. It gets a level line
    // through the middle, 4 pixels short of either side: (4, 11) to (106, 11) for a size of 110 x
    // 22.
    return [draw](QSize size) {
        QImage image(size, QImage::Format_ARGB32_Premultiplied);
        // A new QImage has undefined contents, so it must be cleared before anything is drawn on
        // it.
        image.fill(Qt::transparent);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        draw(painter, QLineF(4, size.height() / 2.0, size.width() - 4, size.height() / 2.0));
        return image;
    };
}

// The end sits at `to` and points away from `from`. For the start of a line the two points are
// therefore passed the other way round.
void drawEnd(QPainter &painter, QPointF from, QPointF to, const LineEnd &end, double width)
{
    if (!end.IsDrawn())
        return;
    painter.setPen(QPen(lookColours().text, 1.2, Qt::SolidLine, Qt::RoundCap, Qt::MiterJoin));
    painter.setBrush(lookColours().text);
    painter.drawPath(MakeLineEndPath(from, to, end, width));
}

} // namespace

QList<PaletteEntry> GradationEntries(const QColor &color1, const QColor &color2)
{
    QList<PaletteEntry> entries;
    for (const int kind : gradationKinds) {
        // The value is the kind itself and not its position, so the order of the palette can
        // change without changing what a choice means. The colours are copied into the function,
        // which outlives the arguments.
        entries.append({kind, {}, [=](QSize size) {
                            return CGradation::MakePicture(
                                size, {.kind = GradationKind(kind), .color1 = color1, .color2 = color2});
                        }});
    }
    return entries;
}

namespace {

QList<PaletteEntry> fileEntries(const QString &folder, const std::function<QImage(const QString &name, QSize)> &draw)
{
    QList<PaletteEntry> entries;
    // One entry per file, sorted by name; a folder that does not exist gives an empty list. The
    // value is the file name with its extension, while the name shown is without it.
    for (const QFileInfo &file : QDir(Folders::data(folder)).entryInfoList(QDir::Files, QDir::Name)) {
        const QString name = file.fileName();
        entries.append({name, file.completeBaseName(), [=](QSize size) { return draw(name, size); }});
    }
    return entries;
}

} // namespace

QList<PaletteEntry> PatternEntries(const QColor &color1, const QColor &color2)
{
    return fileEntries(u"パターン"_s, [=](const QString &name, QSize size) {
        // The tile is loaded and coloured when the picture is first wanted, not when the list is
        // made.
        return MakeFillPicture(size, LoadPatternTile({name, toColorRef(color1), toColorRef(color2)}));
    });
}

// Textures are large: a file with small pictures of them saves decoding each one.
QList<PaletteEntry> TextureEntries()
{
    // Loaded at the first call and kept for the rest of the program.
    static const Result<MaterialIndex> small = MaterialIndex::load(Folders::data(u"bin/texture.bin"_s));
    return fileEntries(u"テクスチャ"_s, [](const QString &name, QSize) {
        // The index is searched by name without extension. If it could not be loaded, lacks the
        // texture or yields no image, the texture itself is decoded. The size is ignored, as the
        // grid scales what it gets.
        const MaterialIndex::Entry *entry = small ? small->find(QFileInfo(name).completeBaseName()) : nullptr;
        const QImage image = entry ? entry->image() : QImage();
        return image.isNull() ? LoadTextureTile({name, 0, {}}).image : image;
    });
}

namespace {

std::function<QImage(QSize)> linePicture(LineCommand kind, int index)
{
    switch (kind) {
    case LineCommand::Dash:
        return drawing([index](QPainter &painter, const QLineF &line) {
            // Counts on the order of Qt's pen styles: 0 is solid, 1 dashed, 2 dotted, 3 dash-dot
            // and 4 dash-dot-dot.
            painter.setPen(QPen(lookColours().text, 2, Qt::PenStyle(Qt::SolidLine + index), Qt::FlatCap));
            painter.drawLine(line);
        });
    case LineCommand::Width:
        return drawing([index](QPainter &painter, const QLineF &line) {
            // From millimetres to pixels at 96 per inch, kept within what can be seen and fits the
            // cell: 1 mm gives 3.8 pixels, 0.1 mm is raised to 0.5 and 10 mm is cut from 37.8 to
            // 18.
            const double pixels = std::clamp(lineWidths[index] * 96 / 25.4, 0.5, 18.0);
            painter.setPen(QPen(lookColours().text, pixels, Qt::SolidLine, Qt::FlatCap));
            painter.drawLine(line);
        });
    case LineCommand::Arrow:
        break;
    }
    return drawing([index](QPainter &painter, const QLineF &line) {
        constexpr double width = 1.5, inset = 8;
        const auto [start, end] = LineEndsOf(index);
        // Leaves room for the ends: in a picture 110 wide the line runs from 12 to 98.
        const QPointF a = line.p1() + QPointF(inset, 0), b = line.p2() - QPointF(inset, 0);
        painter.setPen(QPen(lookColours().text, width, Qt::SolidLine, Qt::FlatCap));
        painter.drawLine(a, b);
        drawEnd(painter, b, a, start, width);
        drawEnd(painter, a, b, end, width);
    });
}

} // namespace

PaletteMenu *MakeLineMenu(const QString &title, LineCommand kind, CommandRegistry &commands, QWidget *parent)
{
    constexpr QSize cell(110, 22);
    QList<PaletteEntry> entries;
    for (int i = 0; i < LineChoices(kind); ++i) {
        // The commands of one kind are numbered in sequence from the kind itself, and the one
        // right behind the choices is the extra action below the separator. Commands added in
        // between have to keep to this.
        const int command = int(kind) + i;
        entries.append({command, commands.action(command)->text(), linePicture(kind, i)});
    }
    auto *menu = new PaletteMenu(title, entries, cell, parent, PaletteGrid::Style::Names);
    QObject::connect(menu, &PaletteMenu::chosen, &commands,
                     [&commands](const QVariant &command) { commands.execute(command.toInt()); });
    menu->addSeparator();
    menu->addAction(commands.action(int(kind) + LineChoices(kind)));
    return menu;
}
