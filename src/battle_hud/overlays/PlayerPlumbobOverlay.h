#pragma once
#include "battle_hud/overlays/SquadPlumbobOverlay.h"

class AbilityCooldownTimer;
class AccountManager;
class Image;
class SquadMemberIcon;
class Unit;

/// The marker of one of the player's squads. A tap selects the squad, the next uses its leader's ability, and a drag aims that.
/// It is large while the ability is ready, and shows what the squad was ordered to do.
class PlayerPlumbobOverlay : public SquadPlumbobOverlay {
    OBJECT(PlayerPlumbobOverlay, SquadPlumbobOverlay)
public:
    void Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager) override;
    void OnReturnToPool() override;
    float CollisionRaidusGetter() const override;
    Vec2 GetSize() const override { return SizeOf(ShownLook().Owner()); }
    Object* CancelObject() const { return &_cancelGroup->Owner(); }

    void OnBeginDrag(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent&) override { _overCancelButton = false; }

protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnPointerDownEvent(const PointerEvent& event) override;
    void OnPointerUpEvent(const PointerEvent& event) override;
    void OnPointerEnterEvent(const PointerEvent&) override { _overCancelButton = true; }

private:
    void OnSquadLeaderChanged(Unit* leader);
    bool IsSelected() const;
    bool AreSeveralSelected() const;
    /// Nobody while he can't use the ability.
    Unit* ReadyCaster() const;

    const Widget& ShownLook() const;
    /// One of the three, or none.
    void ShowLook(const Widget* look);
    void ShowWithoutCaster();
    bool LiesClearOfUnits() const;
    void UpdateLook(const Unit& unit);
    void UpdateRecharge(const Unit& unit);
    void ShowAiming(const Unit& unit);
    void ShowResting(const Unit& unit);
    void UpdateOrderMarkers();

    Ref<Widget> _plumbobBig, _plumbobSmall, _plumbobBigTransparent, _cancelGroup;
    Ref<Object> _cancelHover, _plumbBigBG, _moveCommandIcon, _holdPositionGroup;
    std::vector<Ref<Widget>> _coloredObjects, _turnOnRaycastWhenNoWorldInput, _classColoredObjecst;
    Ref<SquadMemberIcon> _squadMemberIcon;
    Color _plumbbobSelectedColor, _plumbbobUnselectedColor, _healerColor, _dpsColor, _tankColor;
    Ref<AbilityCooldownTimer> _activeAbilityTimer;
    Ref<Image> _classIconFill;
    std::vector<Ref<Image>> _skillIcons;
    Vec3 _cancelButtonPositionAbility{0}, _cancelButtonPositionMovement{0};  // from its middle, y upwards

    AccountManager* _accountManager = nullptr;
    bool _ignoreFirstMouseUp = false;  // the release only ends the tap that selected
    bool _mouseDownOverThis = false, _overCancelButton = false;
};
