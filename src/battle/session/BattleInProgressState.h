/*
 * Declares the stage of a battle in which the units fight. It is entered, stepped and left like
 * the other sub-states, and EndBattle is public so that the fight can also be ended from outside,
 * with the outcome and the reason given as flags.
 */
#pragma once
#include "battle/session/BattleSubState.h"

class Encounter;
class Unit;
enum class BattleProgressState : int;
// The class below has a member function of the same name that hides this type, so inside it the
// type needs the leading "::".
struct BattleResult;
struct CharacterBattleResult;
struct LootBoxData;

/// The fight itself: lets the encounters run, sees when it is lost or won, and writes the result.
class BattleInProgressState final : public BattleSubState {
public:
    void Enter() override;
    void Step() override;
    void Exit() override;

    void EndBattle(bool win, bool forceQuit, bool timeout);

private:
    ::BattleResult& BattleResult() const;
    void StartBattle();
    void LoadUI();
    void ReadyUnitsForCombat();
    bool IsAnyPlayerAlive() const;
    bool IsPartyWiped() const;
    bool HasWeaponSeekerFallen() const;
    void OnEncounterEnded(Encounter* encounter, bool lastEncounter);
    void EndPhase(const Encounter* encounter);
    void OnLootDropped(const LootBoxData* lootBox);

    BattleProgressState StarsFor(bool win) const;
    void RecordResult(bool win, bool forceQuit, bool timeout);
    void KeepRun();
    void RecordPlayer();
    void RecordMode();
    void RecordRoomsCompleted();
    void RecordBosses();
    void RecordCharacters();
    CharacterBattleResult ResultOf(const Unit& unit) const;

    bool _battleEnded = false;
};
