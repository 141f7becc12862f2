#include "imaging/engine/Element.h"

namespace engine {

ParamValues::ParamValues(const QList<ParamSpec> &specs, const ParamSet &set)
{
    for (const ParamSpec &spec : specs) {
        QVariant value = spec.value;
        for (const Param &param : set.params)
            if (param.name == spec.key &&
                (param.value.typeId() == QMetaType::QString) == (spec.type == ParamType::Text) &&
                (spec.type == ParamType::Text || !std::isnan(param.value.toDouble())))
                value = param.value;
        if (spec.isSwitch)
            value = value.toInt() != 0;
        else if (spec.type != ParamType::Text && (spec.low < spec.high || !spec.choices.isEmpty()))
            value = std::clamp(value.toDouble(), spec.low, spec.high);
        m_values.insert(spec.key, value);
    }
}

ParamSet defaultsOf(const QList<ParamSpec> &specs, const QString &name)
{
    ParamSet set{name, {}};
    for (const ParamSpec &spec : specs)
        set.params.append({spec.key, spec.type, spec.value});
    return set;
}

} // namespace engine
