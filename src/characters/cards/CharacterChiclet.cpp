/*
 * Fills a hero's card from his character, his unit's record and the player's account, and runs the
 * bars when he has earned experience or shards. Init has to come first: it stores whom the card
 * shows, then UpdateVisuals draws him from that state. Of the account's own hero only the unit id
 * is kept, and Character() looks him up again whenever he is needed; another player's hero is held
 * as the object handed in. The switches for expedition, gear, weapon, faction and health are
 * remembered and drawn by UpdateVisuals, while those for the foot act directly on the template's
 * elements.
 */
#include "characters/cards/CharacterChiclet.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterProgress.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/cards/ModSlot.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Time.h"
#include "model/account/AccountProgressInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(CharacterChiclet, _characterIcon, _halfbodyImage, _classIcon, _unownedChrChicklet, _rarityFrame, _weaponQuestColored,
       _equipmentBorder, _raidBG, _characterName, _powerRatingText, _shardAmount, _shardMax, _level, _factionText,
       _unownedShardCount, _shardBar, _xpBar, _healthBar, _ownedChr, _notOwnedChr, _powerRatingGroup, _starGroupObject,
       _heartsGroup, _equipmentGroup, _modIconsObject, _tierUpReady, _notAvailableDead, _notAvailableForExpedition,
       _notAvailableGearTooLow, _weaponQuestAvailable, _factionGroup, _badge, _highlight, _xpGain, _xpLevelUp,
       _damageTypeEquipmentIcon, _tierStars, _activeHearts, _equipmentIcons, _modIcons, _characterIconFx)

static const float FILL_SECONDS = 0.9f;

static Color TierColor(int tier) { return Records().Get<EquipmentGlobalsData>()->TierColor(tier); }

// `character` may not be null, since its id is read without a test. What UpdateVisuals reads is
// stored before it is called at the end, so a new field that it needs has to be set above that
// call.
void CharacterChiclet::Init(Shared<::Character> character, std::vector<EquipmentData*> newEquipment,
                            std::optional<Mods> overrideMods, bool anotherPlayerCharacter, int equipmentTierOverride,
                            bool showEquipCraftable) {
    // The bars stop first, or a running one would go on writing the former hero's numbers over the
    // new one's.
    _xpAnimation.Stop();
    _shardsAnimation.Stop();
    // A routine that is stopped halfway doesn't reach its own Stop of this sound.
    if (_xpGain)
        _xpGain->Stop();
    _character = character->UnitDataID;
    _unitData = Records().Get<UnitData>(_character);
    // The id was read above, before the pointer is moved away here. For an own hero this stays
    // null, which is what sends Character() to the account.
    _anotherPlayerCharacter = anotherPlayerCharacter ? std::move(character) : nullptr;
    _newEquipment = std::move(newEquipment);
    _overrideMods = std::move(overrideMods);
    _equipmentTierOverride = equipmentTierOverride;
    _showEquipCraftable = showEquipCraftable && !anotherPlayerCharacter;

    // Undoes what UpdateUnownedCharacterVisuals, ShowHearts or ShowMods left on a card that is
    // used again. The mods are hidden here too, so the SetMods inside UpdateVisuals finds nothing
    // to do until ShowMods turns them on.
    ShowOwnedLayout(true);
    SetBadge(false);
    Highlight(false);
    IfThere::Show(_xpLevelUp, false);
    IfThere::Show(_equipmentGroup, true);
    IfThere::Show(_heartsGroup, false);
    IfThere::Show(_damageTypeEquipmentIcon, false);
    IfThere::Show(_notAvailableForExpedition, false);
    UpdateVisuals();
}

Shared<Character> CharacterChiclet::Character() const {
    return _anotherPlayerCharacter ? _anotherPlayerCharacter
                                   : ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_character, false);
}

