#pragma once
#include "combat/units/Unit.h"

class Locator;
class MacroUnitManagerBaseScript;
class SpeechBubbleManager;
struct MacroStateAIData;
struct MoveCommand;
struct StringIntDictionary;

/// How a character spends its time at home: it walks from one free spot to the next, waves, talks, answers a tap, and leaves by
/// the exit when its time is up. Switched off, it decides nothing.
class MacroUnitAI : public Component {
    OBJECT(MacroUnitAI, Component)
public:
    /// In place of a motion's name: starts a conversation.
    static constexpr std::string_view SPEECH_BUBBLE_EMOTE = "speech";
    enum class AIState { Spawned, Moving, Exiting, AtLocation, Emoting };

    Signal<MacroUnitAI*> OnReadyToDespawn;

    /// `validLocatorIds`: the tags of the spots where it may stand.
    void Initialize(::Unit* unit, LocatorSet* sceneLocators, std::vector<std::string> validLocatorIds);

    ::Unit* Unit() const { return &*_unit; }
    Locator* CurrentLocator() const;
    AIState CurrentState() const { return _currentState; }
    float LifeTime() const { return _lifetime; }
    void SetLifeTime(float time) { _lifetime = time; }

    /// Without a spot, to a free one; if there is none, nothing happens.
    void WarpToIdleState(Locator* locator);
    /// False if no spot is free.
    bool GotoNextWaypoint();
    void GotoNextWaypointOrExit();
    void StartExit();
    std::vector<Locator*> GetUnoccupiedLocators() const;
    Locator* GetRandomUnoccupiedLocator() const;

    /// One of its own and those of its spot.
    void PlayRandomEmote();
    void PlayRandomEmote(const StringIntDictionary& emotes);
    /// All in the same scene who aren't leaving.
    std::vector<Ref<::Unit>> GetConversationUnits() const;
    bool IsSpeaking() const;
    void OnTap();

protected:
    void OnFrame() override;

private:
    const MacroStateAIData& Behaviour() const;
    const MacroUnitManagerBaseScript& Driver() const;
    void WalkTo(Locator* locator, Vec3 point, bool checkOccupied);
    void UpdateWalk();
    void UpdateAtRest();
    void UpdateAtLocation();
    void TakePartInConversation();
    void LookAt(const ::Unit& other);
    void LookAtPlayer();
    float YawTowardsPlayer() const;
    void Turn();
    void ResetWaypointTimer();
    void ResetEmoteTimer();

    Ref<::Unit> _unit;
    UnitManager* _unitManager = nullptr;
    SpeechBubbleManager* _speechBubbleManager = nullptr;
    Ref<LocatorSet> _sceneLocator;
    Ref<Locator> _currentLocator;
    std::shared_ptr<MoveCommand> _moveCommand;
    std::vector<std::string> _validLocatorIds;
    float _nextWayPointTimer = 0, _nextWayPointTime = 0, _emoteTimer = 0, _emoteTime = 0, _lifetimeTimer = 0, _lifetime = 0;
    AIState _currentState = AIState::Spawned;
    float _wantedYaw = 0;
};
