/*
 * Keeps named sets of typed values and gives out ids for them. An id stands for a scope, an owner
 * and a name, not for a place in memory: find and edit look the set up each time, so an id whose
 * set was undone finds nothing until the set is back. Reading goes through setsOf, writing through
 * editSets, which also counts the change in the image. Load and Save handle the application's sets
 * alone.
 */
#include "imaging/engine/ParamManager.h"

#include "platform/WriteFile.h"

#include <QJsonArray>
#include <QJsonDocument>

#include <limits>

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

namespace {

template <class T>
std::optional<ParamValue> whole(const ParamValue &value)
{
    bool fits = false;
    // QVariant's own conversion would round 4.5 instead of refusing it. NaN fails the first test
    // because it differs from itself; infinities fail the range.
    if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float) {
        const double number = value.toDouble();
        if (number != std::floor(number) || number < double(std::numeric_limits<T>::min()) ||
            number > double(std::numeric_limits<T>::max()))
            return {};
        return QVariant::fromValue(T(number));
    }
    if constexpr (std::is_signed_v<T>) {
        const qlonglong number = value.toLongLong(&fits);
        if (!fits || number < std::numeric_limits<T>::min() || number > std::numeric_limits<T>::max())
            return {};
        return QVariant::fromValue(T(number));
    } else {
        // Negative numbers are caught as signed, since -5 read as unsigned becomes a huge positive
        // one. Unsigned 64-bit sources are exempt: from 2^63 up they would look negative here.
        if (value.toLongLong(&fits) < 0 && fits && value.typeId() != QMetaType::ULongLong)
            return {};
        const qulonglong number = value.toULongLong(&fits);
        if (!fits || number > std::numeric_limits<T>::max())
            return {};
        return QVariant::fromValue(T(number));
    }
}

// Save asks this, Load does not. The last kind goes by its beginning, so ActionCommandParams2026
// is left out too.
bool isStored(const QString &set)
{
    static const QStringList ofOneRun = {u"AppInformation"_s, u"AppCapability"_s, u"CommandLineParams"_s,
                                         u"MultiPageProcessCommandParameters"_s, u"ActionExecuteParameters"_s};
    return !ofOneRun.contains(set) && !set.startsWith("ActionCommandParams"_L1);
}

} // namespace

// Relies on the order of ParamType: whole numbers, Float, Double, Text, then from Block on the
// kinds taken unchanged. A string such as "5" is refused for a number, though QVariant could
// convert it.
std::optional<ParamValue> asType(ParamType type, const ParamValue &value)
{
    const bool text = value.typeId() == QMetaType::QString;
    if (type == ParamType::Text)
        return text ? std::optional(value) : std::nullopt;
    if (type >= ParamType::Block)
        return value;
    if (text)
        return {};
    bool fits = false;
    const double number = value.toDouble(&fits);
    switch (type) {
    case ParamType::Int8:
        return whole<qint8>(value);
    case ParamType::UInt8:
        return whole<quint8>(value);
    case ParamType::Int16:
        return whole<qint16>(value);
    case ParamType::UInt16:
        return whole<quint16>(value);
    case ParamType::Int32:
        return whole<qint32>(value);
    case ParamType::UInt32:
        return whole<quint32>(value);
    case ParamType::Int64:
        return whole<qint64>(value);
    case ParamType::UInt64:
        return whole<quint64>(value);
    case ParamType::Float:
        return fits ? std::optional<ParamValue>(QVariant::fromValue(float(number))) : std::nullopt;
    default:
        return fits ? std::optional<ParamValue>(number) : std::nullopt;
    }
}

// The type is written as its number, so reordering ParamType would change the meaning of stored
// files. Its parity also picks the conversion of whole numbers: even is signed, odd unsigned.
QJsonObject toJson(const ParamSet &set)
{
    QJsonArray params;
    for (const Param &param : set.params) {
        if (param.type >= ParamType::Block)
            continue;
        QJsonObject json{{u"name"_s, param.name}, {u"type"_s, int(param.type)}};
        if (param.type == ParamType::Text)
            json[u"value"_s] = param.value.toString();
        else if (param.type >= ParamType::Float)
            json[u"value"_s] = param.value.toDouble();
        else // as text: a number of this format has 53 bits only
            json[u"value"_s] = int(param.type) % 2 ? QString::number(param.value.toULongLong())
                                                   : QString::number(param.value.toLongLong());
        if (param.flag)
            json[u"flag"_s] = param.flag;
        params.append(json);
    }
    return {{u"name"_s, set.name}, {u"params"_s, params}};
}

