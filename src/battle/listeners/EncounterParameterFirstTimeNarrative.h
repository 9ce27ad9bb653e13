/*
 * Keeps a list of timed lines and the progress through it, so that a condition can start the
 * sequence and later frames can carry it on.
 */
#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "model/story/ConversationData.h"

class Unit;

/// Lets the player's units say their lines, each at its time.
class EncounterParameterFirstTimeNarrative final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterFirstTimeNarrative, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;
    void OnFrame() override;

private:
    void ShowBubble(const SpeechBubbleNarrative& line) const;

    std::vector<SpeechBubbleNarrative> _speechBubbles;

    float _startTime = NEVER;
    // The next line to show; it only moves forward, at most one line a frame.
    size_t _currentSpeechBubbleIndex = 0;
    // Chosen anew each time the condition is met.
    Ref<Unit> _leaderCharacter;
};
