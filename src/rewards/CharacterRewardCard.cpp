/*
 * Draws a hero, or shards of one, as a portrait with rarity, hearts and an amount. Loot whose unit
 * the account can find goes through InitWithCharacter, and other loot is drawn from its unit data
 * alone. The two overloads for ranges feed into that same path: the one for a box works out the
 * least and the most, and the one for numbers builds a piece of loot from them and then writes the
 * range over the amount. Both ways of drawing end in the same private helpers, so portrait, hearts
 * and text are set anew each time a card is used again.
 */
#include "rewards/CharacterRewardCard.h"
#include "account/PlayerAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/loot/LootUtility.h"
#include "model/units/UnitData.h"
#include "ui/IfThere.h"

FIELDS(CharacterRewardCard, _characterImage, _amount, _amountCentered, _newRecruitText, _amountGroup, _rarityCommon,
       _rarityUncommon, _rarityRare, _rarityEpic, _heartGroups, _heartsFiled)

void CharacterRewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    RewardCard::Initialize(lootItem, std::move(deepLink));
    if (auto character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(lootItem._data._guid, true))
        return InitWithCharacter(lootItem, *character, false, false);
    auto* unit = dynamic_cast<const UnitData*>(lootItem._data.Data());
    bool joins = unit && lootItem._unlockCharacter;
    ShowUnit(unit);
    ShowRecruit(joins, !joins);
    ShowHearts({});
    SetAmountText(NumberText(lootItem._amount, "N0"));
}

void CharacterRewardCard::InitWithCharacter(const LootData& lootItem, const Character& character, bool postEarnedLoot,
                                            bool isNew) {
    // Once the loot is on the account the character himself tells whether he is unlocked; before
    // that only the loot can.
    const bool unlocked = postEarnedLoot ? character.IsUnlocked : lootItem._unlockCharacter;
    const int hearts = isNew ? 0 : CharacterUtils::GetTotalHearts(&character, PlayerAccount());
    // InitWithCharacter is public and may be called without Initialize, so it has to keep the loot
    // itself.
    _lootItem = lootItem;
    ShowUnit(CharacterUtils::GetUnitData(&character));
    ShowRecruit(isNew && unlocked, isNew && !unlocked);
    // An empty optional hides the heart groups altogether, while 0 would show them unfilled.
    ShowHearts(isNew ? std::nullopt : std::optional(hearts));
    const bool countsHearts = postEarnedLoot && !lootItem._data._guid.empty();
    // The hearts are taken off again for named loot that was already earned: 50 shards and 3
    // hearts show as 47. For a new character hearts is 0, so the full amount stays, and the result
    // never falls below 0.
    SetAmountText(NumberText(std::max(lootItem._amount - (countsHearts ? hearts : 0), 0), "N0"));
}

bool CharacterRewardCard::Initialize(UnitData* character, int minShards, int maxShards, bool joins) {
    if (minShards == 0 && maxShards == 0)
        return false;
    auto collected = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(character ? character->_guid : "", false);
    // The loot carries the most that can drop plus the shards already collected, so with a range
    // of 2 to 5 and a progress of 10 it holds 15.
    Initialize(
        LootData(LootType::CharacterShards, maxShards + (collected ? collected->ShardProgress : 0), character, 1, false, joins),
        nullptr);
    // This must follow Initialize, which writes the amount of the loot into the same text. Equal
    // ends give one number, and 2 and 5 give "2-5".
    SetAmountText(minShards == maxShards ? NumberText(minShards, "N0") : Format("{0:N0}-{1:N0}", minShards, maxShards));
    return true;
}

bool CharacterRewardCard::Initialize(const LootBoxData* lootBox, UnitData* character) {
    const std::optional<LootData> any = LootUtility::GetBestLootOfType(lootBox, LootType::CharacterShards, nullptr, false);
    if (!any || any->_lootType == LootType::None)
        return false;
    // The box is searched again for the same kind of loot as was found: with no unit if the shards
    // name nobody, otherwise for this character.
    const UnitData* named = any->_data._guid.empty() ? nullptr : character;  // others are for whoever earns them
    return Initialize(character, LootUtility::GetWorstLootOfType(lootBox, LootType::CharacterShards, named, false)->_amount,
                      LootUtility::GetBestLootOfType(lootBox, LootType::CharacterShards, named, false)->_amount);
}

void CharacterRewardCard::ShowUnit(const UnitData* unit) {
    SetupRarity(unit);
    _characterImage->SetActive(unit != nullptr);
    if (!unit)
        return;
    _characterImage->SetSprite(unit->_iconAsset);
    IfThere::SetText(_itemName, unit->_name);
}

void CharacterRewardCard::SetupRarity(const UnitData* unitData) {
    auto* heroClass = unitData ? dynamic_cast<const CharacterClassData*>(unitData->_class.Data()) : nullptr;
    auto is = [heroClass](CharacterRarity rarity) { return heroClass && heroClass->_characterRarity == rarity; };
    IfThere::Show(_rarityCommon, is(CharacterRarity::Common));
    IfThere::Show(_rarityUncommon, is(CharacterRarity::Uncommon));
    IfThere::Show(_rarityRare, is(CharacterRarity::Rare));
    IfThere::Show(_rarityEpic, is(CharacterRarity::Epic));
}

void CharacterRewardCard::ShowRecruit(bool joins, bool centred) {
    IfThere::Show(_newRecruitText, joins);
    IfThere::Show(_amountCentered, centred);
    // The plain amount gives way only if there is a centred one to take its place; on a card
    // without it, it stays visible.
    _amount->SetActive(!centred || !_amountCentered);
}

void CharacterRewardCard::ShowHearts(std::optional<int> hearts) {
    IfThere::ShowFirst(_heartGroups, hearts ? int(_heartGroups.size()) : 0);
    IfThere::ShowFirst(_heartsFiled, hearts.value_or(0));
}

void CharacterRewardCard::SetAmountText(const std::string& text) {
    _amount->SetText(text);
    IfThere::SetText(_amountCentered, text);
}

void CharacterRewardCard::ShowAmount(bool show) { IfThere::Show(_amountGroup, show); }
