/*
 * Carries objects and scenes through their lives and runs the engine's frame. Waking calls the
 * first callbacks and queues the components; the next StartNewComponents enters them in the lists
 * for frame callbacks and starts them. Destroying marks and detaches a tree and queues it.
 * Burying, at the end of a frame or in a load, gives the last callbacks, and the memory goes once
 * no task reads it. The queues, lists and roots are static and have no lock, so calls belong on
 * one thread.
 */
#include "engine/scene/Scene.h"
#include "engine/base/Time.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/SceneRunner.h"
#include <chrono>
#include <deque>
#include <set>
#ifdef __GLIBC__
#include <malloc.h>
#endif

// A deque, so that adding a scene leaves pointers to the others good.
static std::deque<Scene> AllScenes;
static std::vector<Scene*> LoadedScenes;
static Object *CurrentSceneRoot = nullptr, *KeptObjects = nullptr;
static std::vector<Object*> Destroyed;
static std::vector<Object*> Buried;  // those that a task still reads
struct Remains {
    Object* object;
    int loads;  // that it still lives through
};
static std::vector<Remains> KeptRemains;
static bool InsideLoad = false;

// Callbacks: a class that has none finds out at its first call, in Component::OnFrame, and isn't registered again.
enum { LACKS_FRAME = 1, LACKS_LATE_FRAME = 2 };
struct FrameList {
    int phase;
    std::vector<Component*> components;  // with gaps, closed after each frame
    bool gaps = false;
};
static std::vector<std::unique_ptr<FrameList>> FrameLists;
static FrameList LateList{0, {}};
static std::vector<Ref<Component>> NewComponents;  // as often as they woke; some sleep again
static std::vector<Ref<Component>> Unstarted;

Object* SceneRunner::NewRoot() {
    auto* root = new Object;
    root->_isSceneRoot = true;
    return root;
}

Object* SceneRunner::NewAsleep(std::string name, Object* parent) {
    auto* object = new Object;
    object->_name = std::move(name);
    if (parent)
        object->AttachTo(parent);
    return object;
}

Pattern SceneRunner::TakeOut(Object& object) {
    object.Detach();
    object._parent = nullptr;
    return Pattern(&object);
}

void SceneRunner::Place(Object& tree, Object* parent, const std::function<void(Object&)>& prepare) {
    if (prepare)
        prepare(tree);
    // The tree joins its parent before watchers hear of it and wakes last, so OnCreated finds it
    // in place. Without a parent it goes under the current scene's root.
    tree.AttachTo(parent ? parent : CurrentRoot());
    TreeChanged(tree);
    tree.UpdateAwake();
}

void SceneRunner::Delete(Object* tree) { delete tree; }

Object* SceneRunner::KeptRoot() {
    if (!KeptObjects)
        KeptObjects = NewRoot();
    return KeptObjects;
}

// An unloaded record of this name is used again, so old pointers to it show the new scene. While
// "A" is loaded, a second "A" gets its own record.
Scene* SceneRunner::BeginScene(const std::string& name) {
    auto known = std::ranges::find_if(AllScenes, [&](const Scene& scene) { return !scene.IsLoaded() && scene._name == name; });
    Scene& scene = known != AllScenes.end() ? *known : AllScenes.emplace_back();
    scene._name = name;
    scene._root = NewRoot();
    return LoadedScenes.emplace_back(&scene);
}

// Callers take the scene out of LoadedScenes first. The root goes straight to Destroyed because it
// hangs under no parent.
void SceneRunner::EndScene(Scene& scene) {
    scene._root->DestroyChildren();
    Destroyed.push_back(std::exchange(scene._root, nullptr));
}

/// Before the first scene, objects belong to one without a name.
Object* SceneRunner::CurrentRoot() {
    if (!CurrentSceneRoot)
        CurrentSceneRoot = BeginScene("")->_root;
    return CurrentSceneRoot;
}

void Frame::Guarded(const Referable& owner, const std::function<void()>& call) {
    try {
        call();
    } catch (const std::exception&) {
        Log::Unhandled(owner.Path());
    }
}

