/*
 * Does a player's round of errands: claims what is free, sends out expeditions, strengthens heroes
 * and spends what is left in the shops. RunErrands sets the order, and most steps look at
 * _account, decide with the game's own rules and send a request through Ask, whose result tells
 * whether it worked. Strengthening goes in small steps that are repeated until none succeeds,
 * since one step changes what the next can afford. Several loops copy a list out of _account
 * first, so that they don't depend on it staying the same while requests go out.
 */
#include "model/abilities/UnlockableAbility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/Mod.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/SkinsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"
#include "model/events/BattlePassUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ExpeditionSlotData.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/EventRequests.h"
#include "model/net/ExpeditionRequests.h"
#include "model/net/MailRequests.h"
#include "model/net/StoreRequests.h"
#include "model/pvp/LeaderboardData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "tools/fight/MonthPlayer.h"

// Asking for a multiple is how callers keep a reserve: with times at 3, a price of 100 passes only
// if 300 are there, and 200 remain after paying. The cost is copied because the one passed in may
// belong to a record.
bool MonthPlayer::Affords(const CostData& cost, int times) const {
    CostData all = cost;
    all._amount *= times;
    return CostUtility::CanAfford(*_account, all);
}

// The order matters. Claims come first so that their yield can be spent, heroes are strengthened
// before altars and shops take materials, and once more at the end to use what the shops sold.
void MonthPlayer::RunErrands() {
    ClaimGifts();
    ClaimQuests();
    ClaimEvents();
    SendExpeditions();
    JoinAlliance();
    Strengthen();
    VisitAltars();
    Shop();
    Strengthen();
}

void MonthPlayer::ClaimGifts() {
    ClaimMailRequest letters;
    letters.ClaimAll = letters.DeleteAfterClaim = true;
    Ask(CLAIM_MAIL, letters);
    for (const EnergyData* kind : AllRecords<EnergyData>()) {
        const UserEnergy* energy = _account->Energies->UserEnergies.Find(kind->_guid);
        // Kinds of energy that the account doesn't hold, or that have no free refill now, are
        // passed over without a request.
        if (!energy || !EnergyUtils::FreeEnergyAvailable(*energy, _account.get()))
            continue;
        AddEnergyRequest request;
        // The records are read as const, but the request's field takes a plain pointer.
        request.Energy = const_cast<EnergyData*>(kind);
        request.FreeClaim = true;
        Ask(ADD_ENERGY, request);
    }
    for (const StoreCatalogData* catalog : AllRecords<StoreCatalogData>())
        for (const StoreEntryData* entry : StoreUtility::GetAvailableStoreEntriesForCatalog(catalog, _account.get()))
            if (!entry->_useIAP && entry->_cost._amount == 0)
                Buy(entry->_guid);
    // Nothing is checked beforehand: the server is asked about each board, and a refusal changes
    // nothing here.
    for (const LeaderboardData* board : AllRecords<LeaderboardData>()) {
        ClaimLeaderboardRewardRequest request;
        request.LeaderboardDataId = board->_guid;
        Ask(CLAIM_LEADERBOARD_REWARD, request);
    }
}

void MonthPlayer::ClaimQuests() {
    Ask(COLLECT_ALL_ACHIEVEMENTS);
    // Holding this pointer keeps the list alive for the loop, even if a request puts another
    // account into _account. The loop goes by the states as they were after the collective
    // request, and asks singly for those still ready.
    const std::shared_ptr<UserAccount> before = _account;
    for (const auto& [id, quest] : before->AchievementInfo->Achievements)
        if (quest.State == AchievementState::ReadyToCollect) {
            CollectAchievementRequest request;
            request.AchievementId = id;
            Ask(COLLECT_ACHIEVEMENT, request);
        }
}

