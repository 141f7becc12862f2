/*
 * Builds one line of a search form and turns what was entered into a tagCONDITION. The kind of the
 * chosen field decides everything else: which input page both values show, which operators are
 * offered, and how the input is converted. A choice in the field list runs through ShowField,
 * which resets the values and operators, and then ShowOperator, which decides whether the second
 * value is there. GetCondition reads the same widgets back and reports an error while something is
 * missing.
 */
#include "album/dialogs/ConditionRow.h"

#include "albumdb/Information.h"
#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NoInputMethod.h"

#include <QComboBox>
#include <QDateEdit>
#include <QLabel>
#include <QRegularExpressionValidator>
#include <QStackedWidget>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int longestText = 255;

// The order is that of the pages in m_stack, because SetField uses the enumerator as page index. A
// new kind of value needs its page at the same place.
enum class Value { Text, Choice, Day, Size };

// InfoNumber falls under the default: it is typed as text and only turned into a number by
// GetValue.
Value valueOf(FieldKind kind)
{
    switch (kind) {
    case FieldKind::Format:
    case FieldKind::Bpp:
        return Value::Choice;
    case FieldKind::Stamp:
    case FieldKind::InfoDate:
        return Value::Day;
    case FieldKind::FileSize:
        return Value::Size;
    default:
        return Value::Text;
    }
}

// The operators offered for a field, in the order shown; first is the index of the one selected to
// begin with.
struct Operators
{
    std::vector<std::pair<const char16_t *, SearchOperator>> list;
    int first;
};

// Texts start with index 2, which is Equal, the others with index 0, also Equal. Format and Bpp
// are picked from a list but share the operators of texts, so they can take two values joined by
// Or.
const Operators &operatorsOf(FieldKind kind)
{
    using enum SearchOperator;
    static const Operators texts{{{u"または", Or}, {u"以外", Not}, {u"のみ", Equal}}, 2};
    static const Operators numbers{
        {{u"のみ", Equal}, {u"以外", Not}, {u"以上", AtLeast}, {u"以下", AtMost}, {u"～", Range}}, 0};
    static const Operators days{
        {{u"のみ", Equal}, {u"以外", Not}, {u"以降", AtLeast}, {u"以内", AtMost}, {u"～", Range}}, 0};
    return valueOf(kind) == Value::Day                                    ? days
           : kind == FieldKind::FileSize || kind == FieldKind::InfoNumber ? numbers
                                                                          : texts;
}

} // namespace

// ---- A value

ConditionValue::ConditionValue(QWidget *parent)
    : QWidget(parent), m_stack(new QStackedWidget), m_text(new CTypedCombo), m_choice(new QComboBox),
      m_unit(new QComboBox), m_day(new QDateEdit(QDate::currentDate())), m_size(new NoInputMethod<QLineEdit>)
{
    m_text->lineEdit()->setMaxLength(longestText);
    m_day->setCalendarPopup(true);
    m_day->setDisplayFormat(u"yyyy/MM/dd"_s);
    // Digits only and at most 15 of them; an empty box passes too and counts as no value in
    // GetValue.
    m_size->setValidator(new QRegularExpressionValidator(QRegularExpression(u"[0-9]{0,15}"_s), m_size));
    m_size->setAlignment(Qt::AlignRight);
    m_unit->addItems({u"Byte"_s, u"KB"_s, u"MB"_s});
    auto *size = new QWidget;
    InRow(size, {{m_size, 1}, m_unit}, Space::inside);
    for (QWidget *page : std::initializer_list<QWidget *>{m_text, m_choice, m_day, size})
        m_stack->addWidget(page);
    InRow(this, {m_stack});
    setFixedWidth(148);
}

// Drops whatever was entered before, except the day, which keeps its date. ConditionRow calls this
// for both values whenever a field is set.
void ConditionValue::SetField(const SearchField &field)
{
    m_kind = field.kind;
    const Value value = valueOf(field.kind);
    m_stack->setCurrentIndex(int(value));
    setFocusProxy(value == Value::Text     ? m_text
                  : value == Value::Choice ? static_cast<QWidget *>(m_choice)
                  : value == Value::Day    ? static_cast<QWidget *>(m_day)
                                           : m_size);
    for (QComboBox *list : {m_text, m_choice}) {
        list->clear();
        for (const auto &[name, value] : field.values)
            list->addItem(name, value);
        // A list selects its first entry as soon as that is added. Going back to -1 makes the user
        // choose, and until then GetValue returns an invalid value for a Choice.
        list->setCurrentIndex(-1);
    }
    m_text->clearEditText();
    m_size->clear();
}

// An invalid QVariant is the sign for "nothing usable", on which GetCondition and EnterMissing
// rely. A day is there from the start, so that kind counts as filled in.
QVariant ConditionValue::GetValue() const
{
    switch (valueOf(m_kind)) {
    case Value::Choice:
        return m_choice->currentData();
    case Value::Day:
        return m_day->date();
    case Value::Size:
        // The unit's index gives the power of 1024: 3 with MB, index 2, is 3 << 20 = 3145728
        // bytes. The order of the units is therefore part of the calculation.
        return m_size->text().isEmpty() ? QVariant() : m_size->text().toLongLong() << (10 * m_unit->currentIndex());
    case Value::Text:
        break;
    }
    const QString text = m_text->currentText().trimmed();
    if (m_kind != FieldKind::InfoNumber)
        return text.isEmpty() ? QVariant() : text;
    // Text that KeptContents does not accept as a number ends up invalid, just like an empty box.
    const std::optional<QString> number = KeptContents(InfoNumber, text);
    return number ? number->toDouble() : QVariant();
}

