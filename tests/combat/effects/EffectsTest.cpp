/*
 * Sets up a battle between one unit of each side, under rules whose figures are easy to reckon
 * with, and gives the effect tests their tools. The constructor sets the rules, begins the battle,
 * places Ally and Foe and lets combat feedback write into Shown. Records written as JSON pass
 * through Read, which keeps them, and become the buffs, effects and abilities that the tests bring
 * to bear on Foe. CountDraws measures how much chance an action uses.
 */
#include "tests/combat/effects/EffectsTest.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/ai/ThreatTable.h"
#include "combat/visuals/CombatFeedback.h"
#include "engine/base/Json.h"
#include "model/battle/RandomManager.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

// The abilities last-gasp and first-breath only set an encounter parameter, so that a test can see
// from outside that they ran. The delay of 0.3 seconds leaves a while in which a dying dummy-bomb
// can be caught still casting.
static constexpr std::string_view RECORDS = R"([
  {"StatCurveData": "thousand", "_values": {"1": 1000}},
  {"ClassData": "dummy-stats", "_hitPoints": "thousand", "_shieldPoints": "thousand", "_moveSpeed": "pace-steady",
    "_aggroRating": "threat-usual"},
  {"UnitData": "dummy", "_name": "Dummy", "_class": "dummy-stats", "_modelAsset": "world/enemies/Gnasher", "_aiStrategy": "mob"},
  {"UnitData": "dummy-boss", "_class": "dummy-stats", "_modelAsset": "world/enemies/Gnasher", "_aiStrategy": "mob",
    "_isMainBoss": true, "_dontRemoveOnDeath": true},
  {"UnitData": "dummy-bomb", "_class": "dummy-stats", "_modelAsset": "world/enemies/Gnasher", "_aiStrategy": "mob",
    "_deathAbility": "last-gasp", "_spawnAbility": "first-breath", "_startingBuffs": ["mark"], "_abilities": ["clobber"]},
  {"AbilityData": "last-gasp", "_abilityStartPayloads": [{"_deliveryDelaySeconds": 0.3,
    "_abilityEffect": {"_effectType": "EventParameter", "_eventParameter": "gasped", "_eventParameterValue": 1}}]},
  {"AbilityData": "first-breath", "_abilityDuration": 0.1, "_abilityStartPayloads": [
    {"_abilityEffect": {"_effectType": "EventParameter", "_eventParameter": "breathed", "_eventParameterValue": 1}}]},
  {"UnitData": "dummy-chainer", "_class": "dummy-stats", "_modelAsset": "world/enemies/Gnasher", "_aiStrategy": "mob",
    "_abilities": ["opener"]},
  {"AbilityData": "opener", "_damageTags": ["AoE"],
    "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "UseAbility", "_chainAbility": "last-gasp"}}]},
  {"BuffData": "mark", "_tags": ["Marked"]},
  {"BuffData": "brand", "_tags": ["marked"], "_notRemovable": true},
  {"BuffData": "curse", "_applyDebuffResistanceCheck": true},
  {"HazardData": "halo", "_radius": 1},
  {"HazardData": "stench", "_radius": 1}])";

