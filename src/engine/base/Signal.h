/*
 * Lets objects and lambdas be called when something happens. A Listener holds one call and knows
 * whether its owner has ended, a ListenerList holds them in a vector that is shared until changed,
 * and Signal and Event build on that. Signal refuses duplicates and has a second list for one-shot
 * listeners, while Event calls a listener once for each time it was added. An invocation works on
 * a snapshot, so listeners may add or remove others while it runs.
 */
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Ref.h"
#include <cstring>
#include <functional>

using Action = std::function<void()>;

/// An object and its method, or a lambda. Two are the same when they call the same method on the same object.
template <class... Args> class Listener {
public:
    // Casting to Owner, the class that declares the method, gives the same address whether the
    // listener was made through a base or a derived pointer, so the two compare equal.
    template <class Object, class Owner, class Result, class... Taken>
    Listener(Object* object, Result (Owner::*method)(Taken...))
        : _object(static_cast<Owner*>(object)) {
        static_assert(sizeof method <= sizeof _method);
        // The bytes beyond the method pointer stay zero from the initializer, which the memcmp in
        // operator== relies on.
        std::memcpy(_method, &method, sizeof method);
        _call = [](const Listener& self, Args... args) {
            Result (Owner::*stored)(Taken...);
            std::memcpy(&stored, self._method, sizeof stored);
            auto* owner = static_cast<Owner*>(self._object);
            // A method without parameters can listen to a signal that has arguments; they are
            // dropped.
            if constexpr (sizeof...(Taken) == 0)
                (void)(owner->*stored)();
            else
                (void)(owner->*stored)(args...);
        };
        EndWith(object);
    }
    // The object serves only as the lambda's lifetime: once it is destroyed, the lambda is no
    // longer called.
    template <class Object>
    Listener(Object* object, std::function<void(Args...)> lambda)
        : Listener(std::move(lambda)) {
        EndWith(object);
    }
    // Each wrapping makes a new shared pointer, and equality compares that pointer. The same
    // lambda added twice therefore counts as two listeners, while copies of one Listener are
    // equal.
    explicit Listener(std::function<void(Args...)> lambda)
        : _lambda(std::make_shared<std::function<void(Args...)>>(std::move(lambda))) {
        _call = [](const Listener& self, Args... args) { (*self._lambda)(args...); };
    }

    bool operator==(const Listener& other) const {
        return _object == other._object && _lambda == other._lambda && !std::memcmp(_method, other._method, sizeof _method);
    }
    // An empty owner alone doesn't mean the end. A plain lambda, or an object that is no
    // Referable, never ends by itself, so such an object's methods must be removed before it goes.
    bool Ended() const { return _ends && !_owner; }
    void operator()(Args... args) const { _call(*this, args...); }

private:
    template <class Object> void EndWith(Object* object) {
        if constexpr (std::is_base_of_v<Referable, Object>) {
            _owner = Ref<Referable>(object);
            _ends = true;
        }
    }

    void* _object = nullptr;
    alignas(8) char _method[16] = {};
    void (*_call)(const Listener&, Args...) = nullptr;
    std::shared_ptr<std::function<void(Args...)>> _lambda;
    Ref<Referable> _owner;
    bool _ends = false;
};

/// A list that may change while it is being called: whoever walks it keeps what was there.
template <class... Args> class ListenerList {
public:
    using Item = Listener<Args...>;

    /// One that has ended doesn't count: a new object may stand at its address.
    bool Contains(const Item& listener) const {
        return _items &&
               std::any_of(_items->begin(), _items->end(), [&](const Item& item) { return item == listener && !item.Ended(); });
    }
    void Add(Item listener) {
        std::vector<Item>& items = Own();
        // Ended listeners are swept out here, so they don't pile up in a list that is added to
        // again and again.
        std::erase_if(items, [](const Item& item) { return item.Ended(); });
        items.push_back(std::move(listener));
    }
    void Remove(const Item& listener) {
        if (Contains(listener)) {
            std::vector<Item>& items = Own();
            items.erase(std::find(items.begin(), items.end(), listener));
        }
    }
    void Clear() { _items.reset(); }
    size_t Count() const {
        return _items ? size_t(std::count_if(_items->begin(), _items->end(), [](const Item& i) { return !i.Ended(); })) : 0;
    }

    void Call(Args... args) const {
        // Holding the pointer makes Own copy the vector if a listener changes the list. One
        // removed during the walk is still called, one added is not, and one whose owner is
        // destroyed meanwhile is skipped.
        if (auto items = _items)
            for (const Item& listener : *items)
                if (!listener.Ended())
                    CallOne(listener, args...);
    }

private:
    static void CallOne(const Item& listener, Args... args) {
        try {
            // Caught for each listener, so that one that throws a std::exception doesn't keep the
            // rest from being called.
            listener(args...);
        } catch (const std::exception&) {
            Log::Unhandled("signal listener");
        }
    }
    // Any change must go through here: it copies the vector when a walk or another list shares it,
    // and edits it in place otherwise.
    std::vector<Item>& Own() {
        if (!_items)
            _items = std::make_shared<std::vector<Item>>();
        else if (_items.use_count() > 1)
            _items = std::make_shared<std::vector<Item>>(*_items);
        return *_items;
    }

    std::shared_ptr<std::vector<Item>> _items;
};

