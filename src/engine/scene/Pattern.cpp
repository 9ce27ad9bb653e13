/*
 * Builds object trees from expanded templates and keeps them as patterns to be cloned. Builder
 * walks the elements depth first: the tag's maker sets up the object, the components named by
 * class are added, attributes set their fields, and ids fill fields of classes higher up.
 * PatternOf builds a template when its name isn't in the cache, while InstantiateOnce places the
 * built tree itself. Makers, styler, finishers and the preview switch are shared state, so they
 * must be set before the trees that need them are built.
 */
#include "engine/scene/Pattern.h"
#include "engine/base/FieldText.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneRunner.h"
#include <map>
#include <set>

Pattern::Pattern(Object* tree)
    : _tree(tree, SceneRunner::Delete) {}

Object* Pattern::Instantiate(Object* parent, const std::function<void(Object&)>& prepare) const {
    if (!_tree)
        throw MissingObject("pattern");
    return _tree->CloneInto(parent, prepare);
}

namespace Templates {

static std::map<std::string, Maker, std::less<>>& Makers() {
    static std::map<std::string, Maker, std::less<>> makers;
    return makers;
}
static void (*Style)(Element&, const std::vector<Element*>&) = nullptr;
static bool Preview = false;
struct KnownPattern {
    Pattern Built;
    int UsedAt;  // by the count of `Ages`
};
static std::map<std::string, KnownPattern, std::less<>> Patterns;
static int Ages = 0;

void AddElement(std::string_view tag, Maker maker) { Makers()[std::string(tag)] = maker; }
void SetStyler(void (*styler)(Element&, const std::vector<Element*>&)) { Style = styler; }
static std::vector<void (*)(Object&)>& Finishers() {
    static std::vector<void (*)(Object&)> finishers;
    return finishers;
}
void AddFinisher(void (*finisher)(Object&)) { Finishers().push_back(finisher); }
void SetPreview(bool preview) {
    // A preview puts up with missing classes and fields and builds samples too, so its patterns
    // mustn't be used outside it, nor the others in it.
    if (Preview != preview)
        Patterns.clear();
    Preview = preview;
}
bool IsPreview() { return Preview; }
void ForgetPatterns() { Patterns.clear(); }

void ForgetOldPatterns() {
    const int KEPT_AGES = 4;  // home, a battle, home and the next one
    // Runs before Ages goes up: a pattern last used at age 0 survives the calls at ages 0 to 3 and
    // goes in the one at age 4.
    std::erase_if(Patterns, [](const auto& known) { return known.second.UsedAt <= Ages - KEPT_AGES; });
    Ages++;
}

static void Finish(Object& tree) {
    for (auto finisher : Finishers())
        finisher(tree);
}

// Holds one tree while it is being built. _above and _objects grow and shrink together and hold
// the chain of ancestors, outermost first. _root owns the tree until Take, so an exception on the
// way frees what was built.
class Builder {
public:
    Object* Make(Element& element, Object* parent) {
        if (Style)
            Style(element, _above);
        Object* object = SceneRunner::NewAsleep(NameOf(element), parent);
        if (!parent)
            _root.reset(object);  // also when something is wrong further down
        if (element.Get("hidden", "no") != "no")
            object->SetActive(false);
        if (const std::string* layer = element.Find("layer"))
            object->SetLayer(Layers::NumberOf(*layer));
        object->SetTag(std::string(element.Get("tag")));

        auto maker = Makers().find(element.Tag);
        if (maker == Makers().end())
            element.Fail("there is no element or template <" + element.Tag + ">");
        // The maker answers whether the builder should go on with the children.
        bool childrenToo = maker->second(element, *object, _above);
        const std::vector<std::string_view> ids = Words(element.Get("id"));  // not earlier: the maker may add attributes
        for (std::string_view name : Words(element.Get("class")))
            if (const Class* made = Class::Find(name); made && made->Is(Component::_classTable) && made->create)
                object->Add(*made);
            else if (!Preview)
                element.Fail("there is no component " + std::string(name));
        SetFields(element, *object);
        std::vector<void*> patterns;  // filled when the children are there
        // The object isn't on _objects yet, so an id names a field of a class strictly above, not
        // one of its own components. A list field gets its entry now, before those of the
        // children.
        for (std::string_view id : ids)
            if (void* pattern = Bind(element, id, object))
                patterns.push_back(pattern);

        _above.push_back(&element);
        _objects.push_back(object);
        if (childrenToo)
            for (Element& child : element.Children) {
                // By now the object is on _objects, so a Record can add to a list in one of its
                // components. A Sample gets no object: in a preview, its children hang straight
                // under this one.
                if (child.Tag == "Record")
                    AddRecord(child);
                else if (child.Tag != "Sample")
                    Make(child, object);
                else if (Preview)
                    for (Element& sample : child.Children)
                        Make(sample, object);
            }
        _above.pop_back();
        _objects.pop_back();
        if (!patterns.empty()) {
            // The finishers see this tree with its children made, before a field holds it. Several
            // ids get the same Pattern.
            const Pattern taken = SceneRunner::TakeOut(*object);
            Finish(*object);
            for (void* pattern : patterns)
                *static_cast<Pattern*>(pattern) = taken;
        }
        return object;
    }
    Object* Take() { return _root.release(); }

private:
    // The first id, or else the outermost template: Names of Box, Panel, Shop gives Shop.
    static std::string NameOf(const Element& element) {
        const std::vector<std::string_view> ids = Words(element.Get("id"));
        return ids.empty() ? element.Names.back() : std::string(ids[0]);
    }

