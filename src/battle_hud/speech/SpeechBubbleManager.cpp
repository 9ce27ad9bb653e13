/*
 * Chooses conversations for events, tags and battles, assigns units to their parts, and plays them
 * line by line. Requests are narrowed to conversations that can be cast with the units at hand,
 * and one of these is drawn at random. PlayConversation then makes it the current one, and OnFrame
 * advances it when the time of a line is over. One conversation runs at a time, held in
 * _currentConversation, and a new request is dropped unless its data allows it to cancel the old
 * one.
 */
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/TagUtility.h"
#include "battle_hud/speech/SpeechBubblePanel.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "engine/base/Sign.h"
#include "engine/base/Time.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/ListUtility.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "ui/UIManager.h"

FIELDS(SpeechBubbleManager, _timePerCharacter, _minTime, _roomClearDialogChance)
DEBUG_MEMBER(SpeechBubbleManager::TestBubble, DebugButtonAttribute("SpeechBubbles/Test Speech bubble"))
DEBUG_MEMBER(SpeechBubbleManager::TestConversation, DebugButtonAttribute("SpeechBubbles/Test Home Screen Conversation"))
DEBUG_MEMBER(SpeechBubbleManager::TestStartConversation, DebugButtonAttribute("SpeechBubbles/Test Combat Start Conversation"))
DEBUG_MEMBER(SpeechBubbleManager::TestRoomClearConversation,
             DebugButtonAttribute("SpeechBubbles/Test Combat Roomclear Conversation"))
DEBUG_MEMBER(SpeechBubbleManager::TestVictoryConversation, DebugButtonAttribute("SpeechBubbles/Test Combat Victory Conversation"))
DEBUG_MEMBER(SpeechBubbleManager::DisableCombatSpeedBubbles, DebugToggleAttribute("SpeechBubbles/Disable Speech Bubbles"))

bool SpeechBubbleManager::ConversationInstance::IsParticipant(const Unit* unit) const {
    return std::ranges::any_of(Speakers, [&](auto& part) { return part.second.Get() == unit; });
}

void SpeechBubbleManager::Initialize() {
    // The services come first, because conversations started by battle events use them.
    ServiceLocator::Populate(_unitManager, _uiManager, _dataManager, _accountManager);
    ListenToBattles();
}

const std::vector<const ConversationData*>& SpeechBubbleManager::ConversationsOf(std::string_view key) {
    // The index is built at the first request. A conversation is filed under its event's name and
    // also under its tag, both in lower case, so one with both can be found either way and lookups
    // ignore case.
    if (_allConversationData.empty()) {
        std::vector<ConversationData*> conversations;
        _dataManager->Get(conversations);
        for (const ConversationData* conversation : conversations) {
            if (conversation->_dialogEvent != DialogEvent::None)
                _allConversationData[TagUtility::Lowered(MemberName(conversation->_dialogEvent))].push_back(conversation);
            if (!conversation->_tag.empty())
                _allConversationData[TagUtility::Lowered(conversation->_tag)].push_back(conversation);
        }
    }
    // An unknown key gets an empty list, which is kept in the map.
    return _allConversationData[TagUtility::Lowered(key)];
}

static bool FitsPart(const Unit& unit, const Speaker& speaker) {
    switch (speaker.SpeakerType) {
    case SpeakerType::Anyone: return true;
    case SpeakerType::UnitData: return unit.UnitData->_guid == speaker.SpeakerUnitReference._guid;
    case SpeakerType::Role:
        // A unit without class data fits no role, not even ClassRoleType::Any.
        return unit.CharacterClassData &&
               (speaker._role == ClassRoleType::Any || speaker._role == unit.CharacterClassData->_role);
    }
    // Reached by a speaker type that the switch doesn't know, so a new type needs its own case
    // above.
    throw std::logic_error("unhandled speaker type " + std::to_string(int(speaker.SpeakerType)));
}

static bool IsValidSpeaker(Unit* unit, const Unit* eventUnit, const Speaker& speaker) {
    // Without an event unit, the filters are checked with the unit standing in for it. A null unit
    // is turned down before anything is read from it.
    return unit && FitsPart(*unit, speaker) &&
           UnitManager::ValidTargetForUnitAbility(*unit, eventUnit ? *eventUnit : *unit, speaker.Filters);
}

/// Each part goes to the first who fits it and has none yet. Nothing when one stays open.
static std::optional<SpeechBubbleManager::Cast> CastSpeakers(const ConversationData& conversation, Unit* eventUnit,
                                                             SpeechBubbleManager::UnitList candidates) {
    // `candidates` is a copy, so units can be struck off without changing the caller's list. Parts
    // are filled in the order of the data and a choice isn't taken back, so the order of the units
    // matters when several fit.
    SpeechBubbleManager::Cast cast;
    if (eventUnit) {
        // The unit that set off the event must fit the event speaker's part, or the conversation
        // is out.
        if (!IsValidSpeaker(eventUnit, eventUnit, conversation._eventSpeaker))
            return {};
        cast[conversation._eventSpeaker.SpeakerId] = eventUnit;
        // Keeps the event unit from being cast a second time below.
        std::erase(candidates, Ref(eventUnit));
    }
    for (const Speaker& speaker : conversation._speakers) {
        auto found = std::ranges::find_if(candidates,
                                          [&](const Ref<Unit>& unit) { return IsValidSpeaker(unit.Get(), eventUnit, speaker); });
        if (found == candidates.end())
            return {};
        cast[speaker.SpeakerId] = *found;
        candidates.erase(found);
    }
    return cast;
}

