#pragma once
#include "engine/base/Log.h"
#include <unordered_set>
#include <vector>

/// Keeps what is given back, for whoever asks next. T is a pointer or a Ref; the pool destroys nothing.
template <class T> class ObjectPool {
public:
    using Act = std::function<void(T)>;

    explicit ObjectPool(std::function<T()> factory, Act retrieveAction = {}, Act releaseAction = {})
        : _factory(std::move(factory))
        , _retrieveAction(std::move(retrieveAction))
        , _releaseAction(std::move(releaseAction)) {}

    /// The last one that came back, or a new one.
    T Retrieve() {
        T item = Peek();
        Forget(item);
        Run(_retrieveAction, item, "ObjectPool retrieve action threw: ");
        return item;
    }
    /// What is free already stays as it is.
    void Release(T item) {
        if (Contains(item))
            return;
        Run(_releaseAction, item, "ObjectPool release action threw: ");
        Add(item);
    }
    /// What Retrieve would hand out next.
    T Peek() {
        if (_pool.empty())
            Add(_factory());
        return _pool.back();
    }
    /// Whether it is free.
    bool Contains(T item) const { return _free.contains(item); }
    void Forget(T item) {
        if (!_free.erase(item))
            return;
        if (_pool.back() == item)
            _pool.pop_back();
        else
            std::erase(_pool, item);
    }

private:
    void Add(T item) {
        _pool.push_back(item);
        _free.insert(item);
    }
    static void Run(const Act& action, T item, const char* complaint) {
        if (!action)
            return;
        try {
            action(item);
        } catch (const std::exception&) {
            Log::Error(complaint + Log::CurrentException());
        }
    }

    std::function<T()> _factory;
    Act _retrieveAction, _releaseAction;
    std::vector<T> _pool;
    std::unordered_set<T> _free;
};

/// Scratch lists for code that runs every frame. A list goes back by itself at the end of its scope.
template <class T> class ListPool {
    struct GiveBack {
        void operator()(std::vector<T>* list) const {
            list->clear();
            Free().emplace_back(list);
        }
    };

public:
    using List = std::unique_ptr<std::vector<T>, GiveBack>;

    static List Retrieve(std::initializer_list<T> items = {}) {
        List list = Borrow();
        list->assign(items);
        return list;
    }
    static List Retrieve(const std::vector<T>& items) {
        List list = Borrow();
        *list = items;
        return list;
    }

private:
    static List Borrow() {
        if (Free().empty())
            return List(new std::vector<T>);
        List list(Free().back());
        Free().pop_back();
        return list;
    }
    static std::vector<std::vector<T>*>& Free() {
        static auto& free = *new std::vector<std::vector<T>*>;  // never ends: lists may come late
        return free;
    }
};
