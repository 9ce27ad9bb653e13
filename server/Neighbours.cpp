#include "server/Neighbours.h"
#include "engine/base/Files.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"

namespace {

struct NeighboursFile {
    RECORD(NeighboursFile)
    std::vector<Neighbour> People;
    // Not built yet: their alliances.
};

}  // namespace

FIELDS(Neighbour, Id, Name, Title, Portrait, Level, Heroes, Greets, Says)
FIELDS(NeighboursFile, People)

static constexpr int LEVELS_FOR_A_STAR = 8;

Neighbours::Neighbours(const std::filesystem::path& file) {
    if (!file.empty())
        _people = FromJson<NeighboursFile>(ReadFile(file)).People;
}

const Neighbour* Neighbours::Find(const std::string& accountId) const {
    auto found = std::ranges::find(_people, accountId, &Neighbour::Id);
    return found == _people.end() ? nullptr : &*found;
}

Shared<Character> Neighbours::HeroOf(const std::string& unitId, int level) {
    auto hero = std::make_shared<Character>();
    hero->UnitDataID = unitId;
    hero->CurrentLevel = level;
    hero->CurrentTier = RequireRecord<UnitData>(unitId, "hero")._startingTier;
    for (int i = level / LEVELS_FOR_A_STAR; i > 0 && !CharacterUtils::MaxTier(hero.get()); i--)
        hero->CurrentTier++;
    for (EquipmentSlotType slot : EQUIPMENT_SLOTS)
        for (const EquipmentData* piece : CharacterUtils::GetAllValidEquipmentForSlot(hero.get(), slot))
            if (piece->_minCharacterLevel <= level)
                hero->Equipment[slot] = piece->_guid;
    return hero;
}

void Neighbours::MoveIn(GameServer& server) const {
    for (const Neighbour& neighbour : _people) {
        UserAccount account;
        account.Id = neighbour.Id;
        UserInfo& info = account.UserInfo.Edit();
        info.GuildName = neighbour.Name;
        info.UserTitle = neighbour.Title;
        info.UserIcon = neighbour.Portrait;
        account.AccountProgress.Edit().AccountLevel = neighbour.Level;
        account.TimeSyncInfo.Edit().LastLoginTime = UnixTimeUtility::Now();
        std::vector<Shared<Character>>& heroes = account.Characters.Edit();
        for (const auto& [unitId, level] : neighbour.Heroes)
            heroes.push_back(HeroOf(unitId, level));
        server.Store(account);
    }
}
