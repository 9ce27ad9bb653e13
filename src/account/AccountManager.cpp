/*
 * Takes in the accounts and alliances that the server sends, works out what is new in them,
 * signals it, and answers questions from the held copy. UpdateUserAccount either replaces the
 * whole account or merges the sections sent. When a merge changes the alliance id, it drops the
 * cached alliance and starts GetAlliance, whose reply passes through UpdateAllianceInfo. Alliance
 * questions and news share one counter, so that a late reply doesn't overwrite something newer.
 * Initialize comes first, and several questions read the account unchecked, so they need one to
 * have arrived.
 */
#include "account/AccountManager.h"
#include "account/AccountSections.h"
#include "account/PrefsWrapper.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/MailBox.h"
#include "model/account/News.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/account/UserRankedCompetitionInfo.h"
#include "model/account/UserTimeSyncInfo.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

AccountManager::AccountManager() = default;
AccountManager::~AccountManager() = default;

// Both service pointers are null until this has run, so nothing that asks the server or reads
// static data may come earlier.
void AccountManager::Initialize() {
    ServiceLocator::Populate(_dataManager, _networkManager);
    LoadUserPrefs();
}

// The account.

static void SyncTime(const UserTimeSyncInfo& info) {
    // Server time minus device time: 1000 there and 940 here give an offset of 60.
    UnixTimeUtility::SetServerTimeOffset(info.UnixServerTime - Clock::Now());
    // Read after the offset is set, so that month and day follow the server's clock.
    DateTime now = UnixTimeUtility::NowDateTime();
    DebugUtility::TimeOffsetMonth = now.Month();
    DebugUtility::TimeOffsetDay = now.Day();
}

// Null is ignored and doesn't count as a change. An account with another id is logged and dropped
// unless forced.
void AccountManager::UpdateUserAccount(std::shared_ptr<::UserAccount> account, bool forceUpdate, bool allowTimeSync) {
    if (!account)
        return;
    // Raised before any listener runs, so they already see the new count.
    _changes++;
    // Done on the account as sent, so that both ways below take it over already bounded.
    BoundExpeditionLevels(*account);
    if (!_userAccount || forceUpdate)
        ReplaceAccount(std::move(account), allowTimeSync);
    else if (_userAccount->Id != account->Id)
        Log::Error("Account IDs don't match!");
    else
        MergeAccount(*account, allowTimeSync);
}

void AccountManager::ReplaceAccount(std::shared_ptr<::UserAccount> account, bool allowTimeSync) {
    // The clock comes first, because _day and the listeners below depend on the server's date.
    if (allowTimeSync && account->TimeSyncInfo)
        SyncTime(*account->TimeSyncInfo);
    // Merging and the questions below dereference sections without a check, so none may be missing
    // from the held account.
    FillMissingSections(*account);
    // Copied, not moved: the parameter keeps this account alive for the signals even if a listener
    // puts another in its place.
    _userAccount = account;
    // MergeAccount leaves this date alone, since a few sections don't make the whole account
    // fresh.
    _day = UnixTimeUtility::Today();
    OnUserAccountUpdated.Invoke(*account);
    OnUserAccountAnythingUpdated.Invoke();
}

