/*
 * Shows numbers, words and icons that fly off units when CombatFeedback reports damage, heals,
 * blocks, misses and the like. Each handler picks a pattern, gets a pooled element from
 * GetUIFlyOff and fills it with text, colour and scale. The element stays in _activeElements until
 * its completion signal or OnClose hands it back to the pool. Nothing is shown before SetCamera
 * has given a camera, or while the list is at its limit.
 */
#include "battle_hud/overlays/DamageFlyOffPanel.h"
#include "assets/AudioManager.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "engine/base/Time.h"
#include "services/DebugMember.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(DamageFlyOffPanel, _damageFlyOffPrefab, _smallDamageFlyOffPrefab, _buffFlyOffPrefab, _healFlyOffPrefab,
       _playerDamageFlyOffPrefab, _limitSuperEffectiveGroupTimeInterval, _limitNotEffectiveGroupTimeInterval,
       _playerDamageFontScale, _enemyDamageFontScale, _playerHealFontScale, _enemyHealFontScale, _immuneFontScale,
       _maxDamageFloatNums, _staggerColor, _immuneColor, _executeColor, _missColor, _defaultDamageColor, _elementMagicColor,
       _elementPhysicalColor, _elementMagicSubEffectColor, _elementPhysicalSubEffectColor, _playerResistStatusColor,
       _enemyResistStatusColor, _contentRect, _criticalSound)
DEBUG_MEMBER(DebugProperty(DamageFlyOffPanel::MaxDamageNumbers, DamageFlyOffPanel::SetMaxDamageNumbers),
             DebugIntSliderAttribute("Quality/Max Damage Numbers", 0, 500))

using Effectiveness = StatEffect::Effectiveness;

/// What decides how a number is written.
struct Blow {
    // AddDamageFlyoff fills these by position, so a change of their order must be made there too.
    bool IsOnPlayer = false, Heals = false, IsActive = false, IsCrit = false, IsBlocked = false;
    bool IsPhysical = false, IsMagical = false;
};

// A block outranks a critical hit, so a blow that is both is written as blocked.
static std::string_view WoundStyle(const Blow& blow) {
    return blow.IsBlocked ? "incoming blocked" : blow.IsCrit ? "incoming crit" : "incoming";
}

// The first match decides. For heals on the player and for damage to enemies, an active ability
// outranks a critical hit; damage to the player doesn't look at IsActive, and enemy heals have a
// single style.
static std::string_view StyleOf(const Blow& blow) {
    if (blow.IsOnPlayer && blow.Heals)
        return blow.IsActive ? "active heal" : blow.IsCrit ? "heal crit" : "heal";
    if (blow.IsOnPlayer)
        return WoundStyle(blow);
    if (blow.Heals)
        return "enemy heal";
    return blow.IsActive ? "active damage" : blow.IsBlocked ? "damage blocked" : blow.IsCrit ? "damage crit" : "damage";
}

// The style picks the font material by name, so each style used here needs a material of that
// name. A critical heal of 250 reads "+250!".
static std::string Styled(std::string_view style, std::string_view number, const Blow& blow) {
    return Format("<material=\"damage_numbers_font - {0}\">{3}{1}{2}</material>", style, number, blow.IsCrit ? "!" : "",
                  blow.Heals ? "+" : "");
}

static std::string GetTextString(std::string_view number, const Blow& blow) { return Styled(StyleOf(blow), number, blow); }

// Only damage to the player has a backing text; everything else gets an empty string. Physical is
// asked first, so a blow of both types takes the physical style.
static std::string GetBackingTextString(std::string_view number, const Blow& blow) {
    if (!blow.IsOnPlayer || blow.Heals)
        return {};
    return Styled(std::string(WoundStyle(blow)) + (blow.IsPhysical  ? " physical"
                                                   : blow.IsMagical ? " magical"
                                                                    : ""),
                  number, blow);
}

