#pragma once
#include "engine/canvas/Pointer.h"

class BattleInputManager;

/// Something small on the canvas that follows a thing in the battle. It stands `at="bottom"` of the PlumbobPanel's content.
class AbstractPlumbobOverlay : public Component, public PointerTarget {
    OBJECT(AbstractPlumbobOverlay, Component)
public:
    float CollisionRadius = 0;  // canvas units
    int SortPriority = 0;       // lower is older, and pushes the younger aside

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    bool TakesDrags() const override { return true; }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent&) override { _inputDrag = false; }

    virtual float CollisionRaidusGetter() const { return CollisionRadius; }
    virtual void OnReturnToPool() {}
    virtual Vec2 GetSize() const { return SizeOf(Owner()); }
    virtual void EnableHighlight(bool) {}
    /// Without one it stays where it is.
    virtual std::optional<Vec3> GetDesiredWorldPosition() const = 0;

    /// Unless it is forced, it gets there by real time.
    void SetScale(Vec3 scale, bool forceScaleImmediately);
    float DesiredScale() const { return _desiredScale.x; }
    Vec3 LocalScale() const { return _localScale; }
    /// Of its foot, in canvas units from the lower left corner.
    Vec2 LocalPosition() const { return _localPosition; }
    void SetLocalPosition(Vec2 position, float canvasWidth);

protected:
    void Init(BattleInputManager* battleInputManager);
    void OnFrame() override;
    virtual void OnPointerUpEvent(const PointerEvent&) {}
    virtual void OnPointerDownEvent(const PointerEvent&) {}
    virtual void OnPointerEnterEvent(const PointerEvent&) {}
    static Vec2 SizeOf(const Object& widget);

    bool _allowInteraction = false, _inputDrag = false;
    std::optional<PointerEvent> _lastPointerEvent;
    BattleInputManager* _battleInputManager = nullptr;

private:
    void ShowPlaceAndScale();

    Widget* _widget = nullptr;
    Vec3 _desiredScale{1}, _localScale{1};
    Vec2 _localPosition{0, 0}, _move{0, 0};
};
