#pragma once
#include "engine/base/AssetReference.h"
#include "engine/base/Curve.h"
#include "engine/base/OrderedMap.h"
#include <array>
#include <atomic>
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
// RECORD(Name[, Base]) is for data, also with virtual functions; VALUE(Name) for small data that is copied like an int;
// OBJECT(Name, Base) for the scene's objects and components.

struct Class;

/// Whose name a class bears in the JSON shared with the server.
struct JsonHome {
    const char* space = "";  // its namespace there
    const char* assembly = "Common";
};

struct EnumNames {
    EnumNames(const char* space, const char* list);  // the enumeration's body, as written
    const std::string* NameOf(int value) const;
    const int* ValueOf(std::string_view name) const;

    const char* Space;
    std::vector<std::pair<std::string, int>> Entries;
};

/// What several keep and nobody changes.
template <class T> using Shared = std::shared_ptr<const T>;

enum class Kind : uint8_t {
    Bool,
    Int,
    Long,
    Float,
    Double,
    String,
    Enum,
    Vector,
    Color,
    Curve,
    Gradient,
    Asset,
    Record,     // a struct by value
    Reference,  // a struct that begins with the id of a record, a std::string
    Link,       // to an object or component of the scene
    Pattern,    // of rows, kept by a template
    Pointer,    // to one record: unique, shared, or shared and constant
    Optional,
    List,
    Set,
    Map,
};

template <class T> struct Array;
template <class K, class T> struct Pairs;

struct Type {
    Kind kind;
    uint8_t parts = 0;              // of a vector: 2, 3 or 4
    bool constant = false;          // what the pointer holds never changes: copies share it
    bool array = false;             // a list that the shared JSON calls an array
    const Type* element = nullptr;  // of a list, set, map, pointer, optional
    const Type* key = nullptr;      // of a map
    const Class* record = nullptr;  // of a record by value
    const EnumNames& (*names)() = nullptr;
    std::string_view name = {};                                    // of an enumeration, a reference or a map that has its own
    std::string_view target = {};                                  // class name behind a reference, link or pattern
    bool optional = false;                                         // a link that may stay empty
    void* (*emplace)(void* value, const void* key) = nullptr;      // list, set: append; map: insert; others: make new
    void* (*emplaceAs)(void* value, const Class& made) = nullptr;  // pointer: make new of a derived class
    const Class& (*classOf)(const void* element) = nullptr;        // pointer to a record: the class of what is there
    void (*clear)(void* value) = nullptr;
    void (*reserve)(void* value, size_t size) = nullptr;  // list, map
    size_t (*size)(const void* value) = nullptr;
    void (*each)(const void* value, void* context, void (*visit)(void* context, const void* key, void* element)) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;  // pattern, reference, constant pointer: as C++ copies it
};

template <class T> struct TypeOf;
template <class T> inline constexpr const Type* typeOf = &TypeOf<T>::value;

/// A class's name as written, also while the class itself is unknown.
template <class T> consteval std::string_view ClassName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text = text.substr(text.find("T = ") + 4);
    return text.substr(0, text.size() - 1);
}

template <> struct TypeOf<bool> {
    static constexpr Type value{.kind = Kind::Bool};
};
template <> struct TypeOf<int> {
    static constexpr Type value{.kind = Kind::Int};
};
template <> struct TypeOf<int64_t> {
    static constexpr Type value{.kind = Kind::Long};
};
template <> struct TypeOf<float> {
    static constexpr Type value{.kind = Kind::Float};
};
template <> struct TypeOf<double> {
    static constexpr Type value{.kind = Kind::Double};
};
template <> struct TypeOf<std::string> {
    static constexpr Type value{.kind = Kind::String};
};
template <> struct TypeOf<Vec2> {
    static constexpr Type value{.kind = Kind::Vector, .parts = 2};
};
template <> struct TypeOf<Vec3> {
    static constexpr Type value{.kind = Kind::Vector, .parts = 3};
};
template <> struct TypeOf<Vec4> {
    static constexpr Type value{.kind = Kind::Vector, .parts = 4};
};
template <> struct TypeOf<Color> {
    static constexpr Type value{.kind = Kind::Color};
};
template <> struct TypeOf<Curve> {
    static constexpr Type value{.kind = Kind::Curve};
};
template <> struct TypeOf<Gradient> {
    static constexpr Type value{.kind = Kind::Gradient};
};
template <> struct TypeOf<AssetReference> {
    static constexpr Type value{.kind = Kind::Asset};
};

