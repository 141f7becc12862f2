/*
 * Owns the effects of a picture, copies them deeply, and runs those that are on one after another,
 * each on the result of the one before.
 */
#include "imaging/effects/Effect.h"

#include <QCryptographicHash>

namespace effects {

CEffectList &CEffectList::operator=(const CEffectList &other)
{
    // CopyFrom clears the list first, so copying it onto itself would lose everything.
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

Result<QImage> CEffectList::ApplyTo(QImage image, const EffectContext &context) const
{
    image.convertTo(QImage::Format_RGBA8888);
    for (const auto &effect : m_effects) {
        // A failed check skips this effect alone, while an error from Apply ends the whole run.
        if (effect->off || !effect->Check())
            continue;
        Result<QImage> next = effect->Apply(std::move(image), context); // large ones have no room beside them
        if (!next)
            return next;
        image = *std::move(next);
    }
    return image;
}

QByteArray CEffectList::LookId() const
{
    const QByteArray shown = Archived([this](CArchive &ar) {
        for (const auto &effect : m_effects)
            if (!effect->off)
                ar.WriteObject(effect.get());
    });
    // Without anything archived the id is empty rather than the hash of nothing.
    return shown.isEmpty() ? shown : QCryptographicHash::hash(shown, QCryptographicHash::Md5);
}

std::unique_ptr<CEffect> CEffectList::RemoveAt(int index)
{
    std::unique_ptr<CEffect> effect = std::move(m_effects[size_t(index)]);
    m_effects.erase(m_effects.begin() + index);
    return effect;
}

} // namespace effects
