/*
 * Runs the marker of a player's squad, from touch to display. Pointer events set a few flags and
 * tell the BattleInputManager to select, drag or deselect; OnFrame then reads that state and
 * redraws the marker from it. One of three looks is shown, and on top of it either the aiming or
 * the resting display. The flags decide what a release means, so a press and its release must be
 * read together. The squad's event for a new caster refreshes the ability's icon, timer and
 * colours.
 */
#include "battle_hud/overlays/PlayerPlumbobOverlay.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/CanvasUtility.h"
#include "assets/LayerUtility.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/panels/AbilityCooldownTimer.h"
#include "battle_hud/panels/SquadMemberIcon.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/Squad.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "engine/canvas/Image.h"
#include "engine/device/Input.h"
#include "engine/physics/Collider.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "services/ServiceLocator.h"

FIELDS(PlayerPlumbobOverlay, _plumbobBig, _plumbobSmall, _plumbobBigTransparent, _cancelGroup, _cancelHover, _plumbBigBG,
       _coloredObjects, _turnOnRaycastWhenNoWorldInput, _squadMemberIcon, _plumbbobSelectedColor, _plumbbobUnselectedColor,
       _moveCommandIcon, _activeAbilityTimer, _classIconFill, _skillIcons, _classColoredObjecst, _healerColor, _dpsColor,
       _tankColor, _holdPositionGroup, _cancelButtonPositionAbility, _cancelButtonPositionMovement)

static constexpr float SMALL_RADIUS = 10;

void PlayerPlumbobOverlay::OnCreated() {
    CanvasUtility::LetTouchesThrough(Owner());
    // The exception to the call above: the cancel button has to receive the pointer itself.
    _cancelGroup->SetTakesHits(true);
}

void PlayerPlumbobOverlay::Init(std::shared_ptr<::Squad> squad, BattleInputManager* battleInputManager) {
    SquadPlumbobOverlay::Init(std::move(squad), battleInputManager);
    ServiceLocator::Populate(_accountManager);
    // The overlay is pooled, so a press left unfinished by its last squad must not affect the
    // first release here.
    _ignoreFirstMouseUp = _mouseDownOverThis = _overCancelButton = false;
    Unit* caster = Squad()->ActiveAbilityUnit();
    _allowInteraction = caster && caster->IsCharacter;
    Squad()->OnActiveAbilityUnitChanged.AddListener(this, &PlayerPlumbobOverlay::OnSquadLeaderChanged);
    // The event tells of later changes only, so the present caster is shown by hand.
    OnSquadLeaderChanged(caster);
}

void PlayerPlumbobOverlay::OnReturnToPool() {
    // Needs the squad, so it comes before the base class cleans up.
    Squad()->OnActiveAbilityUnitChanged.RemoveListener(this, &PlayerPlumbobOverlay::OnSquadLeaderChanged);
    SquadPlumbobOverlay::OnReturnToPool();
}

void PlayerPlumbobOverlay::OnSquadLeaderChanged(Unit* leader) {
    // Without a caster or an ability there is nothing to recharge: the timer goes away and the
    // icon's fill is emptied.
    if (!leader || !leader->ActiveAbility) {
        _activeAbilityTimer->Hide();
        return _classIconFill->SetFillAmount(0);
    }
    _activeAbilityTimer->Show();
    _squadMemberIcon->SetUnit();
    _activeAbilityTimer->Init(leader->ActiveAbility);
    const CharacterClassData* kind = leader->CharacterClassData;
    _classIconFill->SetActive(kind != nullptr);
    if (!kind)
        return;
    for (const Ref<Image>& icon : _skillIcons)
        icon->SetSprite(kind->_activeAbility.Ability()->_abilityIconAsset);
    // Indexed by the role's number: 0 gets the tank colour, 1 the healer's, 2 the damage dealer's,
    // and a number beyond that white. The order here has to follow that of the role enum.
    const Color byRole[] = {_tankColor, _healerColor, _dpsColor};
    for (const Ref<Widget>& tinted : _classColoredObjecst)
        tinted->SetColor(size_t(kind->_role) < std::size(byRole) ? byRole[size_t(kind->_role)] : Color{1, 1, 1, 1});
}

// The small look takes less room, so PlumbobPanel pushes other markers less far away from it.
float PlayerPlumbobOverlay::CollisionRaidusGetter() const { return _plumbobSmall->Active() ? SMALL_RADIUS : CollisionRadius; }

bool PlayerPlumbobOverlay::IsSelected() const { return _battleInputManager->IsSquadSingleSelected(Squad().get()); }
bool PlayerPlumbobOverlay::AreSeveralSelected() const { return _battleInputManager->MultiSelectedSquads.size() > 1; }

Unit* PlayerPlumbobOverlay::ReadyCaster() const {
    Unit* caster = Squad() ? Squad()->ActiveAbilityUnit() : nullptr;
    return caster && caster->CanExecuteActiveAbility() ? caster : nullptr;
}

