#pragma once

#include <QString>

// The language of what the shared controls say themselves. Japanese unless a program chooses another; only the
// retouch program does.
enum class Language { Japanese, English };

void SetLanguage(Language language); // the toolkit's own texts follow
Language GetLanguage();

inline QString InLanguage(const char16_t *japanese, const char16_t *english)
{
    return QString::fromUtf16(GetLanguage() == Language::Japanese ? japanese : english);
}
