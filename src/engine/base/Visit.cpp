#include "engine/base/Visit.h"

namespace {

struct Walk {
    const ValueVisitor& visit;
    std::string place;

    void Record(const Class& record, const void* object) {
        size_t length = place.size();
        for (const Field& field : AllFields(record).Fields) {
            if (length)
                place += '.';
            place += field.Name();
            Value(*field.type, static_cast<const char*>(object) + field.offset);
            place.resize(length);
        }
    }

    void Value(const Type& type, const void* value) {
        visit(type, value, place);
        if (type.kind == Kind::Record)
            return Record(*type.record, value);
        if (!type.each)
            return;
        struct Context {
            Walk& walk;
            const Type& type;
            size_t index;
        } context{*this, type, 0};
        type.each(value, &context, [](void* data, const void* key, void* element) {
            auto& [walk, type, index] = *static_cast<Context*>(data);
            if (type.classOf)
                return walk.Record(type.classOf(element), element);
            size_t length = walk.place.size();
            if (type.kind == Kind::List || type.kind == Kind::Map)
                walk.place += '[' + std::to_string(index++) + ']';
            if (key)
                walk.visit(*type.key, key, walk.place);
            walk.Value(*type.element, element);
            walk.place.resize(length);
        });
    }
};

}

void VisitValues(const Class& record, const void* object, const ValueVisitor& visit) { Walk{visit, {}}.Record(record, object); }
