#pragma once
#include "engine/base/Ref.h"
#include "engine/base/Task.h"

class Object;

/// What an object does or shows. Its callbacks come in the order in which they stand here; an inactive one gets none but
/// OnDestroyed.
class Component : public Referable {
public:
    static const Class _classTable;
    virtual const Class& ClassOf() const = 0;

    Object& Owner() const { return *_owner; }
    std::string Path() const override;
    /// What it shows, for the tree as text.
    virtual std::string Description() const { return {}; }

    /// The component's own switch. Off, it gets no callbacks while its object lives on.
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool ActiveAndEnabled() const { return _running; }

    // Its object's, since most code holds components.
    bool Active() const;
    void SetActive(bool active);
    void Destroy();
    void MoveToFirst();
    void MoveToLast();

    /// Ends when this component is switched off or destroyed, or by the handle.
    Routine StartRoutine(TaskBase task);

protected:
    virtual void OnCreated() {}  // once, at the first activation, after all fields are filled
    virtual void OnEnabled() {}
    virtual void OnStarted() {}  // once, before the first OnFrame

private:
    // To be overridden, never called: a class that gets here is taken to have no such callback, and isn't asked again.
    virtual void OnFrame();
    virtual void OnLateFrame();  // after everyone's OnFrame

protected:
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}  // only when OnCreated was called

    /// The frame's layout gave the widget on its object another size. What this changes is laid out in the same frame.
    virtual void OnSizeChanged() {}

    /// When OnFrame is called among the others: lower numbers first. The game names its phases.
    virtual int FramePhase() const { return 100; }
    /// What was destroyed stays readable until the next scene load, or the one after when a load destroyed it.
    virtual bool LeavesRemains() const { return false; }
    /// A copy is being made: take over what the field table doesn't name.
    virtual void OnCloned(const Component&) {}

private:
    friend class Object;
    friend struct SceneRunner;
    void StopRoutines();

    Object* _owner = nullptr;
    std::vector<Routine> _routines;
    int _framePlace = -1, _lateFramePlace = -1;
    bool _enabled = true, _created = false, _started = false, _running = false;
};