// ---- A condition

ConditionRow::ConditionRow(int number, const std::vector<SearchField> &fields, QWidget *parent)
    : QWidget(parent), m_number(number), m_fields(fields), m_connector(new QComboBox), m_field(new CComboBox2),
      m_operator(new QComboBox), m_first(new ConditionValue), m_second(new ConditionValue)
{
    auto *row = new QHBoxLayout(this);
    constexpr int labelWidth = 84, connectorWidth = 76;
    if (number == 1) {
        auto *label = new QLabel(u"条件1"_s);
        // As wide as the check box and the connector of the other rows plus the gap between them,
        // so that the fields line up in one column.
        label->setFixedWidth(labelWidth + connectorWidth + Space::rows);
        row->addWidget(label);
        // Not in the layout, so it needs a parent to be owned and must be hidden to stay out of
        // sight.
        m_connector->setParent(this);
        m_connector->hide();
    } else {
        // The access key follows the number: 2 gives B, 3 gives C.
        m_check = new QCheckBox(u"条件%1(&%2)"_s.arg(number).arg(QChar(u'A' + number - 1)));
        m_check->setFixedWidth(labelWidth);
        m_connector->addItems({u"かつ"_s, u"または"_s});
        m_connector->setFixedWidth(connectorWidth);
        row->addWidget(m_check);
        row->addWidget(m_connector);
        connect(m_check, &QCheckBox::clicked, this, &ConditionRow::switched);
    }
    m_field->setFixedWidth(130);
    m_operator->setFixedWidth(80);
    for (const SearchField &field : fields)
        m_field->addItem(field.name);
    m_field->setCurrentIndex(-1);
    m_field->setPlaceholderText(u"探す項目"_s);
    for (QWidget *part : std::initializer_list<QWidget *>{m_field, m_first, m_operator, m_second})
        row->addWidget(part);
    row->addStretch();
    // The flag holds only until the event loop comes round again. An activated signal from the
    // same turn finds it set and reports the choice as made in the list; one from the arrow keys
    // comes later and finds it cleared.
    connect(m_field, &CComboBox2::hoverEnded, this, [this] {
        m_listClosed = true;
        QTimer::singleShot(0, this, [this] { m_listClosed = false; });
    });
    // Sent for choices of the user only, which is why SetField calls ShowField itself.
    connect(m_field, &QComboBox::activated, this, [this] {
        ShowField();
        emit fieldChosen(m_listClosed); // the arrow keys may go on to the next field
    });
    connect(m_operator, &QComboBox::currentIndexChanged, this, &ConditionRow::ShowOperator);
    ShowField();
}

// Setting the check box from here does not emit switched, since that hangs on clicked, which only
// the user causes.
void ConditionRow::SetOn(bool on)
{
    if (m_check)
        m_check->setChecked(on);
    for (QWidget *part : std::initializer_list<QWidget *>{m_connector, m_field, m_first, m_operator, m_second})
        part->setEnabled(on);
}

int ConditionRow::GetField() const
{
    return m_field->currentIndex();
}

void ConditionRow::SetField(int index)
{
    m_field->setCurrentIndex(index);
    ShowField();
}

// Meant for a row that GetCondition refused: the field comes first, then the first value, and if
// both are there it must be the second.
void ConditionRow::EnterMissing()
{
    if (GetField() < 0)
        m_field->setFocus();
    else if (m_first->GetValue().isValid())
        m_second->setFocus();
    else
        m_first->setFocus();
}

void ConditionRow::ShowField()
{
    const int index = GetField();
    m_first->setVisible(index >= 0);
    m_operator->setVisible(index >= 0);
    if (index >= 0) {
        const SearchField &field = m_fields[size_t(index)];
        m_first->SetField(field);
        m_second->SetField(field);
        // Clearing and filling would each run ShowOperator on a half-built list. It is called once
        // at the end instead.
        const QSignalBlocker quiet(m_operator);
        const Operators &operators = operatorsOf(field.kind);
        m_operator->clear();
        for (const auto &[name, code] : operators.list)
            m_operator->addItem(QString::fromUtf16(name), int(code));
        m_operator->setCurrentIndex(operators.first);
    }
    ShowOperator();
}

SearchOperator ConditionRow::Operator() const
{
    return SearchOperator(m_operator->currentData().toInt());
}

// Without a field the operator list may be empty, so the field is tested before Operator is read.
void ConditionRow::ShowOperator()
{
    m_second->setVisible(GetField() >= 0 && (Operator() == SearchOperator::Or || Operator() == SearchOperator::Range));
}

Result<tagCONDITION> ConditionRow::GetCondition() const
{
    if (GetField() < 0)
        return Error(ErrorCode::BadArgument, u"条件%1 の情報項目を選択してください。"_s.arg(m_number));
    const SearchField &field = m_fields[size_t(GetField())];
    tagCONDITION condition{field.kind, field.name, m_first->GetValue(), Operator()};
    // isHidden tells what ShowOperator set, whether or not the window itself is on screen;
    // isVisible would depend on both.
    const bool two = !m_second->isHidden();
    if (two)
        condition.value2 = m_second->GetValue();
    if (!condition.value1.isValid() || (two && !condition.value2.isValid()))
        return Error(ErrorCode::BadArgument, u"条件%1 を正しく設定してください。"_s.arg(m_number));
    // -1 marks the first condition, which joins nothing; otherwise 0 is "かつ" and 1 is "または", as
    // added in the constructor.
    condition.connector = m_check ? m_connector->currentIndex() : -1;
    return condition;
}

} // namespace album
