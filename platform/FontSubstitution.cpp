/*
 * Finds an installed face for the face that a document names, and the em size that fits a given
 * cell height. A name is reduced to a key and looked up in the tables; what is found is remembered
 * per name, as given, in a map shared by all threads. Fonts and measurements both start from
 * installedFace(), which also creates the map entry that the measured ratio is added to later. The
 * mutex guards the map alone and is not held while fonts are looked up or measured.
 */
#include "platform/FontSubstitution.h"

#include <QFontDatabase>
#include <QHash>
#include <QMutex>
#include <QRawFont>
#include <QtEndian>

using namespace Qt::StringLiterals;

namespace {

struct StandIn
{
    const char16_t *face; // as key() writes it
    const char16_t *installed;
};

// Several rows for one face: the first installed stand-in counts.
constexpr StandIn standIns[] = {
    {u"msゴシック", u"IPAGothic"},     {u"msgothic", u"IPAGothic"},         {u"ms明朝", u"IPAMincho"},
    {u"msmincho", u"IPAMincho"},       {u"msp明朝", u"IPAPMincho"},         {u"mspmincho", u"IPAPMincho"},
    {u"mspゴシック", u"IPAPGothic"},   {u"mspgothic", u"IPAPGothic"},       {u"msuigothic", u"IPAPGothic"},
    {u"meiryo", u"IPAPGothic"},        {u"メイリオ", u"IPAPGothic"},        {u"meiryoui", u"IPAPGothic"},
    {u"arial", u"Liberation Sans"},    {u"helvetica", u"Liberation Sans"},  {u"timesnewroman", u"Liberation Serif"},
    {u"timesnewroman", u"IPAPMincho"}, {u"couriernew", u"Liberation Mono"}, {u"couriernew", u"DejaVu Sans Mono"},
};

// What the stand-ins are called where the original faces are installed.
constexpr StandIn originals[] = {
    {u"ipagothic", u"ＭＳ ゴシック"},
    {u"ipamincho", u"ＭＳ 明朝"},
    {u"ipapgothic", u"ＭＳ Ｐゴシック"},
    {u"ipapmincho", u"ＭＳ Ｐ明朝"},
};

// One spelling for full and half width, capitals and spaces.
QString key(const QString &face)
{
    // Form KC turns full width letters and the ideographic space into plain ones: "ＭＳ ゴシック"
    // becomes "MS ゴシック", then "msゴシック". The first column of both tables has to be written in this
    // form, or its row never matches.
    return face.normalized(QString::NormalizationForm_KC).toLower().remove(u' ');
}

bool isMincho(const QString &faceKey)
{
    return faceKey.contains(u"明朝") || faceKey.contains(u"mincho") || faceKey.contains(u"serif");
}

// The table comes first, then the original of an IPA face, then a guess by style. That last answer
// is given without asking whether the face is installed.
QString standInFor(const QString &face)
{
    const QString wanted = key(face);
    for (const StandIn &row : standIns) {
        const QString installed = QString::fromUtf16(row.installed);
        if (wanted == QStringView(row.face) && QFontDatabase::hasFamily(installed))
            return installed;
    }
    if (const QString original = documentFace(face); original != face && QFontDatabase::hasFamily(original))
        return original; // a document from a machine that only had the stand-in
    return isMincho(wanted) ? u"IPAPMincho"_s : u"IPAPGothic"_s;
}

struct Known
{
    QString installed;
    double emPerCell = 0; // 0: not measured yet
};

// Not recursive: a function that takes it must not be called while it is held.
QMutex mutex;
QHash<QString, Known> known;

constexpr double meiryoPerCell = 0.668; // its lines are half as high again as its characters

double measuredEmPerCell(const QString &face)
{
    // The IPA faces mostly stand for faces whose cell is exactly one em; their own cell is higher.
    const QString installed = installedFace(face), wanted = key(face);
    if (installed != face && documentFace(installed) != installed)
        return wanted.endsWith(u"メイリオ") || wanted.endsWith(u"meiryo") ? meiryoPerCell : 1;
    const QRawFont font = QRawFont::fromFont(substitutedFont(face, 100));
    const QByteArray os2 = font.fontTable("OS/2");
    // The two 16-bit numbers at 74 and 76, the Windows ascent and descent, end at byte 78. A
    // shorter table gives the ratio 1.
    if (os2.size() < 78 || font.unitsPerEm() <= 0)
        return 1;
    const auto *table = reinterpret_cast<const uchar *>(os2.constData());
    const int cell = qFromBigEndian<quint16>(table + 74) + qFromBigEndian<quint16>(table + 76);
    // unitsPerEm() is a floating point number, so nothing is cut off: 2048 units over a cell of
    // 2384 give 0.859.
    return cell > 0 ? font.unitsPerEm() / cell : 1;
}

} // namespace

QString installedFace(const QString &face)
{
    {
        const QMutexLocker lock(&mutex);
        const auto found = known.constFind(face);
        if (found != known.constEnd())
            return found->installed;
    }
    const QString plain = face.startsWith(u'@') ? face.mid(1) : face;
    const QString installed = !plain.isEmpty() && QFontDatabase::hasFamily(plain) ? plain : standInFor(plain);
    const QMutexLocker lock(&mutex);
    // Sets this one field, so a ratio that another thread has stored meanwhile survives.
    known[face].installed = installed;
    return installed;
}

QFont substitutedFont(const QString &face, int pixelSize)
{
    const QString installed = installedFace(face);
    const QString japanese = isMincho(key(installed)) ? u"IPAPMincho"_s : u"IPAPGothic"_s;
    QFont font;
    font.setFamilies(installed == japanese ? QStringList{installed} : QStringList{installed, japanese});
    font.setPixelSize(qMax(1, pixelSize));
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

double emSizeOfCell(const QString &face, double cellHeight)
{
    // Has to come first: known[face] below would otherwise create an entry with an empty name,
    // which installedFace() would then return as its answer.
    installedFace(face);
    {
        const QMutexLocker lock(&mutex);
        if (const double ratio = known[face].emPerCell; ratio > 0)
            return cellHeight * ratio;
    }
    // Measured without the lock, since it calls functions that take it. Two threads may both
    // measure a face; they store the same ratio.
    const double ratio = measuredEmPerCell(face);
    const QMutexLocker lock(&mutex);
    known[face].emPerCell = ratio;
    return cellHeight * ratio;
}

QString documentFace(const QString &face)
{
    const QString wanted = key(face);
    for (const StandIn &row : originals) {
        if (wanted == QStringView(row.face))
            return QString::fromUtf16(row.installed);
    }
    return face;
}