void MonthPlayer::ClaimEvents() {
    // A copy of the list, whose shared pointers keep the events alive while the requests below go
    // out.
    const std::vector<Shared<UserEvent>> running = _account->EventInfo->ActiveEvents;
    for (const auto& own : running) {
        const auto* event = Records().Get<ScheduledEventData>(own->EventId, true);
        if (!event)
            continue;
        LoginRewardRequest gift;
        gift.EventId = event->_guid;
        gift.CustomLoginDate = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
        // The same date serves for the check and for the request, so the two can't disagree about
        // the day.
        if (ScheduledEventUtility::TotalLoginRewardsToClaim(event, *_account, gift.CustomLoginDate) > 0)
            Ask(CLAIM_LOGIN_REWARD, gift);
        CollectAllAchievementsRequest earned;
        earned.EventToCollect = event->_guid;
        earned.IncludePremium = true;
        Ask(COLLECT_ALL_ACHIEVEMENTS, earned);
        // Contributing comes before claiming, so that rewards reached by this contribution can be
        // claimed in the same round.
        if (ScheduledEventUtility::ContributionAmountOwned(*_account, event) > 0) {
            ContributeWorldEventRequest request;
            request.EventId = event->_guid;
            Ask(CONTRIBUTE_WORLD_EVENT, request);
        }
        std::vector<LootBoxData*> boxes;
        if (ScheduledEventUtility::ContributionRewardsToClaim(*_account, event, boxes) > 0) {
            ClaimContributionEventRewardsRequest request;
            request.EventId = event->_guid;
            Ask(CLAIM_CONTRIBUTE_EVENT_REWARDS, request);
        }
        // The event's store comes last, when what was just claimed can already be spent.
        BuyFrom(event->_rotatingEventStore, event->_guid);
    }
}

/// For shards goes who fights, for experience who needs it most.
void MonthPlayer::SendExpeditions() {
    ExpeditionCollectRequest home;
    home.CollectAll = true;
    // Those who are back must be collected first, or their slots and heroes wouldn't be free for
    // the loop below.
    Ask(EXPEDITION_COLLECT, home);
    const std::vector<Shared<Expedition>> slots = _account->ExpeditionInfo->Expeditions;
    for (const auto& slot : slots) {
        if (ExpeditionUtils::GetSimulatedState(*slot, *_account) != ExpeditionState::Available)
            continue;
        // Upgrades only when twice the price is there: for a price of 500 it takes 1000, and 500
        // stay for other things.
        if (!ExpeditionUtils::IsAtMaxLevel(*slot, *_account) && Affords(ExpeditionUtils::LevelUpCost(*slot), 2)) {
            ExpeditionUpgradeRequest request;
            request.ExpeditionId = slot->GUID;
            Ask(EXPEDITION_UPGRADE, request);
        }
        // Fetched anew for each slot, so that a hero sent off by the slot before is seen to be
        // away.
        Squad heroes = Heroes();
        const auto& globals = *Records().Get<ExpeditionGlobalsData>();
        // Heroes() begins with those who fight, which suits shard slots. For other slots the list
        // is turned round, so the search starts with those who come last.
        if (!ExpeditionUtils::IsShardSlot(globals._expeditionSlots.at(size_t(slot->Index)).Data(), slot.get()))
            std::ranges::reverse(heroes);
        for (const auto& hero : heroes)
            if (!CharacterUtils::IsOnExpedition(hero.get()) && !ClientCharacterUtility::IsEpic(hero.get())) {
                ExpeditionStartRequest request;
                request.ExpeditionsToStartWithCharacters[slot->GUID] = {hero->UnitDataID};
                Ask(EXPEDITION_START, request);
                // One hero for each slot, and one attempt: if the request is refused, the slot
                // stays empty this time.
                break;
            }
    }
}

/// Those who fight come first; the others get what these leave.
void MonthPlayer::Strengthen() {
    // Fusing first means that the stones set below are the better ones.
    FuseStones();
    // After each success the search starts again from the first hero, so one further back gets
    // something only when those before him can gain nothing more. It ends with a pass in which no
    // request succeeds.
    for (bool isBetter = true; isBetter;) {
        isBetter = false;
        for (const auto& hero : Heroes())
            if (!isBetter)
                isBetter = Strengthen(*hero);
    }
    // Surplus shards are sold only after the loop above, when no hero can be improved any further.
    for (const auto& hero : Heroes())
        if (const int surplus = CharacterUtils::OverflowShards(hero.get()); surplus > 0) {
            SellItemsRequest request;
            SellItemInfo& item = request.SellItems.emplace_back();
            item.ItemType = LootType::Character;
            item.Id = hero->UnitDataID;
            item.Amount = surplus;
            Ask(SELL_ITEMS, request);
        }
}

