#include "retouch/dialogs/ColPaletteDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"

#include <QColorDialog>
#include <QGridLayout>
#include <QHelpEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QToolTip>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int across = 16, cell = 18;

} // namespace

CQXColorBar::CQXColorBar(const QList<QColor> &palette, int transparentIndex)
    : m_palette(palette), m_transparent(transparentIndex)
{
    setFocusPolicy(Qt::StrongFocus);
    setFixedSize(sizeHint());
}

QSize CQXColorBar::sizeHint() const
{
    return {across * cell + 1, (int(m_palette.size()) + across - 1) / across * cell + 1};
}

QRect CQXColorBar::CellAt(int index) const
{
    return {index % across * cell, index / across * cell, cell + 1, cell + 1};
}

int CQXColorBar::HitTest(QPoint at) const
{
    const int index = at.y() / cell * across + at.x() / cell;
    return at.x() >= 0 && at.y() >= 0 && at.x() < across * cell && index < m_palette.size() ? index : -1;
}

void CQXColorBar::SetSelectedIndex(int index)
{
    m_selected = index;
    update();
    emit chosen();
}

void CQXColorBar::SetPaletteColor(int index, const QColor &color)
{
    m_palette[index] = color;
    update();
    emit chosen();
}

void CQXColorBar::paintEvent(QPaintEvent *)
{
    const LookColours &colours = lookColours();
    QPainter painter(this);
    for (int i = 0; i < m_palette.size(); ++i) {
        const QRect place = CellAt(i);
        painter.fillRect(place, colours.line);
        const QRect inside = place.adjusted(1, 1, -1, -1);
        painter.fillRect(inside, IsTransparent(i) ? QColor(Qt::white) : m_palette[i]);
        if (!IsTransparent(i))
            continue;
        const QSize quarter = inside.size() / 2;
        painter.fillRect(QRect(inside.topLeft(), quarter), QColor(0xcc, 0xcc, 0xcc));
        painter.fillRect(QRect(inside.topLeft() + QPoint(quarter.width(), quarter.height()), inside.bottomRight()),
                         QColor(0xcc, 0xcc, 0xcc));
    }
    if (m_selected < 0)
        return;
    painter.setPen(QPen(Qt::white, 1));
    painter.drawRect(CellAt(m_selected).adjusted(2, 2, -3, -3));
    painter.setPen(QPen(colours.accent, 2));
    painter.drawRect(CellAt(m_selected).adjusted(1, 1, -1, -1));
}

void CQXColorBar::mousePressEvent(QMouseEvent *event)
{
    if (const int index = HitTest(event->pos()); index >= 0 && event->button() == Qt::LeftButton)
        SetSelectedIndex(index);
}

void CQXColorBar::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (HitTest(event->pos()) >= 0 && event->button() == Qt::LeftButton)
        emit opened();
}

void CQXColorBar::keyPressEvent(QKeyEvent *event)
{
    const int by = event->key() == Qt::Key_Left    ? -1
                   : event->key() == Qt::Key_Right ? 1
                   : event->key() == Qt::Key_Up    ? -across
                   : event->key() == Qt::Key_Down  ? across
                                                   : 0;
    if (!by)
        return QWidget::keyPressEvent(event);
    if (const int index = m_selected + by; index >= 0 && index < m_palette.size())
        SetSelectedIndex(index);
}