template <class T>
    requires std::is_enum_v<T>
struct TypeOf<T> {
    static constexpr Type value{
        .kind = Kind::Enum, .names = []() -> const EnumNames& { return NamesOf(T{}); }, .name = ClassName<T>()};
};

template <class T>
    requires requires { T::_classTable; }
struct TypeOf<T> {
    static constexpr Type value{.kind = Kind::Record, .record = &T::_classTable};
};

// What lists, sets and optionals have in common.
template <class C, class Element> struct ContainerOf {
    static void Clear(void* v) { static_cast<C*>(v)->clear(); }
    static void Reserve(void* v, size_t size) { static_cast<C*>(v)->reserve(size); }
    static size_t Size(const void* v) { return static_cast<const C*>(v)->size(); }
    static void Each(const void* v, void* context, void (*visit)(void*, const void*, void*)) {
        for (auto& element : *static_cast<const C*>(v))
            visit(context, nullptr, const_cast<Element*>(&element));
    }
};

template <class T> struct TypeOf<std::vector<T>> {
    using C = std::vector<T>;
    static constexpr Type value{.kind = Kind::List,
                                .element = typeOf<T>,
                                .emplace = [](void* v, const void*) -> void* { return &static_cast<C*>(v)->emplace_back(); },
                                .clear = ContainerOf<C, T>::Clear,
                                .reserve = ContainerOf<C, T>::Reserve,
                                .size = ContainerOf<C, T>::Size,
                                .each = ContainerOf<C, T>::Each};
};
template <> struct TypeOf<std::vector<bool>>;  // has no addresses: keep such lists as int

/// A list that the shared JSON calls an array.
template <class T> struct Array : std::vector<T> {
    using std::vector<T>::vector;
};
template <class T> struct TypeOf<Array<T>> {
    static constexpr Type value = [] {
        Type type = TypeOf<std::vector<T>>::value;
        type.array = true;
        return type;
    }();
};

template <class T> struct TypeOf<std::set<T>> {
    using C = std::set<T>;
    static constexpr Type value{.kind = Kind::Set,
                                .element = typeOf<T>,  // `key` is the element itself
                                .emplace = [](void* v, const void* key) -> void* {
                                    return const_cast<T*>(&*static_cast<C*>(v)->insert(*static_cast<const T*>(key)).first);
                                },
                                .clear = ContainerOf<C, T>::Clear,
                                .size = ContainerOf<C, T>::Size,
                                .each = ContainerOf<C, T>::Each};
};

template <class K, class T> struct TypeOf<OrderedMap<K, T>> {
    using C = OrderedMap<K, T>;
    static constexpr Type value{
        .kind = Kind::Map,
        .element = typeOf<T>,
        .key = typeOf<K>,
        .emplace = [](void* v, const void* key) -> void* { return &(*static_cast<C*>(v))[*static_cast<const K*>(key)]; },
        .clear = ContainerOf<C, T>::Clear,
        .reserve = ContainerOf<C, T>::Reserve,
        .size = ContainerOf<C, T>::Size,
        .each =
            [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                for (auto& [key, element] : *static_cast<const C*>(v))
                    visit(context, &key, const_cast<T*>(&element));
            }};
};

/// A map whose keys are references. Each entry stays its own: two of one id don't become one.
template <class K, class T> struct Pairs : std::vector<std::pair<K, T>> {
    using std::vector<std::pair<K, T>>::vector;
};
template <class K, class T> struct TypeOf<Pairs<K, T>> {
    using C = Pairs<K, T>;
    static constexpr Type value{.kind = Kind::Map,
                                .element = typeOf<T>,
                                .key = typeOf<K>,
                                .emplace = [](void* v, const void* id) -> void* {
                                    auto& added = static_cast<C*>(v)->emplace_back();
                                    *static_cast<std::string*>(static_cast<void*>(&added.first)) =
                                        *static_cast<const std::string*>(id);
                                    return &added.second;
                                },
                                .clear = ContainerOf<C, T>::Clear,
                                .reserve = ContainerOf<C, T>::Reserve,
                                .size = ContainerOf<C, T>::Size,
                                .each =
                                    [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                                        for (auto& [key, element] : *static_cast<const C*>(v))
                                            visit(context, &key, const_cast<T*>(&element));
                                    }};
};

