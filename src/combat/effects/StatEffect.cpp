/*
 * Turns one effect record into a change of one stat. Apply rolls for a hit, lets
 * CalculateAbilityEffectAmount choose a formula by calculation type, and hands the amount to the
 * receiving unit; after a hit come leech, tracking and visuals. The formulas also record crit,
 * block, effectiveness and the stats used in public fields, which are filled before
 * ReceiveStatEffect gets this object. Nothing here resets those fields, so a second calculation on
 * the same object would add to DamageTypesApplied. Draws that are needed come in the order
 * accuracy, crit, block.
 */
#include "combat/effects/StatEffect.h"
#include "assets/ClientStaticDataManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/effects/Buff.h"
#include "combat/units/Unit.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/battle/RandomManager.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

namespace {

struct TagRatings {
    DamageTags Tag;
    StatType Dealt, Received;
};

// Each Dealt stat must stay unique, because GetDamageTagFromStat searches this table backwards by
// it.
constexpr TagRatings TAG_RATINGS[] = {
    {DamageTags::Melee, StatType::MeleeDamageMultiplierRating, StatType::MeleeDamageRecieveMultiplierRating},
    {DamageTags::Projectile, StatType::ProjectileDamageMultiplierRating, StatType::ProjectileDamageRecieveMultiplierRating},
    {DamageTags::Casted, StatType::CastDamageMultiplierRating, StatType::CastDamageRecieveMultiplierRating},
    {DamageTags::Summon, StatType::SummonDamageMultiplierRating, StatType::SummonDamageRecieveMultiplierRating},
    {DamageTags::DoT, StatType::BuffDamageMultiplierRating, StatType::BuffDamageRecieveMultiplierRating},
    {DamageTags::AoE, StatType::AoEDamageMultiplierRating, StatType::AoEDamageRecieveMultiplierRating},
};

// A tag without a row throws, so a new tag on an ability or buff needs a row before it can deal
// damage.
const TagRatings& RatingsOf(DamageTags tag) {
    const TagRatings* found = std::ranges::find(TAG_RATINGS, tag, &TagRatings::Tag);
    if (found == std::end(TAG_RATINGS))
        throw NotImplemented(tag);
    return *found;
}

/// Nobody has 0 in everything.
int Rating(const Unit* unit, StatType stat) { return unit ? unit->Stats.Current(stat) : 0; }
float Share(const Unit* unit, StatType stat, float divider) { return float(Rating(unit, stat)) / divider; }
int LevelOf(const Unit* unit) { return unit ? unit->CurrentLevel : 0; }

// Falls back to the unit itself when it has no summoner, and to null when there is no unit.
const Unit* SummonerOrSelf(const Unit* unit) {
    const Unit* summoner = unit ? UnitOrRemains(unit->SummonedBy) : nullptr;
    return summoner ? summoner : unit;
}

// Leaves the physical, magical, neutral and best damage types as the ones that accuracy can
// affect.
bool CanMiss(CalculationType type) {
    return type != CalculationType::FromCurrentContext && type != CalculationType::FixedAmount &&
           type != CalculationType::HealPower && type != CalculationType::PercentageOfMax &&
           type != CalculationType::PercentageOfCurrent;
}

}  // namespace

// _combat is bound through _globals, so _globals must stay declared before it. Both services must
// be available before an effect is constructed.
StatEffect::StatEffect(EffectContext context, const ::EffectData& effectData)
    : Effect(std::move(context), effectData)
    , _random(*ServiceLocator::Get<RandomManager>())
    , _globals(*ServiceLocator::Get<ClientStaticDataManager>()->Globals())
    , _combat(*_globals._combatGlobals) {}

Unit* StatEffect::Acting() const {
    return UnitOrRemains(EffectData._targetType == EffectTargetType::Source ? Context.Target : Context.Source);
}

Unit* StatEffect::Receiving() const {
    return UnitOrRemains(EffectData._targetType == EffectTargetType::Source ? Context.Source : Context.Target);
}

float StatEffect::Value() const { return EffectData.EffectValue(Context.SourceAbilityLevelEffectValue()); }

/// What is certain costs no draw.
bool StatEffect::Roll(float chance) const { return chance >= 1 || (chance > 0 && _random.Next01(RandomType::Combat) < chance); }

