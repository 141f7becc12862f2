/*
 * Builds an XML document in memory on top of QXmlStreamWriter. BeginDocument comes first, then
 * nested Open, Add and AddText calls, and Finish closes the document and hands out its bytes. An
 * element stays open as long as the Element from Open lives, so C++ scopes give the nesting.
 */
#pragma once

#include <QString>
#include <QXmlStreamWriter>

#include <initializer_list>

// Elements with their attributes in one line each. An element ends with the scope of what Open answers.
class XmlWriter
{
public:
    struct Attribute
    {
        template <class Number, std::enable_if_t<std::is_integral_v<Number>, int> = 0>
        Attribute(const char *n, Number number) : name(n), value(QString::number(number))
        {}
        Attribute(const char *n, const char *text) : name(n), value(QString::fromLatin1(text)) {}
        Attribute(const char *n, const QString &text) : name(n), value(Printable(text)) {}

        const char *name;
        QString value; // null: the attribute is left out
    };
    using Attributes = std::initializer_list<Attribute>;

    class Element
    {
    public:
        explicit Element(QXmlStreamWriter &writer) : m_writer(writer) {}
        ~Element() { m_writer.writeEndElement(); }
        // Not copyable, because a copy would end the element a second time. Open can still return
        // one by value, as C++17 builds it directly in the caller's variable.
        Element(const Element &) = delete;
        Element &operator=(const Element &) = delete;

    private:
        QXmlStreamWriter &m_writer;
    };

    XmlWriter() : m_writer(&m_bytes) {}
    void BeginDocument() { m_writer.writeStartDocument(QStringLiteral("1.0"), true); }
    [[nodiscard]] Element Open(const char *name, Attributes attributes = {})
    {
        m_writer.writeStartElement(QString::fromLatin1(name));
        Write(attributes);
        return Element(m_writer);
    }
    void Add(const char *name, Attributes attributes = {})
    {
        m_writer.writeEmptyElement(QString::fromLatin1(name));
        Write(attributes);
    }
    void AddText(const QString &text) { m_writer.writeCharacters(Printable(text)); }
    QByteArray Finish()
    {
        m_writer.writeEndDocument();
        return m_bytes;
    }

    // Boards may hold characters that no XML may have, and halves of some.
    static QString Printable(QString text)
    {
        // A null text stays null here, which Write takes as leaving the attribute out; an empty
        // one is written as an empty value.
        if (text.isEmpty())
            return text;
        // The way through UTF-8 puts a substitute character where half of a surrogate pair stood
        // alone.
        if (!text.isValidUtf16())
            text = QString::fromUtf8(text.toUtf8());
        text.removeIf([](QChar c) {
            return (c < u' ' && c != u'\t' && c != u'\n' && c != u'\r') || c == QChar(0xFFFE) || c == QChar(0xFFFF);
        });
        return text;
    }

private:
    void Write(Attributes attributes)
    {
        for (const Attribute &a : attributes)
            if (!a.value.isNull())
                m_writer.writeAttribute(QString::fromLatin1(a.name), a.value);
    }

    QByteArray m_bytes;
    // Declared after m_bytes, since its constructor gets that array's address.
    QXmlStreamWriter m_writer;
};
