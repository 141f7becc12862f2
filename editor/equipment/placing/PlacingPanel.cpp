/*
 * Builds the side panel for a placement and turns what the user does there into signals. All
 * widgets are made once in the constructor; the methods that show a product, a set or frames then
 * fill or hide parts of them, so they are meant for a new panel. Choices stay in the widgets, in
 * the current mark and in the list of parts, where the owner reads them when a signal arrives. The
 * owner in turn sets the quantity, the hint and the state of the buttons. An event filter on the
 * application handles Enter and Escape.
 */
#include "editor/equipment/placing/PlacingPanel.h"

#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/Labels.h"
#include "editor/dialogs/properties/EquipMarkPicker.h"
#include "editor/drawobj/ObjectStyle.h"
#include "editor/equipment/placing/MarkSelectDlg.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ProductText.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QScrollArea>

using namespace Qt::StringLiterals;

namespace {

// Texts of products may be long; the panel never grows.
void showShort(QLabel *label, const QString &text, int width)
{
    // Cut in the middle, so that the start and the end of a long text both stay readable. The
    // tooltip has the whole text only if something was cut, and an empty text hides the label.
    label->setText(label->fontMetrics().elidedText(text, Qt::ElideMiddle, width));
    label->setToolTip(label->text() == text ? QString() : text);
    label->setVisible(!text.isEmpty());
}

void showMark(QToolButton &button, const CEquipInfo &mark)
{
    button.setIcon(MakeMarkPicture(mark.markNumber, fromColorRef(mark.markColour), 20));
}

CNumEdit *countField()
{
    auto *field = new CNumEdit({1, mostMarks, 0, u"1 から 99までの整数を入力して下さい!"_s});
    field->SetValue(1);
    return field;
}

} // namespace

CPlacingPanel::CPlacingPanel(const CMarkInfoTbl &sizes, const QList<QColor> &colors, const QStringList &rooms)
    : m_markSizes(sizes), m_markColors(colors), m_rooms(QStringList{QString()} + rooms)
{
    setObjectName(u"placing"_s);
    setFixedWidth(width);
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Base);
    setWindowTitle(u"マークの配置"_s);

    QToolButton *close = MakeToolButton(u"close"_s, u"キャンセル"_s);
    close->setIconSize({12, 12});
    close->setFocusPolicy(Qt::NoFocus);
    connect(close, &QToolButton::clicked, this, &CPlacingPanel::cancelWanted);

    m_hint = new QLabel;
    m_hint->setWordWrap(true);
    m_hint->setTextFormat(Qt::RichText);
    m_hint->setStyleSheet(u"background: %1; color: %2; border-radius: 4px; padding: 6px 8px;"_s.arg(
        lookColours().softAccent.name(), lookColours().accent.name()));
    // Two lines of text, plus the 6 pixels of padding above and below them.
    m_hint->setMinimumHeight(2 * m_hint->fontMetrics().lineSpacing() + 12); // so that no button moves at a click

    m_room = new CTypedCombo;
    m_room->addItems(m_rooms);
    m_quantity = countField();
    m_quantity->SetUnit(u"個"_s);
    m_quantityLabel = MakeLabel(u"数量(&Q):"_s, m_quantity);
    m_markPicture = new QLabel;
    m_changeMark = MakeButton(u"変更(&A)..."_s);
    connect(m_changeMark, &QPushButton::clicked, this, &CPlacingPanel::ChangeMark);

    m_fields = new QWidget;
    auto *fields = new QGridLayout(m_fields);
    fields->setColumnStretch(1, 1);
    fields->addWidget(MakeLabel(u"部屋名(&R):"_s, m_room), 0, 0);
    fields->addWidget(m_room, 0, 1);
    fields->addWidget(m_quantityLabel, 1, 0);
    fields->addWidget(m_quantity, 1, 1);
    m_markRow = new QWidget;
    InRow(m_markRow, {new QLabel(u"マーク:"_s), {m_markPicture, 1, Qt::AlignRight}, m_changeMark});

    m_set = new QScrollArea;
    m_set->setFrameShape(QFrame::NoFrame);
    m_set->setWidgetResizable(true);
    m_set->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_set->hide();

    InColumn(this,
             {InRow({{m_title = MakeBold(new QLabel(windowTitle())), 1}, close}),
              MakeProductRow(),
              {m_set, 10},
              m_hint,
              m_fields,
              m_markRow,
              MakeArrangement(),
              MakeButtons(),
              {}},
             Space::rows, QMargins(12, Space::rows, 12, 12));

    connect(m_quantity, &CNumEdit::valueCommitted, this, &CPlacingPanel::quantityChanged);
    // Comes after the rows are built: it reads the checked method and shows or hides fields that
    // MakeArrangement creates.
    ShowArrangement();
    // Key events go to the widget with the focus, which may be the page. A filter on the panel
    // alone would miss them.
    qApp->installEventFilter(this);
}

