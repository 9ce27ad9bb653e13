/*
 * Describes the selected battle and starts it on request. UpdateBattleDescriptionPanel works out
 * whether the battle is barred, then hands it to helpers that explain the bar, set the farm
 * button, colour the damage icons and build the reward cards. OnFightButton puts the requirements
 * question again and turns the answer into a message box, an offer of energy or the step to the
 * raid setup. The widgets keep what they were given until the next update, so a change in the
 * account or the selection needs a new call.
 */
#include "account/PlayerAccount.h"
#include "battle_setup/RaidSelectState.h"
#include "meta/campaign/BattleRewards.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "meta/campaign/WeaponQuestUnlockRewardIcon.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/units/UnitData.h"
#include "modes/events/EventBattleCard.h"
#include "modes/events/EventBattleCardCharacterIconRequirement.h"
#include "rewards/RewardCard.h"
#include "rewards/RewardUtility.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

using enum CampaignUtility::BattleRequirementError;

// The old cards go first because ShowRewards only appends. With no battle selected, the name is
// emptied, the button and both groups are hidden, and the helpers, which need a real battle, are
// not reached.
void CampaignPanelCombo::UpdateBattleDescriptionPanel() {
    _rewardsRect->DestroyChildren();
    const BattleData* battle = SelectedBattle();
    _battleName->SetText(battle ? battle->_name : "");
    _fightButton->SetActive(battle != nullptr);
    if (!battle) {
        _lockedGroup->SetActive(false);
        return _unlockedGroup->SetActive(false);
    }
    // A locked battle may still meet its requirements. The reason can then stay None, which
    // ShowLockExplanation words as plain "Locked".
    RequirementError error = None;
    const bool locked = CampaignUtility::IsBattleLocked(PlayerAccount(), battle);
    const bool meets = CampaignUtility::MeetsBattleRequirements(PlayerAccount(), battle, &error);
    // The debug flag lifts the bar, but `locked` on its own still disables the fight button below.
    const bool barred = (locked || !meets) && !DebugUtility::IgnoreMinSquadCountRequirements;
    _lockedGroup->SetActive(barred);
    _unlockedGroup->SetActive(!barred);
    if (barred)
        ShowLockExplanation(*battle, error);

    const double power = CharacterUtils::CalculateReccomendedPowerLevel(battle, Records());
    _battleRequirements->SetText(UIUtility::ToAbbreviation(power, false, false));
    // Unmet requirements alone leave the button pressable, so that OnFightButton can answer with
    // the reason. A battle with a weapon prize is the exception: while it is barred, its button is
    // off.
    _fightButton->SetInteractable(!locked && !(barred && WeaponQuestUtility::GetPrize(*battle)));
    _fightButton->SetCost(battle->_cost);
    ShowFarmButton(*battle);
    ShowDamageTypes(*battle);
    ShowRewards(*battle);
}

/// The requirements that ask for one hero.
static std::vector<const CharacterRequirementData*> NamedHeroes(const BattleData& battle) {
    // The pointers lead into the battle's own lists and are good only as long as that data stays
    // in place. A class asked for twice appears twice.
    std::vector<const CharacterRequirementData*> named;
    for (const CharacterRequirementList& squad : battle._characterRestrictionList)
        for (const CharacterRequirementData& requirement : squad.RequirementsList)
            if (requirement._classRestriction)
                named.push_back(&requirement);
    return named;
}

// The flag alone is not enough: requirements that name no class would leave an empty row of icons
// in place of an explanation.
static bool CanDisplayCharacterRestrictions(const BattleData& battle) {
    return battle._useCharacterRestrictions && !NamedHeroes(battle).empty();
}

// Reaching the minimum is enough: with a minimum of 4, a floor of 4 passes and a floor of 3 does
// not.
static bool IsGearedFor(const Shared<Character>& character, const BattleData& battle) {
    return CharacterUtils::EquipmentFloor(character.get()) >= battle._minimumGearTier;
}

static std::string LowGearText(const BattleData& battle) {
    // Counts over all unlocked characters, not over a chosen squad. With 3 geared, a minimum of 5
    // and tier 4, the text starts "You have 3/5 characters in full tier 4 gear".
    const int geared = int(std::ranges::count_if(PlayerAccount().UnlockedCharacters(), [&](const Shared<Character>& character) {
        return IsGearedFor(character, battle);
    }));
    if (geared > 0)
        return Format("You have {0}/{1} characters in full tier {2} gear. Craft or Farm previous bosses to get geared up!",
                      geared, battle._minimumCharacters, battle._minimumGearTier);
    return Format("You do not have any characters ready for this fight. They'll need a full set of tier {0} gear equipped. "
                  "Craft or Farm previous bosses to get geared up!",
                  battle._minimumGearTier);
}

