/*
 * Turns the constant tables that FIELDS defines into lists searchable by name. Classes and JSON
 * marks register themselves during static initialisation, and a FieldList is built from them when
 * a class's fields are first asked for. It copies the base's list, adds the class's own fields,
 * indexes them by hash and then applies the marks. A mark registered after that has no effect, so
 * ask for no fields during static initialisation.
 */
#include "engine/base/Fields.h"
#include <algorithm>
#include <stdexcept>

static std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && isspace(uint8_t(text.front())))
        text.remove_prefix(1);
    while (!text.empty() && isspace(uint8_t(text.back())))
        text.remove_suffix(1);
    return text;
}

/// The parts between commas.
static std::vector<std::string_view> Listed(std::string_view text) {
    // The parts point into `text`, which must outlive them; empty parts are dropped.
    std::vector<std::string_view> parts;
    while (!text.empty()) {
        size_t comma = std::min(text.find(','), text.size());
        if (auto part = Trimmed(text.substr(0, comma)); !part.empty())
            parts.push_back(part);
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    return parts;
}

EnumNames::EnumNames(const char* space, const char* list)
    : Space(space) {
    // Counts as C++ does: "A, B = 5, C" gives 0, 5 and 6. Base 0 lets strtol read hexadecimal too.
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
        if (ShortText::Same(known, name))
            return &number;
    return nullptr;
}

static std::vector<const Class*>& Classes() {
    // Made on first use, because registrations in other files may run before this file's own
    // statics exist.
    static std::vector<const Class*> classes;
    return classes;
}

ClassRegistration::ClassRegistration(const Class& made) { Classes().push_back(&made); }
const std::vector<const Class*>& Class::All() { return Classes(); }

const Class* Class::Find(std::string_view name) {
    static OrderedMap<std::string_view, const Class*> byName;
    // The sizes differ after new registrations, and also after a clash of names, so that a later
    // call throws again. Classes already entered pass, as `before` is then the same class.
    if (byName.size() != Classes().size()) {
        for (const Class* known : Classes())
            if (const Class* before = std::exchange(byName[known->name], known); before && before != known)
                throw std::logic_error("Two classes are called " + std::string(known->name));
    }
    return byName.Get(name);
}

bool Class::Is(const Class& other) const {
    for (const Class* at = this; at; at = at->base)
        if (at == &other)
            return true;
    return false;
}

bool Class::IsCalled(std::string_view other) const {
    // Compares the first character before the whole name; an empty `other` matches nothing.
    for (const Class* known = this; known; known = known->base)
        if (other.starts_with(*known->name) && ShortText::Same(other, known->name))
            return true;
    return false;
}

namespace {

struct Marked {
    const Class* of;
    JsonMark mark;
    std::vector<std::string_view> names;
};

std::vector<Marked>& AllMarked() {
    static std::vector<Marked> marked;
    return marked;
}

/// Colours, curves and what the content holds are no business of the server's.
bool IsPresentation(const Type& type) {
    switch (type.kind) {
    case Kind::Asset:
    case Kind::Color:
    case Kind::Curve:
    case Kind::Gradient:
    case Kind::Link:
    case Kind::Pattern: return true;
    // A list, optional, pointer or map is judged by its element, so a list of colours stays out
    // too.
    default: return type.element && IsPresentation(*type.element);
    }
}

}  // namespace

JsonMarking::JsonMarking(const Class& of, JsonMark mark, const char* names) { AllMarked().push_back({&of, mark, Listed(names)}); }

FieldList::FieldList(const Class& from) {
    if (from.base) {
        // These are copies with the base's marks, so marking an inherited field here leaves the
        // base's list as it was.
        Fields = AllFields(*from.base).Fields;
        Repeated = AllFields(*from.base).Repeated;
    }
    for (uint32_t i = 0; i < from.count; i++) {
        Fields.push_back(from.fields[i]);
        if (IsPresentation(*Fields.back().type))
            Fields.back().marks = NOT_THERE;
    }

    // A power of two, so that the mask can replace a modulo: 5 fields get 32 slots. At least three
    // quarters stay 0xffff, meaning empty, which ends every probe.
    size_t slots = 4;
    while (slots < Fields.size() * 4)
        slots *= 2;
    _slots.assign(slots, 0xffff);
    for (size_t i = 0; i < Fields.size(); i++) {
        size_t slot = ShortText::Hash(Fields[i].Name()) & (slots - 1);
        while (_slots[slot] != 0xffff)
            slot = (slot + 1) & (slots - 1);
        _slots[slot] = uint16_t(i);
    }

    for (const Marked& marked : AllMarked())
        if (marked.of == &from)
            Mark(marked.mark, marked.names, from);
    JsonName = (*from.home.space ? std::string(from.home.space) + '.' : "") + from.name + ", " + from.home.assembly;
}

void FieldList::Mark(JsonMark mark, const std::vector<std::string_view>& names, const Class& from) {
    for (std::string_view name : names) {
        // For REPEATED the first name is the new one and the next an existing field:
        // "cost,_amount" adds "cost" with the type and offset of `_amount`. Its name isn't
        // terminated at its end, so the length counts.
        if (mark == REPEATED && name == names.front())
            continue;
        auto* field = const_cast<Field*>(Find(name));
        if (!field)
            throw std::logic_error(std::string(from.name) + " has no field " + std::string(name) + " to mark for JSON");
        if (mark == REPEATED)
            Repeated.push_back({names.front().data(), field->type, field->offset, uint16_t(names.front().size())});
        else
            field->marks = uint8_t(mark == THERE ? field->marks & ~NOT_THERE : field->marks | mark);
    }
}

const Field* FieldList::Find(std::string_view name) const {
    for (size_t slot = ShortText::Hash(name) & (_slots.size() - 1); _slots[slot] != 0xffff;
         slot = (slot + 1) & (_slots.size() - 1))
        if (ShortText::Same(Fields[_slots[slot]].Name(), name))
            return &Fields[_slots[slot]];
    return nullptr;
}

const Field* FieldList::OnlyList() const {
    const Field* found = nullptr;
    for (const Field& field : Fields)
        if (field.type->kind == Kind::List) {
            // A second list, inherited or own, makes the choice ambiguous.
            if (found)
                return nullptr;
            found = &field;
        }
    return found;
}

const FieldList& CollectFields(const Class& of) {
    auto made = std::make_unique<FieldList>(of);
    const FieldList* earlier = nullptr;  // another thread's
    // Threads may build the same list at once, but only the first is published. For the others the
    // exchange fails and puts that one into `earlier`, while `made` frees their own.
    return std::atomic_ref(of.all).compare_exchange_strong(earlier, made.get()) ? *made.release() : *earlier;
}
