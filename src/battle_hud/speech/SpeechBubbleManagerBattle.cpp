#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/CombatFeedback.h"
#include "model/battle/BattleData.h"
#include "model/battle/DungeonSectionData.h"
#include "model/campaign/CampaignUtility.h"
#include "services/GameStateManager.h"

void SpeechBubbleManager::ListenToBattles() {
    _battleState = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    _battleState->OnBattleActive.AddListener(this, &SpeechBubbleManager::OnBattleStarted);
    _battleState->OnBattleComplete.AddListener(this, &SpeechBubbleManager::OnBattleComplete);
    _unitManager->OnUnitDeath.AddListener(this, &SpeechBubbleManager::OnUnitDeath);
    ServiceLocator::Get<EncounterManager>()->OnCombatStarted.AddListener(this, &SpeechBubbleManager::OnCombatStarted);
    ServiceLocator::Get<CombatFeedback>()->OnConversation.AddListener(this, &SpeechBubbleManager::OnConversationWanted);
}

const BattleData* SpeechBubbleManager::CurrentBattle() const { return _battleState ? _battleState->BattleData() : nullptr; }

/// One in which the heroes speak of their own accord.
bool SpeechBubbleManager::IsValidBattle() const {
    return CurrentBattle() && _battleState->BattleType() != BattleType::PvPArena &&
           _battleState->BattleType() != BattleType::FirstTime;
}

bool SpeechBubbleManager::IsFirstAttempt() const {
    return IsValidBattle() && !CampaignUtility::IsBattleComplete(*_accountManager->UserAccount(), CurrentBattle());
}

bool SpeechBubbleManager::IsSilenced() const {
    return _battleState->Active() && _accountManager->UserPrefs()->HideCombatSpeechBubbles;
}

bool SpeechBubbleManager::FitsBattle(const ConversationData& conversation, const BattleData* battleData) const {
    if (!battleData || conversation._battleData._guid.empty())
        return true;
    return IsValidBattle() && conversation._battleData._guid == battleData->_guid &&
           !std::ranges::count(_alreadyPlayedThisBattle, &conversation);
}

void SpeechBubbleManager::PlayInBattle(DialogEvent dialogEvent, Unit* eventUnit) {
    if (dialogEvent != DialogEvent::None && IsValidBattle())
        PlayConversation(dialogEvent, CurrentBattle(), eventUnit);
}

void SpeechBubbleManager::OnBattleStarted() {
    _alreadyPlayedThisBattle.clear();
    if (!CurrentBattle()->_suppressEncounterStartConversations)
        PlayInBattle(DialogEvent::CombatSpawn);
}

/// These two signals forget their listeners after each battle and phase.
void SpeechBubbleManager::OnCombatStarted() {
    auto* encounters = ServiceLocator::Get<EncounterManager>();
    encounters->OnEncounterEnded.AddListener(this, &SpeechBubbleManager::OnEncounterEnd);
    encounters->OnEncounterStarted.AddListener(this, &SpeechBubbleManager::OnEncounterStarted);
}

static const DungeonSectionData* RoomOf(const Encounter* encounter) {
    const DungeonSection* section = encounter ? encounter->DungeonSection() : nullptr;
    return section ? section->Data : nullptr;
}

void SpeechBubbleManager::OnEncounterStarted(Encounter* encounter) {
    if (const DungeonSectionData* room = RoomOf(encounter))
        PlayInBattle(room->_triggerDialogOnEncounterStart);
}

void SpeechBubbleManager::OnEncounterEnd(Encounter* encounter, bool finalEncounter) {
    const DungeonSectionData* room = RoomOf(encounter);
    if (room && !finalEncounter && Random::Cosmetic().NextDouble() <= _roomClearDialogChance)
        PlayInBattle(room->_triggerDialogOnEncounterEnd);
}

void SpeechBubbleManager::OnUnitDeath(Unit* unit) {
    if (unit->IsCharacter)
        PlayInBattle(DialogEvent::CombatDeath, unit);
}

void SpeechBubbleManager::OnBattleComplete() {
    if (_battleState->BattleResult && _battleState->BattleResult->Result > BattleProgressState::NotCompleted)
        PlayInBattle(DialogEvent::CombatVictory);
}

void SpeechBubbleManager::TestBattleConversation(DialogEvent dialogEvent) {
    auto* manager = ServiceLocator::Get<SpeechBubbleManager>();
    manager->PlayConversation(dialogEvent, manager->CurrentBattle(), nullptr);
}
