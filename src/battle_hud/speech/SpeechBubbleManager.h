#pragma once
#include "combat/units/Unit.h"
#include "model/story/ConversationData.h"

class AccountManager;
class BattleState;
class ClientStaticDataManager;
class Encounter;
class SpeechBubblePanel;
class UIManager;

/// Chooses a conversation that those who are present can hold, and plays its lines in speech bubbles. One at a time.
class SpeechBubbleManager : public Component {
    OBJECT(SpeechBubbleManager, Component)
public:
    using UnitList = std::vector<Ref<Unit>>;
    /// Who speaks which part.
    using Cast = OrderedMap<std::string, Ref<Unit>>;

    struct ConversationInstance {
        const ConversationData* Data = nullptr;
        Cast Speakers;
        int CurrentIndex = -1;
        float CurrentStepEndTime = 0;
        Ref<Unit> CurrentSpeaker;  // nobody during a pause

        bool IsParticipant(const Unit* unit) const;
    };

    /// No bubble and no emote is shown.
    static inline bool DisableCombatSpeedBubbles = false;

    Signal<const ConversationInstance&> OnConversationStart, OnConversationEnd;

    /// Once, after signing in. Without it, as in a battle without a screen, nobody speaks.
    void Initialize();

    /// Or nothing.
    const ConversationInstance* CurrentConversation() const { return _currentConversation.get(); }
    bool IsRunning() const { return _currentConversation != nullptr; }

    // `eventUnit` caused it, if anybody did; without `units`, all that there are may speak. True when a conversation was found,
    // also if the running one doesn't give way to it.
    /// One that fits the battle, or else any of that event.
    bool PlayConversation(DialogEvent dialogEvent, const BattleData* battleData, Unit* eventUnit,
                          std::optional<UnitList> units = {});
    bool PlayConversationByBattle(const BattleData* battle, std::string_view key, Unit* eventUnit,
                                  std::optional<UnitList> units = {});
    bool PlayConversationByTag(std::string_view tag, Unit* eventUnit, std::optional<UnitList> units = {});
    void PlayConversation(const ConversationData* conversation, Unit* eventUnit, std::optional<UnitList> units = {});
    void EndCurrentConversation();

    /// Of an event, by its name, or of a tag. With a battle: none that belongs to another, or to this one and was played in it.
    std::vector<const ConversationData*> GetPossibleConversations(std::string_view key, const BattleData* battleData,
                                                                  Unit* eventUnit, const UnitList& allUnits);
    /// Those of these events that are this character's own: it causes them, or speaks alone.
    std::vector<const ConversationData*> GetConversationsForUnit(std::string_view unitID, bool combatDeathConv,
                                                                 bool combatRoomClearConv, bool combatSpawnConv,
                                                                 bool combatVictoryConv, bool homeScreenConv,
                                                                 bool recruitPurchConv);
    /// Which of so many conversations to take.
    static int GetRandomValue(int count);
    /// The one that was loaded last, if any.
    const BattleData* CurrentBattle() const;

    // A developer's commands.
    static void TestBubble();
    static void TestConversation();
    static void TestStartConversation() { TestBattleConversation(DialogEvent::CombatSpawn); }
    static void TestRoomClearConversation() { TestBattleConversation(DialogEvent::CombatRoomClear); }
    static void TestVictoryConversation() { TestBattleConversation(DialogEvent::CombatVictory); }

protected:
    void OnFrame() override;

private:
    void ListenToBattles();
    void OnBattleStarted();
    void OnCombatStarted();
    void OnEncounterStarted(Encounter* encounter);
    void OnEncounterEnd(Encounter* encounter, bool finalEncounter);
    void OnUnitDeath(Unit* unit);
    void OnBattleComplete();
    void OnConversationWanted(const std::string& tag, Unit* eventUnit) { PlayConversationByTag(tag, eventUnit); }
    bool IsValidBattle() const;
    void PlayInBattle(DialogEvent dialogEvent, Unit* eventUnit = nullptr);
    bool FitsBattle(const ConversationData& conversation, const BattleData* battleData) const;
    bool IsFirstAttempt() const;
    bool IsSilenced() const;
    static void TestBattleConversation(DialogEvent dialogEvent);

    UnitList AllUnits() const;
    const std::vector<const ConversationData*>& ConversationsOf(std::string_view key);
    bool ProgressConversation(ConversationInstance& conversation);
    void ShowLine(Unit* unit, const std::string& speech, const std::string& emote, float duration);

    float _timePerCharacter = 0.1f, _minTime = 2.5f;  // seconds that a line is shown
    float _roomClearDialogChance = 0.5f;

    std::shared_ptr<ConversationInstance> _currentConversation;
    UnitManager* _unitManager = nullptr;
    UIManager* _uiManager = nullptr;
    ClientStaticDataManager* _dataManager = nullptr;
    AccountManager* _accountManager = nullptr;
    BattleState* _battleState = nullptr;
    Ref<SpeechBubblePanel> _panel;
    std::vector<const ConversationData*> _alreadyPlayedThisBattle;
    OrderedMap<std::string, std::vector<const ConversationData*>> _allConversationData;
};
