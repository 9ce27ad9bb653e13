#include "engine/base/Fields.h"
#include <algorithm>
#include <stdexcept>
#include <unordered_map>

static std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && isspace(uint8_t(text.front())))
        text.remove_prefix(1);
    while (!text.empty() && isspace(uint8_t(text.back())))
        text.remove_suffix(1);
    return text;
}

/// The parts between commas.
static std::vector<std::string_view> Listed(std::string_view text) {
    std::vector<std::string_view> parts;
    while (!text.empty()) {
        size_t comma = std::min(text.find(','), text.size());
        if (auto part = Trimmed(text.substr(0, comma)); !part.empty())
            parts.push_back(part);
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    return parts;
}

EnumNames::EnumNames(const char* list) {
    int next = 0;
    for (std::string_view entry : Listed(list)) {
        size_t equals = entry.find('=');
        if (equals != std::string_view::npos)
            next = int(std::strtol(std::string(Trimmed(entry.substr(equals + 1))).c_str(), nullptr, 0));
        Entries.emplace_back(Trimmed(entry.substr(0, equals)), next++);
    }
}

const std::string* EnumNames::NameOf(int value) const {
    for (auto& [name, number] : Entries)
        if (number == value)
            return &name;
    return nullptr;
}

const int* EnumNames::ValueOf(std::string_view name) const {
    for (auto& [known, number] : Entries)
        if (known == name)
            return &number;
    return nullptr;
}

static std::vector<const Class*>& Classes() {
    static std::vector<const Class*> classes;
    return classes;
}

ClassRegistration::ClassRegistration(const Class& made) { Classes().push_back(&made); }
const std::vector<const Class*>& Class::All() { return Classes(); }

const Class* Class::Find(std::string_view name) {
    static std::unordered_map<std::string_view, const Class*> byName;
    if (byName.size() != Classes().size()) {
        for (const Class* known : Classes())
            if (!byName.emplace(known->name, known).second && byName[known->name] != known)
                throw std::logic_error("Two classes are called " + std::string(known->name));
    }
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

bool Class::Is(const Class& other) const {
    for (const Class* at = this; at; at = at->base)
        if (at == &other)
            return true;
    return false;
}

static std::vector<std::pair<const Class*, const char*>>& Exceptions() {
    static std::vector<std::pair<const Class*, const char*>> exceptions;
    return exceptions;
}

JsonExceptions::JsonExceptions(const Class& of, const char* names) { Exceptions().emplace_back(&of, names); }

static size_t NameHash(std::string_view text) {
    uint64_t hash = text.size() * 0x9E3779B97F4A7C15ull;
    for (char c : text)
        hash = (hash ^ uint8_t(c)) * 0x100000001B3ull;
    return hash ^ hash >> 32;
}

FieldList::FieldList(const Class& from) {
    if (from.base)
        Fields = AllFields(*from.base).Fields;
    Fields.insert(Fields.end(), from.fields, from.fields + from.count);
    Hidden.resize(Fields.size());
    if (from.base)
        std::copy(from.base->all->Hidden.begin(), from.base->all->Hidden.end(), Hidden.begin());

    size_t slots = 4;
    while (slots < Fields.size() * 2)
        slots *= 2;
    _slots.assign(slots, 0xffff);
    for (size_t i = 0; i < Fields.size(); i++) {
        size_t slot = NameHash(Fields[i].name) & (slots - 1);
        while (_slots[slot] != 0xffff)
            slot = (slot + 1) & (slots - 1);
        _slots[slot] = uint16_t(i);
    }
    for (auto& [owner, names] : Exceptions())
        if (owner == &from)
            for (std::string_view name : Listed(names)) {
                size_t next = 0;
                const Field* field = Find(name, next);
                if (!field)
                    throw std::logic_error(std::string(from.name) + " has no field " + std::string(name) + " to keep out of JSON");
                Hidden[size_t(field - Fields.data())] = true;
            }
}

const Field* FieldList::Find(std::string_view name, size_t& next) const {
    if (next < Fields.size() && Fields[next].name == name)
        return &Fields[next++];
    for (size_t slot = NameHash(name) & (_slots.size() - 1); _slots[slot] != 0xffff; slot = (slot + 1) & (_slots.size() - 1))
        if (Fields[_slots[slot]].name == name) {
            next = _slots[slot] + 1u;
            return &Fields[_slots[slot]];
        }
    return nullptr;
}

const FieldList& AllFields(const Class& of) {
    if (!of.all)
        of.all = new FieldList(of);         // lives as long as the class
    return *of.all;
}
