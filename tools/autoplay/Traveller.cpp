/*
 * Leads the game to a wanted control by running its frames, letting the Player answer whatever
 * comes between, and then taps it. The waiting goes through WaitUntil, which also shows new panels
 * to Look, if that is set. What can't be reached or found ends in a runtime_error.
 */
#include "tools/autoplay/Traveller.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/device/Device.h"
#include "engine/http/Http.h"
#include "engine/scene/Scene.h"
#include "model/characters/Character.h"
#include <ctime>
#include <thread>

// By the clock on the wall, for waits that use too little processor time to exhaust _patience.
static constexpr std::chrono::minutes LONGEST_WAIT(5);

/// The server's answers and the loading take none of the game's time, which runs far ahead of the clock.
void Traveller::Pass(double seconds, double step) {
    // The half makes a quotient such as 2.9999 count as 3 steps. Each step is one frame of that
    // length, then frames of no length until tasks and requests are done.
    for (int steps = ToInt(seconds / step + 0.5); steps > 0; steps--)
        for (Frame::Run(step); Tasks::IsWorking() || Http::IsBusy(); Frame::Run(0))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

/// For what has no name of its own.
void Traveller::TapMiddle(const Widget& widget) {
    if (!Canvas::Screen().CanReach(widget))
        throw std::runtime_error(widget.Path() + " can't be tapped");
    const Vec2 pixel = Canvas::Screen().PixelOf(widget);
    // Down and up need a frame each, so that the game sees both.
    Input::TouchDown(0, pixel);
    Frame::Run(STEP);
    Input::TouchUp(0, pixel);
    Frame::Run(STEP);
}

void Traveller::TapInFirstRow(std::string_view list, std::string_view name) {
    for (const Button* button : Robot::At(list).Owner().GetAllInChildren<Button>())
        if (button->Owner().Name() == name)
            return TapMiddle(*button->Owner().Get<Widget>());
    throw std::runtime_error(Format("{0} has no {1}", list, name));
}

/// Whatever comes between is answered.
void Traveller::WaitUntil(std::string_view what, const std::function<bool()>& isThere) {
    using Watch = std::chrono::steady_clock;
    const std::clock_t spent = std::clock() + _patience * CLOCKS_PER_SEC;
    // Looking comes before the check and before Act, which might tap a new panel away. The limits
    // count only if the goal is still not there.
    for (const auto latest = Watch::now() + LONGEST_WAIT; LookAtNewPanels(), !isThere(); Pass(STEP)) {
        if (std::clock() > spent || Watch::now() > latest || Device::IsQuitting())
            throw std::runtime_error(Format("There is no way to {0}; {1}", what, Player::Sees()));
        _player.Act();
    }
}

/// It must stay within reach for a moment: a reward or a tutorial may be about to cover it.
void Traveller::WaitFor(std::string_view place) {
    const int MOMENT = 5;
    int steps = 0;
    // Counts checks in a row: within reach three times, then covered once, it needs five more.
    WaitUntil(place, [&] { return (steps = Robot::CanTap(place) ? steps + 1 : 0) == MOMENT; });
}

void Traveller::Tap(std::string_view place) {
    WaitFor(place);
    Robot::Tap(place);
}

void Traveller::TapCard(std::string_view list, const std::string& hero) {
    WaitFor(list);
    for (CharacterSlotButton* card : Robot::At(list).Owner().GetAllInChildren<CharacterSlotButton>())
        if (card->CurrentCharacter() && card->CurrentCharacter()->UnitDataID == hero)
            return TapMiddle(*card->Owner().Get<Widget>());
    throw std::runtime_error(Format("{0} has no card of {1}", list, hero));
}

// The name is noted before the frames run, so each is looked at once.
void Traveller::LookOnce(const std::string& name) {
    if (!Look || !_seen.insert(name).second)
        return;
    Pass(1);
    Look(name);
}

void Traveller::LookAtNewPanels() {
    if (!Look)
        return;
    for (const Widget* panel : Canvas::Screen().Widgets()) {
        std::string name = panel->Owner().Name();
        if (name == "StoryDialogWindow")
            name += " " + Robot::At<Text>("StoryDialogWindow/_titleText").Value();
        // One new panel a call, as LookOnce runs frames that may change the list; the others
        // follow in later rounds.
        if (!_seen.contains(name))
            return LookOnce(name);
    }
}