void PlayerPlumbobOverlay::OnBeginDrag(const PointerEvent& event) {
    // A drag aims the ability only if the caster can use it now, at most one squad is selected and
    // no other ability is being dragged. The base class gets the event in either case.
    if (Unit* caster = ReadyCaster(); caster && !AreSeveralSelected() && !_battleInputManager->IsDraggingAbility()) {
        _battleInputManager->FingerIdDown = event.Finger;
        _battleInputManager->SetIsDraggingAbility(true, caster->ActiveAbility, caster);
    }
    SquadPlumbobOverlay::OnBeginDrag(event);
}

void PlayerPlumbobOverlay::OnPointerDownEvent(const PointerEvent&) {
    if (AreSeveralSelected())
        return;
    // The press selects, and the flag makes the matching release do nothing. Without it a single
    // tap would select the squad and use its ability at once.
    if (!IsSelected()) {
        _ignoreFirstMouseUp = true;
        _battleInputManager->SelectSquad(Squad());
    } else if (ReadyCaster())
        _mouseDownOverThis = true;
}

void PlayerPlumbobOverlay::OnPointerUpEvent(const PointerEvent& event) {
    _mouseDownOverThis = false;
    // The flag is used up here even if the squad has gone in the meantime, so it can't swallow a
    // later release.
    if (std::exchange(_ignoreFirstMouseUp, false) || !Squad())
        return;
    // Letting go of a drag over the cancel button drops the selection without using the ability.
    if (_overCancelButton && event.Dragged)
        return _battleInputManager->DeselectSquad();
    // The end of an ability drag isn't handled here, so that the ability isn't ordered a second
    // time without its aim.
    if (!IsSelected() || _battleInputManager->IsDraggingAbility())
        return;
    // The event is sent only when the order was accepted, but the squad is deselected either way.
    if (Squad()->OrderUseLeaderAbility({}, true))
        _battleInputManager->OnGaveActiveAbilityCommand.Invoke();
    _battleInputManager->DeselectSquad();
}

// Falls back to the big look when none is active, so the reference is valid even after
// ShowLook(nullptr).
const Widget& PlayerPlumbobOverlay::ShownLook() const {
    return *(_plumbobSmall->Active() ? _plumbobSmall : _plumbobBigTransparent->Active() ? _plumbobBigTransparent : _plumbobBig);
}

void PlayerPlumbobOverlay::ShowLook(const Widget* look) {
    for (const Ref<Widget>& one : {_plumbobBig, _plumbobBigTransparent, _plumbobSmall})
        one->SetActive(one.Get() == look);
}

void PlayerPlumbobOverlay::OnFrame() {
    if (!Squad())
        return;
    const Unit* unit = Squad()->ActiveAbilityUnit();
    // Returns before the code below, which needs a living caster, and also before the base class's
    // OnFrame.
    if (!Squad()->IsAlive() || !unit || !unit->IsAlive() || !unit->CanBeInteractedWith())
        return ShowWithoutCaster();
    UpdateRecharge(*unit);
    // Must come before the base class's frame, and it still sees the look of the last frame:
    // LiesClearOfUnits measures from ShownLook().
    UpdateLook(*unit);

    const bool isSelected = IsSelected();
    for (const Ref<Widget>& tinted : _coloredObjects)
        tinted->SetColor(isSelected ? _plumbbobSelectedColor : _plumbbobUnselectedColor);
    // These widgets let touches pass while something is dragged or the world is being touched, so
    // they don't get in the way of the aim.
    for (const Ref<Widget>& target : _turnOnRaycastWhenNoWorldInput)
        target->SetTakesHits(!_inputDrag && !_battleInputManager->IsInteractingWithWorld());
    // ShowAiming dereferences `_lastPointerEvent`, so without one the resting display is used.
    if (isSelected && (_battleInputManager->IsDraggingAbility() || _mouseDownOverThis) && _lastPointerEvent)
        ShowAiming(*unit);
    else
        ShowResting(*unit);
    _squadMemberIcon->SetSelected(isSelected);
    UpdateOrderMarkers();
    SquadPlumbobOverlay::OnFrame();
}

// A living squad whose caster can't act keeps the small look; a dead one loses its look, the
// cancel button and the order icon.
void PlayerPlumbobOverlay::ShowWithoutCaster() {
    const bool isAlive = Squad()->IsAlive();
    ShowLook(isAlive ? _plumbobSmall.Get() : nullptr);
    _holdPositionGroup->SetActive(false);
    if (isAlive)
        return;
    _cancelGroup->SetActive(false);
    _moveCommandIcon->SetActive(false);
}

// The icon fills as the ability recharges: with 0.25 of the cooldown left it stands at 0.75. While
// the ability itself is being cast it is empty.
void PlayerPlumbobOverlay::UpdateRecharge(const Unit& unit) {
    const auto* cast = unit.StateMachine->Current<CastingState>();
    const bool isUsed = cast && cast->Ability() == unit.ActiveAbility;
    _classIconFill->SetFillAmount(isUsed ? 0 : 1 - _activeAbilityTimer->NormalizedCooldownRemaining());
}