// Only gathers, parents before children, and calls nothing of the components' own, so the lists
// hold still. The first callback then finds the whole tree marked awake.
void SceneRunner::CollectToWake(Object& object, std::vector<Component*>& components) {
    object._awake = true;
    for (Component* component : object._components)
        if (component->_enabled && !component->IsDestroyed())
            components.push_back(component);
    for (Object* child : object._children)
        if (child->_active && !child->_awake)
            CollectToWake(*child, components);
}

/// A callback may switch the object on again, or move a child elsewhere.
void SceneRunner::PutToSleep(Object& object) {
    object._awake = false;
    for (size_t i = 0; i < object._components.size() && !object._awake; i++)
        Disable(*object._components[i]);
    for (Object* child : std::vector<Object*>(object._children))
        child->UpdateAwake();
}

// With components A and B the calls are OnCreated of A, of B, then OnEnabled of A, of B. Each is
// tested again just before its call.
void SceneRunner::Wake(Object& object) {
    std::vector<Component*> components;
    CollectToWake(object, components);
    // All are created before any is enabled. A callback may destroy or switch off others that are still to come.
    std::vector<Ref<Component>> waking(components.begin(), components.end());
    for (const Ref<Component>& component : waking)
        if (component && component->_owner->_awake && component->_enabled && !component->_created) {
            component->_created = true;
            Frame::Guarded(*component, [&] { component->OnCreated(); });
        }
    for (const Ref<Component>& component : waking)
        if (component && component->_owner->_awake && component->_enabled)
            Enable(*component);
}

// OnCreated comes even if the component is switched off. Afterwards its state is asked anew, as
// the callback may have changed it.
void SceneRunner::Wake(Component& component) {
    if (!component._created) {
        component._created = true;
        Frame::Guarded(component, [&] { component.OnCreated(); });
    }
    if (component._enabled && component._owner->_awake && !component.IsDestroyed())
        Enable(component);
}

// _running is set before the callback, so enabling again from within it does nothing. Frame
// callbacks wait for the next StartNewComponents.
void SceneRunner::Enable(Component& component) {
    if (component._running)
        return;
    component._running = true;
    NewComponents.emplace_back(&component);
    Frame::Guarded(component, [&] { component.OnEnabled(); });
}

// Leaves a gap instead of erasing, since places are indexes and a loop may be in this list. When B
// leaves [A, B, C], it becomes [A, null, C] and C keeps 2; RunCallbacks later closes it to [A, C]
// and gives C 1. A place of -1 means not registered.
static void Unregister(FrameList& list, int& place) {
    if (place < 0)
        return;
    list.components[size_t(place)] = nullptr;
    list.gaps = true;
    place = -1;
}

// Keeps the lists in ascending phase, the order they run in. With lists for 0 and 10, phase 5
// finds 10 first and goes in before it.
static FrameList& ListOf(int phase) {
    auto at = std::find_if(FrameLists.begin(), FrameLists.end(), [&](auto& list) { return list->phase >= phase; });
    if (at == FrameLists.end() || (*at)->phase != phase)
        at = FrameLists.insert(at, std::make_unique<FrameList>(FrameList{phase, {}}));
    return **at;
}

// The place is an index in the list of the component's phase, so FramePhase must answer the same
// while it is registered.
void SceneRunner::LeaveFrames(Component& component) {
    if (component._framePlace >= 0)
        Unregister(ListOf(component.FramePhase()), component._framePlace);
    Unregister(LateList, component._lateFramePlace);
}

void SceneRunner::Disable(Component& component) {
    if (!component._running)
        return component.StopRoutines();  // those that began while it was waking
    // Cleared before OnDisabled, so a nested Disable doesn't call it twice.
    component._running = false;
    LeaveFrames(component);
    component.StopRoutines();
    Frame::Guarded(component, [&] { component.OnDisabled(); });
}