// Gives nothing only when there is no list of params. Entries without a name or a known type are
// skipped. An empty set name passes here and is sorted out by Load.
std::optional<ParamSet> paramSetFromJson(const QJsonObject &json)
{
    if (!json.value(u"params"_s).isArray())
        return {};
    ParamSet set{json.value(u"name"_s).toString(), {}};
    for (const QJsonValue &value : json.value(u"params"_s).toArray()) {
        const QJsonObject entry = value.toObject();
        const int type = entry.value(u"type"_s).toInt(-1);
        if (type < 0 || type > int(ParamType::Text) || entry.value(u"name"_s).toString().isEmpty())
            continue;
        QVariant stored = entry.value(u"value"_s).toVariant();
        if (type < int(ParamType::Float) && stored.typeId() == QMetaType::QString) {
            bool number = false;
            const QString text = stored.toString();
            // The sign picks the reader, so both ends of the range survive: 18446744073709551615
            // fits only the unsigned one, -5 only the signed one.
            stored = text.startsWith(u'-') ? QVariant(text.toLongLong(&number)) : QVariant(text.toULongLong(&number));
            if (!number)
                continue;
        }
        if (const auto fits = asType(ParamType(type), stored))
            set.params.append(
                {entry.value(u"name"_s).toString(), ParamType(type), *fits, entry.value(u"flag"_s).toInt()});
    }
    return set;
}

// A missing file counts as success, as on a first run. A set that already exists gets the stored
// params in place of its own; sets that are not in the file stay.
Result<> CQXParamManager::Load(const QString &path)
{
    const Result<QByteArray> bytes = ReadFile(path);
    if (!bytes)
        return bytes.error().is(ErrorCode::NoSuchFile) ? Result<>() : bytes.error();
    const QJsonDocument document = QJsonDocument::fromJson(*bytes);
    if (!document.isArray())
        return ErrorCode::CannotDecode;
    for (const QJsonValue &value : document.array())
        if (const auto set = paramSetFromJson(value.toObject()); set && !set->name.isEmpty())
            if (const auto id = CreateParamSet(set->name))
                edit(*id)->params = set->params;
    return {};
}

Result<> CQXParamManager::Save(const QString &path) const
{
    QJsonArray sets;
    for (const ParamSet &set : m_application)
        if (isStored(set.name))
            sets.append(toJson(set));
    return WriteFile(path, QJsonDocument(sets).toJson());
}

const ParamSets *CQXParamManager::setsOf(ParamScope scope, quint32 owner) const
{
    const ImageStore &store = m_images.store();
    switch (scope) {
    case ParamScope::Application:
        return &m_application;
    case ParamScope::Image: {
        const ImageRecord *image = store.image(ImageId(owner));
        return image ? &image->now.params : nullptr;
    }
    case ParamScope::Page: {
        const Page *page = store.page(PageId(owner));
        return page ? &page->params : nullptr;
    }
    default: {
        const Layer *layer = store.layer(LayerId(owner));
        return layer ? &layer->params : nullptr;
    }
    }
}

ParamSets *CQXParamManager::editSets(ParamScope scope, quint32 owner)
{
    // Values alone never make an image modified: they change the state without counting as an edit.
    ImageStore &store = m_images.store();
    if (!setsOf(scope, owner))
        return nullptr;
    // Climbs from layer to page to image and counts the change there. Each call counts, even if
    // the same value is then written, so call this only when about to write.
    if (ImageRecord *image = scope == ParamScope::Application ? nullptr
                             : scope == ParamScope::Image     ? store.image(ImageId(owner))
                             : scope == ParamScope::Page      ? store.image(store.imageOf(PageId(owner)))
                                                         : store.image(store.imageOf(store.pageOf(LayerId(owner)))))
        ++image->paramChanges;
    return scope == ParamScope::Application ? &m_application
           : scope == ParamScope::Image     ? &store.image(ImageId(owner))->now.params
           : scope == ParamScope::Page      ? &store.view(PageId(owner))->params
                                            : &store.view(LayerId(owner))->params;
}

// A null list gives -1, so what setsOf returns can be passed on unchecked.
static qsizetype indexOf(const ParamSets *sets, const QString &name)
{
    for (qsizetype i = 0; sets && i < sets->size(); ++i)
        if (sets->at(i).name == name)
            return i;
    return -1;
}

