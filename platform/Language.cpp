/*
 * Holds the language of the program's texts and switches the toolkit's own texts along with it.
 * SetLanguage() stores the choice, sets the default locale and installs or removes one translator,
 * which is created on the first call and kept. That translator answers from a small table first
 * and from the toolkit's translation file after that.
 */
#include "platform/Language.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QTranslator>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {
std::atomic chosen = Language::Japanese; // workers name their results too

// The toolkit's Japanese texts, with those that it lacks.
class JapaneseTexts : public QTranslator
{
public:
    using QTranslator::QTranslator;
    // The comment and the number are ignored for rows of the table; they count in the lookup of
    // the loaded file alone.
    QString translate(const char *context, const char *text, const char *comment, int n) const override
    {
        struct Row
        {
            const char *context, *text;
            const char16_t *japanese;
        };
        // Context and text are compared byte by byte, so they must repeat the toolkit's English
        // exactly, full stops and colons included. Placeholders are filled in later by number,
        // which lets "%2 の %1" turn their order round.
        static constexpr Row missing[] = {
            {"QPrintSettingsOutput", "Double Sided Printing", u"両面印刷"},
            {"QPrintSettingsOutput", "Off", u"なし"},
            {"QPrintSettingsOutput", "Long side binding", u"長辺とじ"},
            {"QPrintSettingsOutput", "Short side binding", u"短辺とじ"},
            {"QPrintSettingsOutput", "Pages from", u"ページ指定"},
            {"QPrintSettingsOutput", "to", u"～"},
            {"QPrintSettingsOutput", "Page Set:", u"対象ページ:"},
            {"QPrintPropertiesWidget", "Advanced", u"詳細"},
            {"QPrintPropertiesWidget", "There are conflicts in some options. Please fix them.",
             u"同時に使えない設定があります。設定を直してください。"},
            {"QPrintPropertiesDialog", "Page Setup Conflicts", u"ページ設定の確認"},
            {"QPrintPropertiesDialog", "There are conflicts in page setup options. Do you want to fix them?",
             u"ページ設定に、同時に使えない設定があります。設定を直しますか？"},
            {"QPrintPropertiesDialog", "Advanced Option Conflicts", u"詳細設定の確認"},
            {"QPrintPropertiesDialog", "There are conflicts in some advanced options. Do you want to fix them?",
             u"詳細設定に、同時に使えない設定があります。設定を直しますか？"},
            {"QPrintDialog", "Duplex Settings Conflicts", u"両面印刷の確認"},
            {"QPrintDialog", "There are conflicts in duplex settings. Do you want to fix them?",
             u"両面印刷に、同時に使えない設定があります。設定を直しますか？"},
            {"QCupsPrinterSupport", "Authentication Needed", u"プリンタへのログイン"},
            {"QCupsPrinterSupport", "Authentication needed to use %1.", u"%1 を使うには、ログインが必要です。"},
            {"QCupsPrinterSupport", "Authentication needed to use %1 on %2.",
             u"%2 の %1 を使うには、ログインが必要です。"},
            {"QCupsPrinterSupport", "Username:", u"ユーザー名:"},
            {"QCupsPrinterSupport", "Password:", u"パスワード:"},
            {"QAbstractFileIconProvider", "Drive", u"ドライブ"},
            {"QAbstractFileIconProvider", "Folder", u"フォルダ"},
            {"QAbstractFileIconProvider", "Unknown", u"不明"}};
        for (const Row &row : missing) {
            if (qstrcmp(row.context, context) == 0 && qstrcmp(row.text, text) == 0)
                return QString::fromUtf16(row.japanese);
        }
        return QTranslator::translate(context, text, comment, n);
    }
};
} // namespace

Language GetLanguage()
{
    return chosen;
}

void SetLanguage(Language language)
{
    static QTranslator *texts = nullptr;
    // Stored before the translator changes, because the toolkit announces that change with an
    // event whose handlers may ask GetLanguage().
    chosen = language;
    QLocale::setDefault(language == Language::Japanese ? QLocale(QLocale::Japanese, QLocale::Japan) : QLocale::c());
    if (!texts) {
        // The application object becomes the parent, so it has to exist before the first call.
        texts = new JapaneseTexts(QCoreApplication::instance());
        // A failed load ends in a warning only: the table still answers, and other texts stay in
        // English.
        if (!texts->load(u"qtbase_ja"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
            qWarning("The toolkit's Japanese texts are not installed.");
    }
    // Taken out in either case, so that choosing Japanese twice does not install it twice.
    // Removing one that is not installed does nothing.
    QCoreApplication::removeTranslator(texts);
    if (language == Language::Japanese)
        QCoreApplication::installTranslator(texts);
}
