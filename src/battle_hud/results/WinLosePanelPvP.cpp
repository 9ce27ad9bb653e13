/*
 * Shows the end of an arena fight. Init with the fight's data stores it, draws both squads, and
 * looks up the player's new place among the given leaderboard entries. The old rank comes from the
 * battle result, and the two together decide the texts, the league icons and whether the rank-up
 * or the no-change part is seen. The season's part follows last and is skipped when no banners can
 * be earned. Rank 0 stands for having no rank throughout.
 */
#include "battle_hud/results/WinLosePanelPvP.h"
#include "account/PlayerAccount.h"
#include "battle_hud/results/CombatResultsCharacterOverviewPanel.h"
#include "battle_setup/arena/ArenaMatchItem.h"
#include "characters/cards/CharacterChiclet.h"
#include "model/account/UserInfo.h"
#include "model/alliance/Alliance.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "ui/UIManager.h"

FIELDS(WinLosePanelPvP, _characterChicletPrefab, _userBgCharacter, _opponentBgCharacter, _userTitle, _opponentTitle,
       _userChrContent, _opponentChrContent, _rankUpContainer, _rankNoChangeContainer, _opponentArrowDownImage,
       _userLeagueSameIcon, _userLeagueRankUpIcon, _opponentLeagueIcon, _userSeasonIcon, _userLeagueSameRank,
       _userLeagueRankUpRank, _userLeagueOldRank, _opponentLeagueSameRank, _userSeasonRankTitle, _bannersEarned,
       _userLeagueNoRank, _userSeasonInfoObject, _userSeasonRankupArrow, _seasonalNoRank, _userTurnOffForNoRank,
       _seasonalTurnOffForNoRank, _combatDetailsButton, _continueButton)

static void ShowAll(const std::vector<Ref<Object>>& objects, bool show) {
    // Used with groups that vanish together when a player has no league.
    for (const Ref<Object>& object : objects)
        object->SetActive(show);
}

// Zero is spelled out, so a missing leaderboard entry reads "No Rank" instead of "0".
static std::string Rank(int rank) { return rank == 0 ? "No Rank" : NumberText(rank, "N0"); }

void WinLosePanelPvP::Init() {
    Panel::Init();
    _continueButton->OnClick.AddListener(this, &WinLosePanelPvP::OnContinueButton);
    _combatDetailsButton->OnClick.AddListener(this, &WinLosePanelPvP::OnCombatDetailsButton);
}

void WinLosePanelPvP::Init(Shared<BattleResult> battleResult, Shared<PvPArenaMatch> opponentData,
                           std::vector<Shared<Character>> characters, const std::vector<LeaderboardEntry>& leaderboardEntries,
                           float battleLengthData, int userOldSeasonLeagueRank, bool canEarnPvPBanners) {
    _battleResult = std::move(battleResult);
    _opponentData = std::move(opponentData);
    _characters = std::move(characters);
    _userOldSeasonLeagueRank = userOldSeasonLeagueRank;
    // Reads the members stored above, so it can't move ahead of them.
    ShowPlayers();

    const GlobalsData& globals = *Records().Globals();
    const LeaderboardEntry* place = EntryOn(globals._pvpArenaLeaderboard, leaderboardEntries);
    // No entry on the board means rank 0, as does a result without RankBattleInfo for the old
    // rank.
    const int newRank = place ? place->Rank : 0;
    const int oldRank = _battleResult->RankBattleInfo ? _battleResult->RankBattleInfo->AttackerRank : 0;
    SetLeagueStats(newRank, place ? place->TotalEntries : 0, oldRank);
    SetAnimation(battleLengthData, newRank, oldRank);

    _userSeasonInfoObject->SetActive(canEarnPvPBanners);
    // Leaves before the season's lookup: its whole group is hidden, so there is nothing to fill
    // in.
    if (!canEarnPvPBanners)
        return;
    const LeaderboardEntry* season = EntryOn(globals._pvpSeasonArenaLeaderboard, leaderboardEntries);
    SetSeasonalLeagueStats(season ? season->Rank : 0, season ? season->TotalEntries : 0,
                           BattleUtility::GetBannersFromBattle(_battleResult.get()));
}