bool CQXColorBar::event(QEvent *event)
{
    if (event->type() != QEvent::ToolTip)
        return QWidget::event(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const int index = HitTest(help->pos());
    if (index < 0) {
        QToolTip::hideText();
        return true;
    }
    const QColor &color = m_palette[index];
    const auto hex = [](int part) { return u"%1"_s.arg(part, 2, 16, QChar(u'0')).toUpper(); };
    const QString name = u"Hex={%1,%2,%3}"_s.arg(hex(color.red()), hex(color.green()), hex(color.blue()));
    QToolTip::showText(help->globalPos(), IsTransparent(index) ? NumberedText(198) : name, this, CellAt(index));
    return true;
}

// ---- The dialog

CColPaletteDlg::CColPaletteDlg(Engine &engine, PageId page, const QColor &color, QWidget *owner)
    : QDialog(owner), m_engine(engine), m_page(page),
      m_change(std::make_unique<Transaction>(engine.undo, engine.images.GetParentImage(page), NumberedText(796))),
      m_bar(new CQXColorBar(engine.images.GetPagePalette(page), engine.images.GetPageInfo(page).transparentIndex)),
      m_color(color), m_index(new QLabel), m_edit(MakeButton(InLanguage(u"色の変更(&C)...", u"&Change color...")))
{
    setWindowTitle(InLanguage(u"カラーパレット", u"Color Palette"));
    auto *values = new QGridLayout;
    values->setHorizontalSpacing(Space::rows);
    values->setVerticalSpacing(Space::rows);
    const QString names[] = {u"R:"_s, u"G:"_s, u"B:"_s};
    for (int i = 0; i < 3; ++i) {
        m_parts[i] = new QLabel;
        values->addWidget(new QLabel(names[i]), i, 0);
        values->addWidget(m_parts[i], i, 1);
    }
    values->addWidget(new QLabel(u"Idx:"_s), 3, 0);
    values->addWidget(m_index, 3, 1);
    values->setColumnMinimumWidth(1, 64);
    values->setRowStretch(4, 1);
    values->addWidget(m_edit, 5, 0, 1, 2);
    auto *row = InRow({{m_bar, 0, Qt::AlignTop}, values}, Space::around);
    auto *layout = MakeColumn(this, {row, MakeOkCancel(this)});
    layout->setSizeConstraint(QLayout::SetFixedSize);
    connect(m_bar, &CQXColorBar::chosen, this, &CColPaletteDlg::ShowEntry);
    connect(m_bar, &CQXColorBar::opened, this, &CColPaletteDlg::ChangeColor);
    connect(m_edit, &QPushButton::clicked, this, &CColPaletteDlg::ChangeColor);
    int same = -1;
    for (int i = int(m_bar->GetPalette().size()) - 1; i >= 0; --i)
        if (m_bar->GetPalette()[i].rgb() == color.rgb() && !m_bar->IsTransparent(i))
            same = i;
    m_bar->SetSelectedIndex(same);
}

CColPaletteDlg::~CColPaletteDlg() = default; // what was not accepted goes back with its transaction

void CColPaletteDlg::ShowEntry()
{
    const int index = m_bar->GetSelectedIndex();
    const bool clear = m_bar->IsTransparent(index);
    if (index >= 0 && !clear)
        m_color = m_bar->GetPalette()[index];
    const int parts[] = {m_color.red(), m_color.green(), m_color.blue()};
    for (int i = 0; i < 3; ++i)
        m_parts[i]->setText(!clear ? QString::number(parts[i]) : i == 0 ? NumberedText(761) : QString());
    m_index->setText(index >= 0 ? QString::number(index) : QString());
    m_edit->setEnabled(index >= 0 && !clear);
}

void CColPaletteDlg::ChangeColor()
{
    const int index = m_bar->GetSelectedIndex();
    if (index < 0 || m_bar->IsTransparent(index))
        return;
    const QColor color = QColorDialog::getColor(m_bar->GetPalette()[index], this);
    if (!color.isValid())
        return;
    QList<QColor> palette = m_engine.images.GetPagePalette(m_page);
    palette[index] = color;
    if (ShowFailure(this, m_engine.images.SetPagePalette(m_page, palette)))
        return;
    m_bar->SetPaletteColor(index, color);
    m_engine.images.NotifyPageUpdate(m_page);
}

void CColPaletteDlg::accept()
{
    if (!ShowFailure(this, m_change->commit()))
        QDialog::accept();
}

} // namespace retouch
