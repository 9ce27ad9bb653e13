/*
 * Turns a list of loot into changes to a player's account and answers what he really got. Grant
 * opens boxes and replaces guaranteed gear, moves account experience to the front and hands each
 * entry to a Giving, which changes the account and collects the amounts that arrived. What is
 * meant for the alliance is only gathered in the caller's ForAlliance. CanBeGiven sends loot down
 * the same path with an empty account, so the two can't disagree about which records are needed.
 * Changes are made entry by entry, and undoing them after a Refusal is left to whoever called.
 */
#include "server/Rewards.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AccountUtility.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/data/ListUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootUtility.h"
#include "model/stats/StatCurveData.h"
#include "model/units/UnitData.h"
#include "server/Caller.h"
#include "server/Events.h"

static constexpr int MOST_AT_ONCE = 1000;  // of what is drawn piece by piece

// Raises the hero as far as the account's level allows and answers the experience that found no
// room. With 50 of 100, one level to go and 120 needed there, adding 200 makes 250: 100 pay for
// the level, 119 of the other 150 stay and 31 are answered. Progress at the limit stays one short
// of the next level.
int AddExperience(Character& hero, int amount, const UserAccount& account) {
    // Wider than int, so that a large amount can't overflow the sum.
    int64_t progress = int64_t(hero.XPProgress) + amount;
    int needed = CharacterUtils::GetCharacterXPTotalNeeded(&hero);
    while (progress >= needed && hero.CurrentLevel < account.AccountProgress->AccountLevel) {
        progress -= needed;
        hero.CurrentLevel++;
        needed = CharacterUtils::GetCharacterXPTotalNeeded(&hero);
    }
    hero.XPProgress = int(std::min<int64_t>(progress, std::max(needed - 1, 0)));
    return ToInt(double(progress - hero.XPProgress));
}

// Draws one stat that is neither the stone's primary one nor on it already, so none occurs twice.
// With none left the stone stays as it is.
void AddSubstat(Mod& stone, const ModData& kind) {
    auto& rolls = Records().Get<ModGlobalsData>()->_substatList;
    std::vector<StatType> open;
    for (auto& [stat, list] : rolls)
        if (stat != kind._primaryStat && !stone.SubStats.Contains(stat))
            open.push_back(stat);
    if (open.empty())
        return;
    StatType drawn = ListUtility::TakeRandom(open);
    stone.SubStats[drawn] = rolls.Find(drawn)->RollWeightedModifier();
}

// A stone gets one substat for each tier above the first: none at tier 1, three at tier 4, as long
// as there are stats left to draw.
Mod RollStone(const ModData& kind) {
    Mod stone;
    stone.ModDataId = kind._guid;
    if (auto* rolls = kind._primaryStatModifiers.Find(kind._primaryStat))
        stone.PrimaryStatModifierIndex = rolls->RollWeightedModifier();
    for (int tier = 1; tier < kind._tier; tier++)
        AddSubstat(stone, kind);
    return stone;
}

template <class T> static T& RewardOf(const LootData& loot) { return RequireRecord<T>(loot._data._guid, "reward"); }

namespace {

/// One grant. Each kind of loot answers the amount that it gave.
struct Giving {
    void Give(LootData loot);
    // Answers 0 when nothing arrived, and Give then leaves the entry out.
    int GiveAmount(const LootData& loot);
    template <class Record> int Put(Section<UserInventory>& inventory, const LootData& loot);
    int AddShards(Character& hero, int amount);
    int GiveCharacter(const LootData& loot);
    int GiveShards(const LootData& loot);
    int GiveAccountXP(int amount);
    int RaiseHeroesTo(int level);
    int GivePet(const LootData& loot);
    int GiveToAlliance(const LootData& loot);
    void GiveStones(const LootData& loot);

    Caller& To;
    // Who gets hero experience, and shards that name no unit. Refers to Grant's argument and is
    // valid only during that call.
    const std::vector<std::string>& Fighters;
    // Must stay below To, since members are initialised in the order of their declaration.
    UserAccount& Account = To.Account;
    std::vector<LootData> Given;
};

}  // namespace

template <class Record> int Giving::Put(Section<UserInventory>& inventory, const LootData& loot) {
    int& held = inventory.Edit().Items[RewardOf<Record>(loot)._guid];
    int before = held;
    AddSaturating(held, loot._amount);
    // The difference and not the loot's amount, as a count near its limit may take less.
    return held - before;
}

/// His hearts add to them. Answers how many that makes.
int Giving::AddShards(Character& hero, int amount) {
    AddSaturating(amount, CharacterUtils::GetTotalHearts(&hero, Account));
    AddSaturating(hero.ShardProgress, amount);
    return amount;
}

