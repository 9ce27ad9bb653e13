#include "model/loot/LootUtility.h"
#include "engine/base/MemberName.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ChallengeData.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include <limits>
#include <unordered_set>

/// The boxes that are being looked through, the innermost first. One that lists itself counts as empty there.
struct BoxPath {
    const LootBoxData* Box;
    const BoxPath* Outer = nullptr;

    bool Holds(const LootBoxData* box) const { return Box == box || (Outer && Outer->Holds(box)); }
};

template <class Record> static Record* RecordOf(const LootData& loot) { return dynamic_cast<Record*>(loot._data.Data()); }

static bool IsSameRecord(const LootData& left, const LootData& right) { return left._data._guid == right._data._guid; }

static std::vector<LootData> PossibleLoot(const LootBoxData* box, bool ignoreDuplicates, bool extractNestedLootBox,
                                          const BoxPath* outer = nullptr) {
    std::vector<LootData> list;
    if (!box)
        return list;
    BoxPath path{box, outer};
    for (const LootTable& table : box->_lootTables)
        for (const LootData& entry : table._weightedLoot) {
            if (entry._lootType == LootType::None)
                continue;
            if (entry._lootType == LootType::LootBox && extractNestedLootBox) {
                auto* nested = RecordOf<LootBoxData>(entry);
                if (!path.Holds(nested))
                    std::ranges::move(PossibleLoot(nested, ignoreDuplicates, true, &path), std::back_inserter(list));
                continue;
            }
            if (ignoreDuplicates && entry._lootType == LootType::GuaranteedGear) {
                if (LootData* known = LootUtility::FindMatchingGuarenteedGear(list, entry._gearTierMin, entry._gearTierMax)) {
                    AddSaturating(known->_amount, entry._amount);
                    continue;
                }
            } else if (const LootData* known = ignoreDuplicates ? LootUtility::FindMatchingLootData(list, &entry) : nullptr) {
                if (known->_amount >= entry._amount)
                    continue;
                std::erase_if(list, [&](const LootData& listed) { return IsSameRecord(listed, entry); });
            }
            list.push_back(entry);
        }
    return list;
}

std::vector<LootData> LootUtility::AllPossibleLoot(const LootBoxData* lootBox, bool ignoreDuplicates, bool extractNestedLootBox) {
    return PossibleLoot(lootBox, ignoreDuplicates, extractNestedLootBox);
}

std::vector<LootData> LootUtility::AllPossibleEventLoot(const LootBoxData* lootBox, const UserAccount& account,
                                                        const StaticDataManager& dataManager, bool* showBonusLootUX,
                                                        bool ignoreDuplicates, bool extractNestedLootBox) {
    std::vector<LootData> list;
    bool showBonus = false;
    auto add = [&](const LootBoxData* box) {
        std::ranges::move(AllPossibleLoot(box, ignoreDuplicates, extractNestedLootBox), std::back_inserter(list));
    };
    if (lootBox && !lootBox->_tags.empty())
        for (auto& active : account.EventInfo->ActiveEvents) {
            auto* event = dataManager.Get<ScheduledEventData>(active->EventId);
            if (!event)
                continue;
            for (const std::string& tag : lootBox->_tags)
                if (auto* special = event->_specialLoot.Find(tag)) {
                    add(*special);
                    showBonus |= !event->_hideBonusUXForSpecialLoot;
                }
            for (const std::string& tag : lootBox->_tags)
                if (std::ranges::find(event->_doubleDropLootTags, tag) != event->_doubleDropLootTags.end()) {
                    add(lootBox);
                    showBonus = true;
                }
        }
    for (LootData& loot : list)
        loot._isBonusLoot = true;
    if (showBonusLootUX)
        *showBonusLootUX = showBonus;
    return list;
}

std::optional<LootData> LootUtility::FirstLoot(const LootBoxData& lootBox, LootType lootType) {
    for (const LootTable& table : lootBox._lootTables)
        for (const LootData& entry : table._weightedLoot)
            if (entry._lootType == lootType)
                return entry;
    return {};
}

/// What is asked of a box: the most or the least of a kind, or of one record.
struct LootQuery {
    LootType Type;
    const StaticData* Item;
    bool LookInLootBoxes;
    bool Best;

    bool Matches(const LootData& entry) const {
        bool isKind = entry._lootType == Type || (entry._lootType == LootType::Equipment && Type == LootType::GuaranteedGear);
        return isKind && (!Item || entry._data._guid == Item->_guid);
    }
    LootData Ask(const LootBoxData* box, const BoxPath* outer = nullptr) const;
    std::optional<LootData> Ask(const LootTable& table, const BoxPath& path) const;
};

