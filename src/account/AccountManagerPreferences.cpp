/*
 * Keeps what this device remembers for the player: settings, what was viewed and when, squads and
 * emblems. It lives in one PrefsWrapper, which LoadUserPrefs must create before the setters run,
 * since they use it unchecked. A setter changes the object in memory and then usually calls
 * SaveUserPrefs, which writes the whole of it and tells the listeners. The squad part also finds
 * which tab or line-up was last used for a kind of battle.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/Json.h"
#include "engine/base/Sign.h"
#include "engine/canvas/RichText.h"
#include "engine/device/Preferences.h"
#include "model/account/MailBox.h"
#include "model/account/News.h"
#include "model/alliance/Alliance.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/store/StoreEntryData.h"
#include "model/story/TutorialData.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/boxes/MessageBoxPanel.h"

static constexpr const char* UNREADABLE_PREFS_KEY = "UserPrefs.unreadable";
static constexpr int SQUAD_TABS = 10;

// After a successful read nothing is written and OnUserPrefsUpdated stays quiet. Without stored
// preferences, or with unreadable ones, the defaults are saved at once.
void AccountManager::LoadUserPrefs() {
    _userPrefs = std::make_shared<PrefsWrapper>();
    if (Preferences::Has(UserPrefsKey)) {
        std::string text = Preferences::GetString(UserPrefsKey);
        try {
            ReadOwnJson(*typeOf<PrefsWrapper>, _userPrefs.get(), text);
            return;
        } catch (const JsonError& error) {
            Log::Error("The preferences can't be read and begin anew; the old ones are kept as {0}: {1}", UNREADABLE_PREFS_KEY,
                       error.what());
            // This must come before the save below, which overwrites the text under UserPrefsKey.
            // There is one such copy: a later failure replaces it.
            Preferences::SetString(UNREADABLE_PREFS_KEY, text);
            // Reading may have filled some fields before it threw, so a new object takes the place
            // of the half-read one.
            _userPrefs = std::make_shared<PrefsWrapper>();
        }
    }
    SaveUserPrefs();
}

void AccountManager::SaveUserPrefs() {
    // The whole object is turned into JSON at each save, so methods that change several entries
    // save once, after their loop.
    Preferences::SetString(UserPrefsKey, ToJson(*_userPrefs));
    OnUserPrefsUpdated.Invoke();
}

/// Puts the value into the list or takes it out. False if it was so already.
template <class T> static bool Mark(std::vector<T>& list, const T& value, bool isSet) {
    auto found = std::ranges::find(list, value);
    // Equal means there is nothing to do: found and to be set, or missing and to be removed. Past
    // this line, a value to be set is missing and one to be removed is there, so no duplicate is
    // added and erase gets a valid position.
    if ((found != list.end()) == isSet)
        return false;
    if (isSet)
        list.push_back(value);
    else
        list.erase(found);
    return true;
}

void AccountManager::SetAutplaySetting(bool isOn) {
    _userPrefs->AutoPlayOn = isOn;
    SaveUserPrefs();
}

void AccountManager::SetCombatSpeedSetting(int index) {
    _userPrefs->CombatSpeedIndex = index;
    SaveUserPrefs();
}

void AccountManager::SetLastBattleDataId(std::string id) {
    _userPrefs->LastBattleDataId = std::move(id);
    SaveUserPrefs();
}

void AccountManager::SetCharacterExpeditionSlot(int index, const Character* character) {
    // A null character empties the slot by storing an empty id.
    _userPrefs->LastExpeditionsCharactersSloted[index] = character ? character->UnitDataID : "";
    SaveUserPrefs();
}

void AccountManager::SetCharactersOnHomeScreen(bool isSet, const std::vector<std::string>& ids) {
    // Ids that already are as wanted are passed over, but the save and both events follow even if
    // nothing changed.
    for (const std::string& id : ids)
        Mark(_userPrefs->HomeScreenCharacters, id, isSet);
    SaveUserPrefs();
    OnHomeStatePreferencesUpdate.Invoke();
}

void AccountManager::SetHomeScreenShowNameTags(bool show) {
    _userPrefs->HomeScreenShowNameTags = show;
    SaveUserPrefs();
    OnHomeStatePreferencesUpdate.Invoke();
}

void AccountManager::SetHomeScreenMaxCharacters(int count) {
    _userPrefs->HomeScreenMaxCharacters = count;
    SaveUserPrefs();
    OnHomeStatePreferencesUpdate.Invoke();
}

// Before the preferences are loaded, nobody counts as blocked.
bool AccountManager::IsChatUserBlocked(const std::string& userId) const {
    return _userPrefs && _userPrefs->BlockedChatUserIds.Contains(userId);
}

void AccountManager::SetChatUserIdsBlocked(bool isBlocked, const std::string& id, std::string displayName) {
    // Blocking someone again just replaces the stored name; the id is the key.
    if (isBlocked)
        _userPrefs->BlockedChatUserIds[id] = std::move(displayName);
    else
        _userPrefs->BlockedChatUserIds.Remove(id);
    SaveUserPrefs();
    OnChatPreferencesUpdated.Invoke();
}

bool AccountManager::IsChatTypeHidden(int messageType) const {
    return _userPrefs &&
           std::ranges::find(_userPrefs->BlockedChatMessageTypes, messageType) != _userPrefs->BlockedChatMessageTypes.end();
}

void AccountManager::SetChatMessageTypeHidden(bool isHidden, const std::vector<ChatMessageType>& types) {
    // The types are stored as plain ints, which is what IsChatTypeHidden compares with.
    for (ChatMessageType type : types)
        Mark(_userPrefs->BlockedChatMessageTypes, int(type), isHidden);
    SaveUserPrefs();
    OnChatPreferencesUpdated.Invoke();
}

// What was seen, and when.

void AccountManager::MarkNewsAsViewed(const News& news) {
    Mark(_userPrefs->ViewedNews, news.Id, true);
    SaveUserPrefs();
}

void AccountManager::MarkMailAsViewed(const MailMessage& mail) {
    Mark(_userPrefs->ViewedMail, mail.Guid, true);
    SaveUserPrefs();
}

void AccountManager::SetItemsAsNew(bool isNew, const std::vector<std::string>& ids) {
    for (const std::string& id : ids)
        Mark(_userPrefs->NewInventoryItems, id, isNew);
    SaveUserPrefs();
}

void AccountManager::SetModsAsNew(bool isNew, const std::vector<int>& ids) {
    // Listeners hear only of real changes. If mod 3 is marked as new already and 3 and 5 are
    // passed in, the event comes for 5 alone. It comes before the save, when the list in memory
    // has already changed.
    for (int id : ids)
        if (Mark(_userPrefs->NewModIds, id, isNew))
            ModMarkedAsNew.Invoke(id, isNew);
    SaveUserPrefs();
}

void AccountManager::SaveTutorialView(const TutorialData* tutorial) {
    // Marking comes second, so a null tutorial is ignored. A tutorial seen before causes no save,
    // unlike news and mail, which are saved each time.
    if (tutorial && Mark(_userPrefs->ViewedTutorials, tutorial->_guid, true))
        SaveUserPrefs();
}

void AccountManager::SaveEventViewed(const std::string& eventId) {
    _userPrefs->EventsViewed[eventId] = UnixTimeUtility::NowDateTime();
    SaveUserPrefs();
}

void AccountManager::SaveSaleViewed(const StoreEntryData& sale) {
    // Sales keep the day where events keep the moment, so seeing a sale twice in one day leaves
    // the same value.
    _userPrefs->SalesViewed[sale._guid] = UnixTimeUtility::Today();
    SaveUserPrefs();
}

void AccountManager::SaveLastRateUsView(bool neverAgain) {
    // "Never" is stored as a day in the future: 12 * 10 = 120 months, so ten years pass before the
    // date is reached.
    _userPrefs->LastRateUs = neverAgain ? UnixTimeUtility::Today().AddMonths(12 * 10) : UnixTimeUtility::Today();
    SaveUserPrefs();
}

void AccountManager::SaveLastAllianceLevelUp() {
    // Without an alliance there is no level to read, and the one last viewed stays as it was.
    if (IsInAlliance())
        _userPrefs->LastViewedAllianceLevel = _allianceInfo->Alliance->AllianceProgression.CurrentLevel;
    SaveUserPrefs();
}

// The pointer to a member picks which date to set, so the methods below differ just in the field
// and the clock they pass.
void AccountManager::SaveView(StoredDate PrefsWrapper::* field, DateTime date) {
    (*_userPrefs).*field = date;
    SaveUserPrefs();
}

// The dungeon, arena, tower and challenge views store the day; from the raids on, the moment is
// stored. Code that compares these dates has to allow for that.
void AccountManager::SaveLastDailyDungeonView() { SaveView(&PrefsWrapper::LastViewedDailyDungeon, UnixTimeUtility::Today()); }
void AccountManager::SaveLastPvPArenaView() { SaveView(&PrefsWrapper::LastViewedPvPArena, UnixTimeUtility::Today()); }
void AccountManager::SaveLastCloneTowerView() { SaveView(&PrefsWrapper::LastViewedCloneTower, UnixTimeUtility::Today()); }
void AccountManager::SaveLastChallengeView() { SaveView(&PrefsWrapper::LastViewedChallenge, UnixTimeUtility::Today()); }
void AccountManager::SaveLastRaidScheduledView() {
    SaveView(&PrefsWrapper::LastViewedRaidScheduled, UnixTimeUtility::NowDateTime());
}
void AccountManager::SaveLastRaidStartedView() { SaveView(&PrefsWrapper::LastViewedRaidStarted, UnixTimeUtility::NowDateTime()); }
void AccountManager::SaveLastEventViewed() { SaveView(&PrefsWrapper::LastViewedEvent, UnixTimeUtility::NowDateTime()); }
void AccountManager::SaveLastViewedBattlePassMissions() {
    SaveView(&PrefsWrapper::LastViewedBattlePassMissions, UnixTimeUtility::NowDateTime());
}
void AccountManager::SaveLastItemShopView() { SaveView(&PrefsWrapper::LastViewedItemShop, UnixTimeUtility::NowDateTime()); }
void AccountManager::SaveLastGachaShopView() { SaveView(&PrefsWrapper::LastViewedGachaShop, UnixTimeUtility::NowDateTime()); }

// Squads.

std::vector<std::string> AccountManager::GetSavedSquadTabNames() {
    // The tabs are made when they are first asked for. Until then SaveSavedSquadTabNames does
    // nothing, GetSquadsInTab returns null and SaveSquadTab can't be used.
    if (!_userPrefs->SavedSquadsTabs) {
        auto& tabs = _userPrefs->SavedSquadsTabs.emplace();
        // Titles count from 1 but tab indices from 0, so index 0 is "Tab 1" and index 9 is "Tab
        // 10".
        for (int i = 1; i <= SQUAD_TABS; i++)
            tabs.emplace_back().TabTitle = "Tab " + std::to_string(i);
        SaveUserPrefs();
    }
    std::vector<std::string> names;
    for (const SavedSquadTab& tab : *_userPrefs->SavedSquadsTabs)
        names.push_back(tab.TabTitle);
    return names;
}

void AccountManager::SaveSavedSquadTabNames(const std::vector<std::string>& names) {
    // Names are taken as a full set or not at all: nine names for ten tabs change nothing and save
    // nothing.
    if (!_userPrefs->SavedSquadsTabs || names.size() != _userPrefs->SavedSquadsTabs->size())
        return;
    for (size_t i = 0; i < names.size(); i++)
        (*_userPrefs->SavedSquadsTabs)[i].TabTitle = names[i];
    SaveUserPrefs();
}

const std::vector<SquadLoadout>* AccountManager::GetSquadsInTab(int tabIndex) const {
    auto& tabs = _userPrefs->SavedSquadsTabs;
    // The cast also catches negative indices: -1 becomes a huge number and fails the comparison.
    // The pointer leads into the preferences themselves, so a later SaveSquadTab for this tab
    // changes what it shows.
    return tabs && size_t(tabIndex) < tabs->size() ? &(*tabs)[size_t(tabIndex)].SquadLoadoutList : nullptr;
}

/// The campaign or challenge that a battle belongs to, or nothing.
static std::string FeatureIdOf(const BattleData* battle, BattleType type) {
    // Other types of battle have no feature and get an empty id, as does a battle for which the
    // lookup finds nothing.
    const StaticData* feature = nullptr;
    if (type == BattleType::Campaign || type == BattleType::WeaponDungeon)
        feature = CampaignUtility::GetCampaignForBattle(battle);
    else if (type == BattleType::Challenge)
        feature = ChallengeUtility::GetChallengeForBattle(battle);
    return feature ? feature->_guid : "";
}

/// Battles of the story choose their own squads.
static bool RemembersTab(BattleType type) {
    // Saving and looking up both ask this, so a type left out here neither stores a tab nor gets
    // one back other than 0.
    return type != BattleType::FirstTime && type != BattleType::FtueBattle && type != BattleType::NoneSpecified;
}

void AccountManager::SaveSquadTab(std::vector<SquadLoadout> squadList, int tabIndex, const BattleData* battle) {
    // value() and at() throw if the tabs were not made yet or the index is out of range, before
    // anything has been changed.
    _userPrefs->SavedSquadsTabs.value().at(size_t(tabIndex)).SquadLoadoutList = std::move(squadList);
    BattleType type = BattleUtility::GetBattleType(battle);
    if (RemembersTab(type)) {
        // The tab is noted twice: for the type as a whole and, where there is one, for the
        // campaign or challenge itself.
        _userPrefs->LastBattleTypeTabUsed[type] = tabIndex;
        if (std::string id = FeatureIdOf(battle, type); !id.empty())
            _userPrefs->LastFeatureIDTabUsed[id] = tabIndex;
    }
    SaveUserPrefs();
}

int AccountManager::GetSaveSquadTabForBattle(const BattleData* battle) const {
    BattleType type = BattleUtility::GetBattleType(battle);
    if (!RemembersTab(type))
        return 0;
    // The feature's own tab wins over that of the type. After tab 3 in campaign A and then tab 5
    // in campaign B, A gets 3 and B gets 5, while a campaign not yet played also gets 5 if it is
    // of the same type. SaveSquadTab stores nothing under an empty id, so battles without a
    // feature fall through to the type.
    const int* tab = _userPrefs->LastFeatureIDTabUsed.Find(FeatureIdOf(battle, type));
    return tab ? *tab : _userPrefs->LastBattleTypeTabUsed.Get(type);
}

SquadLoadout AccountManager::GetSquadLoadout(const std::vector<Shared<Character>>& comp, std::string formationId,
                                             std::string tacticsId) const {
    SquadLoadout squad;
    // Empty places and NPCs become empty ids instead of being skipped, so position i in the
    // loadout is still position i in the squad.
    for (auto& character : comp)
        squad.CharactersIds.push_back(character && !character->IsNPC ? character->UnitDataID : "");
    squad.FormationId = std::move(formationId);
    squad.TacticsId = std::move(tacticsId);
    return squad;
}

/// Where the squads last sent into battles like this one are kept, or nothing.
static SquadComp* CompOf(PrefsWrapper& prefs, const BattleData* battle, bool make) {
    BattleType type = BattleUtility::GetBattleType(battle);
    // For saving, the entry is created if it is missing; for reading, it is just looked up, so
    // that a question doesn't add empty entries to the preferences.
    auto byFeature = [&](auto& comps) {
        return make ? &comps[FeatureIdOf(battle, type)] : comps.Find(FeatureIdOf(battle, type));
    };
    switch (type) {
    case BattleType::Campaign:
    case BattleType::WeaponDungeon:
        // Dungeon battles are kept apart from the others, so one campaign can remember a line-up
        // for each of the two.
        return byFeature(BattleUtility::GetBattleFormat(battle) == BattleFormatType::Dungeon ? prefs.LastCampaignDungeonCompsUsed
                                                                                             : prefs.LastCampaignRaidCompsUsed);
    case BattleType::Challenge: return byFeature(prefs.LastChallengeCompUsed);
    // This mode and the two below keep a single line-up whatever the battle, so "make" plays no
    // part.
    case BattleType::DailyDungeon: return &prefs.LastDailyDungeonCompUsed;
    case BattleType::CloneTower: return &prefs.LastCloneTowerCompUsed;
    case BattleType::PvPArena: return &prefs.LastPVPCompUsed;
    // For other types SaveComp stores no line-up and LastUsedComp returns null.
    default: return nullptr;
    }
}

void AccountManager::SaveComp(const std::vector<std::vector<Shared<Character>>>& squads, const BattleData* battle,
                              const std::vector<std::string>& formationIds, const std::vector<std::string>& tacticsIds) {
    if (SquadComp* comp = CompOf(*_userPrefs, battle, true)) {
        // Begins with an empty list, so that squads of an earlier, longer line-up don't remain
        // behind the new ones.
        comp->emplace();
        // The id lists may be shorter than the squads: with three squads and two formation ids,
        // the third squad gets an empty formation id.
        for (size_t i = 0; i < squads.size(); i++)
            (*comp)->push_back(GetSquadLoadout(squads[i], i < formationIds.size() ? formationIds[i] : "",
                                               i < tacticsIds.size() ? tacticsIds[i] : ""));
    }
    SaveUserPrefs();
}

const std::vector<SquadLoadout>* AccountManager::LastUsedComp(const BattleData* battle) const {
    const SquadComp* comp = CompOf(*_userPrefs, battle, false);
    // Two things can be missing: the entry itself, or the list inside an entry that was never
    // filled. The first star reaches the optional, the second the list.
    return comp && *comp ? &**comp : nullptr;
}

// Emblems.

void AccountManager::SaveEmblem(Shared<EmblemStorage> emblem) {
    if (Sign::IsBlank(emblem->Id)) {
        MessageBoxPanel::ShowMessageBox("Emblem Error", "Invalid Emblem name. Rename and try again.");
        return;
    }
    // The key gets its own copy, because the next statement gives away the pointer through which
    // it would be read. An emblem already stored under this id is replaced.
    std::string id = emblem->Id;
    _userPrefs->SavedEmblems[id] = std::move(emblem);
    SaveUserPrefs();
}

void AccountManager::RemoveEmblem(const std::string& id) {
    if (!_userPrefs->SavedEmblems.Remove(id))  // stored with the next change
        MessageBoxPanel::ShowMessageBox("Emblem Error", "No emblem " + Literal(id) + " found.");
}