bool StatEffect::Apply() {
    if (!DoApply())
        return false;
    Unit* receiving = Receiving();
    if (!receiving || receiving->IsDestroyed())
        return false;
    // Set before ReceiveStatEffect runs, since that call receives this object and can read the
    // flag.
    IsHit = RollForAccuracyHit();
    DeltaApplied = receiving->ReceiveStatEffect(*this, CalculateAbilityEffectAmount(*receiving));  // a miss draws as a hit does
    // A miss still counts as applied, but brings no leech, no tracking and no visuals.
    if (!IsHit)
        return true;
    // Leech is taken from what the receiver reports as applied, not from the calculated amount.
    if (Unit* acting = Acting(); acting && !acting->IsDestroyed())
        if (int leech = CalculateLeechAmount(acting, DeltaApplied); leech > 0)
            acting->ReceiveStatEffect(*this, leech);
    // Amounts that were themselves derived from the tracked totals are not tracked again, so they
    // cannot feed later effects that read those totals.
    if (Context.AppliedStats && EffectData._calculationType != CalculationType::FromCurrentContext &&
        EffectData._targetType == EffectTargetType::Target)
        Context.AppliedStats->TrackStat(EffectData._statType, DeltaApplied);
    ApplyFX();
    return true;
}

// The sign of the value decides between harm and healing for the physical, magical and neutral
// types: zero or more goes to the heal formula.
int StatEffect::CalculateAbilityEffectAmount(const Unit& appliedUnit) {
    const float value = Value();
    const StatType stat = EffectData._statType;
    switch (EffectData._calculationType) {
    case CalculationType::PhysicalDamage: return value < 0 ? CalculatePhysicalDamage() : CaculateHealPower();
    case CalculationType::MagicalDamage: return value >= 0 ? CaculateHealPower() : CaclulateMagicalDamage();
    case CalculationType::NeutralDamage: return value >= 0 ? CaculateHealPower() : CalculateNeutralDamage(0, 1);
    case CalculationType::HealPower: return CaculateHealPower();
    // A tie between the two attack multipliers goes to magical damage.
    case CalculationType::BestDamage: {
        const Unit* source = UnitOrRemains(Context.Source);
        return Rating(source, StatType::PhysicalAttackMultiplier) > Rating(source, StatType::MagicalAttackMultiplier)
                   ? CalculatePhysicalDamage()
                   : CaclulateMagicalDamage();
    }
    // Takes a share of what the context has tracked for this stat: a value of 0.5 on a total of 40
    // gives 20. Without tracking the result is 0.
    case CalculationType::FromCurrentContext:
        return Context.AppliedStats ? RoundToInt(value * float(Context.AppliedStats->AppliedTotalAmount(stat))) : 0;
    case CalculationType::FixedAmount: return ToInt(value);
    case CalculationType::PercentageOfMax: return RoundToInt(value * float(appliedUnit.Stats.Max(stat)));
    case CalculationType::PercentageOfCurrent: return RoundToInt(value * float(appliedUnit.Stats.Current(stat)));
    }
    throw NotImplemented(EffectData._calculationType);
}

// Effects without an ability, from a buff, or with a positive base value hit for certain, as do
// the exempt calculation types and abilities; none of these uses a draw.
bool StatEffect::RollForAccuracyHit() const {
    const Ability* ability = Context.SourceAbility.get();
    if (!ability || ability->ActiveAbilityData || ability->Data()->_ignoreAccuracy || Context.BuffSource ||
        !CanMiss(EffectData._calculationType) || EffectData._effectValue > 0)
        return true;
    return Roll(Share(Acting(), StatType::AccuracyRating, _combat._accuracyRatingDivider));
}

// The level term is capped only from above. With 0.01 per level and a cap of 0.05, a lead of ten
// levels adds 0.05, while a deficit of ten subtracts 0.1. A total of zero or less simply never
// crits.
bool StatEffect::RollForCrit() const {
    const float byLevel = _combat._critRatingLevelDifferenceMultiplier * float(LevelOf(Acting()) - LevelOf(Receiving()));
    const float byRating = Share(Acting(), StatType::CritChanceRating, _combat._critRatingDivider);
    return Roll((std::min(byLevel, _combat._critRatingLevelDiffernceMax) + byRating) + _combat._critChanceBaseValue);
}

bool StatEffect::RollForBlock() const {
    return Roll(Share(Receiving(), StatType::BlockChanceRating, _combat._blockChanceRatingDivider));
}

int StatEffect::CalculatePhysicalDamage() {
    return CalculateElementDamage(StatType::PhysicalAttackMultiplier, StatType::PhysicalDefenseMultiplier);
}

int StatEffect::CaclulateMagicalDamage() {
    return CalculateElementDamage(StatType::MagicalAttackMultiplier, StatType::MagicalDefenseMultiplier);
}

