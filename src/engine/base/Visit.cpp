/*
 * Walks a record depth first and shows the visitor each value before what lies inside it.
 * VisitFields and VisitValue call each other: one goes through fields, the other descends into
 * records and, through `type.each`, into containers.
 */
#include "engine/base/Visit.h"

static void VisitValue(const Type& type, const void* value, const ValuePlace& place, const ValueVisitor& visit);

static void VisitFields(const Class& record, const void* object, const ValuePlace& place, const ValueVisitor& visit) {
    // Places are links on the stack, so a visitor that wants to keep one must take its Text()
    // during the call.
    for (const Field& field : AllFields(record).Fields)
        VisitValue(*field.type, static_cast<const char*>(object) + field.offset, {&place, field.Name()}, visit);
}

static void VisitValue(const Type& type, const void* value, const ValuePlace& place, const ValueVisitor& visit) {
    visit(type, value, place);
    if (type.kind == Kind::Record)
        return VisitFields(*type.record, value, place, visit);
    if (!type.each)
        return;
    struct Context {
        const Type& type;
        const ValuePlace& place;
        const ValueVisitor& visit;
        size_t index;
    } context{type, place, visit, 0};
    type.each(value, &context, [](void* data, const void* key, void* element) {
        auto& [type, place, visit, index] = *static_cast<Context*>(data);
        // The fields of the element's actual class are shown directly under the holder's place,
        // without a visit for the element itself.
        if (type.classOf)
            return VisitFields(type.classOf(element), element, place, visit);
        // Only lists and maps add an index; a map's key and element share it, so both stand at
        // "[0]" for the first pair.
        ValuePlace at = type.kind == Kind::List || type.kind == Kind::Map ? ValuePlace{&place, {}, index++} : place;
        if (key)
            visit(*type.key, key, at);
        VisitValue(*type.element, element, at, visit);
    });
}

void VisitValues(const Class& record, const void* object, const ValueVisitor& visit) { VisitFields(record, object, {}, visit); }