/// A map class of its own: `DICTIONARY(StringIntDictionary, std::string, int)`.
#define DICTIONARY(Name, Key, ...)                \
    struct Name : OrderedMap<Key, __VA_ARGS__> {  \
        using Map = OrderedMap<Key, __VA_ARGS__>; \
        using Map::Map;                           \
    };
template <class T>
    requires requires { typename T::Map; }
struct TypeOf<T> {
    static constexpr Type value = [] {
        Type type = TypeOf<typename T::Map>::value;
        type.name = ClassName<T>();
        return type;
    }();
};

template <class T> struct TypeOf<std::optional<T>> {
    using C = std::optional<T>;
    static constexpr Type value{.kind = Kind::Optional,
                                .element = typeOf<T>,
                                .emplace = [](void* v, const void*) -> void* { return &static_cast<C*>(v)->emplace(); },
                                .clear = [](void* v) { static_cast<C*>(v)->reset(); },
                                .size = [](const void* v) { return size_t(static_cast<const C*>(v)->has_value()); },
                                .each =
                                    [](const void* v, void* context, void (*visit)(void*, const void*, void*)) {
                                        if (auto& held = *static_cast<const C*>(v))
                                            visit(context, nullptr, const_cast<T*>(&*held));
                                    }};
};

template <class P, class T> struct PointerOf {
    static void* Emplace(void* v, const void*) {
        if constexpr (std::is_abstract_v<T>)
            return nullptr;
        else if constexpr (std::is_same_v<P, std::unique_ptr<T>>)
            return (*static_cast<P*>(v) = std::make_unique<T>()).get();
        else
            return const_cast<T*>((*static_cast<P*>(v) = std::make_shared<T>()).get());
    }
    static void* EmplaceAs(void* v, const Class& made);
    static const Class& ClassOf(const void* element) { return static_cast<const T*>(element)->ClassOf(); }
    static constexpr bool IS_RECORD = requires { T::_classTable; };
    static void Clear(void* v) { static_cast<P*>(v)->reset(); }
    static size_t Size(const void* v) { return size_t(*static_cast<const P*>(v) != nullptr); }
    static void Each(const void* v, void* context, void (*visit)(void*, const void*, void*)) {
        if (auto& held = *static_cast<const P*>(v))
            visit(context, nullptr, const_cast<T*>(held.get()));
    }
    static constexpr Type Make(bool constant) {
        Type type{.kind = Kind::Pointer,
                  .constant = constant,
                  .element = typeOf<T>,
                  .emplace = Emplace,
                  .clear = Clear,
                  .size = Size,
                  .each = Each};
        if constexpr (IS_RECORD) {
            type.emplaceAs = EmplaceAs;
            type.classOf = ClassOf;
        }
        return type;
    }
};
template <class T> struct TypeOf<std::unique_ptr<T>> {
    static constexpr Type value = PointerOf<std::unique_ptr<T>, T>::Make(false);
};
template <class T> struct TypeOf<std::shared_ptr<T>> {
    static constexpr Type value = PointerOf<std::shared_ptr<T>, T>::Make(false);
};
template <class T> struct TypeOf<std::shared_ptr<const T>> {
    static constexpr Type value = [] {
        Type type = PointerOf<std::shared_ptr<const T>, T>::Make(true);
        type.assign = [](void* to, const void* from) {
            *static_cast<std::shared_ptr<const T>*>(to) = *static_cast<const std::shared_ptr<const T>*>(from);
        };
        return type;
    }();
};

/// How a field differs from others in the JSON shared with the server.
enum JsonMark : uint8_t {
    NOT_THERE = 1,
    THERE = 2,          // though colours and the like stay out
    NEVER_NULL = 4,     // an empty text is an empty text
    KEEPS_CLASSES = 8,  // a bare list, whose elements name their class where it isn't the list's
    REPEATED = 16,
};