// Static, so that the debug slider can reach the panel's value without holding the panel. At 0,
// GetUIFlyOff refuses each request.
int DamageFlyOffPanel::MaxDamageNumbers() {
    return ServiceLocator::Get<UIManager>()->Get<DamageFlyOffPanel>()->_maxDamageFloatNums;
}

void DamageFlyOffPanel::SetMaxDamageNumbers(int most) {
    ServiceLocator::Get<UIManager>()->Get<DamageFlyOffPanel>()->_maxDamageFloatNums = most;
}

void DamageFlyOffPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_prefabPoolManager);
    auto* feedback = ServiceLocator::Get<CombatFeedback>();
    feedback->OnDamage.AddListener(this, &DamageFlyOffPanel::OnDamage);
    feedback->OnBlock.AddListener(this, &DamageFlyOffPanel::AddBlockFlyoff);
    feedback->OnMiss.AddListener(this, &DamageFlyOffPanel::AddMissFlyOff);
    feedback->OnImmunity.AddListener(this, &DamageFlyOffPanel::AddImmunityFlyOff);
    feedback->OnDebuffResist.AddListener(this, &DamageFlyOffPanel::AddDebuffResistFlyOff);
    feedback->OnFlinch.AddListener(this, &DamageFlyOffPanel::AddFlinchFlyOff);
    feedback->OnExecute.AddListener(this, &DamageFlyOffPanel::AddExecuteFlyOff);
    feedback->OnBuff.AddListener(this, &DamageFlyOffPanel::AddBuffFlyOff);
}

void DamageFlyOffPanel::SetCamera(Camera* camera) { _mainCamera = camera; }

void DamageFlyOffPanel::OnClose() {
    // From here on GetUIFlyOff returns null, so feedback that still arrives adds nothing until the
    // next SetCamera.
    _mainCamera = nullptr;
    // The member list is emptied before the loop, so a change to it during Cancel can't upset the
    // iteration.
    for (const Ref<UIFlyOff>& flyOff : std::exchange(_activeElements, {})) {
        flyOff->Cancel();
        _prefabPoolManager->Release(&flyOff->Owner());
    }
    // Drops entries whose key has become null, which keeps the maps from growing from battle to
    // battle.
    for (LastTimes* times : {&_lastSuperEffectiveTime, &_lastNotEffectiveTime})
        std::erase_if(*times, [](const auto& last) { return !last.first; });
    Panel::OnClose();
}

// Null means no camera or too many elements at once. The request is then dropped, not queued, so
// callers must check the result.
UIFlyOff* DamageFlyOffPanel::GetUIFlyOff(const TemplateOf<UIFlyOff>& pattern) {
    if (!_mainCamera || std::ssize(_activeElements) >= _maxDamageFloatNums)
        return nullptr;
    _prefabPoolManager->TryCreatePool(pattern, true);
    const Ref<UIFlyOff> flyOff = _prefabPoolManager->RetrieveOrInstantiate(pattern, _contentRect.Get());
    // A reused element would otherwise keep its old place among its siblings.
    flyOff->MoveToLast();
    // One-shot, because a pooled element gets a new listener each time it is taken out, and
    // lasting ones would pile up.
    flyOff->CompleteSignal.AddListenerOneShot(this, &DamageFlyOffPanel::RemoveDamageNumber);
    return _activeElements.emplace_back(flyOff).Get();
}

void DamageFlyOffPanel::RemoveDamageNumber(UIFlyOff* flyOff) {
    std::erase(_activeElements, Ref(flyOff));
    _prefabPoolManager->Release(&flyOff->Owner());
}

// Needs the camera, so call it only after GetUIFlyOff has returned an element.
UIFlyOff::Origin DamageFlyOffPanel::OriginAt(Unit* source, Unit* target, Vec3 point) const {
    return {source, target, CanvasUtility::WorldToCanvas(_uiManager->RootCanvas(), point, *_mainCamera)};
}

