/*
 * Builds drop-down boxes in layers. The base fits its list to the widest entry whenever it opens,
 * and reports which entry is pointed at and when the list closes. Drawn boxes pair each row with a
 * painting function that serves both the open list and the closed box. Editable boxes bring their
 * own line edit: the number box leaves reading and writing numbers to it, while the font box turns
 * typed text into one of its entries or puts the last font back.
 */
#include "common/Combos.h"

#include "common/Edits.h"
#include "common/Look.h"
#include "common/NumberLine.h"
#include "platform/CompareKey.h"
#include "platform/FontSubstitution.h"
#include "platform/Language.h"

#include <QAbstractItemView>
#include <QFontDatabase>
#include <QLineEdit>
#include <QPainter>
#include <QPainterPath>
#include <QScrollBar>
#include <QStylePainter>
#include <QStyledItemDelegate>

#include <algorithm>

using namespace Qt::StringLiterals;

CComboBox2::CComboBox2(QWidget *parent) : QComboBox(parent)
{
    setMaxVisibleItems(16);
    connect(this, &QComboBox::highlighted, this, &CComboBox2::itemHovered);
}

void CComboBox2::showPopup()
{
    // Measured at every opening, so entries added since the last time count too.
    int widest = 0;
    for (int i = 0; i < count(); ++i)
        widest = std::max(widest, view()->sizeHintForIndex(model()->index(i, modelColumn(), rootModelIndex())).width());
    // With more entries than fit, a scroll bar takes part of the width and would cover the end of
    // the longest one.
    if (count() > maxVisibleItems())
        widest += style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    view()->setMinimumWidth(std::max(width() - 2, widest + 8));
    // Installing the same filter again does not double it, so this may run at each opening.
    view()->installEventFilter(this);
    QComboBox::showPopup();
}

bool CComboBox2::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == view() && event->type() == QEvent::Hide)
        emit hoverEnded(); // whoever closed the list
    return QComboBox::eventFilter(watched, event);
}

// Paints a row of the open list through the combo's own paintItem, so the list and the closed box
// show the same drawing.
class CImageComboBox::Delegate : public QStyledItemDelegate
{
public:
    explicit Delegate(CImageComboBox *combo) : QStyledItemDelegate(combo), m_combo(combo) {}
    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        option.widget->style()->drawPrimitive(QStyle::PE_PanelItemViewItem, &option, painter, option.widget);
        // The selected row has a dark or coloured ground in many styles, so the drawing takes the
        // matching text colour.
        const bool selected = option.state.testFlag(QStyle::State_Selected);
        m_combo->paintItem(*painter, index.row(), option.rect.adjusted(8, 3, -8, -3),
                           option.palette.color(selected ? QPalette::HighlightedText : QPalette::Text));
    }
    // showPopup measures rows by this: 72 + 8 makes a list at least 80 pixels wide, or the box's
    // width less 2 if that is more.
    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return {72, 24}; }

private:
    CImageComboBox *m_combo;
};

CImageComboBox::CImageComboBox(QWidget *parent) : CComboBox2(parent)
{
    setItemDelegate(new Delegate(this));
}

// Row n is drawn by m_items[n], so rows must be added here and not with addItem alone. The drawing
// is stored first, so that no row exists without one. The row's text stays empty; the name goes
// only into the roles for tooltips and accessibility.
void CImageComboBox::AddDrawing(Painter painter, const QString &name, const QVariant &value)
{
    m_items << std::move(painter);
    addItem(QString(), value);
    setItemData(count() - 1, name, Qt::AccessibleTextRole);
    setItemData(count() - 1, name, Qt::ToolTipRole);
}

void CImageComboBox::paintItem(QPainter &painter, int index, const QRect &place, const QColor &ink) const
{
    // The index is -1 while nothing is selected; the box then stays empty.
    if (index < 0 || index >= m_items.size())
        return;
    // Drawings may change pen, brush and even the coordinates, as CTermCombo does; restoring keeps
    // that from reaching the next row.
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    m_items[index](painter, place, ink);
    painter.restore();
}

// The rows have no text for the normal painting to show, so the frame and arrow come from the
// style and the current drawing is put into the edit field's place.
void CImageComboBox::paintEvent(QPaintEvent *)
{
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect place = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    paintItem(painter, currentIndex(), place.adjusted(2, 2, -2, -2),
              palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::Text));
}

