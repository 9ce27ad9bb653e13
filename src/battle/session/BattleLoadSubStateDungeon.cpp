/*
 * Handles what sets a dungeon apart while loading: the daily dungeon's buffs, its borrowed tile
 * set, the floors skipped at the start or between phases, and the wait for the rooms. Buffs go
 * into the battle result, from which RestrictedBuffs hands them to gathering and spawning. Draws
 * come from separate streams of _random, and skipped rooms still use up theirs, so that later
 * rooms come out as if the earlier ones had been played. A choice is offered before it is waited
 * for, and the score must be settled before the mapper starts.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/dungeons/DungeonMapper.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattleState.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffUtility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/battle/BattleData.h"
#include "model/battle/RandomManager.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/DailyDungeonUtility.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"
#include "services/AnalyticsManager.h"
#include "services/DebugMember.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

DEBUG_MEMBER(BattleLoadSubState::Debug_DailyDungeonFloorStart, DebugIntSliderAttribute("Debug/Daily Dungeon Floor Start", 0, 300))

static constexpr int BUFFS_OFFERED = 3;

// Granted and offered buffs share one stream, so the number and order of calls decide which buffs
// come up.
static std::vector<BattleBuffWrapper> DrawMiniBossBuffs(const GlobalsData& globals, int count, RandomManager& random) {
    return BuffUtility::GetRandomBuffsFromRandomizer(*globals._dailyDungeonMiniBossBuffRandomizer, count,
                                                     random.GetRandomByType(RandomType::BuffRandomizer));
}

int BattleLoadSubState::MiniBossesToSkip() const {
    return DailyDungeonUtility::MiniBossesToSkip(_accountManager->UserAccount()->AccountProgress->AccountLevel);
}

/// The last of the lesser bosses that the player skips to is still fought, and gives its buff then.
void BattleLoadSubState::GrantDailyBuffs() {
    DaiilyDungeonResult& run = _battleState->BattleResult->DailyDungeonResult.value();
    // If MiniBossesToSkip gives 3, this draws 2 buffs; for 1 or 0 it draws none. The list is
    // replaced, not extended, so this has to come before the player's first choice.
    if (const int skipped = MiniBossesToSkip() - 1; skipped >= 1 && _accountManager->UserPrefs()->DailyDungeonSkipAhead)
        run.SelectedBuffs = DrawMiniBossBuffs(*_staticDataManager->Globals(), skipped, *_random);
    // Derived from the battle's seed, so it doesn't depend on how many buffs were drawn above.
    run.DailyBuffModifier = BuffUtility::GetDailyDungeonDailyBuff(_battleParams->RandomSeed);
}

// The pointers lead into the battle result. Adding to SelectedBuffs may move its elements, so use
// the list at once and don't keep it across a selection.
std::vector<const BattleBuffWrapper*> BattleLoadSubState::RestrictedBuffs() const {
    const auto& run = _battleState->BattleResult->DailyDungeonResult;
    std::vector<const BattleBuffWrapper*> buffs;
    if (_battleState->BattleType() != BattleType::DailyDungeon || !run)
        return buffs;
    if (run->DailyBuffModifier)
        buffs.push_back(&*run->DailyBuffModifier);
    for (const BattleBuffWrapper& buff : run->SelectedBuffs)
        buffs.push_back(&buff);
    return buffs;
}

void BattleLoadSubState::OfferDailyDungeonBuffs() {
    // Drawn before the screen is checked, so the stream moves on even when nothing can be shown.
    // An early return doesn't raise the flag, and the wait then ends at once.
    const std::vector<BattleBuffWrapper> offers = DrawMiniBossBuffs(*_staticDataManager->Globals(), BUFFS_OFFERED, *_random);
    if (offers.empty() || !Screens::DailyDungeonBuffs.IsBuilt())
        return;
    _waitingForDailyDungeonSelection = true;
    Screens::DailyDungeonBuffs(_battleParams->SkipAheadActive, offers,
                               [self = Ref(this)](const BattleBuffWrapper& buff, bool skipAhead) {
                                   // The Ref covers an answer that comes after this state is gone;
                                   // the flag stops a second answer from adding another buff and
                                   // skipping rooms again.
                                   if (self && self->_waitingForDailyDungeonSelection)
                                       self->DailyDungeonEndPhaseSelection(buff, skipAhead);
                               });
    _uiManager->Close<GameStateLoadingPanel>(false);
}

void BattleLoadSubState::DailyDungeonEndPhaseSelection(const BattleBuffWrapper& buff, bool skipAhead) {
    BattleResult& result = *_battleState->BattleResult;
    result.DailyDungeonResult->SelectedBuffs.push_back(buff);
    if (skipAhead) {
        // Stops one room short of a full cadence: if that is 5, the score rises by 4 and 4 mapper
        // draws are used up. RoomsCompletedBefore returns this score in the next phase.
        const int rooms = _staticDataManager->Globals()->_dailyDungeonMiniBossCadence - 1;
        result.LeaderboardScore += rooms;
        result.DailyDungeonResult->SkipAheadUsed++;
        for (int i = 0; i < rooms; i++)  // as if they had been drawn
            _random->Next(RandomType::DungeonMapper, 0, 1);
    }
    auto properties = _networkManager->CreateAnalyticsBaseProperties();
    properties["BuffId"] = buff.BattleBuff._buffDataReference._guid;
    if (buff.Restriction._categoryRestriction != ClassCategoryType::Any)
        properties["RestrictionCategory"] = MemberName(buff.Restriction._categoryRestriction);
    _analyticsManager->TrackEvent("BuffSelectionEvent", properties);
    // Lowered last, as this ends the wait: the buff, the score and the draws must be in place by
    // then.
    _waitingForDailyDungeonSelection = false;
}

Task<> BattleLoadSubState::WaitForDailyDungeonEndPhaseSelection() {
    co_await Until([this] { return !_waitingForDailyDungeonSelection; });
    _uiManager->Open<GameStateLoadingPanel>();
}

const WorldData* BattleLoadSubState::DrawTileSetWorld() {
    std::vector<const WorldData*> worlds;
    for (const WorldData* world : _staticDataManager->Globals()->_mainCampaign->_worlds)
        if (world && world->_dungeonScene.HasPath() && world->_allowTilesetForDailyDungeon)
            worlds.push_back(world);
    if (worlds.empty())
        throw std::runtime_error("no world lends its rooms to the daily dungeon");
    // The upper bound is exclusive: 3 worlds give an index from 0 to 2. A change in the order or
    // number of worlds changes what the same seed picks.
    return worlds[size_t(_random->Next(RandomType::TileSet, 0, int(worlds.size())))];
}

/// Nothing when a generated dungeon begins at its beginning. Draws what rooms that are skipped would have drawn.
std::optional<int> BattleLoadSubState::RoomsCompletedBefore() {
    const int cadence = _staticDataManager->Globals()->_dailyDungeonMiniBossCadence;
    // The score already includes rooms skipped at the last choice, and their draws were made then,
    // so nothing is drawn here.
    if (IsFollowingPhase())
        return _battleState->BattleResult->LeaderboardScore;
    if (!_accountManager->UserPrefs()->DailyDungeonSkipAhead && !Debug_DailyDungeonFloorStart)
        return {};
    // The debug floor wins over the player's skip. With a cadence of 5, skipping to the third
    // lesser boss starts at floor 15 with 14 rooms done; a result of 0 is raised to floor 1, which
    // leaves none.
    const int firstFloor = Debug_DailyDungeonFloorStart ? Debug_DailyDungeonFloorStart : MiniBossesToSkip() * cadence;
    const int skipped = std::max(1, firstFloor) - 1;
    if (skipped == 0)
        return {};
    for (int i = 0; i < skipped; i++) {
        // One spawn draw for each lesser boss passed: with 14 rooms and a cadence of 5, at i = 5
        // and i = 10, as many as the buffs that GrantDailyBuffs gives.
        if (i > 0 && i % cadence == 0)
            _random->Next(RandomType::UnitSpawn, 0, 1);
        _random->Next(RandomType::DungeonMapper, 0, 1);
    }
    return skipped;
}

Task<> BattleLoadSubState::WaitForDungeonMapper() {
    if (_dungeonMapper && _battleParams->BattleData->_autoGenerateDungeonSections) {
        if (const std::optional<int> completed = RoomsCompletedBefore())
            _dungeonMapper->SetTotalDungeonSectionsCompleted(*completed);
        _dungeonMapper->SetWorldTileSetOverride(_dailyDungeonTileSetWorld);
    }
    if (_dungeonMapper) {
        // The count and the tile set above have to be set before loading starts. The number needed
        // is noted first and compared afterwards, since the end of the wait doesn't prove that
        // enough rooms came.
        const int needed = _dungeonMapper->DungeonCountNeeded();
        _dungeonMapper->StartLoadingDungeonSections();
        co_await Until([this] { return _dungeonMapper->AllSectionsLoaded(); });
        if (std::ssize(_dungeonMapper->DungeonSections()) < needed)
            throw std::runtime_error("the dungeon lacks some of its rooms");
    }
    // A record whose list of rooms is empty doesn't count as a dungeon; its scene tells.
    if ((_expectLoadDungeon || _dungeonMapper) && !_encounterManager->CurrentEncounter() &&
        _encounterManager->RemainingEncounters().empty())
        throw std::runtime_error("the dungeon has no rooms");
}

float BattleLoadSubState::DungeonProgress() const {
    // Without a dungeon this part counts as complete, so that it holds nothing back; with one it
    // stays at 0 until there is a mapper.
    if (!_expectLoadDungeon)
        return 1;
    return _dungeonMapper ? _dungeonMapper->LoadingProgress : 0;
}