// May run again at any time after Init. Without a character only the unit, the power, the markers
// and the hearts are written; shards, gear and level keep what they showed before.
void CharacterChiclet::UpdateVisuals() {
    // Held to the end of the method, because the helpers get only the bare pointer.
    const Shared<::Character> character = Character();
    ShowUnit();
    ShowPower(character.get());
    ShowMarkers(character.get());
    SetLoyaltyInfo(character && !_activeHearts.empty() ? CharacterUtils::GetTotalHearts(character.get(), PlayerAccount()) : 0);
    if (!character)
        return;
    SetShardInfo(character->ShardProgress, character->CurrentTier);
    SetEquipment(character->Equipment);
    SetMods();
    SetLevelInfo(character->XPProgress, character->CurrentLevel);
}

// To be called after Init, which sets `_character` and would bring the owned layout back.
void CharacterChiclet::UpdateUnownedCharacterVisuals() {
    // Asks the account and not Character(), which would give another player's hero if the card
    // holds one. The count is of the shards that this account has collected, and 0 if it has no
    // entry.
    const Shared<::Character> collected = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_character, false);
    ShowOwnedLayout(false);
    ShowUnit();
    ShowPower(nullptr);
    if (_unitData)
        IfThere::SetSprite(_unownedChrChicklet, _unitData->_iconAsset);
    IfThere::SetText(_unownedShardCount, NumberText(collected ? collected->ShardProgress : 0));
}

void CharacterChiclet::ShowOwnedLayout(bool owned) {
    IfThere::Show(_ownedChr, owned);
    IfThere::Show(_notOwnedChr, !owned);
    IfThere::Show(_xpBar, owned);
    IfThere::Show(_characterIcon, owned);
    IfThere::Show(_equipmentBorder, owned);
    IfThere::Show(_modIconsObject, false);
}

// The names are keys for UIUtility::InkOf. Whatever isn't listed counts as common.
static const char* ColorNameOf(CharacterRarity rarity) {
    switch (rarity) {
    case CharacterRarity::Uncommon: return "uncommon";
    case CharacterRarity::Rare: return "rare";
    case CharacterRarity::Epic: return "epic";
    default: return "common";
    }
}

void CharacterChiclet::ShowUnit() {
    if (!_unitData)
        return;
    const ClassData* unitClass = _unitData->_class;
    IfThere::SetSprite(_characterIcon, _unitData->_iconAsset);
    // A unit without a half-body picture shows its icon there instead.
    IfThere::SetSprite(_halfbodyImage, _unitData->_halfbodyIcon.HasPath() ? _unitData->_halfbodyIcon : _unitData->_iconAsset);
    IfThere::SetText(_characterName, _unitData->_name);
    // Without a class an empty reference is set, so that the picture of the hero before doesn't
    // stay.
    IfThere::SetSprite(_classIcon, unitClass ? unitClass->_iconAsset : AssetReference());
    // Only CharacterClassData has a rarity. A missing class or one of another kind gives null
    // here, and the frame of a common hero.
    auto* heroClass = dynamic_cast<const CharacterClassData*>(unitClass);
    if (_rarityFrame)
        _rarityFrame->SetInk(UIUtility::InkOf(ColorNameOf(heroClass ? heroClass->_characterRarity : CharacterRarity::Common)));
}

void CharacterChiclet::ShowPower(const ::Character* character) {
    IfThere::Show(_powerRatingGroup, character != nullptr);
    if (!_powerRatingText)
        return;
    if (!character)
        return _powerRatingText->SetText({});
    // The mods handed in come first, whoever owns the hero. Without them another player's hero
    // gets 0, since the account at hand holds this player's mods and not his.
    int rating = _overrideMods             ? CharacterUtils::CalculatePowerLevel(character, &*_overrideMods, Records())
                 : _anotherPlayerCharacter ? 0
                                           : CharacterUtils::CalculatePowerLevel(character, PlayerAccount(), Records());
    _powerRatingText->SetText(UIUtility::ToAbbreviation(rating, false, false));
}