CLineStyleCombo::CLineStyleCombo(QWidget *parent) : CImageComboBox(parent)
{
    struct Row
    {
        const char16_t *japanese, *english;
        Qt::PenStyle style;
    };
    // The stored value counts from 0 and is not the Qt::PenStyle number: solid is stored as 0,
    // while Qt::SolidLine is 1.
    int index = 0;
    for (const auto &[japanese, english, style] :
         {Row{u"実線", u"Solid", Qt::SolidLine}, Row{u"破線", u"Dashed", Qt::DashLine},
          Row{u"点線", u"Dotted", Qt::DotLine}, Row{u"一点鎖線", u"Dash-dotted", Qt::DashDotLine},
          Row{u"二点鎖線", u"Dash-dot-dotted", Qt::DashDotDotLine}})
        AddDrawing(
            [style](QPainter &p, const QRectF &place, const QColor &ink) {
                p.setPen(QPen(ink, 2, style, Qt::FlatCap));
                p.drawLine(QPointF(place.left(), place.center().y()), QPointF(place.right(), place.center().y()));
            },
            InLanguage(japanese, english), index++);
}

CLineTermCombo::CLineTermCombo(QWidget *parent) : CImageComboBox(parent)
{
    struct Row
    {
        const char16_t *japanese, *english;
        Qt::PenCapStyle cap;
    };
    int index = 0;
    for (const auto &[japanese, english, cap] : {Row{u"丸", u"Round", Qt::RoundCap}, Row{u"平", u"Flat", Qt::FlatCap}})
        AddDrawing(
            [cap](QPainter &p, const QRectF &place, const QColor &ink) {
                // The wide pale stroke stops 12 short of the right edge to leave room for its cap.
                // At width 9 a round cap reaches 4.5 further than a flat one, and the thin line
                // drawn over it shows where the line itself ends.
                const double y = place.center().y(), end = place.right() - 12;
                QColor pale = ink;
                pale.setAlpha(90);
                p.setPen(QPen(pale, 9, Qt::SolidLine, cap));
                p.drawLine(QPointF(place.left() + 6, y), QPointF(end, y));
                p.setPen(QPen(ink, 1));
                p.drawLine(QPointF(place.left() + 6, y), QPointF(end, y));
            },
            InLanguage(japanese, english), index++);
}

CTermCombo::CTermCombo(End end, QWidget *parent) : CImageComboBox(parent)
{
    // The head points right, its tip is at (0, 0); the line comes from the left.
    const auto head = [](int kind) {
        QPainterPath path;
        switch (kind) {
        case 1:
            path.moveTo(-9, -5);
            path.lineTo(0, 0);
            path.lineTo(-9, 5);
            break;
        // The two heads differ only in the fourth point: at -6 it cuts a notch into the back, at
        // -10 it lies on the back edge and leaves a plain triangle.
        case 2:
        case 3:
            path.addPolygon(QPolygonF({{-10, -5}, {0, 0}, {-10, 5}, {kind == 2 ? -6.0 : -10.0, 0}}));
            path.closeSubpath();
            break;
        case 4:
            path.addPolygon(QPolygonF({{-10, 0}, {-5, -5}, {0, 0}, {-5, 5}}));
            path.closeSubpath();
            break;
        case 5:
            path.addEllipse(QPointF(-4, 0), 4, 4);
            break;
        default:
            break;
        }
        return path;
    };
    const QString names[] = {InLanguage(u"なし", u"None"),
                             InLanguage(u"開いた矢印", u"Open arrow"),
                             InLanguage(u"切れ込みのある矢印", u"Barbed arrow"),
                             InLanguage(u"三角の矢印", u"Triangle"),
                             InLanguage(u"ひし形", u"Rhombus"),
                             InLanguage(u"丸", u"Dot")};
    for (int kind = 0; kind < 6; ++kind)
        AddDrawing(
            [shape = head(kind), kind, end](QPainter &p, const QRectF &place, const QColor &ink) {
                // Moves the origin to the tip, 2 inside the edge. For the start of a line the x
                // axis is then mirrored, so one shape serves both ends.
                p.translate(end == Finish ? place.right() - 2 : place.left() + 2, place.center().y());
                if (end == Start)
                    p.scale(-1, 1);
                p.setPen(QPen(ink, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::MiterJoin));
                // The far end also stays 2 inside: with a width of 80 the line starts at -76, and
                // the edge is at -78. Filled heads take the line only to -5, inside the shape, so
                // that it does not blunt the tip.
                p.drawLine(QPointF(4 - place.width(), 0), QPointF(kind > 1 ? -5 : 0, 0));
                // The open arrow must have no brush, or its path would be filled like a triangle.
                p.setBrush(kind > 1 ? QBrush(ink) : Qt::NoBrush);
                p.drawPath(shape);
            },
            names[kind], kind);
}

