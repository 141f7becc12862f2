/*
 * Reads address and size from a web service's embed code by text search, without parsing the HTML.
 */
#include "editor/show/WebMovie.h"

#include "platform/Paths.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

QString valueAfter(const QString &code, const QString &marker)
{
    const qsizetype at = code.indexOf(marker);
    // Without a closing quote the rest of the code is the value.
    return at < 0 ? QString() : code.mid(at + marker.size()).section(u'"', 0, 0);
}

int numberAfter(const QString &code, const QString &marker)
{
    // "390px" gives 390. "100%" gives 0: the lookahead also bars digits, or the match would settle
    // for "10".
    static const QRegularExpression digits(u"^\\s*(\\d{1,5})(?![\\d%])"_s); // a unit may follow, but no share of a page
    return digits.match(valueAfter(code, marker)).captured(1).toInt();
}

} // namespace

std::optional<WebMovie> WebMovie::FromEmbedCode(const QString &code)
{
    static const QRegularExpression element(u"\\b(?:embed|iframe)\\b[^>]*?\\ssrc=\"([^\"]*)"_s);
    QString address = element.match(code).captured(1).replace("&amp;"_L1, "&"_L1);
    if (address.startsWith("//"_L1))
        address.prepend("http:"_L1);
    // Addresses without a scheme have become http by now; others, such as "javascript:", end here.
    if (!IsHttpUrl(address.toLower()))
        return {};
    return WebMovie{address, {numberAfter(code, u"width=\""_s), numberAfter(code, u"height=\""_s)}};
}

QString WebMovie::GetThumbnailAddress(const QString &address, const QString &host)
{
    // ".../v/abc?fs=1" gives "abc".
    const QString id = address.section(u'/', -1).section(u'?', 0, 0);
    return id.isEmpty() || host.isEmpty() ? QString() : u"https://%1/vi/%2/hqdefault.jpg"_s.arg(host, id);
}