// Ids count from 1. Keys are never removed or moved, or an id already given out would mean another
// set. The same key gets the same id again.
ParamSetId CQXParamManager::idOf(const Key &key) const
{
    qsizetype i = m_keys.indexOf(key);
    if (i < 0) {
        i = m_keys.size();
        m_keys.append(key);
    }
    return ParamSetId(i + 1);
}

const ParamSet *CQXParamManager::find(ParamSetId id) const
{
    // An id of 0 or one never given out yields a key with an empty name, which finds nothing
    // because CreateParamSet refuses such names.
    const Key key = m_keys.value(qsizetype(id) - 1);
    const ParamSets *sets = setsOf(key.scope, key.owner);
    const qsizetype i = indexOf(sets, key.name);
    return i >= 0 ? &sets->at(i) : nullptr;
}

// Searches the read-only list first, so that a failed search counts no change. Writing may detach
// the list, so a pointer from find must not be kept across this call.
ParamSet *CQXParamManager::edit(ParamSetId id)
{
    const Key key = m_keys.value(qsizetype(id) - 1);
    const qsizetype i = indexOf(setsOf(key.scope, key.owner), key.name);
    return i >= 0 ? &(*editSets(key.scope, key.owner))[i] : nullptr;
}

Result<ParamSetId> CQXParamManager::CreateParamSet(ParamScope scope, quint32 owner, const QString &name)
{
    const ParamSets *sets = setsOf(scope, owner);
    if (!sets)
        return Error(NoSuchObject);
    if (name.isEmpty())
        return ErrorCode::BadArgument;
    // An existing set keeps its content and counts no change.
    if (indexOf(sets, name) < 0)
        editSets(scope, owner)->append({name, {}});
    return idOf({scope, owner, name});
}

Result<ParamSetId> CQXParamManager::QueryParamSet(ParamScope scope, quint32 owner, const QString &name) const
{
    if (indexOf(setsOf(scope, owner), name) < 0)
        return Error(NoSuchObject);
    return idOf({scope, owner, name});
}

int CQXParamManager::GetParamSetCount(ParamScope scope, quint32 owner) const
{
    const ParamSets *sets = setsOf(scope, owner);
    return sets ? int(sets->size()) : 0;
}

QString CQXParamManager::GetParamSetName(ParamScope scope, quint32 owner, int index) const
{
    const ParamSets *sets = setsOf(scope, owner);
    return sets ? sets->value(index).name : QString();
}

static qsizetype indexOf(const ParamSet *set, const QString &name)
{
    for (qsizetype i = 0; set && i < set->params.size(); ++i)
        if (set->params.at(i).name == name)
            return i;
    return -1;
}

// All tests come before edit, so a refused call neither alters the set nor counts as a change.
Result<> CQXParamManager::CreateParam(ParamSetId id, const QString &name, ParamType type, const ParamValue &value)
{
    if (!find(id))
        return Error(NoSuchObject);
    const auto fits = asType(type, value);
    if (!fits)
        return Error(EngineError::ParamType);
    if (name.isEmpty())
        return ErrorCode::BadArgument;
    ParamSet *set = edit(id);
    const Param param{name, type, *fits};
    // An existing parameter is replaced in its place, type included; its flag is not carried over.
    if (const qsizetype i = indexOf(set, name); i >= 0)
        set->params[i] = param;
    else
        set->params.append(param);
    return {};
}

Result<ParamValue> CQXParamManager::QueryParam(ParamSetId id, const QString &name) const
{
    const ParamSet *set = find(id);
    const qsizetype i = indexOf(set, name);
    if (i < 0)
        return Error(set ? int(EngineError::NoSuchParam) : int(NoSuchObject));
    return set->params.at(i).value;
}

std::optional<ParamSet> CQXParamManager::Content(ParamSetId id) const
{
    const ParamSet *set = find(id);
    return set ? std::optional(*set) : std::nullopt;
}

// Takes the list as it is. Unlike in CreateParam, nothing goes through asType, so the values must
// already be of their types.
Result<> CQXParamManager::SetContent(ParamSetId id, const QList<Param> &params)
{
    ParamSet *set = edit(id);
    if (!set)
        return Error(NoSuchObject);
    set->params = params;
    return {};
}

} // namespace engine
