#pragma once
#include "battle_setup/squads/BattleEligibility.h"
#include <set>

class CharacterSlotButton;
struct UnitData;

ENUM(SortMethod, Default, Level, Role, Faction, DamageType)

/// The order of a roster for one battle: first those who can go, then by what the player has chosen.
class SortingCharChicletUtil {
public:
    /// `recommendedUnits`: those whom a locked formation favours.
    explicit SortingCharChicletUtil(const BattleStartParameters& startParams, std::set<const UnitData*> recommendedUnits = {});

    /// The list, and the buttons on the screen. Empty ones come last.
    void SortRoster(SortMethod sortMethod, std::vector<Ref<CharacterSlotButton>>& chrSlotButtons) const;
    std::vector<Shared<Character>> Sorted(SortMethod sortMethod, std::vector<Shared<Character>> characters) const;

private:
    struct Rank;
    Rank RankOf(SortMethod sortMethod, const Character* character) const;
    int FormationRank(const UnitData* unit) const;
    std::array<int, 3> DamageTypeKeys(const Character* character) const;

    BattleEligibility _eligibility;
    std::set<const UnitData*> _recommendedUnits;
};
