#pragma once
#include "engine/base/Common.h"
#include "engine/device/Input.h"
#include "services/DebugAttribute.h"
#include <variant>

/// How a value is read and written.
template <class T> struct DebugProperty {
    DebugProperty(std::function<T()> getter, std::function<void(T)> setter)
        : Getter(std::move(getter))
        , Setter(std::move(setter)) {}
    DebugProperty(T& variable)
        : DebugProperty([&variable] { return variable; }, [&variable](T value) { variable = value; }) {}

    std::function<T()> Getter;
    std::function<void(T)> Setter;
};
template <class T> DebugProperty(T (*)(), void (*)(T)) -> DebugProperty<T>;

/// A static function or value that a developer can reach, with its places in the menu and its keys.
struct DebugMember {
    using Access = std::variant<Action, DebugProperty<bool>, DebugProperty<int>, DebugProperty<float>>;

    template <class... Marks>
    DebugMember(const char* name, Access reached, Marks... marks)
        : Name(name)
        , Reached(std::move(reached)) {
        (Add(std::move(marks)), ...);
    }

    /// All that DEBUG_MEMBER has marked.
    static const std::vector<DebugMember>& All();
    static bool Register(DebugMember member);

    const char* Name;
    Access Reached;
    std::vector<std::shared_ptr<const DebugAttribute>> Attributes;
    std::vector<DebugKeyPressAttribute> KeyPresses;

private:
    void Add(DebugKeyPressAttribute keys) { KeyPresses.push_back(std::move(keys)); }
    template <class Attribute> void Add(Attribute place) { Attributes.push_back(std::make_shared<Attribute>(std::move(place))); }
};

/// Marks a function, a variable or a DebugProperty(getter, setter), in the .cpp of its class:
///
///     DEBUG_MEMBER(BattleCheats::InstaWin, DebugButtonAttribute("Combat Win Now"), DebugKeyPressAttribute{Key::W})
#define DEBUG_MEMBER(member, ...) \
    [[maybe_unused]] static const bool DEBUG_MEMBER_AT(__LINE__) = DebugMember::Register({#member, member, __VA_ARGS__});
#define DEBUG_MEMBER_AT(line) DEBUG_MEMBER_NAMED(line)
#define DEBUG_MEMBER_NAMED(line) marked##line