struct Field {
    const char* name;
    const Type* type;
    uint32_t offset;
    uint16_t length = 0;  // of the name
    uint8_t marks = 0;    // of JsonMark; filled in by FieldList

    std::string_view Name() const { return {name, length}; }
};

/// A class's fields with those that it inherits, base first; built when first asked for.
struct FieldList;

struct Class {
    const char* name;
    const Class* base;
    const Field* fields;
    uint32_t count;
    void* (*create)();  // nothing for an abstract class
    void (*destroy)(void*);
    JsonHome home;
    mutable const FieldList* all = nullptr;
    mutable uint32_t notes = 0;  // what the scene found out about its components

    bool Is(const Class& other) const;
    /// The same by name, for those who don't know the other class.
    bool IsCalled(std::string_view other) const;
    /// By its name, or nothing.
    static const Class* Find(std::string_view name);
    static const std::vector<const Class*>& All();
};

struct FieldList {
    explicit FieldList(const Class& from);
    const Field* Find(std::string_view name) const;
    /// Texts nearly always name the fields in their order: looks from `next` onward first, and moves that on.
    [[gnu::always_inline]] const Field* Find(std::string_view name, const Field*& next) const {
        for (const Field* field = next; field != std::to_address(Fields.end()); field++)
            if (ShortText::Same(field->Name(), name)) {
                next = field + 1;
                return field;
            }
        return Find(name);
    }
    /// The list that the class is about, if it holds just one: people write that alone.
    const Field* OnlyList() const;

    std::vector<Field> Fields;
    std::vector<Field> Repeated;  // in the shared JSON only, where they are written and never read
    std::string JsonName;         // of the class there, with namespace and assembly

private:
    void Mark(JsonMark mark, const std::vector<std::string_view>& names, const Class& from);

    std::vector<uint16_t> _slots;
};
const FieldList& CollectFields(const Class& of);
/// From any thread. The list lives as long as the class.
inline const FieldList& AllFields(const Class& of) {
    const FieldList* all = std::atomic_ref(of.all).load(std::memory_order_acquire);
    return all ? *all : CollectFields(of);
}

void CopyFields(const Class& record, void* to, const void* from);

struct ClassRegistration {
    explicit ClassRegistration(const Class& made);
};
struct JsonMarking {
    JsonMarking(const Class& of, JsonMark mark, const char* names);
};

/// For what others derive from, so that a pointer to it knows the class of what it holds.
struct VirtualRecord {
    VirtualRecord() = default;
    VirtualRecord(VirtualRecord&&) = default;
    VirtualRecord& operator=(VirtualRecord&&) = default;
    virtual ~VirtualRecord() = default;
    virtual const Class& ClassOf() const = 0;
};

template <class P, class T> void* PointerOf<P, T>::EmplaceAs(void* v, const Class& made) {
    void* object = made.create();
    *static_cast<P*>(v) = P(static_cast<T*>(object));
    return object;
}

template <class T> constexpr auto CreatorOf() -> void* (*)() {
    if constexpr (std::is_abstract_v<T>)
        return nullptr;
    else
        return []() -> void* { return new T; };
}
template <class... Base> struct BaseClass {
    static constexpr const Class* value = nullptr;
};
template <class Base> struct BaseClass<Base> {
    static constexpr const Class* value = &Base::_classTable;
};

#pragma GCC diagnostic ignored "-Winvalid-offsetof"  // right for single inheritance in every compiler that we use

#define RECORD(Name, ...)                                                                                                 \
public:                                                                                                                   \
    Name();                                                                                                               \
    Name(Name&&) noexcept = default;                                                                                      \
    Name& operator=(Name&&) noexcept = default;                                                                           \
    ~Name();                                                                                                              \
    _Pragma("clang diagnostic push") _Pragma("clang diagnostic ignored \"-Winconsistent-missing-override\"") const Class& \
    ClassOf() const;                                                                                                      \
    _Pragma("clang diagnostic pop") static const Class _classTable;                                                       \
    using BaseTable = BaseClass<__VA_ARGS__>;                                                                             \
    static const Field _fields[];