// Turns the remembered switches into what is seen. The grey is worked out anew each time from
// death and gear, so a SetDesaturation from outside lasts only until the next UpdateVisuals.
void CharacterChiclet::ShowMarkers(const ::Character* character) {
    // The alive flag counts only while persistent health is shown; it starts as false, and without
    // this test each new card would look dead.
    bool dead = _showPersistentHealthDeath && !_persistentAliveStatus;
    SetDesaturation(dead || _showGearTooLow);
    IfThere::Show(_notAvailableDead, dead);
    IfThere::Show(_healthBar, _showPersistentHealthDeath);
    IfThere::SetValue(_healthBar, _persistentHealthPercentage);
    IfThere::Show(_notAvailableGearTooLow, _showGearTooLow);

    const FactionData* faction = _unitData ? _unitData->_faction.Data() : nullptr;
    IfThere::Show(_factionGroup, faction && _showFactionData);
    if (faction) {
        IfThere::SetText(_factionText, faction->_displayCode);
        IfThere::SetColor(_factionText, faction->_displayCodeColor);
    }
    // The two markers below need the character or his weapon, and stay as they are without one.
    if (!character)
        return;
    IfThere::Show(_notAvailableForExpedition, _showExpedition && CharacterUtils::IsOnExpedition(character));
    IfThere::Show(_weaponQuestAvailable, _showWeaponQuestAvailable);
    if (_showWeaponQuestAvailable) {
        const EquipmentData* weapon = CharacterUtils::GetEquipmentInSlot(character, EquipmentSlotType::Weapon);
        // The colour is that of two tiers above the weapon he wears: tier 3 gives the colour of
        // tier 5, and no weapon counts as 0 and gives that of tier 2.
        IfThere::SetColor(_weaponQuestColored, TierColor((weapon ? weapon->_equipmentTier : 0) + 2));
    }
}

void CharacterChiclet::ShowExpedition(bool show) {
    // `exchange` stores the new value and hands back the old one, so the card is drawn again only
    // on a change.
    if (std::exchange(_showExpedition, show) != show)
        UpdateVisuals();
}

void CharacterChiclet::ShowGearTooLow(bool show) {
    if (std::exchange(_showGearTooLow, show) != show)
        UpdateVisuals();
}

void CharacterChiclet::ShowWeaponAvailable(bool show) {
    _showWeaponQuestAvailable = show;
    UpdateVisuals();
}

void CharacterChiclet::ShowFaction(bool show) {
    if (std::exchange(_showFactionData, show) != show)
        UpdateVisuals();
}

void CharacterChiclet::ShowPersistentHealth(bool enable, float healthPercentage, bool isAlive) {
    // Turning off what is off already changes nothing. While it is on, every call draws again, as
    // the health may differ though the switch doesn't.
    if (!enable && !_showPersistentHealthDeath)
        return;
    _showPersistentHealthDeath = enable;
    _persistentHealthPercentage = healthPercentage;
    _persistentAliveStatus = isAlive;
    UpdateVisuals();
}

void CharacterChiclet::SetBadge(bool show) { IfThere::Show(_badge, show); }
void CharacterChiclet::Highlight(bool show) { IfThere::Show(_highlight, show); }

void CharacterChiclet::SetDesaturation(bool enable) {
    for (const Ref<Widget>& widget : _characterIconFx)
        widget->SetGrey(enable);
}

// The icons are filled again only when the group goes from hidden to shown, and before it is
// turned on, so old gear isn't seen. If it is shown already, nothing is reloaded.
void CharacterChiclet::ShowGearGroup(bool show) {
    if (!_equipmentGroup)
        return;
    if (auto character = show && !_equipmentGroup->ActiveSelf() ? Character() : nullptr)
        SetEquipment(character->Equipment);
    _equipmentGroup->SetActive(show);
}

void CharacterChiclet::ShowSummaryIcon(bool show) {
    IfThere::Show(_damageTypeEquipmentIcon, show);
    if (show)
        SetLowestEquipmentSingleIcon();
}

// The hearts and the gear share the foot: one goes when the other comes. The mods are hidden
// either way.
void CharacterChiclet::ShowHearts(bool show) {
    IfThere::Show(_heartsGroup, show);
    ShowGearGroup(!show);
    IfThere::Show(_modIconsObject, false);
}

