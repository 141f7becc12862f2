// Vanishing points of a page, and layers that are a material laid into its perspective. The values are parameters of
// the page and the layer; the pixels of a material layer are those of its picture, scaled.
#include "imaging/Picture.h"
#include "imaging/engine/ImageManager.h"

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoPerspective;
using EngineError::NoSuchObject;

namespace {

// The names of the parameter sets that hold the values, one on the page and one on a material
// layer. Values kept under another name would no longer be found.
constexpr auto perspectiveSet = "____PERSPECTIVE____"_L1, materialSet = "____MATERIALLAYER____"_L1;

// The pointer leads into the list itself, so it holds until the list is changed. Without such a
// set it is null, which valueOf accepts.
const ParamSet *find(const ParamSets &sets, const QString &name)
{
    const auto found = std::ranges::find(sets, name, &ParamSet::name);
    return found == sets.end() ? nullptr : &*found;
}

QVariant valueOf(const ParamSet *set, const QString &name)
{
    return set ? set->value(name) : QVariant();
}

// Sets one value and creates the set or the parameter if missing. A parameter that exists keeps
// the type it was first given; just its value changes.
void put(ParamSets &sets, const QString &name, const QString &key, ParamType type, const QVariant &value)
{
    auto set = std::ranges::find(sets, name, &ParamSet::name);
    if (set == sets.end())
        set = sets.insert(sets.end(), {name, {}});
    for (Param &param : set->params) {
        if (param.name == key) {
            param.value = value;
            return;
        }
    }
    set->params.append({key, type, value});
}

} // namespace

// The type is also the number of vanishing points, from 1 to 3. Its presence marks a page as
// having a perspective, and the other methods for vanishing points ask here first.
Result<int> CQXImageManager::PERS_GetPersType(PageId id) const
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    const QVariant type = valueOf(find(page->params, perspectiveSet), u"type"_s);
    return type.isValid() ? Result<int>(type.toInt()) : Result<int>(Error(NoPerspective));
}

// Has to be called before a vanishing point can be set. Going from 3 to 1 leaves the values of
// points 2 and 3 in the set, out of reach until the type is raised again.
Result<> CQXImageManager::PERS_SetPersType(PageId id, int type)
{
    if (!m_store.page(id))
        return Error(NoSuchObject);
    if (type < 1 || type > 3)
        return ErrorCode::BadArgument;
    put(m_store.edit(id)->params, perspectiveSet, u"type"_s, ParamType::Int32, type);
    return {};
}

// A point that was not set yet reads as (0, 0), since a missing value converts to 0.
Result<QPointF> CQXImageManager::PERS_GetVanishingPoint(PageId id, int number) const
{
    const auto type = PERS_GetPersType(id);
    if (!type)
        return type.error();
    if (number < 1 || number > *type)
        return ErrorCode::BadArgument;
    const ParamSet *set = find(m_store.page(id)->params, perspectiveSet);
    return QPointF(valueOf(set, u"x%1"_s.arg(number)).toDouble(), valueOf(set, u"y%1"_s.arg(number)).toDouble());
}

Result<> CQXImageManager::PERS_SetVanishingPoint(PageId id, int number, QPointF point)
{
    // Reading the point first checks the page, its perspective and the number in one go.
    if (auto known = PERS_GetVanishingPoint(id, number); !known)
        return known.error();
    Page *page = m_store.edit(id);
    put(page->params, perspectiveSet, u"x%1"_s.arg(number), ParamType::Double, point.x());
    put(page->params, perspectiveSet, u"y%1"_s.arg(number), ParamType::Double, point.y());
    return {};
}

Result<int> CQXImageManager::PERS_GetActiveVanishingPoint(PageId id) const
{
    const auto type = PERS_GetPersType(id);
    if (!type)
        return type;
    // Nothing stored reads as 0 and becomes 1; a stored 3 after the type has dropped to 2 becomes
    // 2.
    return std::clamp(valueOf(find(m_store.page(id)->params, perspectiveSet), u"active"_s).toInt(), 1, *type);
}

Result<> CQXImageManager::PERS_SetActiveVanishingPoint(PageId id, int number)
{
    if (auto known = PERS_GetVanishingPoint(id, number); !known)
        return known.error();
    put(m_store.edit(id)->params, perspectiveSet, u"active"_s, ParamType::Int32, number);
    return {};
}

