#pragma once
#include "assets/IPoolable.h"
#include "engine/base/ObjectPool.h"
#include "engine/scene/Pattern.h"

/// An effect that matters is shown even when there are too many.
enum class VFXPriority { Default, High };

/// Keeps the instances of effects, projectiles, bars and cards for the next use, and counts the effects that are alive.
class TemplatePoolManager : public Component {
    OBJECT(TemplatePoolManager, Component)
public:
    static inline int MaxFXCount = 100;
    static inline bool Debug_DisablePrefabPools = false;  // what comes back is destroyed

    /// Without a parent for free instances nothing is kept and nothing handed out.
    bool IsIntialized() const { return bool(_poolParent); }
    void InitializePoolParent();
    /// Instances that are out stay where they are.
    void ClearAllPools();

    /// In its place in the world also under `newParent`. Nothing while this isn't initialized.
    Object* Retrieve(const Pattern& pattern, Object* newParent = nullptr);
    /// From its pool while there are pools, otherwise a new one. Release takes both.
    template <class T> Ref<T> RetrieveOrInstantiate(const TemplateOf<T>& pattern, Object* parent) {
        return IsIntialized() ? Retrieve(pattern, parent)->template Get<T>() : pattern.Instantiate(parent);
    }
    /// What wasn't made here, or before the last clearing, is destroyed.
    void Release(Ref<Object> instance);
    /// False when the template has a pool. With `customReleaseLogic` its instances stay active where they are, and are only told.
    bool TryCreatePool(const Pattern& pattern, bool customReleaseLogic);

    int NumFX() const { return _numFX; }
    /// Asks for one more effect. Each one that was granted is given back.
    bool IncrementFXCount(VFXPriority priority);
    void DecrimentFXCount();

private:
    using TemplatePool = ObjectPool<Ref<Object>>;
    struct Instance {
        TemplatePool* Pool;
        std::vector<Ref<Component>> Poolables;
    };

    TemplatePool& GetPool(const Pattern& pattern);
    TemplatePool& AddPool(const Pattern& pattern, bool setsActive);
    Ref<Object> MakeInstance(const Pattern& pattern);
    void Tell(Object& instance, void (IPoolable::*what)());

    std::unordered_map<uint64_t, std::unique_ptr<TemplatePool>> _pools;  // by the template's instance id
    std::unordered_map<Ref<Object>, Instance> _instances;
    Ref<Object> _poolParent;
    int _numFX = 0;
};
