/*
 * Keeps a tree of objects: who is under whom, where each stands and which components it carries.
 * An object owns its children and components, and whether it is awake follows from its own flag
 * and its parent's state. SceneRunner does the waking, sleeping and destroying. World places are
 * worked out on demand, up the chain of parents. Cloning walks the source three times: to make the
 * copies, to fill their fields, and to forget which copy belonged to what.
 */
#include "engine/scene/Object.h"
#include "engine/base/Clone.h"
#include "engine/scene/SceneRunner.h"

Mat4 Transform::Matrix() const {
    Mat4 matrix = glm::mat4_cast(Rotation);
    for (int i = 0; i < 3; i++)
        matrix[i] *= Scale[i];
    matrix[3] = Vec4(Position, 1);
    return matrix;
}

// Undoes Matrix: the columns' lengths are the scale and their directions the rotation. Shear, as a
// turned child gets under an unevenly scaled parent, has no field here and is lost.
Transform Transform::From(const Mat4& matrix) {
    Transform place;
    place.Position = Vec3(matrix[3]);
    glm::mat3 axes(matrix);
    for (int i = 0; i < 3; i++) {
        place.Scale[i] = glm::length(axes[i]);
        axes[i] = Normalized(axes[i]);
    }
    // A quaternion can't mirror, so a mirrored matrix gets a negative x scale, whichever axis was
    // flipped. Scale (2, 3, -1) without a turn comes back as (-2, 3, 1) with a half turn about y:
    // other numbers, the same matrix.
    if (glm::determinant(axes) < 0) {
        place.Scale.x *= -1;
        axes[0] *= -1;
    }
    place.Rotation = glm::quat_cast(axes);
    return place;
}

// The rightmost factor acts first: roll about z, then pitch about x, then yaw about y. Turned({90,
// 0, 0}) takes (0, 0, 1) to (0, -1, 0).
Quat Turned(Vec3 degrees) {
    Vec3 r = glm::radians(degrees);
    return glm::angleAxis(r.y, Vec3(0, 1, 0)) * glm::angleAxis(r.x, Vec3(1, 0, 0)) * glm::angleAxis(r.z, Vec3(0, 0, 1));
}

// An object without one stands exactly where its parent does, and World passes straight through
// it.
struct ObjectPlace {
    Transform local;
    Mat4 world{1};
    bool fresh = false;  // world is up to date
};

Object::Object() = default;

Object* Object::Create(std::string name, Object* parent) {
    auto* object = new Object;
    object->_name = std::move(name);
    object->AttachTo(parent ? parent : SceneRunner::CurrentRoot());
    object->UpdateAwake();
    return object;
}

// Takes the whole subtree along but doesn't leave the parent's list, so an object deleted by
// itself must be out of that list beforehand.
Object::~Object() {
    for (Component* component : _components)
        delete component;
    for (Object* child : _children)
        delete child;
}

std::string Object::Path() const {
    Object* parent = Parent();
    return parent ? parent->Path() + "/" + _name : _name;
}

void Object::SetLayer(int layer, bool wholeTree) {
    _layer = uint8_t(layer);
    if (wholeTree)
        for (Object* child : _children)
            child->SetLayer(layer, true);
}

Object* Object::Parent() const { return _parent && !_parent->_isSceneRoot ? _parent : nullptr; }

void Object::AttachTo(Object* parent) {
    _parent = parent;
    parent->_children.push_back(this);
    PlaceChanged();
}

// Leaves _parent as it is: SetSiblingIndex still needs it to put the object back, and SetParent
// overwrites it through AttachTo.
void Object::Detach() {
    if (!_parent)
        return;
    auto& siblings = _parent->_children;
    if (auto at = std::find(siblings.begin(), siblings.end(), this); at != siblings.end())
        siblings.erase(at);
}

