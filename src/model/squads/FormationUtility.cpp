/*
 * Lists the formations and decides whether a squad fills one. ValidFormation hands each slot's
 * restriction to IsFormationRestrictionMatch and counts the slots that found somebody. The
 * overload for shared pointers only unwraps them and passes on to the one for raw pointers, so the
 * rules live in one place. Nothing is kept between calls.
 */
#include "model/squads/FormationUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserFormationInfo.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"

std::vector<FormationData*> FormationUtility::GetFormations(bool includeSpecials) {
    // This list is a local copy of pointers, so erasing from it leaves the records themselves
    // alone.
    auto formations = AllRecords<FormationData>();
    if (!includeSpecials)
        std::erase_if(formations, [](const FormationData* formation) { return formation->_specialOnly; });
    return formations;
}

int FormationUtility::FormationLevel(const UserAccount& account, const FormationData* formation) {
    // A formation without an entry in the account counts as level 1. The formation must not be
    // null.
    return account.FormationInfo->FormationLevel.Get(formation->_guid, 1);
}

bool FormationUtility::IsFormationRestrictionMatch(const Character* character, const FormationRestriction& restriction) {
    // Any skips the class lookup, so even a character without a class can pass this half of the
    // test.
    if (restriction._category != ClassCategoryType::Any) {
        const CharacterClassData* characterClass = CharacterUtils::GetCharacterClass(character);
        if (!characterClass || characterClass->_categoryType != restriction._category)
            return false;
    }
    // A faction reference without a guid means every faction will do, and the unit is then not
    // looked up at all.
    if (restriction._faction._guid.empty())
        return true;
    const UnitData* unit = CharacterUtils::GetUnitData(character);
    return unit && unit->_faction._guid == restriction._faction._guid;
}

bool FormationUtility::ValidFormation(const FormationData* formation, const std::vector<const Character*>& characters,
                                      int* totalCorrect) {
    int filled = 0;
    // Written before the early return, so the caller reads 0 and not an old value when there is no
    // formation or no squad.
    if (totalCorrect)
        *totalCorrect = 0;
    std::vector<const Character*> pool = characters;
    // Empty places go first, so a squad of nothing but nulls counts as empty and fails, even for a
    // formation without restrictions.
    std::erase(pool, nullptr);
    if (!formation || pool.empty())
        return false;
    for (const FormationRestriction& restriction : formation->_formationRestrictions) {
        auto fits = std::ranges::find_if(
            pool, [&](const Character* character) { return IsFormationRestrictionMatch(character, restriction); });
        if (fits == pool.end())
            continue;
        // A character who has taken a slot leaves the pool and can't fill a second one. The
        // iterator isn't used after this.
        pool.erase(fits);
        filled++;
    }
    if (totalCorrect)
        *totalCorrect = filled;
    // Characters left over don't matter: three slots and five characters are valid once all three
    // slots are filled. With two filled the result is false and totalCorrect is 2.
    return filled == int(formation->_formationRestrictions.size());
}

bool FormationUtility::ValidFormation(const FormationData* formation,
                                      const std::vector<std::shared_ptr<const Character>>& characters, int* totalCorrect) {
    std::vector<const Character*> squad;
    for (const auto& character : characters)
        squad.push_back(character.get());
    return ValidFormation(formation, squad, totalCorrect);
}
