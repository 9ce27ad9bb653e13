/*
 * Fetches another player's profile and arena entry and fills the panel with his name, alliance,
 * fighters, ladder place and mute state. InitAsync drives it all: it stores the id, waits for the
 * replies, drops them if they are out of date, then calls UpdateVisuals and ShowPvp. The mute and
 * alliance buttons are wired once in Init and read _shownId, _mutedName and _allianceId when
 * pressed, so those must match the player on show.
 */
#include "meta/profile/ProfilePanel.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "characters/cards/CharacterChiclet.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/alliance/Alliance.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AccountRequests.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/CloseBy.h"
#include "ui/controls/PlayerProfileIconFill.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/FillRows.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(ProfilePanel, _panelGroup, _userName, _playerBadge, _title, _lastLogin, _userId, _closeButtons, _allianceGroup,
       _allianceText, _allianceButton, _characterParent, _characterChiclet, _totalPowerText, _accountActionGroup, _muteButton,
       _unmuteButton, _pvpGroup, _pvpTierIcon, _pvpRankText, _pvpTeam, _pvpPowerText)

static constexpr int ARENA_ENTRIES = 5;

void ProfilePanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _allianceButton->OnClick.AddListener(this, [this] { Screens::AllianceDetails(_allianceId); });
    _muteButton->OnClick.AddListener(this, [this] { SetMuted(true); });
    _unmuteButton->OnClick.AddListener(this, [this] { SetMuted(false); });
}

Task<> ProfilePanel::InitAsync(std::string userId, bool showAccountSettings) {
    // Marks this call as the newest. If A is asked for as request 1 and B as request 2 before A's
    // reply, A resumes with 1 against 2 and gives up, so it can't overwrite B.
    const int request = ++_requests;
    _shownId = userId;
    ShowAccountAcountsGroup(showAccountSettings);
    // Hidden until the data is in, so the previous player's details don't show under the new id.
    _panelGroup->SetActive(false);
    std::shared_ptr<PlayerProfileResponse> profile;
    Shared<LeaderboardEntry> pvpEntry;
    {
        // The inner scope ends the guard before the error box or the filled panel is shown.
        const WaitingGuard waiting;
        profile = co_await _accountManager->GetPlayerProfile(userId);
        // The second request is skipped when the first failed or nobody waits for it any more. It
        // moves userId away, so later code must use _shownId.
        if (profile && request == _requests && State() == PanelState::Open)
            pvpEntry = co_await FindPvpEntry(std::move(userId));
    }
    // Checked again because the second await may also have let the panel close or a newer request
    // start.
    if (request != _requests || State() != PanelState::Open)
        co_return;
    if (!profile || !profile->UserAccount) {
        MessageBoxPanel::ShowMessageBox("Error", "Failed to get user data");
        co_return Close(true);
    }
    _panelGroup->SetActive(true);
    // A throw while filling is logged and the panel stays open with what was set so far. If
    // UpdateVisuals throws, ShowPvp is not reached.
    try {
        UpdateVisuals(*profile->UserAccount, profile->AllianceInfo.get());
        ShowPvp(pvpEntry.get());
    } catch (const std::exception& error) {
        Log::Error(error);
    }
}

Task<Shared<LeaderboardEntry>> ProfilePanel::FindPvpEntry(std::string userId) {
    const LeaderboardData* ladder = Records().Globals()->_pvpArenaLeaderboard;
    const auto reply = co_await _networkManager->LeaderboardHistory(ladder, ARENA_ENTRIES, std::move(userId));
    // A missing reply or a reply without a result both count as no entry, which hides the arena
    // group instead of raising an error.
    if (reply.Value && reply.Value->Result)
        co_return reply.Value->Result->UserEntry;
    co_return nullptr;
}

/// "#" and five signs before the last one.
static std::string ShortId(const std::string& id) { return "#" + (id.size() < 6 ? id : id.substr(id.size() - 6, 5)); }

