/*
 * Lets the user choose one of the registered shapes from a grid of small drawings. The list box
 * draws an icon for each shape in the order of RegisteredShapes(), so a row number is also the
 * index of the shape. The dialog relies on this when it shows the name of the current row, and the
 * caller reads the same number through GetSelected().
 */
#include "editor/dialogs/properties/ShapeDlg.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/drawobj/RegisteredShapes.h"

#include <QLabel>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr int cell = 50, columns = 8;

// Draws in units of the cell while the pixmap has the screen's resolution: at a ratio of 2 it is
// 100 pixels wide but still measures 50.
QIcon pictureOf(int index, double ratio)
{
    CDrawShape shape;
    shape.SetGlyph(*CreateShapeOutline(index));
    const Rect design = shape.GetGlyph()->box;
    shape.SetPosition(Rect(QPoint(), design.size() * 10)); // drawn large, so that nothing is rounded
    QPixmap picture(QSize(cell, cell) * ratio);
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // A design of 40 by 30 is laid out as 400 by 300, moved by 5 and 10 to the middle of the cell,
    // and scaled back to 40 by 30. The pen of 13 shrinks likewise, to 1.3.
    painter.translate((cell - design.width()) / 2.0, (cell - design.height()) / 2.0);
    painter.scale(0.1, 0.1);
    painter.setPen(QPen(lookColours().iconLine, 13));
    painter.setBrush(lookColours().iconFill);
    painter.drawPath(shape.GetOutline());
    return picture;
}

} // namespace

CShapeListBox::CShapeListBox(QWidget *parent) : QListWidget(parent)
{
    setViewMode(IconMode);
    setMovement(Static);
    setResizeMode(Adjust);
    setIconSize({cell, cell});
    setGridSize({cell + Space::inside, cell + Space::inside});
    setUniformItemSizes(true);
    int index = 0;
    for (const SHAPEOUTLINE &shape : RegisteredShapes()) {
        auto *item = new QListWidgetItem(pictureOf(index++, devicePixelRatioF()), {}, this);
        item->setToolTip(QString::fromUtf16(shape.name));
    }
    // Rounded up, so that a last row that is not full still counts: 17 shapes in 8 columns make
    // (17 + 7) / 8 = 3 rows. The box is fixed to this size and does without scroll bars.
    const int rows = (count() + columns - 1) / columns, step = cell + Space::inside;
    setFixedSize(columns * step + 2 * Space::inside, rows * step + 2 * Space::inside);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

CShapeDlg::CShapeDlg(int selected, QWidget *parent) : QDialog(parent), m_shapes(new CShapeListBox), m_name(new QLabel)
{
    setWindowTitle(u"登録図形"_s);
    auto *buttons = new QHBoxLayout;
    for (const QString &caption : {u"新規登録"_s, u"削除"_s, u"更新"_s}) {
        auto *button = new QPushButton(caption); // the shapes come with the program
        button->setEnabled(false);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    buttons->addWidget(MakeOkCancel(this));
    InColumn(this, {new QLabel(u"登録されている図形:"_s), m_shapes,
                    InRow({new QLabel(u"選択中の図形名称"_s), Space::rows, {m_name, 1}}), Space::rows, buttons})
        ->setSizeConstraint(QLayout::SetFixedSize);
    connect(m_shapes, &QListWidget::currentRowChanged, this, &CShapeDlg::ShowName);
    connect(m_shapes, &QListWidget::itemDoubleClicked, this, &CShapeDlg::accept);
    // Comes after the connections, so that the name of the first selection is shown too.
    m_shapes->setCurrentRow(selected);
    m_shapes->setFocus();
}

void CShapeDlg::ShowName()
{
    const int index = GetSelected();
    m_name->setText(index < 0 ? QString() : QString::fromUtf16(RegisteredShapes()[size_t(index)].name));
}

// OK and a double click both end here. Without a current row the dialog warns and stays open, so
// after acceptance GetSelected() is a valid index.
void CShapeDlg::accept()
{
    if (GetSelected() >= 0) {
        QDialog::accept();
        return;
    }
    AppMessageBox(this, u"図形が選択されていません。"_s, QMessageBox::Warning);
}
