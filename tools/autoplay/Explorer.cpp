/*
 * Walks through the screens of the client after the story is won, and returns a list of
 * complaints, empty when nothing went wrong. It runs servers of its own on a clock it sets itself,
 * lets a Campaigner open the doors of home, then carries out a table of visits, each a line of
 * small deeds that Do turns into taps, keys and waits. Exceptions and logged errors become
 * complaints, and a full run also compares the panels that were opened with those that should have
 * been. All visits share one account, one clock and one client, so a visit starts from what
 * earlier ones left and ends at home.
 */
#include "tools/autoplay/Explorer.h"
#include "account/PlayerAccount.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/http/Http.h"
#include "engine/render/Camera.h"
#include "model/battle/BattleData.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/RedeemableLoot.h"
#include "model/net/StoreRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "services/GameStateManager.h"
#include "services/SceneUtility.h"
#include "start/Client.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tools/autoplay/Campaigner.h"
#include "ui/Panel.h"
#include "ui/UIManager.h"

// In seconds since 1970, UTC, like the times that Clock takes.
static constexpr double HOUR = 3600, DAY = 24 * HOUR, FIRST_EVENING = 1'767'808'800;  // 7 January 2026, 18:00

// The servers are given this key and HandOutCode sends it in a header, so both must use the same
// constant.
static constexpr const char* OPERATOR = "explorers-friend";

/// One way from home. The deeds, in turn:
///     _place        taps it, as soon as it can be tapped
///     _place?       if it can be tapped
///     _list:_name   the first control of that name in there
///     _list#hero    that hero's card in there
///     _place*       each control of that name that can be tapped, and what it opens is left again
///     _list^        drags its end nearer
///     _field=text   writes
///     <             presses the back key
///     'Some_text'   taps the first control that says so
///     _name'Text'   the control of that name nearest to that text
///     @Component    taps the first of that class that one sees in the world
///     until:feast   lets time pass until it has begun
///     tomorrow      lets a day pass
///     home          goes there by the back key
///     sees'Text'    waits until it is shown
///     cut           loses the game server's next replies
///     battle        waits until it rages
///     win, lose, leave
///     restart       ends the game, and starts it
///     newcomer      waits until a new guild is at home, without its first battles
///     fight         wins the battle that begins now; before that, the whole visit loses one, and leaves one
struct Explorer::Visit {
    // Play picks a visit by its exact name. Deeds are parted by blanks, so a text within a deed
    // has underscores for its blanks.
    std::string_view Name, Deeds;
};

