#pragma once
#include "engine/base/AssetReference.h"
#include "engine/base/Curve.h"
#include "engine/base/OrderedMap.h"
#include <array>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Field tables: what readers, writers, templates and cloning know of a class, without its C++ type.
//
//     struct CostData { RECORD(CostData) int _amount = 0; };                      in the header
//     FIELDS(CostData, _amount)                                                   in the .cpp
//
// RECORD(Name[, Base]) is for plain structs, OBJECT(Name, Base) for classes with virtual functions.

struct Class;

struct EnumNames {
    explicit EnumNames(const char* list);       // the enumeration's body, as written
    const std::string* NameOf(int value) const;
    const int* ValueOf(std::string_view name) const;

    std::vector<std::pair<std::string, int>> Entries;
};

enum class Kind : uint8_t {
    Bool, Int, Long, Float, Double, String, Enum, Vector, Color, Curve, Gradient, Asset,
    Record,         // a struct by value
    Reference,      // a struct that begins with the id of a record, a std::string
    Link,           // to an object or component of the scene
    Pattern,        // of rows, kept by a template
    Pointer,        // to one record: unique, shared, or shared and constant
    Optional, List, Set, Map,
};

struct Type {
    Kind kind;
    uint8_t parts = 0;                                   // of a vector: 2, 3 or 4
    bool constant = false;                               // the pointer's record never changes: copies share it
    const Type* element = nullptr;                       // of a list, set, map, pointer, optional
    const Type* key = nullptr;                           // of a map
    const Class* record = nullptr;                       // of a record by value
    const EnumNames& (*names)() = nullptr;
    std::string_view target = {};                        // class name behind a reference, link or pattern
    bool optional = false;                               // a link that may stay empty
    void* (*emplace)(void* value, const void* key) = nullptr;               // list, set: append; map: insert; others: make new
    void* (*emplaceAs)(void* value, const Class& made) = nullptr;           // pointer: make new of a derived class
    const Class& (*classOf)(const void* element) = nullptr;                 // pointer: the class of what is there
    void (*clear)(void* value) = nullptr;
    size_t (*size)(const void* value) = nullptr;
    void (*each)(const void* value, void* context, void (*visit)(void* context, const void* key, void* element)) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;                   // pattern, constant pointer: as C++ copies it
};

template <class T>
struct TypeOf;
template <class T>
inline constexpr const Type* typeOf = &TypeOf<T>::value;

/// A class's name as written, also while the class itself is unknown.
template <class T>
consteval std::string_view ClassName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("T = ") + 4);
    return text.substr(0, text.size() - 1);
}

template <> struct TypeOf<bool> { static constexpr Type value{.kind = Kind::Bool}; };
template <> struct TypeOf<int> { static constexpr Type value{.kind = Kind::Int}; };
template <> struct TypeOf<int64_t> { static constexpr Type value{.kind = Kind::Long}; };
template <> struct TypeOf<float> { static constexpr Type value{.kind = Kind::Float}; };
template <> struct TypeOf<double> { static constexpr Type value{.kind = Kind::Double}; };
template <> struct TypeOf<std::string> { static constexpr Type value{.kind = Kind::String}; };
template <> struct TypeOf<Vec2> { static constexpr Type value{.kind = Kind::Vector, .parts = 2}; };
template <> struct TypeOf<Vec3> { static constexpr Type value{.kind = Kind::Vector, .parts = 3}; };
template <> struct TypeOf<Vec4> { static constexpr Type value{.kind = Kind::Vector, .parts = 4}; };
template <> struct TypeOf<Color> { static constexpr Type value{.kind = Kind::Color}; };
template <> struct TypeOf<Curve> { static constexpr Type value{.kind = Kind::Curve}; };
template <> struct TypeOf<Gradient> { static constexpr Type value{.kind = Kind::Gradient}; };
template <> struct TypeOf<AssetReference> { static constexpr Type value{.kind = Kind::Asset}; };

template <class T>
    requires std::is_enum_v<T>
struct TypeOf<T> {
    static constexpr Type value{.kind = Kind::Enum, .names = []() -> const EnumNames& { return NamesOf(T{}); }};
};

template <class T>
    requires requires { T::_class; }
struct TypeOf<T> {
    static constexpr Type value{.kind = Kind::Record, .record = &T::_class};
};

// What lists, sets and optionals have in common.
template <class C, class Element>
struct ContainerOf {
    static void Clear(void* v) { static_cast<C*>(v)->clear(); }
    static size_t Size(const void* v) { return static_cast<const C*>(v)->size(); }
    static void Each(const void* v, void* context, void (*visit)(void*, const void*, void*)) {
        for (auto& element : *static_cast<const C*>(v))
            visit(context, nullptr, const_cast<Element*>(&element));
    }
};

