/*
 * Each template has one pool, found by its instance id, and _instances remembers which pool an
 * instance belongs to and which of its components want to be told. Retrieve looks at the next free
 * instance, gives it its parent and then takes it out, which switches it on and tells it; Release
 * finds the pool through _instances and sends it back. InitializePoolParent must come first, or
 * Retrieve answers null and Release destroys. The count of effects is kept apart from the pools,
 * but is reset with them.
 */
#include "assets/TemplatePoolManager.h"
#include "engine/scene/Scene.h"
#include "services/DebugMember.h"

FIELDS(TemplatePoolManager)
DEBUG_MEMBER(TemplatePoolManager::MaxFXCount, DebugIntSliderAttribute("Quality/Max FX", 0, 1000))
DEBUG_MEMBER(TemplatePoolManager::Debug_DisablePrefabPools, DebugToggleAttribute("Quality/Disable Prefab Pooling"))

void TemplatePoolManager::InitializePoolParent() {
    ClearAllPools();
    _poolParent = Object::Create("InactivePrefabPoolObjects");
}

void TemplatePoolManager::ClearAllPools() {
    _numFX = 0;
    if (_poolParent)
        _poolParent->Destroy();
    // Instance::Pool points into _pools without owning, so the pools may be cleared only after
    // this loop.
    for (const auto& [instance, known] : std::exchange(_instances, {}))
        if (instance && known.Pool->Contains(instance))  // free, and left where it was
            instance->Destroy();
    _poolParent = nullptr;
    _pools.clear();
}

static bool IsPoolable(Component* component) { return dynamic_cast<IPoolable*>(component) != nullptr; }

/// In a template nothing is awake, so what counts is whether it will be.
static bool HasPoolable(const Object& object) {
    // A child that is off is skipped with everything below it. The root's own switch isn't looked
    // at.
    auto hasPoolable = [](Object* child) { return child->ActiveSelf() && HasPoolable(*child); };
    return std::any_of(object.Components().begin(), object.Components().end(), IsPoolable) ||
           std::any_of(object.Children().begin(), object.Children().end(), hasPoolable);
}

TemplatePoolManager::TemplatePool& TemplatePoolManager::AddPool(const Pattern& pattern, bool setsActive) {
    auto& pool = _pools[pattern.Tree()->InstanceId()];
    // The pattern is captured by value, since instances are made long after this call has
    // returned.
    pool = std::make_unique<TemplatePool>([this, pattern] { return MakeInstance(pattern); },
                                          [this, setsActive](Ref<Object> instance) {
                                              if (setsActive)
                                                  instance->SetActive(true);
                                              // Told after it is switched on, and on release
                                              // before it is switched off, so that its components
                                              // are active both times.
                                              Tell(*instance, &IPoolable::OnRetrievedFromPool);
                                          },
                                          [this, setsActive](Ref<Object> instance) {
                                              Tell(*instance, &IPoolable::OnReleasedToPool);
                                              if (setsActive) {
                                                  instance->SetActive(false);
                                                  instance->SetParent(_poolParent.Get());
                                              }
                                          });
    return *pool;
}

Ref<Object> TemplatePoolManager::MakeInstance(const Pattern& pattern) {
    std::erase_if(_instances, [](auto& known) { return !known.first; });  // destroyed by somebody else
    Object* instance = pattern.Instantiate(nullptr);
    std::vector<Ref<Component>> poolables;
    for (Component* component : instance->GetAllInChildren<Component>())
        if (IsPoolable(component))
            poolables.emplace_back(component);
    // By now the pool must be in _pools, or GetPool would add another. The list is gathered once,
    // so an IPoolable that is added to the instance later hears nothing.
    _instances[instance] = {&GetPool(pattern), std::move(poolables)};
    return instance;
}

/// One that fails doesn't keep the others from hearing of it.
void TemplatePoolManager::Tell(Object& instance, void (IPoolable::*what)()) {
    // Goes through a copy, because a component that is told may retrieve, release or clear, and so
    // change _instances meanwhile.
    for (const Ref<Component>& component : std::vector(_instances.at(&instance).Poolables))
        if (component)
            Frame::Guarded(*component, [&] { (dynamic_cast<IPoolable*>(component.Get())->*what)(); });
}

TemplatePoolManager::TemplatePool& TemplatePoolManager::GetPool(const Pattern& pattern) {
    if (!pattern)
        throw std::invalid_argument("there is no template to pool");
    auto known = _pools.find(pattern.Tree()->InstanceId());
    return known != _pools.end() ? *known->second : AddPool(pattern, true);
}

bool TemplatePoolManager::TryCreatePool(const Pattern& pattern, bool customReleaseLogic) {
    if (!pattern)
        throw std::invalid_argument("there is no template to pool");
    // Custom release must be asked for before the first Retrieve, which would add an ordinary pool
    // and leave this with false.
    if (_pools.contains(pattern.Tree()->InstanceId()))
        return false;
    // Without an IPoolable nobody would act on being told, so such a template gets the pool that
    // switches its instances on and off.
    bool onlyTells = customReleaseLogic && HasPoolable(*pattern.Tree());
    if (customReleaseLogic && !onlyTells)
        Log::Error(pattern.Tree()->Name() + " can't create custome release pool, game object has no Ipoolable script");
    AddPool(pattern, !onlyTells);
    return true;
}

Object* TemplatePoolManager::Retrieve(const Pattern& pattern, Object* newParent) {
    if (!IsIntialized()) {
        Log::Error("prefab pool manager is not initialized");
        return nullptr;
    }
    TemplatePool& pool = GetPool(pattern);
    Ref<Object> next = pool.Peek();
    // A free instance may have been destroyed along with whatever it hung on. It is forgotten in
    // both places, and the search goes on until a living one turns up.
    while (!next) {
        pool.Forget(next);
        _instances.erase(next);
        Log::Error("Found a destroyed object in pool for " + pattern.Tree()->Name());
        next = pool.Peek();
    }
    // The parent is set before the pool switches the instance on, so that what runs then already
    // finds it in place. Without newParent it keeps the parent that it has.
    if (newParent)
        next->SetParent(newParent);
    return pool.Retrieve().Get();
}

void TemplatePoolManager::Release(Ref<Object> instance) {
    if (!instance)
        return;
    auto known = _instances.find(instance);
    if (!IsIntialized() || known == _instances.end()) {
        instance->Destroy();
        return;
    }
    TemplatePool& pool = *known->second.Pool;
    // One that is already free goes to the pool even here, since destroying it would leave a dead
    // entry among the free ones.
    if (Debug_DisablePrefabPools && !pool.Contains(instance))
        instance->Destroy();
    else
        pool.Release(instance);
}

bool TemplatePoolManager::IncrementFXCount(VFXPriority priority) {
    if (!IsIntialized())
        return true;
    // High priority passes the limit: at 100 of 100 a Default effect is refused, while a High one
    // makes it 101.
    if (priority == VFXPriority::Default && _numFX >= MaxFXCount)
        return false;
    _numFX++;
    return true;
}

// Effects granted before a clearing, or while uninitialized, are given back without being in the
// count, so it is held at 0.
void TemplatePoolManager::DecrimentFXCount() { _numFX = std::max(0, _numFX - 1); }
