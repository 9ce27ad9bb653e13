#include "tools/autoplay/Monkey.h"
#include "account/PlayerAccount.h"
#include "engine/base/Json.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/data/Records.h"
#include "tests/server/TestServer.h"
#include "tools/autoplay/Player.h"
#include "ui/Screens.h"

static constexpr double STEP = 1 / 30.0;
static constexpr float PULL = 0.27f;  // seconds
static constexpr int DEEDS_BETWEEN_WAYS_HOME = 250;
static constexpr size_t DEEDS_IN_A_COMPLAINT = 8;

static std::vector<const Widget*> ReachableControls() {
    Canvas::Screen().LayoutNow();
    std::vector<const Widget*> controls;
    for (const Selectable* control : Canvas::Screen().Owner().GetAllInChildren<Selectable>())
        if (const Widget* widget = control->Owner().Get<Widget>();
            widget && control->Interactable() && Canvas::Screen().CanReach(*widget))
            controls.push_back(widget);
    return controls;
}

static std::string PanelOf(const Widget& widget) {
    const Object* panel = &widget.Owner();
    while (panel->Parent() != &Canvas::Screen().Owner())
        panel = panel->Parent();
    return panel->Name();
}

Monkey::Monkey(int seed)
    : _game(seed)
    , _random(seed) {
    Random::Unseeded() = Random(seed);
    _sinkBefore = Log::SetSink([this](Log::Level level, std::string_view line) {
        const bool isOfProvider = line.find("Facebook") != line.npos;  // a desktop has none
        if (level == Log::Level::Error && !isOfProvider && (!_expectsErrors || line.starts_with("Exception in")))
            Complain(line);
    });
}

Monkey::~Monkey() { Log::SetSink(_sinkBefore); }

std::vector<std::string> Monkey::Play(int deeds) {
    SetOut();
    for (int deed = 1; deed <= deeds; deed++) {
        const int luck = _random.Next(0, 100);
        if (luck < 6)
            DoSomethingWhile(luck < 2 ? Fault::Slow : luck < 4 ? Fault::Refused : Fault::CutLine);
        else
            DoSomething();
        Wait(float(_random.Next(0, 6)) / 10);
        if (Device::IsQuitting())
            Launch();
        if (deed % DEEDS_BETWEEN_WAYS_HOME == 0 || deed == deeds) {
            const int whim = _random.Next(0, 6);
            if (whim < 3)
                SeeBattleThrough();
            if (whim == 5 || !FindHome())
                Launch();  // whatever he was doing
            CompareAccounts();
            SetOut();
        }
    }
    std::scoped_lock lock(_logging);
    return _complaints;
}

void Monkey::Launch() {
    Note("starts the game");
    _game.Launch();
}

void Monkey::DoSomething() {
    const int luck = _random.Next(0, 100);
    const std::vector<const Widget*> controls = ReachableControls();
    if (luck < 78 && !controls.empty()) {
        const Widget& control = *controls[size_t(_random.Next(0, int(controls.size())))];
        const Vec2 pixel = Canvas::Screen().PixelOf(control);
        const bool isPulled = luck < 8;
        Visits[PanelOf(control)]++;
        Note((isPulled ? "pulls " : "taps ") + control.Path());
        Robot::Swipe(pixel, isPulled ? AnyPixel() : pixel, isPulled ? PULL : 0);
    } else if (luck < 96) {
        const Vec2 from = AnyPixel(), to = luck % 2 ? from : AnyPixel();
        Note(Format("swipes from {0:N0} {1:N0} to {2:N0} {3:N0}", from.x, from.y, to.x, to.y));
        Robot::Swipe(from, to, from == to ? 0 : PULL);
    } else {
        Note("presses the back key");
        Robot::PressKey(Key::Escape);
    }
}

/// While an answer is late he goes on tapping. A refusal and a lost reply may be logged.
void Monkey::DoSomethingWhile(Fault::Kind fault) {
    const int status = _random.Next(0, 2) ? 400 : 500;
    Note(fault == Fault::Slow      ? "the server is slow"
         : fault == Fault::CutLine ? "the server's replies are lost"
                                   : Format("the server refuses with {0}", status));
    _expectsErrors = fault != Fault::Slow;
    _game.Servers.Set({.What = fault, .Path = "/api/", .Seconds = 60, .Status = status});
    for (int deeds = fault == Fault::Slow ? 5 : 1; deeds > 0 && !Device::IsQuitting(); deeds--)
        DoSomething();
    if (fault != Fault::Slow)
        Wait(0.5f);
    _game.Servers.Set({});
    Note("the server is well again");
    Wait(0.1f);
    _expectsErrors = false;
}