template <class T>
struct TypeOf<std::vector<T>> {
    using C = std::vector<T>;
    static constexpr Type value{.kind = Kind::List, .element = typeOf<T>,
                                .emplace = [](void* v, const void*) -> void* { return &static_cast<C*>(v)->emplace_back(); },
                                .clear = ContainerOf<C, T>::Clear, .size = ContainerOf<C, T>::Size, .each = ContainerOf<C, T>::Each};
};
template <>
struct TypeOf<std::vector<bool>>;       // has no addresses: keep such lists as int

template <class T>
struct TypeOf<std::set<T>> {
    using C = std::set<T>;
    static constexpr Type value{.kind = Kind::Set, .element = typeOf<T>,        // `key` is the element itself
                                .emplace = [](void* v, const void* key) -> void* {
                                    return const_cast<T*>(&*static_cast<C*>(v)->insert(*static_cast<const T*>(key)).first);
                                },
                                .clear = ContainerOf<C, T>::Clear, .size = ContainerOf<C, T>::Size, .each = ContainerOf<C, T>::Each};
};

template <class K, class T>
struct TypeOf<OrderedMap<K, T>> {
    using C = OrderedMap<K, T>;
    static constexpr Type value{.kind = Kind::Map, .element = typeOf<T>, .key = typeOf<K>,
                                .emplace = [](void* v, const void* key) -> void* { return &(*static_cast<C*>(v))[*static_cast<const K*>(key)]; },
                                .clear = ContainerOf<C, T>::Clear, .size = ContainerOf<C, T>::Size,
                                .each = [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                                    for (auto& [key, element] : *static_cast<const C*>(v))
                                        visit(context, &key, const_cast<T*>(&element));
                                }};
};

template <class T>
struct TypeOf<std::optional<T>> {
    using C = std::optional<T>;
    static constexpr Type value{.kind = Kind::Optional, .element = typeOf<T>,
                                .emplace = [](void* v, const void*) -> void* { return &static_cast<C*>(v)->emplace(); },
                                .clear = [](void* v) { static_cast<C*>(v)->reset(); },
                                .size = [](const void* v) { return size_t(static_cast<const C*>(v)->has_value()); },
                                .each = [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                                    if (auto& held = *static_cast<const C*>(v))
                                        visit(context, nullptr, const_cast<T*>(&*held));
                                }};
};

template <class P, class T>
struct PointerOf {
    static void* Emplace(void* v, const void*) {
        if constexpr (std::is_abstract_v<T>)
            return nullptr;
        else {
            auto made = new T;
            *static_cast<P*>(v) = P(made);
            return made;
        }
    }
    static void* EmplaceAs(void* v, const Class& made);
    static const Class& ClassOf(const void* element) { return static_cast<const T*>(element)->ClassOf(); }
    static void Clear(void* v) { static_cast<P*>(v)->reset(); }
    static size_t Size(const void* v) { return size_t(*static_cast<const P*>(v) != nullptr); }
    static void Each(const void* v, void* context, void (*visit)(void*, const void*, void*)) {
        if (auto& held = *static_cast<const P*>(v))
            visit(context, nullptr, const_cast<T*>(held.get()));
    }
    static constexpr Type Make(bool constant) {
        return {.kind = Kind::Pointer, .constant = constant, .element = typeOf<T>, .emplace = Emplace, .emplaceAs = EmplaceAs,
                .classOf = ClassOf, .clear = Clear, .size = Size, .each = Each};
    }
};
template <class T>
struct TypeOf<std::unique_ptr<T>> {
    static constexpr Type value = PointerOf<std::unique_ptr<T>, T>::Make(false);
};
template <class T>
struct TypeOf<std::shared_ptr<T>> {
    static constexpr Type value = PointerOf<std::shared_ptr<T>, T>::Make(false);
};
template <class T>
struct TypeOf<std::shared_ptr<const T>> {
    static constexpr Type value = [] {
        Type type = PointerOf<std::shared_ptr<const T>, T>::Make(true);
        type.assign = [](void* to, const void* from) {
            *static_cast<std::shared_ptr<const T>*>(to) = *static_cast<const std::shared_ptr<const T>*>(from);
        };
        return type;
    }();
};

struct Field {
    const char* name;
    const Type* type;
    uint32_t offset;
};

/// A class's fields with those that it inherits, base first; built when first asked for.
struct FieldList;