int StatEffect::CalculateElementDamage(StatType attackStat, StatType defenseStat) {
    const int armor = Rating(Receiving(), defenseStat);
    // A higher rating lets less through: with a default of 100, a rating of 200 gives 0.5 and one
    // of 50 gives 2. A rating below 1 gives 0, which avoids the division and means immunity.
    const float defense = armor < 1 ? 0 : float(_combat._damageTypeRatingDefaultValue) / float(armor);
    if (defense == 0)
        IsEffective = Effectiveness::Immune;
    else if (defense > _combat._damageVeryEffectiveMultiplierThreshold)
        IsEffective = Effectiveness::VeryEffective;
    else if (defense < _combat._damagNotEffectiveMultiplierThreshold)
        IsEffective = Effectiveness::LessEffective;
    // Recorded before the power check in CalculateNeutralDamage, so the stat is listed even if the
    // damage comes out as 0.
    DamageTypesApplied.push_back(attackStat);
    return CalculateNeutralDamage(Share(Acting(), attackStat, _combat._damageTypeRatingDivider), defense);
}

int StatEffect::CalculateNeutralDamage(float elementAttackMultiplier, float elementDefenseMultiplier) {
    const int basePower = GetPower();
    // Leaves before any crit or block draw, and keeps zero power with zero defense from becoming 0
    // / 0 below.
    if (basePower == 0)
        return 0;
    // Widened to 64 bits so that adding defense to a large power cannot overflow an int.
    const int64_t power = ModifyPowerForCrit(basePower);
    const int defense = GetDefense();
    const float byType = GetDamageTypeMultiplier();
    const float value = Value();
    const int sign = (value > 0) - (value < 0);
    // Defense has diminishing returns: power 100 against defense 50 lets about 0.67 through, and
    // against 100 lets 0.5 through.
    const float throughDefense = float(power) / float(power + defense);
    PercentDamageReducedByDefense = 1 - throughDefense;
    // Must precede CalculateBlockMultiplier, which clears the flag again when the block is
    // pierced.
    IsBlocked = RollForBlock();
    const float received = GetDamageRecievedMultiplier();
    const float throughBlock = IsBlocked ? CalculateBlockMultiplier() : 1;
    // The element bonus adds to the size of the value, and the sign is put back through the power:
    // value -1.5, bonus 0.25 and power 100 give -175.
    const float raw = (std::abs(value) + elementAttackMultiplier) * float(sign * power);
    // Floor moves a negative amount away from zero, so -10.2 becomes -11 and a fraction of damage
    // counts as a whole point.
    return ToInt(std::floor(throughDefense * raw * received * byType * throughBlock * elementDefenseMultiplier));
}

int StatEffect::CaculateHealPower() {
    const int basePower = Rating(Acting(), StatType::HealPower);
    if (basePower == 0)
        return 0;
    DamageTypesApplied.push_back(StatType::HealPower);
    const int power = ModifyPowerForCrit(basePower);
    const float received = Share(Receiving(), StatType::HealRecieveRating, _combat._healReceiveDivider);
    // Ceil favors the healed unit: value 0.5 with power 101 and a received share of 1 gives 50.5,
    // which becomes 51.
    return ToInt(std::ceil(received * (Value() * float(power))));
}

int StatEffect::GetPower() const {
    return std::max(Rating(Acting(), StatType::MagicalPower), Rating(Acting(), StatType::PhysicalPower));
}

int StatEffect::GetDefense() const {
    return std::max(Rating(Receiving(), StatType::MagicalDefense), Rating(Receiving(), StatType::PhysicalDefense));
}

// Only the Normal type rolls. An unknown type throws before IsCrit is touched.
int StatEffect::ModifyPowerForCrit(int power) {
    const CritType type = EffectData._critType;
    if (type != CritType::Normal && type != CritType::Always && type != CritType::Never)
        throw NotImplemented(type);
    IsCrit = type == CritType::Always || (type == CritType::Normal && RollForCrit());
    return IsCrit ? RoundToInt(float(power) * CalculateCritMultiplier()) : power;
}

float StatEffect::CalculateCritMultiplier() const {
    return StatUtility::CalculateCritMultiplier(Rating(Acting(), StatType::CritDamageRating), _globals);
}

float StatEffect::GetDamageRecievedMultiplier() const {
    return Share(UnitOrRemains(Context.Target), StatType::DamageRecievedRating, _combat._damageReceiveDivider);
}

