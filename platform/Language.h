#pragma once

#include <QString>

// The language of what the programs say. Japanese unless a program chooses another; only the retouch program does.
enum class Language { Japanese, English };

void SetLanguage(Language language); // the toolkit's own texts follow; on the main thread
Language GetLanguage();

// A wording in both languages.
struct Caption
{
    QString japanese = {}, english = {};
    const QString &in(Language language = GetLanguage()) const
    {
        return language == Language::Japanese ? japanese : english;
    }
    bool is(const QString &text) const { return text == japanese || text == english; }
    bool operator==(const Caption &) const = default;
};

inline QString InLanguage(const char16_t *japanese, const char16_t *english)
{
    return QString::fromUtf16(GetLanguage() == Language::Japanese ? japanese : english);
}