EffectsTest::EffectsTest()
    : BattleTest(RECORDS)
    , Rules(Records->Globals()->_combatGlobals) {
    Rules->_critChanceBaseValue = 0;
    Rules->_damageTypeRatingDefaultValue = Rules->_defaultHealReceiveRating = Rules->_defaultAccuracyRating = 100;
    // With every divider at 100 a rating of 50 counts as 0.5, and a default of 100 as 1, which
    // changes nothing when multiplied.
    for (float* divider : {&Rules->_damageTypeRatingDivider, &Rules->_healReceiveDivider, &Rules->_damageReceiveDivider,
                           &Rules->_accuracyRatingDivider, &Rules->_critRatingDivider, &Rules->_critPowerDivider,
                           &Rules->_blockChanceRatingDivider, &Rules->_blockAmountRatingDivider, &Rules->_pierceRatingDivider,
                           &Rules->_leechRatingDivider, &Rules->_debuffResistanceRatingDivider})
        *divider = 100;
    // The rules are written before this, so that neither the battle nor the dummies begin under
    // the former figures.
    Begin();
    Ally = Dummy(true);
    Foe = Dummy(false);

    CombatFeedback& feedback = *ServiceLocator::Get<CombatFeedback>();
    feedback.OnDamage.AddListener(
        this, [this](Unit*, Unit*, int amount, bool, const StatEffect&) { Shown += std::to_string(amount) + ";"; });
    feedback.OnImmunity.AddListener(this, [this](Unit*, Unit*, const std::string& name) { Shown += "immune " + name + ";"; });
    // The word is captured by value, because the loop's variable is gone by the time a signal
    // fires.
    for (auto [signal, word] : {std::pair{&feedback.OnBlock, "block;"},
                                {&feedback.OnMiss, "miss;"},
                                {&feedback.OnDebuffResist, "resist;"},
                                {&feedback.OnFlinch, "flinch;"},
                                {&feedback.OnExecute, "execute;"}})
        signal->AddListener(this, [this, word](Unit*, Unit*) { Shown += word; });
}

Unit* EffectsTest::Dummy(bool playerControlled, std::string_view id) {
    return Passive(Spawn(id, {playerControlled ? -2 : 2, 0, 0}, 1, playerControlled));
}

// Changes the current value alone: a dummy set to 10 hit points still has a maximum of 1,000.
void EffectsTest::Set(Unit* unit, const Values& values) {
    for (auto [stat, value] : values)
        unit->Stats.Stat(stat)->SetCurrent(value);
}

std::string EffectsTest::BuffsOf(const Unit* unit) {
    std::string ids;
    for (const auto& buff : unit->Buffs->Buffs())
        ids += (ids.empty() ? "" : " ") + buff->Data()->_guid;
    return ids;
}

/// They outlive the arena, whose units point at them to the last.
StaticData* EffectsTest::Read(const std::string& kind, const std::string& id, const std::string& fields) {
    // Holding pointers lets the vector grow without moving the records, so references handed out
    // earlier stay good.
    static std::vector<std::unique_ptr<VirtualRecord>> kept;
    const std::string text = "{\"" + kind + "\": \"" + id + "\"" + (fields.empty() ? "" : ", ") + fields + "}";
    return static_cast<StaticData*>(kept.emplace_back(std::move(ReadRecords("test", text, StaticData::_classTable).at(0))).get());
}

const BuffData& EffectsTest::NewBuff(const std::string& id, const std::string& fields) {
    return *static_cast<BuffData*>(Read("BuffData", id, fields));
}

// Each call wraps the fields in a buff of its own, since the effect lives inside that buff's
// record and is kept along with it.
const EffectData& EffectsTest::NewEffect(const std::string& fields) {
    return NewBuff("holder", R"("_startEffects": [{)" + fields + "}]")._startEffects.at(0);
}

std::shared_ptr<Ability> EffectsTest::NewAbility(const std::string& fields) {
    return std::make_shared<Ability>(static_cast<AbilityData*>(Read("AbilityData", "trial", fields)), true, 1, true);
}

bool EffectsTest::Apply(const std::string& fields, const EffectContext& context) {
    return EffectFactory::CreateEffect(context, NewEffect(fields))->Apply();
}

void EffectsTest::Hit(int amount) { Apply(R"("_calculationType": "FixedAmount", "_effectValue": )" + std::to_string(amount)); }

// Runs the deed from a known seed, takes the draw that follows as a mark, then starts again from
// the same seed and counts the draws before the mark. After a deed of two draws the mark is the
// third, so the loop passes over two. An equal value among the earlier draws would make the count
// too small. The random manager is left seeded anew for whatever comes next.
int EffectsTest::CountDraws(const Action& deed, int seed) {
    RandomManager& random = *ServiceLocator::Get<RandomManager>();
    random.Initialize(seed);
    deed();
    const float next = random.Next01(RandomType::Combat);
    random.Initialize(seed);
    int draws = 0;
    while (random.Next01(RandomType::Combat) != next && draws < 100)
        draws++;
    return draws;
}
