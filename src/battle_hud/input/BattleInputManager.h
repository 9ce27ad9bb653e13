#pragma once
#include "battle_hud/input/BaseInputManager.h"
#include "combat/ai/ICombatInteractable.h"
#include "combat/units/TargetRef.h"
#include "engine/base/Color.h"
#include <array>

class Ability;
class EncounterDirectorSquad;
class EncounterManager;
class Hazard;
class HazardManager;
class IActiveAbilityOwner;
class Line;
class NavMeshRenderer;
class Squad;
class UnitManager;
class UnitPostRender;
struct AbilityPayload;
struct Gradient;

/// The player's hand in a battle: it selects squads, sends them to a place or at an enemy, and aims their abilities. While a
/// finger is down it shows what lifting it would do.
class BattleInputManager : public BaseInputManager {
    OBJECT(BattleInputManager, BaseInputManager)
public:
    using Squads = std::vector<std::shared_ptr<Squad>>;

    // The player has given an order.
    Signal<FocusRef> OnFocusOnInteractable;
    Signal<> OnGaveActiveAbilityCommand, OnGaveSquadMoveCommand;
    Signal<const Squads&> OnSquadSelectionChanged;

    bool Autoplay = false;
    Squads MultiSelectedSquads;
    std::shared_ptr<EncounterDirectorSquad> SpecialSelectedSquad;

    void OnBattleStart(Camera* camera);
    void OnBattleEnd();
    bool InputAllowed() const;

    void OnTapDown(Vec2 position, int fingerId) override;
    void OnTapUp(Vec2 position, int fingerId) override;
    /// The finger is giving an order, and overlays keep out of its way.
    bool IsInteractingWithWorld() const;
    bool IsHoveringOver(const ICombatInteractable* interactable) const;

    /// The director's, or else the first; perhaps none.
    IActiveAbilityOwner* SelectedSquad() const;
    bool IsSquadSingleSelected(const Squad* squad) const;
    /// Whoever replaces a selection with one of these two deselects first.
    void SelectSquad(std::shared_ptr<Squad> squad) { MultiSelectSquads({std::move(squad)}); }
    void MultiSelectSquads(Squads squads);
    void SelectSpecialSquad(std::shared_ptr<EncounterDirectorSquad> squad);
    /// Ends every drag and preview too.
    void DeselectSquad();
    void EnableWalkableAreaVisual(bool enable) const;

    bool IsDraggingAbility() const { return _isAbilityDragging; }
    const std::shared_ptr<Ability>& DraggingAbility() const { return _draggingAbility; }
    /// For the selected squad.
    void SetIsDraggingAbility(bool value, std::shared_ptr<Ability> ability, Unit* caster);
    /// Whether the dragged ability has something to act on there.
    bool CanActivateAbility(Vec2 position);
    bool IsOverCancelButton(Vec2 position) const;

private:
    /// What a finger finds while it gives an order.
    struct Hover {
        FocusRef Target;
        bool IsOwnSquad = false, IsPlayerUnit = false;
    };

    void TrySelectSquad(Vec2 position);
    bool IsOtherFinger(int fingerId) const;
    void ForgetPress();
    /// The squad that is to be selected next, if any.
    std::shared_ptr<Squad> Release(Vec2 position);
    void UpdateSelectedSquads(Vec2 position, bool isFirstFrame);
    void UpdateMoveDrag(Vec2 position);
    Hover HoverAt(Vec2 position) const;
    bool IsValidHover(const Unit& enemy) const;
    FocusRef TargetOnGround(Vec3 ground) const;
    void SetPreviewTarget(FocusRef target);
    void OnHazardDeregistered(std::shared_ptr<Hazard> hazard);
    void OnUnitDeath();
    void ShowOrderLines(std::optional<Vec3> ground) const;
    void HideFocusSelection() const;
    void GrowOrderRing(Vec3 ground);
    void ResetOrderRing();
    bool IsHoldOrder() const { return _positionOrderTimeDown >= _positionOrderHoldTimeThreshold; }
    void OnPostRender();
    void DrawOrderRing() const;

    // Each answers whether the selection has done its work.
    bool CompleteDrag(Vec2 position);
    bool OrderFocus(FocusRef target, std::optional<Vec3> ground);
    bool OrderMove(Vec3 ground);
    void OrderAbility(Vec2 position);

    void BeginAbilityDrag();
    void EndAbilityDrag();
    void UpdateAbilityDrag(Vec2 position);
    void HighlightTargetableUnits() const;
    void TintGround() const;
    void ShowRangeRing();
    void ClearAbilityPreview();
    void ShowAimLines(Vec2 position, std::vector<Vec3> marked);
    void ShowPreviewLines(const Gradient& gradient, const std::vector<Vec3>& positions);
    bool DrawAbilityAreas() const;
    Vec3 WithinAbilityRange(Vec3 point) const;
    /// Where the area would lie for a finger on this ground. It may detach the area from the caster.
    Vec3 AimArea(Vec3 ground);
    std::vector<TargetRef> GetAimedTargets(Vec2 position, Vec3& mainTargetPosition) const;
    std::vector<Unit*> GetAffectedUnits(Vec2 position);
    std::optional<std::vector<TargetRef>> GetTargetingData(Vec2 position);

    Color _walkableAreaMaterial, _abilityEnemyTargetingMaterial, _abilityAllyTargetingMaterial, _abilityTargetingMaterial;
    float _positionOrderStartRadius = 1, _positionOrderEndRadius = 1;
    float _positionOrderLerpDuration = 1, _positionOrderHoldTimeThreshold = 1;  // seconds of the slowed battle
    Color _holdFocusColor, _moveFocusColor;

    UnitManager* _unitManager = nullptr;
    HazardManager* _hazardManager = nullptr;
    UnitPostRender* _postRender = nullptr;
    Ref<NavMeshRenderer> _navMeshRenderer;

    std::optional<Vec2> _startDownPosition;
    std::optional<float> _holdTime;     // none once it drags
    bool _ignorePointerEvents = false;  // this press has only selected, so far
    bool _isMoveDragging = false, _isAbilityDragging = false;
    FocusRef _previewTargetInteractable;
    std::optional<Vec3> _previewTargetGroundPos;
    float _positionOrderRadiusLerp = 0, _positionOrderTimeDown = 0;

    std::shared_ptr<Ability> _draggingAbility;
    Ref<Unit> _draggingAbilityCaster;
    std::vector<Ref<Unit>> _previewAbilityTargets;
    Ref<Object> _abilityRangeTargetFx;
    std::array<Ref<Line>, 8> _abilityLinePreviewFx;
    std::vector<Vec3> _previewRenderTargetPosition;
    std::vector<const AbilityPayload*> _previewRenderShapeData;
    bool _previewDoRenderPreviewShapeData = false;
    bool _hoveredOverCancelButton = false;
    int _numTimesDraggedAwayFromCancelButton = 0;
    bool _detatchedSelfAoe = false;  // the caster would dash to where his area begins
};