LootData LootQuery::Ask(const LootBoxData* box, const BoxPath* outer) const {
    std::optional<LootData> overall;
    int total = 0;
    if (box)
        for (const LootTable& table : box->_lootTables)
            if (auto found = Ask(table, {box, outer})) {
                AddSaturating(total, found->_amount);
                if (!overall || found->_lootType == Type)
                    overall = std::move(found);
            }
    if (!overall)
        return {LootType::None, 0, nullptr, 1, false, false};
    overall->_amount = total;
    return *std::move(overall);
}

std::optional<LootData> LootQuery::Ask(const LootTable& table, const BoxPath& path) const {
    std::optional<LootData> chosen;
    int tieTier = Best ? 0 : std::numeric_limits<int>::max();
    for (const LootData& entry : table._weightedLoot) {
        if (!Best && entry._lootType == LootType::None)
            return {};  // the least that it gives is nothing
        const LootData* candidate = Matches(entry) ? &entry : nullptr;
        LootData inner;
        if (entry._lootType == LootType::LootBox && LookInLootBoxes && !(Best && candidate)) {
            auto* nested = RecordOf<LootBoxData>(entry);
            if (!path.Holds(nested))
                inner = Ask(nested, &path);
            if (inner._lootType != LootType::None && inner._amount > 0)
                candidate = &inner;
        }
        if (!candidate)
            continue;

        if (!chosen || (Best ? candidate->_amount > chosen->_amount : candidate->_amount < chosen->_amount)) {
            chosen = *candidate;
        } else if (entry._amount == chosen->_amount) {
            auto* gear = RecordOf<EquipmentData>(entry);
            auto breaksTie = [&](int tier) { return Best ? tier > tieTier : tier < tieTier; };
            if (gear && breaksTie(gear->_equipmentTier))
                tieTier = gear->_equipmentTier;
            else if (breaksTie(Best ? entry._gearTierMax : entry._gearTierMin))
                tieTier = entry._gearTierMax;
            else
                continue;
            chosen = *candidate;
        }
    }
    return chosen;
}

std::optional<LootData> LootUtility::GetBestLootOfType(const LootBoxData* lootBox, LootType type, const StaticData* item,
                                                       bool lookInLootBoxes) {
    return lootBox ? std::optional(LootQuery{type, item, lookInLootBoxes, true}.Ask(lootBox)) : std::nullopt;
}

std::optional<LootData> LootUtility::GetWorstLootOfType(const LootBoxData* lootBox, LootType type, const StaticData* item,
                                                        bool lookInLootBoxes) {
    return lootBox ? std::optional(LootQuery{type, item, lookInLootBoxes, false}.Ask(lootBox)) : std::nullopt;
}

LootData* LootUtility::FindMatchingGuarenteedGear(std::vector<LootData>& possibleLoot, int matchMinTier, int matchMaxTier) {
    auto found = std::ranges::find_if(possibleLoot, [&](const LootData& loot) {
        return loot._lootType == LootType::GuaranteedGear && loot._gearTierMin == matchMinTier &&
               loot._gearTierMax == matchMaxTier;
    });
    return found == possibleLoot.end() ? nullptr : &*found;
}

LootData* LootUtility::FindMatchingLootData(std::vector<LootData>& possibleLoot, const LootData* data) {
    if (!data || data->_data._guid.empty())
        return nullptr;
    auto found = std::ranges::find_if(possibleLoot, [&](const LootData& loot) { return IsSameRecord(loot, *data); });
    return found == possibleLoot.end() ? nullptr : &*found;
}

std::vector<LootData> LootUtility::AggregateLoot(const std::vector<LootData>& loot) {
    std::vector<LootData> merged;
    for (const LootData& entry : loot) {
        auto same = std::ranges::find_if(merged, [&](const LootData& other) {
            return other._lootType == entry._lootType && IsSameRecord(other, entry) && other._isBonusLoot == entry._isBonusLoot &&
                   (entry._data._guid.empty() || other._modId == entry._modId) && other._gearTierMin == entry._gearTierMin &&
                   other._gearTierMax == entry._gearTierMax;
        });
        if (same == merged.end())
            merged.push_back(entry);
        else
            AddSaturating(same->_amount, entry._amount);
    }
    return merged;
}

const LootRarityData* LootUtility::GetLootRarityData(const LootBoxData* lootBox, const StaticDataManager& staticData) {
    return lootBox ? GetLootRarityData(lootBox->_rarityTag, staticData) : nullptr;
}