CTypedCombo::CTypedCombo(QWidget *parent) : CTypedCombo(new QLineEdit, parent) {}

CTypedCombo::CTypedCombo(QLineEdit *line, QWidget *parent) : CComboBox2(parent)
{
    setEditable(true);
    setLineEdit(line);
    // Comes after setEditable, which gives the box a completer of its own.
    setCompleter(nullptr);
    // Otherwise Return would add the typed text to the list.
    setInsertPolicy(NoInsert);
    new SelectOnEntry(*this, *line);
}

// The cast holds because the base constructor has just installed this very NumberLine; the combo
// box owns it.
CNumberCombo::CNumberCombo(const NumberRule &rule, const QStringList &numbers, QWidget *parent)
    : CTypedCombo(new NumberLine(rule), parent), m_line(static_cast<NumberLine *>(lineEdit()))
{
    addItems(numbers);
    connect(m_line, &NumberLine::committed, this, &CNumberCombo::valueCommitted);
    // activated comes only from the user's choice, so SetValue and SetText commit nothing. The
    // number is read back from the line, which already shows the chosen entry.
    connect(this, &QComboBox::activated, this, [this] {
        if (const std::optional<double> value = GetValue())
            emit valueCommitted(*value);
    });
}

// No value empties the field.
void CNumberCombo::SetValue(std::optional<double> value)
{
    SetText(value ? m_line->rule.Write(*value) : QString());
}

void CNumberCombo::SetText(const QString &text)
{
    m_line->Show(text);
}

std::optional<double> CNumberCombo::GetValue() const
{
    return m_line->GetValue();
}

CLineWidthCombo::CLineWidthCombo(QWidget *parent)
    : CNumberCombo({.minimum = 0.01,
                    .maximum = 100,
                    .decimals = 2,
                    .message = u"0.01から100までの数値を入力してください!"_s,
                    .unit = u"mm"_s},
                   {u"0.05"_s, u"0.1"_s, u"0.25"_s, u"0.50"_s, u"0.75"_s, u"1.00"_s, u"2.00"_s, u"4.00"_s, u"8.00"_s,
                    u"10.00"_s, u"12.00"_s, u"16.00"_s, u"24.00"_s},
                   parent)
{}

CFontCombo::CFontCombo(QWidget *parent) : CTypedCombo(parent)
{
    addItems(FontNames());
    connect(this, &CComboBox2::itemHovered, this, [this](int index) { emit fontHovered(itemText(index)); });
    connect(this, &CComboBox2::hoverEnded, this, [this] { emit fontHovered({}); });
    connect(this, &QComboBox::activated, this, [this](int index) {
        m_lastName = itemText(index);
        emit fontChosen(m_lastName);
    });
    connect(lineEdit(), &QLineEdit::returnPressed, this, &CFontCombo::TakeTyped);
    // The first entry became current when the list was filled; it is what TakeTyped falls back to
    // until another font is set.
    m_lastName = currentText();
}

