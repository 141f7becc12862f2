/*
 * Opens pages of the help in the browser, with the part after # as the place on the page. A search
 * reads the page as text, picks the id of a section and then takes the same way through
 * OpenHelp(), which does all the reporting of trouble.
 */
#include "common/Help.h"

#include "common/Messages.h"
#include "platform/Folders.h"
#include "platform/Language.h"
#include "platform/WriteFile.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUrl>

using namespace Qt::StringLiterals;

// The place is set apart from the path, because fromLocalFile() takes a # as part of the file
// name.
static QUrl urlOf(const QString &path, const QString &place)
{
    QUrl url = QUrl::fromLocalFile(path);
    url.setFragment(place);
    return url;
}

void OpenHelp(QWidget *owner, const QString &page)
{
    const QString path = Folders::data(u"help/"_s + page.section(u'#', 0, 0));
    if (!QFileInfo::exists(path))
        AppMessageBox(owner, InLanguage(u"ヘルプファイルがありません！", u"There is no help file."),
                      QMessageBox::Warning);
    else if (!QDesktopServices::openUrl(urlOf(path, page.section(u'#', 1))))
        AppMessageBox(
            owner,
            InLanguage(u"ヘルプを表示できるブラウザーがありません。\n次のファイルをブラウザーで開いてください。\n[%1]",
                       u"No browser was found to show the help.\nOpen this file in a browser:\n[%1]")
                .arg(path),
            QMessageBox::Warning);
}

QString FindInHelp(const QString &html, const QString &words)
{
    const QStringList wanted = words.simplified().split(u' ', Qt::SkipEmptyParts);
    // A section ends at the first closing tag, so sections must not be nested. The pattern for
    // titles lacks the option for line breaks: an h2 has to stand on one line.
    static const QRegularExpression section(u"<section id=\"([^\"]+)\">(.*?)</section>"_s,
                                            QRegularExpression::DotMatchesEverythingOption),
        title(u"<h2>(.*?)</h2>"_s), marks(u"<[^>]*>"_s);
    const auto tells = [&](QString text) {
        // Without the tags, a word such as section is not found in the markup itself. The check
        // for an empty list is needed because all_of() is true for one.
        text.remove(marks);
        return !wanted.isEmpty() && std::ranges::all_of(wanted, [&](const QString &word) {
            return text.contains(word, Qt::CaseInsensitive);
        });
    };
    QString first;
    for (const QRegularExpressionMatch &found : section.globalMatch(html)) {
        // A title wins at once, even over an earlier section that matched by its text.
        if (tells(title.match(found.captured(2)).captured(1)))
            return found.captured(1);
        if (first.isEmpty() && tells(found.captured(2)))
            first = found.captured(1);
    }
    return first;
}

void SearchHelp(QWidget *owner, const QString &page, const QString &words)
{
    // A page that cannot be read counts as empty, so no place is found.
    const QByteArray html = ReadFile(Folders::data(u"help/"_s + page)).value_or({});
    const QString place = FindInHelp(QString::fromUtf8(html), words);
    OpenHelp(owner, place.isEmpty() ? page : page + u'#' + place);
}