// Sends a ray from the camera through the marker's pixel and asks whether it meets a unit within
// 100 units of length. Without a camera, or with the marker off the screen, the answer is no,
// which gives the transparent look.
bool PlayerPlumbobOverlay::LiesClearOfUnits() const {
    const float REACH = 100;
    static const uint32_t UNITS = LayerUtility::GetLayerMask({LayerUtility::ENEMY_UNIT, LayerUtility::PLAYER_UNIT});
    const Camera* camera = Camera::Live();
    const Canvas& canvas = Canvas::Screen();
    const Vec2 pixel = canvas.PixelOf(ShownLook());
    if (!camera || !Rect{0, 0, float(canvas.PixelWidth()), float(canvas.PixelHeight())}.Contains(pixel))
        return false;
    const Camera::Ray ray = camera->RayThroughScreen(pixel);
    return !Physics::Raycast(ray.From, ray.Way, REACH, UNITS);
}

void PlayerPlumbobOverlay::UpdateLook(const Unit& unit) {
    // Touching the world counts as ready, so the marker doesn't shrink while the player gives an
    // order.
    const bool isReady = unit.CanExecuteActiveAbility() || _battleInputManager->IsInteractingWithWorld();
    const bool isHeld = IsSelected() || _battleInputManager->IsDraggingAbility() || _mouseDownOverThis;
    _activeAbilityTimer->SetActive(!isReady);
    // Not ready gives the small look, held or clear of units the big one, otherwise the
    // transparent one. The ray is cast only when the first two questions leave it open.
    ShowLook((!isReady ? _plumbobSmall : isHeld || LiesClearOfUnits() ? _plumbobBig : _plumbobBigTransparent).Get());
}

// The stored positions have y upwards and the offset has it downwards: (3, 10) becomes (3, -10).
static Vec2 OffsetOf(Vec3 position) { return {position.x, -position.y}; }

void PlayerPlumbobOverlay::ShowAiming(const Unit& unit) {
    _cancelGroup->SetActive(!_accountManager->UserPrefs()->HideCombatCancelButton);
    _cancelGroup->SetOffset(OffsetOf(_cancelButtonPositionAbility));
    _cancelHover->SetActive(_overCancelButton && _battleInputManager->IsDraggingAbility());
    _plumbBigBG->SetActive(false);
    // False when a different ability is being dragged, or none yet. The icon then stays hidden and
    // the pointer isn't followed.
    const bool aimsOwn = _battleInputManager->DraggingAbility() == unit.ActiveAbility;
    _squadMemberIcon->SetActive(aimsOwn);
    if (!aimsOwn)
        return;
    // The live touch is fresher than the last event, which is the fallback when no touch has that
    // finger, as with a mouse.
    const Touch* touch = Input::FindTouch(_lastPointerEvent->Finger);
    const Vec2 pointer = touch ? touch->Position : _lastPointerEvent->Pixel;
    const bool isUsable = _battleInputManager->CanActivateAbility(pointer);
    CanvasUtility::MoveTo(*_squadMemberIcon->Owner().Get<Widget>(), pointer);
    // Over the cancel button a usable target is neither highlighted nor greyed; only an unusable
    // one loses its colour.
    _squadMemberIcon->EnableHighlight(isUsable && !_overCancelButton);
    _squadMemberIcon->EnableDesaturation(!isUsable);
}

void PlayerPlumbobOverlay::ShowResting(const Unit& unit) {
    // True while squads are being sent somewhere rather than an ability prepared: a special squad
    // or several are selected, or this one is while the world is touched.
    const bool isOrdering = _battleInputManager->SpecialSelectedSquad || AreSeveralSelected() ||
                            (IsSelected() && _battleInputManager->IsInteractingWithWorld());
    const bool canBeSent =
        unit.HasCapability(UnitCapability::GiveMoveCommands) || unit.HasCapability(UnitCapability::GiveHoldCommands);
    // During an order the button also needs a unit that can be told to move or hold. Otherwise
    // being selected is enough, unless the player's settings hide the button.
    _cancelGroup->SetActive(IsSelected() && !_accountManager->UserPrefs()->HideCombatCancelButton && (!isOrdering || canBeSent));
    _cancelGroup->SetOffset(OffsetOf(isOrdering ? _cancelButtonPositionMovement : _cancelButtonPositionAbility));
    _cancelHover->SetActive(isOrdering && _overCancelButton);
    _plumbBigBG->SetActive(!isOrdering);
    _squadMemberIcon->SetActive(!isOrdering);
    // Takes the icon back from the pointer, where ShowAiming may have moved it.
    _squadMemberIcon->Owner().Get<Widget>()->SetOffset({0, 0});
    _squadMemberIcon->EnableHighlight(false);
    _squadMemberIcon->EnableDesaturation(false);
}

void PlayerPlumbobOverlay::UpdateOrderMarkers() {
    const auto* ground = Squad()->FocusAs<GroundPositionFocus>();
    _moveCommandIcon->SetActive(Squad()->FocusedPlace() != nullptr);
    // Shown once at least one unit has arrived at a place where the squad is to wait for ever;
    // until then the order icon stands alone.
    _holdPositionGroup->SetActive(ground && ground->WaitForever && !ground->UnitsReachedDestination.empty());
}
