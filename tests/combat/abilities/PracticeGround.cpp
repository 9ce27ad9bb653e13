/*
 * Builds the small battle that the ability tests run in and gives them direct control over it. The
 * constructor joins the post's records with the test's own, spells out the shorthand and begins
 * the battle, so units can be placed from then on. Cast goes through the casting state and needs
 * Ticks to play out, while Deliver applies an ability's start payloads at once.
 */
#include "tests/combat/abilities/PracticeGround.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "engine/scene/Object.h"

static constexpr std::string_view POST = R"(
    {"UnitData": "post", "_name": "Post", "_class": "post-stats", "_modelAsset": "world/enemies/Gnasher", "_radius": 0.5,
      "_height": 1.2, "_aiStrategy": "mob", "_optimalRange": 1},
    {"ClassData": "post-stats", "_name": "Post", "_hitPoints": "health-monstrous", "_moveSpeed": "pace-steady"})";

// Plain text replacement, so a shorthand word is replaced wherever it occurs, even within a name.
// HURT(100) becomes an effect with the fixed amount -100.
static std::string Spelled(std::string text) {
    auto replace = [&](std::string_view word, std::string_view meaning) {
        for (size_t at; (at = text.find(word)) != text.npos;)
            text.replace(at, word.size(), meaning);
    };
    for (size_t at; (at = text.find("HURT(")) != text.npos;) {
        // The first closing bracket after HURT( ends the effect, so the amount must be a bare
        // number and the bracket must be there.
        text[text.find(')', at)] = '}';
        text.replace(at, 5, R"({"_calculationType": "FixedAmount", "_effectValue": -)");
    }
    replace("FOES", R"([{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}, {"_type": "IsAlive"}])");
    replace("FRIENDS", R"([{"_type": "MatchesAfiiliation", "_targetAffiliation": "Ally"}, {"_type": "IsAlive"}])");
    return text;
}

// The comma is added only if there are further records, since a trailing one would not be valid
// JSON. Begin has to run here, before the members of derived fixtures place their posts.
PracticeGround::PracticeGround(std::string_view records)
    : BattleTest("[" + std::string(POST) + (records.empty() ? "" : ",") + Spelled(std::string(records)) + "]") {
    Begin();
}

// Sets the scene object and the ground position together, so that the two agree.
void PracticeGround::Move(Unit* unit, Vec3 to) { unit->Owner().SetPosition(unit->GroundPosition = to); }

// Leaves the stat full, so Lost gives 0 after hit points are set.
void PracticeGround::SetStat(Unit* unit, StatType stat, int value) {
    unit->Stats.Stat(stat)->SetMax(value);
    unit->Stats.Stat(stat)->SetCurrent(value);
}

Unit* PracticeGround::Post(Vec3 at, bool playerControlled) {
    Unit* post = Passive(Spawn("post", at, 1, playerControlled));
    Move(post, at);
    post->SetForward({1, 0, 0});
    return post;
}

std::shared_ptr<AbilityCommand> PracticeGround::Cast(Unit* caster, std::string_view abilityId, std::vector<TargetRef> targets) {
    // Makes a new Ability for each cast, so a cooldown from an earlier one does not stand in the
    // way.
    return Cast(caster, std::make_shared<Ability>(Get<AbilityData>(abilityId), caster->PlayerControlled, 1.f, true), targets);
}

std::shared_ptr<AbilityCommand> PracticeGround::Cast(Unit* caster, std::shared_ptr<Ability> ability,
                                                     std::vector<TargetRef> targets) {
    auto command = std::make_shared<AbilityCommand>(std::move(ability));
    // An empty list means that no targets are set at all.
    if (!targets.empty())
        command->SetTargets(std::move(targets));
    caster->StrategyDriver->CurrentCommand = command;
    caster->CastingState()->EnterCastingState(command);
    return command;
}

bool PracticeGround::Deliver(Unit* caster, std::string_view abilityId, const TargetRef& target) {
    bool anyApplied = false;
    for (const AbilityPayload& payload : Get<AbilityData>(abilityId)->_abilityStartPayloads)
        for (const auto& effect : CasterUtils::BuildEffects(caster, 1, {target}, {target->Position()}, payload, {}, {}))
            anyApplied = effect->Apply() || anyApplied;
    return anyApplied;
}

void PracticeGround::Ticks(int count) { Run(float(count) * TICK, TICK); }

testing::AssertionResult IsNear(Vec3 found, Vec3 expected, float tolerance) {
    return testing::AssertionResult(glm::distance(found, expected) <= tolerance)
           << "it is " << found.x << " " << found.y << " " << found.z;
}