    // Answers false when the class has no such field, so that callers can try several. Text that
    // doesn't fit the field fails, in a preview too.
    static bool SetField(const Element& element, const Class& of, void* holder, const std::string& name,
                         const std::string& text) {
        const Field* field = AllFields(of).Find(name);
        if (!field)
            return false;
        if (std::string wrong = ReadFieldText(*field->type, static_cast<char*>(holder) + field->offset, text); !wrong.empty())
            element.Fail(name + ": " + wrong);
        return true;
    }

    /// An attribute spelled like a field sets it. The engine's own are lower case.
    static void SetFields(Element& element, Object& object) {
        for (auto& [name, text] : element.Attributes) {
            // An underscore isn't lower case, so _speed is taken for a field. The cast matters
            // because islower is undefined for negative chars.
            if (std::islower(uint8_t(name[0])))
                continue;
            bool found = false;
            for (Component* component : object.Components())
                found |= SetField(element, component->ClassOf(), component, name, text);
            if (!found && !Preview)
                element.Fail("no class here has a field " + name);
        }
    }

    /// The field of the nearest class above that has it. A preview may find none.
    std::pair<const Type*, void*> FieldAbove(const Element& element, std::string_view id) const {
        for (size_t i = _objects.size(); i-- > 0;)
            for (Component* component : _objects[i]->Components()) {
                if (const Field* field = AllFields(component->ClassOf()).Find(id))
                    return {field->type, reinterpret_cast<char*>(component) + field->offset};
            }
        if (!Preview)
            element.Fail("no class above has a field " + std::string(id));
        return {};
    }

    /// <Record id="_list" Field="..."/> is no object, but one more entry of that list. In the world it is given a "place" as all
    /// are.
    void AddRecord(const Element& element) const {
        auto [type, list] = FieldAbove(element, element.Get("id"));
        if (!type)
            return;
        if (type->kind != Kind::List || type->element->kind != Kind::Record)
            element.Fail(std::string(element.Get("id")) + " is not a list of records");
        const Class& of = *type->element->record;
        void* record = type->emplace(list, nullptr);
        for (auto& [name, text] : element.Attributes)
            if (name != "id" && name != "place" && !SetField(element, of, record, name, text))
                element.Fail(std::string(of.name) + " has no field " + name);
    }

