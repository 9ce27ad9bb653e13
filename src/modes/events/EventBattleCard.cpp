/*
 * Fills the card of one event battle from the player's account and starts the fight or the
 * farming. Init does all the drawing and runs again whenever the account changes, so each step
 * must also undo what an earlier run left. It shows either the player's best or the possible
 * rewards, then sets the buttons and the lock, and last lets a missing required hero override that
 * look. The static HasRequiredCharacter serves both that check and the icons that explain it.
 */
#include "modes/events/EventBattleCard.h"
#include "account/PlayerAccount.h"
#include "battle_setup/RaidSelectState.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/units/UnitData.h"
#include "modes/BestHaul.h"
#include "modes/events/BattleSequenceEventPanel.h"
#include "modes/events/EventBattleCardCharacterIconRequirement.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(EventBattleCard, _title, _recommendedLevelText, _requiredGearText, _highScoreText, _highScoreCount, _lootDropContent,
       _filledStars, _fightButton, _fightButtonFarmGroup, _farmButton, _farmableButtonGroup, _nonFarmableButtonGroup,
       _lootObtainedCheckmark, _lockGroup, _recGroup, _bgImage, _highScoreIcon, _bgImageFX, _turnOffForRecFail, _content,
       _characterRequirementCards)

bool EventBattleCard::HasRequiredCharacter(const AccountManager* accountManager, const CharacterRequirementData* chrRecData) {
    // A missing requirement counts like one without a class, so callers may pass null.
    const CharacterClassData* wanted = chrRecData ? chrRecData->_classRestriction.Data() : nullptr;
    if (!wanted)
        return true;
    // A class for which no unit is found can't be met and gives false, as does a hero the account
    // lacks. With a required tier of 3, a hero at tier 2 fails and one at 3 passes.
    const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(wanted);
    const Shared<Character> hero = unit ? accountManager->GetCharacterByUnitID(unit->_guid, true) : nullptr;
    return hero && hero->CurrentTier >= chrRecData->_tierRestriction;
}

void EventBattleCard::OnCreated() {
    // Both fight buttons do the same, and Init gives them the same state; which is seen depends on
    // the button group shown.
    _fightButton->OnClick.AddListener(this, &EventBattleCard::OnFightButton);
    _fightButtonFarmGroup->OnClick.AddListener(this, &EventBattleCard::OnFightButton);
    _farmButton->OnClick.AddListener(this, &EventBattleCard::OnFarmButton);
}

void EventBattleCard::OnAccountUpdated() {
    // An inactive card isn't redrawn; it catches up at its next Init. An active one has its event
    // and battle set by the first Init, which is also where it starts listening.
    if (Active())
        Init(_event, _battle);
}

void EventBattleCard::Init(const ScheduledEventData* eventData, BattleData* battle) {
    _event = eventData;
    _battle = battle;
    ServiceLocator::Get<AccountManager>()->OnUserAccountAnythingUpdated.AddListener(this, &EventBattleCard::OnAccountUpdated);
    const UserAccount& account = PlayerAccount();
    // Filled in by the completion check below; the zero stands if that check leaves it alone.
    int stars = 0;
    const bool isComplete = ScheduledEventUtility::IsEventBattleComplete(account, battle, eventData, &stars);
    const bool isLocked =
        !ClientScheduledEventUtility::UnlockAllEvents && ScheduledEventUtility::IsEventBattleLocked(account, battle, eventData);
    // Takes back the look of an earlier run. It also clears the lock and the grey, so it must come
    // before both are set from isLocked further down.
    EnableCharacterRequirementVisuals(false);
    _title->SetText(battle->_name);
    // Left empty for a locked battle or one that asks for no gear; a tier of 3 reads "REQUIRED
    // GEAR: III".
    _requiredGearText->SetText(
        isLocked || battle->_minimumGearTier < 1 ? "" : "REQUIRED GEAR: " + UIUtility::ToRoman(battle->_minimumGearTier));
    _recommendedLevelText->SetText(Format("Recommended: Lv. {0}", battle->_recommendedCharacterLevel));
    IfThere::ShowFirst(_filledStars, stars);
    _bgImage->SetSprite(battle->_campaignSpriteAsset);

    // Otherwise each account update would add another set of reward cards.
    _lootDropContent->DestroyChildren();
    const AccountBattleProgress* best = Progress();
    // A best is shown only for events that reward one, and only once there is progress; before
    // that even those show the rewards.
    if (best && eventData->_eventBattleRewardType != ScheduledEventBattleRewardType::Normal)
        ShowBest(*best);
    else
        ShowRewards(isComplete);

    const BattleUtility::Farming farming = BattleUtility::GetFarming(account, battle);
    // Farming appears only after the battle is complete. Offered isn't the same as allowed: the
    // farm group may be visible while its button is disabled for lack of permission, a lock or a
    // cost the player can't pay.
    const bool isFarmable = isComplete && farming != BattleUtility::Farming::NotOffered;
    _farmableButtonGroup->SetActive(isFarmable);
    _nonFarmableButtonGroup->SetActive(!isFarmable);
    _farmButton->SetInteractable(farming == BattleUtility::Farming::Allowed && !isLocked &&
                                 CostUtility::CanAfford(account, battle->_cost));
    _fightButton->SetInteractable(!isLocked);
    _fightButtonFarmGroup->SetInteractable(!isLocked);
    _lockGroup->SetActive(isLocked);
    _bgImageFX->SetGrey(isLocked ? 1.0f : 0.0f);
    // Requirements no longer matter for the look once the battle is complete.
    if (isComplete || !battle->_useCharacterRestrictions)
        return;
    // One unmet requirement in any squad is enough. This runs last because it turns on the lock
    // and the grey even for a battle that isn't locked.
    for (const CharacterRequirementList& squad : battle->_characterRestrictionList)
        for (const CharacterRequirementData& requirement : squad.RequirementsList)
            if (!HasRequiredCharacter(ServiceLocator::Get<AccountManager>(), &requirement))
                return EnableCharacterRequirementVisuals(true);
}

