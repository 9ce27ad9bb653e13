#pragma once
#include "engine/scene/Pattern.h"

/// What runs behind scenes, objects and components. Nobody outside this folder needs it.
struct SceneRunner {
    static class Scene* BeginScene(const std::string& name);
    static void EndScene(Scene& scene);
    static Object* CurrentRoot();
    static Object* KeptRoot();
    static Object* NewRoot();
    /// Under a parent that sleeps, or under none.
    static Object* NewAsleep(std::string name, Object* parent);
    /// Out of the sleeping tree that it was built in.
    static Pattern TakeOut(Object& object);
    /// A sleeping tree that has no parent yet. `prepare` runs before it wakes.
    static void Place(Object& tree, Object* parent, const std::function<void(Object&)>& prepare);
    static void Delete(Object* tree);
    static void WatchTree(void (*watcher)(Object& object));

    static void PutToSleep(Object& object);
    static void Wake(Object& object);
    static void Wake(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void Destroy(Object& object);
    /// Somewhere at or below this object something was added, moved, shown or hidden.
    static void TreeChanged(Object& object);
    /// Tells those components that are running, and still are when their turn comes.
    static void SizeChanged(Object& object);

    static void RunCallbacks(bool late);
    static void StartNewComponents();
    static void BuryDestroyed();
    /// Those whose last load has come, or all.
    static void BuryRemains(bool all);
    static void Reset();

private:
    static void CollectToWake(Object& object, std::vector<Component*>& components);
    static void LeaveFrames(Component& component);
    static void MarkDestroyed(Object& object);
    static void StopRoutines(Object& object);
    static int RunningTasks(const Object& object);
    static bool LeavesRemains(const Object& object);
    static void Bury(Object& object);
    static void ForgetDestroyedParent(Object& object);
    static void FreeBuried();
};