std::vector<const ConversationData*> SpeechBubbleManager::GetPossibleConversations(std::string_view key,
                                                                                   const BattleData* battleData, Unit* eventUnit,
                                                                                   const UnitList& allUnits) {
    // A copy, since the filtering below would otherwise empty the shared index.
    std::vector<const ConversationData*> possible = ConversationsOf(key);
    std::erase_if(possible, [&](const ConversationData* conversation) {
        // The cast is made here just to see whether it works out. PlayConversation makes it again
        // for the one that is chosen.
        return !CastSpeakers(*conversation, eventUnit, allUnits) || !FitsBattle(*conversation, battleData);
    });
    // On a first attempt, first-time conversations push out the others, but if there are none the
    // list stays as it is. This has to come after the casting check, or one that can't be played
    // could push out those that can.
    if (std::ranges::any_of(possible, &ConversationData::_firstTimeBattle) && IsFirstAttempt())
        std::erase_if(possible, std::not_fn(&ConversationData::_firstTimeBattle));
    return possible;
}

// The event speaker counts as the lead. If it names no unit and there is exactly one other
// speaker, that one is asked instead, and with two or more the event speaker stays the lead.
static bool IsLedBy(const ConversationData& conversation, std::string_view unitID) {
    const Speaker* lead = &conversation._eventSpeaker;
    if (lead->SpeakerUnitReference._guid.empty() && conversation._speakers.size() == 1)
        lead = &conversation._speakers.front();
    return lead->SpeakerType == SpeakerType::UnitData && lead->SpeakerUnitReference._guid == unitID;
}

std::vector<const ConversationData*> SpeechBubbleManager::GetConversationsForUnit(std::string_view unitID, bool combatDeathConv,
                                                                                  bool combatRoomClearConv, bool combatSpawnConv,
                                                                                  bool combatVictoryConv, bool homeScreenConv,
                                                                                  bool recruitPurchConv) {
    using enum DialogEvent;
    // Pairs each event with its flag, so the results come in the order of this table.
    const std::pair<DialogEvent, bool> events[] = {{CombatDeath, combatDeathConv}, {CombatRoomClear, combatRoomClearConv},
                                                   {CombatSpawn, combatSpawnConv}, {CombatVictory, combatVictoryConv},
                                                   {HomeScreen, homeScreenConv},   {RecruitPurchase, recruitPurchConv}};
    std::vector<const ConversationData*> found;
    for (auto [dialogEvent, isWanted] : events)
        if (isWanted)
            for (const ConversationData* conversation : ConversationsOf(MemberName(dialogEvent)))
                if (conversation->_dialogEvent == dialogEvent && IsLedBy(*conversation, unitID))
                    found.push_back(conversation);
    return found;
}

// Tries conversations for this battle first and falls back to those without a battle. `units` is
// passed on as a copy, as the second attempt may still need it.
bool SpeechBubbleManager::PlayConversation(DialogEvent dialogEvent, const BattleData* battleData, Unit* eventUnit,
                                           std::optional<UnitList> units) {
    const auto key = MemberName(dialogEvent);
    return (battleData && PlayConversationByBattle(battleData, key, eventUnit, units)) ||
           PlayConversationByTag(key, eventUnit, units);
}

bool SpeechBubbleManager::PlayConversationByTag(std::string_view tag, Unit* eventUnit, std::optional<UnitList> units) {
    return PlayConversationByBattle(nullptr, tag, eventUnit, std::move(units));
}

// True means that a conversation was found and handed to PlayConversation, which may still drop
// it, for example while another is running.
bool SpeechBubbleManager::PlayConversationByBattle(const BattleData* battle, std::string_view key, Unit* eventUnit,
                                                   std::optional<UnitList> units) {
    if (!_uiManager)
        return false;
    // No list means every unit that the unit manager knows, whereas an empty list means that
    // nobody may speak.
    if (!units)
        units = AllUnits();
    const std::vector<const ConversationData*> possible = GetPossibleConversations(key, battle, eventUnit, *units);
    if (possible.empty())
        return false;
    const ConversationData* chosen = possible[size_t(GetRandomValue(int(possible.size())))];
    // Remembered for this battle; requests without a battle leave no trace here.
    if (battle)
        _alreadyPlayedThisBattle.push_back(chosen);
    PlayConversation(chosen, eventUnit, std::move(units));
    return true;
}

