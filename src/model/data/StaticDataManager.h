#pragma once
#include "model/data/StaticData.h"

struct GlobalsData;

/// All records of the game in memory, by id and by kind.
class StaticDataManager {
public:
    virtual ~StaticDataManager() = default;

    /// Adds to what is there. Of two records with one id, the later one is found by it.
    void Populate(const std::vector<std::shared_ptr<StaticData>>& newData);

    /// The first record of exactly this class. The game can't do without: throws if there is none.
    template <class T> T* Get() const { return static_cast<T*>(First(T::_classTable)); }
    template <class T> T* Get(std::string_view guid, bool ignoreErrors = false) const {
        return static_cast<T*>(Find(guid, ClassName<T>(), ignoreErrors));
    }
    template <class T> void Get(std::vector<T*>& inList) const {
        inList.clear();
        if (auto* records = _typeListLookup.Find(&T::_classTable))
            for (StaticData* record : *records)
                inList.push_back(static_cast<T*>(record));
    }
    void GetAll(std::vector<StaticData*>& inList) const;
    GlobalsData* Globals();
    bool IsReady() const { return _isReady; }
    /// Changes whenever records come or go; it is never 0, nor that of another manager.
    uint64_t Version() const { return _version; }
    virtual void Dispose();

    /// Throws if the record isn't of that kind.
    StaticData* Find(std::string_view guid, std::string_view kind, bool ignoreErrors = false) const;

private:
    struct Known {
        StaticData* record;
        const Class* kind;  // at hand, so that a look-up needn't wait for the record's memory
    };

    static uint64_t NewVersion();
    StaticData* First(const Class& kind) const;

    std::vector<std::shared_ptr<StaticData>> _records;
    OrderedMap<const Class*, std::vector<StaticData*>> _typeListLookup;
    OrderedMap<std::string_view, Known> _dataLookup;
    GlobalsData* _globals = nullptr;
    bool _isReady = false;
    uint64_t _version = NewVersion();
};
