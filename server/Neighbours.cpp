#include "server/Neighbours.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/UserInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/ListUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/AllianceLife.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"

namespace {

struct NeighboursFile {
    RECORD(NeighboursFile)
    std::vector<Neighbour> People;
    std::vector<NeighbourAlliance> Alliances;
    std::vector<std::string> FirstNames, LastNames;  // of guilds that are made up
    std::vector<RaidNote> RaidNotes;
};

}  // namespace

FIELDS(Neighbour, Id, Name, Title, Portrait, Level, Heroes, Greets, Says)
FIELDS(NeighbourAlliance, Id, Name, Motto, Open, Level, Members, Neighbours, LevelWanted, LeaderAwayDays, Emblem)
FIELDS(RaidNote, Command, Text)
FIELDS(NeighboursFile, People, Alliances, FirstNames, LastNames, RaidNotes)

static constexpr int LEVELS_FOR_A_STAR = 8, HIGHEST_HERO_LEVEL = 20, MEMBERS_FOR_AN_OFFICER = 6, HORNS = 300,
                     DAYS_FOR_A_LEVEL = 40;
static constexpr double DAY = 86'400;

Neighbours::Neighbours(const std::filesystem::path& file) {
    if (file.empty())
        return;
    auto content = FromJson<NeighboursFile>(ReadFile(file));
    _people = std::move(content.People);
    _alliances = std::move(content.Alliances);
    _firstNames = std::move(content.FirstNames);
    _lastNames = std::move(content.LastNames);
    _raidNotes = std::move(content.RaidNotes);
    auto require = [&](bool condition, const std::string& fault) {
        if (!condition)
            throw std::runtime_error(file.string() + ": " + fault);
    };
    for (const Neighbour& neighbour : _people)
        require(!neighbour.Says.empty(), neighbour.Name + " has nothing to say");
    for (const NeighbourAlliance& alliance : _alliances)
        for (const std::string& name : alliance.Neighbours)
            require(std::ranges::count(_people, name, &Neighbour::Name) > 0, alliance.Name + " names an unknown " + name);
}

const Neighbour* Neighbours::Find(const std::string& accountId) const {
    auto found = std::ranges::find(_people, accountId, &Neighbour::Id);
    return found == _people.end() ? nullptr : &*found;
}

Shared<Character> Neighbours::HeroOf(const std::string& unitId, int level, int moreStars) {
    auto hero = std::make_shared<Character>();
    hero->UnitDataID = unitId;
    hero->CurrentLevel = level;
    hero->CurrentTier = RequireRecord<UnitData>(unitId, "hero")._startingTier;
    for (int i = level / LEVELS_FOR_A_STAR + moreStars; i > 0 && !CharacterUtils::MaxTier(hero.get()); i--)
        hero->CurrentTier++;
    if (moreStars > 0)
        for (const IUnlockableAbility* ability : CharacterUtils::GetAllUnlockableAbilities(hero.get()))
            hero->AbilityUpgrades[ability->Ability()->_guid] = std::min(moreStars, int(ability->LevelData().size()));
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
    for (const NeighbourAlliance& alliance : _alliances)
        Found(server, alliance);
}

void Neighbours::Found(GameServer& server, const NeighbourAlliance& from) const {
    if (!server.Groups.NameOf(from.Id).empty() || server.Groups.IsTaken(from.Name))
        return;
    Alliances::Member member;
    member.AllianceId = from.Id;
    member.IsPlayed = false;
    for (int i = 0; i < from.Members; i++) {
        member.Account = MadeUpId(from.Id, i);
        if (i < int(from.Neighbours.size()))
            member.Account = std::ranges::find(_people, from.Neighbours[size_t(i)], &Neighbour::Name)->Id;
        member.Role = i == 0                                       ? AllianceRole::Leader
                      : i <= from.Members / MEMBERS_FOR_AN_OFFICER ? AllianceRole::Officer
                                                                   : AllianceRole::Member;
        member.Seen = i == 0 && from.LeaderAwayDays > 0 ? UnixTimeUtility::Now() - from.LeaderAwayDays * DAY : 0;
        server.Groups.Put(member);
    }
    server.Groups.Create(from.Name, server.Groups.MembersOf(from.Id).at(0).Account, from.Open, from.Id,
                         from.Level * DAYS_FOR_A_LEVEL * DAY);
    const auto alliance = server.Groups.Read(from.Id);
    alliance->Settings.Motto = from.Motto;
    alliance->Settings.Emblem = from.Emblem;
    alliance->AllianceProgression.CurrentLevel = from.Level;
    AddToAlliance(*alliance, Records().Globals()->_allianceRaidCurrency._guid, HORNS);
    server.Groups.Store(*alliance);
}

int Neighbours::LevelWantedBy(const std::string& allianceId) const {
    const auto found = std::ranges::find(_alliances, allianceId, &NeighbourAlliance::Id);
    return found == _alliances.end() ? 0 : found->LevelWanted;
}

static uint32_t Hash(std::string_view text) {
    uint32_t hash = 2'166'136'261;
    for (const char letter : text)
        hash = (hash ^ uint8_t(letter)) * 16'777'619;
    return hash;
}

/// A player knows others of the same name by the five signs before an id's last, so those are scrambled.
std::string Neighbours::MadeUpId(const std::string& allianceId, int number) {
    const std::string id = Format("member-{0}-{1}", allianceId.substr(0, 8), number);
    return Format("{0}x{1:X8}", id, Hash(id));
}

std::shared_ptr<UserAccount> Neighbours::MakeUp(const std::string& accountId, int level, int seed) const {
    const size_t dash = accountId.rfind('-');
    const int number = dash == std::string::npos ? 0 : std::atoi(accountId.c_str() + dash + 1);
    Random random(int((Hash(accountId) ^ uint32_t(seed)) >> 1));
    auto account = std::make_shared<UserAccount>();
    account->Id = accountId;
    UserInfo& info = account->UserInfo.Edit();
    info.GuildName = accountId;
    if (const size_t count = _firstNames.size() * _lastNames.size()) {
        const size_t name = (Hash(accountId.substr(0, dash)) + size_t(number) * 7919) % count;  // nobody's but his, there
        info.GuildName = _firstNames[name / _lastNames.size()] + "_" + _lastNames[name % _lastNames.size()];
    }
    if (const auto portraits = AllRecords<ProfilePortraitData>(); !portraits.empty())
        info.UserIcon = ListUtility::TakeRandom(portraits, random)->_guid;
    AccountProgressInfo& progress = account->AccountProgress.Edit();
    progress.AccountLevel = std::max(level + random.Next(-2, 3), 2);
    account->TimeSyncInfo.Edit().LastLoginTime = UnixTimeUtility::Now();
    std::vector<Shared<Character>>& heroes = account->Characters.Edit();
    for (const UnitData* unit : ArenaLadder::ChooseHeroes(progress.AccountLevel, random))
        heroes.push_back(HeroOf(unit->_guid, std::clamp(progress.AccountLevel - random.Next(0, 3), 1, HIGHEST_HERO_LEVEL)));
    return account;
}