void CharacterChiclet::ShowMods(bool show) {
    ShowGearGroup(!show);
    // Has to come before SetMods, which leaves at once while this object is off.
    IfThere::Show(_modIconsObject, show);
    SetMods();
}

void CharacterChiclet::ShowDamageTypes(bool show) {
    ShowSummaryIcon(show);
    ShowGearGroup(!show);
}

// Unlike ShowDamageTypes, this doesn't bring the gear back: with false the foot has neither the
// gear nor the single icon.
void CharacterChiclet::SetEquipmentForDamageTypes(bool setIt) {
    ShowSummaryIcon(setIt);
    ShowGearGroup(false);
    IfThere::Show(_modIconsObject, false);
}

// At the highest tier `needed` is empty: the text says MAX, the bar is full even if a
// `sliderValue` is given, and no tier-up is offered. Otherwise it is offered from the exact number
// on, so 50 of 50 is enough.
void CharacterChiclet::SetShardInfo(int currentShards, int currentTier, std::optional<float> sliderValue) {
    std::optional<int> needed = CharacterProgress::ShardsNeeded(currentTier);
    IfThere::SetText(_shardAmount, NumberText(currentShards));
    IfThere::SetText(_shardMax, needed ? NumberText(*needed) : "MAX");
    IfThere::SetValue(_shardBar,
                      needed && sliderValue ? *sliderValue : CharacterProgress::ShardShare(currentShards, currentTier));
    IfThere::Show(_starGroupObject, currentTier != 0);
    IfThere::ShowFirst(_tierStars, currentTier);
    IfThere::Show(_tierUpReady, needed && currentShards >= *needed);
}

// `sliderValue` moves only the bar; the level's text always follows `currentLevel`. That lets
// AnimateXP pass the level that is just being filled, though the character has a higher one by
// now.
void CharacterChiclet::SetLevelInfo(int currentXP, int currentLevel, std::optional<float> sliderValue) {
    IfThere::SetValue(_xpBar, sliderValue.value_or(CharacterProgress::XPShare(currentXP, currentLevel)));
    if (!_level)
        return;
    const Shared<::Character> character = Character();
    std::string level = NumberText(currentLevel);
    // For an NPC or another player's hero, level 1 gives no text and hides the label. An own hero
    // is marked MAX when he is level with the account: 30 in an account of level 30, but not 29.
    if (_anotherPlayerCharacter || (character && character->IsNPC))
        level = currentLevel > 1 ? level : "";
    else if (currentLevel == PlayerAccount().AccountProgress->AccountLevel)
        level = Format("<color=#EBC334>MAX</color> {0}", currentLevel);
    _level->SetActive(!level.empty());  // or its plaque would stand there empty
    _level->SetText(std::move(level));
}

void CharacterChiclet::SetLoyaltyInfo(int numHearts) { IfThere::ShowFirst(_activeHearts, numHearts); }

void CharacterChiclet::ShowEquipmentTier(int tier) {
    Color color = TierColor(tier);
    IfThere::SetColor(_equipmentBorder, color);
    IfThere::SetColor(_raidBG, color);
    IfThere::Show(_raidBG, EquipmentIcon::IsRaidTier(tier));
}

