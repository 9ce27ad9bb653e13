/*
 * Joins what a squad's card shows with the input that it takes. Its owner binds a squad by Init,
 * lets go of it by Clear and passes the selection in, while leader changes and aiming are followed
 * by the card itself.
 */
#pragma once
#include "battle_hud/panels/DoubleTap.h"
#include "engine/canvas/Controls.h"

class AbilityCooldownTimer;
class AbilityIcon;
class BattleInputManager;
class GodAbilityGroup;
class Squad;
class SquadMemberStatusElement;
class Unit;

/// A squad's card. A tap selects the squad, a double tap uses its leader's ability where it stands, a drag aims that.
class SquadStatusElement : public Component, public PointerTarget {
    OBJECT(SquadStatusElement, Component)
public:
    void Init(std::shared_ptr<::Squad> squad);
    void Clear();
    // Null while the card is unbound. The class is written ::Squad in here because this method
    // hides its name.
    const std::shared_ptr<::Squad>& Squad() const { return _squad; }
    bool Selected() const { return _selected; }
    void SetSelected(bool selected);

    bool TakesDrags() const override { return true; }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    // Lights up only if the squad's ability is being aimed as the pointer comes in.
    void OnPointerEnter(const PointerEvent&) override { _cancelHighlight->SetActive(IsAiming()); }
    void OnPointerExit(const PointerEvent&) override { _cancelHighlight->SetActive(false); }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnLeaderChanged(Unit* leader);
    void ShowMembers(Unit* leader);
    void ShowLeaderAbility(const Unit* leader);
    void ShowEpicAbility();
    void OnClick();
    bool IsAiming() const;

    std::vector<Ref<SquadMemberStatusElement>> _squadMembers;  // the first shows the leader
    Ref<Button> _button;
    Ref<GodAbilityGroup> _epicAbilityGroup;
    Ref<Object> _activeAbilityGroup;
    Ref<AbilityIcon> _activeAbilityIcon;
    Ref<AbilityCooldownTimer> _abilityCooldownTimer;
    Optional<Text> _abilityName, _abilityDescription, _formationName;
    Ref<Object> _formationGroup, _cancelGroup, _cancelHighlight;
    Ref<Image> _formationIcon;

    std::shared_ptr<::Squad> _squad;
    // Filled by Init and kept by Clear, so a use of it has to follow a test of _squad.
    BattleInputManager* _battleInputManager = nullptr;
    DoubleTap _doubleTap;
    // _selected outlasts a change of leader; _inputDrag marks a drag that began while input was
    // allowed.
    bool _selected = false, _inputDrag = false;
};
