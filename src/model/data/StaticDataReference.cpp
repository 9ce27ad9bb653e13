/*
 * Resolves references through the StaticDataManager and remembers the record found.
 */
#include "model/data/StaticDataReference.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataManager.h"

void StaticDataReference::SetData(StaticData* record) {
    _data = record;
    _guid = record ? record->_guid : "";
}

StaticData* StaticDataReference::Find(std::string_view kind) const {
    // Only a found record is remembered. A reference that is asked before its record or the
    // manager exists tries again next time.
    if (_data || _guid.empty())
        return _data;
    auto* manager = CommonServiceProvider::Get<StaticDataManager>();
    return manager ? _data = manager->Find(_guid, kind) : nullptr;
}

void StaticDataReference::ThrowMissing(std::string_view kind) const {
    throw std::runtime_error("No " + std::string(kind) + (_guid.empty() ? " is set" : " is called " + _guid));
}
