/*
 * Carries out the actions that an encounter's events ask for. Run picks the handler by action
 * type, and the handlers pass the work on to the unit manager, the encounter manager or the
 * interface. Spawned units get the encounter's level and buffs on top of their own. BeginSequence
 * and ShowTutorial share _currentSequence: the first sets it, the second hands it to the dialog
 * window or ends it.
 */
#include "assets/TagUtility.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/speech/NarrativeBoxOverlayPanel.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "model/battle/BattleData.h"
#include "model/battle/RandomManager.h"
#include "model/story/TutorialData.h"
#include "services/SceneUtility.h"
#include "services/ServiceLocator.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialUtility.h"
#include "ui/Reopen.h"

// The conversation's own data goes before the tag, which is used only where there is no data.
// Without a speech bubble manager nothing is played.
static void PlayConversation(const EncounterEventAction& action) {
    auto* speech = ServiceLocator::Get<SpeechBubbleManager>();
    if (speech && action._conversation.Data())
        speech->PlayConversation(action._conversation, nullptr);
    else if (speech)
        speech->PlayConversationByTag(action._conversationTag, nullptr);
}

/// Nothing in a battle without a screen.
static NarrativeBoxOverlayPanel* Overlay() {
    // The UIManager may be there before its panels are, so both are asked before the panel is
    // fetched.
    auto* ui = ServiceLocator::Get<UIManager>();
    return ui && ui->PanelsInstantiated() ? ui->Get<NarrativeBoxOverlayPanel>() : nullptr;
}

void Encounter::Run(const EncounterEventAction& action) {
    const std::vector<UnitWrapperData>& entries = action._spawnUnits._unitList;
    switch (action._actionType) {
    case EncounterActionType::SpawnUnits: return Spawn(action, entries, "no units spawned from spawn units action in combat ");
    case EncounterActionType::SpawnRandomUnitInList: {
        // The list must hold at least one entry: at() throws on an empty one, whatever was drawn.
        int drawn = ServiceLocator::Get<RandomManager>()->Next(RandomType::UnitSpawn, 0, int(entries.size()));
        return Spawn(action, {&entries.at(size_t(drawn)), 1},
                     "no units spawned from spawn random units in list action in combat ");
    }
    case EncounterActionType::SpawnHazard: return _encounterManager->SpawnHazard(action.LocatorTag(), action._hazard);
    case EncounterActionType::EndEncounter: return EndEncounter();
    case EncounterActionType::AttemptAbility: return AttemptAbility(action);
    case EncounterActionType::SetEncounterParameter:
        return _encounterManager->UpdateParameter(action._parameterName, action._parameterValue);
    case EncounterActionType::GiveBuffs: return GiveBuffs(action);
    case EncounterActionType::CleanseBuffs: return CleanseBuffs(action);
    case EncounterActionType::CinematicSequence: return BeginSequence(action._cinematicSequenceId);
    case EncounterActionType::ShowTutorial: return ShowTutorial();
    case EncounterActionType::PlayConversation: return PlayConversation(action);
    case EncounterActionType::ShowTutorialTextOverlay:
        if (Overlay())
            Reopen<NarrativeBoxOverlayPanel>()->ShowBubble(*action._textOverlayData);
        return;
    case EncounterActionType::HideTutorialTextOverlay:
        if (NarrativeBoxOverlayPanel* overlay = Overlay())
            overlay->Close(true);
        return;
    }
    // Every case above returns, so only a type without a case gets here.
    Log::Error("not implemented: " + MemberName(action._actionType));
}