// Takes at most one successful step and returns true, so that the caller looks at the heroes
// afresh before the next. It tries tier, gear, stones, level and abilities in that order; a
// refused request mostly just leads on to the next kind.
bool MonthPlayer::Strengthen(const Character& hero) {
    // A tier without a cost is raised without asking what the account can afford.
    if (const auto cost = UpgradeCosts::TierUp(hero); CharacterUtils::CanTierUp(&hero) && (!cost || Affords(*cost))) {
        TierUpCharacterRequest request;
        request.CharacterId = hero.UnitDataID;
        if (Ask(TIER_UP_CHARACTER, request))
            return true;
    }
    if (Dress(hero) || SetStones(hero))
        return true;
    if (hero.CurrentLevel < _account->AccountProgress->AccountLevel) {
        AddTrainingXPToCharacterRequest request;
        request.CharacterId = hero.UnitDataID;
        // Just what is missing to the total: with 1000 needed and 300 there, 700 are asked for. It
        // is all or nothing, so experience isn't spread over heroes who would gain no level by it.
        request.TrainingXPAmount = CharacterUtils::GetCharacterXPTotalNeeded(&hero) - hero.XPProgress;
        if (request.TrainingXPAmount > 0 && request.TrainingXPAmount <= _account->TrainingXPInfo->TrainingXP &&
            Affords(UpgradeCosts::Training(request.TrainingXPAmount)) && Ask(ADD_TRAINING_XP, request))
            return true;
    }
    for (const IUnlockableAbility* ability : CharacterUtils::GetAllUnlockableAbilities(&hero))
        if (CharacterUtils::CanUpgradeAbility(&hero, *_account, ability)) {
            UpgradeAbilityRequest request;
            request.CharacterId = hero.UnitDataID;
            request.AbilityId = ability->Ability()->_guid;
            if (Ask(UPGRADE_ABILITY, request))
                return true;
        }
    return false;
}

/// For the next piece of everybody's gear.
std::set<std::string> MonthPlayer::MissingMaterials() const {
    // Each material is held against the whole stock by itself. Two pieces that need the same one
    // can both find it affordable, and then it isn't listed. Being a set, it names a material
    // once, however many heroes lack it.
    std::set<std::string> missing;
    for (const auto& hero : Heroes())
        for (EquipmentSlotType slot : EQUIPMENT_SLOTS)
            if (const EquipmentData* next = CharacterUtils::GetNextBestEquipment(hero.get(), slot);
                next && CharacterUtils::CanEquip(hero.get(), next, false, true))
                for (const CostData& material : UpgradeCosts::Materials(next->_craftRecipe))
                    if (!Affords(material))
                        missing.insert(material._craftItem._guid);
    return missing;
}

/// What he has found, else what he can craft, else for the smith's favours.
bool MonthPlayer::Dress(const Character& hero) {
    for (EquipmentSlotType slot : EQUIPMENT_SLOTS) {
        EquipmentData* next = CharacterUtils::GetNextBestEquipment(&hero, slot);
        if (!next || !CharacterUtils::CanEquip(&hero, next, false, true))
            continue;
        // A copy, because equipping a piece changes the stock that is being looped over.
        const StringIntDictionary found = _account->Equipment->Items;
        for (const auto& [id, amount] : found) {
            auto* piece = Records().Get<EquipmentData>(id, true);
            // A found piece may be generic, so it is first turned into the one this hero would
            // wear, and that is compared with the piece he needs.
            if (!piece || amount <= 0 || CharacterUtils::GetEquipmentForGeneric(&hero, piece) != next)
                continue;
            EquipCharactersRequest request;
            // The request names the piece as it lies in the stock, not the one it becomes on the
            // hero.
            request.CharactersEquipmentPairs[hero.UnitDataID] = {id};
            if (Ask(EQUIP_CHARACTERS, request))
                return true;
        }
        CraftEquipRequest request;
        request.CharacterId = hero.UnitDataID;
        request.Equipment = next;
        // Materials are tried first, so the gear currency is spent only where crafting from
        // materials fails.
        for (bool withMarks : {false, true}) {
            request.UseGearCurrency = withMarks;
            // A piece with no price in gear currency has an amount of 0, which would pass as
            // affordable, so the amount is checked first.
            if ((withMarks ? next->_gearCurrencyCost._amount > 0 && Affords(next->_gearCurrencyCost)
                           : ClientCharacterUtility::CanCraftEquipment(*_account, next)) &&
                Ask(CRAFT_AND_EQUIP, request))
                return true;
        }
    }
    return false;
}

