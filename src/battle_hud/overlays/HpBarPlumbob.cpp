/*
 * Keeps the bar over one unit in step with it. Events drive the health fill, the death mark and
 * the buff icons, while OnFrame drives the cast bar, the trailing damage fill and whether the bar
 * is seen. Init binds the unit and OnReturnToPool unbinds it, so a listener added in one must be
 * removed in the other. IsRelevant reads the trailing fill, and OnFrame moves that fill
 * afterwards, so visibility follows the value of the frame before.
 */
#include "battle_hud/overlays/HpBarPlumbob.h"
#include "assets/CanvasUtility.h"
#include "assets/MathUtility.h"
#include "battle_hud/overlays/MarkedDamageType.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/ThreatTable.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/DamageShaker.h"
#include "engine/animation/Animator.h"
#include "engine/base/Time.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/IfThere.h"

FIELDS(HpBarPlumbob, _mainObject, _deathGroup, _healthBar, _healthBarDamageFill, _animator, _damageShaker,
       _showWhenUnderPercentHP, _hideHPBarDelay, _castBarGroup, _castBar, _buffs, _elementIcon, _elementPhysicalSprite,
       _elementMagicSprite)

void HpBarPlumbob::OnCreated() { CanvasUtility::LetTouchesThrough(Owner()); }

void HpBarPlumbob::Init(Unit* unit, BattleInputManager* battleInputManager) {
    AbstractPlumbobOverlay::Init(battleInputManager);
    _unit = unit;
    _isPlayerControled = unit->PlayerControlled;
    _isCharacter = unit->IsCharacter;
    _currentNormalizedHealth = unit->NormalizedHealthRemaining();
    // Speed left over from the unit that used this pooled bar before would make the trailing fill
    // drift.
    _fillSmoothVelocity = 0;
    _healthBar->SetFill(_currentNormalizedHealth);
    _healthBarDamageFill->SetFill(_currentNormalizedHealth);

    unit->HitPointsStat()->OnStatUpdated.AddListener(this, &HpBarPlumbob::OnHealthStatUpdated);
    unit->OnDeath.AddListener(this, &HpBarPlumbob::OnUnitDeath);
    unit->OnResurrect.AddListener(this, &HpBarPlumbob::OnUnitDeath);
    unit->Buffs->OnBuffAdded.AddListener(this, &HpBarPlumbob::UpdateBuffVisual);
    unit->Buffs->OnBuffRemoved.AddListener(this, &HpBarPlumbob::UpdateBuffVisual);
    _damageShaker->Init(unit);
    // Called directly because OnUnitDeath does nothing for a unit that isn't a character, and the
    // pooled object may still show the state of its last unit.
    ShowDeath();
    UpdateBuffVisual();
    UpdateElementVisual();
    // Comes last, since IsRelevant needs the damage fill and `_anyBuffsShowing` set above. Passing
    // true skips the hiding delay, so an irrelevant bar doesn't flash up first.
    ShowHideHPBar(true);
}

void HpBarPlumbob::OnReturnToPool() {
    // `_unit` is emptied before anything else, so OnFrame and GetDesiredWorldPosition treat the
    // bar as unused from here on. The shaker is cleared even when there is no unit left to
    // unsubscribe from.
    if (Unit* unit = UnitOrRemains(std::exchange(_unit, nullptr))) {
        unit->HitPointsStat()->OnStatUpdated.RemoveListener(this, &HpBarPlumbob::OnHealthStatUpdated);
        unit->OnDeath.RemoveListener(this, &HpBarPlumbob::OnUnitDeath);
        unit->OnResurrect.RemoveListener(this, &HpBarPlumbob::OnUnitDeath);
        unit->Buffs->OnBuffAdded.RemoveListener(this, &HpBarPlumbob::UpdateBuffVisual);
        unit->Buffs->OnBuffRemoved.RemoveListener(this, &HpBarPlumbob::UpdateBuffVisual);
    }
    _damageShaker->ClearUnit();
    _damageShaker->ResetState();
}

std::optional<Vec3> HpBarPlumbob::GetDesiredWorldPosition() const { return _unit ? std::optional(_unit->Top()) : std::nullopt; }

void HpBarPlumbob::OnHealthStatUpdated(Stat* stat) {
    _currentNormalizedHealth = stat->Percentage();
    _healthBar->SetFill(_currentNormalizedHealth);
}

/// Also when he rises again.
void HpBarPlumbob::OnUnitDeath() {
    if (_isCharacter)
        ShowDeath();
}

void HpBarPlumbob::ShowDeath() {
    _deathGroup->SetActive(!_unit->IsAlive());
    if (_animator)
        _animator->SetBool("IsDead", !_unit->IsAlive());
}