/// Who still lacks the weapon that waits there, and what he must have reached.
static std::string HeirsText(const EquipmentData& weapon) {
    std::string heirs;
    for (const ClassData* heroClass : weapon._classRestrictions) {
        const std::vector<UnitData*> heir = ClientCharacterUtility::GetUnitDataFromClass(heroClass);
        // A class without a unit has no name to show, and front() needs at least one element.
        if (heir.empty())
            continue;
        const auto own = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(heir.front()->_guid, true);
        const EquipmentData* worn = own ? CharacterUtils::GetEquipmentInSlot(own.get(), EquipmentSlotType::Weapon) : nullptr;
        // A hero is named if he is not owned, holds no weapon or holds one of a lower tier. For a
        // tier 5 weapon, a hero with tier 4 is named and one with tier 5 is not. Two names read "A
        // or B".
        if (!worn || worn->_equipmentTier < weapon._equipmentTier)
            heirs += (heirs.empty() ? "" : " or ") + heir.front()->_name;
    }
    if (heirs.empty())
        return "All who can carry the weapon from here have theirs.";
    // The gear asked for is one tier below the weapon: a tier 5 weapon gives "tier IV".
    return Format("{0} may go, from level {1} on and in full tier {2} gear.", heirs, weapon._minCharacterLevel,
                  UIUtility::ToRoman(weapon._equipmentTier - 1));
}

/// Its squads may ask for more than its minimum.
static int CharactersNeeded(const BattleData& battle) {
    // A minimum of 5 with 8 places to fill gives 8. The lock explanation and Refusal both use
    // this, so they name the same number.
    return std::max(battle._minimumCharacters, CampaignUtility::PlacesToFill(&battle));
}

// Called only while the battle is barred. Exactly one of three explanations shows: hero icons come
// before any error, then the count of missing characters, then the default text.
void CampaignPanelCombo::ShowLockExplanation(const BattleData& battle, RequirementError error) {
    const bool showsHeroes = CanDisplayCharacterRestrictions(battle);
    // If 8 are needed and 6 are unlocked, the text below asks for 2 more.
    const bool tooFew = !showsHeroes && error == NotEnoughCharacters;
    _lockedRequiredCharactersGroup->SetActive(showsHeroes);
    _notEnoughCharactersGroup->SetActive(tooFew);
    _notEnoughCharactersButton->SetActive(Screens::Recruit.IsBuilt());
    _lockedDefaultText->SetActive(!showsHeroes && !tooFew);
    if (showsHeroes)
        SetUpChrIconsForRequirement(battle);
    else if (tooFew)
        _notEnoughCharactersText->SetText(
            Format("You need {0} more characters to start this battle. Open scrolls to recruit more!",
                   CharactersNeeded(battle) - int(PlayerAccount().UnlockedCharacters().size())));
    else if (error == CharacterRequirementNotMet) {
        // Null when the battle has no weapon prize; the line about the heirs is then left out.
        const EquipmentData* weapon = WeaponQuestUtility::GetPrize(battle);
        _lockedDefaultText->SetText("You do not have enough characters who meet this battle's requirements." +
                                    (weapon ? "\n" + HeirsText(*weapon) : ""));
    } else
        _lockedDefaultText->SetText(error == LowGear ? LowGearText(battle) : "Locked");
}

void CampaignPanelCombo::SetUpChrIconsForRequirement(const BattleData& battle) {
    const auto* accountManager = ServiceLocator::Get<AccountManager>();
    FillRows(_characterRequirements, NamedHeroes(battle), [&](auto& icon, const CharacterRequirementData* requirement) {
        UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(requirement->_classRestriction);
        // Without a unit there is neither name nor picture, so the row is hidden instead of
        // filled.
        if (!unit)
            return icon.SetActive(false);
        // The order matters: the character is looked up for its gear only after
        // HasRequiredCharacter has said yes.
        const bool ready = EventBattleCard::HasRequiredCharacter(accountManager, requirement) &&
                           IsGearedFor(accountManager->GetCharacterByUnitID(unit->_guid, true), battle);
        // The click comes after this function has returned, so `unit` is captured by value; a
        // reference to the local would dangle.
        icon.Setup(unit->_name, unit->_iconAsset, requirement->_tierRestriction, battle._minimumGearTier, 0, ready,
                   [unit] { Screens::ItemSources(LootData(LootType::Character, 1, unit), nullptr, true); });
    });
}

/// The map tells of farming when it tells of refills.
void CampaignPanelCombo::ShowFarmButton(const BattleData& battle) {
    const BattleUtility::Farming farming = BattleUtility::GetFarming(PlayerAccount(), &battle);
    const FeatureUnlockData* refills = Records().Get<FeatureUnlockGlobalsData>()->_energyRefresh;
    // All three must hold for the button to be seen: farming is offered, the battle was completed
    // before, and the refill feature is unlocked.
    _farmButton->SetActive(farming != BattleUtility::Farming::NotOffered &&
                           CampaignUtility::IsBattleComplete(PlayerAccount(), &battle) &&
                           ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(refills));
    // An offered state other than Allowed leaves the button visible but disabled.
    _farmButton->SetInteractable(farming == BattleUtility::Farming::Allowed);
    _farmButtonLock->SetActive(false);
}

