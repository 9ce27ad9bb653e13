#pragma once
#include "engine/base/Fields.h"
#include <stdexcept>

/// Thrown where an empty Ref is used.
struct MissingObject : std::runtime_error {
    explicit MissingObject(std::string_view className);
};

/// What a Ref can point at. It is destroyed first, when every Ref reads false, and deleted later, when nobody reads it any more.
class Referable {
public:
    Referable();
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;
    virtual ~Referable();

    bool IsDestroyed() const;
    /// Never used again, unlike an address.
    uint64_t InstanceId() const;
    /// Where it stands, for the log.
    virtual std::string Path() const { return {}; }

    /// Tasks that run member functions of this object keep it readable.
    int RunningTasks = 0;
    /// How many there are, for whoever looks for leaks.
    static int Count();

protected:
    void MarkDestroyed();
    /// While a tree is being copied: this object's copy.
    mutable Referable* _copy = nullptr;
    static void CopyLink(void* to, const void* from);

private:
    friend class RefBase;
    uint32_t _slot;
};

class RefBase {
public:
    explicit operator bool() const { return Slots[_slot].generation == _generation && Slots[_slot].alive; }
    bool operator==(const RefBase& other) const { return _slot == other._slot && _generation == other._generation; }

    void Set(const Referable* object);
    /// Also what is destroyed, as long as it can still be read.
    Referable* Readable() const { return Slots[_slot].generation == _generation ? Slots[_slot].object : nullptr; }
    size_t Hash() const { return size_t(_generation) << 32 | _slot; }

protected:
    uint32_t _slot = 0, _generation = 0;

private:
    friend class Referable;
    struct Slot {
        Referable* object = nullptr;
        uint32_t generation = 0;
        bool alive = false;
    };
    static Slot* Slots;  // the first one stays empty
};

/// Points at an object of the scene without keeping it: a slot number and that slot's generation. Copied like an int.
template <class T> class Ref : public RefBase {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) { Set(object); }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other)
        : RefBase(other) {}

    /// The living object, or nothing.
    T* Get() const { return *this ? static_cast<T*>(Readable()) : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        Referable* object = Readable();
        if (!object)
            throw MissingObject(ClassName<T>());
        return *static_cast<T*>(object);
    }
};

/// A template may leave this one empty.
template <class T> class Optional : public Ref<T> {
public:
    using Ref<T>::Ref;
};

template <class T> struct std::hash<Ref<T>> {
    size_t operator()(const Ref<T>& ref) const { return ref.Hash(); }
};

template <class T> struct TypeOf<Ref<T>> {
    static constexpr Type value{.kind = Kind::Link, .target = ClassName<T>()};
};
template <class T> struct TypeOf<Optional<T>> {
    static constexpr Type value{.kind = Kind::Link, .target = ClassName<T>(), .optional = true};
};
