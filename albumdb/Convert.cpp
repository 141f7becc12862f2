/*
 * Brings a cabinet of an earlier layout or of the former file format to the present layout.
 * DB2_ConvertCabinet reads the old tables, fills a new file beside the cabinet, converts the
 * prices there if the version asks for it, writes the version and lets the new file replace the
 * old one as the last step. ReadableCabinet runs the same conversion on a private copy, so that a
 * former file can be read without being changed.
 */
#include "albumdb/Convert.h"

#include "albumdb/CabinetFile.h"
#include "albumdb/Information.h"
#include "albumdb/JetReader.h"
#include "albumdb/OldCabinet.h"
#include "albumdb/Store.h"
#include "platform/FileResults.h"
#include "platform/Paths.h"
#include "platform/Text.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QUuid>

#include <cmath>

using namespace Qt::StringLiterals;
using oldlayout::IsOlder;

namespace {

constexpr int noRoom = 1005;
constexpr double taxFactor = 1.05;

// The price with tax of one without, or the other way round.
QString ComputeTaxPrice(const QString &price, bool addTax)
{
    // Rounding goes down with tax and up without it, so a price survives the way there and back:
    // 1234 gives 1295.7 and thus 1295, and 1295 / 1.05 = 1233.3 gives 1234 again.
    const double amount = price.toDouble();
    return QString::number(qint64(addTax ? std::floor(amount * taxFactor) : std::ceil(amount / taxFactor)));
}

// The first run of digits, commas left out: "1,234円" is 1234.
QString ExtractPriceDigits(const QString &text)
{
    // The KC form turns full-width digits into ASCII ones first. Text before the number is
    // skipped, so "約1234" gives 1234, and a text without digits gives an empty string.
    QString digits;
    for (const QChar c : text.normalized(QString::NormalizationForm_KC)) {
        if (c >= u'0' && c <= u'9')
            digits += c;
        else if (!digits.isEmpty() && c != u',')
            break;
    }
    return digits;
}

// From version 10 on, prices stand in two numeric information items, with and without tax. The old ones are kept
// under other names.
void ConvertCabinetToVer10(CKdDatabase &db, const CabinetConvertOptions &options)
{
    const QString price = u"価格"_s, including = u"税込価格"_s, excluding = u"税抜価格"_s, before = u"(Ver10変換前)"_s;
    // The texts are collected by item before anything is renamed, because the query finds them by
    // the names that change below.
    std::map<ItemId, std::map<QString, QString>> old;
    for (const QString &name : {price, including, excluding}) {
        CKdRecordset rows(
            db, "SELECT itemID, Contents FROM InfoContents JOIN InfoItem USING (infoID) WHERE InfoName = ?", name);
        while (rows.MoveNext())
            old[rows.Get<ItemId>(0)][name] = rows.Get<QString>(1);
    }
    for (const QString &name : {including, excluding}) {
        if (const std::optional<InfoItemRecord> item = store::FindInfoItem(db, name)) {
            // A name that is already taken gets a number, counted up from 2 until it is free.
            QString kept = name + before;
            for (int number = 2; store::FindInfoItem(db, kept); ++number)
                kept = NumberedInfoName(name + before, number);
            Need(RenameInfoItem(db, item->infoID, kept));
        }
        store::EnsureInfoItem(db, name, InfoNumber);
    }
    const InfoItemRecord withTaxItem = *store::FindInfoItem(db, including),
                         withoutTaxItem = *store::FindInfoItem(db, excluding);
    PriceKind kind = options.askPrice ? PriceKind::Unknown : options.preset;
    bool asked = !options.askPrice;
    for (auto &[item, texts] : old) {
        QString gross = ExtractPriceDigits(texts[including]), net = ExtractPriceDigits(texts[excluding]);
        const QString single = ExtractPriceDigits(texts[price]);
        // The single price counts only where neither of the two others holds digits. The question
        // comes with the first such item, so a cabinet without one asks nothing; a preset of
        // Unknown leaves both prices empty.
        if (gross.isEmpty() && net.isEmpty() && !single.isEmpty()) {
            if (!std::exchange(asked, true) && (kind = options.askPrice()) == PriceKind::Unknown)
                throw CKdException{ErrorCode::Cancelled};
            (kind == PriceKind::WithTax ? gross : net) = kind == PriceKind::Unknown ? QString() : single;
        }
        // Where both prices are known, both stay as they were, even if they don't match the tax
        // factor.
        if (gross.isEmpty() && !net.isEmpty())
            gross = ComputeTaxPrice(net, true);
        else if (net.isEmpty() && !gross.isEmpty())
            net = ComputeTaxPrice(gross, false);
        store::WriteContents(db, item, withTaxItem, gross);
        store::WriteContents(db, item, withoutTaxItem, net);
    }
}

// Cabinets made by the viewer carry a version that their layout does not have.
QString layoutVersion(CKdDatabase &old)
{
    const std::vector<oldlayout::Row> rows = oldlayout::Rows(old, u"Man"_s, {{u"Appname"_s}, {u"AppVersion"_s}});
    if (rows.empty())
        return {};
    const QString version = rows.front()[u"AppVersion"_s].toString().trimmed();
    const bool viewer = rows.front()[u"Appname"_s].toString().trimmed().compare("kvmmsView"_L1, Qt::CaseInsensitive) ==
                        0;
    // The range includes 6.0.0442 and ends before 6.0.0568.
    return viewer && !IsOlder(version, "6.0.0442") && IsOlder(version, "6.0.0568") ? u"1.1.1110"_s : version;
}

} // namespace