float DamageFlyOffPanel::SizeOf(const Unit& target, int delta, Effectiveness effectiveness) const {
    if (delta > 0) {
        const Vec2 range = target.PlayerControlled ? _playerHealFontScale : _enemyHealFontScale;
        // Grows with the healed share of maximum hit points: with a range of 1 to 2, a heal of 250
        // out of 1000 gives 1.25. The share is capped at 1, and the max keeps a maximum of 0 from
        // dividing by zero.
        return glm::mix(range.x, range.y, std::min(1.f, float(delta) / float(std::max(1, target.HitPointsStat()->Max()))));
    }
    const Vec2 range = target.PlayerControlled ? _playerDamageFontScale : _enemyDamageFontScale;
    // Damage doesn't scale with its amount, only with effectiveness: with a range of 1 to 2,
    // strong gives 2, weak gives 1 and the rest 1.5.
    if (effectiveness == Effectiveness::VeryEffective)
        return range.y;
    return effectiveness == Effectiveness::LessEffective ? range.x : (range.x + range.y) / 2;
}

/// A target's sign for a strong or a weak blow isn't shown again at once.
Effectiveness DamageFlyOffPanel::Grouped(Unit* target, Effectiveness effectiveness) {
    const bool isStrong = effectiveness == Effectiveness::VeryEffective;
    // Other kinds pass unchanged and start no interval.
    if (!isStrong && effectiveness != Effectiveness::LessEffective)
        return effectiveness;
    // Strong and weak blows are timed apart, so one never holds back the other's sign. A target
    // not yet in the map starts at 0.
    float& last = (isStrong ? _lastSuperEffectiveTime : _lastNotEffectiveTime)[target];
    if (Time::Now() < last + (isStrong ? _limitSuperEffectiveGroupTimeInterval : _limitNotEffectiveGroupTimeInterval))
        return Effectiveness::Default;
    // Set only when the sign is shown, so held back blows don't lengthen the wait. With an
    // interval of 1, blows at 5.0, 5.6 and 6.1 give a sign, none, and a sign again.
    last = Time::Now();
    return effectiveness;
}

void DamageFlyOffPanel::OnDamage(Unit* source, Unit* target, int delta, bool isActive, const StatEffect& effect) {
    // Heals make no critical sound. The sound comes before the limit is checked, so it plays even
    // when the number is dropped.
    if (effect.IsCrit && delta < 0 && _mainCamera && _audioManager)
        _audioManager->PlayEffect(_criticalSound, target->PlayerControlled);
    AddDamageFlyoff(source, target, delta, isActive, effect.IsCrit, effect.IsBlocked, effect.IsEffective,
                    effect.DamageTypesApplied);
}

void DamageFlyOffPanel::AddDamageFlyoff(Unit* source, Unit* target, int delta, bool isActive, bool isCrit, bool isBlocked,
                                        Effectiveness effectiveness, const std::vector<StatType>& damageTypes) {
    const Blow blow{target->PlayerControlled,
                    delta > 0,
                    isActive,
                    isCrit,
                    isBlocked,
                    std::ranges::count(damageTypes, StatType::PhysicalAttackMultiplier) > 0,
                    std::ranges::count(damageTypes, StatType::MagicalAttackMultiplier) > 0};
    // Anything but a heal counts as damage here, a delta of 0 included.
    const bool isDealt = !blow.Heals && !blow.IsOnPlayer;
    // Uses the real effectiveness rather than the grouped one, so repeated weak blows stay small.
    const bool isSmall = isDealt && (effectiveness == Effectiveness::LessEffective || effectiveness == Effectiveness::Immune);
    UIFlyOff* flyOff = GetUIFlyOff(isSmall      ? _smallDamageFlyOffPrefab
                                   : isDealt    ? _damageFlyOffPrefab
                                   : blow.Heals ? _healFlyOffPrefab
                                                : _playerDamageFlyOffPrefab);
    if (!flyOff)
        return;
    // Magical is asked first, so a blow of both types takes the magical colour; one of neither
    // type takes the default.
    auto byElement = [&](const Color& magical, const Color& physical) {
        return blow.IsMagical ? magical : blow.IsPhysical ? physical : _defaultDamageColor;
    };
    // Asked only once an element is at hand, so a number dropped by the limit doesn't use up the
    // target's sign. The scale below still goes by the real effectiveness.
    const Effectiveness shown = Grouped(target, effectiveness);
    std::string number = UIUtility::ToAbbreviation(std::abs(double(delta)), true, false);
    // Tests the grouped value, so a weak blow within the interval goes without the symbol, as does
    // one of neither type. Damage to the player gets it as well.
    if (delta < 0 && shown == Effectiveness::LessEffective)
        number.insert(0, blow.IsPhysical ? "\U0001F60B" : blow.IsMagical ? "\U0001F60A" : "");
    flyOff->Show(OriginAt(source, target, target->CenterOfMass()),
                 {.Text = GetTextString(number, blow),
                  .Color = isDealt ? byElement(_elementMagicColor, _elementPhysicalColor) : _defaultDamageColor,
                  .Scale = SizeOf(*target, delta, effectiveness),
                  .BackingText = GetBackingTextString(number, blow),
                  .Effectiveness = shown,
                  .EffectivenessColor = byElement(_elementMagicSubEffectColor, _elementPhysicalSubEffectColor)},
                 !isSmall);
}