void ProfilePanel::UpdateVisuals(const UserAccount& user, const AllianceInfo* alliance) {
    const std::string& name = user.UserInfo->GuildName;
    // ShortId cuts five signs starting six from the end: "123456789" has 9, so it takes 5 from
    // position 3 and shows "#45678". Ids under six signs are shown whole.
    _userId->SetPlainText(ShortId(user.Id));
    _userName->SetPlainText(name);
    _mutedName = name + " " + ShortId(user.Id);
    UppdateMuteStatus();

    const double lastLogin = user.TimeSyncInfo->LastLoginTime;
    _lastLogin->SetText(lastLogin > 0 ? "Last Login: " + UIUtility::FormatTimeInPast(UnixTimeUtility::Now() - lastLogin) : "");
    _playerBadge->UpdateVisuals(user);
    _title->SetTitle(user.UserInfo->UserTitle);
    // The info record can be there without an alliance in it, so both are tested before the name
    // and id are read.
    const bool hasAlliance = alliance && alliance->Alliance;
    _allianceGroup->SetActive(hasAlliance);
    // Cleared for a player without an alliance, so that the button can't keep the id of the one
    // shown before.
    _allianceId = hasAlliance ? alliance->Alliance->Id : "";
    if (hasAlliance)
        _allianceText->SetPlainText("Alliance: " + alliance->Alliance->Name);
    ShowCharacters(user);
}

void ProfilePanel::ShowCharacters(const UserAccount& user) {
    struct Fighter {
        Shared<Character> Who;
        int Power;
    };
    std::vector<Fighter> fighters;
    double totalPower = 0;
    for (const Shared<Character>& character : user.UnlockedCharacters()) {
        // The sort below reads _categoryType through this class without a check, so a character
        // without one must not get into the list.
        if (!CharacterUtils::GetCharacterClass(character.get()))  // of a newer game than this one
            continue;
        fighters.push_back({character, CharacterUtils::CalculatePowerLevel(character.get(), user, *_staticDataManager)});
        totalPower += fighters.back().Power;
    }
    // Negated keys sort from high to low: powers 500 and 300 become -500 and -300, so 500 comes
    // first. Ties go on to level, equipment, tier, then category and unit id in rising order.
    std::ranges::stable_sort(fighters, {}, [](const Fighter& fighter) {
        const Character* who = fighter.Who.get();
        return std::tuple(-fighter.Power, -who->CurrentLevel, -CharacterUtils::EquipmentFloor(who), -who->CurrentTier,
                          CharacterUtils::GetCharacterClass(who)->_categoryType, who->UnitDataID);
    });
    // The pool only grows and is reused for the next player: after 12 fighters, a player with 8
    // needs no new chiclets.
    while (_characterChiclets.size() < fighters.size())
        _characterChiclets.push_back(_characterChiclet.Instantiate(_characterParent.Get()));
    FillRows(_characterChiclets, fighters, [&](CharacterChiclet& chiclet, const Fighter& fighter) {
        chiclet.Init(fighter.Who, {}, CharacterUtils::GetEquippedMods(fighter.Who.get(), *user.Mods), true);
    });
    _totalPowerText->SetText(NumberText(totalPower, "N0"));
}

void ProfilePanel::ShowPvp(const LeaderboardEntry* entry) {
    _pvpGroup->SetActive(entry != nullptr);
    if (!entry)
        return;
    const PrizeTierData* tier = nullptr;
    // Without entries on the ladder no tier is looked up, so tier stays null and the icon is
    // hidden.
    if (entry->TotalEntries > 0)
        LeaderboardUtility::GetPrizeTierIndex(Records().Globals()->_pvpArenaLeaderboard, entry, &tier);
    _pvpRankText->SetText(entry->Rank > 0 ? NumberText(entry->Rank, "N0") : "--");
    _pvpTierIcon->SetActive(tier != nullptr);
    if (tier)
        _pvpTierIcon->SetSprite(tier->_iconAsset);
    SetPvpCharacters(*LeaderboardUtility::BattleOf(*entry));
}

void ProfilePanel::SetPvpCharacters(const BattleResult& battleResult) {
    BattleHistoryItem::ShowCharacters(_pvpTeam, battleResult);
    _pvpPowerText->SetText(std::to_string(CharacterStats::CalculateTeamPowerRating(battleResult)));
}

void ProfilePanel::SetMuted(bool muted) {
    _accountManager->SetChatUserIdsBlocked(muted, _shownId, _mutedName);
    // The buttons are set from the account manager's answer, not from the value asked for.
    UppdateMuteStatus();
}

void ProfilePanel::UppdateMuteStatus() {
    const bool isMuted = _accountManager->IsChatUserBlocked(_shownId);
    _muteButton->SetActive(!isMuted);
    _unmuteButton->SetActive(isMuted);
}