bool MonthPlayer::SetStones(const Character& hero) {
    const ModBoardData* board = CharacterUtils::GetEquippedModBoard(&hero);
    // Without any stones the board isn't raised either, as there would be nothing to put into it.
    if (!board || _account->Mods->AllMods.empty())
        return false;
    const ModBoard* own = hero.ModBoards.Find(board->_guid);
    // A board the hero has no entry for yet counts as level 1.
    const int level = own ? own->ModBoardLevel : 1;
    // The board's level is the number of open slots, up to as many as it has: at level 3 of 5
    // slots, 0 to 2 are looked at.
    for (int slot = 0; slot < std::min(level, int(board->_modSlots.size())); slot++) {
        // The list of set stones can be shorter than the board; a slot beyond its end counts as
        // empty.
        if (own && size_t(slot) < own->EquippedMods.size() && own->EquippedMods[size_t(slot)])
            continue;
        const auto stone = ModsUtility::GetBestModForSlot(*_account, board->_modSlots[size_t(slot)]);
        if (!stone)
            continue;
        EquipModRequest request;
        request.CharacterId = hero.UnitDataID;
        request.ModBoardId = board->_guid;
        request.ModId = stone->ModId;
        request.SlotIndex = slot;
        // One stone a call, whether or not the server agrees. The board is raised below only when
        // no open slot is left that a stone could fill.
        return Ask(EQUIP_MOD, request);
    }
    // The cost comes as an optional, and value() throws if there is none, so whether the board can
    // rise at all must be asked first.
    if (!ModsUtility::CanLevelUpBoard(level, Records().Get<ModGlobalsData>()) ||
        hero.CurrentLevel < UpgradeCosts::BoardLevelUpRequirement(level) || !Affords(UpgradeCosts::BoardLevelUp(level).value()))
        return false;
    UpgradeModBoardRequest request;
    request.CharacterId = hero.UnitDataID;
    request.ModBoardId = board->_guid;
    return Ask(UPGRADE_MOD_BOARD, request);
}

void MonthPlayer::FuseStones() {
    for (bool isFusing = true; isFusing;) {
        isFusing = false;
        // Gathered anew in each round, because fusing uses up stones and changes others, and the
        // result may serve for a fusion of the next tier. Stones that a hero wears are left out.
        std::map<int, std::vector<int>> spare;  // by tier
        for (const auto& stone : _account->Mods->AllMods)
            if (stone->CharacterEquipped.empty())
                spare[ModsUtility::ModData(stone.get())->_tier].push_back(stone->ModId);
        for (const auto& [tier, stones] : spare) {
            const ModData& kind = *ModsUtility::ModData(_account->Mods->GetMod(stones.front()).get());
            // There must be one stone more than the fusion uses up, as the first is kept and
            // improved. If 2 are required, 3 must be there.
            if (!ModsUtility::GetNextTierMod(&kind) || kind._fusionModsRequired >= std::ssize(stones))
                continue;
            FuseModRequest request;
            // With 2 required and the stones 7, 9, 12 and 15, stone 7 takes in 9 and 12, and 15
            // waits for another round.
            request.ModsToFuse[stones.front()].assign(stones.begin() + 1, stones.begin() + 1 + kind._fusionModsRequired);
            // One success is enough for another round. If all requests are refused the loop ends,
            // instead of asking for the same thing for ever.
            isFusing |= Ask(FUSE_MOD, request);
        }
    }
}

bool MonthPlayer::Buy(const std::string& entry) {
    PurchaseStoreEntryRequest request;
    request.StoreEntry = Records().Get<StoreEntryData>(entry);
    // Purchases for real money are not held against the account's stock. The count goes up with
    // each, so no two receipts of this player have the same number.
    if (request.StoreEntry->_useIAP) {
        request.TransactionId = std::to_string(++_purchases);
        request.IAPReceipt = Format("local:{0}:{1}", request.StoreEntry->_iapIdentifier, request.TransactionId);
    } else if (!Affords(request.StoreEntry->_cost)) {
        return false;
    }
    return Ask(PURCHASE_STORE_ENTRY, request);
}