// The shared way for plain words. They count towards the same limit as numbers and are dropped
// silently when it is reached.
void DamageFlyOffPanel::AddWord(const TemplateOf<UIFlyOff>& pattern, Unit* source, Unit* target, UIFlyOff::Words words) {
    if (UIFlyOff* flyOff = GetUIFlyOff(pattern))
        flyOff->Show(OriginAt(source, target, target->CenterOfMass()), std::move(words), false);
}

void DamageFlyOffPanel::AddBlockFlyoff(Unit* source, Unit* target) {
    const bool isOnPlayer = target->PlayerControlled;
    // Styled as a blocked blow, so the word takes the same font material as a blocked number on
    // that side.
    AddWord(isOnPlayer ? _playerDamageFlyOffPrefab : _damageFlyOffPrefab, source, target,
            {GetTextString("BLOCK", {.IsOnPlayer = isOnPlayer, .IsBlocked = true}), _missColor,
             (isOnPlayer ? _enemyDamageFontScale : _playerDamageFontScale).x});
}

void DamageFlyOffPanel::AddMissFlyOff(Unit* source, Unit* target) {
    AddWord(target->PlayerControlled ? _smallDamageFlyOffPrefab : _playerDamageFlyOffPrefab, source, target,
            {"MISS", _missColor, _immuneFontScale});
}

void DamageFlyOffPanel::AddImmunityFlyOff(Unit* source, Unit* target, const std::string& immunityName) {
    // The immunity's name is written at 60% of the size of the word after it.
    AddWord(_smallDamageFlyOffPrefab, source, target,
            {"<size=60%>" + immunityName + "</size> IMMUNE", _immuneColor, _immuneFontScale});
}

void DamageFlyOffPanel::AddDebuffResistFlyOff(Unit* source, Unit* target) {
    AddWord(_smallDamageFlyOffPrefab, source, target,
            {"RESIST", target->PlayerControlled ? _playerResistStatusColor : _enemyResistStatusColor, _immuneFontScale});
}

void DamageFlyOffPanel::AddFlinchFlyOff(Unit* source, Unit* target) {
    AddWord(_smallDamageFlyOffPrefab, source, target, {"STAGGER", _staggerColor, _immuneFontScale});
}

void DamageFlyOffPanel::AddExecuteFlyOff(Unit* source, Unit* target) {
    AddWord(_smallDamageFlyOffPrefab, source, target, {"EXECUTE", _executeColor, _immuneFontScale});
}

void DamageFlyOffPanel::AddBuffFlyOff(Unit* source, Unit* target, const AssetReference& sprite) {
    // Starts at the target's top, unlike numbers and words, which start at its centre of mass.
    // White leaves the sprite's own colours as they are.
    if (UIFlyOff* flyOff = GetUIFlyOff(_buffFlyOffPrefab))
        flyOff->Show(OriginAt(source, target, target->Top()), sprite, {1, 1, 1, 1});
}