// Collected at the first call and kept, so fonts installed later do not appear while the program
// runs.
const QStringList &CFontCombo::FontNames()
{
    static const QStringList names = [] {
        QStringList japanese, others;
        const QStringList families = QFontDatabase::families();
        for (QString family : families) {
            // Faces for vertical writing, stand-ins without a face of their own, and the Chinese and Korean
            // forms of a family that has Japanese ones are no choice.
            static const QStringList generic = {u"Sans Serif"_s, u"Serif"_s, u"Monospace"_s};
            static const QStringList regions = {u" SC"_s, u" TC"_s, u" HK"_s, u" KR"_s};
            // The endings are three characters long, so "Name KR" is dropped when "Name JP" is
            // there too, and kept when it is not.
            const bool region = std::ranges::any_of(regions, [&](const QString &end) {
                return family.endsWith(end) && families.contains(family.chopped(3) + u" JP"_s);
            });
            const auto systems = QFontDatabase::writingSystems(family);
            const bool isJapanese = systems.contains(QFontDatabase::Japanese);
            // A family that covers both Japanese and Simplified Chinese counts as Japanese and
            // stays.
            const bool isChinese = !isJapanese && systems.contains(QFontDatabase::SimplifiedChinese);
            if (family.startsWith(u'@') || generic.contains(family) || region || isChinese ||
                !QFontDatabase::isSmoothlyScalable(family) || QFontDatabase::isPrivateFamily(family))
                continue;
            family = documentFace(family.section(u" ["_s, 0, 0)); // "Name [maker]" when several makers have one
            QStringList &list = isJapanese ? japanese : others;
            // Several families can come down to one name once the maker is cut off; it is listed
            // once.
            if (!list.contains(family))
                list << family;
        }
        // Sorted apart, so the Japanese fonts stay in front.
        for (QStringList *list : {&japanese, &others})
            std::ranges::sort(*list, ComesBefore);
        return japanese + others;
    }();
    return names;
}

void CFontCombo::SetFontName(const QString &name)
{
    // At most one entry beyond the installed fonts exists, and it is at the top. A longer list
    // than FontNames() therefore means that row 0 is the missing font of an earlier call, which
    // goes before another may come.
    if (count() > FontNames().size())
        removeItem(0);
    if (!name.isEmpty() && findText(name, Qt::MatchFixedString) < 0)
        insertItem(0, name);
    // Looked up anew, since the removal or insertion above may have shifted the rows.
    setCurrentIndex(findText(name, Qt::MatchFixedString));
    m_lastName = name;
}

// Leaving the field confirms what was typed, just as Return does.
void CFontCombo::focusOutEvent(QFocusEvent *event)
{
    QComboBox::focusOutEvent(event);
    TakeTyped();
}

// A name as somebody types it who does not convert it: みんちょう.
static QString Unconverted(QString name)
{
    // Applied to the typed words and to the font names alike, so both spellings meet: 丸ゴシック and
    // まるごしっく both end as まるごしっく. 体 vanishes, so it may be left out when typing.
    for (const auto &[written, typed] : {std::pair(u"明朝"_s, u"みんちょう"_s),
                                         {u"教科書"_s, u"きょうかしょ"_s},
                                         {u"行書"_s, u"ぎょうしょ"_s},
                                         {u"楷書"_s, u"かいしょ"_s},
                                         {u"丸"_s, u"まる"_s},
                                         {u"体"_s, {}}})
        name.replace(written, typed);
    // Katakana and hiragana lie in the same order at a fixed distance, so a shift turns ミ into み.
    // The long vowel mark ー is outside the range and stays.
    for (QChar &c : name)
        if (c >= u'ァ' && c <= u'ヶ')
            c = QChar(c.unicode() - u'ァ' + u'ぁ');
    return name;
}

// The font of that name, else the first one whose name holds all the words: "明朝".
void CFontCombo::TakeTyped()
{
    const QString typed = CompareKey(currentText());
    const QStringList words = Unconverted(typed).split(u' ', Qt::SkipEmptyParts);
    int found = -1;
    // An exact name ends the search at once, even after a looser match, so a font whose name is
    // part of another's can still be typed. Without any words the loop does not run and the last
    // font returns.
    for (int i = 0; i < count() && !words.isEmpty(); ++i) {
        const QString name = CompareKey(itemText(i));
        if (name == typed) {
            found = i;
            break;
        }
        const auto holds = [said = Unconverted(name)](const QString &word) { return said.contains(word); };
        // Only the first loose match is kept; the search goes on for an exact one.
        if (found < 0 && std::ranges::all_of(words, holds))
            found = i;
    }
    if (found < 0)
        return setEditText(m_lastName);
    setCurrentIndex(found);
    setEditText(itemText(found));
    // Return followed by leaving the field comes here twice; the comparison makes sure that the
    // choice is told once.
    if (itemText(found) != m_lastName) {
        m_lastName = itemText(found);
        emit fontChosen(m_lastName);
    }
}
