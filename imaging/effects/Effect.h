#pragma once

#include "platform/Archive.h"
#include "platform/Progress.h"
#include "platform/Result.h"

#include <QImage>
#include <QSize>
#include <QString>

#include <functional>
#include <memory>
#include <vector>

// The effects that a picture on a board carries. The picture's file never changes: it is shown through its list of
// effects, in their order. Every class is stored under its name.
namespace effects {

// What an effect must know besides the pixels.
struct EffectContext
{
    QSize source = {}; // of the whole picture, when a smaller copy is at hand
    Progress progress = {};
    QRectF visible = {0, 0, 1, 1};             // the crop, in shares of the picture: soft frames lie around it
    double scaleOf(const QImage &image) const; // of that copy
};

// A picture that an effect works with.
struct EffectPicture
{
    QString *file;   // a path, or a name in the library
    QString library; // the folder that it comes from
};

// One effect with the values that the user chose for it.
class CEffect : public CObject
{
public:
    const char *ClassName() const override { return "CEffect"; }
    void Serialize(CArchive &) override {}
    virtual QString GetName() const { return {}; } // as the list of effects shows it
    virtual std::unique_ptr<CEffect> Clone() const { return std::make_unique<CEffect>(*this); }
    // The picture with the effect, for 8-bit colours (RGBA8888). Its opacity stays. On any thread.
    virtual Result<QImage> Apply(QImage image, const EffectContext &context) const;
    // Where each pixel changes by itself: that work, also for 16 bits and for parts of a picture. Else none.
    virtual std::function<void(QImage &)> OfEachPixel([[maybe_unused]] bool deep) const { return {}; }

    // Those that somebody chose for it.
    virtual QList<EffectPicture> Pictures() { return {}; }
    // Whether all pictures that it works with are there.
    virtual Result<> Check() const;

    bool off = false; // kept, but not shown
};

class CEffectList
{
public:
    CEffectList() = default;
    CEffectList(const CEffectList &other) { CopyFrom(other); }
    CEffectList(CEffectList &&) = default;
    CEffectList &operator=(const CEffectList &other);
    CEffectList &operator=(CEffectList &&) = default;

    void CopyFrom(const CEffectList &other);
    void Serialize(CArchive &ar) { ar.Objects(m_effects); }

    bool IsEmpty() const { return m_effects.empty(); }
    int GetCount() const { return int(m_effects.size()); }
    CEffect *GetAt(int index) const { return m_effects[size_t(index)].get(); }
    auto begin() const { return m_effects.begin(); }
    auto end() const { return m_effects.end(); }

    void AddTail(std::unique_ptr<CEffect> effect) { m_effects.push_back(std::move(effect)); }
    // The picture with all effects that are on. One whose helper picture is missing shows nothing.
    Result<QImage> ApplyTo(QImage image, const EffectContext &context) const;
    // The effects of two lists that are equal look equal.
    QByteArray LookId() const;

    void Insert(int index, std::unique_ptr<CEffect> effect)
    {
        m_effects.insert(m_effects.begin() + index, std::move(effect));
    }
    std::unique_ptr<CEffect> RemoveAt(int index);
    void RemoveAll() { m_effects.clear(); }

    // The first effect of that class or one derived from it.
    template <class Class>
    Class *FindByClass() const
    {
        for (const auto &effect : m_effects)
            if (auto *found = dynamic_cast<Class *>(effect.get()))
                return found;
        return nullptr;
    }
    template <class Class>
    bool RemoveByClass()
    {
        for (size_t i = 0; i < m_effects.size(); ++i)
            if (dynamic_cast<Class *>(m_effects[i].get()))
                return RemoveAt(int(i)) != nullptr;
        return false;
    }

private:
    std::vector<std::unique_ptr<CEffect>> m_effects;
};

} // namespace effects