const LootRarityData* LootUtility::GetLootRarityData(const std::string& rarityTag, const StaticDataManager& staticData) {
    if (rarityTag.empty())
        return nullptr;
    for (const LootRarityData& rarity : staticData.Get<EquipmentGlobalsData>()->_lootRarityData)
        if (std::ranges::equal(rarity.Tag, rarityTag,
                               [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); }))
            return &rarity;
    return nullptr;
}

static constexpr int LAST = std::numeric_limits<int>::max();

int LootUtility::GetUISortOrderForLootType(LootType lootType) {
    switch (lootType) {
    case LootType::Character:
    case LootType::CharacterShards:
    case LootType::Skin:
    case LootType::ProfilePortrait:
    case LootType::ProfileTitle: return 1;
    case LootType::Equipment:
    case LootType::GuaranteedGear: return 5;
    case LootType::CraftItem: return 10;
    case LootType::LootBox: return 11;
    case LootType::Currency: return 15;
    case LootType::TrainingXP: return 16;
    case LootType::Energy: return 20;
    case LootType::CharacterXP:
    case LootType::AccountLevelXP: return 100;
    default: return LAST;
    }
}

int LootUtility::GetUIStoreSortOrderForLootType(LootType lootType) {
    switch (lootType) {
    case LootType::Character:
    case LootType::CharacterShards:
    case LootType::Skin:
    case LootType::ProfilePortrait:
    case LootType::ProfileTitle: return 1;
    case LootType::Energy: return 3;
    case LootType::CraftItem: return 4;
    case LootType::TrainingXP: return 8;
    case LootType::LootBox: return 9;
    case LootType::Equipment:
    case LootType::GuaranteedGear: return 10;
    case LootType::Currency: return 11;
    default: return LAST;
    }
}

static const LootData* Roll(const std::vector<const LootData*>& entries) {
    size_t drawn = ListUtility::DrawByWeight(entries, &LootData::_weight);
    return drawn < entries.size() && entries[drawn]->_lootType != LootType::None ? entries[drawn] : nullptr;
}

const LootData* LootUtility::RollLootTable(const LootTable& lootTable) {
    std::vector<const LootData*> entries;
    for (const LootData& entry : lootTable._weightedLoot)
        entries.push_back(&entry);
    return Roll(entries);
}

/// One opening with all boxes inside. Who is owned is settled when it starts.
struct LootOpening {
    static constexpr int MAX_DEPTH = 100;
    static constexpr int MAX_REPEATS = 10'000;  // of boxes inside themselves, which could go on for ever

    std::vector<Shared<Character>> Owned;
    std::vector<LootData> Result;
    int Repeats = 0;

    bool Owns(const LootData& character) const {
        return std::ranges::any_of(Owned, [&](auto& owned) { return owned->UnitDataID == character._data._guid; });
    }
    bool IsDuplicate(const LootData& entry) const;
    void Open(const LootBoxData* box, bool noDupes, int noDupeLimit, const BoxPath* outer = nullptr, int depth = 0);
};

bool LootOpening::IsDuplicate(const LootData& entry) const {
    if (entry._lootType == LootType::Character)
        return Owns(entry);
    if (entry._lootType != LootType::LootBox)
        return false;
    auto possible = LootUtility::AllPossibleLoot(RecordOf<LootBoxData>(entry), true, true);
    std::erase_if(possible, [](const LootData& loot) { return loot._lootType != LootType::Character; });
    return !possible.empty() && std::ranges::all_of(possible, [&](const LootData& character) { return Owns(character); });
}

void LootOpening::Open(const LootBoxData* box, bool noDupes, int noDupeLimit, const BoxPath* outer, int depth) {
    if (!box || depth == MAX_DEPTH || (outer && outer->Holds(box) && ++Repeats > MAX_REPEATS))
        return;
    BoxPath path{box, outer};
    noDupes |= box->_noDuplicateCharacters;
    noDupeLimit = std::max(noDupeLimit, box->_noDuplicatesRosterCountLimit);
    bool filters = noDupes && int(Owned.size()) < noDupeLimit;
    for (const LootTable& table : box->_lootTables) {
        std::vector<const LootData*> entries;
        for (const LootData& entry : table._weightedLoot)
            if (!filters || !IsDuplicate(entry))
                entries.push_back(&entry);
        const LootData* rolled = Roll(entries);
        if (!rolled)
            continue;
        if (rolled->_lootType != LootType::LootBox || rolled->_allianceGift) {
            Result.push_back(*rolled);
        } else if (auto* nested = RecordOf<LootBoxData>(*rolled)) {
            for (int i = 0; i < rolled->_amount; i++)
                Open(nested, noDupes, noDupeLimit, &path, depth + 1);
        }
    }
}

