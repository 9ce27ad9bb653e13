#pragma once
#include "engine/scene/Object.h"

/// A name and its root objects, in order. A pointer to it stays good: an unloaded scene is empty, until one of its name is loaded
/// again.
class Scene {
public:
    const std::string& Name() const { return _name; }
    bool IsLoaded() const { return _root != nullptr; }
    std::span<Object* const> Roots() const { return _root ? _root->Children() : std::span<Object* const>(); }
    /// Searches the roots and what is below them, in order.
    template <class T> T* Find(bool inactiveToo = false) const {
        for (Object* root : Roots())
            if (T* found = root->GetInChildren<T>(inactiveToo))
                return found;
        return nullptr;
    }

private:
    friend class Object;
    friend struct SceneRunner;
    friend struct Scenes;
    std::string _name;
    Object* _root = nullptr;
};

struct Scenes {
    enum class Mode { Single, Additive };

    /// Makes the objects of the template `name`. Single: everything that isn't kept across loads is destroyed first.
    /// The scene's objects are there, and awake, when the task ends. Waits a frame at least.
    static Task<Scene*> Load(std::string name, Mode mode = Mode::Single);
    static void Unload(Scene* scene);
    static std::vector<Scene*> Loaded();
    static Scene* Find(std::string_view name);
    /// The roots that survive loads.
    static std::span<Object* const> Kept();
};

/// One step of the game for everybody, always in this order: input, tasks that are due, frame callbacks by phase, late callbacks,
/// animation, layout, drawing, post-render, end of the frame (ended tasks, then destruction).
namespace Frame {

enum class Stage { Input, Animation, Layout, Draw, PostRender, End, Count };

/// An engine folder's own work at a stage; those added first come first. Lives as long as the program.
void AddStep(Stage stage, void (*step)());
void Run(double seconds);
/// Runs a callback of an object; what it throws is logged with the object's path and ends that call alone.
void Guarded(const Referable& owner, const std::function<void()>& call);
/// Runs work that comes again in every frame, and would fail again: what it throws is logged the first time only.
void GuardedStep(const char* what, void (*step)());

/// At the end of this frame all tasks end and all objects are destroyed, those kept across loads too. Then `restart` runs.
void RequestReset(std::function<void()> restart);

}  // namespace Frame
