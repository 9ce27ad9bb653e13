#include "combat/units/UnitManager.h"
#include "assets/TagUtility.h"
#include "core/FrameOrder.h"
#include "engine/base/MemberName.h"

FIELDS(UnitManager)

void UnitManager::RegisterUnit(Unit* unit) {
    if (std::ranges::count(_units, Ref(unit)))
        return;
    _units.emplace_back(unit);
    OnUnitAdded.Invoke(unit);
}

void UnitManager::DeregisterUnit(Unit* unit) {
    if (std::erase_if(_units, [&](const Ref<Unit>& known) { return known.Readable() == unit; }))
        OnUnitRemoved.Invoke(unit);
}

int UnitManager::FramePhase() const { return FrameOrder::Units; }

void UnitManager::OnFrame() {
    for (const Ref<Unit>& unit : Units())
        if (!unit)
            DeregisterUnit(static_cast<Unit*>(unit.Readable()));
}

bool UnitManager::IsOccupied(Vec3 point, const Unit* source) const {
    return std::ranges::any_of(_units, [&](const Ref<Unit>& other) {
        if (!other || other.Get() == source || !other->IsAlive() || !other->CanBeTargeted())
            return false;
        bool counts = source->PlayerControlled ? other->PlayerControlled || other->CharacterClassData : !other->PlayerControlled;
        return counts && other->EdgeDistanceFrom(point) < 0;
    });
}

template <class Enum> [[noreturn]] static void NotImplemented(Enum value) {
    throw std::logic_error("not implemented: " + MemberName(value));
}

static bool Test(Unit& target, const Unit& caster, const TargetingFilter& filter) {
    switch (filter._type) {
    case TargetFilter::IsAlive: return target.IsAlive();
    case TargetFilter::MatchesAfiiliation: return UnitManager::MatchesAffiliation(target, caster, filter._targetAffiliation);
    case TargetFilter::AboveOrEqualStatPercent:
        return target.Stats.Stat(filter._thresholdStat)->Percentage() >= filter._percentage;
    case TargetFilter::AboveOrEqualStatAmount: return target.Stats.Current(filter._thresholdStat) >= filter._amount;
    case TargetFilter::MinimumRange: return filter._range == 0 || target.EdgeDistanceFrom(caster.Position()) > filter._range;
    case TargetFilter::MaximumTargetDistance: return target.EdgeDistanceFrom(caster.Position()) <= filter._range;
    case TargetFilter::HasTag: return TagUtility::ContainsTag(target.Tags, filter._tag);
    case TargetFilter::IsCharacter: return target.CharacterClassData != nullptr;
    default: NotImplemented(filter._type);
    }
}

bool UnitManager::ValidTargetForUnitAbility(Unit& target, const Unit& caster, const std::vector<TargetingFilter>& filters) {
    return std::ranges::all_of(filters, [&](const TargetingFilter& filter) {
        return (filter._ignoreCanBeTargeted || target.CanBeTargeted()) && Test(target, caster, filter) != filter._invertSelection;
    });
}

bool UnitManager::MatchesAffiliation(const Unit& target, const Unit& caster, TargetAffiliation affiliation) {
    bool isAlly = target.PlayerControlled == caster.PlayerControlled, isSelf = &target == &caster;
    switch (affiliation) {
    case TargetAffiliation::Ally: return isAlly;
    case TargetAffiliation::Enemy: return !isAlly;
    case TargetAffiliation::All: return true;
    case TargetAffiliation::None: return false;
    case TargetAffiliation::AllButSelf: return !isSelf;
    case TargetAffiliation::PlayerControlled: return target.PlayerControlled;
    case TargetAffiliation::AllyNotSelf: return isAlly && !isSelf;
    default: NotImplemented(affiliation);
    }
}
