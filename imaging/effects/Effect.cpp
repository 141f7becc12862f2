#include "imaging/effects/Effect.h"

namespace effects {

CEffectList &CEffectList::operator=(const CEffectList &other)
{
    if (this != &other)
        CopyFrom(other);
    return *this;
}

void CEffectList::CopyFrom(const CEffectList &other)
{
    m_effects.clear();
    for (const auto &effect : other.m_effects)
        m_effects.push_back(effect->Clone());
}

void CEffectList::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar.WriteCount(quint32(m_effects.size()));
        for (const auto &effect : m_effects)
            ar.WriteObject(effect.get());
        return;
    }
    m_effects.clear();
    for (quint32 left = ar.ReadCount(2); left && ar.ok(); --left)
        if (std::unique_ptr<CEffect> effect = ar.ReadObjectAs<CEffect>())
            m_effects.push_back(std::move(effect));
}

std::unique_ptr<CEffect> CEffectList::RemoveAt(int index)
{
    std::unique_ptr<CEffect> effect = std::move(m_effects[size_t(index)]);
    m_effects.erase(m_effects.begin() + index);
    return effect;
}

} // namespace effects