QWidget *CPlacingPanel::MakeProductRow()
{
    m_productRow = new QWidget;
    m_productRow->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    m_picture = new QLabel;
    m_picture->setFixedSize(56, 56);
    m_picture->setAlignment(Qt::AlignCenter);
    InRow(m_productRow,
          {m_picture,
           {InColumn({{}, m_name = MakeBold(new QLabel), m_partNumber = MakeSoft(new QLabel), m_price = new QLabel, {}},
                     2),
            1}});
    return m_productRow;
}

QWidget *CPlacingPanel::MakeArrangement()
{
    m_arrangement = new QWidget;
    auto *column = InColumn(m_arrangement, {m_methodName = MakeSoft(new QLabel)});
    m_methods = new QButtonGroup(this);
    auto *buttons = new QHBoxLayout;
    const std::pair<QString, QString> methods[] = {{u"equipment-mark"_s, u"点"_s},
                                                   {u"line"_s, u"直線"_s},
                                                   {u"rectangle"_s, u"矩形"_s},
                                                   {u"ellipse"_s, u"楕円"_s},
                                                   {u"rhombus"_s, u"ひし型"_s}};
    // The position in the list becomes the button's id, and GetMethod casts the checked id to
    // PlacingMethod. So the list has to keep the order of the enum, as do the names in
    // ShowArrangement.
    for (int i = 0; i < 5; ++i) {
        QToolButton *button = MakeToolButton(methods[i].first, methods[i].second);
        button->setAutoRaise(false);
        button->setCheckable(true);
        button->setAccessibleName(methods[i].second);
        button->setFixedSize(28, 28);
        button->setFocusPolicy(Qt::StrongFocus);
        m_methods->addButton(button, i);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    column->addLayout(buttons);
    // One button has to be checked from the start: without any the id would be -1, which is no
    // method.
    m_methods->button(0)->setChecked(true);

    m_counts = new QWidget;
    auto *grid = new QGridLayout(m_counts);
    grid->setSpacing(Space::inside);
    m_across = countField();
    m_down = countField();
    grid->addWidget(MakeLabel(u"横(&V):"_s, m_across), 0, 0);
    grid->addWidget(m_across, 0, 1);
    grid->addWidget(m_downLabel = MakeLabel(u"縦(&Z):"_s, m_down), 0, 2);
    grid->addWidget(m_down, 0, 3);
    m_spreads = new QButtonGroup(this);
    const int ends = int(MarkSpread::Ends), cells = int(MarkSpread::Cells);
    grid->addLayout(MakeRadioRow(m_spreads, {{ends, u"等距離(&M)"_s}, {cells, u"等面積(&N)"_s}}), 1, 0, 1, 4);
    m_spreads->button(cells)->setChecked(true);
    column->addWidget(m_counts);

    // idClicked comes from clicks and not from setChecked, but also when the button that is
    // already checked is clicked again. The fields are updated before the signal, so a listener
    // finds the panel in its new state.
    connect(m_methods, &QButtonGroup::idClicked, this, [this] {
        ShowArrangement();
        emit methodChanged();
    });
    connect(m_spreads, &QButtonGroup::idClicked, this, &CPlacingPanel::arrangementChanged);
    connect(m_across, &CNumEdit::valueCommitted, this, &CPlacingPanel::arrangementChanged);
    connect(m_down, &CNumEdit::valueCommitted, this, &CPlacingPanel::arrangementChanged);
    return m_arrangement;
}

QWidget *CPlacingPanel::MakeButtons()
{
    auto *area = new QWidget;
    auto *grid = new QGridLayout(area);
    // Each button's click is connected straight to a signal of the panel, which passes it on to
    // the owner.
    const auto add = [&](const QString &text, int row, int column, void (CPlacingPanel::*wanted)()) {
        QPushButton *button = MakeButton(text);
        connect(button, &QPushButton::clicked, this, wanted);
        grid->addWidget(button, row, column);
        return button;
    };
    m_place = add(u"配置(&I)"_s, 0, 0, &CPlacingPanel::placeWanted);
    m_finish = add(u"配置完了"_s, 0, 1, &CPlacingPanel::finishWanted);
    m_reset = add(u"リセット"_s, 1, 0, &CPlacingPanel::resetWanted);
    add(u"キャンセル"_s, 1, 1, &CPlacingPanel::cancelWanted);
    m_finish->setDefault(true); // as it looks; Enter is taken below
    return area;
}

void CPlacingPanel::ShowArrangement()
{
    const PlacingMethod method = GetMethod();
    constexpr const char16_t *names[] = {u"1つずつ", u"直線", u"矩形", u"楕円", u"ひし型"};
    m_methodName->setText(u"並べ方: "_s + QString::fromUtf16(names[int(method)]));
    m_counts->setVisible(method != PlacingMethod::Points);
    // These two have rows as well as columns. For the others GetDown returns 1, whatever the
    // hidden field holds.
    const bool rows = method == PlacingMethod::Rectangle || method == PlacingMethod::Rhombus;
    m_down->setVisible(rows);
    m_downLabel->setVisible(rows);
}

// The picture is scaled until it covers the square, and then its middle is cut out. At a pixel
// ratio of 1, a picture of 160 by 80 becomes 112 by 56, of which columns 28 to 83 are shown. At a
// ratio of 2 the square has 112 pixels a side, so the picture stays sharp. A null picture stays
// null.
void CPlacingPanel::ShowProduct(const CImageGuideInfo &product, const QPixmap &picture, double taxRate)
{
    const double pixels = devicePixelRatioF();
    const QSize wanted = m_picture->size() * pixels;
    const QPixmap large = picture.scaled(wanted, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    QRect middle({}, wanted);
    middle.moveCenter(large.rect().center());
    QPixmap shown = large.copy(middle);
    shown.setDevicePixelRatio(pixels);
    m_picture->setPixmap(shown);
    // 212 - 24 - 66 = 122 pixels: 24 for the margins of 12 on both sides, 66 for the picture of 56
    // and 10 beside it.
    constexpr int room = width - 24 - 66;
    showShort(m_name, product.GetValue(ProductKey::Name), room);
    showShort(m_partNumber, product.GetValue(ProductKey::PartNumber), room);
    showShort(m_price, PriceCaption(product.GetPrice(), 1, taxRate), room);
}

void CPlacingPanel::ShowMarksAlone()
{
    m_productRow->hide();
    m_fields->hide();
}

// The method buttons are hidden while the first, single points, is still checked, so each click
// sets one place.
void CPlacingPanel::ShowFrames(const QString &title)
{
    ShowMarksAlone();
    m_title->setText(title);
    m_markRow->hide();
    m_arrangement->hide();
    m_place->hide();
    m_finish->setText(u"OK"_s);
}

// Both stay visible but can't be changed, and the room's tooltip tells where to change it. The
// quantity stays open.
void CPlacingPanel::KeepMarkAndRoom()
{
    m_changeMark->setEnabled(false);
    m_room->setEnabled(false);
    m_room->setToolTip(u"同じ商品の画像枠に追加します。部屋名は「設備」メニューの「部屋名編集」で変えられます。"_s);
}

// Makes one block for each part. Its fields write the user's changes into m_parts under the same
// index, and GetParts hands them out at the end, so the list must not be reordered while it is
// shown. Pictures go by index too; a part without one gets an empty picture.
void CPlacingPanel::ShowSet(const QString &model, const QList<EquipSetRow> &parts, const QList<QPixmap> &pictures)
{
    m_parts = parts;
    m_productRow->hide();
    m_fields->hide();
    m_markRow->hide();
    m_arrangement->hide();
    m_place->hide();
    auto *list = new QWidget;
    auto *column = new QVBoxLayout(list);
    column->setContentsMargins(0, 0, Space::inside, 0);
    if (!model.isEmpty()) {
        QLabel *name = MakeBold(new QLabel);
        showShort(name, u"セット形名: "_s + model, width - 36);
        column->addWidget(name);
    }
    for (int i = 0; i < parts.size(); ++i) {
        auto *grid = new QGridLayout;
        grid->setSpacing(Space::inside);
        grid->setColumnStretch(1, 1);
        auto *picture = new QLabel;
        picture->setPixmap(pictures.value(i).scaled(36, 36, Qt::KeepAspectRatio, Qt::SmoothTransformation));
        grid->addWidget(picture, 0, 0, 2, 1);
        auto *partModel = MakeBold(new QLabel);
        showShort(partModel, parts[i].model, 90);
        grid->addWidget(partModel, 0, 1);
        if (parts[i].quantity > 1)
            grid->addWidget(MakeSoft(new QLabel(u"× %1"_s.arg(parts[i].quantity))), 0, 2);
        auto *room = new CTypedCombo;
        room->addItems(m_rooms);
        room->setCurrentText(parts[i].room);
        room->setAccessibleName(u"部屋名"_s);
        // The index is captured by value, since the loop's variable is gone when the user changes
        // a room.
        connect(room, &QComboBox::currentTextChanged, this, [this, i](const QString &text) { m_parts[i].room = text; });
        grid->addWidget(room, 1, 1);
        auto *mark = new QToolButton;
        mark->setToolTip(u"マークの変更"_s);
        mark->setIconSize({20, 20});
        showMark(*mark, parts[i].equipment);
        connect(mark, &QToolButton::clicked, this, [this, i, mark] {
            if (!AskForMark(m_parts[i].equipment, m_parts[i].category))
                return;
            showMark(*mark, m_parts[i].equipment);
            emit arrangementChanged();
        });
        grid->addWidget(mark, 1, 2);
        column->addLayout(grid);
    }
    column->addStretch();
    // The list comes with its layout complete, because a scroll area doesn't show a widget whose
    // layout is added later. The area owns the list from here on.
    m_set->setWidget(list);
    m_set->show();
}

// The smallest value is the number of marks that stand already: a quantity of 1 with four marks
// shows 4, and with none it stays 1. The range is set first, since the value is clamped to it.
void CPlacingPanel::SetQuantity(int quantity, int least)
{
    m_quantity->SetRange(std::max(least, 1), std::max(least, mostMarks)); // figures hold more marks
    m_quantity->SetValueClamped(std::max(quantity, least));
}

void CPlacingPanel::SetMark(const CEquipInfo &mark)
{
    m_mark = mark;
    m_markPicture->setPixmap(MakeMarkPicture(m_mark.markNumber, fromColorRef(m_mark.markColour), 24));
    // A negative number takes the name at 0.
    m_markPicture->setToolTip(EquipMark::GetMarkName(std::max(m_mark.markNumber, 0)));
}

// Writes to the mark only if the dialog was accepted, so a cancelled choice changes nothing. While
// the dialog is open, eventFilter leaves Enter and Escape to it.
bool CPlacingPanel::AskForMark(CEquipInfo &mark, const QString &category)
{
    CMarkSelectDlg dialog(mark, m_markSizes, m_markColors, category, window());
    if (dialog.exec() != QDialog::Accepted)
        return false;
    mark = dialog.GetMark();
    return true;
}

void CPlacingPanel::ChangeMark()
{
    CEquipInfo mark = m_mark;
    if (!AskForMark(mark))
        return;
    // Goes through SetMark, so that the picture and the tooltip are renewed together with the
    // mark.
    SetMark(mark);
    emit arrangementChanged();
}

MarkSpread CPlacingPanel::GetSpread() const
{
    return MarkSpread(m_spreads->checkedId());
}

int CPlacingPanel::GetDown() const
{
    const PlacingMethod method = GetMethod();
    return method == PlacingMethod::Rectangle || method == PlacingMethod::Rhombus ? m_down->GetInt() : 1;
}

void CPlacingPanel::ShowState(const QString &hint, bool canPlace, bool canFinish, bool canReset)
{
    m_hint->setText(hint);
    m_place->setEnabled(canPlace);
    m_finish->setEnabled(canFinish);
    m_reset->setEnabled(canReset);
}

// Qt sends ShortcutOverride before KeyPress. Accepting the first keeps a shortcut from taking the
// key, and the second does the work. Both are eaten, so the widget with the focus doesn't act on
// them too. Keys in other windows, in open lists and under modal dialogs pass through.
bool CPlacingPanel::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress)
        return false;
    const int key = static_cast<QKeyEvent *>(event)->key();
    const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
    if (!enter && key != Qt::Key_Escape)
        return false;
    // An open list takes the key, and closes before the press of it arrives: neither a command nor the panel gets it.
    const bool isInList = QApplication::activePopupWidget();
    if (event->type() == QEvent::KeyPress) {
        // A list was open at the ShortcutOverride and is closed now, so this press was meant for
        // it. Without the flag, the Enter that picks a room would finish the placement as well.
        if (std::exchange(m_listHasKey, false) && !isInList)
            return true;
    } else if (isInList) {
        m_listHasKey = true;
        event->accept();
    }
    // Qt also leads key events through window objects that are no widgets. They are passed on
    // here, so that one key counts once.
    const auto *widget = qobject_cast<QWidget *>(watched);
    if (!widget || widget->window() != window() || isInList || QApplication::activeModalWidget())
        return false;
    event->accept();
    if (event->type() == QEvent::KeyPress) {
        // Comes before the signals, because the owner reads the room and the quantity as soon as
        // finishWanted arrives.
        if (QWidget *field = QApplication::focusWidget(); field && isAncestorOf(field))
            field->clearFocus(); // takes what was typed
        // While the finish button is disabled Enter has no effect, but it is still eaten.
        if (!enter)
            emit cancelWanted();
        else if (m_finish->isEnabled())
            emit finishWanted();
    }
    return true;
}
