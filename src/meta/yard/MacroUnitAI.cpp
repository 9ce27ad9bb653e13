/*
 * Runs one character's stay as a state machine driven by OnFrame. From Spawned it walks to a free
 * spot, rests there in AtLocation with spells of Emoting, and moves on until its lifetime is over;
 * then it heads for an exit and asks to be despawned. Walking is handed to the unit's own state
 * machine through a MoveCommand, which UpdateWalk polls for its end. Methods that choose a
 * direction only set _wantedYaw, and Turn carries it out bit by bit while the character rests.
 * Initialize has to come first, as the rest relies on the unit and the locators.
 */
#include "meta/yard/MacroUnitAI.h"
#include "assets/RandomUtility.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitCommand.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/render/Camera.h"
#include "meta/yard/MacroLocator.h"
#include "meta/yard/MacroUnitManagerBaseScript.h"
#include "model/data/ListUtility.h"
#include "model/units/MacroStateAIData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

FIELDS(MacroUnitAI)

static constexpr std::string_view TALKING = "Talk";
static constexpr float EMOTE_TIME = 2;     // seconds
static constexpr float TURN_SPEED = 200;   // degrees a second
static constexpr float MOST_AVERTED = 65;  // degrees: as on a stage, nobody turns his back to the player

// The angle about the vertical axis: 0 along +Z, 90 along +X. Height plays no part.
static float YawOf(Vec3 way) { return glm::degrees(std::atan2(way.x, way.z)); }
static float YawOf(Quat rotation) { return YawOf(rotation * Vec3(0, 0, 1)); }
// The result lies between -180 and 180, so the turn goes the short way: from 350 to 10 gives 20,
// not -340.
static float ShortestTurn(float from, float to) { return std::remainder(to - from, 360.f); }
// Empty for a missing spot as well as for one without navmesh close by, so callers need just one
// check.
static std::optional<Vec3> GroundAt(const Locator* spot) {
    return spot ? NavMesh::SamplePosition(spot->Position(), 1) : std::nullopt;
}

void MacroUnitAI::Initialize(::Unit* unit, LocatorSet* sceneLocators, std::vector<std::string> validLocatorIds) {
    _unit = unit;
    _sceneLocator = sceneLocators;
    _validLocatorIds = std::move(validLocatorIds);
    ServiceLocator::Populate(_speechBubbleManager, _unitManager);
    _lifetime = Behaviour()._totalLifetime;
}

const MacroStateAIData& MacroUnitAI::Behaviour() const { return *_unit->UnitData->_homesScreenAI; }
Locator* MacroUnitAI::CurrentLocator() const { return _currentLocator.Get(); }

void MacroUnitAI::OnFrame() {
    // Counts in every state but is compared only in UpdateAtLocation, so time that runs out during
    // a walk, an emote or a conversation takes effect at the next rest.
    _lifetimeTimer += Time::Delta();
    if (_currentState == AIState::Spawned)
        GotoNextWaypointOrExit();
    else if (_currentState == AIState::Moving || _currentState == AIState::Exiting)
        UpdateWalk();
    else
        UpdateAtRest();
}

void MacroUnitAI::UpdateWalk() {
    if (!_moveCommand || !_moveCommand->IsComplete)
        return;
    // Even a canceled walk to the exit ends in the despawn request, so nobody gets stuck on the
    // way out.
    if (_currentState == AIState::Exiting)
        return OnReadyToDespawn.Invoke(this);
    if (std::exchange(_moveCommand, nullptr)->IsCanceled)
        return GotoNextWaypointOrExit();
    _currentState = AIState::AtLocation;
    _wantedYaw = YawOf(_currentLocator->Rotation());
    ResetEmoteTimer();
}

void MacroUnitAI::UpdateAtRest() {
    Turn();
    if (_currentState == AIState::Emoting)
        _emoteTimer += Time::Delta();
    // A conversation comes before UpdateAtLocation, so nobody walks off or starts an idle emote in
    // the middle of it.
    if (IsSpeaking())
        TakePartInConversation();
    else if (_currentState == AIState::AtLocation)
        UpdateAtLocation();
    else if (_emoteTimer > EMOTE_TIME) {
        ResetEmoteTimer();
        _currentState = AIState::AtLocation;
    }
}

void MacroUnitAI::UpdateAtLocation() {
    if (_lifetimeTimer > _lifetime)
        return StartExit();
    _nextWayPointTimer += Time::Delta();
    if (_nextWayPointTimer > _nextWayPointTime)
        return GotoNextWaypointOrExit();
    _emoteTimer += Time::Delta();
    if (_emoteTimer > _emoteTime) {
        // _emoteTimer serves twice: here for the wait before an emote, in Emoting for its length.
        // With an _emoteTime of 5 the character idles for 5 seconds, then emotes for 2. The reset
        // comes before the draw, so that a draw without result starts a new wait.
        ResetEmoteTimer();
        PlayRandomEmote();
    }
}

