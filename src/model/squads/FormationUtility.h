#pragma once
#include "model/squads/FormationData.h"

struct Character;
struct UserAccount;

/// Which formations there are, and which of them a squad fills.
struct FormationUtility {
    static std::vector<FormationData*> GetFormations(bool includeSpecials);
    static int FormationLevel(const UserAccount& account, const FormationData* formation);
    static bool IsFormationRestrictionMatch(const Character* character, const FormationRestriction& restriction);
    /// Slots take the first character that fits, in their order; empty places of the squad are left out.
    static bool ValidFormation(const FormationData* formation, const std::vector<const Character*>& characters,
                               int* totalCorrect = nullptr);
    static bool ValidFormation(const FormationData* formation, const std::vector<std::shared_ptr<const Character>>& characters,
                               int* totalCorrect = nullptr);
};