/// Those that woke since the last frame begin theirs now.
void SceneRunner::StartNewComponents() {
    // A component that woke, slept and woke again is here twice; once it has a place, its second
    // entry is skipped. What OnStarted wakes goes into the emptied queue, for the next frame.
    for (const Ref<Component>& woken : std::exchange(NewComponents, {})) {
        Component* component = woken.Get();
        if (!component || !component->_running || component->_framePlace >= 0 || component->_lateFramePlace >= 0)
            continue;
        uint32_t lacks = component->ClassOf().notes;
        if (!component->_started)
            Unstarted.emplace_back(component);
        if (!(lacks & LACKS_FRAME)) {
            FrameList& list = ListOf(component->FramePhase());
            component->_framePlace = int(list.components.size());
            list.components.push_back(component);
        }
        if (!(lacks & LACKS_LATE_FRAME)) {
            component->_lateFramePlace = int(LateList.components.size());
            LateList.components.push_back(component);
        }
    }
    // Starts come after all registrations. A component that fell asleep is dropped here, but its
    // next waking brings it back, as _started is still false.
    for (const Ref<Component>& component : std::exchange(Unstarted, {}))
        if (component && component->_running && !component->_started) {
            component->_started = true;
            Frame::Guarded(*component, [&] { component->OnStarted(); });
        }
}

// An override must not call this: it would mark its whole class as lacking the callback and take
// the component out of its list.
void Component::OnFrame() {
    ClassOf().notes |= LACKS_FRAME;
    Unregister(ListOf(FramePhase()), _framePlace);
}
void Component::OnLateFrame() {
    ClassOf().notes |= LACKS_LATE_FRAME;
    Unregister(LateList, _lateFramePlace);
}

void SceneRunner::RunCallbacks(bool late) {
    auto run = [late](FrameList& list) {
        size_t count = list.components.size();
        // The try stands around the inner loop, so it is entered anew only after a throw. If the
        // component at 3 of 10 throws, the loop goes on at 4.
        for (size_t i = 0; i < count;) {
            try {
                for (; i < count; i++)
                    if (Component* component = list.components[i])
                        late ? component->OnLateFrame() : component->OnFrame();
            } catch (const std::exception&) {
                Component* component = list.components[i++];
                Log::Unhandled(component ? component->Path() : "a frame callback");
            }
        }
        if (list.gaps) {
            std::erase(list.components, nullptr);
            for (size_t i = 0; i < list.components.size(); i++)
                (late ? list.components[i]->_lateFramePlace : list.components[i]->_framePlace) = int(i);
            list.gaps = false;
        }
    };
    if (late)
        run(LateList);
    else
        for (size_t i = 0; i < FrameLists.size(); i++)
            run(*FrameLists[i]);
}

// Frame callbacks end at once for the whole tree, even within the current frame. _running stays as
// it is, so that Disable, called from Bury, still calls OnDisabled.
void SceneRunner::MarkDestroyed(Object& object) {
    object.MarkDestroyed();
    for (Component* component : object._components) {
        component->MarkDestroyed();
        LeaveFrames(*component);
    }
    for (Object* child : object._children)
        MarkDestroyed(*child);
}

void SceneRunner::StopRoutines(Object& object) {
    for (size_t i = 0; i < object._components.size(); i++)  // a guard that unwinds may add to both lists
        object._components[i]->StopRoutines();
    for (size_t i = 0; i < object._children.size(); i++)
        StopRoutines(*object._children[i]);
}

// Marked first, so code that runs while routines stop already finds the tree destroyed. Watchers
// are told while it still hangs in its place.
void SceneRunner::Destroy(Object& object) {
    MarkDestroyed(object);
    StopRoutines(object);
    TreeChanged(object);
    object.Detach();
    Destroyed.push_back(&object);
}

int SceneRunner::RunningTasks(const Object& object) {
    int count = object.Referable::RunningTasks;
    for (Component* component : object._components)
        count += component->RunningTasks;
    for (Object* child : object._children)
        count += RunningTasks(*child);
    return count;
}

bool SceneRunner::LeavesRemains(const Object& object) {
    return std::any_of(object._components.begin(), object._components.end(),
                       [](Component* component) { return component->LeavesRemains(); }) ||
           std::any_of(object._children.begin(), object._children.end(), [](Object* child) { return LeavesRemains(*child); });
}

/// The last callbacks, which may still add components and children.
void SceneRunner::Bury(Object& object) {
    // Marked here too, because scene roots and children added by a last callback haven't gone
    // through Destroy.
    object.MarkDestroyed();
    object._awake = false;
    for (size_t i = 0; i < object._components.size(); i++) {
        Component* component = object._components[i];
        Disable(*component);
        if (std::exchange(component->_created, false))
            Frame::Guarded(*component, [&] { component->OnDestroyed(); });
    }
    for (size_t i = 0; i < object._children.size(); i++)
        Bury(*object._children[i]);
}