/// The event's own, if it keeps any.
const AccountBattleProgress* EventBattleCard::Progress() const {
    // The cast gives null if there is no active event or if it is of another kind; then the
    // account's general battle progress is used. Either way the result is null for a battle
    // without a record.
    const auto own =
        std::dynamic_pointer_cast<const BattleSequenceEvent>(ScheduledEventUtility::GetActiveEvent(_event, PlayerAccount()));
    return own ? own->EventBattleHistory.Find(_battle->_guid) : PlayerAccount().AccountBattleProgress->Find(_battle->_guid);
}

void EventBattleCard::ShowBest(const AccountBattleProgress& best) {
    const bool countsDrops = _event->_eventBattleRewardType == ScheduledEventBattleRewardType::LootDrop;
    _lootObtainedCheckmark->SetActive(false);
    _highScoreIcon->SetActive(countsDrops);
    // Events that don't count drops show the highest damage and need neither haul nor icon.
    if (!countsDrops) {
        _highScoreText->SetText("");
        return _highScoreCount->SetText("Best: " + NumberText(best.MaxDamageDealt, "N0"));
    }
    const BestHaul haul(&best, *_battle);
    // Only the first currency in the haul is shown. If there is none, or its data isn't a
    // currency, the card shows 0 with the soft currency's icon.
    const auto money = std::ranges::find(haul.Loot, LootType::Currency, &LootData::_lootType);
    const auto* currency = money == haul.Loot.end() ? nullptr : dynamic_cast<const CurrencyData*>(money->_data.Data());
    _highScoreText->SetText(NumberText(currency ? money->_amount : 0, "N0"));
    _highScoreIcon->SetSprite((currency ? currency : Records().Globals()->_softCurrency.Data())->_iconAsset);
    _highScoreCount->SetText("Best: " + NumberText(haul.Boxes, "N0") + " Mimics");
}

void EventBattleCard::ShowRewards(bool isComplete) {
    std::vector<LootData> loot = LootUtility::AllPossibleLoot(_battle->_winLootBox, true, false);
    // The first-time loot is listed only while it can still be earned.
    if (!isComplete)
        std::ranges::move(LootUtility::AllPossibleLoot(_battle->_firstTimeLootBox, true, false), std::back_inserter(loot));
    // Aggregated after both boxes are joined, so that the cards are made from the combined list.
    loot = LootUtility::AggregateLoot(loot);
    for (const LootData& entry : loot)
        RewardUtility::GetRewardCard(entry, _lootDropContent.Get(), AspectRatioFitterType::ListAspectRatioFitter);
    const bool countsDamage = _event->_eventBattleRewardType == ScheduledEventBattleRewardType::HighestDamage;
    // The checkmark means that nothing is left to get. A battle with only first-time loot shows
    // its cards until it is complete and the checkmark afterwards; damage events never show it
    // here.
    _lootObtainedCheckmark->SetActive(!countsDamage && loot.empty());
    _highScoreIcon->SetActive(false);
    _highScoreText->SetText("");
    _highScoreCount->SetText(countsDamage ? "No Attempt" : "");
}

void EventBattleCard::EnableCharacterRequirementVisuals(bool enable) {
    // These objects are the opposite of the requirement group: they go off when it comes on.
    for (const Ref<Object>& object : _turnOffForRecFail)
        object->SetActive(!enable);
    _lockGroup->SetActive(enable);
    _recGroup->SetActive(enable);
    _bgImageFX->SetGrey(enable ? 1.0f : 0.0f);
    // The icons are filled only when they will be seen; when switched off they keep their old
    // contents inside the hidden group.
    if (enable)
        SetUpChrIconsForRequirement();
}

void EventBattleCard::SetUpChrIconsForRequirement() {
    // Holds pointers into the battle's own lists, which aren't changed while the rows are filled.
    std::vector<const CharacterRequirementData*> heroes;
    for (const CharacterRequirementList& squad : _battle->_characterRestrictionList)
        for (const CharacterRequirementData& requirement : squad.RequirementsList)
            if (requirement._classRestriction)
                heroes.push_back(&requirement);
    FillRows(_characterRequirementCards, heroes,
             [](EventBattleCardCharacterIconRequirement& icon, const CharacterRequirementData* requirement) {
                 const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(requirement->_classRestriction);
                 // Heroes the player already has are listed too, each with its own result, so the
                 // player can see which one is missing. Without a unit the name and icon stay
                 // empty.
                 icon.Setup(unit ? unit->_name : "", unit ? unit->_iconAsset : AssetReference(), requirement->_tierRestriction, 0,
                            0, HasRequiredCharacter(ServiceLocator::Get<AccountManager>(), requirement));
             });
}

void EventBattleCard::OnFightButton() {
    ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = _battle});
    // The card keeps no reference to its panel, so the panel is closed by type.
    ServiceLocator::Get<UIManager>()->Close<BattleSequenceEventPanel>(true);
}

void EventBattleCard::OnFarmButton() { Screens::Farm(_battle, nullptr); }
