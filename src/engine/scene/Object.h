#pragma once
#include "engine/scene/Component.h"
#include <span>

/// Where an object stands in the world.
struct Transform {
    Vec3 Position{0};
    Quat Rotation{1, 0, 0, 0};
    Vec3 Scale{1};

    Mat4 Matrix() const;
    static Transform From(const Mat4& matrix);
};

/// Pitch, yaw and roll in degrees: forwards, to the right, to the left.
Quat Turned(Vec3 degrees);

/// A node of the scene's tree: a name, a place, children, and the components that make it something.
class Object final : public Referable {
public:
    /// Without a parent it becomes a root of the scene that is being loaded, or of the first loaded one.
    static Object* Create(std::string name, Object* parent = nullptr);

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    std::string Path() const override;
    /// What kind of thing it is, for code that meets it by chance. Most have none.
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }
    int Layer() const { return _layer; }
    void SetLayer(int layer, bool wholeTree = false);

    bool ActiveSelf() const { return _active; }
    bool ActiveInHierarchy() const { return _awake; }
    void SetActive(bool active);

    // Children that are being destroyed don't count.
    Object* Parent() const;
    void SetParent(Object* parent, bool keepWorldPlace = true);
    std::span<Object* const> Children() const { return _children; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void MoveToFirst() { SetSiblingIndex(0); }
    void MoveToLast() { SetSiblingIndex(1 << 30); }
    bool IsInside(const Object& other) const;

    const Transform& Local() const;
    void SetLocal(const Transform& place);
    const Mat4& World() const;
    Vec3 Position() const { return Vec3(World()[3]); }
    void SetPosition(Vec3 position);
    Vec3 LocalPosition() const { return Local().Position; }
    void SetLocalPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(Quat rotation);
    void SetLocalRotation(Quat rotation);
    void SetLocalScale(Vec3 scale);
    Vec3 Forward() const { return Normalized(Vec3(World()[2])); }
    Vec3 ToWorld(Vec3 point) const { return Vec3(World() * Vec4(point, 1)); }
    Vec3 ToLocal(Vec3 point) const;

    template <class T> T* Add() { return static_cast<T*>(Add(T::_classTable)); }
    Component* Add(const Class& made);
    std::span<Component* const> Components() const { return _components; }
    /// The first component of the class, of one derived from it, or with that interface. Or nothing.
    template <class T> T* Get() const {
        if constexpr (std::is_base_of_v<Component, T>)
            return static_cast<T*>(Get(T::_classTable));
        else {
            for (Component* component : _components)
                if (T* found = component->IsDestroyed() ? nullptr : dynamic_cast<T*>(component))
                    return found;
            return nullptr;
        }
    }
    Component* Get(const Class& wanted) const;
    template <class T> T* GetOrAdd() {
        T* found = Get<T>();
        return found ? found : Add<T>();
    }
    /// On this object or the nearest above it.
    template <class T> T* GetInParents() const {
        for (const Object* at = this; at; at = at->_parent)
            if (T* found = at->Get<T>())
                return found;
        return nullptr;
    }
    /// On this object or below, depth first.
    template <class T> T* GetInChildren(bool inactiveToo = false) const {
        if constexpr (std::is_base_of_v<Component, T>)
            return static_cast<T*>(GetInChildren(T::_classTable, inactiveToo));
        else {
            std::vector<T*> all = GetAllInChildren<T>(inactiveToo);
            return all.empty() ? nullptr : all.front();
        }
    }
    template <class T> std::vector<T*> GetAllInChildren(bool inactiveToo = false) const {
        std::vector<T*> found;
        if constexpr (std::is_base_of_v<Component, T>)
            Visit([&](Component& component) { found.push_back(static_cast<T*>(&component)); }, T::_classTable, inactiveToo);
        else
            for (Component* component : GetAllInChildren<Component>(inactiveToo))
                if (T* one = dynamic_cast<T*>(component))
                    found.push_back(one);
        return found;
    }

    /// Every Ref reads false at once; at the end of the frame it is gone.
    void Destroy();
    void DestroyChildren();
    /// The copy's references to what lies inside this object point into the copy. Listeners aren't copied.
    Object* Clone(Object* parent) const;

    /// Survives scene loads.
    void KeepAcrossLoads();

    /// The whole tree as text, for tests and for whoever looks for something.
    std::string Tree() const;

private:
    friend class Component;
    friend class Scene;
    friend class Pattern;
    friend struct SceneRunner;

    Object();
    ~Object() override;
    Component* GetInChildren(const Class& wanted, bool inactiveToo) const;
    void Visit(const std::function<void(Component&)>& visit, const Class& wanted, bool inactiveToo) const;
    void AttachTo(Object* parent);
    void Detach();
    void PlaceChanged();
    void UpdateAwake();
    Object* CloneInto(Object* parent, const std::function<void(Object&)>& prepare) const;
    Object* Copy() const;
    void FillCopy() const;
    void ForgetCopy() const;

    std::string _name, _tag;
    Object* _parent = nullptr;
    std::vector<Object*> _children;
    std::vector<Component*> _components;
    mutable std::unique_ptr<struct ObjectPlace> _place;  // most widgets have none
    uint8_t _layer = 0;
    bool _active = true, _awake = false, _isSceneRoot = false;
};