std::vector<LootData> LootUtility::OpenLootBox(const LootBoxData* lootBox, const UserAccount& account, bool noDupes,
                                               int noDupeLimit) {
    LootOpening opening{account.UnlockedCharacters(), {}};
    opening.Open(lootBox, noDupes, noDupeLimit);
    return std::move(opening.Result);
}

static LootData Gear(EquipmentData* equipment) { return {LootType::Equipment, 1, equipment, 1, false, false}; }

std::vector<LootData> LootUtility::ReplaceGuaranteedGear(const UserAccount& account, const LootData& lootItem,
                                                         const std::vector<LootData>* previousRewards,
                                                         bool giveBestGearIfNoMatchFound) {
    if (lootItem._lootType != LootType::GuaranteedGear)
        throw std::invalid_argument("Attempted to enter guaranteed gear replacement but loot item is of LootType " +
                                    MemberName(lootItem._lootType));
    auto characters = account.UnlockedCharacters();
    std::unordered_map<std::string, std::unordered_set<std::string>> given;  // by unit
    if (previousRewards)
        for (const LootData& reward : *previousRewards)
            if (auto* equipment = reward._lootType == LootType::Equipment ? RecordOf<EquipmentData>(reward) : nullptr)
                for (auto& character : characters)
                    if (CharacterUtils::CanEquip(character.get(), equipment, false, true))
                        given[character->UnitDataID].insert(equipment->_guid);

    std::vector<LootData> result;
    for (int i = 0; i < lootItem._amount; i++) {
        ListUtility::Shuffle(characters);
        bool found = false;
        for (auto& character : characters) {
            auto& has = given[character->UnitDataID];
            std::vector<EquipmentData*> candidates;
            for (auto slot : {EquipmentSlotType::Body, EquipmentSlotType::Legs, EquipmentSlotType::Head})
                if (auto* better = CharacterUtils::GetNextBestEquipment(character.get(), slot);
                    better && better->_equipmentTier >= lootItem._gearTierMin &&
                    better->_equipmentTier <= lootItem._gearTierMax && !has.contains(better->_guid) &&
                    CharacterUtils::CanEquip(character.get(), better, false, true))
                    candidates.push_back(better);
            if (EquipmentData* picked = ListUtility::TakeRandom(candidates)) {
                result.push_back(Gear(picked));
                has.insert(picked->_guid);
                found = true;
                break;
            }
        }
        if (found || !giveBestGearIfNoMatchFound || characters.empty())
            continue;
        auto character = ListUtility::TakeRandom(characters);
        std::vector<std::string> ids;
        for (auto& [slot, id] : CharacterUtils::GetEquipmentForGivenTier(character.get(), lootItem._gearTierMax))
            if (slot != EquipmentSlotType::Weapon && slot != EquipmentSlotType::Accessory)
                ids.push_back(id);
        if (ids.empty())
            continue;
        if (auto* equipment = Records().Get<EquipmentData>(ListUtility::TakeRandom(ids)))
            result.push_back(Gear(equipment));
    }
    return result;
}

std::vector<LootData> LootUtility::ReplaceAllGuaranteedGear(const UserAccount& account, const std::vector<LootData>& lootItems) {
    std::vector<LootData> result;
    for (const LootData& item : lootItems)
        if (item._lootType == LootType::GuaranteedGear)
            std::ranges::move(ReplaceGuaranteedGear(account, item, &result, true), std::back_inserter(result));
        else
            result.push_back(item);
    return result;
}

/// Does the player get the character from a bundle that is bought with this currency?
static bool BuysCharacter(const StaticDataManager& dataManager, const std::string& currency, const LootData& character) {
    for (const StoreCatalogDataReference& tab : dataManager.Get<StoreGlobalsData>()->_gachaStoreTabs) {
        const StoreCatalogData* catalog = tab;
        if (!catalog)
            continue;
        for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
            for (const StoreEntryDataReference& reference : group._storeEntries) {
                const StoreEntryData* entry = reference;
                if (entry && entry->_cost._currency._guid == currency &&
                    std::ranges::any_of(LootUtility::AllPossibleLoot(entry->_lootBox, true, true), [&](const LootData& loot) {
                        return loot._lootType == character._lootType && IsSameRecord(loot, character);
                    }))
                    return true;
            }
    }
    return false;
}

