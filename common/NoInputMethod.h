#pragma once

// A field or list into which no words are written: numbers, dates, keys. An input method that is left on stays out of
// it. The toolkit's own attribute for that does nothing on its fields.
template <class Field>
class NoInputMethod : public Field
{
public:
    using Field::Field;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override
    {
        return query == Qt::ImEnabled ? QVariant(false) : Field::inputMethodQuery(query);
    }
};
