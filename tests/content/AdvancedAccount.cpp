#include "tests/content/AdvancedAccount.h"
#include "account/AccountManager.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/stats/StatCurveData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/Caller.h"
#include "server/ExpeditionCalls.h"
#include "server/Rewards.h"
#include "services/ServiceLocator.h"

/// `gear`: the tier of each slot, from the head on.
static Character& Join(std::vector<Shared<Character>>& heroes, const std::string& id, int level, int tier, int shards,
                       std::string_view gear) {
    auto hero = std::make_shared<Character>();
    hero->UnitDataID = id;
    hero->CurrentLevel = level;
    hero->CurrentTier = tier;
    hero->ShardProgress = shards;
    hero->XPProgress = level * 20;
    for (size_t i = 0; i < gear.size(); i++)
        for (const EquipmentData* piece : CharacterUtils::GetAllValidEquipmentForSlot(hero.get(), EQUIPMENT_SLOTS[i]))
            if (piece->_equipmentTier <= gear[i] - '0')
                hero->Equipment[EQUIPMENT_SLOTS[i]] = piece->_guid;
    heroes.push_back(hero);
    return *hero;
}

static Mod& AddStone(ModInventory& inventory, const std::string& kind) {
    auto stone = std::make_shared<Mod>();
    stone->ModId = inventory.GetNextId();
    stone->ModDataId = kind;
    stone->PrimaryStatModifierIndex = stone->ModId % 2;
    inventory.AllMods.push_back(stone);
    return *stone;
}

/// By slot; an empty name leaves one free.
static void Wear(Character& hero, ModInventory& inventory, const std::vector<std::string>& kinds) {
    hero.CurrentModBoard = CharacterUtils::GetEquippedModBoard(&hero)->_guid;
    ModBoard& board = hero.ModBoards[hero.CurrentModBoard];
    board.ModBoardDataId = hero.CurrentModBoard;
    board.ModBoardLevel = int(kinds.size());
    for (const std::string& kind : kinds) {
        int& slot = board.EquippedMods.emplace_back();
        if (kind.empty())
            continue;
        Mod& stone = AddStone(inventory, kind);
        stone.CharacterEquipped = hero.UnitDataID;
        stone.ModBoardEquipped = hero.CurrentModBoard;
        slot = stone.ModId;
    }
}

template <class Record> static void Stock(Section<UserInventory>& section, int amount) {
    UserInventory& inventory = section.Edit();
    for (const Record* record : AllRecords<Record>())
        inventory.Items[record->_guid] = amount;
}

/// Answers where he is now. Two more slots are free.
static std::string SendOut(UserAccount& account, const char* hero) {
    account.ExpeditionInfo.Edit().CurrentMaxExpeditions = 3;
    Caller player(account);
    MendExpeditions(player);
    auto expedition = std::make_shared<Expedition>(Cloned(*account.ExpeditionInfo->Expeditions.front()));
    expedition->State = ExpeditionState::InProgress;
    expedition->StartTime = UnixTimeUtility::Now();
    expedition->Characters = {hero};
    account.ExpeditionInfo.Edit().Expeditions.front() = expedition;
    return expedition->GUID;
}

static void JoinHeroes(UserAccount& account) {
    ModInventory& stones = account.Mods.Edit();
    for (const ModData* kind : AllRecords<ModData>())
        AddStone(stones, kind->_guid).Locked = kind == Records().Get<ModData>();
    std::vector<Shared<Character>>& heroes = account.Characters.Edit();
    heroes.clear();

    Character& brannoc = Join(heroes, "brannoc", 12, 3, 20, "22222");
    brannoc.SkinId = "brannoc-night-watch";
    Wear(brannoc, stones, {"", "", "dressed-granite"});
    const std::string& heart = Records().Get<UnitData>("brannoc")->_heartAchievements.list.at(0)._guid;
    Achievement& earned = account.AchievementInfo.Edit().Achievements[heart];
    earned.AchievementId = heart;
    earned.State = AchievementState::Claimed;

    Character& ravenna = Join(heroes, "ravenna", 12, 3, 33, "21121");
    ravenna.AbilityUpgrades["bonfire"] = 1;
    ravenna.AbilityUpgrades["kindle"] = 3;
    Wear(ravenna, stones, {"clear-quartz", "rough-granite", "cloudy-quartz"});

    Join(heroes, "durgan", 10, 2, 4, "12121");
    Join(heroes, "corvin", 9, 1, 9, "11111").ExpeditionId = SendOut(account, "corvin");
    Join(heroes, "odo", 8, 2, 34, "11111");
    Join(heroes, "tamsin", 6, 1, 0, "11111");
    Join(heroes, "isolde", 11, 2, 12, "12112");
    Join(heroes, "kestra", 7, 2, 0, "11111");
    Join(heroes, "aurelia", 20, int(Records().Globals()->_characterShardCurve->_values.size()), 7, "22232");
    Join(heroes, "morwen", 1, 0, 4, "").IsUnlocked = false;
}

std::shared_ptr<UserAccount> AdvancedAccount(const std::string& id) {
    CharacterUtils::UpdateEquipmentCache();
    std::shared_ptr<UserAccount> account = NewAccount(id);
    account->AccountProgress.Edit().AccountLevel = 20;
    account->TrainingXPInfo.Edit().TrainingXP = 3000;
    StringBoolDictionary& features = account->FeatureUnlocks.Edit();
    for (const FeatureUnlockData* feature : AllRecords<FeatureUnlockData>())
        features[feature->_guid] = true;
    Stock<CurrencyData>(account->Currencies, 120);
    account->Currencies.Edit().Items[Records().Globals()->_softCurrency._guid] = 50'000;
    Stock<CraftItemData>(account->CraftItems, 5);
    Stock<SkinData>(account->Skins, 1);
    JoinHeroes(*account);
    return account;
}

AccountManager* SignInAdvancedPlayer() {
    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    auto* manager = ServiceLocator::Get<AccountManager>();
    manager->Initialize();
    manager->UpdateUserAccount(AdvancedAccount(), true);
    return manager;
}