static bool IsGearLike(const LootData& entry, const EquipmentData* item) {
    if (!item)
        return false;
    EquipmentSlotType slot = item->_equipmentSlotType;
    if (entry._lootType == LootType::GuaranteedGear)
        return item->_equipmentTier >= entry._gearTierMin && item->_equipmentTier <= entry._gearTierMax &&
               (slot == EquipmentSlotType::Head || slot == EquipmentSlotType::Body || slot == EquipmentSlotType::Legs);
    auto* gear = entry._lootType == LootType::Equipment ? RecordOf<EquipmentData>(entry) : nullptr;
    if (!gear)
        return false;
    if (!gear->_isGeneric)
        return gear->_guid == item->_guid;
    if (gear->_equipmentTier != item->_equipmentTier || gear->_equipmentSlotType != slot)
        return false;
    if (item->_isGeneric)
        return gear->_genericCategoryType == item->_genericCategoryType;
    auto* owner =
        item->_classRestrictions.empty() ? nullptr : dynamic_cast<CharacterClassData*>(item->_classRestrictions[0].Data());
    return owner && owner->_categoryType == gear->_genericCategoryType;
}

bool LootUtility::DoesContainLoot(const StaticDataManager& staticDataManager, const LootData& lootItem,
                                  const EquipmentData* equipmentUpcast, bool checkGachaScrollLinks,
                                  const std::vector<LootData>& allPossibleLoot) {
    auto matches = [&](const LootData& entry) {
        if (lootItem._lootType == LootType::Equipment)
            return IsGearLike(entry, equipmentUpcast);
        if (lootItem._lootType == LootType::Character && entry._lootType == LootType::Currency && checkGachaScrollLinks) {
            // What every battle gives says nothing of where a character is found.
            const GlobalsData* globals = staticDataManager.Get<GlobalsData>();
            const std::string& currency = entry._data._guid;
            return currency != globals->_softCurrency._guid && currency != globals->_hardCurrency._guid &&
                   BuysCharacter(staticDataManager, currency, lootItem);
        }
        return entry._lootType == lootItem._lootType && IsSameRecord(entry, lootItem);
    };
    return std::ranges::any_of(allPossibleLoot, matches);
}

bool LootUtility::DoesContainLoot(const UserAccount& account, const StaticDataManager& staticDataManager,
                                  const BattleData* battle, bool checkFirstTime, const LootData& lootItem,
                                  const EquipmentData* equipmentUpcast, std::vector<LootData>& allPossibleLoot) {
    allPossibleLoot = AllPossibleLoot(battle->_winLootBox, true, true);
    auto add = [&](std::vector<LootData> more) { std::ranges::move(more, std::back_inserter(allPossibleLoot)); };
    add(AllPossibleEventLoot(battle->_winLootBox, account, staticDataManager, nullptr, true, true));
    add(AllPossibleLoot(battle->_lossLootBox, true, true));
    if (checkFirstTime)
        add(AllPossibleLoot(battle->_firstTimeLootBox, true, true));
    return DoesContainLoot(staticDataManager, lootItem, equipmentUpcast, true, allPossibleLoot);
}

std::vector<BattleData*> LootUtility::FindValidLocations(const UserAccount& account, const StaticDataManager& staticDataManager,
                                                         const LootData* lootItem) {
    std::vector<BattleData*> locations;
    if (!lootItem)
        return locations;
    auto* equipment = RecordOf<EquipmentData>(*lootItem);
    std::unordered_set<const BattleData*> asked;
    std::vector<LootData> scratch;
    auto ask = [&](const std::vector<BattleDataReference>& battles) {
        for (BattleData* battle : battles)
            if (battle && asked.insert(battle).second &&
                DoesContainLoot(account, staticDataManager, battle, !CampaignUtility::IsBattleComplete(account, battle),
                                *lootItem, equipment, scratch))
                locations.push_back(battle);
    };
    for (CampaignData* campaign : AllRecords<CampaignData>(staticDataManager))
        for (const WorldData* world : campaign->_worlds)
            if (world)
                ask(world->_battles);
    for (ChallengeData* challenge : AllRecords<ChallengeData>(staticDataManager))
        ask(challenge->_battles);
    return locations;
}

bool LootUtility::HasPremiumCurrency(const std::vector<LootData>& loot) {
    return std::ranges::any_of(loot, [](const LootData& one) {
        auto* currency = one._lootType == LootType::Currency ? dynamic_cast<const CurrencyData*>(one._data.Data()) : nullptr;
        return currency && currency->_usePremiumItemFrame;
    });
}