// Pierce cancels part of the block: block 0.5 and pierce 0.2 leave a multiplier of 0.7. When they
// are equal nothing is reduced, yet the hit still counts as blocked; only a larger pierce clears
// IsBlocked.
float StatEffect::CalculateBlockMultiplier() {
    const float block = std::clamp(Share(Receiving(), StatType::BlockAmountRating, _combat._blockAmountRatingDivider), 0.f, 1.f);
    const float pierce = std::clamp(Share(Acting(), StatType::PierceRating, _combat._pierceRatingDivider), 0.f, 1.f);
    if (pierce <= block)
        return (pierce - block) + 1;
    IsBlocked = false;
    return 1;
}

// A buff's override tags come first, and a buff without any counts as damage over time. Otherwise
// the tags are those of the kit ability that leads here, or else of the effect's own ability.
const std::vector<DamageTags>& StatEffect::FindDamageTags() const {
    static const std::vector<DamageTags> OVER_TIME{DamageTags::DoT}, NONE;
    if (Context.BuffSource) {
        const std::vector<DamageTags>& tags = Context.BuffSource->Data()->_overrideDamageTags;
        return tags.empty() ? OVER_TIME : tags;
    }
    if (!Context.SourceAbility)
        return NONE;
    const Ability* root = GetRootAbility();
    return (root ? root : Context.SourceAbility.get())->Data()->_damageTags;
}

// Dealt ratings add up while received ones multiply. With default and divider both 100, dealt
// ratings of 120 and 130 give 1.5, and received ratings of 50 and 50 give 0.25, so the result is
// 0.375. Without tags only the default over the divider remains.
float StatEffect::GetDamageTypeMultiplier() {
    const int usual = _combat._damageTypeRatingDefaultValue;
    const float divider = _combat._damageTypeRatingDivider;
    const std::vector<DamageTags>& tags = FindDamageTags();
    int64_t sum = 0;
    float product = 1;
    for (auto tag = tags.begin(); tag != tags.end(); ++tag) {
        // Skips a tag that occurred earlier in the list, so a duplicate counts once.
        if (std::find(tags.begin(), tag, *tag) != tag)
            continue;
        const TagRatings& ratings = RatingsOf(*tag);
        DamageTypesApplied.push_back(ratings.Dealt);
        // A summon's dealt rating is read from its summoner, if it has one; other tags use the
        // acting unit.
        sum += int64_t(Rating(*tag == DamageTags::Summon ? SummonerOrSelf(Acting()) : Acting(), ratings.Dealt)) - usual;
        product *= Share(Receiving(), ratings.Received, divider);
    }
    // One received rating of 0 is enough to make the target immune, and this overrides the
    // effectiveness set from the element.
    if (product <= 0) {
        product = 0;
        IsEffective = Effectiveness::Immune;
    }
    return (float(usual + sum) / divider) * product;
}

const Ability* StatEffect::GetRootAbility() const {
    const Unit* source = UnitOrRemains(Context.Source);
    if (!source || !Context.SourceAbility || Context.SourceAbility->IsInKit)
        return nullptr;
    // The first ability that chains into this one wins, so the order of the source's abilities
    // matters if several do.
    for (const auto& ability : source->Abilities())
        if (AbilityUtils::DoesChainIntoAbility(*ability->Data(), Context.SourceAbilityData()->_guid))
            return ability.get();
    return nullptr;
}

// Stats outside the Dealt column, such as HealPower or the attack multipliers in
// DamageTypesApplied, yield no tag.
std::optional<DamageTags> StatEffect::GetDamageTagFromStat(StatType stat) {
    const TagRatings* found = std::ranges::find(TAG_RATINGS, stat, &TagRatings::Dealt);
    return found == std::end(TAG_RATINGS) ? std::nullopt : std::optional(found->Tag);
}

// Only a loss leeches: a multiplier of 0.2 on -50 returns 10, and an amount of 0 or more returns
// 0.
int StatEffect::CalculateLeechAmount(const Unit* source, int effectAmount) const {
    if (effectAmount >= 0 || !source)
        return 0;
    return RoundToInt(StatUtility::CalculateLeechMultiplier(Rating(source, StatType::LeechRating), _globals) *
                      -float(effectAmount));
}

// A nonzero override in the record wins. Otherwise the result is 1 while the source's active
// ability is the one behind this effect, and 0 in other cases.
int StatEffect::ThreatOverride() const {
    if (EffectData._threatOverride != 0)
        return EffectData._threatOverride;
    const Unit* source = UnitOrRemains(Context.Source);
    return source && source->ActiveAbility && source->ActiveAbility->Data() == Context.SourceAbilityData() ? 1 : 0;
}