// The order counts, since one account and one clock go through the whole list: the alliance is
// founded before the visits that open it, and signing out comes last because the account is gone
// afterwards. A visit that is played alone finds none of what earlier ones would have left. The
// first deed also serves GoHome as a door that must be free, if it starts with "HomePanel/".
const Explorer::Visit Explorer::VISITS[] = {
    {"refills", "_addCampaignEnergy _claimFreeButton? home _addHardCurrency 'The_Tailor' 'Drill_Yard'"},
    {"a broken line", "cut HomePanel/_recruit GachaShopPanel:PurchaseButton"},
    {"heroes", "HomePanel/_manageHeroes/_button _statsButton < _heartsButton < _skinsButton < _abilityPanelButton _abilities < "
               "_trainButton/_button < _equipmentIcons _craftAllButton _craftAllButton < _shardDeepLinkButton < "
               "_fullScreenRosterButton <"},
    {"stone board", "HomePanel/_manageHeroes/_button _modsButton/_button _modIcons"},
    {"bag", "HomePanel/_ineventory/_button InventoryPanel/_listItem/MainButton <"},
    {"powerstones", "HomePanel/_ineventory/_button _openModInventoryButton _inventoryItems _fuseButton < _enhanceStatButton < "
                    "_inventorySortButton < _batchFuseButton < _batchSellChangeStateButton <"},
    {"quests", "HomePanel/_achievements/_button _dailyAchievements _mainQuestAchievements"},
    {"next quest", "HomePanel_MQBubble/_nextQuestButton"},
    {"book of members",
     "HomePanel/_tavernBook _guildFactionCardPrefabList _guildFactionCharacterCardList _guildyRosterViewButton"},
    {"tavern book", "HomePanel/_tavernBook _guildMembersToggle _progressionToggle _bestiaryToggle _petsButton _storyToggle"},
    {"tavern", "HomePanel/_recruit GachaShopPanel/_detailsButton < GachaShopPanel:PurchaseButton"},
    {"store", "HomePanel/_storeButton/_button _specialTab _currencyTab _eventsTab _itemTab RotatingStorePanel:_purchaseButton"},
    {"mail", "HomePanel/_mail/_button MailboxPanel/_inboxContent/_button* MailboxPanel/_claimAllButton"},
    {"news", "HomePanel/_news/_button NewsPanel/_activeNewsContent/_button*"},
    {"feasts", "HomePanel/_events/_button EventsPanel/_enterButton*"},
    {"pass", "HomePanel/_battlePass _xpMissionsToggle BattlePassPanel/_collectAllButton? _battlePassToggle"},
    {"profile", "HomePanel/_accountSettings _editUsernameButton _changeIconButton < _editUsernameButton _changeTitleButton <"},
    {"settings", "HomePanel/_accountSettings AccountPanel/_settingsButton _homeSettingsButton < _termsButton < _creditsButton <"},
    {"chat", "_maximizeChatButton _inputField=Evening! _sendButton _optionsButton <"},
    {"expeditions", "HomePanel/_expedition/_button ExpeditionPanel/_lootboxReward/MainButton < ExpeditionPanel:_tapToSlotButton "
                    "_rosterGroup:_button ExpeditionPanel:_startButton _confirmButton? ExpeditionPanel:_speedUpButton < "
                    "ExpeditionPanel:_cancelButton _yesButton? _startAllButton _confirmButton?"},
    {"campaign", "HomePanel/_raidSelect 'Story' _fightButton _autoslotBtn _goBtn fight"},
    {"battle's screens",
     "HomePanel/_raidSelect 'Story' _helpButton < _campaignStarsButton < _fightButton _selectFormationButton < "
     "_autoslotBtn _goBtn battle _characterDetailsButton _pageRightButton < RaidTrackerPanel/_toggleOnOff "
     "CombatHudPanel/_pauseButton _optionsButton < CombatHudPanel/_closeButton win 'Statistics' <"},
    {"farming", "HomePanel/_raidSelect 'Story' CampaignPanelCombo/_worldListContent:_button CampaignPanelCombo/_farmButton "
                "FarmPanel/_farmButton"},
    {"other alliances", "HomePanel/_alliances/_button AllianceSearchPanel:_detailsButton AllianceDetailsPanel:_profileButton < < "
                        "_pendingTab _joinTab _searchFilterField=Lantern _searchButton"},
    {"founding an alliance", "HomePanel/_alliances/_button _createTab _createAllianceNameField=Robots _createAllianceSubmitBtn"},
    {"a month's earnings",
     "HomePanel/_accountSettings AccountPanel/_settingsButton _redeemCodeButton _editRedeemCodeInputField=MONTH "
     "_confirmRedeemCodeButton"},
    {"alliance", "HomePanel/_alliances/_button _openAlliancePanelButton _privateButton _showRequestTab _showMembersTab "
                 "_openAllianceBrowserButton AllianceSearchPanel:_detailsButton"},
    {"emblem", "HomePanel/_alliances/_button _openAlliancePanelButton _emblemEditor"},
    {"altar", "HomePanel/_alliances/_button @AltarObjectBlob _altarDefaultManageButton _informationButton < _buildButton "
              "_altarBuildConfirmedButton _altarDefaultLevelButton _alterItemListAutoSelectButton _xpDonateAcceptButton"},
    {"raid", "HomePanel/_alliances/_button _raidButton _selectRaidButton AlliancePanel:_enterButton _rewardInfoButton < "
             "_useWaitTime _startRaidButton _goRaidButton _allianceMemberCollapsedButton _allianceMemberExpandedButton "
             "@AllianceMapRaidNode _nodeNotesAddButton _commandButtons _applyButton AllianceRaidMapPanel/_battleButton "
             "_autoslotBtn _goBtn _yesButton? win @AllianceMapRaidNode sees'Completed'"},
    {"six stars", "HomePanel/_manageHeroes/_button ManageCharactersPanel/_rosterScrollRect#brannoc _promoteButton "
                  "_teirUpPanelButton _promoteButton _teirUpPanelButton _promoteButton _teirUpPanelButton _promoteButton "
                  "_teirUpPanelButton BuyCurrencyPanel/_goButton '500' _confirmButton home HomePanel/_manageHeroes/_button "
                  "ManageCharactersPanel/_rosterScrollRect#brannoc _promoteButton _teirUpPanelButton _trainButton/_button "
                  "_trainingXPAddMax? _addTrainingXPButton"},
    {"powerstones for sale",
     "HomePanel/_storeButton/_button _itemTab 'The_Pedlar' RotatingStorePanel/_activeParent^ ModRewardCard/MainButton"},
    {"shards to spare", "HomePanel/_storeButton/_button _itemTab 'The_Echo_Well'"},
    {"smith", "HomePanel/_manageHeroes/_button ManageCharactersPanel/_rosterScrollRect#brannoc _lostArmsButton _craftLinkButton "
              "_craftAllButton"},
    {"lost arms", "HomePanel/_manageHeroes/_button ManageCharactersPanel/_rosterScrollRect#brannoc _lostArmsButton "
                  "WeaponDungeonPanel/_goButton fight"},
    {"the altar's gift", "tomorrow restart HomePanel/_alliances/_button"},
    {"back from expeditions", "HomePanel/_expedition/_button _collectAllButton"},
    {"Nightfall", "tomorrow HomePanel/_raidSelect 'Nightfall' _fightButton _autoslotBtn _goBtn fight"},
    {"Singing Stones", "HomePanel/_raidSelect 'Singing_Stones' _fightButton _autoslotBtn _goBtn fight"},
    {"Old Quarry", "HomePanel/_raidSelect 'Old_Quarry' _fightButton _autoslotBtn _goBtn fight"},
    {"Legends", "tomorrow HomePanel/_raidSelect 'Legends' _fightButton _autoslotBtn _goBtn fight"},
    {"challenges",
     "HomePanel/_challenges/_button ChallengePanel:_enterButton ChallengeBattlePanel:_fightButton _autoslotBtn _goBtn "
     "fight"},
    {"ladders", "HomePanel/_pvpArena/_button _leagueInfoButton < _rankInformationButton < _leaderBoardButton"},
    {"arena", "HomePanel/_pvpArena/_button PVPPanel/_fightButton _autoSlotButton _goButton fight"},
    {"the ladder's prize", "tomorrow HomePanel/_pvpArena/_button"},
    {"Undercroft", "HomePanel/_dailyDungeon/_button _goButton _autoslotBtn _goBtn win _cards _nextFloor lose"},
    {"Undercroft, left on the way", "HomePanel/_dailyDungeon/_button _goButton _autoslotBtn _goBtn win _cards _nextFloor leave"},
    {"tower", "HomePanel/_cloneTower/_button _goButton _autoslotBtn _goBtn fight"},
    {"market day", "until:market-day HomePanel/_events/_button _enterButton'Market_Day'"},
    {"a feast's battles", "until:mimic-market HomePanel/_events/_button _enterButton'The_Biting_Market' _detailsButton < "
                          "BattleSequenceEventPanel:_fightButton _autoslotBtn _goBtn fight"},
    {"a feast's ladder", "until:straw-king HomePanel/_events/_button _enterButton'The_Straw_King' "
                         "BattleSequenceEventPanel:_fightButton _autoslotBtn _goBtn win home HomePanel/_events/_button "
                         "_enterButton'The_Straw_King' BattleSequenceEventPanel/_leaderboardButton "
                         "sees'Hardest_Threshers'"},
    {"signing out", "HomePanel/_accountSettings _resetButton _yesButton _yesButton newcomer"},
};