bool HpBarPlumbob::IsRelevant() const {
    // An enemy's bar depends on life and threat alone; how hurt he is and his buffs don't count.
    if (!_isPlayerControled)
        return _unit->IsAlive() && _unit->ThreatTable->EverHadThreat();
    // Takes the trailing fill, not the health itself. With a threshold of 0.5, a drop from 0.8 to
    // 0.4 counts as hurt only once the trailing fill has come down to 0.5. At the default of 1
    // this is met at full health too.
    const bool isHurt = std::min(_healthBarDamageFill->Fill(), 1.f) <= _showWhenUnderPercentHP;
    return (_isCharacter || _unit->IsAlive()) && (isHurt || _anyBuffsShowing);
}

// Showing is immediate, hiding waits. A bar that becomes relevant again during the wait loses its
// timer and stays. The timer is started once and not restarted while it holds a value, or it would
// never run out.
void HpBarPlumbob::ShowHideHPBar(bool instant) {
    if (const bool isRelevant = IsRelevant(); isRelevant || instant) {
        _hideHPBarTimer.reset();
        _mainObject->SetActive(isRelevant);
    } else if (!_hideHPBarTimer && _mainObject->ActiveSelf())
        _hideHPBarTimer = _hideHPBarDelay;
}

void HpBarPlumbob::OnFrame() {
    if (!_unit)
        return;
    UpdateCastBar();
    ShowHideHPBar(false);
    // With a delay of 0.3 and frames of 0.2 seconds the timer goes to 0.1, then to -0.1, and the
    // bar is hidden. It keeps the negative value, which stops both this line and a new countdown
    // until the bar is relevant again.
    if (_hideHPBarTimer && *_hideHPBarTimer >= 0 && (*_hideHPBarTimer -= Time::Delta()) < 0)
        _mainObject->SetActive(false);
    UpdateDamageFill();
    AbstractPlumbobOverlay::OnFrame();
}

void HpBarPlumbob::UpdateCastBar() {
    const auto* cast = _unit->StateMachine->Current<CastingState>();
    const bool isCasting = cast && cast->CurrentPhase() == CastingState::Phase::Casting;
    _castBarGroup->SetActive(isCasting);
    // Fills up as the cast proceeds: with 0.25 of the time remaining the bar stands at 0.75.
    if (isCasting)
        _castBar->SetFill(1 - cast->NormalizedCastTimeRemaining());
}

void HpBarPlumbob::UpdateDamageFill() {
    const float SMOOTH_TIME = 0.5f, UNSEEN = 0.002f;  // without an end, the bar would be painted anew for ever
    const float fill = _healthBarDamageFill->Fill();
    // The exact comparison works because the last step below sets the target itself, not a value
    // close to it.
    if (fill == _currentNormalizedHealth)
        return;
    // The health bar jumps at once and this one follows, so the gap between them is the recent
    // loss. The velocity is carried from frame to frame and must not be reset in between.
    const float next = MathUtility::SmoothDamp(fill, _currentNormalizedHealth, _fillSmoothVelocity, SMOOTH_TIME, Time::Delta());
    _healthBarDamageFill->SetFill(std::abs(next - _currentNormalizedHealth) < UNSEEN ? _currentNormalizedHealth : next);
}

void HpBarPlumbob::UpdateBuffVisual() {
    std::vector<std::string_view> icons;
    // One slot for each different icon. Hidden buffs, buffs without an icon and repeats are passed
    // over, so two buffs with the same icon take one slot.
    for (const auto& buff : _unit->Buffs->Buffs()) {
        const AssetReference& icon = buff->Data()->_miniIconAsset;
        if (buff->Data()->_hiddenOnUI || icon.Path.empty() || std::ranges::count(icons, icon.Path))
            continue;
        // The number of icons found so far is the index of the next free slot. With three slots
        // and five different icons, the first three are set and the other two are just counted.
        if (icons.size() < _buffs.size())
            _buffs[icons.size()]->SetSprite(icon);
        icons.push_back(icon.Path);
    }
    IfThere::ShowFirst(_buffs, int(icons.size()));
    _anyBuffsShowing = !icons.empty();
}

void HpBarPlumbob::UpdateElementVisual() {
    const auto type = MarkedDamageType(*_unit, StatType::PhysicalDefenseMultiplier);
    IfThere::Show(_elementIcon, type.has_value());
    // With no type the magic sprite is chosen as well, which doesn't matter because the line above
    // has hidden the icon.
    IfThere::SetSprite(_elementIcon, type == ClassDamageType::Physical ? _elementPhysicalSprite : _elementMagicSprite);
}
