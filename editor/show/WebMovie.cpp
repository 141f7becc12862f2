#include "editor/show/WebMovie.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

QString valueAfter(const QString &code, const QString &marker)
{
    const qsizetype at = code.indexOf(marker);
    return at < 0 ? QString() : code.mid(at + marker.size()).section(u'"', 0, 0);
}

int numberAfter(const QString &code, const QString &marker)
{
    static const QRegularExpression digits(u"^\\s*(\\d{1,5})"_s); // a unit may follow
    return digits.match(valueAfter(code, marker)).captured(1).toInt();
}

} // namespace

std::optional<WebMovie> WebMovie::FromEmbedCode(const QString &code)
{
    const QString address = valueAfter(code, u"embed src=\""_s).replace("&amp;"_L1, "&"_L1);
    if (address.isEmpty())
        return {};
    return WebMovie{address.startsWith("//"_L1) ? u"http:"_s + address : address,
                    {numberAfter(code, u"width=\""_s), numberAfter(code, u"height=\""_s)}};
}

QString WebMovie::GetThumbnailAddress(const QString &address, const QString &host)
{
    const QString id = address.section(u'/', -1).section(u'?', 0, 0);
    return id.isEmpty() || host.isEmpty() ? QString() : u"https://%1/vi/%2/hqdefault.jpg"_s.arg(host, id);
}