/// Panels of the start scene that nobody reaches here, and why.
static constexpr std::pair<std::string_view, std::string_view> WITHOUT_A_WAY[] = {
    {"DebugManageCharactersPanel", "a developer's"},
    {"RaidSelectPanel", "a developer's"},
    {"BattleLogDisplayPanel", "a developer's"},
    {"DownloadRequiredPanel", "asks when content was renewed since the last start"},
    {"ModFusePanel", "nothing in the game leads there"},
    {"CharacterDeepLinkPopupPanel", "nothing in the game leads there"},
    {"FirstWeekLoginRewardsPanel", "nothing in the game leads there"},
    {"TutorialMessagePanel", "nothing in the game leads there"},
    {"CombatTutorialMessagePanel", "nothing in the game leads there"},
};

static bool HasNoWay(std::string_view panel) {
    return std::ranges::count(WITHOUT_A_WAY, panel, &std::pair<std::string_view, std::string_view>::first);
}

static std::vector<std::string_view> Split(std::string_view text) {
    std::vector<std::string_view> words;
    while (!text.empty()) {
        // Without a further blank the end is the text's size. Two blanks in a row give an end of 0
        // and no word: "a  b" yields "a" and "b". The words are views into the text and live no
        // longer than it does.
        const size_t end = std::min(text.find(' '), text.size());
        if (end > 0)
            words.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

/// The servers date their news as soon as they are there.
static LocalBackend::Options ServersOn(double evening) {
    Clock::Set(evening);
    return {.Built = Content::FolderBesideProgram(""),
            .AccountsFile = Device::DataFolder() + "/accounts.db",
            .RealtimeKey = TEST_REALTIME_KEY,
            .Seed = 1,
            .OperatorKey = OPERATOR,
            .HasNeighbours = true,
            .HasPost = true};
}

// The servers are made in the initialiser, so the clock already shows the first evening when the
// body runs. The sink is in place before servers and game start, which lets it catch errors from
// the start-up too.
Explorer::Explorer()
    : _servers(ServersOn(FIRST_EVENING)) {
    _player.IsVisiting = true;
    _patience = 30;
    _sinkBefore = Log::SetSink([this](Log::Level level, std::string_view line) {
        const bool isExpected = line.find("Facebook") != line.npos           // a desktop has none
                                || line.find("Network Error") != line.npos;  // he cuts the line himself
        if (level != Log::Level::Error || isExpected)
            return;
        // Lines may be logged from other threads while Make takes the list, so both hold this
        // lock.
        std::scoped_lock lock(_logging);
        _errors.emplace_back(line);
    });
    _servers.Start();
    StartGame();
}

/// As a new process would.
void Explorer::StartGame() {
    // The old client must be gone before the device is reset under it, and the address of the
    // servers must be set before the new client starts and looks for it.
    Client::Stop();
    Device::Reset();
    Device::SetApp(Client::NAME, Client::VERSION);
    Canvas::Screen().SetPixels(1280, 720);  // an earlier test may have left it too small for a swipe
    UseServers(_servers.Url());
    Client::Start();
}

Explorer::~Explorer() {
    // The client stops while its servers still exist. The sink refers to this object, so the
    // earlier one has to be back before the members are destroyed.
    Client::Stop();
    Clock::UseDevice();
    Log::SetSink(_sinkBefore);
}

std::vector<std::string> Explorer::Play(std::string_view only) {
    // Checked first, so that a mistyped name fails at once and not after the whole campaign has
    // been played.
    if (!only.empty() && !std::ranges::count(VISITS, only, &Visit::Name))
        throw std::invalid_argument(Format("there is no visit to {0}", only));
    // The visits need the doors that open with the story, so it is played to its end even if a
    // single visit was asked for.
    Campaigner campaigner;
    campaigner.Say = Say;
    campaigner.Play();
    std::vector<std::string> complaints;
    GoHome();
    // Done before the visits, because one of them types this code in.
    HandOutCode();
    for (const Visit& visit : VISITS)
        if (only.empty() || visit.Name == only)
            Make(visit, complaints);
    // After a single visit nearly every panel would count as unopened, so this question is put to
    // a full run alone.
    if (only.empty())
        for (const std::string& complaint : Unseen())
            complaints.push_back(complaint), Say("FAILED " + complaint);
    return complaints;
}

/// What a guild earns in a month, from whoever runs the game: the founders' arms ask for it.
void Explorer::HandOutCode() const {
    CreateRedeemCodeRequest request;
    auto offer = std::make_shared<RedeemableLoot>();
    // Must be the same text that the visit "a month's earnings" writes into the field.
    offer->RedeemCode = "MONTH";
    // Kinds of loot that need no record, such as XP, leave the pointer null.
    auto add = [&](LootType type, int amount, StaticData* record = nullptr) { offer->Loot.emplace_back(type, amount, record); };
    add(LootType::AccountLevelXP, 2000);
    add(LootType::AllianceXP, 600);
    add(LootType::TrainingXP, 10'000);
    add(LootType::Currency, 50'000, Records().Get<CurrencyData>("gold"));
    add(LootType::Currency, 5000, Records().Get<CurrencyData>("gems"));
    add(LootType::CraftItem, 20, Records().Get<CraftItemData>("crown-splinter"));
    add(LootType::CraftItem, 60, Records().Get<CraftItemData>("bog-iron"));
    add(LootType::Character, 3000, Records().Get<UnitData>("brannoc"));
    add(LootType::Skin, 2, Records().Get<SkinData>("brannoc-night-watch"));
    request.RedeemableLoot = offer;
    // Sent as a request of its own to the servers' address, not through the client's screens. Any
    // status but 200 ends the run, as the visits after it count on these earnings.
    const HttpReply reply = Await(Http::Send({.Method = "POST",
                                              .Url = _servers.Url() + "/" + CREATE_REDEEM_CODE.Path,
                                              .Headers = {{"Operator-Key", OPERATOR}},
                                              .Body = ToJson(request)}));
    if (reply.Status != 200)
        throw std::runtime_error("There is no code: " + reply.Body);
}

void Explorer::Make(const Visit& visit, std::vector<std::string>& complaints) {
    // The blank in front belongs to the test: only a visit whose last deed is "fight" is played
    // three times. One that ends its battle by "win", "lose" or "leave" is played once, and the
    // outcome given here doesn't touch those deeds.
    const bool isOfBattle = visit.Deeds.ends_with(" fight");
    // Winning comes last, because a won battle may no longer be offered, while a lost or abandoned
    // one can be entered again.
    for (Outcome outcome : {Lose, Leave, Win}) {
        if (outcome != Win && !isOfBattle)
            continue;
        // The outcome is the index into these names, so its values must run 0, 1, 2 in the order
        // Lose, Leave, Win. The visit "campaign" gives "campaign, lost", "campaign, left" and
        // "campaign, won".
        std::string line = std::string(visit.Name) + (isOfBattle ? std::array{", lost", ", left", ", won"}[outcome] : "");
        // Emptied for each round, so that the line below names only the panels answered during it.
        _player.Answered.clear();
        try {
            GoTo(visit, outcome);
        } catch (const std::exception& error) {
            const std::string_view what = error.what();
            // Just the first line of the message is kept; without a line break find gives npos and
            // the whole text stays. What the player sees is added before GoHome changes the
            // screen.
            complaints.push_back(line + ": " + std::string(what.substr(0, what.find('\n'))) + "; " + Player::Sees());
            Say("FAILED " + complaints.back());
            // One failed visit doesn't stop the others, but the next one has to begin at home. If
            // there is no way home either, this throws out of Play.
            GoHome();
        }
        // Comparing addresses tells the first panel from the rest, which gives "mail: A, B".
        for (const std::string& panel : _player.Answered)
            line += (&panel == &_player.Answered.front() ? ": " : ", ") + panel;
        Say(line);
        NotePanels();
        std::scoped_lock lock(_logging);
        // The exchange empties the list while it is read, so an error is charged to the round in
        // which it was found and isn't reported twice.
        for (const std::string& error : std::exchange(_errors, {}))
            complaints.push_back(line + ": " + error), Say("FAILED " + complaints.back());
    }
}

void Explorer::GoTo(const Visit& visit, Outcome outcome) {
    for (std::string_view deed : Split(visit.Deeds)) {
        Do(deed, outcome);
        // The picture's name has both visit and deed, so the same deed in another visit gets a
        // picture of its own.
        LookOnce(Format("{0} {1}", visit.Name, deed));
    }
    GoHome();
}

/// "Panel/_list/_name" or "_name"
static std::vector<const Widget*> ControlsAt(std::string_view place) {
    // Split at the last slash: "InventoryPanel/_listItem/MainButton" looks for controls named
    // "MainButton" below "InventoryPanel/_listItem". Without a slash the whole screen is searched.
    // A part that isn't there gives an empty list, so callers can go on waiting.
    const size_t slash = place.rfind('/');
    const std::string_view name = slash == place.npos ? place : place.substr(slash + 1);
    const Widget* root = slash == place.npos ? &Canvas::Screen() : Robot::Find(place.substr(0, slash));
    std::vector<const Widget*> controls;
    if (!root)
        return controls;
    for (const Widget* widget : root->Owner().GetAllInChildren<Widget>())
        if (widget->Owner().Name() == name && Canvas::Screen().CanReach(*widget))
            controls.push_back(widget);
    return controls;
}

/// The names of deeds have lines for blanks.
static std::string WithBlanks(std::string_view text) {
    std::string shown(text);
    std::ranges::replace(shown, '_', ' ');
    return shown;
}

static bool IsShown(std::string_view text) {
    // The whole text has to be equal; a longer text that merely contains the words doesn't count.
    return std::ranges::any_of(Canvas::Screen().Owner().GetAllInChildren<Text>(),
                               [&](const Text* found) { return found->Value() == WithBlanks(text); });
}

static const Widget* ControlThatSays(std::string_view said) {
    // The text may sit anywhere below the control, as labels are often children of their button.
    // Null means that it can't be tapped yet, and TapAsSoonAs keeps asking.
    const std::string text = WithBlanks(said);
    for (const Selectable* control : Canvas::Screen().Owner().GetAllInChildren<Selectable>())
        for (const Text* found : control->Owner().GetAllInChildren<Text>())
            if (const Widget* widget = control->Owner().Get<Widget>();
                found->Value() == text && Canvas::Screen().CanReach(*widget))
                return widget;
    return nullptr;
}

/// In the smallest part of the screen that has both.
static const Widget* ControlBeside(std::string_view name, std::string_view said) {
    // Climbs from the text through its parents and takes the first one that holds a reachable
    // control of that name. With "_enterButton'Market_Day'" several feasts may have an
    // _enterButton, but the smallest part that also holds "Market Day" is that feast's own entry.
    // If one text leads to nothing up to the root, the next equal text is tried.
    const std::string text = WithBlanks(said);
    for (const Text* found : Canvas::Screen().Owner().GetAllInChildren<Text>())
        if (found->Value() == text)
            for (const Object* part = found->Owner().Parent(); part; part = part->Parent())
                for (const Selectable* control : part->GetAllInChildren<Selectable>())
                    if (const Widget* widget = control->Owner().Get<Widget>();
                        control->Owner().Name() == name && Canvas::Screen().CanReach(*widget))
                        return widget;
    return nullptr;
}

void Explorer::Do(std::string_view deed, Outcome outcome) {
    // The deed without its last character, for the kinds marked by a final ^, * or ?. Split yields
    // no empty words, so there is a character to take away.
    const std::string_view place = deed.substr(0, deed.size() - 1);
    // The order of the tests decides what a deed means. Written text comes first because it may
    // contain any sign. The deeds that begin with a quote or with "sees'" come before the one that
    // has a quote further on, and "until:" before the plain colon. What matches nothing is a place
    // to tap. For "sees'Completed'", of 15 characters, the text starts at 5 and is 9 long.
    if (const size_t equals = deed.find('='); equals != deed.npos) {
        WaitFor(deed.substr(0, equals));
        Robot::Type(deed.substr(0, equals), std::string(deed.substr(equals + 1)));
    } else if (deed == "<")
        Robot::PressKey(Key::Escape);
    else if (deed == "home")
        GoHome();
    else if (deed == "restart")
        StartGame(), GoHome();
    else if (deed == "newcomer") {
        // Visiting is switched off while the new guild is brought past its first battles, and on
        // again for what follows.
        _player.IsVisiting = false;
        WaitUntil("home", [] { return Player::SkipFirstBattles(), Player::IsAtHome(); });
        _player.IsVisiting = true;
    } else if (deed.starts_with("sees'"))
        WaitUntil(deed, [&] { return IsShown(deed.substr(5, deed.size() - 6)); });
    else if (deed == "cut")
        _servers.Set({.What = Fault::CutLine, .Path = "/api/", .Times = 3});
    else if (deed == "tomorrow")
        LetPass(DAY);
    else if (deed.starts_with("until:"))
        WaitForFeast(deed.substr(6));
    else if (deed.starts_with('\''))
        TapAsSoonAs(deed, [&] { return ControlThatSays(deed.substr(1, deed.size() - 2)); });
    else if (const size_t hash = deed.find('#'); hash != deed.npos)
        TapCard(deed.substr(0, hash), std::string(deed.substr(hash + 1)));
    else if (deed.starts_with('@'))
        TapInWorld(deed.substr(1));
    else if (const size_t quote = deed.find('\''); quote != deed.npos)
        TapAsSoonAs(deed, [&] { return ControlBeside(deed.substr(0, quote), deed.substr(quote + 1, deed.size() - quote - 2)); });
    else if (deed == "fight")
        Fight(outcome);
    else if (deed == "battle")
        WaitForBattle();
    else if (deed == "win" || deed == "lose" || deed == "leave")
        Fight(deed == "win" ? Win : deed == "lose" ? Lose : Leave);
    else if (deed.ends_with('^'))
        Robot::Drag(place, {0, -500});
    else if (deed.ends_with('*'))
        TapEach(place);
    else if (deed.ends_with('?')) {
        // Time passes before the look, so that a control which is just appearing has its chance.
        // If it still can't be tapped, the deed is skipped without complaint.
        if (Pass(1); Robot::CanTap(place))
            Robot::Tap(place);
    } else if (const size_t colon = deed.find(':'); colon != deed.npos) {
        // "ExpeditionPanel:_startButton" becomes "ExpeditionPanel/_startButton". Unlike a plain
        // tap, this accepts several controls of that name and takes the first that can be reached.
        const std::string first = Format("{0}/{1}", deed.substr(0, colon), deed.substr(colon + 1));
        TapAsSoonAs(first, [&] { return ControlsAt(first).empty() ? nullptr : ControlsAt(first).front(); });
    } else
        Tap(deed);
    Pass(0.5);
}

void Explorer::TapEach(std::string_view place) {
    WaitUntil(place, [&] { return !ControlsAt(place).empty(); });
    // Counted once, before anything is opened. The controls are then addressed by their number and
    // searched anew each time, as the list may be rebuilt meanwhile. Tapping must not take them
    // away: with three of them, the last round waits until at least three are there again.
    const size_t count = ControlsAt(place).size();
    for (size_t i = 0; i < count; i++) {
        GoBackTo(place, [&] { return ControlsAt(place).size() > i; });
        Pass(1);  // what has just appeared takes no tap
        TapMiddle(*ControlsAt(place).at(i));
        Pass(1);
        LookOnce(Format("{0} {1}", place, i + 1));
    }
    // Leaves what the last tap opened, so the next deed starts from the list again.
    GoBackTo(place, [&] { return !ControlsAt(place).empty(); });
}

void Explorer::TapAsSoonAs(std::string_view what, const std::function<const Widget*()>& find) {
    WaitUntil(what, find);
    Pass(0.5);  // what has just appeared takes no tap
    // Asked again after the pause, because the control may have vanished or been covered in the
    // meantime. The tap then searches a third time instead of keeping a pointer across frames.
    WaitUntil(what, find);
    TapMiddle(*find());
}

/// Once nothing has to be answered any more.
void Explorer::TapInWorld(std::string_view component) {
    const int MOMENT = 5;
    // Added to the object's position, so the tap lands above its origin, in the body and not at
    // the foot.
    const Vec3 MIDDLE(0, 0.8f, 0);
    std::optional<Vec2> pixel;
    int steps = 0;
    WaitUntil(component, [&] {
        // Computed afresh at each look, since camera and object may move; a stale pixel would hit
        // something else.
        pixel.reset();
        for (const Scene* scene : Scenes::Loaded())
            for (const Component* found : SceneUtility::GetRootComponentsInChidren<Component>(scene))
                if (found->ClassOf().name == component && !pixel)
                    pixel = Camera::Live()->WorldToScreen(found->Owner().Position() + MIDDLE);
        // Counts looks in a row at which the component was found and the player had nothing to
        // answer; either failing sets the count back to 0. The player is asked to act only while
        // the component is found. At 5 the wait ends, and pixel is sure to hold a value.
        return (steps = pixel && !_player.Act() ? steps + 1 : 0) == MOMENT;
    });
    // A swipe from a pixel to itself is a tap at that place, for things in the world that aren't
    // controls.
    Robot::Swipe(*pixel, *pixel, 0);
}

/// At home, where he sees what the new day brings.
void Explorer::LetPass(double seconds) {
    // The clock jumps in one go, then frames run so that the client can notice the new time before
    // he walks home.
    Clock::Set(Clock::Now() + seconds);
    Pass(2);
    GoHome();
}

void Explorer::WaitForFeast(std::string_view id) {
    const auto* feast = Records().Get<ScheduledEventData>(id);
    // A feast that is already on costs no time. Otherwise he goes one hour past its start: if it
    // begins in 5 hours, 6 hours pass, so it is surely running and not just about to begin.
    if (!ScheduledEventUtility::IsEventTimeActive(feast, PlayerAccount()))
        LetPass(ScheduledEventUtility::GetNextStartTime(feast, PlayerAccount()) - UnixTimeUtility::NowDateTime() + HOUR);
}

void Explorer::NotePanels() {
    // The manager may be missing at this moment, for instance when a visit failed while the game
    // was starting; then there is nothing to note.
    if (!ServiceLocator::IsBound<UIManager>())
        return;
    const auto* ui = ServiceLocator::Get<UIManager>();
    // A panel that has been initialised counts as opened. The names are gathered in a set over all
    // rounds, so a panel needs to turn up in one of them only.
    for (const auto* names : {&ui->_startPanels, &ui->_panelTemplates})
        for (const std::string& name : *names)
            if (const Class* panel = Class::Find(name); ui->PanelsInstantiated() && ui->Get(*panel)->HasInit())
                _panels.insert(name);
}

std::vector<std::string> Explorer::Unseen() const {
    std::vector<std::string> complaints;
    const auto* ui = ServiceLocator::Get<UIManager>();
    // Equal answers are the bad ones. Opened though listed as having no way means that the list is
    // out of date; not opened and not listed means that a visit is missing or didn't get there.
    // The other two pairs are as expected.
    for (const auto* names : {&ui->_startPanels, &ui->_panelTemplates})
        for (const std::string& name : *names)
            if (_panels.contains(name) == HasNoWay(name))
                complaints.push_back(name + (HasNoWay(name) ? " has a way after all" : " was never opened"));
    return complaints;
}

// Any of these being tappable shows that a battle's result is on screen; the Undercroft shows its
// cards in place of the usual panel.
static constexpr std::string_view RESULTS[] = {"WinLosePanel/_combatDetailsButton", "WinLosePanelPvP/_combatDetailsButton",
                                               "DailyDungeonBuffWindow/_cards"};

static bool IsBattleRaging() {
    const auto* state = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    // The name of the inner state counts only while the battle state itself is active.
    return state->Active() && state->CurrentStateName() == "BattleInProgressState";
}

void Explorer::WaitForBattle() {
    WaitUntil("the battle", IsBattleRaging);
    // The battle runs on a little before the picture is taken, so that it shows fighting and not
    // the first frame. The step is fine, as in the other waits during battle.
    Pass(3, 1 / 30.0);
    LookOnce(ServiceLocator::Get<GameStateManager>()->GetState<BattleState>()->BattleData()->_guid);
}

/// Until its result is shown.
void Explorer::Fight(Outcome outcome) {
    const float PATIENCE = 60;
    WaitForBattle();
    if (outcome == Leave) {
        // Quitting doesn't wait for a result; the way home is left to the GoHome that ends the
        // visit.
        Tap("CombatHudPanel/_pauseButton");
        Tap("CombatHudPanel/_quitButton");
        return;
    }
    const auto* encounters = ServiceLocator::Get<EncounterManager>();
    const auto* units = ServiceLocator::Get<UnitManager>();
    WaitUntil("the battle's end", [&] {
        // Once the battle no longer rages, nothing is steered any more, and the wait goes on until
        // the result can be tapped.
        if (!IsBattleRaging())
            return std::ranges::any_of(RESULTS, Robot::CanTap);
        if (Robot::CanTap("CombatHudPanel/_autoButton") && !Robot::At<Toggle>("CombatHudPanel/_autoButton").IsOn())
            Robot::Tap("CombatHudPanel/_autoButton");
        // To lose, help comes at once. To win, auto-play has 60 s of battle time to do it alone,
        // and after that the opponents fall.
        const bool isHelped = outcome == Lose || encounters->BattleTime() > PATIENCE;
        for (Unit* unit : units->Units())
            if (isHelped && unit->PlayerControlled == (outcome == Lose) && unit->IsAlive())
                unit->Die();
        Pass(1, 1 / 30.0);
        return false;
    });
}

/// By the back key alone, but for what has to be answered.
void Explorer::GoBackTo(std::string_view what, const std::function<bool()>& isThere) {
    const int PRESSES = 8, MOMENT = 10;
    int presses = 0, idle = 0;
    WaitUntil(what, [&] {
        // Asked before anything else, so no key is pressed once the goal is reached.
        if (isThere())
            return true;
        // Counts looks in a row at which nothing had to be answered. An answer sets it back to 0,
        // so the key isn't pressed into a dialogue that is still being dealt with.
        idle = _player.Act() ? 0 : idle + 1;
        if (idle == MOMENT) {
            // The key is pressed after 10 quiet looks, at most 8 times; when a ninth press would
            // be due, he gives up and tells what he sees.
            if (++presses > PRESSES)
                throw std::runtime_error(Format("The back key doesn't lead to {0}; {1}", what, Player::Sees()));
            // With a battle's menu open, the way out is its quit button, not another press of the
            // key.
            if (Robot::CanTap("CombatHudPanel/_quitButton"))
                Robot::Tap("CombatHudPanel/_quitButton");
            else
                Robot::PressKey(Key::Escape);
            idle = 0;
        }
        return false;
    });
}

/// Nothing lies over any door, either.
void Explorer::GoHome() {
    const int MOMENT = 5;
    int steps = 0;
    GoBackTo("home", [&] {
        // Besides being at home, each door that a visit begins with must be either absent or free
        // to tap, so a panel that still covers a part of home counts as not there. Visits that
        // begin with something else, such as "tomorrow" or "_maximizeChatButton", are passed over.
        const bool isThere = Player::IsAtHome() && std::ranges::all_of(VISITS, [](const Visit& visit) {
                                 const std::string_view door = visit.Deeds.substr(0, visit.Deeds.find(' '));
                                 return !door.starts_with("HomePanel/") || !Robot::Find(door) || Robot::CanTap(door);
                             });
        // Home must hold for 5 looks in a row, in case something opens by itself just after
        // arriving. From a standstill at home that is fewer than the 10 quiet looks after which
        // GoBackTo would press the key.
        return (steps = isThere ? steps + 1 : 0) == MOMENT;
    });
}