// Sections that are null in the sent account stay as they are. The signals for replaced sections
// are gathered and sent after the last one is in place, so their listeners don't see a mixture of
// old and new. Unlocks are announced after those.
void AccountManager::MergeAccount(const ::UserAccount& sent, bool allowTimeSync) {
    auto account = _userAccount;  // a listener may replace it
    ::UserAccount& held = *account;
    // The old lists are kept, because the search for new characters and pets comes after the
    // sections have been replaced.
    auto charactersBefore = held.Characters;
    auto petsBefore = held.Pets;
    std::vector<const Signal<>*> signals{&OnUserAccountAnythingUpdated};
    auto take = [&signals](auto& section, const auto& sentSection, const Signal<>* signal = nullptr) {
        if (!sentSection)
            return;
        section = sentSection;
        if (signal)
            signals.push_back(signal);
    };

    take(held.UserInfo, sent.UserInfo, &OnUserInfoUpdated);
    take(held.AccountBattleProgress, sent.AccountBattleProgress);
    take(held.Equipment, sent.Equipment);
    // Must come before the take below: afterwards the held mods would be the sent ones, and none
    // would look new.
    if (sent.Mods)
        CheckNewMods(*held.Mods, *sent.Mods);
    take(held.Mods, sent.Mods, &OnModsUpdate);
    take(held.Skins, sent.Skins);
    take(held.ProfilePortraits, sent.ProfilePortraits);
    take(held.ProfileTitles, sent.ProfileTitles);
    take(held.Characters, sent.Characters);
    take(held.Pets, sent.Pets);
    take(held.Currencies, sent.Currencies, &CurrencyUpdated);
    take(held.Energies, sent.Energies, &EnergyUpdated);
    take(held.CraftItems, sent.CraftItems, &OnCraftItemInventoryUpdated);
    take(held.FeatureUnlocks, sent.FeatureUnlocks, &OnFeatureUnlock);
    take(held.ExpeditionInfo, sent.ExpeditionInfo, &OnExpeditionsUpdated);
    take(held.StoreInfo, sent.StoreInfo, &OnRotatingStoreUpdated);
    take(held.CloneTowerInfo, sent.CloneTowerInfo, &OnCloneTowerRefresh);
    take(held.TrainingXPInfo, sent.TrainingXPInfo);
    // Here the old section is kept for the comparison, which runs when the new one is already
    // held.
    auto achievementsBefore = held.AchievementInfo;
    take(held.AchievementInfo, sent.AchievementInfo, &OnAchievementsUpdated);
    if (sent.AchievementInfo)
        CheckAchievementDeltas(*achievementsBefore, *sent.AchievementInfo);
    take(held.AccountProgress, sent.AccountProgress);
    take(held.EventInfo, sent.EventInfo);
    take(held.RankedCompetitionInfo, sent.RankedCompetitionInfo);
    take(held.LeaderboardInfo, sent.LeaderboardInfo);
    // Taken by value, since the section they come from may be replaced on the next lines.
    const std::string allianceBefore = held.AllianceInfo->AllianceId;
    const bool waitedBefore = held.AllianceInfo->PendingJoin;
    take(held.AllianceInfo, sent.AllianceInfo);
    const bool isAnotherAlliance = held.AllianceInfo->AllianceId != allianceBefore;
    // The cached alliance belongs to the old id. Listeners of OnAllianceUpdated may therefore find
    // none until GetAlliance has its answer.
    if (isAnotherAlliance) {
        signals.push_back(&OnAllianceUpdated);
        _allianceInfo = nullptr;
        _allianceMemberInfo = nullptr;
    }
    // A player who waited keeps the same id when he is let in, so the end of PendingJoin has to
    // trigger the loading too. After leaving, the id is empty and GetAlliance returns without
    // asking.
    if (isAnotherAlliance || (waitedBefore && !held.AllianceInfo->PendingJoin))  // or he has been taken in
        Start(GetAlliance(true));
    take(held.MailBox, sent.MailBox, &OnMailboxUpdated);
    take(held.TimeSyncInfo, sent.TimeSyncInfo);
    // Before the signals, so that listeners reckon with the corrected time.
    if (allowTimeSync && sent.TimeSyncInfo)
        SyncTime(*sent.TimeSyncInfo);

    for (const Signal<>* signal : signals)
        signal->Invoke();

    if (sent.Characters) {
        // The views point into the ids of the old characters, which charactersBefore keeps alive.
        std::set<std::string_view> known;
        for (auto& character : *charactersBefore)
            if (character->IsUnlocked)
                known.insert(character->UnitDataID);
        // A character who was listed before but locked counts as new once he is unlocked.
        for (auto& character : *sent.Characters)
            if (character->IsUnlocked && !known.contains(character->UnitDataID)) {
                // Entered before the signal, so that a listener already finds him among the
                // pending ones.
                _pendingCharacterUnlocks.insert(character->UnitDataID);
                CharacterUnlocked.Invoke(character);
            }
    }
    if (sent.Pets)
        for (auto& pet : *sent.Pets)
            if (std::ranges::none_of(*petsBefore, [&](auto& known) { return known->PetDataId == pet->PetDataId; })) {
                SetItemsAsNew(true, {pet->PetDataId});
                PetUnlocked.Invoke(pet);
            }
}

