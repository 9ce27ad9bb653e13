/*
 * Plays the game by random deeds drawn from a seed and collects what goes wrong: unexpected errors
 * in the log, a home that can't be reached, and an account that differs from the server's. Play is
 * the loop; between taps and swipes it slips in server faults, relaunches, absences and midnights,
 * and every 60 deeds it goes home, compares the accounts and sets out for somewhere else. Visits
 * and _touches count what he has touched and steer him to what he knows least. Note keeps the
 * latest deeds, which Complain adds to each complaint, and _expectsErrors mutes logged errors
 * while a fault explains them. Complaints and deeds are guarded by _logging, because lines may be
 * logged on other threads.
 */
#include "tools/autoplay/Monkey.h"
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "battle/session/KeptFight.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/StandIn.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Gl.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/Alliance.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "start/LoginState.h"
#include "tests/server/TestServer.h"
#include "tools/autoplay/Player.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"

static constexpr double STEP = 1 / 30.0;
static constexpr float PULL = 0.27f;  // seconds
static constexpr int DEEDS_BETWEEN_WAYS_HOME = 60;
static constexpr double HOUR = 3600, DAY = 24 * HOUR;
static constexpr double FEASTS[] = {1'767'808'800, 1'768'154'400, 1'769'277'600};  // evenings of 7, 11 and 24 January 2026
static constexpr size_t DEEDS_IN_A_COMPLAINT = 20;

static std::vector<const Widget*> ReachableControls() {
    // Where things are and what covers them is only right after a layout. The pointers in the
    // result are good for the moment: the next frame may remove the widgets.
    Canvas::Screen().LayoutNow();
    std::vector<const Widget*> controls;
    for (const Selectable* control : Canvas::Screen().Owner().GetAllInChildren<Selectable>())
        if (const Widget* widget = control->Owner().Get<Widget>();
            widget && control->Interactable() && Canvas::Screen().CanReach(*widget))
            controls.push_back(widget);
    for (const InputField* field : Canvas::Screen().Owner().GetAllInChildren<InputField>())
        if (field->Interactable() && Canvas::Screen().CanReach(*field))
            controls.push_back(field);
    return controls;
}

// Climbs until the parent is the screen itself, so a button deep inside HomePanel gives
// "HomePanel". The widget must lie beneath the screen, or the climb has no end to meet.
static std::string PanelOf(const Widget& widget) {
    const Object* panel = &widget.Owner();
    while (panel->Parent() != &Canvas::Screen().Owner())
        panel = panel->Parent();
    return panel->Name();
}

static int GoToFeast(int seed) {
    // Seeds 0 and 1 get the first evening, 2 and 3 the second, 4 and 5 the third, and 6 begins
    // again. The seed must not be negative, as it becomes an index. It is handed back so that this
    // can run inside the initialiser of _game, which is then made with the clock already set.
    Clock::Set(FEASTS[seed / 2 % 3]);  // by pairs: the account goes by odd and even
    return seed;
}

Monkey::Monkey(int seed, bool isNewcomer)
    : _game(GoToFeast(seed), true)
    , _isNewcomer(isNewcomer)
    , _random(seed) {
    Gl::Start();  // films are shown by it, even without a window
    // The game's own chance starts from the seed as well as his, so that a run can be repeated as
    // far as the timing of threads and answers allows.
    Random::Default() = Random(seed);
    // The sink holds this, so it must not stay in place longer than he lives; the destructor puts
    // the former one back.
    _sinkBefore = Log::SetSink([this](Log::Level level, std::string_view line) {
        const bool isOfProvider =  // a desktop has none
            line.find("Facebook") != line.npos || line.find(StandIn().Error) != line.npos;
        const bool isOfWriting =  // no code and no account that he makes up is any
            line.find("claimredeemcode") != line.npos || line.find("There is no such account : ") != line.npos ||
            line.find("An id can't have blanks") != line.npos;
        const bool isOfKeptFight = line.find("That battle wasn't started") != line.npos;  // he has begun another all the same
        const bool isOfAbsence = line == "Socket Error: End of file";  // a busy machine hears late that the line was cut
        const bool isUnhandled = line.starts_with("Exception in");
        // The exempt kinds are let through at any time. Other errors pass only while they are
        // expected, except for unhandled exceptions, which no fault of a server excuses. Their
        // stack is that of the thread that logs, so it fits when that thread also threw.
        if (level == Log::Level::Error && !isOfProvider && !isOfAbsence && !isOfWriting && !isOfKeptFight &&
            (!_expectsErrors || isUnhandled))
            Complain(std::string(line) + (isUnhandled ? StackOfLastThrow() : ""));
    });
}

Monkey::~Monkey() {
    // First the sink, so that whatever is logged while the members are taken down doesn't reach
    // him any more.
    Log::SetSink(_sinkBefore);
    Clock::UseDevice();
}

std::vector<std::string> Monkey::Play(int deeds) {
    TurnDevice();
    if (_isNewcomer)
        LoginState::FreshInstall();
    else
        SetOut();
    for (int deed = 1; deed <= deeds; deed++) {
        // Out of 1000: 60 for server faults, 20 of each kind, 2 for midnight, 3 for a relaunch, 5
        // for an absence, 4 for a turn of the device, and the remaining 926 for ordinary deeds. In
        // 3000 deeds that makes about six midnights.
        const int luck = _random.Next(0, 1000);
        if (luck < 60)
            DoSomethingWhile(luck < 20 ? Fault::Slow : luck < 40 ? Fault::Refused : Fault::CutLine);
        else if (luck < 62)
            WaitForMidnight();
        else if (luck < 65)
            Launch();  // whatever he was doing
        else if (luck < 70)
            LeaveForAWhile();
        else if (luck < 74)
            TurnDevice();
        else
            DoSomething();
        // Between 0 and 0.5 seconds. Even a wait of 0 lets pending answers come in, see Wait.
        Wait(float(_random.Next(0, 6)) / 10);
        AfterDeed(deed);
        // Errors stay expected beyond the deed that caused them, for as long as the retry panel is
        // open or the new day hasn't been taken in.
        if (!Robot::Find("NetworkRetryPanel") && !IsMidnight())  // who gives up there makes an error of it
            _expectsErrors = false;
        // His taps and back keys can make the game quit; the deeds that are left need a running
        // one.
        if (Device::IsQuitting())
            Launch();
        if (deed % DEEDS_BETWEEN_WAYS_HOME == 0 || deed == deeds) {
            // A newcomer sees each battle through, since his story depends on winning. With an
            // advanced account it is a toss-up, and otherwise FindHome gives the battle up.
            if (_isNewcomer || _random.Next(0, 2))
                SeeBattleThrough(_isNewcomer);
            // FindHome has complained already, unless the game was quitting. After the launch the
            // round goes on as usual.
            if (!FindHome())
                Launch();
            CompareAccounts();
            if (!_isNewcomer && !_game.IsAdvanced())  // he has signed out
                _game.Advance();
            _isNewcomer ? GoOnWithStory() : SetOut();
        }
    }
    // The servers are still running and may be logging while the list is copied.
    std::scoped_lock lock(_logging);
    return _complaints;
}

void Monkey::Launch() {
    Note("starts the game");
    _game.Launch();
}

/// It comes while he goes on tapping. By then the game has asked for whatever it asks for at intervals.
void Monkey::WaitForMidnight() {
    Note("waits for midnight");
    // Rounds up to the next whole day of the clock: 1,767,808,800 is 20460.75 days, so midnight is
    // day 20461, or 1,767,830,400.
    _midnight = std::ceil(Clock::Now() / DAY) * DAY;
    Clock::Set(_midnight - 60);
    Wait(16);
    // A tenth of a second before, so that the day changes during the next deeds and not in here.
    Clock::Set(_midnight - 0.1);
    _expectsErrors = true;
}

/// The phone gives the game no frame meanwhile, and forgets its lines.
void Monkey::LeaveForAWhile() {
    static constexpr double ABSENCES[] = {1, 600, HOUR, DAY / 2, 3 * DAY};
    const double absence = ABSENCES[_random.Next(0, int(std::size(ABSENCES)))];
    Note(Format("leaves the game for {0} seconds", absence));
    // An absence of one second breaks no connection and excuses no error. An expectation from
    // before is kept either way.
    _expectsErrors = _expectsErrors || absence > 1;
    Device::SetPaused(true);
    if (absence > 1) {
        // Restarting the servers cuts the open connections, as a long sleep would. It happens
        // while the game is paused, so the game finds out only when it comes back.
        _game.Servers.Stop();
        _game.Servers.Start();
    }
    Clock::Set(Clock::Now() + absence);
    Device::SetPaused(false);
    Wait(0.3f);  // nobody taps before he has seen it
}

/// It has a notch on either side, or it is unfolded to a wide or a narrow screen.
void Monkey::TurnDevice() {
    static constexpr Device::ScreenShape SHAPES[] = {{},
                                                     {.Width = 1024, .Height = 768},
                                                     {.Width = 1600, .Height = 720, .Left = 70},
                                                     {.Width = 1600, .Height = 720, .Right = 70}};
    // The first shape is the default one, and the same shape may come up twice in a row.
    const Device::ScreenShape& shape = SHAPES[_random.Next(0, int(std::size(SHAPES)))];
    Note(Format("turns the device: {0} by {1} pixels, borders of {2} and {3}", shape.Width, shape.Height, shape.Left,
                shape.Right));
    // The device, the canvas size and its borders have to change together, or the layout and the
    // touches would go by different screens. The borders go in the order left, top, right, bottom.
    Device::SetScreen(shape);
    Canvas::Screen().SetPixels(shape.Width, shape.Height);
    Canvas::Screen().SetBorders(Vec4(shape.Left, shape.Top, shape.Right, shape.Bottom));
}

/// Until the game has heard of the new day, the server may refuse what was yesterday's.
bool Monkey::IsMidnight() const {
    // Also true while no AccountManager is bound, as during a launch, when nobody can say which
    // day the account is of. That test must stand before Get.
    return Clock::Now() < _midnight + 0.1 || !ServiceLocator::IsBound<AccountManager>() ||
           !ServiceLocator::Get<AccountManager>()->IsOfToday();
}

/// Of three, the one that he has touched least.
const Widget& Monkey::Choose(const std::vector<const Widget*>& controls) {
    std::array<const Widget*, 3> some;
    // The same control may be drawn more than once, and the list must not be empty.
    for (const Widget*& control : some)
        control = controls[size_t(_random.Next(0, int(controls.size())))];
    // With 4, 0 and 2 touches the second one wins; in a tie it is the first one drawn. A path that
    // isn't in _touches yet counts as 0.
    return **std::ranges::min_element(some, {}, [&](const Widget* control) { return _touches[control->Path()]; });
}

void Monkey::DoSomething() {
    // Below 20 he marches if the raid panel lets him. Otherwise below 8 he pulls a control, up to
    // 77 he taps one, up to 80 he taps two at once, up to 95 he touches the screen anywhere, and
    // from 96 he presses the back key. When nothing can be reached, everything below 96 becomes a
    // touch anywhere.
    const int luck = _random.Next(0, 100);
    const std::vector<const Widget*> controls = ReachableControls();
    if (luck < 20 && Robot::CanTap("RaidConfigPanel/_goBtn")) {
        Note("marches");
        March();
    } else if (luck < 78 && !controls.empty()) {
        const Widget& control = Choose(controls);
        const Vec2 pixel = Canvas::Screen().PixelOf(control);
        const bool isPulled = luck < 8;
        Visits[PanelOf(control)]++;
        _touches[control.Path()]++;
        // Noted before the touch, so that an error that it sets off lists it among the deeds.
        // Everything that is needed of the control is read before then too, since the touch may
        // close its panel.
        Note((isPulled ? "pulls " : "taps ") + control.Path());
        // A swipe that ends where it began and takes no time is a tap.
        Robot::Swipe(pixel, isPulled ? AnyPixel() : pixel, isPulled ? PULL : 0);
        // The tap may have hit an input field, which now waits for text.
        if (Input::IsWriting())
            Write();
    } else if (luck < 81 && !controls.empty()) {
        TapWithTwoFingers(Choose(controls), Choose(controls));
    } else if (luck < 96) {
        // Odd numbers tap in one place and even ones swipe to another.
        const Vec2 from = AnyPixel(), to = luck % 2 ? from : AnyPixel();
        Note(Format("swipes from {0:N0} {1:N0} to {2:N0} {3:N0}", from.x, from.y, to.x, to.y));
        Robot::Swipe(from, to, from == to ? 0 : PULL);
    } else {
        Note("presses the back key");
        Robot::PressKey(Key::Escape);
    }
}

void Monkey::TapWithTwoFingers(const Widget& one, const Widget& other) {
    Note("taps " + one.Path() + " and " + other.Path());
    // Both places are found before the first finger goes down, because the touch may move or close
    // things. Both fingers go down within one frame and up within another, so that the game meets
    // two taps at once. The two controls may be the same.
    const Vec2 pixels[] = {Canvas::Screen().PixelOf(one), Canvas::Screen().PixelOf(other)};
    for (int finger : {0, 1})
        Input::TouchDown(finger, pixels[finger]);
    Frame::Run(STEP);
    for (int finger : {0, 1})
        Input::TouchUp(finger, pixels[finger]);
    Frame::Run(STEP);
}

void Monkey::Write() {
    // Texts that input tends to stumble over: nothing, only blanks, markup and placeholders,
    // writing from right to left, signs made of several code points, great length and a line
    // break.
    static const std::string TEXTS[] = {"Brannoc",
                                        "",
                                        "  ",
                                        "<b>{0}</b> \\ \"%s\"",
                                        "שלום 你好 👩‍👩‍👧‍👦 e\u0301",
                                        std::string(5000, 'W'),
                                        "a\nb",
                                        "gravemoor"};
    const std::string& text = TEXTS[_random.Next(0, int(std::size(TEXTS)))];
    // Cut short, or the 5000 letters would fill every complaint that lists this deed.
    Note("writes " + text.substr(0, 30));
    Input::Write(text);
    Frame::Run(STEP);
    // Half the time the text is left without being confirmed.
    if (_random.Next(0, 2))
        Robot::PressKey(Key::Return);
}

/// While an answer is late he goes on tapping. A refusal and a lost reply may be logged.
void Monkey::DoSomethingWhile(Fault::Kind fault) {
    const int status = _random.Next(0, 2) ? 400 : 500;
    Note(fault == Fault::Slow      ? "the server is slow"
         : fault == Fault::CutLine ? "the server's replies are lost"
                                   : Format("the server refuses with {0}", status));
    // Slowness alone is no reason for an error. The expectation isn't taken back here; Play does
    // that once the game has got over the fault.
    _expectsErrors = _expectsErrors || fault != Fault::Slow;
    _game.Servers.Set({.What = fault, .Path = "/api/", .Seconds = 60, .Status = status});
    // Under a slow server he does five things, so that taps overlap with pending answers; a
    // refusal or a cut line gets one, and then half a second to reach the game before the fault is
    // lifted.
    for (int deeds = fault == Fault::Slow ? 5 : 1; deeds > 0 && !Device::IsQuitting(); deeds--)
        DoSomething();
    if (fault != Fault::Slow)
        Wait(0.5f);
    _game.Servers.Set({});
    Note("the server is well again");
    Wait(0.1f);
}

void Monkey::Wait(float seconds) {
    // Unscaled time, so that a battle that is sped up or stopped doesn't change the wait. The
    // seconds are the least it takes: it goes on until no request and no task is left, and ends
    // early only when the game quits.
    const double end = Time::Unscaled() + double(seconds);
    RunFramesUntil([&] { return Device::IsQuitting() || (Time::Unscaled() >= end && !Http::IsBusy() && !Tasks::IsWorking()); },
                   STEP);
}

/// Those that can be tapped.
void Monkey::TapInTurn(std::initializer_list<std::string_view> buttons) {
    // A button that can't be tapped is passed over and the next one still gets its turn, so a list
    // may name steps that don't come up each time.
    for (std::string_view button : buttons) {
        if (Robot::CanTap(button))
            Robot::Tap(button);
        Robot::Run(0.5f);  // the server may be slow
    }
}

/// With whom he is told to take.
void Monkey::March() { TapInTurn({"RaidConfigPanel/_autoslotBtn", "RaidConfigPanel/_goBtn", "ConfirmYesNoPanel/_yesButton"}); }

const BattleData* Monkey::AnyBattleOfTheStory() {
    // All worlds of all campaigns go into one list, so each entry has the same chance, however few
    // battles its world has.
    std::vector<const BattleData*> battles;
    for (const CampaignData* campaign : AllRecords<CampaignData>())
        for (const WorldData* world : campaign->_worlds)
            battles.insert(battles.end(), world->_battles.begin(), world->_battles.end());
    return battles[size_t(_random.Next(0, int(battles.size())))];
}

/// He may have left his own, and be waiting for another to let him in.
void Monkey::FindAlliance() {
    auto* accounts = ServiceLocator::Get<AccountManager>();
    // A pending request has to be withdrawn first, and only then is he asked whether he needs an
    // alliance of his own.
    if (PlayerAccount().AllianceInfo->PendingJoin)
        Await(accounts->LeaveAlliance());
    if (!accounts->IsInAlliance())
        Await(accounts->CreateNewAlliance(Format("The Tappers {0}", _random.Next(0, 1000))));
}

/// The last raid may be lost, and the horns for another one gone.
void Monkey::RideToRaid() {
    FindAlliance();
    auto* accounts = ServiceLocator::Get<AccountManager>();
    // Starting one is for officers, and only when no raid is there yet. The horns come first, as
    // the start uses them.
    if (accounts->IsAllianceOfficer() && !accounts->AllianceRaid()) {
        _game.GiveHorns();
        Await(accounts->ChangeAllianceSettings({}, nullptr, false));
        Await(accounts->StartAllianceRaid("kings-return-muster", false));
    }
    // Asked anew, since the raid may have just been started. If none is in progress, no map is
    // opened, and SetOut simply carries on.
    if (const AllianceRaid* raid = accounts->AllianceRaid(); raid && raid->State == AllianceRaidState::InProgress)
        Screens::AllianceRaidMap();
}

/// It takes a whole phase of rooms.
void Monkey::EarnBoon() {
    Screens::DailyDungeon(), Wait(1);
    TapInTurn({"DailyDungeonPanel/_goButton"});
    March();
    // Looks once a second for up to 20 seconds. If no battle comes, SeeBattleThrough finds no hud
    // and returns at once.
    for (int seconds = 0; seconds < 20 && !Robot::Find("CombatHudPanel"); seconds++)
        Wait(1);
    SeeBattleThrough(true);
}

void Monkey::FuseStone() {
    const auto& stones = PlayerAccount().Mods->AllMods;
    // The account must own at least one stone to choose from.
    Screens::ModDetails(stones[size_t(_random.Next(0, int(stones.size())))]);
    Wait(1);
    // Each tap opens what the next one needs: the slot leads to the inventory, its confirmation
    // leads back to the details, and there the price is paid.
    TapInTurn({"ModDetailsPanel/_fuseButton", "ModDetailsPanel/_fusionFoodModSlotOne", "ModInventoryPanel/_fuseAutoslot",
               "ModInventoryPanel/_fuseConfirm", "ModDetailsPanel/_costPurchaseButton"});
}

/// Where he has been least, by the ways that quests, news and offers have. Chance alone would rarely get beyond the first doors.
void Monkey::SetOut() {
    // The names are keys into Visits, which DoSomething counts by PanelOf, so each must be the
    // name of the panel directly beneath the screen. With another name the place would look
    // unvisited for ever. Capturing by reference is enough here, as the chosen way is opened
    // before this method returns.
    std::vector<std::pair<const char*, std::function<void()>>> ways = {
        {"CampaignPanelCombo", [&] { Screens::CampaignBattle(AnyBattleOfTheStory()); }},
        {"FarmPanel", [] { Screens::Farm(Records().Get<BattleData>("toll-bridge"), nullptr); }},
        {"PVPPanel", Screens::PvP.Open},
        {"ChallengePanel", Screens::Challenges.Open},
        {"DailyDungeonPanel", Screens::DailyDungeon.Open},
        {"DailyDungeonBuffWindow", [&] { EarnBoon(); }},
        {"ExpeditionPanel", Screens::Expeditions.Open},
        {"WeaponDungeonPanel", [&] { Screens::LostArms(_random.Next(0, 2) ? "brannoc" : "aurelia"); }},
        {"CloneTowerPanel", Screens::CloneTower.Open},
        {"GachaShopPanel", Screens::Recruit.Open},
        {"ManageCharactersPanel",
         [&] {
             const auto heroes = PlayerAccount().UnlockedCharacters();
             Screens::ManageCharacter(heroes[size_t(_random.Next(0, int(heroes.size())))]->UnitDataID), Wait(1);
             TapInTurn({"ManageCharactersPanel/_promoteButton", "ManageCharactersPanel/_teirUpPanelButton"});
         }},
        {"InventoryPanel", Screens::Inventory.Open},
        {"ModInventoryPanel",
         [&] {
             Screens::Inventory(), Wait(1);
             TapInTurn({"InventoryPanel/_openModInventoryButton", "ModInventoryPanel/_batchFuseButton"});
         }},
        {"ModDetailsPanel", [&] { FuseStone(); }},
        {"AchievementPanel", [&] { Screens::Achievements(AchievementCategory(_random.Next(0, 4))); }},
        {"MainQuestAchievementPanel", Screens::MainQuest.Open},
        {"TavernBookPanel", Screens::TavernBook.Open},
        {"BattlePassPanel", Screens::BattlePass.Open},
        {"EventsPanel", Screens::Events.Open},
        {"NewsPanel", Screens::News.Open},
        {"MailboxPanel", Screens::Mail.Open},
        {"AccountPanel", Screens::Account.Open},
        {"ProfilePanel", [] { Screens::Profile(PlayerAccount().Id, false); }},
        {"SettingsPanel", Screens::Settings.Open},
        {"RotatingStorePanel", Screens::Store.Open},
        {"RedeemCodePanel", Screens::RedeemCode.Open},
        {"AllianceSearchPanel", Screens::AllianceSearch.Open},
        {"AlliancePanel", Screens::Alliance.Open},
        {"AllianceRaidMapPanel", [&] { RideToRaid(); }},
        {"AllianceHallHudPanel", [&] { FindAlliance(), Screens::AllianceHall(); }},
        {"EmblemEditorPanel",
         [&] {
             FindAlliance(), Screens::Alliance(), Wait(1);
             TapInTurn({"AlliancePanel/_emblemEditor"});
         }},
    };
    for (const ScheduledEventData* event : ClientScheduledEventUtility::RunningEvents())
        if (event->_eventCardLinkType == EventCardLinkType::WorldContribution)
            ways.emplace_back("ContributionEventPanel", [=] { Screens::OneEvent(event); });
        else if (event->_eventCardLinkType == EventCardLinkType::CombatSequence) {
            // These copy the event's pointer, because the loop variable is gone by the time a way
            // is opened. Several events may share a panel name and thus a count; chance decides
            // between them.
            ways.emplace_back("BattleSequenceEventPanel", [=] { Screens::OneEvent(event); });
            if (event->_eventLeaderboard)
                ways.emplace_back("LeaderboardEventPanel", [=, this] {
                    Screens::OneEvent(event), Wait(1);
                    TapInTurn({"BattleSequenceEventPanel/_leaderboardButton"});
                });
        }
    std::vector<int> visits;
    // Up to 19 is added by chance, so that the order varies: 12 visits and 3 make 15 and win over
    // 5 visits and 14. A place that is 20 or more visits ahead of another can't be chosen. Looking
    // up a name also makes an entry of 0, so the list that Main prints shows untouched places too.
    for (const auto& [panel, open] : ways)
        visits.push_back(Visits[panel] + _random.Next(0, 20));
    const auto& [panel, open] = ways[size_t(std::ranges::min_element(visits) - visits.begin())];
    Note(Format("sets out for {0}", panel));
    open();
    Wait(1);
    FightHere();
}

/// Its battles open one door after another.
void Monkey::GoOnWithStory() {
    Note("goes on with the story");
    Screens::CampaignBattle(CampaignUtility::GetHighestAvailableBattle(PlayerAccount()));
    Wait(1);
    FightHere();
}

/// If the map shows a battle.
void Monkey::FightHere() {
    if (Robot::CanTap("CampaignPanelCombo/_fightButton")) {
        Robot::Tap("CampaignPanelCombo/_fightButton");
        Wait(1);
        March();
    }
}

static void FellNearbyEnemies() {
    // Enemies fall only when one of the player's units has come closer than 5; those farther off
    // live on, so the squad still has to cross the battlefield.
    const float NEAR = 5;
    const auto* units = ServiceLocator::Get<UnitManager>();
    for (Unit* enemy : units->Units())
        if (!enemy->PlayerControlled && enemy->IsAlive() && std::ranges::any_of(units->PlayerUnits(), [&](const Unit* unit) {
                return glm::distance(unit->Position(), enemy->Position()) < NEAR;
            }))
            enemy->Die();
}

/// He leaves it to auto-play.
void Monkey::SeeBattleThrough(bool isEasy) {
    Note("sees the battle through");
    Player player;
    // Each turn waits at least a second, so he stays for 200 seconds or more. Running out of turns
    // isn't a complaint: Play calls FindHome next, which gives the battle up.
    for (int tries = 0; tries < 200 && Robot::Find("CombatHudPanel") && !Device::IsQuitting(); tries++) {
        if (Robot::CanTap("CombatHudPanel/_closeButton"))
            Robot::Tap("CombatHudPanel/_closeButton");
        // The button is a toggle, so tapping it while it is on would turn auto-play off again.
        if (Robot::CanTap("CombatHudPanel/_autoButton") && !Robot::At<Toggle>("CombatHudPanel/_autoButton").IsOn())
            Robot::Tap("CombatHudPanel/_autoButton");
        player.Act();
        // An easy battle is helped along; in any other there is one chance in 80 per turn that he
        // leaves the game in the middle of it.
        if (isEasy)
            FellNearbyEnemies();
        else if (_random.Next(0, 80) == 0)
            LeaveForAWhile();
        Wait(1);
    }
}

/// By the buttons that a patient player knows and by the back key; out of a battle by giving it up.
bool Monkey::FindHome() {
    Note("looks for the way home");
    Player player;
    // At least 300 seconds, at half a second each. Home is checked before anything is pressed, so
    // the back key isn't used on home itself.
    for (int tries = 0; tries < 600 && !Device::IsQuitting(); tries++) {
        if (Player::IsAtHome())
            return true;
        if (Robot::CanTap("NameYourselfPanel/_editUsernameInputField"))  // what he wrote may not be taken
            Robot::Type("NameYourselfPanel/_editUsernameInputField", Format("Tapper_{0}", _random.Next(0, 1000)));
        player.Act();
        // Quitting a battle comes before the back key and needs the confirmation, which may take a
        // moment to appear.
        if (Robot::CanTap("CombatHudPanel/_quitButton")) {
            Robot::Tap("CombatHudPanel/_quitButton");
            Wait(0.5f);
            if (Robot::CanTap("ConfirmYesNoPanel/_yesButton"))
                Robot::Tap("ConfirmYesNoPanel/_yesButton");
        } else if (Robot::CanTap("DailyDungeonBuffWindow/_cards")) {  // the way out is behind the next door
            // The next floor can't be entered until a card is chosen, so the first turn takes a
            // card and a later one goes on.
            const bool hasChosen = Robot::At<Button>("DailyDungeonBuffWindow/_nextFloor").Interactable();
            Robot::Tap(hasChosen ? "DailyDungeonBuffWindow/_nextFloor" : "DailyDungeonBuffWindow/_cards");
        } else
            Robot::PressKey(Key::Escape);
        Wait(0.5f);
    }
    // A quitting game is no fault of the way; Play launches it again when it gets false.
    if (!Device::IsQuitting())
        Complain("No way home; " + Player::Sees());
    return false;
}

void Monkey::CompareAccounts() {
    if (KeptFight::IsKept())  // it may be counted unheard, until the game reports it again
        return;
    Await(ServiceLocator::Get<AccountManager>()->RefreshDailyAchievements(false));  // not every answer tells of the account
    Wait(0.1f);                                                                     // until it has caught up with lost ones
    // Compared as text, so the order of the fields and the form of the numbers have to agree as
    // well.
    const std::string here = ToJson(PlayerAccount()), there = _game.StoredAccount();
    if (here == there)
        return;
    // Shows 120 characters before the difference and 80 from there: a difference at 500 gives 380
    // to 579. Near the start, at 50, min keeps the unsigned subtraction from wrapping and from is
    // 0. It can't lie beyond the end of either text, so substr doesn't throw.
    const size_t differs = size_t(std::ranges::mismatch(here, there).in1 - here.begin()),
                 from = differs - std::min(differs, size_t(120));
    Complain("The accounts differ.\n  client: " + here.substr(from, 200) + "\n  server: " + there.substr(from, 200));
}

void Monkey::Complain(std::string_view what) {
    // The log's sink calls this too, on whichever thread logs, while Note may be changing the
    // deeds.
    std::scoped_lock lock(_logging);
    std::string& complaint = _complaints.emplace_back(what);
    for (const std::string& deed : _lastDeeds)
        complaint += "\n    " + deed;
}

void Monkey::Note(std::string deed) {
    std::scoped_lock lock(_logging);
    _lastDeeds.push_back(std::move(deed));
    // The twenty-first deed pushes out the oldest, so a complaint lists the latest 20 in order.
    if (_lastDeeds.size() > DEEDS_IN_A_COMPLAINT)
        _lastDeeds.pop_front();
}

/// Half of them where something stands that can be hit.
Vec2 Monkey::AnyPixel() {
    const int width = Canvas::Screen().PixelWidth(), height = Canvas::Screen().PixelHeight();
    std::vector<Vec2> things;
    // Without a camera, or with nothing in view, it falls back to any pixel of the screen. Points
    // behind the camera are projected as well, hence the test that z is above 0.
    if (const Camera* camera = Camera::Live(); camera && _random.Next(0, 2))
        for (const Collider* thing : Collider::All())
            if (const Vec3 at = camera->WorldToScreen(thing->WorldBounds().Center());
                at.z > 0 && at.x >= 0 && at.y >= 0 && at.x < float(width) && at.y < float(height))
                things.emplace_back(at);
    if (!things.empty())
        return things[size_t(_random.Next(0, int(things.size())))];
    // Drawn in a statement of its own, before y, so that the same seed gives the same place.
    const float x = float(_random.Next(0, width));
    return {x, float(_random.Next(0, height))};
}
