#pragma once
#include "engine/scene/Element.h"
#include "engine/scene/Object.h"

/// A finished tree that is never awake and only copied.
class Pattern {
public:
    Pattern() = default;
    explicit Pattern(Object* tree);

    explicit operator bool() const { return _tree != nullptr; }
    const Object* Tree() const { return _tree.get(); }
    /// A copy under `parent`, awake when the parent is. `prepare` runs before it wakes.
    Object* Instantiate(Object* parent, const std::function<void(Object&)>& prepare = {}) const;

private:
    std::shared_ptr<Object> _tree;
};

/// In a template's class: the element with this id becomes the pattern for rows and isn't shown itself.
template <class T> class TemplateOf : public Pattern {
public:
    Ref<T> Instantiate(Object* parent) const { return Pattern::Instantiate(parent)->template Get<T>(); }
};

template <class T> struct TypeOf<TemplateOf<T>> {
    static constexpr Type value{.kind = Kind::Pattern, .target = ClassName<T>(), .assign = [](void* to, const void* from) {
                                    *static_cast<Pattern*>(to) = *static_cast<const Pattern*>(from);
                                }};
};

namespace Templates {

/// An object of this template under `parent`. The first use builds it, the later ones copy.
Object* Instantiate(std::string_view name, Object* parent);
/// For what is there only once: no pattern is kept. `prepare` runs before it wakes.
Object* InstantiateOnce(std::string_view name, Object* parent, const std::function<void(Object&)>& prepare = {});
const Pattern& PatternOf(std::string_view name);
void ForgetPatterns();
/// Called for each scene that takes all others' place. Forgets those that weren't used since the fourth last time, and with them
/// their meshes.
void ForgetOldPatterns();
/// Makes objects of an expanded element; a <Record> becomes an entry of the list that its id names.
/// A wrong element, class, field or text throws a TemplateError.
Pattern Build(Element element);
/// Fields that a template should have filled and didn't, one a line.
std::string EmptyFields(const Object& tree);

/// Makes the engine's own component of an element; `above` are the elements around it, nearest last.
/// Answers whether the children become objects too.
using Maker = bool (*)(Element& element, Object& object, const std::vector<Element*>& above);
void AddElement(std::string_view tag, Maker maker);
/// Gives an element what the style sheet says, before anything is made of it.
void SetStyler(void (*styler)(Element& element, const std::vector<Element*>& above));
/// Looks over a whole tree when it has been built.
void AddFinisher(void (*finisher)(Object& tree));

/// For pictures of templates whose classes aren't there yet: unknown classes and ids are passed over, samples are shown.
void SetPreview(bool preview);
bool IsPreview();

}  // namespace Templates