void CampaignPanelCombo::ShowDamageTypes(const BattleData& battle) {
    const GlobalsAssetsData& assets = *Records().Globals()->_globalAssetsData;
    // Answers whether there is a type to recommend. `Any` also gets the magical colour, but that
    // is not seen because the icon's parent is hidden.
    auto show = [&](Image& icon, ClassDamageType type) {
        icon.SetColor(type == ClassDamageType::Physical ? assets._physicalDamageTypeColor : assets._magicalDamageTypeColor);
        icon.Owner().Parent()->SetActive(type != ClassDamageType::Any);
        return type != ClassDamageType::Any;
    };
    const bool attack = show(*_recommendedAttackDamageIcon, battle._reccomendedAttackDamageType);
    // Both calls are made before the `||` below. Written inside it, a set attack type would skip
    // the defense icon and leave it as the previous battle had it.
    const bool defense = show(*_recommendedDefenseDamageIcon, battle._reccomendedDefenseDamageType);
    _recomendedDamageTypeGroup->SetActive(attack || defense);
}

void CampaignPanelCombo::ShowRewards(const BattleData& battle) {
    // Two features give " - A - B" under the heading. If the string stays empty, the whole object
    // is hidden.
    std::string features;
    for (const FeatureUnlockData* feature : BattleRewards::Features(battle))
        features += " - " + feature->_name;
    _featureUnlockText->SetText("Feature Unlock:\n" + features);
    _featureUnlockObject->SetActive(!features.empty());

    auto addCard = [this](const LootData& loot) {
        return RewardUtility::GetRewardCard(loot, _rewardsRect.Get(), AspectRatioFitterType::ListAspectRatioFitter);
    };
    // Cards stand in the order they are made: sorted first-win loot, then the weapon, then the
    // loot of every win. Only the first group is marked as one-time, and only where a card was
    // really made.
    std::vector<LootData> firstWin = BattleRewards::OfFirstWin(battle);
    BattleRewards::SortForCards(firstWin);
    for (const LootData& loot : firstWin)
        if (RewardCard* card = addCard(loot))
            card->IsOneTimeLoot(true);
    if (const EquipmentData* weapon = BattleRewards::Weapon(battle))
        _weaponUnlockRewardItem.Instantiate(_rewardsRect.Get())->Setup(*weapon);
    for (const LootData& loot : BattleRewards::OfEveryWin(battle))
        addCard(loot);
    // The list may still be scrolled to where the last battle's cards were left.
    if (auto* list = _rewardsRect->GetInParents<Scroll>())
        list->SetPosition(0);
}

// The last sentence serves NotEnoughCharacters and any other error not tested above it.
static std::string Refusal(const BattleData& battle, CampaignUtility::BattleRequirementError error) {
    if (error == LowGear)
        return Format("You do not meet the minimum gear required for this battle (tier {0}). Go equip better gear!\n"
                      "Need {1} Characters.",
                      UIUtility::ToRoman(battle._minimumGearTier), battle._minimumCharacters);
    if (error == CharacterRequirementNotMet)
        return "You do not meet the character requirments for this battle. Go recruit!";
    return Format("You do not have the minimum amount ({0}) of characters. Go recruit!", CharactersNeeded(battle));
}

// Counts on a selected battle, since the button is active only when there is one. Requirements
// come before energy, so nobody is offered energy for a battle he may not enter.
void CampaignPanelCombo::OnFightButton() {
    BattleData* battle = SelectedBattle();
    RequirementError error = None;
    if (!DebugUtility::IgnoreMinSquadCountRequirements &&
        !CampaignUtility::MeetsBattleRequirements(PlayerAccount(), battle, &error)) {
        MessageBoxPanel::ShowMessageBox("Required Characters", Refusal(*battle, error));
        return;
    }
    // A cost without an energy type skips this check. Having exactly the amount is enough: with a
    // cost of 10, 10 goes on, while 9 opens the energy offer and leaves this panel open.
    if (EnergyData* energy = battle->_cost._energy; energy && _accountManager->GetEnergyAmount(energy) < battle->_cost._amount)
        return Screens::BuyEnergy(energy);
    _gameStateManager->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = battle});
    Close(true);
}

void CampaignPanelCombo::OpenRecruitShop() {
    // Outside HomeState the press does nothing and the panel stays open.
    if (!_gameStateManager->GetState<HomeState>()->Active())
        return;
    Close(false);
    Screens::Recruit();
}