// Compares by mod id and skips null entries. The new ids are marked in a single call, and none is
// made when there is nothing new.
void AccountManager::CheckNewMods(const ModInventory& oldState, const ModInventory& newState) {
    std::vector<int> ids;
    for (auto& mod : newState.AllMods)
        if (mod && !oldState.GetMod(mod->ModId))
            ids.push_back(mod->ModId);
    if (!ids.empty())
        SetModsAsNew(true, ids);
}

// Sends at most one signal per achievement, and a changed state goes before changed progress.
// Going from {3} to {5} in the same state reports {3} as the old progress. Those missing from the
// new state are not reported.
void AccountManager::CheckAchievementDeltas(const AchievementInfo& oldState, const AchievementInfo& newState) {
    static const Achievement UNKNOWN;
    for (auto& [id, achievement] : newState.Achievements) {
        const Achievement* known = oldState.Achievements.Find(id);
        // First heard of when already claimed: there is no step to announce.
        if (!known && achievement.State == AchievementState::Claimed)
            continue;
        // An unknown one is compared with a default achievement, so its first state is reported
        // only if it differs from that.
        const Achievement& before = known ? *known : UNKNOWN;
        if (before.State != achievement.State)
            OnAchievementStateChanged.Invoke(before.State, achievement);
        else if (known && before.Progress != achievement.Progress)
            OnAchievementProgressUpdated.Invoke(before.Progress, achievement);
        else if (!known && std::ranges::any_of(achievement.Progress, [](int progress) { return progress > 0; }))
            OnAchievementProgressUpdated.Invoke(std::vector<int>(achievement.Progress.size()), achievement);
    }
}

// The alliance.

const ::AllianceRaid* AccountManager::AllianceRaid() const {
    return _allianceInfo && _allianceInfo->Alliance ? _allianceInfo->Alliance->RaidInfo.get() : nullptr;
}

// Data without the alliance itself, such as a bare member list, can't be checked by id and passes
// as long as the account names an alliance.
static bool IsOf(const UserAccount& account, const AllianceInfo& alliance) {
    const std::string& id = account.AllianceInfo->AllianceId;
    return !id.empty() && (!alliance.Alliance || alliance.Alliance->Id == id);
}

// An empty list counts as not told, so it doesn't wipe out known members.
static bool TellsMembers(const AllianceInfo& alliance) { return alliance.AllianceMembers && !alliance.AllianceMembers->empty(); }

