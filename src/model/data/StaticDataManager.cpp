/*
 * Owns the records and indexes them by exact class and by id. Populate fills both indexes and must
 * run before the look-ups can find anything; it can be called again to add more. The indexes hold
 * bare pointers into the records, whose lifetime `_records` secures. Each change of content takes
 * a new version number, by which StaticDataIndex notices that its results are stale.
 */
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsData.h"
#include <atomic>
#include <stdexcept>

// One counter serves all managers, so two of them never share a number. It counts up before
// returning, so the first is 1, and 0 can mean "not made yet" in StaticDataIndex.
uint64_t StaticDataManager::NewVersion() {
    static std::atomic<uint64_t> last;
    return ++last;
}

/// Records lie all over the memory: asks early for one that is still to come, and for the id of a nearer one.
static void FetchAhead(const std::vector<std::shared_ptr<StaticData>>& records, size_t at) {
    // At position 0 this requests record 16 and the id text of record 8. Reading where that text
    // lies touches record 8 itself, which was requested eight steps before; hence the two
    // distances, and the null check only below.
    if (at + 16 < records.size())
        __builtin_prefetch(records[at + 16].get());
    if (at + 8 < records.size() && records[at + 8])
        __builtin_prefetch(records[at + 8]->_guid.data());
}

void StaticDataManager::Populate(const std::vector<std::shared_ptr<StaticData>>& newData) {
    _version = NewVersion();
    _records.reserve(_records.size() + newData.size());
    _dataLookup.reserve(_dataLookup.size() + newData.size());
    for (size_t i = 0; i < newData.size(); i++) {
        FetchAhead(newData, i);
        auto& record = newData[i];
        if (!record)
            continue;
        const Class& kind = record->ClassOf();
        if (record->_guid.empty())
            throw std::invalid_argument(std::string("A ") + kind.name + " has no id");
        // The id index is keyed by a view of the record's own `_guid`, so an indexed record must
        // neither be freed nor change its id.
        _records.push_back(record);
        _typeListLookup[&kind].push_back(record.get());
        _dataLookup[record->_guid] = {record.get(), &kind};
    }
    for (auto& [kind, records] : _typeListLookup) {
        const std::string& name = AllFields(*kind).JsonName;
        // The name is cut at the first comma and stays whole without one. The counts include
        // records from earlier calls.
        Log::Debug(Format("{0} : {1} instances", name.substr(0, name.find(',')), records.size()));
    }
    _isReady = true;
}

StaticData* StaticDataManager::First(const Class& kind) const {
    // A list comes into being only with its first record, so front() always has one.
    if (auto* records = _typeListLookup.Find(&kind))
        return records->front();
    throw std::out_of_range("There is no " + std::string(kind.name) + " in the static data");
}

// `ignoreErrors` only silences the log entry for an unknown id; a record of the wrong kind throws
// regardless.
StaticData* StaticDataManager::Find(std::string_view guid, std::string_view kind, bool ignoreErrors) const {
    if (const Known* found = _dataLookup.Find(guid)) {
        if (found->kind->IsCalled(kind))
            return found->record;
        throw std::runtime_error(std::string(guid) + " is a " + found->kind->name + ", not a " + std::string(kind));
    }
    if (!ignoreErrors)
        Log::Error("No data for guid {0} in data manager", guid);
    return nullptr;
}

void StaticDataManager::GetAll(std::vector<StaticData*>& inList) const {
    inList.clear();
    for (auto& [kind, records] : _typeListLookup)
        inList.insert(inList.end(), records.begin(), records.end());
}

GlobalsData* StaticDataManager::Globals() {
    // The kept pointer agrees with later Populate calls, since they append and the first record
    // stays in front.
    if (!_globals)
        _globals = Get<GlobalsData>();
    return _globals;
}

void StaticDataManager::Dispose() {
    _typeListLookup.clear();
    _dataLookup.clear();
    _version = NewVersion();
}