// The frame's colour comes from the character and the icons from `equipment`, so both should be of
// the same hero.
void CharacterChiclet::SetEquipment(const EquipmentSlotTypeStringDictionary& equipment) {
    const Shared<::Character> character = Character();
    bool wearsAny = character && std::ranges::any_of(equipment, [](auto& worn) { return !worn.second.empty(); });
    // An override above 0 wins. Otherwise the floor is asked for only if some slot has an id in
    // it; with bare slots the tier is 0.
    ShowEquipmentTier(_equipmentTierOverride > 0 ? _equipmentTierOverride
                      : wearsAny                 ? CharacterUtils::EquipmentFloor(character.get())
                                                 : 0);
    IfThere::ShowFirst(_equipmentIcons, equipment.empty() ? 0 : int(_equipmentIcons.size()));
    // Icon i belongs to slot i of EQUIPMENT_SLOTS, so the template's order counts. The smaller of
    // both sizes keeps the index inside either list.
    for (size_t i = 0; i < std::min(_equipmentIcons.size(), std::size(EQUIPMENT_SLOTS)); i++) {
        EquipmentSlotType slot = EQUIPMENT_SLOTS[i];
        const std::string* id = equipment.Find(slot);
        // Null for a slot with nothing in it; its icon is still set up, with the slot alone.
        EquipmentData* worn = id ? Records().Get<EquipmentData>(*id, true) : nullptr;
        _equipmentIcons[i]->Init(worn, slot, character, false, _showEquipCraftable, false);
        // Lights up by slot and not by item: a new piece for a slot marks whatever is worn there.
        // `_newEquipment` may hold no null, as each entry's slot is read.
        if (worn && std::ranges::count(_newEquipment, slot, &EquipmentData::_equipmentSlotType))
            _equipmentIcons[i]->Highlight(true);
    }
}

// Looks for the worn piece of the lowest tier, beginning with the one on the head. Only a strictly
// lower tier replaces it, so of tiers 3, 2 and 2 the first 2 stays. Slots without a piece don't
// count.
void CharacterChiclet::SetLowestEquipmentSingleIcon() {
    const Shared<::Character> character = Character();
    if (!_damageTypeEquipmentIcon || !character)
        return;
    EquipmentData* lowest = CharacterUtils::GetEquipmentInSlot(character.get(), EquipmentSlotType::Head);
    for (auto& [slot, id] : character->Equipment)
        if (EquipmentData* worn = Records().Get<EquipmentData>(id, true);
            worn && (!lowest || worn->_equipmentTier < lowest->_equipmentTier))
            lowest = worn;
    // A lowest piece of tier 0 is shown as if there were none: an empty head slot.
    if (lowest && lowest->_equipmentTier == 0)
        lowest = nullptr;
    _damageTypeEquipmentIcon->Init(lowest, lowest ? lowest->_equipmentSlotType : EquipmentSlotType::Head, character, false, false,
                                   false);
}

// Does nothing while the group is off, so it has to be called again after turning it on.
void CharacterChiclet::SetMods() {
    const Shared<::Character> character = _modIconsObject && _modIconsObject->ActiveSelf() ? Character() : nullptr;
    if (!character)
        return;
    // The ids of another player's stones mean other stones in this account.
    auto stoneOf = [&](int id) -> Shared<Mod> {
        // An own hero's stones come from the account even if `_overrideMods` is set; for him that
        // list counts only in the power.
        if (!_anotherPlayerCharacter)
            return PlayerAccount().Mods->GetMod(id);
        // Without a list the loop runs over an empty one, and each stone is simply not found.
        for (const Shared<Mod>& mod : _overrideMods.value_or(Mods()))
            if (mod->ModId == id)
                return mod;
        return nullptr;
    };
    ModSlot::ShowEquippedBoard(_modIcons, *character, stoneOf, false, _showEquipCraftable);
}

// Adds up the levels in between. From level 3 with 40 to level 5 with 10, where levels 3 and 4
// need 100 and 120, it is 10 - 40 + 100 + 120 = 190. If the earlier state has the higher level,
// only the experience in the present level counts.
int CharacterChiclet::DetermineXPEarnedFromPreviousState(const ::Character& character, const ::Character& previousState) {
    if (previousState.CurrentLevel > character.CurrentLevel)
        return character.XPProgress;
    int earned = character.XPProgress - previousState.XPProgress;
    for (int level = previousState.CurrentLevel; level < character.CurrentLevel; level++)
        earned += CharacterProgress::XPNeeded(level);
    return earned;
}

// The way back from the sum above: 190 taken from level 5 with 10 leads to level 3 with 40 again.
CharacterChiclet::Progress CharacterChiclet::DetermineStartingLevelAndXP(const ::Character& character, int xpAmountEarned) {
    Progress start{character.CurrentLevel, character.XPProgress};
    CharacterProgress::TakeBack(start.Step, start.Amount, xpAmountEarned, CharacterProgress::XPNeeded);
    return start;
}

