/*
 * Matches descriptions of parameters with given values and fills gaps from the defaults, either to
 * read them in range or to run with them.
 */
#include "imaging/engine/Element.h"

#include "imaging/engine/ParamManager.h"

namespace engine {

// The last fitting param of a name wins. NaN is passed over because clamp would let it through.
ParamValues::ParamValues(const QList<ParamSpec> &specs, const ParamSet &set)
{
    for (const ParamSpec &spec : specs) {
        QVariant value = spec.value;
        for (const Param &param : set.params)
            if (param.name == spec.key &&
                (param.value.typeId() == QMetaType::QString) == (spec.type == ParamType::Text) &&
                (spec.type == ParamType::Text || !std::isnan(param.value.toDouble())))
                value = param.value;
        // Equal low and high without choices mean no range: the number stays as given.
        if (spec.isSwitch)
            value = value.toInt() != 0;
        else if (spec.type != ParamType::Text && (spec.low < spec.high || !spec.choices.isEmpty()))
            value = std::clamp(value.toDouble(), spec.low, spec.high);
        m_values.insert(spec.key, value);
    }
}

ParamSet defaultsOf(const QList<ParamSpec> &specs)
{
    ParamSet set;
    for (const ParamSpec &spec : specs)
        set.params.append({spec.key, spec.type, spec.value});
    return set;
}

// A value that asType refuses drops its key; the default does not replace it.
ParamSet paramsFrom(const QList<ParamSpec> &specs, const QVariantMap &values)
{
    ParamSet set;
    for (const ParamSpec &spec : specs)
        if (const auto value = asType(spec.type, values.value(spec.key, spec.value)))
            set.params.append({spec.key, spec.type, *value});
    return set;
}

} // namespace engine