// Forced, or when exactly one of the old and new is null, the whole is replaced and
// OnAllianceUpdated is sent. Otherwise just the parts that were sent are taken over. If both are
// null, nothing happens.
void AccountManager::UpdateAllianceInfo(std::shared_ptr<::AllianceInfo> alliance, bool forceUpdate) {
    if (alliance && !forceUpdate && !IsOf(*_userAccount, *alliance))
        return;
    // Counted after the check above, so dropped news doesn't make a reply under way look old.
    const int now = ++_allianceClock;
    if (alliance && alliance->Alliance)
        _allianceToldAt = now;
    if (alliance && TellsMembers(*alliance))
        _membersToldAt = now;
    if (forceUpdate || !alliance != !_allianceInfo) {
        _allianceInfo = std::move(alliance);
        FindOwnMember();
        OnAllianceUpdated.Invoke();
        if (_allianceInfo)
            OnAllianceDataUpdated.Invoke(_allianceInfo->Alliance);
        return;
    }
    if (!alliance)
        return;
    if (TellsMembers(*alliance))
        _allianceInfo->AllianceMembers = alliance->AllianceMembers;
    // A new member list has new entries, so the player's own must be looked up again before
    // listeners ask for it.
    FindOwnMember();
    if (alliance->Alliance) {
        _allianceInfo->Alliance = alliance->Alliance;
        OnAllianceDataUpdated.Invoke(alliance->Alliance);
    }
}

void AccountManager::FindOwnMember() {
    // Cleared first, so that an entry from an earlier list doesn't outlive it when the player
    // isn't found.
    _allianceMemberInfo = nullptr;
    if (_allianceInfo && _allianceInfo->AllianceMembers)
        for (auto& member : *_allianceInfo->AllianceMembers)
            if (member && member->Id == _userAccount->Id) {
                _allianceMemberInfo = member;
                return;
            }
}

// The question gets its number before it is sent, and the reply counts as old as that question. If
// it was asked at 5 and an action brought an alliance at 6, the alliance of the reply is passed
// over, but its members are still taken if the known ones are from before 5.
Task<Shared<::AllianceInfo>> AccountManager::GetAlliance(bool includeMembers) {
    if (!_userAccount || _userAccount->AllianceInfo->AllianceId.empty())
        co_return nullptr;
    // A copy, since the account may change during the wait. An answer about an alliance he has
    // left by then is dropped.
    const std::string asked = _userAccount->AllianceInfo->AllianceId;
    const int askedAt = ++_allianceClock;
    auto reply = co_await _networkManager->GetAllianceInfo(includeMembers);
    if (_userAccount->AllianceInfo->AllianceId != asked)
        co_return nullptr;
    const bool tellsMembers = reply.Value && TellsMembers(*reply.Value);
    if (reply.Value && _allianceInfo && _allianceInfo->Alliance && askedAt < _allianceToldAt) {
        if (tellsMembers && askedAt > _membersToldAt) {
            auto members = std::make_shared<::AllianceInfo>();  // what was done or asked since has brought a newer alliance
            members->AllianceMembers = reply.Value->AllianceMembers;
            UpdateAllianceInfo(members);
            // UpdateAllianceInfo has stamped the members with the present count, but they are only
            // as new as the question.
            _membersToldAt = askedAt;
        }
        co_return reply.Value;
    }
    if (!reply.IsSuccessful() && reply.ResponseCode != 204) {  // "no content": there is no alliance
        Log::Error("Failed to get alliance " + reply.ErrorDetails.Exception);
        co_return nullptr;
    }
    UpdateAllianceInfo(reply.Value);
    // Set back for the same reason. With questions 5 and 6 under way, the first reply would
    // otherwise be stamped 7, and the reply to 6 would be taken for old.
    _allianceToldAt = askedAt;
    if (tellsMembers)
        _membersToldAt = askedAt;
    // The account still names an alliance that the server has no content for, so it is asked for
    // again.
    if (!reply.Value) {
        co_await RefreshAccount();
        if (_isBehind && _userAccount->AllianceInfo->AllianceId == asked)  // the account was lost, but he is in none all the same
            _userAccount->AllianceInfo.Edit().AllianceId.clear();
    }
    co_return reply.Value;
}

// Questions.

Shared<Character> AccountManager::GetCharacterByUnitID(const std::string& unitID, bool unlockedOnly) const {
    for (auto& character : *_userAccount->Characters)
        if (character->UnitDataID == unitID && (character->IsUnlocked || !unlockedOnly))
            return character;
    return nullptr;
}