void SceneRunner::BuryDestroyed() {
    for (size_t i = 0; i < Destroyed.size(); i++) {  // the last callbacks may destroy more
        Object& object = *Destroyed[i];
        // Asked before the last callbacks run. Remains from inside a load get 2: the next single
        // load takes them to 1 and the one after buries them. Those from outside get 1 and go at
        // the next.
        bool remains = LeavesRemains(object);
        Bury(object);
        if (remains)
            KeptRemains.push_back({&object, InsideLoad ? 2 : 1});
        else
            Buried.push_back(&object);
    }
    Destroyed.clear();
    FreeBuried();
}

/// What is kept for a task, or as remains, may outlast its parent's memory. It stays where it stood in the world.
void SceneRunner::ForgetDestroyedParent(Object& object) {
    if (!object._parent || !object._parent->IsDestroyed())
        return;
    // Must come before the parent is cleared. A child at x 5 under a parent at x 10, without
    // rotation or scale, gets 15.
    object.SetLocal(Transform::From(object.World()));
    object._parent = nullptr;
}

void SceneRunner::FreeBuried() {
    // Trees with running tasks go to the front and wait for a later call. If A, B and C have 0, 1
    // and 0 tasks, the order becomes B, A, C, and A and C are deleted.
    auto unread = std::stable_partition(Buried.begin(), Buried.end(), [](Object* object) { return RunningTasks(*object) > 0; });
    if (unread == Buried.end())
        return;
    // Parents are let go before the first delete, because IsDestroyed is asked of the parent
    // itself.
    std::for_each(Buried.begin(), unread, [](Object* object) { ForgetDestroyedParent(*object); });
    for (const Remains& remains : KeptRemains)
        ForgetDestroyedParent(*remains.object);
    std::for_each(unread, Buried.end(), [](Object* object) { delete object; });
    Buried.erase(unread, Buried.end());
}

// These have had their last callbacks. They only move to Buried here; a FreeBuried must follow to
// release them.
void SceneRunner::BuryRemains(bool all) {
    for (Remains& remains : KeptRemains)
        if (--remains.loads <= 0 || all)
            Buried.push_back(std::exchange(remains.object, nullptr));
    std::erase_if(KeptRemains, [](const Remains& remains) { return !remains.object; });
}

static std::vector<void (*)(Object&)> TreeWatchers;
void SceneRunner::WatchTree(void (*watcher)(Object&)) { TreeWatchers.push_back(watcher); }
void SceneRunner::TreeChanged(Object& object) {
    for (auto watcher : TreeWatchers)
        watcher(object);
}

void SceneRunner::SizeChanged(Object& object) {
    for (const Ref<Component>& component : std::vector<Ref<Component>>(object._components.begin(), object._components.end()))
        if (component && component->_running)
            Frame::Guarded(*component, [&] { component->OnSizeChanged(); });
}

/// What the last scenes have left lies between what is still needed, where the library would keep it. Asking for memory anew
/// costs time, so where scenes follow one another quickly they may leave it there.
static void ReturnFreedMemory() {
#ifdef __GLIBC__
    // Set at the first call, which therefore trims nothing. With loads at 0, 3, 6 and 9 seconds,
    // only the one at 6 trims.
    static auto returned = std::chrono::steady_clock::now();
    if (const auto now = std::chrono::steady_clock::now(); now - returned > std::chrono::seconds(5)) {
        returned = now;
        malloc_trim(0);
    }
#endif
}

Task<Scene*> Scenes::Load(std::string name, Mode mode) {
    co_await NextFrame();
    Templates::PatternOf(name);  // fails before anything is destroyed
    if (mode == Mode::Single) {
        InsideLoad = true;
        for (Scene* scene : std::exchange(LoadedScenes, {}))
            SceneRunner::EndScene(*scene);
        CurrentSceneRoot = nullptr;
        // Comes before BuryDestroyed, so that what this load leaves isn't counted down at once,
        // and so that the FreeBuried in there can release what ran out here.
        SceneRunner::BuryRemains(false);
        SceneRunner::BuryDestroyed();
        InsideLoad = false;
        Templates::ForgetOldPatterns();
    }
    Scene* scene = SceneRunner::BeginScene(name);
    // Objects made without a parent during the building land in the new scene. An additive load
    // then gives the place back, unless there was no current scene before.
    Object* before = std::exchange(CurrentSceneRoot, scene->_root);
    Templates::Instantiate(name, scene->_root);
    if (mode == Mode::Additive && before)
        CurrentSceneRoot = before;
    if (mode == Mode::Single)
        ReturnFreedMemory();
    co_return scene;
}

