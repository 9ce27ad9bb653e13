/*
 * Fills the details panel of one ability and words its range and targets for others. Init stores
 * the ability, unit and character and draws them through UpdateVisuals; an upgrade fetches the
 * character anew and takes the same path. Ability() is worked out afresh at the character's level
 * on each call, so texts and chips follow his upgrades, whereas Type() goes by the base ability.
 * GetRangeText and GetTargetsText only return strings and leave the panel alone.
 */
#include "characters/cards/AbilityDetailsInfo.h"
#include "account/AccountManager.h"
#include "assets/TagUtility.h"
#include "characters/roster/AbilityLevelInfo.h"
#include "engine/base/MemberName.h"
#include "model/abilities/AbilityClassification.h"
#include "model/abilities/AbilityUtility.h"
#include "model/abilities/BuffData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/FillRows.h"
#include <ranges>

FIELDS(AbilityDetailsInfo, _toolTipAbilityName, _toolTipAbilityType, _toopTipCooldown, _toolTipDescription, _tags, _abilityIcon,
       _closeButton, _scrollRect, _levelInfos)

using Tags = AbilityDetailsInfo::Tags;

void AbilityDetailsInfo::Init(const IUnlockableAbility* ability, ::UnitData* unitData, Shared<::Character> character,
                              bool notOwnedChar) {
    ServiceLocator::Get<AccountManager>()->OnCharacterAbilityUpgraded.AddListener(this, &AbilityDetailsInfo::OnAbilityUpgraded);
    // Comes first for two reasons: the icon finds the character's own unit when none is given,
    // which is read back below, and the character is moved away after this.
    _abilityIcon->Init(ability, unitData, character, notOwnedChar);
    _unlockableAbility = ability;
    _unitData = _abilityIcon->UnitData();
    _character = std::move(character);
    _notOwnedChar = notOwnedChar;
    UpdateVisuals();
}

void AbilityDetailsInfo::OnAbilityUpgraded() {
    // Ability() and the level rows read the level from the character, so he has to be replaced
    // before drawing.
    if (_character)
        _character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_character->UnitDataID, true);
    UpdateVisuals();
}

AbilityData* AbilityDetailsInfo::Ability() const {
    AbilityData* base = _unlockableAbility ? _unlockableAbility->Ability() : nullptr;
    if (!base || !_character)
        return base;
    // The level is looked up by the base ability's guid, not by that of the ability it has turned
    // into.
    return CharacterUtils::GetAbilityAtLevel(_unlockableAbility,
                                             CharacterUtils::AbilityUpgradeLevel(_character.get(), base->_guid));
}

/// By the ability that the class lists: it doesn't list what that turns into.
AbilityType AbilityDetailsInfo::Type() const { return AbilityIcon::GetAbilityType(_unlockableAbility->Ability(), _unitData); }

void AbilityDetailsInfo::UpdateVisuals() {
    const AbilityData* ability = Ability();
    // Guards the calls to Type() and GetDamageTags() below, which need an ability. The panel keeps
    // its former contents.
    if (!ability)
        return;
    // Without a character only notOwnedChar makes it locked here, whereas the icon shows it as
    // locked in that case anyway.
    bool locked =
        _notOwnedChar || (_character && !ClientCharacterUtility::IsAbilityUnlocked(_character.get(), _unlockableAbility));
    _toolTipAbilityName->SetText(ability->_displayName);
    _toolTipAbilityType->SetText((locked ? "<b>Locked</b> -" : "") + MemberName(Type()));
    _toolTipDescription->SetText(ability->_displayDescription);
    _toopTipCooldown->SetText(Type() == AbilityType::Passive || ability->_cooldown <= 0 ? "-"
                                                                                        : Format("{0}s", ability->_cooldown));
    ShowTags();
    ShowLevels();
}

void AbilityDetailsInfo::ShowLevels() {
    // One row more than there are upgrades, since level 0 is the ability before any: 3 entries
    // give the rows 0 to 3. Without a character there are none.
    const int rows = _character ? int(_unlockableAbility->LevelData().size()) + 1 : 0;
    const Widget* ready = nullptr;
    FillRows(_levelInfos, std::views::iota(0, rows), [&](AbilityLevelInfo& row, int level) {
        row.Initialize(_character, _unlockableAbility, level, _notOwnedChar);
        if (row.ReadyToUpgrade())
            ready = row.Owner().Get<Widget>();
    });
    // If several rows are ready, the last one is centred. With none, or while the panel is
    // inactive, the list goes back to position 0.
    if (ready && ActiveAndEnabled())
        _scrollRect->ScrollToCenter(*ready);
    else
        _scrollRect->SetPosition(0);
}

void AbilityDetailsInfo::ShowTags() {
    std::set<Tags> tags = GetDamageTags();
    if (tags.empty())
        tags.insert(Tags::Neutral);
    // A tag's number is its chip's index: DoT is 5 and switches the sixth chip. Chips whose tag is
    // absent are switched off, which clears the previous ability's.
    for (size_t i = 0; i < _tags.size(); i++)
        _tags[i]->SetActive(tags.contains(Tags(i)));
}

