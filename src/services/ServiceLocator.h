#pragma once
#include "engine/base/Fields.h"
#include "model/data/CommonServiceProvider.h"
#include "services/SceneObjectUtility.h"

/// What a provider calls on a service right after it has made or found it.
class IResolvable {
public:
    virtual ~IResolvable() = default;
    virtual void InitialResolve() = 0;
};

/// Knows how to come by one service.
class IProvider {
public:
    virtual ~IProvider() = default;
    /// The service, or nothing.
    virtual void* Resolve() = 0;
    virtual void Dispose() {}
    virtual std::string_view Name() const = 0;
};

/// Every manager of the client, by its type. Start-up binds them; a soft reset takes all bindings away.
class ServiceLocator {
public:
    template <class T> static void Bind(std::shared_ptr<IProvider> provider) { BindKey(Key<T>(), std::move(provider)); }
    /// One service under two types; the second one is the first one's base.
    template <class T1, class T2> static void Bind(std::shared_ptr<IProvider> provider) {
        BindKey(Key<T1>(), provider);
        BindKey(Key<T2>(), std::move(provider));
    }
    /// Nothing when the service isn't there (yet). An unbound type throws.
    template <class T> static T* Get() { return static_cast<T*>(Resolve(Key<T>(), ClassName<T>())); }
    template <class... T> static void Populate(T*&... services) { ((services = Get<T>()), ...); }
    template <class T> static bool IsBound() { return IsBoundKey(Key<T>()); }
    /// For tests and tools that need few services: an unbound type answers nothing instead.
    static void AllowUnbound(bool allow);
    /// The same bindings for the rules, which ask by name.
    static IServiceProvider& Provider();
    /// Disposes every provider, then removes every binding.
    static void SoftReset();

private:
    template <class T> static int Key() {
        static const int key = NewKey(ClassName<T>());
        return key;
    }
    static int NewKey(std::string_view name);
    static void BindKey(int key, std::shared_ptr<IProvider> provider);
    static bool IsBoundKey(int key);
    static void* Resolve(int key, std::string_view name);
};

template <class T> void ResolveFirst(T* service) {
    if constexpr (std::is_base_of_v<IResolvable, T>)
        service->InitialResolve();
}
/// For a service that has something to let go of at a soft reset.
template <class T> void DisposeOf(T* service) {
    if constexpr (requires { service->Dispose(); })
        service->Dispose();
}

/// Makes the service at its first use. Its own first calls find it already here.
template <class T> class SingletonProvider : public IProvider {
public:
    void* Resolve() override {
        if (!_instance) {
            _instance = std::make_unique<T>();
            ResolveFirst(_instance.get());
        }
        return _instance.get();
    }
    void Dispose() override {
        if (_instance)
            DisposeOf(_instance.get());
    }
    std::string_view Name() const override { return ClassName<SingletonProvider>(); }

private:
    std::unique_ptr<T> _instance;
};

/// Finds the service among the scene's components: those kept across loads first, then scene by scene.
template <class T> class HierarchyProvider : public IProvider {
public:
    void* Resolve() override {
        if (!_instance) {
            _instance = SceneObjectUtility::FindObjectOfType<T>();
            if (_instance)
                ResolveFirst(_instance.Get());
        }
        return _instance.Get();
    }
    void Dispose() override {
        if (_instance)
            DisposeOf(_instance.Get());
    }
    std::string_view Name() const override { return ClassName<HierarchyProvider>(); }

private:
    Ref<T> _instance;
};

/// Hands out an object that lives longer than all services.
template <class T> class InstanceProvider : public IProvider {
public:
    explicit InstanceProvider(T* instance)
        : _instance(instance) {
        ResolveFirst(instance);
    }
    void* Resolve() override { return _instance; }
    void Dispose() override { DisposeOf(_instance); }
    std::string_view Name() const override { return ClassName<InstanceProvider>(); }

private:
    T* _instance;
};