SpeechBubbleManager::UnitList SpeechBubbleManager::AllUnits() const {
    const FilterableScope<Unit*> units = _unitManager->Units();
    return {units.begin(), units.end()};
}

// The result serves as an index, so `count` has to be above zero. The caller has already left if
// its list is empty.
int SpeechBubbleManager::GetRandomValue(int count) { return Random::Cosmetic().Next(0, count); }

void SpeechBubbleManager::PlayConversation(const ConversationData* conversation, Unit* eventUnit, std::optional<UnitList> units) {
    if (!_uiManager || IsSilenced())
        return;
    // A running conversation gives way only to one that is marked to cancel others. It is ended
    // properly, so its listeners are told before the new one starts.
    if (IsRunning()) {
        if (!conversation->_cancelOtherConversations)
            return;
        EndCurrentConversation();
    }
    std::optional<Cast> cast = CastSpeakers(*conversation, eventUnit, units ? *units : AllUnits());
    if (!cast)
        return;
    // `started` holds its own share, so the instance lives through the listeners' calls even if
    // one of them ends the conversation.
    auto started = _currentConversation = std::make_shared<ConversationInstance>(conversation, std::move(*cast));
    OnConversationStart.Invoke(*started);
    // Lets the first line begin in this call instead of at the next frame.
    OnFrame();
}

void SpeechBubbleManager::EndCurrentConversation() {
    // The member is emptied and the bubbles are cleared before the listeners hear of it. A
    // listener can therefore start another conversation without this call wiping it out. With
    // nothing running, the bubbles are still cleared but no event is raised.
    auto ended = std::exchange(_currentConversation, nullptr);
    if (_panel)
        _panel->ClearAll();
    if (ended)
        OnConversationEnd.Invoke(*ended);
}

void SpeechBubbleManager::OnFrame() {
    // The local share keeps the conversation alive while it is being advanced. At most one line is
    // taken per call, so lines without a duration still pass one at a time.
    auto conversation = _currentConversation;
    if (conversation && Time::Now() >= conversation->CurrentStepEndTime && !ProgressConversation(*conversation))
        EndCurrentConversation();
}

/// False after the last line.
bool SpeechBubbleManager::ProgressConversation(ConversationInstance& conversation) {
    // Steps on before reading. With three lines, index 2 is the last and 3 ends the conversation.
    // The signed size keeps the comparison with the signed index sound.
    if (++conversation.CurrentIndex >= std::ssize(conversation.Data->_dialog))
        return false;
    const DialogElement& line = conversation.Data->_dialog[size_t(conversation.CurrentIndex)];
    if (line.ClearPreviousSpeachBubbles && _panel)
        _panel->ClearAll();

    // An override counts for a line without a speaker too, which makes it a pause. Without an
    // override such a line lasts 0 seconds and gives way at the next frame.
    float duration = line.OverrideDuration ? line.Duration : 0;
    auto part =
        std::ranges::find_if(conversation.Speakers, [&](auto& cast) { return TagUtility::MatchTag(cast.first, line.SpeakerId); });
    // An empty line, or a speaker id that matches no cast part, leaves nobody speaking.
    conversation.CurrentSpeaker = line.Dialog.empty() || part == conversation.Speakers.end() ? nullptr : part->second;
    if (Unit* speaker = conversation.CurrentSpeaker.Get()) {
        if (!line.OverrideDuration)
            duration = std::max(_minTime, _timePerCharacter * float(Sign::Count(line.Dialog)));
        ShowLine(speaker, line.Dialog, line.FaceEmote, duration);
    }
    conversation.CurrentStepEndTime = Time::Now() + duration;
    return true;
}

// With the debug toggle on, neither bubble nor emote appears, but the conversation keeps its
// timing, because ProgressConversation sets the end time regardless.
void SpeechBubbleManager::ShowLine(Unit* unit, const std::string& speech, const std::string& emote, float duration) {
    if (DisableCombatSpeedBubbles)
        return;
    // Kept so that later lines and EndCurrentConversation can clear the bubbles.
    _panel = _uiManager->Open<SpeechBubblePanel>();
    _panel->SpawnBubble(unit, speech, duration);
    if (!emote.empty())
        unit->DoEmote(emote);
}

// Calls ShowLine directly, so no conversation starts and its listeners hear nothing. The disabling
// toggle still applies.
void SpeechBubbleManager::TestBubble() {
    auto* manager = ServiceLocator::Get<SpeechBubbleManager>();
    if (Unit* unit = ListUtility::GetRandom(manager->AllUnits()).Get())
        manager->ShowLine(unit, "Can everybody hear me, also at the back of the yard?", {}, 2);
    else
        Log::Debug("no units on screen");
}

// With no battle given, the search goes straight to the conversations filed under HomeScreen,
// using the units present.
void SpeechBubbleManager::TestConversation() {
    ServiceLocator::Get<SpeechBubbleManager>()->PlayConversation(DialogEvent::HomeScreen, nullptr, nullptr);
}