Result<OldRelation> DB2_RelationsSepa(const QString &entry)
{
    // The comma is searched from the bracket on, so one inside the category does no harm.
    // "<図面>2,1" gives category 図面, item 2, order 1.
    const qsizetype close = entry.indexOf(u'>'), comma = entry.indexOf(u',', close);
    if (close < 1 || comma < 0)
        return ErrorCode::BadArgument;
    return OldRelation{entry.mid(1, close - 1), ItemId(ParseInt(entry.mid(close + 1, comma - close - 1))),
                       ParseInt(entry.mid(comma + 1))};
}

Result<QString> ReadableCabinet(const QString &path)
{
    if (!IsJetFile(path))
        return path;
    static const FileResults copies(u"cabinets"_s);
    // The layout version goes into the key along with the path, so copies made for another layout
    // are not taken for this one.
    const QString readable = copies.PathOf(FileResults::KeyOf(path, store::currentVersion.toUtf8()));
    if (QFileInfo::exists(readable))
        return readable;
    // Each run works under a name of its own and renames at the end. A file under the final name
    // is therefore complete, even when two programs convert the same cabinet at once.
    const QString growing = copies.PathOf(QUuid::createUuid().toString(QUuid::Id128));
    const Result<> made = Answer([&] {
        Need(store::CopyFile(path, growing));
        // The copy may have inherited read-only permissions from the original, and the conversion
        // has to write to it.
        QFile::setPermissions(growing, QFile::ReadOwner | QFile::WriteOwner);
        // Nobody is asked here, so single prices stay unconverted; the original still exists, so
        // no former file is kept either.
        Need(DB2_ConvertCabinet(growing, {.askPrice = {}, .keepFormer = false, .tellLost = {}}));
    });
    if (made && !QFile::rename(growing, readable) && !QFileInfo::exists(readable)) // another program may be quicker
        return Error(ErrorCode::CannotWrite, readable);
    CKdDatabase::RemoveFile(growing);
    return made ? Result<QString>(readable) : made.error();
}

Result<bool> DB2_ConvertCabinet(const QString &path, const CabinetConvertOptions &options, const Progress &progress)
{
    if (path.isEmpty())
        return ErrorCode::BadArgument;
    const Result<bool> needed = DB2_IsNeedCabinetConvert(path);
    if (!needed || !*needed)
        return needed;
    if (!HasRoomFor(path, QFileInfo(path).size() * 2))
        return Error(noRoom);

    // The work files lie beside the cabinet and take its place only when everything has succeeded.
    const bool former = IsJetFile(path);
    const QString tables = path + ".old"_L1, finished = path + ".new"_L1;
    // Remains of an interrupted run would otherwise get in the way of the new work files.
    CKdDatabase::RemoveFile(tables);
    CKdDatabase::RemoveFile(finished);
    const Result<> done = Answer([&] {
        // Both databases live inside this lambda and are gone before the work files are removed
        // below.
        CKdDatabase old, cabinet;
        if (former) {
            if (const std::optional<int> items = Need(CopyJetFile(path, tables, progress)); items && options.tellLost)
                options.tellLost(*items);
            Need(old.Open(tables));
        } else {
            Need(DB2_DBOpenExclude(path, old));
        }
        if (!old.HasTable(u"VirtualFolder"_s) || !old.HasTable(u"Item"_s))
            store::Fail(store::notACabinet, u"キャビネットではありません。"_s);
        const QString version = layoutVersion(old);
        Need(DB2_DBCreate(finished));
        Need(DB2_DBOpenExclude(finished, cabinet));
        const QString program = QCoreApplication::applicationVersion();
        Need(Change(cabinet, [&] {
            FillFromOldCabinet(old, version, cabinet, progress);
            if (DB2_VerCompare(store::currentVersion, version))
                ConvertCabinetToVer10(cabinet, options);
            Need(DB2_InVersion(cabinet, QCoreApplication::applicationName(),
                               DB2_VerCompare(store::currentVersion, program) ? store::currentVersion : program));
        }));
        // The new file has to be closed before it takes the place of the cabinet.
        cabinet.Close();
        // This must come before ReplaceFile(), which puts the new file where the former one lies.
        if (former && options.keepFormer)
            Need(KeepJetFile(path));
        Need(ReplaceFile(finished, path));
    });
    CKdDatabase::RemoveFile(tables);
    CKdDatabase::RemoveFile(finished);
    return done ? Result<bool>(true) : done.error();
}
