#pragma once

#include "imaging/engine/ImageManager.h"

#include <QJsonObject>

namespace engine {

enum class ParamScope : quint8 { Application, Image, Page, Layer };

using ParamValue = QVariant; // of the parameter's own type

// A value as the type holds it, or nothing when it does not fit: text in a number, 300 in 8 bits.
std::optional<ParamValue> asType(ParamType type, const ParamValue &value);

// Sets in files of the programs' own: numbers exact, blocks and pointers left out.
QJsonObject toJson(const ParamSet &set);
std::optional<ParamSet> paramSetFromJson(const QJsonObject &json); // values that do not fit are dropped one by one

// Named sets of typed values, which belong to the application, an image, a page or a layer.
// Sets of images, pages and layers are part of the document: undone, copied and stored with it.
class CQXParamManager
{
public:
    explicit CQXParamManager(CQXImageManager &images) : m_images(images) {}

    // Application sets from the last run, and back. Those of a single run are never stored.
    Result<> Load(const QString &path);
    Result<> Save(const QString &path) const;

    Result<ParamSetId> CreateParamSet(ParamScope scope, quint32 owner, const QString &name);
    Result<ParamSetId> QueryParamSet(ParamScope scope, quint32 owner, const QString &name) const;
    int GetParamSetCount(ParamScope scope, quint32 owner) const;
    QString GetParamSetName(ParamScope scope, quint32 owner, int index) const;
    // The same for the application, which has no owner.
    Result<ParamSetId> CreateParamSet(const QString &name) { return CreateParamSet(ParamScope::Application, 0, name); }
    Result<ParamSetId> QueryParamSet(const QString &name) const
    {
        return QueryParamSet(ParamScope::Application, 0, name);
    }

    Result<> CreateParam(ParamSetId set, const QString &name, ParamType type, const ParamValue &value);
    Result<ParamValue> QueryParam(ParamSetId set, const QString &name) const; // 200 when there is none

    std::optional<ParamSet> Content(ParamSetId set) const; // a copy of the whole set
    Result<> SetContent(ParamSetId set, const QList<Param> &params);

private:
    struct Key
    {
        ParamScope scope = ParamScope::Application;
        quint32 owner = 0;
        QString name;
        bool operator==(const Key &) const = default;
    };
    const ParamSets *setsOf(ParamScope scope, quint32 owner) const;
    ParamSets *editSets(ParamScope scope, quint32 owner);
    const ParamSet *find(ParamSetId set) const;
    ParamSet *edit(ParamSetId set);
    ParamSetId idOf(const Key &key) const;

    CQXImageManager &m_images;
    ParamSets m_application;
    mutable QList<Key> m_keys; // an id is the place here, from 1
};

// Reads one value, or what stands for a missing one.
template <class T>
T paramOr(const CQXParamManager &params, ParamSetId set, const QString &name, T otherwise)
{
    const auto value = params.QueryParam(set, name);
    return value ? qvariant_cast<T>(*value) : otherwise;
}

} // namespace engine