Tags AbilityDetailsInfo::DamageTagToUITag(DamageTags tag) {
    if (tag < DamageTags::Melee || tag > DamageTags::AoE)
        throw std::logic_error("not implemented: " + MemberName(tag));
    // Adding one steps over Neutral, which stands first among the chips, so 4 becomes 5, DoT. Both
    // enums must keep the same order from Melee to AoE.
    return Tags(int(tag) + 1);
}

// The first rule that applies decides: override tags, then the first tick effect on a stat, then
// the buff's own tags. A tick of -5 gives DoT, one of 5 or 0 gives HoT.
static void AddTagsOf(const BuffData& buff, std::set<Tags>& tags) {
    static const std::string HARMFUL[] = {"Debuff", "Freeze", "Stun", "Charm"};
    auto tick = std::ranges::find(buff._tickEffects, EffectType::Stat, &EffectData::_effectType);
    if (!buff._overrideDamageTags.empty())
        for (DamageTags tag : buff._overrideDamageTags)
            tags.insert(AbilityDetailsInfo::DamageTagToUITag(tag));
    else if (tick != buff._tickEffects.end())
        tags.insert(tick->_effectValue < 0 ? Tags::DoT : Tags::HoT);
    else
        tags.insert(TagUtility::ContainsAnyTag(buff._tags, std::span(HARMFUL)) ? Tags::Debuff : Tags::Buff);
}

// Needs an ability, so callers check Ability() first. The set keeps one of each tag, however many
// buffs bring it.
std::set<Tags> AbilityDetailsInfo::GetDamageTags() const {
    const AbilityData& ability = *Ability();
    std::set<Tags> tags;
    for (DamageTags tag : ability._damageTags)
        tags.insert(DamageTagToUITag(tag));
    std::vector<const BuffData*> buffs;
    AbilityUtility::ExtractBuffs(ability, buffs);
    for (const BuffData* buff : buffs)
        AddTagsOf(*buff, tags);

    auto* heroClass = _unitData ? dynamic_cast<const CharacterClassData*>(_unitData->_class.Data()) : nullptr;
    // A unit without a hero class counts as Any, so neither the physical nor the magical test is
    // told that the class matches.
    const ClassDamageType own = heroClass ? heroClass->_damageType : ClassDamageType::Any;
    // Built after the buffs have added their tags, because Heal is left out when HoT is already
    // there.
    const std::pair<Tags, bool> BY_EFFECT[] = {
        {Tags::Heal, !tags.contains(Tags::HoT) && AbilityClassification::Heals(ability)},
        {Tags::Cleanse, AbilityClassification::Cleanses(ability)},
        {Tags::PhysicalElement, AbilityClassification::IsPhysicalDamage(ability, own == ClassDamageType::Physical)},
        {Tags::MagicalElement, AbilityClassification::IsMagicalDamage(ability, own == ClassDamageType::Magical)},
        {Tags::Neutral, AbilityClassification::IsNeutralDamage(ability)},
        {Tags::AoE, AbilityClassification::IsAoE(ability)}};
    for (auto [tag, holds] : BY_EFFECT)
        if (holds)
            tags.insert(tag);
    return tags;
}

std::string AbilityDetailsInfo::GetRangeText() const {
    const AbilityData* ability = Ability();
    if (!ability)
        return {};
    // Type() needs an ability, hence the return above. A range is given only for an ability that
    // is aimed and not passive; otherwise it is a dash.
    bool aims = ability->_aimTargetCount > 0 && Type() != AbilityType::Passive && ability->_aimTargetRange > 0;
    return "Range: " + (aims ? NumberText(ability->_aimTargetRange) : "-");
}

static std::string TargetsOf(const AbilityData& ability) {
    AbilityClassification::Payloads payloads = AbilityClassification::AllPayloads(ability);
    // Drops the precast payloads from the front, which relies on AllPayloads listing them first.
    payloads.erase(payloads.begin(), payloads.begin() + std::ssize(ability._abilityPrecastPayloads));
    if (AbilityClassification::SummonsAdds(ability))
        return "-";
    // This also holds for an empty list, so an ability with no payloads beyond the precast ones
    // gives "Squad".
    if (std::ranges::all_of(payloads,
                            [](const AbilityPayload* payload) { return AbilityClassification::TargetsSquad(*payload); }))
        return "Squad";
    // Comes before the shapes: an ability aimed at 3 targets says "3" even if its area is a cone.
    if (ability._aimTargetCount > 1)
        return NumberText(ability._aimTargetCount);
    // The first cone or rectangle decides, and areas of another shape are passed over. A cone of
    // 360 degrees or more is called a circle.
    for (const AbilityPayload* area :
         AbilityClassification::GetAbilityEffectRadius(1, ActiveAbilityAimType::ConeOrLine, payloads, &ability)) {
        const AbilityTargeting& targeting = *area->_abilityTargeting;
        if (targeting._shape == TargetingShape::Cone)
            return targeting._coneAngle >= 360 ? "Circle" : "Cone";
        if (targeting._shape == TargetingShape::Rectangle)
            return "Rect";
    }
    if (std::ranges::all_of(payloads, [](const AbilityPayload* payload) { return AbilityClassification::TargetsSelf(*payload); }))
        return "Self";
    return ability._aimTargetCount == 1 ? "1" : "-";
}

std::string AbilityDetailsInfo::GetTargetsText() const { return Ability() ? "Targets: " + TargetsOf(*Ability()) : ""; }
