#pragma once
#include "battle_hud/panels/DoubleTap.h"
#include "engine/canvas/Controls.h"

class Ability;
class AbilityCooldownTimer;
class BattleInputManager;
class EncounterManager;
class PvpAbilityCostGroup;
class Unit;
struct GodAbilityData;

/// The button of an epic ability, of a leader's, or of the battle's own. A drag aims it, a double tap uses it in place.
class GodAbilityGroup : public Component, public PointerTarget {
    OBJECT(GodAbilityGroup, Component)
public:
    void Setup(Unit* unit, bool useEpicAbility);
    void Clear() { _doubleTap.Forget(); }
    void OnAbiltyChanged();
    /// Where its picture rests, in pixels.
    Vec2 ButtonPos() const;

    bool TakesDrags() const override { return true; }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override { _cancelHighlight->SetActive(false); }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    std::shared_ptr<Ability> GetAbility() const;
    bool IsDirector() const;
    bool IsSquadBusy() const;
    bool CanUseAbility() const;
    bool IsUsedUp() const;
    bool IsSideSelected() const;
    bool CastInPlace();
    void OnParameterChanged(const std::string& name, int value);
    void FollowFinger();
    void ShowAtRest(bool isCancel);

    Ref<Button> _mainButton;
    Ref<Object> _activeAbilityGroup, _cancelGroup, _cancelHighlight, _usagesGroup, _disabledGroup, _ccDisabledGroup;
    std::vector<Ref<Image>> _activeAbilityIcons;
    Ref<AbilityCooldownTimer> _abilityCooldownTimer;
    Ref<Text> _usagesCount;
    Optional<Text> _abilityName;
    Ref<Widget> _dragIcon;
    Ref<Image> _manaFillBar;
    Optional<PvpAbilityCostGroup> _manaCostGroupMet;  // the price, in the arena

    BattleInputManager* _battleInputManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    DoubleTap _doubleTap;
    Vec2 _originalDragIconPos{0};
    std::optional<PointerEvent> _lastPointerEvent;
    const GodAbilityData* _godAbilityData = nullptr;  // if its uses are counted
    Ref<Unit> _unit;
    bool _useEpicAbility = false;
};