// Makes a layer named after the picture, then fills it through PERS_SetMatrialParams. The page
// needs a perspective already.
Result<LayerId> CQXImageManager::PERS_CreateMaterialLayer(PageId id, const MaterialParams &params)
{
    if (auto type = PERS_GetPersType(id); !type)
        return type.error();
    // The name is what follows the last slash, up to the first dot: "a/wood.fine.png" gives
    // "wood".
    const auto made = CreateLayer(id, 0, {LayerKind::Material, params.path.section(u'/', -1).section(u'.', 0, 0)});
    if (!made)
        return made;
    // If the picture cannot be used, the layer just made is removed, so that a failed call leaves
    // no empty material behind.
    if (auto set = PERS_SetMatrialParams(*made, params); !set) {
        (void)DeleteLayer(id, GetLayerNo(*made));
        return set.error();
    }
    return made;
}

// Reads the picture anew from its path each time, so changing the scale again and again does not
// wear down the pixels. The scale alone affects the pixels here; the angles and the perspective
// scale are merely recorded.
Result<> CQXImageManager::PERS_SetMatrialParams(LayerId id, const MaterialParams &params)
{
    const Layer *old = m_store.layer(id);
    if (!old)
        return Error(NoSuchObject);
    if (old->kind != LayerKind::Material || params.scale <= 0 || params.scale > 100)
        return ErrorCode::BadArgument;
    // Decoding comes before the edit, so an unreadable picture leaves the layer as it was.
    const auto picture = picture::decode(params.path);
    if (!picture)
        return picture.error();
    // A picture of 200 by 100 at 0.5 becomes 100 by 50; one that would round to nothing keeps a
    // pixel each way.
    const QImage scaled = resample(*picture, (QSizeF(picture->size()) * params.scale).toSize().expandedTo({1, 1}),
                                   Sampling::Fine);
    const PixelType type = m_store.page(m_store.pageOf(id))->pixelType();
    Layer *layer = m_store.edit(id);
    layer->pixels = Tiles::fromImage(scaled, type);
    put(layer->params, materialSet, u"path"_s, ParamType::Text, params.path);
    const std::pair<QString, double> numbers[] = {{u"horizontalAngle"_s, params.horizontalAngle},
                                                  {u"verticalAngle"_s, params.verticalAngle},
                                                  {u"scale"_s, params.scale},
                                                  {u"perspectiveScale"_s, params.perspectiveScale}};
    for (const auto &[key, value] : numbers)
        put(layer->params, materialSet, key, ParamType::Double, value);
    return {};
}

// A material layer without its parameter set is refused too, for instance one whose parameters
// were not set yet.
Result<CQXImageManager::MaterialParams> CQXImageManager::PERS_GetMatrialParams(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return Error(NoSuchObject);
    const ParamSet *set = find(layer->params, materialSet);
    if (layer->kind != LayerKind::Material || !set)
        return ErrorCode::BadArgument;
    return MaterialParams{valueOf(set, u"path"_s).toString(), valueOf(set, u"horizontalAngle"_s).toDouble(),
                          valueOf(set, u"verticalAngle"_s).toDouble(), valueOf(set, u"scale"_s).toDouble(),
                          valueOf(set, u"perspectiveScale"_s).toDouble()};
}

// The pixels stay as they are. Kind and parameter set go together, and from then on both methods
// for material parameters refuse the layer.
Result<> CQXImageManager::PERS_ConvertMaterialToImage(LayerId id)
{
    const Layer *old = m_store.layer(id);
    if (!old)
        return Error(NoSuchObject);
    if (old->kind != LayerKind::Material)
        return ErrorCode::BadArgument;
    Layer *layer = m_store.edit(id);
    layer->kind = LayerKind::Image;
    layer->params.removeIf([](const ParamSet &set) { return set.name == materialSet; });
    return {};
}

// Takes type, points and active number away at once, so PERS_GetPersType reports NoPerspective
// afterwards. Material layers keep their own parameters.
Result<> CQXImageManager::PERS_PurgePersImageInfo(PageId id)
{
    if (auto type = PERS_GetPersType(id); !type)
        return type.error();
    m_store.edit(id)->params.removeIf([](const ParamSet &set) { return set.name == perspectiveSet; });
    return {};
}

} // namespace engine
