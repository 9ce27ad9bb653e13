/*
 * Fills one row with a player, his squad and his rank, and starts a fight or opens a profile from
 * its buttons. Both Init overloads set the names and the squad; the one that takes a match also
 * keeps a copy of it, which OnFightButton later hands to RaidSelectState. Rank, highlight, profile
 * and season league come by separate calls, so a reused row keeps its old ones until its owner
 * sets them again.
 */
#include "battle_setup/arena/ArenaMatchItem.h"
#include "account/PlayerAccount.h"
#include "battle_setup/arena/PVPPanel.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "battle_setup/RaidSelectState.h"
#include "characters/cards/CharacterChiclet.h"
#include "engine/base/Clone.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/characters/CharacterStats.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

FIELDS(ArenaMatchItem, _userName, _userAllianceName, _powerText, _rank, _userIcon, _rankIcon, _title, _youText, _highlight,
       _pvpLeagueBannerObject, _publicProfileButton, _fightButton, _battleChiclets)
DEBUG_MEMBER(ArenaMatchItem::Debug_PvpRulesVarient, DebugIntSliderAttribute("Pvp/Set Combat Variant", 0, 6))

void ArenaMatchItem::OnCreated() {
    if (_fightButton)
        _fightButton->OnClick.AddListener(this, &ArenaMatchItem::OnFightButton);
    if (_publicProfileButton)
        _publicProfileButton->OnClick.AddListener(this, &ArenaMatchItem::OnProfileButton);
}

void ArenaMatchItem::Init(const PvPArenaMatch& arenaMatch) {
    // The caller's match goes when the reply that holds it goes, but the fight button may be
    // pressed much later, so the row needs its own copy.
    _pvpMatch = std::make_shared<PvPArenaMatch>(Cloned(arenaMatch));
    // Read without a test: a match without a battle result must be dropped beforehand, as PVPPanel
    // does in RefreshPvPMatches.
    const BattleResult& rival = *arenaMatch.BattleResult;
    InitSmallParts(rival.Username, rival.AllianceName, rival.UserNameIcon, rival.UserTitle);
    ShowSquad(rival);
}

void ArenaMatchItem::Init(const LeaderboardEntry& leaderEntry) {
    InitSmall(leaderEntry);
    ShowSquad(*LeaderboardUtility::BattleOf(leaderEntry));
    // No match is kept on this path, so the button would have no rival to pass on.
    IfThere::Show(_fightButton, false);
}

void ArenaMatchItem::InitSmall(const LeaderboardEntry& entry) {
    const Shared<BattleResult> battle = LeaderboardUtility::BattleOf(entry);
    InitSmallParts(battle->Username, battle->AllianceName, battle->UserNameIcon, battle->UserTitle);
}

void ArenaMatchItem::InitSmallParts(const std::string& name, const std::string& alliance, const std::string& icon,
                                    const std::string& title) {
    _userName->SetPlainText(name);
    if (_userAllianceName)
        _userAllianceName->SetPlainText(alliance);
    IfThere::Show(_userAllianceName, !alliance.empty());
    _userIcon->SetSprite(ProfilePortraitUtility::GetProfilePortraitAsset(icon));
    if (_title)
        _title->SetTitle(title);
}

void ArenaMatchItem::ShowSquad(const BattleResult& battleResult) {
    BattleHistoryItem::ShowCharacters(_battleChiclets, battleResult);
    IfThere::SetText(_powerText, NumberText(CharacterStats::CalculateTeamPowerRating(battleResult), "N0"));
}

void ArenaMatchItem::SetRank(int rank, const AssetReference& rankIcon) {
    // Kept as a number because PVPPanel sorts its rows by GetRank.
    _rankLocal = rank;
    // Both are needed, an image in the template and a path to a picture. With the default
    // reference there is no path, so the number shows and the image is hidden.
    const bool hasIcon = _rankIcon && rankIcon.HasPath();
    IfThere::SetText(_rank, std::to_string(rank));
    IfThere::Show(_rank, !hasIcon);
    IfThere::Show(_rankIcon, hasIcon);
    if (hasIcon)
        _rankIcon->SetSprite(rankIcon);
}

void ArenaMatchItem::SetHighlight(bool highlight) {
    IfThere::Show(_highlight, highlight);
    IfThere::Show(_youText, highlight);
}

void ArenaMatchItem::PvPLeagueBannerIconActivate(bool show) { IfThere::Show(_pvpLeagueBannerObject, show); }

void ArenaMatchItem::SetProfileID(const std::string& accountId) {
    _playerProfileID = accountId;
    if (_publicProfileButton)
        _publicProfileButton->SetInteractable(!accountId.empty());
}

void ArenaMatchItem::OnProfileButton() {
    if (!_playerProfileID.empty() && Screens::Profile.IsBuilt())
        Screens::Profile(_playerProfileID, false);
}

void ArenaMatchItem::OnFightButton() {
    const auto& battles = Records().Get<PvPGlobalsData>()->_pvpBattles.list;
    // The slider runs to 6 whatever the length of the list. With three battles, index 3 is logged
    // as an error and no screen opens or closes.
    if (Debug_PvpRulesVarient >= int(battles.size()))
        return Log::Error("MISSING PVP VARIENT index {0}", Debug_PvpRulesVarient);
    const LeaderboardData* season = Records().Globals()->_pvpSeasonArenaLeaderboard;
    BattleStartParameters parameters{.BattleData = battles[size_t(Debug_PvpRulesVarient)]};
    parameters.PvPMatchInfo = _pvpMatch;
    // Counted at the press and not when the row was filled, so fights made in between are taken
    // into account.
    parameters.PvPSeasonalCanEarnBannersFromBattles =
        LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(PlayerAccount(), season) > 0;
    // Still -1 if no one has called SetPlayerSeasonLeagueRank on this row.
    parameters.PvPSeasonalBeforeBattleRank = _playerSeaonLeagueRank;
    ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig(std::move(parameters));
    ServiceLocator::Get<UIManager>()->Close<PVPPanel>(true);
}
