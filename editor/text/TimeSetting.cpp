/*
 * Writes a date in the style chosen by number, with Western or Japanese era years, and stores that
 * number in an archive.
 */
#include "editor/text/TimeSetting.h"

#include "platform/Archive.h"

#include <QLocale>

using namespace Qt::StringLiterals;

namespace {

struct Era
{
    QDate first;
    QString name;
};

QString eraYear(QDate date)
{
    static const Era eras[] = {{QDate(2019, 5, 1), u"令和"_s},
                               {QDate(1989, 1, 8), u"平成"_s},
                               {QDate(1926, 12, 25), u"昭和"_s},
                               {QDate(1912, 7, 30), u"大正"_s},
                               {QDate(1868, 1, 25), u"明治"_s}};
    for (const Era &era : eras) {
        // The eras run from newest to oldest, so the first that has begun is the right one: 7
        // January 1989 passes 平成 and becomes 昭和64年, as 1989 - 1926 + 1 = 64.
        if (date < era.first)
            continue;
        const int year = date.year() - era.first.year() + 1;
        return era.name + (year == 1 ? u"元"_s : QString::number(year)) + u"年"_s;
    }
    return QString::number(date.year()) + u"年"_s;
}

} // namespace

QString CTimeSetting::Format(const QDateTime &time) const
{
    const QDate date = time.date();
    const QString day = u"%1月%2日"_s.arg(date.month()).arg(date.day(), 2);
    const QString clock = time.toString(u" HH時mm分"_s);
    const QString year = QString::number(date.year()) + u"年 "_s;
    switch (m_style) {
    case 0:
        return year + day + clock;
    case 1:
        return year + day;
    case 2:
        return eraYear(date) + u' ' + day + clock;
    case 3:
        return eraYear(date) + u' ' + day;
    case 4:
        return day + clock;
    case 5:
        return day;
    case 6:
        return date.toString(u"yyyy.MM.dd"_s);
    case 7:
        return date.toString(u"yyyy/MM/dd"_s);
    case 8:
        return QLocale::c().toString(date, u"MMMM d yyyy"_s);
    // The constructor and SetStyle take any number; one outside 0 to 8 gives an empty text.
    default:
        return {};
    }
}

void CTimeSetting::Serialize(CArchive &ar, int size)
{
    if (ar.IsStoring()) {
        ar << qint32(m_style);
        return;
    }
    // All size bytes are asked for, so that reading goes on behind them, but only the first
    // counts. None at all, or a number past 8, gives style 0.
    const QByteArray bytes = ar.ReadBytes(size);
    const int style = bytes.isEmpty() ? 0 : quint8(bytes[0]);
    m_style = style < StyleCount ? style : 0;
}
