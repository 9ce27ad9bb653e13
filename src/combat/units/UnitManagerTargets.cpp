/*
 * Decides who may be a target and who comes first among several. Test answers a single filter, and
 * ValidTargetForUnitAbility joins the answers, applying inversion and the check for untargetable
 * units on top. The sorting functions are three-way comparisons for use by a caller's sort or
 * search, with the smaller result going first. Everything here is computed from the arguments; the
 * manager's own lists aren't touched.
 */
#include "assets/TagUtility.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/UnitManager.h"
#include "engine/base/MemberName.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/AIStrategyData.h"

// A unit without class data counts as Any, so callers that must tell the two apart have to check
// the class data themselves.
static ClassRoleType RoleOf(const Unit& unit) {
    return unit.CharacterClassData ? unit.CharacterClassData->_role : ClassRoleType::Any;
}

static bool IsAmong(const Unit& unit, const std::vector<Ref<Unit>>& units) {
    // Compares remains too, so a unit destroyed since it was listed is still recognised.
    return std::ranges::find(units, &unit, UnitOrRemains) != units.end();
}

// Gives the plain answer; inversion is left to the caller.
static bool Test(const Unit& target, const ICaster& caster, const TargetingFilter& filter) {
    switch (filter._type) {
    case TargetFilter::IsAlive: return target.IsAlive();
    case TargetFilter::MatchesAfiiliation:
        // A caster without a source matches nobody, which an inverted filter turns into a pass.
        return caster.Source() && UnitManager::MatchesAffiliation(target, *caster.Source(), filter._targetAffiliation);
    case TargetFilter::AboveOrEqualStatPercent:
        return target.Stats.Stat(filter._thresholdStat)->Percentage() >= filter._percentage;
    case TargetFilter::AboveOrEqualStatAmount: return target.Stats.Current(filter._thresholdStat) >= filter._amount;
    case TargetFilter::HasBuff: return target.Buffs->HasBuff(filter._buffData);
    // The target must be outside the range: with 5, one within 5 fails. A range of 0 sets no
    // minimum.
    case TargetFilter::MinimumRange: return filter._range == 0 || !AbilityUtils::TargetInRange(caster, target, filter._range);
    case TargetFilter::HasTag: return TagUtility::ContainsTag(target.Tags, filter._tag);
    case TargetFilter::NotPreviousTarget: return !caster.PreviousTargets() || !IsAmong(target, *caster.PreviousTargets());
    case TargetFilter::TargetChainLimit:
        // Counts the targets already hit. With a limit of 3, the filter passes after 0, 1 or 2 of
        // them and fails after 3.
        return !caster.PreviousTargets() || int(caster.PreviousTargets()->size()) < filter._targetChainLimit;
    case TargetFilter::MaximumTargetDistance: return AbilityUtils::TargetInRange(caster, target, filter._range);
    case TargetFilter::HasBuffTag: return target.Buffs->HasBuffWithTag(filter._buffTag);
    // The class check keeps units without a class from matching a filter for Any.
    case TargetFilter::IsRole: return target.IsCharacter && target.CharacterClassData && RoleOf(target) == filter._role;
    case TargetFilter::IsCharacter: return target.CharacterClassData != nullptr;
    case TargetFilter::HasBuffFromSource: return target.Buffs->HasBuff(filter._buffData, dynamic_cast<const Unit*>(&caster));
    }
    throw NotImplemented(filter._type);
}

bool UnitManager::ValidTargetForUnitAbility(const Unit& target, const ICaster& caster,
                                            const std::vector<TargetingFilter>& filters) {
    // With no filters the answer is true, even for a unit that can't be targeted, because that
    // check is made per filter.
    const bool canBeTargeted = target.CanBeTargeted();
    return std::ranges::all_of(filters, [&](const TargetingFilter& filter) {
        // For an untargetable unit, one filter without _ignoreCanBeTargeted is enough to refuse
        // it, and inversion doesn't change that.
        return (canBeTargeted || filter._ignoreCanBeTargeted) && Test(target, caster, filter) != filter._invertSelection;
    });
}

bool UnitManager::ValidTargetForUnitAbilityInRange(const Unit& target, Vec3 originPos, const ICaster& caster, float requiredRange,
                                                   const std::vector<TargetingFilter>& filters) {
    return AbilityUtils::TargetInRange(originPos, &target, requiredRange) && ValidTargetForUnitAbility(target, caster, filters);
}

bool UnitManager::MatchesAffiliation(const Unit& target, const Unit& caster, TargetAffiliation affiliation) {
    // Charm flips the answer: for a charmed caster, units of its own side are no allies and its
    // former opponents are. It isn't its own ally then either, which is why Enemy has to rule out
    // the caster itself.
    const bool isAlly = (target.PlayerControlled == caster.PlayerControlled) != caster.Buffs->IsCharmed();
    const bool isSelf = &target == &caster;
    switch (affiliation) {
    case TargetAffiliation::Ally: return isAlly;
    case TargetAffiliation::Enemy: return !isAlly && !isSelf;
    case TargetAffiliation::All: return true;
    case TargetAffiliation::None: return false;
    case TargetAffiliation::AllButSelf: return !isSelf;
    case TargetAffiliation::SquadmateAlly: return target.Squad() == caster.Squad();
    case TargetAffiliation::PlayerControlled: return target.PlayerControlled;
    case TargetAffiliation::AllyNotSelf: return isAlly && !isSelf;
    }
    Log::Error("Unhandled affiliation " + MemberName(affiliation));
    // An unknown affiliation matches nobody.
    return false;
}

int UnitManager::SortByRole(const Unit& x, const Unit& y, ClassRoleType role) {
    // The arguments are swapped because false sorts before true: if just x has the role, this
    // compares false with true and x goes first.
    return Compare(RoleOf(y) == role, RoleOf(x) == role);
}

int UnitManager::SortByNearestPreferedTargets(const Unit& self, const Unit& x, const Unit& y,
                                              const std::vector<Ref<Unit>>& preferedTargets, std::optional<bool> preferBosses) {
    // Preferred targets go before all else, then the wish about bosses, and distance decides
    // between those still equal.
    if (const int order = Compare(IsAmong(y, preferedTargets), IsAmong(x, preferedTargets)))
        return order;
    if (preferBosses && x.IsMainBoss() != y.IsMainBoss())
        return x.IsMainBoss() == *preferBosses ? -1 : 1;
    return Compare(self.DistanceToTarget(x), self.DistanceToTarget(y));
}

std::optional<bool> UnitManager::PrefersBosses(EnemyTargetingPriority priority) {
    switch (priority) {
    case EnemyTargetingPriority::None:
    case EnemyTargetingPriority::HighestAggro: return {};
    case EnemyTargetingPriority::Boss: return true;
    case EnemyTargetingPriority::Adds: return false;
    }
    throw NotImplemented(priority);
}