#define VALUE(Name)                            \
    RECORD(Name)                               \
    Name(const Name& other)                    \
        : Name() {                             \
        CopyFields(_classTable, this, &other); \
    }                                          \
    Name& operator=(const Name& other) {       \
        CopyFields(_classTable, this, &other); \
        return *this;                          \
    }

#define OBJECT(Name, Base)                 \
public:                                    \
    Name();                                \
    ~Name() override;                      \
    const Class& ClassOf() const override; \
    static const Class _classTable;        \
    using BaseTable = BaseClass<Base>;     \
                                           \
private:                                   \
    static const Field _fields[];

#define FIELDS(Name, ...)                                                                                                   \
    Name::Name() = default;                                                                                                 \
    Name::~Name() = default;                                                                                                \
    const Class& Name::ClassOf() const { return _classTable; }                                                              \
    constinit const Field Name::_fields[] = {__VA_OPT__(FOR_EACH(FIELD_OF, Name, __VA_ARGS__)) Field{nullptr, nullptr, 0}}; \
    constinit const Class Name::_classTable{#Name,                                                                          \
                                            Name::BaseTable::value,                                                         \
                                            Name::_fields,                                                                  \
                                            uint32_t(std::size(Name::_fields) - 1),                                         \
                                            CreatorOf<Name>(),                                                              \
                                            [](void* object) { delete static_cast<Name*>(object); },                        \
                                            HomeOf(0)};                                                                     \
    static const ClassRegistration registered##Name(Name::_classTable);

/// The namespace, in the shared JSON, of the classes whose FIELDS follow in this file; and their assembly, if it isn't the usual
/// one.
#define JSON_NAMESPACE(...) \
    static constexpr JsonHome HomeOf(int) { return {__VA_ARGS__}; }
constexpr JsonHome HomeOf(...) { return {}; }

// Exceptions from the rules of the shared JSON, beside FIELDS.
#define NOT_IN_JSON(Name, ...) static const JsonMarking notInJson##Name(Name::_classTable, NOT_THERE, #__VA_ARGS__);
#define IN_JSON(Name, ...) static const JsonMarking inJson##Name(Name::_classTable, THERE, #__VA_ARGS__);
#define NEVER_NULL_IN_JSON(Name, ...) static const JsonMarking neverNull##Name(Name::_classTable, NEVER_NULL, #__VA_ARGS__);
#define KEEPS_CLASSES_IN_JSON(Name, ...) \
    static const JsonMarking keepsClasses##Name(Name::_classTable, KEEPS_CLASSES, #__VA_ARGS__);
/// Writes `field` once more as `name`, which is never read.
#define REPEATED_IN_JSON(Name, name, field) \
    static const JsonMarking repeated##name(Name::_classTable, REPEATED, #name "," #field);

#define ENUM(Name, ...) ENUM_IN("", Name, __VA_ARGS__)
/// `space` is its namespace in the shared JSON, which lists of it show.
#define ENUM_IN(space, Name, ...)                          \
    enum class Name : int { __VA_ARGS__ };                 \
    inline const EnumNames& NamesOf(Name) {                \
        static const EnumNames names(space, #__VA_ARGS__); \
        return names;                                      \
    }

#define FIELD_OF(Name, member) \
    Field{#member, typeOf<decltype(Name::member)>, uint32_t(offsetof(Name, member)), sizeof(#member) - 1},

// Up to 340 names.
#define PARENS ()
#define EXPAND(...) EXPAND4(EXPAND4(EXPAND4(EXPAND4(__VA_ARGS__))))
#define EXPAND4(...) EXPAND3(EXPAND3(EXPAND3(EXPAND3(__VA_ARGS__))))
#define EXPAND3(...) EXPAND2(EXPAND2(EXPAND2(EXPAND2(__VA_ARGS__))))
#define EXPAND2(...) EXPAND1(EXPAND1(EXPAND1(EXPAND1(__VA_ARGS__))))
#define EXPAND1(...) __VA_ARGS__
#define FOR_EACH(macro, Name, ...) __VA_OPT__(EXPAND(FOR_EACH_STEP(macro, Name, __VA_ARGS__)))
#define FOR_EACH_STEP(macro, Name, first, ...) macro(Name, first) __VA_OPT__(FOR_EACH_AGAIN PARENS(macro, Name, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_STEP