bool MacroUnitAI::GotoNextWaypoint() {
    Locator* spot = GetRandomUnoccupiedLocator();
    if (!spot)
        return false;
    const std::optional<Vec3> point = GroundAt(spot);
    if (!point) {
        Log::Error("locator is not on navmesh " + spot->Owner().Name());
        return false;
    }
    WalkTo(spot, *point, true);
    _currentState = AIState::Moving;
    // Set on departure, but the timer only runs at the spot, so the walk doesn't shorten the stay.
    ResetWaypointTimer();
    return true;
}

void MacroUnitAI::GotoNextWaypointOrExit() {
    if (!GotoNextWaypoint())
        StartExit();
}

void MacroUnitAI::StartExit() {
    // An old command that is already complete would otherwise pass for the finished walk to the
    // exit.
    _moveCommand = nullptr;
    _currentState = AIState::Exiting;
    Locator* exit = nullptr;
    _sceneLocator->TryGetRandomLocator(MacroUnitManagerBaseScript::EXIT, 0, exit);
    if (const std::optional<Vec3> point = GroundAt(exit))
        WalkTo(exit, *point, false);
    else
        OnReadyToDespawn.Invoke(this);
}

void MacroUnitAI::WalkTo(Locator* locator, Vec3 point, bool checkOccupied) {
    _currentLocator = locator;
    _moveCommand = std::make_shared<MoveCommand>();
    _moveCommand->TargetDestination = point;
    _moveCommand->CheckDestinationOccupiedOnUpdate = checkOccupied;
    _unit->UnitAnimationController()->ResetAnimation();
    _unit->StateMachine->GetState<MoveToTargetState>()->EnterMoveState(_moveCommand);
}

void MacroUnitAI::WarpToIdleState(Locator* locator) {
    if (!locator)
        locator = GetRandomUnoccupiedLocator();
    const std::optional<Vec3> point = GroundAt(locator);
    // Position and state stay as they were, and a character still in Spawned then looks for a spot
    // on foot in OnFrame.
    if (!point)
        return;
    _currentLocator = locator;
    _currentState = AIState::AtLocation;
    Owner().SetPosition(*point);
    Owner().SetRotation(locator->Rotation());
    // Without this, Turn would swing the character back to the direction it wanted before.
    _wantedYaw = YawOf(locator->Rotation());
    ResetWaypointTimer();
    ResetEmoteTimer();
}

std::vector<Locator*> MacroUnitAI::GetUnoccupiedLocators() const {
    std::vector<Locator*> free;
    for (const std::string& tag : _validLocatorIds)
        for (const Ref<Locator>& locator : (*_sceneLocator)[tag])
            if (!_unitManager->IsOccupied(locator->Position(), _unit.Get()))
                free.push_back(locator.Get());
    return free;
}

Locator* MacroUnitAI::GetRandomUnoccupiedLocator() const { return ListUtility::GetRandom(GetUnoccupiedLocators()); }

void MacroUnitAI::ResetWaypointTimer() {
    _nextWayPointTimer = 0;
    _nextWayPointTime = RandomUtility::RandomInRange({Behaviour()._locationTimeMin, Behaviour()._locationTimeMax});
}

void MacroUnitAI::ResetEmoteTimer() {
    _emoteTimer = 0;
    _emoteTime = RandomUtility::RandomInRange({Behaviour()._idleTimeMin, Behaviour()._idleTimeMax});
}

float MacroUnitAI::YawTowardsPlayer() const {
    const Camera* camera = Camera::Live();
    return camera ? YawOf(camera->Owner().Position() - _unit->Position()) : _wantedYaw;
}

void MacroUnitAI::LookAtPlayer() { _wantedYaw = YawTowardsPlayer(); }

void MacroUnitAI::LookAt(const ::Unit& other) {
    float front = YawTowardsPlayer();
    // With the player at 0 degrees, a neighbour at 120 is only followed as far as 65, while one at
    // -30 is faced directly. The sum may pass 180, which ShortestTurn evens out in Turn.
    _wantedYaw =
        front + std::clamp(ShortestTurn(front, YawOf(other.Position() - _unit->Position())), -MOST_AVERTED, MOST_AVERTED);
}