/// For gems there is better; gold and materials go to heroes first.
void MonthPlayer::BuyFrom(const RotatingStoreData& store, const std::string& eventId) {
    const StoreInventory* shelf = StoreUtility::GetStoreInventory(*_account, store, eventId);
    // There is nothing to buy without a shelf for this store and event, or while no level of the
    // store is unlocked.
    if (!shelf || !StoreUtility::GetHighestUnlockedStore(*_account, store))
        return;
    // Prices and indices are noted before the first purchase, so the loop below doesn't depend on
    // the shelf, which a purchase may change.
    std::vector<std::pair<CostData, int>> wares;
    for (const auto& item : shelf->StoreItems)
        if (!item->Purchased)
            wares.emplace_back(StoreUtility::GetCostForStoreItem(*_account, store, item->ItemIndex, eventId), item->ItemIndex);
    // Dearest first, by the bare amount whatever the currency. The sort is stable, so wares of the
    // same price stay in the order of the shelf.
    std::ranges::stable_sort(wares, std::greater(), [](const auto& ware) { return ware.first._amount; });
    for (const auto& [cost, index] : wares) {
        const GlobalsData& globals = *Records().Globals();
        // For gold and materials three times the price must be there: a ware for 1000 gold needs
        // 3000. Other currencies are spent down to the price itself. This is checked ware by ware,
        // since each purchase leaves less for the next.
        if (cost._currency._guid == globals._hardCurrency._guid ||
            !Affords(cost, cost._craftItem || cost._currency._guid == globals._softCurrency._guid ? 3 : 1))
            continue;
        PurchaseRotatingStoreItemRequest request;
        request.StoreType = store._storeType;
        request.ItemIndex = index;
        request.EventId = eventId;
        Ask(PURCHASE_ROTATING_STORE_ITEM, request);
    }
}

void MonthPlayer::Shop() {
    // erase tells whether the day was in the plan and strikes it out at the same time, so a second
    // visit on that day doesn't buy again. It comes before SpendGems, which can then use the gems.
    if (_habits.BuysGems.erase(_day))
        Buy("buy-gem-pouch");
    SpendGems();
    // Ends when fewer than 3 are left, or at the first purchase that fails.
    while (Has("recruit-scroll") >= 3 && Buy("lay-a-place"))
        ;
    const auto& stores = *Records().Get<StoreGlobalsData>();
    // Where two stores take the same currency, the one named earlier has the first go at it.
    for (const RotatingStoreData* store : {&stores._rotatingPvPArenaShop, &stores._rotatingAllianceShop,
                                           &stores._rotatingExtraShardShop, &stores._recruitTavern, &stores._rotatingItemShop})
        BuyFrom(*store);
    for (const auto& hero : Heroes())
        for (const SkinData* skin : CharacterUtils::GetUnitData(hero.get())->_skins.list)
            if (!SkinsUtility::IsSkinUnlocked(*_account, skin) && skin->_cost._amount > 0 && Affords(skin->_cost)) {
                UnlockCharacterSkinRequest request;
                request.CharacterId = hero->UnitDataID;
                request.SkinId = skin->_guid;
                request.UseCurrency = true;
                Ask(UNLOCK_CHARACTER_SKIN, request);
            }
}

/// Once for what serves for ever, then for the pass while it is worth it, then for heroes.
void MonthPlayer::SpendGems() {
    // Slots count from 0, so the present number is also the index of the next one: with 2 slots
    // open, index 2 is the third.
    const int slots = _account->ExpeditionInfo->CurrentMaxExpeditions;
    if (slots < std::ssize(Records().Get<ExpeditionGlobalsData>()->_expeditionSlots) &&
        ExpeditionUtils::GetSlotLockText(*_account, slots).empty()) {
        if (Affords(ExpeditionUtils::NextSlotCost(*_account))) {
            ExpeditionUpgradeRequest request;
            request.UpgradeType = ExpeditionUpgradeType::MaxSlots;
            Ask(EXPEDITION_UPGRADE, request);
        }
        // Returns even when the slot was too dear, so that gems are saved for it and not spent on
        // anything below. A slot that is still locked doesn't hold the rest up.
        return;
    }
    for (const char* bundle : {"packing-provisions", "packing-lessons", "for-a-long-night"})
        if (StoreUtility::IsBundleAvailableForPurchase(Records().Get<StoreEntryData>(bundle), _account.get(), true))
            Buy(bundle);
    const auto* pass = Records().Get<ScheduledEventData>("regulars-table");
    // Until day 15 a player without the pass tries only for that, and keeps his gems if he can't
    // afford it. Later, or once he has it, they go to heroes until a purchase fails.
    if (_day < 15 && !BattlePassUtility::HasPremium(*_account, pass))
        Buy("buy-own-mug");
    else
        while (Buy("pay-the-feast"))
            ;
}