int Giving::GiveCharacter(const LootData& loot) {
    const UnitData& unit = RewardOf<UnitData>(loot);
    Character& character = To.EditCharacter(unit._guid);
    // A negative amount must not take shards away.
    const int shards = AddShards(character, std::max(loot._amount, 0));
    // A hero who is there already, or an entry that doesn't recruit, brings shards only. His tier,
    // level and equipment stay untouched.
    if (character.IsUnlocked || !loot._unlockCharacter)
        return shards;
    character.IsUnlocked = true;
    character.CurrentTier = unit._startingTier;
    // So a minimum raised earlier by RaiseHeroesTo holds for later recruits too.
    character.CurrentLevel = Account.AccountProgress->MinimumLevel;
    for (auto& equipment : Records().Globals()->_newCharacterDefaultEquipment)
        character.Equipment[equipment->_equipmentSlotType] = equipment._guid;
    return shards;
}

/// Those of all fighters stay one entry, in which their hearts can't be told.
int Giving::GiveShards(const LootData& loot) {
    if (!loot._data._guid.empty())
        return AddShards(To.EditCharacter(RewardOf<UnitData>(loot)._guid), loot._amount);
    for (const std::string& fighter : Fighters)
        AddShards(To.EditCharacter(fighter), loot._amount);
    // With no fighters nobody got anything, so the entry is dropped.
    return Fighters.empty() ? 0 : loot._amount;
}

int Giving::GiveAccountXP(int amount) {
    for (const EnergyData* energy : AllRecords<EnergyData>())  // the time until now fills them to the old level's maximum
        To.EditEnergy(energy->_guid);
    const StatCurveData& curve = *Records().Globals()->_accountLevelXPCurve;
    // The highest level in the curve is where an account stops.
    int lastLevel = 1;
    for (auto& [level, needed] : curve._values)
        lastLevel = std::max(lastLevel, level);
    AccountProgressInfo& progress = Account.AccountProgress.Edit();
    int left = amount;
    // Each round fills one level. At level 3 with 80 of 100, an amount of 150 spends 20 to reach
    // level 4, and the other 130 become its progress if it needs more than that. What is left at
    // the last level is lost and taken off the answer.
    while (left > 0 && progress.AccountLevel < lastLevel) {
        int missing = std::max(curve.Evaluate(progress.AccountLevel) - progress.AccountXPProgress, 0);
        if (left < missing) {
            progress.AccountXPProgress += left;
            return amount;
        }
        left -= missing;
        progress.AccountLevel++;
        progress.AccountXPProgress = 0;
    }
    return amount - left;
}

// The loot's amount is a level here, not something to add. One that isn't above the present
// minimum changes nothing and answers 0.
int Giving::RaiseHeroesTo(int level) {
    if (level <= Account.AccountProgress->MinimumLevel)
        return 0;
    Account.AccountProgress.Edit().MinimumLevel = level;
    for (auto& hero : Account.UnlockedCharacters())
        if (hero->CurrentLevel < level) {
            Character& raised = To.EditHero(hero->UnitDataID);
            raised.CurrentLevel = level;
            // The old progress counted towards a level that he has now passed.
            raised.XPProgress = 0;
        }
    return level;
}

int Giving::GivePet(const LootData& loot) {
    auto pet = std::make_shared<Pet>();
    pet->PetDataId = RewardOf<PetData>(loot)._guid;
    // A pet is owned once, whatever the amount. Its record was looked up before this, so an
    // unknown pet is refused even if nothing would be added.
    if (std::ranges::any_of(*Account.Pets, [&](auto& owned) { return owned->PetDataId == pet->PetDataId; }))
        return 0;
    Account.Pets.Edit().push_back(pet);
    return 1;
}

/// Who has just joined adds nothing to its purse yet.
int Giving::GiveToAlliance(const LootData& loot) {
    // The record isn't used, only required. This has to come before the return below, or
    // CanBeGiven, whose account has no alliance, would let an unknown currency pass.
    if (loot._lootType == LootType::AllianceCurrency)
        RewardOf<CurrencyData>(loot);
    const bool isNew = AllianceUtility::IsOnCooldown(*Account.AllianceInfo, Records());
    if (!AccountUtility::IsInAlliance(Account) || (isNew && loot._lootType == LootType::AllianceCurrency))
        return 0;
    // Only queued here: the alliance itself isn't touched.
    To.ForAlliance.push_back(loot);
    if (loot._lootType == LootType::AllianceCurrency)
        To.Did({AchievementCalculationType::EarnedTotalCurrency, loot._amount, loot._data._guid});
    return loot._amount;
}

void Giving::GiveStones(const LootData& loot) {
    ModData& kind = RewardOf<ModData>(loot);
    ModInventory& bag = Account.Mods.Edit();
    // Rolled stones are cloned for each round, so that no two share their data. Id and kind are
    // then set anew, whatever the roll said.
    for (int i = 0; i < std::min(loot._amount, MOST_AT_ONCE); i++) {
        bool isRolled = loot._unrolledMod && loot._unrolledModData;
        auto stone = std::make_shared<Mod>(isRolled ? Cloned(*loot._unrolledModData) : RollStone(kind));
        stone->ModId = bag.GetNextId();
        stone->ModDataId = kind._guid;
        bag.AllMods.push_back(stone);
        // Each stone gets an entry of its own with an amount of 1, as one entry can name only one
        // stone's id.
        Given.emplace_back(LootType::Mod, 1, &kind)._modId = stone->ModId;
    }
}

