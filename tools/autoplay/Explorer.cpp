#include "tools/autoplay/Explorer.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "model/battle/BattleData.h"
#include "services/GameStateManager.h"
#include "ui/Panel.h"

/// One way from home. The deeds, in turn:
///     _place        taps it, as soon as it can be tapped
///     _place?       if it can be tapped
///     _list:_name   the first control of that name in there
///     _place*       each control of that name that can be tapped, and what it opens is left again
///     _field=text   writes
///     <             presses the back key
///     fight         wins the battle that begins now; the whole visit is repeated to lose one, and to leave one
///     win, lose     the battle that begins now, or goes on
struct Explorer::Visit {
    std::string_view Name, Deeds;
};

const Explorer::Visit Explorer::VISITS[] = {
    {"heroes", "HomePanel/_manageHeroes/_button _statsButton < _heartsButton < _skinsButton < _abilityPanelButton _abilities < "
               "_trainButton/_button < _equipmentIcons < _shardDeepLinkButton < _fullScreenRosterButton <"},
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
    {"settings",
     "HomePanel/_accountSettings AccountPanel/_settingsButton _homeSettingsButton < _redeemCodeButton < _creditsButton <"},
    {"chat", "_maximizeChatButton _inputField=Evening! _sendButton _optionsButton <"},
    {"expeditions", "HomePanel/_expedition/_button ExpeditionPanel:_tapToSlotButton _rosterGroup:_button "
                    "ExpeditionPanel:_startButton _confirmButton? "
                    "ExpeditionPanel:_cancelButton _yesButton?"},
    {"campaign", "HomePanel/_raidSelect HomePanel:_campaignButton _fightButton _autoslotBtn _goBtn fight"},
    {"legends", "HomePanel/_raidSelect _campaignButton _fightButton _autoslotBtn _goBtn fight"},
    {"challenges", "HomePanel/_challenges/_button ChallengePanel:_enterButton ChallengeBattlePanel:_fightButton _autoslotBtn "
                   "_goBtn fight"},
    {"lost arms", "HomePanel/_manageHeroes/_button _lostArmsButton"},
    {"arena", "HomePanel/_pvpArena/_button PVPPanel/_fightButton _autoSlotButton _goButton fight"},
    {"Undercroft", "HomePanel/_dailyDungeon/_button _goButton _autoslotBtn _goBtn win _cards _nextFloor lose"},
    {"tower", "HomePanel/_cloneTower/_button _goButton _autoslotBtn _goBtn fight"},
    {"other alliances", "HomePanel/_alliances/_button AllianceSearchPanel:_detailsButton < _pendingTab _joinTab "
                        "_searchFilterField=Lantern _searchButton"},
    {"founding an alliance", "HomePanel/_alliances/_button _createTab _createAllianceNameField=Robots _createAllianceSubmitBtn"},
    {"alliance hall", "HomePanel/_alliances/_button AllianceHallHudPanel/_altarDefaultInfoButton? _okButton?"},
    {"alliance", "HomePanel/_alliances/_button _openAlliancePanelButton _privateButton _showRequestTab _showMembersTab "
                 "_openAllianceBrowserButton "
                 "AllianceSearchPanel:_detailsButton"},
    {"emblem", "HomePanel/_alliances/_button _openAlliancePanelButton _emblemEditor"},
    {"raids", "HomePanel/_alliances/_button _raidButton _selectRaidButton AlliancePanel:_enterButton"},
};