// Works on copies, so that the entries in the encounter's data keep their own level and buffs for
// the next time. An entry of level 3 at a DifficultyLevel of 5 spawns at level 8. Its buffs are
// its own, then the battle's base buffs, then AdditionalBuffs; one that stands in two of these
// lists is passed twice.
void Encounter::Spawn(const EncounterEventAction& action, std::span<const UnitWrapperData> entries, const char* complaint) {
    std::vector<UnitWrapperData> copies;
    for (const UnitWrapperData& entry : entries) {
        std::vector<BuffData*> buffs(entry._buffs.begin(), entry._buffs.end());
        buffs.insert(buffs.end(), BattleData._encounterBaseBuffs.list.begin(), BattleData._encounterBaseBuffs.list.end());
        for (const BuffData* buff : AdditionalBuffs)
            buffs.push_back(const_cast<BuffData*>(buff));
        copies.emplace_back(entry._unit, entry._level + DifficultyLevel, entry._tier, entry._equipmentTier,
                            entry._abilityUpgradeLevel, buffs, entry._lootBox, entry._scale, nullptr);
    }
    // One flag goes with the whole group: a single entry marked as player controlled sets it for
    // all that spawn in this call.
    bool playerControlled = std::ranges::any_of(entries, &UnitWrapperData::_playerControlled);
    std::vector<Unit*> spawned = _unitManager->SpawnUnits(copies, action.LocatorTag(), nullptr, true, playerControlled);
    // Zero or less means no override, and the units are left as they were spawned.
    if (EncounterData._enemySightRangeOverride > 0)
        for (Unit* unit : spawned)
            unit->EncounterSightRangeOverride = EncounterData._enemySightRangeOverride;
    if (spawned.empty())
        Log::Error(complaint + BattleData._name);
}

// A unit tag chooses among all units and needs no director. Without a tag the action's filter
// chooses, and only then is the director asked for.
void Encounter::AttemptAbility(const EncounterEventAction& action) {
    if (action._unitTag.empty() && !HasDirectorFor("AttemptAbility"))
        return;
    auto isTagged = [&](Unit* unit) { return TagUtility::ContainsTag(unit->Tags, action._unitTag); };
    for (Unit* unit : action._unitTag.empty() ? UnitsThatPass(action._filter) : _unitManager->Units().Filter(isTagged))
        unit->AttemptAbility(&*action._ability);
}

// Each unit gets a new Buff for each entry in the list, so no two units share one. The director
// stands as the source of them all.
void Encounter::GiveBuffs(const EncounterEventAction& action) {
    if (!HasDirectorFor("GiveBuffs"))
        return;
    for (Unit* unit : UnitsThatPass(action._filter))
        for (const BuffDataReference& buff : action._buffs.list)
            unit->Buffs->TryAddBuff(std::make_shared<Buff>(EffectContext{.Source = _encounterDirector, .Target = unit}, *buff));
}

// With a list, only buffs of the listed types go; with an empty list, RemoveBuffs is called
// without naming a type. Without a director nothing is removed.
void Encounter::CleanseBuffs(const EncounterEventAction& action) {
    if (!_encounterDirector)
        return;
    for (Unit* unit : UnitsThatPass(action._filter)) {
        for (const BuffDataReference& buff : action._buffs.list)
            unit->Buffs->RemoveBuffsOfType(buff);
        if (action._buffs.list.empty())
            unit->Buffs->RemoveBuffs();
    }
}

// Looks for the sequence in the first loaded scene only. An unknown id leaves the current sequence
// as it is and sets no parameter.
void Encounter::BeginSequence(const std::string& sequenceId) {
    const auto sequences = SceneUtility::GetRootComponentsInChidren<CinematicBattleSequence>(Scenes::Loaded().front());
    const auto found = std::ranges::find(sequences, sequenceId, &CinematicBattleSequence::SequenceId);
    if (found == sequences.end())
        return;
    _currentSequence = *found;
    // The parameter changes before the sequence begins, so events that wait for its value hear of
    // it first.
    if (!_currentSequence->ParameterName().empty())
        _encounterManager->UpdateParameter(_currentSequence->ParameterName(), _currentSequence->ParameterValue());
    // Listens before the sequence begins, so that even one that completes at once is heard. The
    // comparison matters when another sequence has begun meanwhile: the end of the older one must
    // not clear the newer one.
    _currentSequence->OnCinematicComplete.AddListenerOneShot([self = Ref(this), sequence = _currentSequence] {
        if (self && self->_currentSequence == sequence)
            self->_currentSequence = nullptr;
    });
    _currentSequence->BeginSequence();
}

// With a message to show, the window takes over the running sequence. With none, the sequence is
// ended here, as no window will open to do it.
void Encounter::ShowTutorial() {
    _checkForTutorialPanelClosed = true;
    const TutorialData* tutorial = TutorialUtility::Available();
    if (tutorial && !tutorial->_storyDialogMessage.empty()) {
        auto* window = Reopen<StoryDialogWindow>();
        window->Sequence = _currentSequence;
        window->Init(tutorial);
    } else if (_currentSequence)
        _currentSequence->EndSequence();
}