void Object::SetParent(Object* parent, bool keepWorldPlace) {
    if (IsDestroyed())
        return;
    parent = parent ? parent : SceneRunner::CurrentRoot();
    if (parent == _parent)
        return;
    // IsInside counts an object as inside itself, so this also stops it from becoming its own
    // parent. A ring would send World and Path round without end.
    if (parent->IsInside(*this))
        throw std::logic_error(Path() + " can't be put into its own child " + parent->Path());
    // A copy, not a reference: World hands out the matrix kept in the place, which is computed
    // anew under the other parent.
    const Mat4 world = World();
    SceneRunner::TreeChanged(*this);  // where it leaves
    Detach();
    AttachTo(parent);
    // The new local place is the old world place seen from the new parent. An unturned object at x
    // = 5 with scale 1, put under an unturned parent at x = 3 with scale 2, gets x = 1 and scale
    // 0.5.
    if (keepWorldPlace && World() != world)
        SetLocal(Transform::From(glm::inverse(parent->World()) * world));
    SceneRunner::TreeChanged(*this);
    UpdateAwake();
}

int Object::SiblingIndex() const {
    if (!_parent)
        return 0;
    auto& siblings = _parent->_children;
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

// The index counts without the object itself: in A B C, moving A to 1 gives B A C. It is clamped,
// which is why MoveToLast can pass a huge number.
void Object::SetSiblingIndex(int index) {
    if (!_parent || IsDestroyed())
        return;
    Detach();
    auto& siblings = _parent->_children;
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
    SceneRunner::TreeChanged(*this);
}

bool Object::IsInside(const Object& other) const {
    for (const Object* at = this; at; at = at->_parent)
        if (at == &other)
            return true;
    return false;
}

void Object::SetActive(bool active) {
    if (_active == active)
        return;
    _active = active;
    SceneRunner::TreeChanged(*this);
    UpdateAwake();
}

/// Wakes or puts to sleep whatever changed: everyone is created before anyone is enabled.
void Object::UpdateAwake() {
    // An active object under a sleeping parent stays asleep, and so does the top of a tree that
    // has no parent.
    bool awake = _active && !IsDestroyed() && _parent && (_parent->_awake || _parent->_isSceneRoot);
    if (awake != _awake)
        awake ? SceneRunner::Wake(*this) : SceneRunner::PutToSleep(*this);
}

static const Transform NoPlace;
static const Mat4 NoWorld{1};

const Transform& Object::Local() const { return _place ? _place->local : NoPlace; }

void Object::SetLocal(const Transform& place) {
    if (!_place)
        _place = std::make_unique<ObjectPlace>();
    _place->local = place;
    PlaceChanged();
}

void Object::PlaceChanged() {
    if (_place) {
        if (!_place->fresh)
            return;  // then nobody below is fresh either
        _place->fresh = false;
    }
    for (Object* child : _children)
        child->PlaceChanged();
}

const Mat4& Object::World() const {
    if (!_place)
        return _parent ? _parent->World() : NoWorld;
    if (!_place->fresh) {
        _place->world = _parent ? _parent->World() * _place->local.Matrix() : _place->local.Matrix();
        _place->fresh = true;
    }
    return _place->world;
}

void Object::SetPosition(Vec3 position) {
    SetLocalPosition(_parent ? Vec3(glm::inverse(_parent->World()) * Vec4(position, 1)) : position);
}

void Object::SetLocalPosition(Vec3 position) {
    Transform place = Local();
    place.Position = position;
    SetLocal(place);
}

Quat Object::Rotation() const { return Transform::From(World()).Rotation; }

void Object::SetRotation(Quat rotation) { SetLocalRotation(_parent ? glm::inverse(_parent->Rotation()) * rotation : rotation); }

void Object::SetLocalRotation(Quat rotation) {
    Transform place = Local();
    place.Rotation = rotation;
    SetLocal(place);
}

void Object::SetLocalScale(Vec3 scale) {
    Transform place = Local();
    place.Scale = scale;
    SetLocal(place);
}

Vec3 Object::ToLocal(Vec3 point) const { return Vec3(glm::inverse(World()) * Vec4(point, 1)); }

Component* Object::Add(const Class& made) {
    if (!made.create || !made.Is(Component::_classTable))
        throw std::logic_error(std::string(made.name) + " can't be put on an object");
    auto* component = static_cast<Component*>(made.create());
    component->_owner = this;
    _components.push_back(component);
    if (_awake) {
        SceneRunner::TreeChanged(*this);
        SceneRunner::Wake(*component);
    }
    return component;
}

Component* Object::Get(const Class& wanted) const {
    for (Component* component : _components)
        if (component->ClassOf().Is(wanted) && !component->IsDestroyed())
            return component;
    return nullptr;
}

Component* Object::GetInChildren(const Class& wanted, bool inactiveToo) const {
    // UpdateAwake lets nothing be awake under a sleeping parent, so the whole branch can be
    // skipped.
    if (!inactiveToo && !_awake)
        return nullptr;
    if (Component* found = Get(wanted))
        return found;
    for (Object* child : _children)
        if (Component* found = child->GetInChildren(wanted, inactiveToo))
            return found;
    return nullptr;
}

void Object::Visit(const std::function<void(Component&)>& visit, const Class& wanted, bool inactiveToo) const {
    if (!inactiveToo && !_awake)
        return;
    for (Component* component : _components)
        if (component->ClassOf().Is(wanted) && !component->IsDestroyed())
            visit(*component);
    for (Object* child : _children)
        child->Visit(visit, wanted, inactiveToo);
}

void Object::Destroy() {
    if (!IsDestroyed())
        SceneRunner::Destroy(*this);
}

void Object::DestroyChildren() {
    // Works on a copy of the list, since a child that leaves _children during the loop would upset
    // it.
    for (Object* child : std::vector<Object*>(_children))
        child->Destroy();
}

void Object::KeepAcrossLoads() { SetParent(SceneRunner::KeptRoot()); }

Object* Object::Clone(Object* parent) const { return CloneInto(parent, {}); }

// The order matters: FillCopy needs the _copy links that Copy sets, and the tree is placed when
// its fields are filled.
Object* Object::CloneInto(Object* parent, const std::function<void(Object&)>& prepare) const {
    Object* copy = Copy();
    FillCopy();
    ForgetCopy();
    SceneRunner::Place(*copy, parent, prepare);
    return copy;
}

/// First all objects and components, so that links find their new ends.
Object* Object::Copy() const {
    auto* copy = new Object;
    _copy = copy;
    copy->_name = _name;
    copy->_tag = _tag;
    copy->_layer = _layer;
    copy->_active = _active;
    // Takes the local place alone; the new world matrix isn't fresh and is worked out when asked
    // for.
    if (_place)
        copy->_place = std::make_unique<ObjectPlace>(_place->local);
    copy->_components.reserve(_components.size());
    for (Component* component : _components) {
        // Its _copy stays null, and by that FillCopy knows to pass it over.
        if (component->IsDestroyed())
            continue;
        auto* made = static_cast<Component*>(component->ClassOf().create());
        component->_copy = made;
        made->_owner = copy;
        made->_enabled = component->_enabled;
        copy->_components.push_back(made);
    }
    copy->_children.reserve(_children.size());
    for (Object* child : _children) {
        Object* made = child->Copy();
        made->_parent = copy;
        copy->_children.push_back(made);
    }
    return copy;
}

void Object::FillCopy() const {
    for (Component* component : _components)
        if (auto* made = static_cast<Component*>(component->_copy)) {
            CloneFields(component->ClassOf(), made, component, CopyLink);
            made->OnCloned(*component);
        }
    for (Object* child : _children)
        child->FillCopy();
}

// A component destroyed after a clone would otherwise keep its old _copy, and FillCopy in the next
// clone would write into that.
void Object::ForgetCopy() const {
    _copy = nullptr;
    for (Component* component : _components)
        component->_copy = nullptr;
    for (Object* child : _children)
        child->ForgetCopy();
}

static void Describe(const Object& object, int depth, std::string& out) {
    out.append(size_t(depth) * 2, ' ');
    out += object.Name() + (object.ActiveSelf() ? "" : " (off)");
    for (Component* component : object.Components())
        out += std::string(" ") + component->ClassOf().name + component->Description();
    out += '\n';
    for (Object* child : object.Children())
        Describe(*child, depth + 1, out);
}

std::string Object::Tree() const {
    std::string out;
    Describe(*this, 0, out);
    return out;
}