// A null currency is a caller's error and throws.
int AccountManager::GetCurrencyAmount(const CurrencyData* currency) const {
    if (!currency)
        throw std::invalid_argument("currency");
    return _userAccount->Currencies->Items.Get(currency->_guid);
}

Shared<Pet> AccountManager::GetPetById(const std::string& petId) const {
    // Unlike the search for a character, this one may be asked before an account has come.
    if (_userAccount)
        for (auto& pet : *_userAccount->Pets)
            if (pet->PetDataId == petId)
                return pet;
    return nullptr;
}

Shared<Mod> AccountManager::GetMod(int id) const { return _userAccount->Mods->GetMod(id); }

// Null means that the account has no such energy, which both callers turn into 0. A null argument
// throws.
static const UserEnergy* EnergyOf(const UserAccount& account, const EnergyData* energy) {
    if (!energy)
        throw std::invalid_argument("energy");
    return account.Energies->UserEnergies.Find(energy->_guid);
}

int AccountManager::GetEnergyAmount(const EnergyData* energy) const {
    const UserEnergy* held = EnergyOf(*_userAccount, energy);
    return held ? EnergyUtils::GetEnergyAmountSimulated(*held, *_userAccount, *_dataManager) : 0;
}

int AccountManager::GetEnergyMax(const EnergyData* energy) const {
    const UserEnergy* held = EnergyOf(*_userAccount, energy);
    return held ? EnergyUtils::MaxEnergy(*held, *_userAccount) : 0;
}

// Three copies of a skin give 2. Skins that the static data doesn't know are left out.
StringIntDictionary AccountManager::FindDuplicateSkins() const {
    StringIntDictionary duplicates;
    for (auto& [skin, count] : _userAccount->Skins->Items)
        if (count > 1 && _dataManager->Get<SkinData>(skin, true))
            duplicates[skin] = count - 1;
    return duplicates;
}

StringIntDictionary AccountManager::FindOverflowShards() const {
    StringIntDictionary overflow;
    // Characters without surplus shards get no entry, so an empty result means there is nothing to
    // convert.
    for (auto& character : _userAccount->UnlockedCharacters())
        if (int shards = CharacterUtils::OverflowShards(character.get()); shards > 0)
            overflow[character->UnitDataID] = shards;
    return overflow;
}

bool AccountManager::IsFeatureUnlocked(const FeatureUnlockData* featureUnlock) const {
    // No account yet is an ordinary state and gives a quiet false, while a missing feature is
    // logged.
    if (!_userAccount)
        return false;
    if (!featureUnlock) {
        Log::Error("feature unlock is null");
        return false;
    }
    return _userAccount->FeatureUnlocks->Get(featureUnlock->_guid);
}

// The account's id alone isn't enough: the alliance must be loaded and the player found in it. A
// lower role number means a higher rank, and PendingRequest itself is shut out.
bool AccountManager::IsInAlliance() const {
    return !_userAccount->AllianceInfo->AllianceId.empty() && _allianceInfo && _allianceInfo->Alliance && _allianceMemberInfo &&
           _allianceMemberInfo->GroupUserInfo.state < int(AllianceRole::PendingRequest);
}

// Strictly below Member, so plain members and those who wait don't count.
bool AccountManager::IsAllianceOfficer() const {
    return _allianceMemberInfo && _allianceMemberInfo->GroupUserInfo.state < int(AllianceRole::Member);
}

bool AccountManager::IsOnAllianceJoinCooldown() const {
    return IsInAlliance() && AllianceUtility::IsOnCooldown(*_userAccount->AllianceInfo, *_dataManager);
}

bool AccountManager::HasAllianceLeaderNotLoggedInRecently() const {
    // IsInAlliance must be asked first, as it makes sure that the alliance dereferenced here is
    // there.
    return IsInAlliance() && AllianceUtility::NoLeaderHasLoggedInRecently(*_allianceInfo);
}
