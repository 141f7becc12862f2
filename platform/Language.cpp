#include "platform/Language.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QTranslator>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {
std::atomic chosen = Language::Japanese; // workers name their results too
} // namespace

Language GetLanguage()
{
    return chosen;
}

void SetLanguage(Language language)
{
    static QTranslator *texts = nullptr;
    chosen = language;
    QLocale::setDefault(language == Language::Japanese ? QLocale(QLocale::Japanese, QLocale::Japan) : QLocale::c());
    if (!texts) {
        texts = new QTranslator(QCoreApplication::instance());
        if (!texts->load(u"qtbase_ja"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
            qWarning("The toolkit's Japanese texts are not installed.");
    }
    QCoreApplication::removeTranslator(texts);
    if (language == Language::Japanese)
        QCoreApplication::installTranslator(texts);
}