static std::vector<std::string_view> Split(std::string_view text) {
    std::vector<std::string_view> words;
    while (!text.empty()) {
        const size_t end = std::min(text.find(' '), text.size());
        if (end > 0)
            words.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

Explorer::Explorer() {
    _player.IsVisiting = true;
    _patience = 30;
    _sinkBefore = Log::SetSink([this](Log::Level level, std::string_view line) {
        const bool isOfProvider = line.find("Facebook") != line.npos;  // a desktop has none
        if (level != Log::Level::Error || isOfProvider)
            return;
        std::scoped_lock lock(_logging);
        _errors.emplace_back(line);
    });
}

Explorer::~Explorer() { Log::SetSink(_sinkBefore); }

std::vector<std::string> Explorer::Play(std::string_view only) {
    std::vector<std::string> complaints;
    GoHome();
    for (const Visit& visit : VISITS) {
        if (!only.empty() && visit.Name != only)
            continue;
        const bool isOfBattle = visit.Deeds.ends_with(" fight");
        for (Outcome outcome : {Win, Lose, Leave}) {
            if (outcome != Win && !isOfBattle)
                continue;
            std::string line = std::string(visit.Name) + (isOfBattle ? std::array{", won", ", lost", ", left"}[outcome] : "");
            _player.Answered.clear();
            try {
                GoTo(visit, outcome);
            } catch (const std::exception& error) {
                const std::string_view what = error.what();
                complaints.push_back(line + ": " + std::string(what.substr(0, what.find('\n'))) + "; " + Player::Sees());
                Say("FAILED " + complaints.back());
                GoHome();
            }
            for (const std::string& panel : _player.Answered)
                line += (&panel == &_player.Answered.front() ? ": " : ", ") + panel;
            Say(line);
            std::scoped_lock lock(_logging);
            for (const std::string& error : std::exchange(_errors, {}))
                complaints.push_back(line + ": " + error), Say("FAILED " + complaints.back());
        }
    }
    return complaints;
}

void Explorer::GoTo(const Visit& visit, Outcome outcome) {
    for (std::string_view deed : Split(visit.Deeds)) {
        Do(deed, outcome);
        LookOnce(Format("{0} {1}", visit.Name, deed));
    }
    GoHome();
}

/// "Panel/_list/_name" or "_name"
static std::vector<const Widget*> ControlsAt(std::string_view place) {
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

void Explorer::Do(std::string_view deed, Outcome outcome) {
    const std::string_view place = deed.substr(0, deed.size() - 1);
    if (const size_t equals = deed.find('='); equals != deed.npos) {
        WaitFor(deed.substr(0, equals));
        Robot::Type(deed.substr(0, equals), std::string(deed.substr(equals + 1)));
    } else if (deed == "<")
        Robot::PressKey(Key::Escape);
    else if (deed == "fight")
        Fight(outcome);
    else if (deed == "win" || deed == "lose")
        Fight(deed == "win" ? Win : Lose);
    else if (deed.ends_with('*'))
        TapEach(place);
    else if (deed.ends_with('?')) {
        if (Pass(1); Robot::CanTap(place))
            Robot::Tap(place);
    } else if (const size_t colon = deed.find(':'); colon != deed.npos) {
        const std::string first = Format("{0}/{1}", deed.substr(0, colon), deed.substr(colon + 1));
        WaitUntil(first, [&] { return !ControlsAt(first).empty(); });
        TapMiddle(*ControlsAt(first).front());
    } else
        Tap(deed);
    Pass(0.5);
}

void Explorer::TapEach(std::string_view place) {
    WaitUntil(place, [&] { return !ControlsAt(place).empty(); });
    const size_t count = ControlsAt(place).size();
    for (size_t i = 0; i < count; i++) {
        GoBackTo(place, [&] { return ControlsAt(place).size() > i; });
        Pass(1);  // what has just appeared takes no tap
        TapMiddle(*ControlsAt(place).at(i));
        Pass(1);
        LookOnce(Format("{0} {1}", place, i + 1));
    }
    GoBackTo(place, [&] { return !ControlsAt(place).empty(); });
}

void Explorer::Fight(Outcome outcome) {
    const float PATIENCE = 60;
    auto* state = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    auto isRaging = [&] { return state->Active() && state->CurrentStateName() == "BattleInProgressState"; };
    WaitUntil("the battle", isRaging);
    Pass(3, 1 / 30.0);
    LookOnce(state->BattleData()->_guid);
    if (outcome == Leave) {
        Tap("CombatHudPanel/_pauseButton");
        Tap("CombatHudPanel/_quitButton");
        return;
    }
    const auto* encounters = ServiceLocator::Get<EncounterManager>();
    const auto* units = ServiceLocator::Get<UnitManager>();
    WaitUntil("the battle's end", [&] {
        if (!isRaging())
            return !state->Active() || Robot::CanTap("DailyDungeonBuffWindow/_cards");
        if (Robot::CanTap("CombatHudPanel/_autoButton") && !Robot::At<Toggle>("CombatHudPanel/_autoButton").IsOn())
            Robot::Tap("CombatHudPanel/_autoButton");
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
        if (isThere())
            return true;
        idle = _player.Act() ? 0 : idle + 1;
        if (idle == MOMENT) {
            if (++presses > PRESSES)
                throw std::runtime_error(Format("The back key doesn't lead to {0}; {1}", what, Player::Sees()));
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
        const bool isThere = Player::IsAtHome() && std::ranges::all_of(VISITS, [](const Visit& visit) {
                                 const std::string_view door = visit.Deeds.substr(0, visit.Deeds.find(' '));
                                 return !door.starts_with("HomePanel/") || Robot::CanTap(door);
                             });
        return (steps = isThere ? steps + 1 : 0) == MOMENT;
    });
}