bool WinLosePanelPvP::HasWon() const { return _battleResult->Result != BattleProgressState::NotCompleted; }

/// The board may have begun anew while the fight went on, and then the new one counts it.
const LeaderboardEntry* WinLosePanelPvP::EntryOn(const LeaderboardData* board,
                                                 const std::vector<LeaderboardEntry>& entries) const {
    // The id belongs to the board that was running when the fight began. An entry may match by
    // this id or by the board's own _guid, and the first match wins.
    const std::string id = LeaderboardUtility::GetLeaderboardId(board, UnixTimeUtility::FromUnixTime(_battleResult->TimeStarted));
    auto found = std::ranges::find_if(entries, [&](const LeaderboardEntry& entry) {
        return entry.LeaderboardDataId == board->_guid || entry.LeaderboardId == id;
    });
    // Points into the caller's vector and is valid no longer than that.
    return found == entries.end() ? nullptr : &*found;
}

void WinLosePanelPvP::ShowPlayers() {
    // AddPortraits appends to the rows, so a second Init would otherwise leave the previous squads
    // standing.
    ClearPortraits();
    const UserInfo& own = *PlayerAccount().UserInfo;
    _userTitle->InitSmallParts(own.GuildName,
                               _accountManager->IsInAlliance() ? _accountManager->AllianceInfo()->Alliance->Name : "",
                               own.UserIcon, own.UserTitle);
    // The opponent is described by the battle result inside the match, not by the result of this
    // fight.
    const BattleResult& rival = *_opponentData->BattleResult;
    _opponentTitle->InitSmallParts(rival.Username, rival.AllianceName, rival.UserNameIcon, rival.UserTitle);
    AddPortraits(_battleResult->CharacterResults, *_userChrContent, false);
    AddPortraits(rival.CharacterResults, *_opponentChrContent, true);
    ShowStrongest(_battleResult->CharacterResults, *_userBgCharacter);
    ShowStrongest(rival.CharacterResults, *_opponentBgCharacter);
}

void WinLosePanelPvP::AddPortraits(const std::vector<CharacterBattleResult>& squad, Object& row, bool areOthers) {
    for (const CharacterBattleResult& member : squad)
        if (CharacterStats::IsKnown(member))
            _characterChicletPrefab.Instantiate(&row)->Init(member.Character, {}, member.EquippedMods, areOthers, 0, true);
}

// Puts the half-body picture of the member with the highest power behind the squad. On a tie the
// earlier member stays, and one with zero power isn't chosen. Powers of 300, 500 and 500 select
// the second. If nobody qualifies or the unit has no such picture, the image is left as it was.
void WinLosePanelPvP::ShowStrongest(const std::vector<CharacterBattleResult>& squad, Image& picture) const {
    const CharacterBattleResult* strongest = nullptr;
    int most = 0;
    for (const CharacterBattleResult& member : squad)
        if (const int power = CharacterStats::IsKnown(member) ? CharacterUtils::CalculatePowerLevel(member, Records()) : 0;
            power > most) {
            most = power;
            strongest = &member;
        }
    if (const UnitData* unit = strongest ? CharacterUtils::GetUnitData(strongest->Character.get()) : nullptr;
        unit && unit->_halfbodyIcon.HasPath())
        picture.SetSprite(unit->_halfbodyIcon);
}