struct Class {
    const char* name;
    const Class* base;
    const Field* fields;
    uint32_t count;
    void* (*create)();                      // nothing for an abstract class
    void (*destroy)(void*);
    mutable const FieldList* all = nullptr;
    mutable uint32_t notes = 0;             // what the scene found out about its components

    bool Is(const Class& other) const;
    /// By its name, or nothing.
    static const Class* Find(std::string_view name);
    static const std::vector<const Class*>& All();
};

struct FieldList {
    explicit FieldList(const Class& from);
    /// `next` guesses: texts nearly always name the fields in their order.
    const Field* Find(std::string_view name, size_t& next) const;

    std::vector<Field> Fields;
    std::vector<uint8_t> Hidden;            // those that NOT_IN_JSON names

private:
    std::vector<uint16_t> _slots;
};
const FieldList& AllFields(const Class& of);

struct ClassRegistration {
    explicit ClassRegistration(const Class& made);
};
/// Names fields that stay out of the JSON shared with the server.
struct JsonExceptions {
    JsonExceptions(const Class& of, const char* names);
};

template <class P, class T>
void* PointerOf<P, T>::EmplaceAs(void* v, const Class& made) {
    void* object = made.create();
    *static_cast<P*>(v) = P(static_cast<T*>(object));
    return object;
}

template <class T>
constexpr auto CreatorOf() -> void* (*)() {
    if constexpr (std::is_abstract_v<T>)
        return nullptr;
    else
        return []() -> void* { return new T; };
}
template <class... Base>
struct BaseClass {
    static constexpr const Class* value = nullptr;
};
template <class Base>
struct BaseClass<Base> {
    static constexpr const Class* value = &Base::_class;
};

#pragma GCC diagnostic ignored "-Winvalid-offsetof"     // right for single inheritance in every compiler that we use

#define RECORD(Name, ...)                        \
public:                                          \
    Name();                                      \
    Name(Name&&) noexcept = default;             \
    Name& operator=(Name&&) noexcept = default;  \
    ~Name();                                     \
    const Class& ClassOf() const;                \
    static const Class _class;                   \
    using BaseTable = BaseClass<__VA_ARGS__>;    \
    static const Field _fields[];

#define OBJECT(Name, Base)                       \
public:                                          \
    Name();                                      \
    ~Name() override;                            \
    const Class& ClassOf() const override;       \
    static const Class _class;                   \
    using BaseTable = BaseClass<Base>;           \
                                                 \
private:                                         \
    static const Field _fields[];

#define FIELDS(Name, ...)                                                                                                       \
    Name::Name() = default;                                                                                                     \
    Name::~Name() = default;                                                                                                    \
    const Class& Name::ClassOf() const { return _class; }                                                                       \
    constinit const Field Name::_fields[] = {__VA_OPT__(FOR_EACH(FIELD_OF, Name, __VA_ARGS__)) Field{nullptr, nullptr, 0}};     \
    constinit const Class Name::_class{#Name, Name::BaseTable::value, Name::_fields, uint32_t(std::size(Name::_fields) - 1),    \
                                       CreatorOf<Name>(), [](void* object) { delete static_cast<Name*>(object); }};             \
    static const ClassRegistration registered##Name(Name::_class);

#define NOT_IN_JSON(Name, ...) static const JsonExceptions exceptions##Name(Name::_class, #__VA_ARGS__);

#define ENUM(Name, ...)                                   \
    enum class Name : int { __VA_ARGS__ };                \
    inline const EnumNames& NamesOf(Name) {               \
        static const EnumNames names(#__VA_ARGS__);       \
        return names;                                     \
    }

#define FIELD_OF(Name, member) Field{#member, typeOf<decltype(Name::member)>, uint32_t(offsetof(Name, member))},

// Up to 340 names.
#define PARENS ()
#define EXPAND(...) EXPAND4(EXPAND4(EXPAND4(EXPAND4(__VA_ARGS__))))
#define EXPAND4(...) EXPAND3(EXPAND3(EXPAND3(EXPAND3(__VA_ARGS__))))
#define EXPAND3(...) EXPAND2(EXPAND2(EXPAND2(EXPAND2(__VA_ARGS__))))
#define EXPAND2(...) EXPAND1(EXPAND1(EXPAND1(EXPAND1(__VA_ARGS__))))
#define EXPAND1(...) __VA_ARGS__
#define FOR_EACH(macro, Name, ...) __VA_OPT__(EXPAND(FOR_EACH_STEP(macro, Name, __VA_ARGS__)))
#define FOR_EACH_STEP(macro, Name, first, ...) macro(Name, first) __VA_OPT__(FOR_EACH_AGAIN PARENS (macro, Name, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_STEP
