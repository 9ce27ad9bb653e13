/*
 * Shows one level of an ability and lets the player buy it when it is next in line. Initialize
 * works out the row's state from the character's tier, the ability's unlocking and the upgrades
 * done so far, and calls ShowCosts only for a row that can be bought. ShowCosts splits the price:
 * the soft currency goes on the button and into _scCost, the rest into the cost elements.
 * UpgradeAbility later uses the _scCost, _character and _wrapper that were stored here.
 */
#include "characters/roster/AbilityLevelInfo.h"
#include "account/PlayerAccount.h"
#include "characters/roster/AbilityUpgradeCostElement.h"
#include "characters/roster/Affording.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/costs/CostCollectionData.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"

FIELDS(AbilityLevelInfo, _abilityLevelText, _abilityLevelDescription, _upgradedParent, _lockedGroup, _lockedByTierGroup,
       _readyToUpgradeParent, _upgradeButton, _costs, _unlockedColor, _nextColor, _lockedColor)

void AbilityLevelInfo::OnCreated() {
    _upgradeButton->OnClick.AddListener(this, [this] { Start(UpgradeAbility()); });
}

void AbilityLevelInfo::Initialize(Shared<Character> character, const IUnlockableAbility* ability, int abilityLevel,
                                  bool notOwnedChar) {
    _character = std::move(character);
    _wrapper = ability;
    const auto row = size_t(abilityLevel);
    // Upgrade n is at position n - 1, so row 3 reads LevelData()[2]. Row 0 has no entry and falls
    // back to the default description, as does a row past the end.
    const AbilityLevelData* level = row >= 1 && row <= ability->LevelData().size() ? &ability->LevelData()[row - 1] : nullptr;
    const std::vector<int>& tiers = Records().Globals()->_abilityUpgradeTierRequirements;
    // Unlike the level data, the tier list is indexed by the row itself: with {0, 1, 3}, row 2
    // needs tier 3. Rows past its end count as locked.
    const bool lockedByTier = row >= tiers.size() || _character->CurrentTier < tiers[row];
    const bool unlocked = !notOwnedChar && ClientCharacterUtility::IsAbilityUnlocked(_character.get(), ability);
    const int done = CharacterUtils::AbilityUpgradeLevel(_character.get(), ability->Ability()->_guid);
    // With 2 upgrades done on an unlocked ability, rows 0 to 2 are reached, and row 3 is ready if
    // the tier allows it.
    const bool reached = unlocked && abilityLevel <= done;
    _readyToUpgrade = unlocked && abilityLevel == done + 1 && !lockedByTier;

    // Rows count from 0 but the player sees levels from 1, so row 0 reads as level 1.
    _abilityLevelText->SetText(NumberText(abilityLevel + 1));
    _abilityLevelDescription->SetText(level ? level->_description : ability->DefaultAbilityLevelDescription());
    _abilityLevelDescription->SetBold(_readyToUpgrade);
    _abilityLevelDescription->SetColor(reached ? _unlockedColor : _readyToUpgrade ? _nextColor : _lockedColor);
    _upgradedParent->SetActive(reached);
    // Exactly one state applies to a row: reached, ready, locked by tier or locked. A reached row
    // stays reached even if the tier test fails.
    _lockedGroup->SetActive(!reached && !_readyToUpgrade && !lockedByTier);
    _lockedByTierGroup->SetActive(!reached && lockedByTier);
    for (const Ref<Object>& object : _readyToUpgradeParent)
        object->SetActive(_readyToUpgrade);
    if (_readyToUpgrade)
        ShowCosts(level);
}

void AbilityLevelInfo::ShowCosts(const AbilityLevelData* level) {
    const CostCollectionData* price = level ? level->_upgradeCostData.Data() : nullptr;
    // A copy, because the soft currency is removed from it below and the record must keep its full
    // price.
    std::vector<CostData> costs = price ? price->_costs : std::vector<CostData>();
    auto isGold = [](const CostData& cost) { return cost._currency._guid == Records().Globals()->_softCurrency._guid; };
    auto gold = std::ranges::find_if(costs, isGold);
    // Copied out before erase_if, which invalidates the iterator.
    _scCost = gold == costs.end() ? CostData() : *gold;
    std::erase_if(costs, isGold);
    FillRows(_costs, costs, [](AbilityUpgradeCostElement& element, const CostData& cost) { element.Initialize(cost); });
    // Looks only at the costs left after the soft currency is taken out. If just that is short,
    // the button still works, and the tap leads to the offer in UpgradeAbility.
    _upgradeButton->SetInteractable(
        std::ranges::all_of(costs, [](const CostData& cost) { return CostUtility::CanAfford(PlayerAccount(), cost); }));
    _upgradeButton->SetCost(_scCost);
}

/// The account's signal has the card fill its rows again.
Task<> AbilityLevelInfo::UpgradeAbility() {
    if (!AffordsOrOffers(_scCost))
        co_return;
    // Created after the check, so a player who is sent to buy currency doesn't get the waiting
    // state. It lasts until the coroutine ends, including the wait for the account.
    WaitingGuard waiting;
    if (co_await ServiceLocator::Get<AccountManager>()->UpgradeAbility(_character, _wrapper->Ability()->_guid))
        HomeStateUICharacterRenderer::Celebrate();
}