    /// The field gets what it asks for. Answers the field when that is the finished element itself.
    void* Bind(Element& element, std::string_view id, Object* object) {
        auto [type, value] = FieldAbove(element, id);
        return type ? Fill(element, id, *type, value, object) : nullptr;
    }

    // Goes down through the type until it meets something an element can fill. For a list of
    // records it adds a record, then sets that record's first link. A pattern has to wait for the
    // children, so its address goes back to Make; the other cases answer null.
    void* Fill(Element& element, std::string_view id, const Type& type, void* value, Object* object) {
        if (type.kind == Kind::List)
            return Fill(element, id, *type.element, type.emplace(value, nullptr), object);
        if (type.kind == Kind::Pattern)
            return value;
        if (type.kind == Kind::Record)
            for (const Field& field : AllFields(*type.record).Fields)
                if (field.type->kind == Kind::Link)
                    return Fill(element, id, *field.type, static_cast<char*>(value) + field.offset, object);
        if (type.kind != Kind::Link)
            element.Fail(std::string(id) + " is not a field that an element can fill");
        if (type.target == "Object") {
            static_cast<RefBase*>(value)->Set(object);
            return nullptr;
        }
        const Class* wanted = Class::Find(type.target);
        Component* component = wanted ? object->Get(*wanted) : nullptr;
        if (component)
            static_cast<RefBase*>(value)->Set(component);
        else if (!Preview)
            element.Fail(std::string(id) + " should be a " + std::string(type.target));
        return nullptr;
    }

    std::unique_ptr<Object, void (*)(Object*)> _root{nullptr, SceneRunner::Delete};
    std::vector<Element*> _above;
    std::vector<Object*> _objects;
};

// By value, because the styler and makers may write into the elements. Finish comes before Take,
// so the tree still has an owner if a finisher throws.
static Object* BuildTree(Element element) {
    Builder builder;
    Object* tree = builder.Make(element, nullptr);
    Finish(*tree);
    return builder.Take();
}

Pattern Build(Element element) { return Pattern(BuildTree(std::move(element))); }

// The reference points into Patterns and holds until the entry is dropped there.
const Pattern& PatternOf(std::string_view name) {
    auto found = Patterns.find(name);
    if (found == Patterns.end()) {
        Pattern built = Build(Expand(name));
        found = Patterns.emplace(std::string(name), KnownPattern{std::move(built)}).first;
    }
    found->second.UsedAt = Ages;
    return found->second.Built;
}

// The temporary copy holds the tree itself, so a ForgetPatterns while the clone is being placed
// can't pull it away.
Object* Instantiate(std::string_view name, Object* parent) { return Pattern(PatternOf(name)).Instantiate(parent); }

Object* InstantiateOnce(std::string_view name, Object* parent, const std::function<void(Object&)>& prepare) {
    Object* tree = BuildTree(Expand(name));
    SceneRunner::Place(*tree, parent, prepare);
    return tree;
}

// Checks links that aren't optional, and patterns, among the components' own fields; lists and
// records aren't opened. Each empty field gives one line.
std::string EmptyFields(const Object& tree) {
    std::string empty;
    for (Component* component : tree.Components())
        for (const Field& field : AllFields(component->ClassOf()).Fields) {
            const char* value = reinterpret_cast<const char*>(component) + field.offset;
            bool missing =
                (field.type->kind == Kind::Link && !field.type->optional && !*reinterpret_cast<const RefBase*>(value)) ||
                (field.type->kind == Kind::Pattern && !*reinterpret_cast<const Pattern*>(value));
            if (missing)
                empty += component->Path() + " has no " + field.name + "\n";
        }
    for (Object* child : tree.Children())
        empty += EmptyFields(*child);
    return empty;
}

}  // namespace Templates
