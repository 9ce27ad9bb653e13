#include "account/AccountManager.h"
#include "AgainstParsing.h"
#include "engine/base/Json.h"
#include "engine/http/Gzip.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"

/// An old player's whole account, about 1 MB of text.
static std::string Reply(int progress) {
    UserAccount account;
    account.Id = "me";
    std::vector<Shared<Character>> characters;
    for (int i = 0; i < 150; i++) {
        auto character = std::make_shared<Character>();
        character->UnitDataID = "unit-" + std::to_string(i);
        for (int slot = 0; slot < 5; slot++)
            character->Equipment[EquipmentSlotType(slot)] = "equipment-" + std::to_string(slot) + "-" + std::to_string(i);
        for (int ability = 0; ability < 4; ability++)
            character->AbilityUpgrades["ability-" + std::to_string(i) + "-" + std::to_string(ability)] = ability;
        character->ModBoards["board"].EquippedMods = {i, i + 150, i + 300, -1, -1};
        characters.push_back(character);
    }
    account.Characters.Edit() = std::move(characters);
    auto& achievements = account.AchievementInfo.Edit().Achievements;
    for (int i = 0; i < 1500; i++) {
        Achievement& achievement = achievements["achievement-" + std::to_string(i)];
        achievement.AchievementId = "achievement-" + std::to_string(i);
        achievement.Progress = {i + progress, 0};
    }
    ModInventory& mods = account.Mods.Edit();
    StringIntDictionary& items = account.CraftItems.Edit().Items;
    for (int i = 0; i < 3500; i++) {
        auto mod = std::make_shared<Mod>();
        mod->ModId = i;
        mod->ModDataId = "powerstone-" + std::to_string(i % 90);
        for (int stat = 0; stat < 4; stat++)
            mod->SubStats[StatType(stat + 1)] = i % 7;
        mods.AllMods.push_back(mod);
        items["item-" + std::to_string(i)] = i;
    }
    return ToJson(account, ClassNames::Left);
}

/// To reach: 3 times the parsing.
static void ReadAccount(benchmark::State& state) {
    std::string text = Reply(1);
    MeasureAgainstParsing(state, text, [&] { return FromJson<UserAccount>(text); });
}
BENCHMARK(ReadAccount)->UseManualTime()->Unit(benchmark::kMillisecond);

/// From the bytes of a reply to its last signal.
static void AccountReply(benchmark::State& state) {
    AccountManager manager;
    int raised = 0;
    manager.OnUserAccountAnythingUpdated.AddListener([&] { raised++; });
    manager.OnAchievementProgressUpdated.AddListener([&](auto&, auto&) { raised++; });
    std::string texts[] = {Reply(1), Reply(2)}, replies[] = {Gzip::Pack(texts[0]), Gzip::Pack(texts[1])};
    manager.UpdateUserAccount(std::make_shared<UserAccount>(FromJson<UserAccount>(texts[1])));
    int next = 0;
    for (auto _ : state)
        manager.UpdateUserAccount(std::make_shared<UserAccount>(FromJson<UserAccount>(Gzip::Unpack(replies[next++ % 2]))));
    state.SetBytesProcessed(int64_t(texts[0].size()) * state.iterations());
    state.counters["MB"] = double(texts[0].size()) / 1e6;
    state.counters["signals"] = raised / double(state.iterations());
}
BENCHMARK(AccountReply)->Unit(benchmark::kMillisecond);
