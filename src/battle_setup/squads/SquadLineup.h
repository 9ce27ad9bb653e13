#pragma once
#include "battle_setup/squads/BattleEligibility.h"
#include "battle_setup/squads/ICombatConfigPanel.h"

struct CharacterRequirementData;

/// Who stands where in the squads of one battle, and the rules by which that changes. A setup screen shows it.
class SquadLineup {
public:
    struct Place {
        int Squad = 0, Slot = 0;
        bool operator==(const Place&) const = default;
    };
    enum class Slotting { Done, NoRoom, Refused, SecondEpic };

    /// The player's, without those whom this client doesn't know.
    static std::vector<Shared<Character>> AllHeroes();
    /// The squads of a battle with the heroes whom it lends in their places. Those for whom there is no slot stay at home.
    static std::vector<SquadMembers> LentSquads(const BattleData& battle);

    /// With the heroes whom the battle lends in their places, and nobody else.
    explicit SquadLineup(const BattleStartParameters& startParams);
    /// With those who stood there `before`, as they are now.
    SquadLineup(const BattleStartParameters& startParams, const SquadLineup& before);

    /// The squad that fills first.
    int SelectedSquad = 0;

    const BattleEligibility& Eligibility() const { return _eligibility; }
    /// The player's heroes but those whom the battle lends, the best first.
    const std::vector<Shared<Character>>& Roster() const { return _roster; }
    const std::vector<SquadMembers>& Squads() const { return _squads; }
    std::vector<Shared<Character>> Characters() const;
    Shared<Character> GetMainTank() const;
    std::optional<Place> PlaceOf(const std::string& unitId) const;
    std::optional<Place> GetNextOpenSquadSlot() const;
    /// The battle fills the squads, until the player has won it.
    bool ForceAutoSlot() const;
    /// Its hero is lent or required, and stays.
    bool IsFixed(Place place) const { return std::ranges::find(_fixed, place) != _fixed.end(); }
    /// Enough heroes to set out.
    bool IsReady() const;

    /// Into the next open slot, whose squad becomes the selected one.
    Slotting Slot(const Shared<Character>& character);
    /// In the place of whoever stands there. Who has a place already changes it with him.
    Slotting Put(const Shared<Character>& character, Place place);
    /// And selects his squad. A locked slot keeps him.
    void Unslot(Place place);
    void Clear();
    /// Stops at the first slot that nobody can fill.
    void AutoslotCharacters();
    /// The heroes of a stored squad, as far as they can go; it may hold more than one epic.
    void ApplySquadLoadout(int squadIndex, const SquadLoadout& comp);

    bool PreslotsRequiredCharacters() const;
    /// Answers the first requirement that nobody meets, if there is one.
    const CharacterRequirementData* PreslotRequiredCharacters();

private:
    Shared<Character>& At(Place place) { return _squads[size_t(place.Squad)][size_t(place.Slot)]; }
    bool IsLocked(Place place) const { return IsFixed(place) || ForceAutoSlot(); }
    bool WouldBeSecondEpic(const Character* character, int squadIndex) const;
    Shared<Character> GetBestUnslotedCharacter(Place place, bool forceCharacterRestriction) const;

    BattleEligibility _eligibility;
    const BattleData* _battleData;
    std::vector<Shared<Character>> _roster;
    std::vector<SquadMembers> _squads;
    std::vector<Place> _fixed;
};