void Monkey::Wait(float seconds) {
    const double end = Time::Unscaled() + double(seconds);
    RunFramesUntil([&] { return Device::IsQuitting() || (Time::Unscaled() >= end && !Http::IsBusy() && !Tasks::IsWorking()); },
                   STEP);
}

/// For a battle of any campaign, by the way that an item's sources offer. Chance alone would rarely get beyond the first ones.
void Monkey::SetOut() {
    std::vector<const BattleData*> battles;
    for (const CampaignData* campaign : AllRecords<CampaignData>())
        for (const WorldData* world : campaign->_worlds)
            battles.insert(battles.end(), world->_battles.begin(), world->_battles.end());
    const BattleData* battle = battles[size_t(_random.Next(0, int(battles.size())))];
    Note("sets out for " + battle->_name);
    Screens::CampaignBattle(battle);
    for (std::string_view button :
         {"CampaignPanelCombo/_fightButton", "RaidConfigPanel/_autoslotBtn", "RaidConfigPanel/_goBtn"}) {
        Wait(1);
        if (Robot::CanTap(button))
            Robot::Tap(button);
    }
}

/// He leaves it to auto-play.
void Monkey::SeeBattleThrough() {
    Note("sees the battle through");
    Player player;
    for (int tries = 0; tries < 200 && Robot::Find("CombatHudPanel") && !Device::IsQuitting(); tries++) {
        if (Robot::CanTap("CombatHudPanel/_closeButton"))
            Robot::Tap("CombatHudPanel/_closeButton");
        if (Robot::CanTap("CombatHudPanel/_autoButton") && !Robot::At<Toggle>("CombatHudPanel/_autoButton").IsOn())
            Robot::Tap("CombatHudPanel/_autoButton");
        player.Act();
        Wait(1);
    }
}

/// By the buttons that a patient player knows and by the back key; out of a battle by giving it up.
bool Monkey::FindHome() {
    Note("looks for the way home");
    Player player;
    for (int tries = 0; tries < 600 && !Device::IsQuitting(); tries++) {
        if (Player::IsAtHome())
            return true;
        player.Act();
        if (Robot::CanTap("CombatHudPanel/_quitButton")) {
            Robot::Tap("CombatHudPanel/_quitButton");
            Wait(0.5f);
            if (Robot::CanTap("ConfirmYesNoPanel/_yesButton"))
                Robot::Tap("ConfirmYesNoPanel/_yesButton");
        } else
            Robot::PressKey(Key::Escape);
        Wait(0.5f);
    }
    if (!Device::IsQuitting())
        Complain("No way home; " + Player::Sees());
    return false;
}

void Monkey::CompareAccounts() {
    const std::string here = ToJson(PlayerAccount()), there = _game.StoredAccount();
    if (here == there)
        return;
    const size_t differs = size_t(std::ranges::mismatch(here, there).in1 - here.begin()),
                 from = differs - std::min(differs, size_t(120));
    Complain("The accounts differ.\n  client: " + here.substr(from, 200) + "\n  server: " + there.substr(from, 200));
}

void Monkey::Complain(std::string_view what) {
    std::scoped_lock lock(_logging);
    std::string& complaint = _complaints.emplace_back(what);
    for (const std::string& deed : _lastDeeds)
        complaint += "\n    " + deed;
}

void Monkey::Note(std::string deed) {
    std::scoped_lock lock(_logging);
    _lastDeeds.push_back(std::move(deed));
    if (_lastDeeds.size() > DEEDS_IN_A_COMPLAINT)
        _lastDeeds.pop_front();
}

Vec2 Monkey::AnyPixel() {
    const float x = float(_random.Next(0, Canvas::Screen().PixelWidth()));
    return {x, float(_random.Next(0, Canvas::Screen().PixelHeight()))};
}
