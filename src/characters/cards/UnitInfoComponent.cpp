/*
 * Shows a unit's portrait, class, level, tier, shards and hearts, whether or not the player owns
 * it. Init stores the unit with optional override values, and UpdateVisuals reads them through
 * getters that prefer an override, then the account's character, then a default. XP changes in the
 * account trigger a redraw through OnCharacterXPUpdated. SetShardInfo and SetLevelInfo can also be
 * called directly with a bar position of the caller's choice, which lasts until the next
 * UpdateVisuals.
 */
#include "characters/cards/UnitInfoComponent.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterProgress.h"
#include "engine/animation/ClipPlayer.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "ui/IfThere.h"

FIELDS(UnitInfoComponent, _characterIcon, _classIcon, _className, _characterName, _shardAmount, _level, _unitTags, _tierStars,
       _hearts, _shardBar, _xpBar, _levelUpAnim, _heartsButton)

void UnitInfoComponent::OnCreated() {
    if (_heartsButton)
        _heartsButton->OnClick.AddListener(OnHeartsTapped);
}

void UnitInfoComponent::Init(const std::string& unitDataId) { Init(Records().Get<::UnitData>(unitDataId)); }

void UnitInfoComponent::Init(::UnitData* unitData, std::optional<int> currentTier, std::optional<int> shardProgress,
                             std::optional<int> currentLevel, std::optional<int> xpProgress) {
    ServiceLocator::Get<AccountManager>()->OnCharacterXPUpdated.AddListener(this, &UnitInfoComponent::OnCharacterXPUpdated);
    _unitData = unitData;
    // Overrides that aren't given are stored as empty, so a reused component goes back to the
    // account's values instead of keeping those of the previous unit.
    _overrideTier = currentTier;
    _overrideShardProgress = shardProgress;
    _overrideLevel = currentLevel;
    _overrideXpProgress = xpProgress;
    // An animation still running for the unit shown before must not carry over to this one.
    if (_levelUpAnim)
        _levelUpAnim->Stop();
    UpdateVisuals();
}

// The character is looked up on each call and not kept, so a unit gained after Init is picked up
// at the next redraw.
Shared<Character> UnitInfoComponent::Character() const {
    return _unitData ? ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_unitData->_guid, false) : nullptr;
}

// The member pointer lets one rule serve four getters. For a character at level 15, Level() gives
// 20 with an override of 20 and 15 without one; for a unit that isn't owned and has no override it
// gives 1.
int UnitInfoComponent::ValueOf(std::optional<int> given, int ::Character::* field, int otherwise) const {
    const Shared<::Character> character = Character();
    return given.value_or(character ? (*character).*field : otherwise);
}

int UnitInfoComponent::Tier() const { return ValueOf(_overrideTier, &::Character::CurrentTier, 1); }
int UnitInfoComponent::ShardProgress() const { return ValueOf(_overrideShardProgress, &::Character::ShardProgress, 0); }
int UnitInfoComponent::Level() const { return ValueOf(_overrideLevel, &::Character::CurrentLevel, 1); }
int UnitInfoComponent::XpProgress() const { return ValueOf(_overrideXpProgress, &::Character::XPProgress, 0); }

// Hearts have no override; a unit without a character shows none.
int UnitInfoComponent::Hearts() const {
    const Shared<::Character> character = Character();
    return character ? CharacterUtils::GetTotalHearts(character.get(), PlayerAccount()) : 0;
}

void UnitInfoComponent::UpdateVisuals() {
    if (!_unitData)
        return;
    const ClassData* unitClass = _unitData->_class;
    // Units can have a class that isn't a character class. The cast then gives null, as it does
    // for a missing class, and the tags are left blank.
    auto* heroClass = dynamic_cast<const CharacterClassData*>(unitClass);
    IfThere::SetSprite(_characterIcon, _unitData->_iconAsset);
    IfThere::SetText(_characterName, _unitData->_name);
    IfThere::SetSprite(_classIcon, unitClass ? unitClass->_iconAsset : AssetReference());
    IfThere::SetText(_className, unitClass ? unitClass->_name : "");
    IfThere::SetText(_unitTags, heroClass ? ClientCharacterUtility::GetDisplayString(heroClass->_categoryType) : "");
    IfThere::ShowFirst(_hearts, Hearts());
    SetShardInfo(ShardProgress(), Tier());
    SetLevelInfo(XpProgress(), Level());
}

void UnitInfoComponent::SetShardInfo(int currentShards, int currentTier, std::optional<float> sliderValue) {
    // An empty result means that this tier needs no further shards: 30 shards read as "30/MAX"
    // there, and as "30/50" where 50 are needed.
    std::optional<int> needed = CharacterProgress::ShardsNeeded(currentTier);
    IfThere::SetText(_shardAmount, Format("<size=120%><color=\"orange\">{0}</color></size>/{1}", currentShards,
                                          needed ? NumberText(*needed) : "MAX"));
    IfThere::SetValue(_shardBar, sliderValue.value_or(CharacterProgress::ShardShare(currentShards, currentTier)));
    IfThere::ShowFirst(_tierStars, currentTier);
}

void UnitInfoComponent::SetLevelInfo(int currentXP, int currentLevel, std::optional<float> sliderValue) {
    // Remembers the level on display, which OnCharacterXPUpdated compares with the character's to
    // notice a level-up.
    _currentLevel = currentLevel;
    IfThere::SetText(_level, NumberText(currentLevel));
    IfThere::SetValue(_xpBar, sliderValue.value_or(CharacterProgress::XPShare(currentXP, currentLevel)));
}

void UnitInfoComponent::OnCharacterXPUpdated() {
    const Shared<::Character> character = Character();
    if (!character || !Owner().ActiveInHierarchy())
        return;
    // This must come before UpdateVisuals, which overwrites _currentLevel through SetLevelInfo;
    // afterwards the levels would match and a level-up would go unnoticed.
    if (_levelUpAnim && _currentLevel != character->CurrentLevel)
        _levelUpAnim->Play();
    UpdateVisuals();
}

static void Reveal(const std::vector<Ref<Object>>& marks, int number) {
    // Numbers count from 1, so tier 1 is the mark at index 0. Zero, or a 6 where there are 5
    // marks, does nothing.
    if (number < 1 || number > int(marks.size()))
        return;
    Object& mark = *marks[size_t(number - 1)];
    mark.SetActive(true);
    // The entrance animation is optional; a mark without a player simply appears.
    if (auto* entrance = mark.Get<ClipPlayer>())
        entrance->Play();
}

void UnitInfoComponent::PlayTierUpAnimation(int tier) { Reveal(_tierStars, tier); }
void UnitInfoComponent::PlayHeartAnimation(int heartNumber) { Reveal(_hearts, heartNumber); }

// Writes the level and stars straight to the widgets, leaving the unit, the overrides and
// _currentLevel alone, so a later UpdateVisuals replaces what is shown here if a unit is set.
void UnitInfoComponent::SetUnownedMinMaxCharacterVisuals(int stars, int level) {
    IfThere::SetText(_level, Format("Lv. {0}", level));
    IfThere::ShowFirst(_tierStars, stars);
}
