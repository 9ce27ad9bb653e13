/*
 * Meeting the condition picks a leader and starts a clock; the frame update then shows the lines
 * one by one as their times pass. Speakers are drawn at random from the player's units that fit.
 */
#include "battle/listeners/EncounterParameterFirstTimeNarrative.h"
#include "battle_hud/speech/SpeechBubblePanel.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Random.h"
#include "model/characters/CharacterClassData.h"
#include "services/ServiceLocator.h"
#include "ui/UIManager.h"

FIELDS(EncounterParameterFirstTimeNarrative, _speechBubbles)

static constexpr float BUBBLE_SECONDS = 3.5f;

static Unit* AnyPlayerUnit(const std::function<bool(Unit*)>& fits) {
    const auto units = ServiceLocator::Get<UnitManager>()->PlayerUnits().Filter(fits);
    return units.Any() ? units[Random::Cosmetic().Next(0, units.Count())] : nullptr;
}

void EncounterParameterFirstTimeNarrative::DoAction(bool conditionMet) {
    if (!conditionMet)
        return;
    // The leader is a random ranged character, or null if the player has none.
    _leaderCharacter = AnyPlayerUnit([](Unit* unit) {
        return unit->IsCharacter && unit->CharacterClassData && unit->CharacterClassData->_rangeType == ClassRangeType::Ranged;
    });
    // Meeting the condition again restarts the clock but not the index, so lines already passed do
    // not return.
    _startTime = Time::Now();
}

void EncounterParameterFirstTimeNarrative::OnFrame() {
    // Until the start time is set, the elapsed time is minus infinity and no line is due. Lines
    // must be listed by rising StartTime, since a late one holds up those behind it.
    if (_currentSpeechBubbleIndex < _speechBubbles.size() &&
        _speechBubbles[_currentSpeechBubbleIndex].StartTime < Time::Now() - _startTime)
        ShowBubble(_speechBubbles[_currentSpeechBubbleIndex++]);
}

void EncounterParameterFirstTimeNarrative::ShowBubble(const SpeechBubbleNarrative& line) const {
    auto* ui = ServiceLocator::Get<UIManager>();
    if (!ui->PanelsInstantiated())
        return;
    auto* panel = ui->Open<SpeechBubblePanel>();
    Unit* leader = _leaderCharacter.Get();
    // Other lines go to anyone but the leader. If nobody fits, no bubble appears.
    if (Unit* speaker = line.LeaderCharacter ? leader : AnyPlayerUnit([&](Unit* unit) { return unit != leader; }))
        panel->SpawnBubble(speaker, line.Dialog, BUBBLE_SECONDS);
}