int Giving::GiveAmount(const LootData& loot) {
    switch (loot._lootType) {
    case LootType::Currency:
        To.Did({AchievementCalculationType::EarnedTotalCurrency, loot._amount, loot._data._guid});
        return Put<CurrencyData>(Account.Currencies, loot);
    case LootType::Equipment: return Put<EquipmentData>(Account.Equipment, loot);
    case LootType::CraftItem: return Put<CraftItemData>(Account.CraftItems, loot);
    case LootType::Skin: return Put<SkinData>(Account.Skins, loot);
    case LootType::ProfilePortrait: return Put<ProfilePortraitData>(Account.ProfilePortraits, loot);
    case LootType::ProfileTitle: return Put<ProfileTitleData>(Account.ProfileTitles, loot);
    case LootType::CharacterShards: return GiveShards(loot);
    case LootType::AccountLevelXP: return GiveAccountXP(loot._amount);
    case LootType::MinimumCharacterLevel: return RaiseHeroesTo(loot._amount);
    case LootType::Pet: return GivePet(loot);
    case LootType::CharacterXP:
        // Each fighter gets the full amount; it isn't divided among them. What AddExperience
        // couldn't fit in is dropped.
        for (const std::string& fighter : Fighters)
            AddExperience(To.EditHero(fighter), loot._amount, Account);
        return Fighters.empty() ? 0 : loot._amount;
    case LootType::Energy:
        AddSaturating(To.EditEnergy(RewardOf<EnergyData>(loot)._guid).EnergyAmount, loot._amount);
        return loot._amount;
    case LootType::TrainingXP: AddSaturating(Account.TrainingXPInfo.Edit().TrainingXP, loot._amount); return loot._amount;
    case LootType::FeatureUnlock: Account.FeatureUnlocks.Edit()[RewardOf<FeatureUnlockData>(loot)._guid] = true; return 1;
    case LootType::AllianceCurrency:
    case LootType::AllianceXP: return GiveToAlliance(loot);
    // A kind that isn't listed is no Refusal: it gives 0 and doesn't show up in the answer.
    default: return 0;
    }
}

// Replaces the entry's amount by what arrived before adding it to Given. Stones add their own
// entries. Amounts below 1 are skipped for all other kinds but characters.
void Giving::Give(LootData loot) {
    if (loot._lootType == LootType::Mod)
        return GiveStones(loot);
    if (loot._lootType == LootType::Character)  // recruits without shards too
        loot._amount = GiveCharacter(loot);
    else if (loot._amount < 1 || (loot._amount = GiveAmount(loot)) < 1)
        return;
    Given.push_back(std::move(loot));
}

static std::vector<LootData> Unpacked(Caller& player, const std::vector<LootData>& loot) {
    std::vector<LootData> unpacked;
    for (const LootData& entry : loot) {
        // A box that is a gift to the alliance stays closed here and is passed on whole.
        if (entry._lootType != LootType::LootBox || entry._allianceGift) {
            unpacked.push_back(entry);
            continue;
        }
        for (int i = 0; i < std::min(entry._amount, MOST_AT_ONCE); i++)
            std::ranges::move(OpenBox(player, &RewardOf<LootBoxData>(entry)), std::back_inserter(unpacked));
    }
    // Runs after the boxes are opened, so gifts found inside go to the alliance too. They must be
    // copied before the next line erases them.
    std::ranges::copy_if(unpacked, std::back_inserter(player.ForAlliance), std::mem_fn(&LootData::_allianceGift));
    std::erase_if(unpacked, std::mem_fn(&LootData::_allianceGift));
    // Limited before the call below turns such an entry into pieces of gear.
    for (LootData& entry : unpacked)
        if (entry._lootType == LootType::GuaranteedGear)
            entry._amount = std::min(entry._amount, MOST_AT_ONCE);
    return LootUtility::ReplaceAllGuaranteedGear(player.Account, unpacked);
}

// A trial on an account that is thrown away: it tells whether granting the loot is refused, not
// whether a certain player would gain from it. With the gift flag still set, Unpacked would put
// the entry aside and its record would go unchecked.
bool CanBeGiven(const LootData& loot) {
    LootData gift = loot;
    gift._allianceGift = false;  // as its members will claim it
    UserAccount nobody;
    Caller taker(nobody);
    try {
        Grant(taker, {gift});
        return true;
    } catch (const Refusal&) {
        return false;
    }
}

// Experience for the account goes first: a hero at level 10 in an account of level 10 would
// otherwise lose what he can't hold, though the same loot raises the account to 11. The partition
// is stable, so the rest keeps its order.
std::vector<LootData> Grant(Caller& player, const std::vector<LootData>& loot, const std::vector<std::string>& fighters) {
    std::vector<LootData> entries = Unpacked(player, loot);
    // The account's level is how far heroes can go.
    std::ranges::stable_partition(entries, [](const LootData& entry) { return entry._lootType == LootType::AccountLevelXP; });
    Giving giving{player, fighters};
    for (LootData& entry : entries)
        giving.Give(std::move(entry));
    // A member isn't moved by a plain return; without std::move the list would be copied.
    return std::move(giving.Given);
}
