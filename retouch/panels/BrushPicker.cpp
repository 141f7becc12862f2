/*
 * Shows the brush pictures of one kind as a grid of checkable tiles and reports the clicked file
 * with its size. The constructor finds the files by name pattern, reads a size from the name for
 * kinds that have one, and turns each picture into an opacity mask. A tile inks its mask at each
 * painting, so it follows the colours of the current look.
 */
#include "retouch/panels/BrushPicker.h"

#include "common/Look.h"
#include "platform/Folders.h"

#include <QButtonGroup>
#include <QDir>
#include <QGridLayout>
#include <QPainter>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

constexpr int across = 4;
constexpr QSize tile(52, 40);

// White in the file is where the brush paints.
QImage pictureOf(const QString &path, int size)
{
    QImage brush(path);
    // The picture grows more slowly than the size and stays within 4 to 32: size 20 gives 7 + 3 =
    // 10, size 100 gives 40 and is cut to 32. Size 0 stands for no size and gives 30.
    const int side = size ? std::clamp(size * 3 / 8 + 3, 4, 32) : 30;
    brush = brush.convertToFormat(QImage::Format_Grayscale8)
                .scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    // Both formats have one byte per pixel, so grey becomes opacity as it stands: white is opaque,
    // black clear.
    brush.reinterpretAsFormat(QImage::Format_Alpha8);
    return brush;
}

QImage inked(const QImage &brush, const QColor &colour)
{
    QImage ink(brush.size(), QImage::Format_ARGB32_Premultiplied);
    ink.fill(colour);
    QPainter painter(&ink);
    // DestinationIn keeps the filled colour only as far as the mask is opaque.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, brush);
    return ink;
}

class Tile : public QToolButton
{
public:
    explicit Tile(QImage brush) : m_brush(std::move(brush))
    {
        setCheckable(true);
        setMinimumSize(tile);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        const LookColours &colours = lookColours();
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(isChecked() || hasFocus() ? colours.accent : colours.line);
        painter.setBrush(isChecked() || underMouse() ? colours.softAccent : colours.panel);
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
        painter.drawImage((width() - m_brush.width()) / 2, (height() - m_brush.height()) / 2,
                          inked(m_brush, colours.iconLine)); // another look has another one
    }

private:
    QImage m_brush;
};

} // namespace

BrushPicker::BrushPicker(Kind kind, const QString &chosenFile) : m_buttons(new QButtonGroup(this))
{
    // Indexed by int(kind), so the order must follow the enumerators of Kind.
    const QStringList patterns[] = {
        {u"soft-*.png"_s, u"hard-*.png"_s}, {u"pen-*.png"_s}, {u"leaf-*.png"_s}, {u"chalk-*.png"_s}};
    const bool sized = kind == Kind::Brush || kind == Kind::Pen;
    const QDir folder(Folders::data(u"brushes"_s));
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(6);
    for (const QString &pattern : patterns[int(kind)])
        for (const QString &file : folder.entryList({pattern}, QDir::Files, QDir::Name)) {
            // "soft-20.png" gives "20.png" behind the hyphen and 20 before the point.
            const int size = sized ? file.section(u'-', 1).section(u'.', 0, 0).toInt() : 0;
            auto *button = new Tile(pictureOf(folder.filePath(file), size));
            button->setToolTip(sized ? u"%1 px"_s.arg(size) : QString());
            button->setChecked(file == chosenFile);
            // The count before adding is the next free place: place 5 is row 1, column 1.
            const int place = int(m_buttons->buttons().size());
            grid->addWidget(button, place / across, place % across);
            m_buttons->addButton(button);
            connect(button, &QToolButton::clicked, this, [this, file, size] { emit chosen(file, size); });
        }
}

} // namespace retouch