/// The game's event. A listener is an object and its method, so adding it twice does nothing, and it ends with its object.
template <class... Args> class Signal {
public:
    Signal()
        : _lists(std::make_shared<Lists>()) {}

    template <class Object, class Method> void AddListener(Object* object, Method method) {
        AddOnce(_lists->always, {object, method});
    }
    void AddListener(std::function<void(Args...)> lambda) { AddOnce(_lists->always, Listener<Args...>(std::move(lambda))); }
    /// Called by the next invocation only.
    template <class Object, class Method> void AddListenerOneShot(Object* object, Method method) {
        AddOnce(_lists->once, {object, method});
    }
    void AddListenerOneShot(std::function<void(Args...)> lambda) { AddOnce(_lists->once, Listener<Args...>(std::move(lambda))); }
    template <class Object, class Method> void RemoveListener(Object* object, Method method) {
        Listener<Args...> listener(object, method);
        _lists->always.Remove(listener);
        _lists->once.Remove(listener);
    }

    void Invoke(Args... args) const {
        auto lists = _lists;  // a listener may destroy or replace this signal
        lists->always.Call(args...);
        // Shares the vector, so clearing the list below leaves this copy whole. It is taken after
        // the first call, so one-shots added by those listeners still run in this invocation.
        auto once = lists->once;
        if constexpr (sizeof...(Args) == 0) {
            // Cleared before the call, so a one-shot added by another one waits for the next
            // invocation.
            lists->once.Clear();
            once.Call();
        } else {
            once.Call(args...);
            lists->once.Clear();  // with what was added meanwhile
        }
    }
    /// So that one signal, or a widget's event, can raise another.
    operator std::function<void(Args...)>() const {
        // Holds the lists weakly: once the signal and its copies are gone, calling the function
        // does nothing.
        return [lists = std::weak_ptr(_lists)](Args... args) {
            if (auto alive = lists.lock()) {
                Signal signal(std::move(alive));
                signal.Invoke(args...);
            }
        };
    }

private:
    struct Lists {
        ListenerList<Args...> always, once;
    };
    explicit Signal(std::shared_ptr<Lists> lists)
        : _lists(std::move(lists)) {}
    static void AddOnce(ListenerList<Args...>& list, Listener<Args...> listener) {
        if (!list.Contains(listener))
            list.Add(std::move(listener));
    }

    // A copied Signal shares these lists, so a listener added to one is called by both.
    std::shared_ptr<Lists> _lists;
};

/// A widget's event: calls a listener as often as it was added, and can be emptied.
template <class... Args> class Event {
public:
    template <class Object, class Method> void AddListener(Object* object, Method method) { _list.Add({object, method}); }
    void AddListener(std::function<void(Args...)> lambda) { _list.Add(Listener<Args...>(std::move(lambda))); }
    template <class Object, class Method> void RemoveListener(Object* object, Method method) {
        Listener<Args...> listener(object, method);
        // Removes one entry per round, so a listener added three times takes three rounds.
        while (_list.Contains(listener))
            _list.Remove(listener);
    }
    void RemoveAllListeners() { _list.Clear(); }
    bool HasListeners() const { return _list.Count() > 0; }

    void Invoke(Args... args) const {
        // The copy keeps the listeners alive even if one of them destroys this event.
        auto list = _list;
        list.Call(args...);
    }

private:
    ListenerList<Args...> _list;
};