void WinLosePanelPvP::SetLeagueStats(int newRank, int ranks, int oldRank) {
    // A player who climbs past the opponent pushes him down one place. If the opponent stood at 4
    // and the player went from 9 to 4, the opponent is shown at 5. Without RankBattleInfo both old
    // ranks are 0 and nothing is added.
    const int opponentsRank =
        (_battleResult->RankBattleInfo ? _battleResult->RankBattleInfo->DefenderRank : 0) + (newRank < oldRank ? 1 : 0);
    _userLeagueSameRank->SetText(Rank(newRank));
    _userLeagueRankUpRank->SetText(Rank(newRank));
    _userLeagueOldRank->SetText(Rank(oldRank));
    _opponentLeagueSameRank->SetText(Rank(opponentsRank));

    const LeaderboardData* ladder = Records().Get<PvPGlobalsData>()->_pvpLeaderboard;
    // Both start as null, and a null tier afterwards means that the rank belongs to no league.
    const PrizeTierData *own = nullptr, *others = nullptr;
    LeaderboardUtility::GetPrizeTierIndex(ladder->_prizeTiers, newRank, ranks, &own);
    LeaderboardUtility::GetPrizeTierIndex(ladder->_prizeTiers, opponentsRank, ranks, &others);
    _userLeagueNoRank->SetActive(!own);
    // The counterpart of the line above: either the "no rank" object is seen or this group is, not
    // both.
    ShowAll(_userTurnOffForNoRank, own);
    if (own)
        for (const Ref<Image>& icon : {_userLeagueSameIcon, _userLeagueRankUpIcon})
            icon->SetSprite(own->_iconAsset);
    _opponentLeagueIcon->SetActive(others);
    if (others)
        _opponentLeagueIcon->SetSprite(others->_iconAsset);
}

/// A fight that ran out of time is neither won nor lost to the eye.
void WinLosePanelPvP::SetAnimation(float battleLengthData, int newRank, int oldRank) {
    // A smaller number is a better rank, so going from 9 to 4 is a rise. A player who had no rank
    // before is given the rank-up layout too.
    const bool hasRisen = oldRank <= 0 || newRank < oldRank;
    _rankUpContainer->SetActive(hasRisen);
    _rankNoChangeContainer->SetActive(!hasRisen);
    // Without an old rank there is nothing to compare, so a win decides whether the opponent is
    // marked as falling.
    _opponentArrowDownImage->SetActive(oldRank <= 0 ? HasWon() : hasRisen);
    _animator->SetBool("IsWin", HasWon());
    // With a limit of 120 seconds, a defeat after 90 sets IsLoss, while one at 120 sets neither
    // flag.
    _animator->SetBool("IsLoss", !HasWon() && _battleResult->TimeToCompletion < double(battleLengthData));
}

// Banners are written even if the player has no league in the season. The icon and title need one
// and are skipped without it.
void WinLosePanelPvP::SetSeasonalLeagueStats(int rank, int ranks, int banners) {
    _bannersEarned->SetText(Format("+{0:N0}", banners));
    const PrizeTierData* league = nullptr;
    const int index =
        LeaderboardUtility::GetPrizeTierIndex(Records().Globals()->_pvpSeasonArenaLeaderboard->_prizeTiers, rank, ranks, &league);
    _seasonalNoRank->SetActive(!league);
    ShowAll(_seasonalTurnOffForNoRank, league);
    // A smaller index is a higher league: moving from 2 to 1 shows the arrow, staying at 2
    // doesn't. An old index of -1 means no league before, so entering one counts as a rise.
    _userSeasonRankupArrow->SetActive(league && (_userOldSeasonLeagueRank == -1 || index < _userOldSeasonLeagueRank));
    if (!league)
        return;
    _userSeasonIcon->SetSprite(league->_iconAsset);
    _userSeasonRankTitle->SetText(league->_rankTitle);
}

void WinLosePanelPvP::ClearPortraits() {
    _userChrContent->DestroyChildren();
    _opponentChrContent->DestroyChildren();
}

void WinLosePanelPvP::OnCombatDetailsButton() {
    _uiManager->Open<CombatResultsCharacterOverviewPanel>()->Initialize(_characters, _battleResult);
}

void WinLosePanelPvP::OnContinueButton() {
    // The portraits are removed as the panel closes, and ShowPlayers removes leftovers again at
    // the next Init.
    ClearPortraits();
    Close(true);
}
