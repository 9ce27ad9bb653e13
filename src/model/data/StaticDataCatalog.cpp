/*
 * Turns JSON files into records and checks them as a whole. Reading only collects records and
 * syntax faults; ids and references are judged in Faults, once everything is there. So read all
 * files first and then ask for the faults, since a reference may lead to a record in a file read
 * later.
 */
#include "model/data/StaticDataCatalog.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Visit.h"
#include <filesystem>

FIELDS(StaticDataCatalog, DataCatalog)
NOT_IN_JSON(StaticDataCatalog, DataCatalog)

void CatalogReader::ReadFolder(const std::string& folder) {
    std::vector<std::string> files;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().extension() == ".json")
            files.push_back(entry.path().lexically_relative(folder).generic_string());
    // The file system lists files in no fixed order; sorting gives the same order of records on
    // every machine.
    std::sort(files.begin(), files.end());
    for (const std::string& file : files)
        ReadFile(file, ::ReadFile(std::filesystem::path(folder) / file));
}

// Parsing finishes before anything is added, so an exception leaves `_records` and `_files` as
// they were. Each shared pointer counts for the whole file's vector: one record still in use keeps
// all records of its file alive.
void CatalogReader::ReadFile(const std::string& file, std::string_view text) {
    try {
        // The records of a file have one owner, which saves an allocation for each.
        auto owner =
            std::make_shared<std::vector<std::unique_ptr<VirtualRecord>>>(ReadRecords(file, text, StaticData::_classTable));
        for (auto& record : *owner)
            _records.emplace_back(owner, static_cast<StaticData*>(record.get()));
        // Keeps `_files` parallel to `_records`: with 3 records before and 2 in this file, entries
        // 3 and 4 get its name.
        _files.resize(_records.size(), file);
    } catch (const JsonError& error) {
        _faults.push_back(error.what());
    }
}

std::string CatalogReader::Name(size_t record) const {
    return _files[record] + ": " + _records[record]->ClassOf().name + ' ' + _records[record]->_guid;
}

std::vector<std::string> CatalogReader::Faults() const {
    // Works on a copy, so asking twice doesn't list anything twice.
    std::vector<std::string> faults = _faults;
    OrderedMap<std::string_view, size_t> byId;
    byId.reserve(_records.size());
    for (size_t i = 0; i < _records.size(); i++)
        if (const size_t* first = byId.Find(_records[i]->_guid))
            faults.push_back(Name(i) + ": the id is taken by " + Name(*first));
        else
            byId[_records[i]->_guid] = i;

    // A second pass, because `byId` must know all records first. Records of a faulty file are
    // absent, so references to them are reported here too.
    for (size_t i = 0; i < _records.size(); i++)
        VisitValues(_records[i]->ClassOf(), _records[i].get(), [&](const Type& type, const void* value, const ValuePlace& place) {
            if (type.kind != Kind::Reference)
                return;
            auto& id = *static_cast<const std::string*>(value);
            // An empty id means that the reference isn't set, which is allowed.
            if (id.empty())
                return;
            const size_t* found = byId.Find(id);
            if (!found)
                faults.push_back(Name(i) + ": " + place.Text() + ": there is no " + std::string(type.target) + " \"" + id + '"');
            else if (const Class& kind = _records[*found]->ClassOf(); !kind.IsCalled(type.target))
                faults.push_back(Name(i) + ": " + place.Text() + ": \"" + id + "\" is a " + kind.name + ", not a " +
                                 std::string(type.target));
        });
    return faults;
}
