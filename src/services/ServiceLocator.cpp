/*
 * Holds the table behind the typed locator. A service type gets a number at its first use, which
 * is its place in both names and byKey, while order lists the bound keys. Resolve goes by the
 * number and GetService by the class name, and both end in the provider's own Resolve. A soft
 * reset empties the slots but keeps the numbers, since Key holds them for good.
 */
#include "services/ServiceLocator.h"

struct Bindings : IServiceProvider {
    // An unknown or unbound name answers null, where Resolve would throw.
    void* GetService(std::string_view className) override {
        auto name = std::find(names.begin(), names.end(), className);
        IProvider* provider = name == names.end() ? nullptr : byKey[size_t(name - names.begin())].get();
        return provider ? provider->Resolve() : nullptr;
    }

    std::vector<std::string_view> names;
    std::vector<std::shared_ptr<IProvider>> byKey;
    std::vector<int> order;
};
static bool UnboundAllowed = false;
static Bindings& All() {
    static Bindings& bindings = *new Bindings;  // the program's end doesn't end the services one by one
    return bindings;
}

IServiceProvider& ServiceLocator::Provider() { return All(); }

int ServiceLocator::NewKey(std::string_view name) {
    auto& byKey = All().byKey;
    All().names.push_back(name);
    // An empty slot, so that a key is in range before anything is bound to it.
    byKey.emplace_back();
    return int(byKey.size()) - 1;
}

void ServiceLocator::BindKey(int key, std::shared_ptr<IProvider> provider) {
    // Binding a key again replaces its provider but keeps its place in order, without a second
    // entry.
    if (!IsBoundKey(key))
        All().order.push_back(key);
    All().byKey[size_t(key)] = std::move(provider);
}

bool ServiceLocator::IsBoundKey(int key) { return All().byKey[size_t(key)] != nullptr; }

void ServiceLocator::AllowUnbound(bool allow) { UnboundAllowed = allow; }

void* ServiceLocator::Resolve(int key, std::string_view name) {
    IProvider* provider = All().byKey[size_t(key)].get();
    if (!provider && UnboundAllowed)
        return nullptr;
    if (!provider)
        throw std::logic_error("No provider is bound for " + std::string(name));
    return provider->Resolve();
}

void ServiceLocator::SoftReset() {
    Bindings& bindings = All();
    // Goes over a copy and holds the provider, so that a service may bind something while it is
    // disposed without upsetting the loop.
    for (int key : std::vector<int>(bindings.order)) {
        auto provider = bindings.byKey[size_t(key)];
        try {
            provider->Dispose();
        } catch (const std::exception&) {
            Log::Error("Failed to Dispose IProvider {0}: {1}", provider->Name(), Log::CurrentException());
        }
    }
    std::vector<std::shared_ptr<IProvider>> last;  // a service's end may still ask for another one
    for (int key : std::exchange(bindings.order, {}))
        last.push_back(std::exchange(bindings.byKey[size_t(key)], nullptr));
}
