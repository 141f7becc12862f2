#pragma once

#include "imaging/text/Alignment.h"

#include <QColor>
#include <QString>
#include <QStringView>

#include <optional>
#include <vector>

class CArchive;

// One character with its look.
struct CCharData
{
    static constexpr char32_t LineBreak = U'\n';

    char32_t m_code = 0; // Unicode
    QString m_face;      // as the board names it, installed or not
    double m_size = 12;  // points; between whole ones where a text got another size as a part of something
    bool m_bold = false, m_italic = false, m_underline = false;
    QColor m_color = Qt::black;
    QColor m_color2 = Qt::black; // carried along; editing keeps it equal to m_color
    double m_spacing = 1.0;      // the advance is multiplied by it

    bool IsLineBreak() const { return m_code == LineBreak; }
    bool SameStyle(const CCharData &other) const
    {
        return m_size == other.m_size && m_bold == other.m_bold && m_italic == other.m_italic &&
               m_underline == other.m_underline && m_color == other.m_color && m_face == other.m_face;
    }
    bool operator==(const CCharData &) const = default;
};

// What the characters up to and including one line break share: a paragraph.
struct CLineData
{
    int m_count = 0; // characters, the closing line break included
    LineAlign m_align = LineAlign::Left;
    double m_spacing = 1.0; // distance to the next line, 1.0 = single

    bool operator==(const CLineData &) const = default;
};

// Characters from first up to, not including, end.
struct TextRange
{
    int first = 0, end = 0;
    bool isEmpty() const { return first >= end; }
    int count() const { return isEmpty() ? 0 : end - first; }
    bool contains(int index) const { return index >= first && index < end; }
    bool operator==(const TextRange &) const = default;
};

// The values to change in a text; what is not given stays.
struct CharAttributes
{
    std::optional<QString> face = {};
    std::optional<int> size = {};
    std::optional<bool> bold = {}, italic = {}, underline = {};
    std::optional<QColor> color = {};
    std::optional<double> spacing = {};
    std::optional<double> lineSpacing = {};
    std::optional<LineAlign> align = {};

    bool changesChars() const { return face || size || bold || italic || underline || color || spacing; }
    bool changesLines() const { return lineSpacing || align; }
    void ApplyTo(CCharData &character) const;
    void ApplyTo(CLineData &line) const;
};

// Styled text: one record a character, one a paragraph. A value: copying it is how undo keeps it.
//
// The counts of the lines add up to the number of characters, every line but the last ends with a line
// break, and there is always a last line.
class CGlyphText
{
public:
    static constexpr int MaxChars = 65535; // files count them in 16 bits
    static constexpr int MinSize = 5;      // points, when sizes are changed step by step

    CGlyphText();

    // Reading
    const std::vector<CCharData> &Chars() const { return m_chars; }
    const std::vector<CLineData> &Lines() const { return m_lines; }
    int Count() const { return int(m_chars.size()); }
    bool IsEmpty() const { return m_chars.empty(); }
    QString GetString() const; // without an unfinished composition; lines end with a line feed
    QString GetString(TextRange range) const;
    int FindLineOfChar(int index, int *indexInLine = nullptr) const; // the end belongs to the last line
    quint64 Revision() const { return m_revision; } // another number after every change of text or look

    // Changing. False when nothing was changed, because an index is wrong or the text is full.
    bool InsertChar(int index, const CCharData &character);
    bool AppendChar(const CCharData &character) { return InsertChar(Count(), character); }
    // Inserts text in the look of style. CR LF, CR and LF each become one line break; other control codes are dropped.
    // Answers how many characters were inserted.
    int InsertString(int index, QStringView text, const CCharData &style);
    int AppendString(QStringView text, const CCharData &style) { return InsertString(Count(), text, style); }
    bool DeleteChar(int index) { return DeleteRange({index, index + 1}); }
    bool DeleteRange(TextRange range);
    void DeleteAllChars();
    // What the texts have in common at both ends keeps its look; what is new looks like what it replaces.
    void ReplaceString(QStringView text, const CCharData &style); // style: when there was none

    // Looks. Character values go to the selection, or to the whole text when nothing is selected; line values to
    // every line.
    bool SetCharAttributes(const CharAttributes &values);
    bool ChangeAllSizes(int delta); // refused when a character would fall below MinSize
    void ScaleAllSizes(double factor);
    void SetSizes(const QList<double> &points); // of all characters, one by one
    void SetAllAlignment(LineAlign align);
    void SetLineFormat(int line, LineAlign align, double spacing);

    // What the selected characters, or all, have in common. Nothing when they differ or there are none.
    std::optional<QString> GetCommonFaceName() const;
    std::optional<int> GetCommonSize() const;
    std::optional<int> GetSmallestSize() const;
    std::optional<QColor> GetCommonColor() const;
    struct StyleFlags
    {
        std::optional<bool> bold, italic, underline;
    };
    StyleFlags GetStyleFlags() const;
    std::optional<LineAlign> GetCommonAlignment() const;

    // Selection
    TextRange Selection() const { return m_selection; }
    bool HasSelection() const { return !m_selection.isEmpty(); }
    void SetSelection(TextRange range);

    // Characters that an input method has not finished yet. They are shown, but neither stored nor part of GetString.
    TextRange Composition() const { return m_composition; }
    bool HasComposition() const { return !m_composition.isEmpty(); }
    bool DeleteComposingChars();
    bool EndComposition(); // they become ordinary characters
    int InsertComposition(int index, QStringView text, const CCharData &style);

    // The stored record. Reading drops the end marks that some writers leave.
    void Serialize(CArchive &ar);

    bool operator==(const CGlyphText &other) const { return m_chars == other.m_chars && m_lines == other.m_lines; }

protected:
    void Changed();

private:
    void Store(CArchive &ar) const;
    void Load(CArchive &ar);
    TextRange Affected() const { return HasSelection() ? m_selection : TextRange{0, Count()}; }
    template <class T>
    std::optional<T> Common(T CCharData::*value) const;

    std::vector<CCharData> m_chars;
    std::vector<CLineData> m_lines;
    TextRange m_selection, m_composition;
    quint64 m_revision = 0;
};