void Scenes::Unload(Scene* scene) {
    if (!std::erase(LoadedScenes, scene))
        return;
    // Compared before EndScene, which clears _root. With A current and B also loaded, unloading A
    // makes B current.
    if (CurrentSceneRoot == scene->_root)
        CurrentSceneRoot = nullptr;
    SceneRunner::EndScene(*scene);
    if (!CurrentSceneRoot && !LoadedScenes.empty())
        CurrentSceneRoot = LoadedScenes.front()->_root;
}

std::vector<Scene*> Scenes::Loaded() { return LoadedScenes; }

Scene* Scenes::Find(std::string_view name) {
    for (Scene* scene : LoadedScenes)
        if (scene->_name == name)
            return scene;
    return nullptr;
}

std::span<Object* const> Scenes::Kept() { return SceneRunner::KeptRoot()->Children(); }

namespace Frame {

static std::vector<void (*)()> Steps[int(Stage::Count)];
static std::function<void()> Restart;
static std::set<std::string> LoggedFailures;
static bool ResetAsked = false;

void AddStep(Stage stage, void (*step)()) { Steps[int(stage)].push_back(step); }

void GuardedStep(const char* what, void (*step)()) {
    try {
        step();
    } catch (const std::exception&) {
        // The key is the exception's text alone: two steps that fail with the same text give one
        // log entry, until Reset clears the set.
        if (LoggedFailures.insert(Log::CurrentException()).second)
            Log::Unhandled(what);
    }
}

static void RunSteps(Stage stage) {
    for (auto step : Steps[int(stage)])
        GuardedStep("the frame", step);
}

void Run(double seconds) {
    Time::Advance(seconds);
    RunSteps(Stage::Input);
    Tasks::RunDue();
    // After the tasks, so what they wake gets its first OnFrame in this frame. What wakes during
    // the callbacks waits for the next.
    SceneRunner::StartNewComponents();
    SceneRunner::RunCallbacks(false);
    SceneRunner::RunCallbacks(true);
    RunSteps(Stage::Animation);
    RunSteps(Stage::Layout);
    RunSteps(Stage::Draw);
    RunSteps(Stage::PostRender);
    Tasks::RunEndOfFrame();
    RunSteps(Stage::End);
    SceneRunner::BuryDestroyed();
    if (ResetAsked)
        SceneRunner::Reset();
}

void RequestReset(std::function<void()> restart) {
    ResetAsked = true;
    Restart = std::move(restart);
}

}  // namespace Frame

void SceneRunner::Reset() {
    Frame::ResetAsked = false;
    Frame::LoggedFailures.clear();
    // Taken out before any callback runs, so a reset asked for meanwhile stays noted for the end
    // of the next frame.
    auto restart = std::exchange(Frame::Restart, {});
    Tasks::CancelAll();
    for (int round = 0; round < 2; round++) {  // the last callbacks may make new objects
        for (Scene* scene : std::exchange(LoadedScenes, {}))
            EndScene(*scene);
        CurrentSceneRoot = nullptr;
        if (KeptObjects) {
            KeptObjects->DestroyChildren();
            Destroyed.push_back(std::exchange(KeptObjects, nullptr));
        }
        BuryDestroyed();
        Tasks::CancelAll();
    }
    // Ending the tasks of the last round may have destroyed more.
    BuryDestroyed();
    BuryRemains(true);
    FreeBuried();
    Time::SetScale(1);
    if (Tasks::Running() > 0)
        Log::Error("{0} tasks outlived the reset", Tasks::Running());
    if (size_t left = LoadedScenes.size() + Buried.size() + (KeptObjects ? KeptObjects->Children().size() : 0))
        Log::Error("{0} trees of objects outlived the reset", left);
    if (restart)
        restart();
}
