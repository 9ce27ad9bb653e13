/*
 * Draws battle buffs by weight, gives them a random restriction on who benefits, and puts both
 * into words for the player. A draw yields an index, with the list's size standing for no result,
 * and the restriction is then drawn from the same generator. The number and order of those random
 * calls decide what a seed gives, so adding, dropping or swapping one changes the results of
 * existing seeds.
 */
#include "model/abilities/BuffUtility.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

enum class RestrictionChoices { AllowRole, AllowCategory, AllowFaction, AllowClass };

/// The index, or the list's size if there is none to draw.
static size_t DrawByWeight(const std::vector<BattleBuff>& possibleBuffs, Random& rand) {
    return ListUtility::DrawByWeight(possibleBuffs, [](const BattleBuff& buff) { return ToInt(buff._weight); }, rand);
}

const BattleBuff* BuffUtility::GetRandomBuffFromList(const std::vector<BattleBuff>& possibleBuffs, Random& rand) {
    size_t drawn = DrawByWeight(possibleBuffs, rand);
    // The pointer leads into the caller's list and holds only as long as that list lives and isn't
    // changed.
    return drawn < possibleBuffs.size() ? &possibleBuffs[drawn] : nullptr;
}

/// Of each character's class; one that two characters share is twice as likely.
static std::vector<CharacterClassData*> CharacterClasses() {
    std::vector<CharacterClassData*> classes;
    // Goes through units rather than classes, which is what gives a shared class its extra weight.
    // The cast leaves out units whose class is missing or of another kind, and debug characters
    // are skipped as well.
    for (const UnitData* unit : AllRecords<UnitData>())
        if (auto* characterClass = dynamic_cast<CharacterClassData*>(unit->_class.Data());
            characterClass && !unit->_isDebugCharacter)
            classes.push_back(characterClass);
    return classes;
}

// The upper bound of Next is exclusive, so a list of 3 gives index 0, 1 or 2. The list must not be
// empty, as at throws then.
template <class T> static T* OneOf(const std::vector<T*>& list, Random& rand) {
    return list.at(size_t(rand.Next(0, int(list.size()))));
}

CharacterRequirementData BuffUtility::ChooseRandomRestriction(const BattleBuff& selectedBuff, Random& rand) {
    CharacterRequirementData requirement;
    std::vector<RestrictionChoices> choices;
    if (selectedBuff._allowRoleRestriction)
        choices.push_back(RestrictionChoices::AllowRole);
    if (selectedBuff._allowCategoryRestriction)
        choices.push_back(RestrictionChoices::AllowCategory);
    if (selectedBuff._allowFactionRestriction)
        choices.push_back(RestrictionChoices::AllowFaction);
    if (selectedBuff._allowClassRestriction)
        choices.push_back(RestrictionChoices::AllowClass);
    // Without a permitted kind the requirement keeps its defaults, and no random number is used
    // up.
    if (choices.empty())
        return requirement;

    // The kind is drawn first, with equal chances, and its value after that. If role and class are
    // allowed, each comes up half the time, however many roles or classes there are.
    switch (choices[size_t(rand.Next(0, int(choices.size())))]) {
    case RestrictionChoices::AllowRole:
        // Any is the exclusive bound and is never drawn itself. This relies on the real roles
        // standing before it in the enum; one placed after it would never come up. The category
        // below works the same way.
        requirement._roleRestriction = ClassRoleType(rand.Next(0, int(ClassRoleType::Any)));
        break;
    case RestrictionChoices::AllowCategory:
        requirement._categoryRestriction = ClassCategoryType(rand.Next(0, int(ClassCategoryType::Any)));
        break;
    case RestrictionChoices::AllowFaction:
        requirement._factionRestrictions.emplace_back(OneOf(AllRecords<FactionData>(), rand));
        break;
    case RestrictionChoices::AllowClass: requirement._classRestriction = OneOf(CharacterClasses(), rand); break;
    }
    return requirement;
}

std::vector<BattleBuffWrapper> BuffUtility::GetRandomBuffsFromRandomizer(const BattleBuffRandomizerData& randomizerData,
                                                                         int numBuffs, Random& seededRandom) {
    // A copy, because drawn entries are erased from it and the randomizer's own list must stay
    // whole.
    std::vector<BattleBuff> candidates = randomizerData._battleBuffsList;
    std::vector<BattleBuffWrapper> drawn;
    for (int i = 0; i < numBuffs; i++) {
        size_t index = DrawByWeight(candidates, seededRandom);
        // Nothing left can be drawn, so this round adds nothing. With 3 drawable candidates and
        // numBuffs 5, the result has 3 entries.
        if (index == candidates.size())
            continue;
        auto& wrapper = drawn.emplace_back();
        wrapper.BattleBuff = candidates[index];
        wrapper.Restriction = ChooseRandomRestriction(wrapper.BattleBuff, seededRandom);
        // Erased only now, since index must still point at the entry when it is copied into the
        // wrapper.
        candidates.erase(candidates.begin() + ptrdiff_t(index));
    }
    return drawn;
}

BattleBuffWrapper BuffUtility::GetDailyDungeonDailyBuff(int battleSeed) {
    const BattleBuffRandomizerData& randomizer = *Records().Globals()->_dailyDungeonDailyBuffRandomizer;
    Random random(battleSeed);
    BattleBuffWrapper wrapper;
    // The randomizer must have an entry that can be drawn: otherwise the index equals the list's
    // size and at throws.
    wrapper.BattleBuff = randomizer._battleBuffsList.at(DrawByWeight(randomizer._battleBuffsList, random));
    wrapper.Restriction = ChooseRandomRestriction(wrapper.BattleBuff, random);
    return wrapper;
}

std::string BuffUtility::ToDisplayString(const BattleBuffWrapper& buffWrapper) {
    // The buff reference must be set, as it is dereferenced without a test.
    const BuffData& buff = *buffWrapper.BattleBuff._buffDataReference;
    return buff._displayName + " <color=#ffb84d>" + RestrictionToDisplayString(buffWrapper.Restriction) + "</color>\n" +
           buff._displayDescription;
}

static std::string Only(const std::string& name) { return "[" + name + " Only]"; }

// Names just one restriction, the first that is set in the order tested here: class, role,
// category, damage type, factions, tier. A requirement with both a role and a tier shows the role
// alone.
std::string BuffUtility::RestrictionToDisplayString(const CharacterRequirementData& requirement) {
    if (const CharacterClassData* characterClass = requirement._classRestriction) {
        // Players know the character better than its class, so the unit's name goes first and the
        // class name stands in if no unit is found.
        const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(characterClass);
        return Only(unit ? unit->_name : characterClass->_name);
    }
    if (requirement._roleRestriction != ClassRoleType::Any)
        return Only(MemberName(requirement._roleRestriction));
    if (requirement._categoryRestriction != ClassCategoryType::Any)
        return Only(MemberName(requirement._categoryRestriction));
    if (requirement._damageTypeRestriction != ClassDamageType::Any)
        return Only(MemberName(requirement._damageTypeRestriction));
    if (auto& factions = requirement._factionRestrictions; !factions.empty()) {
        std::string names = factions[0]->_name;
        // Several factions share one pair of brackets, as in "[A,B Only]".
        for (size_t i = 1; i < factions.size(); i++)
            names += "," + factions[i]->_name;
        return Only(names);
    }
    return requirement._tierRestriction > 0 ? Format("[Tier {0} Required]", requirement._tierRestriction) : "";
}