CharacterChiclet::Progress CharacterChiclet::DetermineStartingTierAndShards(const ::Character& character, int shardAmountEarned) {
    // A negative amount counts as 0, and more than he has leads to 0: 12 shards with 20 earned
    // begin at 0.
    return {character.CurrentTier, std::max(character.ShardProgress - std::max(shardAmountEarned, 0), 0)};
}

// The character must hold the new experience already, since the start is reckoned back from him.
void CharacterChiclet::ShowXPEarned(int xpEarned, const ::Character* previousState) {
    const Shared<::Character> character = Character();
    if (xpEarned <= 0 || !character)
        return;
    // The amount handed in has then only decided whether to begin at all. If the difference comes
    // out as 0 or less, the start equals the end and the bar doesn't move.
    if (previousState)
        xpEarned = DetermineXPEarnedFromPreviousState(*character, *previousState);
    // Two routines at once would both write the same bar.
    _xpAnimation.Stop();
    _xpAnimation = StartRoutine(
        AnimateXP(DetermineStartingLevelAndXP(*character, xpEarned), {character->CurrentLevel, character->XPProgress}));
}

void CharacterChiclet::ShowShardsEarned(int shardsEarned) {
    const Shared<::Character> character = Character();
    if (shardsEarned <= 0 || !character)
        return;
    _shardsAnimation.Stop();
    _shardsAnimation = StartRoutine(AnimateShards(DetermineStartingTierAndShards(*character, shardsEarned),
                                                  {character->CurrentTier, character->ShardProgress}));
}

/// By real time, like all on the canvas: the battle before may have been fast, or stand still.
static Task<> Fill(float from, float to, std::function<void(float)> show) {
    // Shows `from` at once but never quite `to`, so the caller has to set the end itself. From 0.2
    // to 0.8 it stands at 0.5 after 0.45 seconds. If there is nothing to fill, it ends without
    // showing a value or waiting for a frame.
    for (float seconds = 0; from < to && seconds < FILL_SECONDS; seconds += Time::UnscaledDelta()) {
        show(from + (to - from) * seconds / FILL_SECONDS);
        co_await NextFrame();
    }
}

Task<> CharacterChiclet::AnimateXP(Progress from, Progress to) {
    if (_xpGain)
        _xpGain->Play();
    // One round for each level. From level 3 with 40 to level 5 with 10, it fills level 3 from 40
    // to its end, level 4 from empty to full, and level 5 from 0 to 10, with a level-up after the
    // first two.
    for (; from.Step <= to.Step; from = {from.Step + 1, 0}) {
        const int level = from.Step, xp = level < to.Step ? CharacterProgress::XPNeeded(level) : to.Amount;
        co_await Fill(CharacterProgress::XPShare(from.Amount, level), CharacterProgress::XPShare(xp, level),
                      [this, xp, level](float bar) { SetLevelInfo(xp, level, bar); });
        if (level < to.Step)
            ShowLevelUp(level, level + 1);
    }
    // Puts the bar on the exact end, which Fill stops short of.
    SetLevelInfo(to.Amount, to.Step);
    if (_xpGain)
        _xpGain->Stop();
}

// Only the bar moves; the numbers are the final ones from the first frame. At the highest tier
// both shares are 1, so Fill has nothing to do.
Task<> CharacterChiclet::AnimateShards(Progress from, Progress to) {
    co_await Fill(CharacterProgress::ShardShare(from.Amount, to.Step), CharacterProgress::ShardShare(to.Amount, to.Step),
                  [this, to](float bar) { SetShardInfo(to.Amount, to.Step, bar); });
    SetShardInfo(to.Amount, to.Step);
}

void CharacterChiclet::ShowLevelUp(int, int) {
    IfThere::Show(_xpLevelUp, false);  // a second level begins it again
    IfThere::Show(_xpLevelUp, true);
    if (auto* leap = _level ? _level->Owner().Get<ClipPlayer>() : nullptr)
        leap->Play();
}
