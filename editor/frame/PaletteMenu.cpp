#include "editor/frame/PaletteMenu.h"

#include "common/Look.h"
#include "imaging/Gradation.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QHelpEvent>
#include <QPainter>
#include <QToolTip>
#include <QWidgetAction>

namespace {

constexpr int gap = 4;

// The order in which the gradations stand in their palette.
constexpr int gradationKinds[] = {9, 1, 2, 0, 4, 7, 10, 8, 11, 5, 6};

} // namespace

class PaletteMenu::Grid : public QWidget
{
public:
    Grid(PaletteMenu &menu, QList<PaletteEntry> entries, QSize cell)
        : m_menu(menu), m_entries(std::move(entries)), m_cell(cell), m_columns(ColumnsFor(int(m_entries.size()))),
          m_pictures(m_entries.size())
    {
        setMouseTracking(true);
        const int rows = (int(m_entries.size()) + m_columns - 1) / m_columns;
        setFixedSize(m_columns * (cell.width() + gap) + gap, rows * (cell.height() + gap) + gap);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        for (int i = 0; i < m_entries.size(); ++i) {
            const QRect place = Place(i);
            if (m_pictures[i].isNull() && m_entries[i].picture)
                m_pictures[i] = m_entries[i].picture(place.size() * devicePixelRatioF());
            const QSize size = m_pictures[i].size().scaled(place.size(), Qt::KeepAspectRatio);
            QRect picture({}, size);
            picture.moveCenter(place.center());
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            painter.drawImage(picture, m_pictures[i]);
            painter.setPen(i == m_hot ? QPen(lookColours().accent, 2) : QPen(lookColours().line));
            painter.drawRect(place.adjusted(0, 0, -1, -1));
        }
    }
    void mouseMoveEvent(QMouseEvent *event) override { SetHot(At(event->position().toPoint())); }
    void leaveEvent(QEvent *) override { SetHot(-1); }
    void mouseReleaseEvent(QMouseEvent *event) override
    {
        const int index = At(event->position().toPoint());
        if (index < 0)
            return;
        m_hot = -1; // what was previewed is replaced by the choice
        for (QWidget *menu = &m_menu; menu; menu = menu->parentWidget()) {
            if (auto *popup = qobject_cast<QMenu *>(menu))
                popup->close();
        }
        emit m_menu.chosen(m_entries[index].value);
    }
    bool event(QEvent *event) override
    {
        if (event->type() == QEvent::ToolTip) {
            const auto *help = static_cast<QHelpEvent *>(event);
            const int index = At(help->pos());
            QToolTip::showText(help->globalPos(), index < 0 ? QString() : m_entries[index].name, this);
            return true;
        }
        return QWidget::event(event);
    }

private:
    QRect Place(int index) const
    {
        return {
            QPoint(gap + index % m_columns * (m_cell.width() + gap), gap + index / m_columns * (m_cell.height() + gap)),
            m_cell};
    }
    int At(QPoint point) const
    {
        for (int i = 0; i < m_entries.size(); ++i) {
            if (Place(i).contains(point))
                return i;
        }
        return -1;
    }
    void SetHot(int index)
    {
        if (index == m_hot)
            return;
        m_hot = index;
        update();
        emit m_menu.hovered(index < 0 ? QVariant() : m_entries[index].value);
    }

    PaletteMenu &m_menu;
    QList<PaletteEntry> m_entries;
    QSize m_cell;
    int m_columns, m_hot = -1;
    QList<QImage> m_pictures;
};

int PaletteMenu::ColumnsFor(int entries)
{
    return int(std::sqrt(double(entries))) + 1;
}

PaletteMenu::PaletteMenu(const QString &title, QList<PaletteEntry> entries, QSize cell, QWidget *parent)
    : QMenu(title, parent)
{
    if (entries.isEmpty())
        return;
    auto *action = new QWidgetAction(this);
    action->setDefaultWidget(new Grid(*this, std::move(entries), cell));
    addAction(action);
}

QList<PaletteEntry> GradationEntries(const QColor &color1, const QColor &color2)
{
    QList<PaletteEntry> entries;
    for (const int kind : gradationKinds) {
        entries.append({kind, {}, [=](QSize size) {
                            QImage image(size, QImage::Format_RGB32);
                            image.fill(Qt::white);
                            CGradationInfo info;
                            info.kind = GradationKind(kind);
                            info.color1 = color1;
                            info.color2 = color2;
                            QPainter painter(&image);
                            CGradation::Prepare(painter, image.rect(), info);
                            return image;
                        }});
    }
    return entries;
}

QList<PaletteEntry> PictureEntries(const QString &folder)
{
    QList<PaletteEntry> entries;
    const QDir dir(Folders::data(folder));
    for (const QFileInfo &file : dir.entryInfoList(QDir::Files, QDir::Name)) {
        const QString path = file.filePath();
        entries.append({path, file.completeBaseName(), [path](QSize size) {
                            picture::Want want;
                            const Result<picture::Info> info = picture::probe(path);
                            if (info && !info->pages.isEmpty())
                                want.size = picture::fitted(info->pages.first().size,
                                                            std::max(size.width(), size.height()));
                            return picture::decode(path, want).value_or({});
                        }});
    }
    return entries;
}