void MacroUnitAI::Turn() {
    float yaw = YawOf(Owner().Rotation()), step = TURN_SPEED * Time::Delta();
    // The clamp keeps a step from passing the goal: at 0.02 seconds a frame a step is 4 degrees,
    // so a turn of 10 is done as 4, 4 and 2.
    if (float left = ShortestTurn(yaw, _wantedYaw); std::abs(left) > 0.1f)
        Owner().SetRotation(Turned({0, yaw + std::clamp(left, -step, step), 0}));
}

bool MacroUnitAI::IsSpeaking() const {
    auto* conversation = _speechBubbleManager->CurrentConversation();
    return conversation && conversation->IsParticipant(_unit.Get());
}

/// Listeners turn to the speaker, and the speaker to one of them, or to the player when there is none.
void MacroUnitAI::TakePartInConversation() {
    // There has to be a conversation: UpdateAtRest comes here only after IsSpeaking has found one.
    const auto& conversation = *_speechBubbleManager->CurrentConversation();
    if (!conversation.CurrentSpeaker)
        return;
    if (conversation.CurrentSpeaker != _unit)
        return LookAt(*conversation.CurrentSpeaker);
    auto listener = std::ranges::find_if(conversation.Speakers, [&](auto& part) { return part.second && part.second != _unit; });
    if (listener != conversation.Speakers.end())
        LookAt(*listener->second);
    else
        LookAtPlayer();
    // Triggered again only when the last animation has ended; otherwise talking would start anew
    // each frame.
    if (!_unit->UnitAnimationController()->IsPlaying())
        _unit->UnitAnimationController()->SetTrigger(TALKING);
}

const MacroUnitManagerBaseScript& MacroUnitAI::Driver() const {
    return *_sceneLocator->Owner().GetInParents<MacroUnitManagerBaseScript>();
}

std::vector<Ref<Unit>> MacroUnitAI::GetConversationUnits() const {
    std::vector<Ref<::Unit>> units;
    for (const Ref<MacroUnitAI>& character : Driver().Characters())
        if (character->_currentState != AIState::Exiting)
            units.push_back(character->_unit);
    return units;
}

void MacroUnitAI::PlayRandomEmote() {
    auto* spot = dynamic_cast<const MacroLocator*>(CurrentLocator());
    StringIntDictionary emotes;
    if (!spot || spot->AllowOtherEmotes)
        emotes = Behaviour()._animationEmotes;
    // Where both name an emote, the spot's weight wins: a character's 10 and a spot's 3 give 3.
    if (spot)
        for (auto& [emote, weight] : spot->LocationEmotes)
            emotes[emote] = weight;
    PlayRandomEmote(emotes);
}

void MacroUnitAI::PlayRandomEmote(const StringIntDictionary& emotes) {
    const std::vector<StringIntDictionary::Entry> pool(emotes.begin(), emotes.end());
    size_t drawn = ListUtility::DrawByWeight(pool, &StringIntDictionary::Entry::second);
    // The end index means that nothing was drawn, as from an empty pool; the state then stays as
    // it is.
    if (drawn == pool.size())
        return;
    const std::string& emote = pool[drawn].first;
    if (emote == SPEECH_BUBBLE_EMOTE) {
        if (!Behaviour()._canSpeechBubble)
            return;
        _speechBubbleManager->PlayConversationByTag(Driver().TalkTag(), nullptr, GetConversationUnits());
    } else {
        _unit->UnitAnimationController()->SetTrigger(emote);
        if (auto* spot = dynamic_cast<const MacroLocator*>(CurrentLocator()); spot && spot->LocationEmotes.Contains(emote))
            _wantedYaw = YawOf(spot->Rotation());  // hands are warmed at the fire, not at a neighbour
    }
    _emoteTimer = 0;
    _currentState = AIState::Emoting;
}

void MacroUnitAI::OnTap() {
    // A tap counts in AtLocation, or during an emote outside a conversation; who is walking
    // ignores it.
    if (_currentState != AIState::AtLocation && (_currentState != AIState::Emoting || IsSpeaking()))
        return;
    PlayRandomEmote(Behaviour()._onTapEmotes);
    // Comes after the emote, which may have turned the character towards its spot.
    LookAtPlayer();
    auto percent = [] { return Random::Default().Next(0, 10000) / 100; };
    if (!Behaviour()._canSpeechBubble || percent() >= 25)
        return;
    // A second draw, made for about a quarter of the taps if speech is allowed: 69 still gives
    // HomeTap, 70 to 94 HomeTapRare, and 95 upwards HomeTapUltra.
    int rarity = percent();
    const char* tag = rarity < 70 ? "HomeTap" : rarity < 95 ? "HomeTapRare" : "HomeTapUltra";
    _speechBubbleManager->PlayConversationByTag(tag, _unit.Get());
}
