/*
 * Finds for each kept battle the strongest squad that its heroes, bench included, can form, by
 * playing them all out in rounds. AllSquads forms the candidates, FindBest lets them fight on ever
 * more seeds and drops the weaker ones, and Write turns the winners into two Markdown tables.
 * Heroes from the bench are first raised to the squad's progress, so that they compete on equal
 * terms. One ManyFights serves all battles; a candidate only points to its latest tally there.
 */
#include "tools/fight/BestSquads.h"
#include "engine/base/Clone.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tools/fight/KeptSquad.h"
#include "tools/fight/ManyFights.h"

using Heroes = KeptSquad::Heroes;

/// After each round only the best go on.
struct Round {
    int Seeds;
    size_t Share, AtLeast;  // one of so many goes on
};
// Of 300 squads 60 go on, then 15, then one. Of 20 squads 12 go on, since a fifth would be fewer
// than AtLeast, then 6, then one.
static constexpr Round ROUNDS[] = {{2, 5, 12}, {6, 4, 6}, {20, 1000, 1}};

struct Candidate {
    Heroes Squad;
    const ManyFights::Tally* Tally = nullptr;

    // Smaller is better: wins are negated, so {-20, 40} comes before {-20, 55}, and both before
    // {-19, 10}. Needs a Tally, which FindBest sets.
    std::pair<int, float> Rank() const { return {-Tally->Wins, Tally->MeanSeconds()}; }
};

static const std::string& ActiveAbilityOf(const Character& hero) {
    const ClassData& classData = *CharacterUtils::GetUnitData(&hero)->_class.Data();
    return dynamic_cast<const CharacterClassData&>(classData)._activeAbility.Ability()->_guid;
}

/// One from the bench, as far as the squad has come: it takes its middle one as a model.
static Shared<Character> Raised(const Character& hero, const Heroes& squad) {
    const Character& model = *squad[squad.size() / 2];
    auto raised = std::make_shared<Character>(Cloned(hero));
    raised->CurrentLevel = model.CurrentLevel;
    raised->CurrentTier = std::max(hero.CurrentTier, model.CurrentTier);
    // The hero gets gear of its own, of the tier that the model wears in that slot; where it has
    // none for the slot, it keeps what it had.
    for (const auto& [slot, id] : model.Equipment) {
        const EquipmentSlotTypeStringDictionary gear =
            CharacterUtils::GetEquipmentForGivenTier(raised.get(), Records().Get<EquipmentData>(id)->_equipmentTier);
        if (const std::string* own = gear.Find(slot))
            raised->Equipment[slot] = *own;
    }
    // Upgrades are kept by ability, so the model's value is read under the model's active ability
    // and written under the hero's.
    raised->AbilityUpgrades[ActiveAbilityOf(hero)] = model.AbilityUpgrades.Get(ActiveAbilityOf(model));
    return raised;
}

/// All of that size, each once with everybody as its leader.
static std::vector<Candidate> AllSquads(const Heroes& roster, size_t size) {
    std::vector<Candidate> squads;
    std::vector<char> isIn(roster.size());
    // The flags start in descending order, so prev_permutation meets each choice once: two of four
    // are 1100, 1010, 1001, 0110, 0101 and 0011, with two leaders each 12 candidates.
    std::fill_n(isIn.begin(), std::min(size, roster.size()), true);
    do {
        Heroes squad;
        for (size_t i = 0; i < roster.size(); i++)
            if (isIn[i])
                squad.push_back(roster[i]);
        for (size_t leader = 0; leader < squad.size(); leader++) {
            squads.push_back({squad});
            // Brings the leader to the front and keeps the others in order: the third of A B C
            // gives C A B.
            std::rotate(squads.back().Squad.begin(), squads.back().Squad.begin() + leader,
                        squads.back().Squad.begin() + leader + 1);
        }
    } while (std::ranges::prev_permutation(isIn).found);
    return squads;
}

static Candidate FindBest(ManyFights& fights, Fight::Hand playedBy, const KeptSquad& kept, const Heroes& roster) {
    std::vector<Candidate> squads = AllSquads(roster, size_t(CampaignUtility::PlacesToFill(kept.Battle)));
    for (const auto& [seeds, share, atLeast] : ROUNDS) {
        for (Candidate& squad : squads)
            squad.Tally = &fights.Plan(kept.Start(squad.Squad), playedBy, seeds);
        // All squads of the round are planned before this plays them, and ranked only afterwards.
        fights.Play();
        std::ranges::stable_sort(squads, {}, &Candidate::Rank);
        squads.resize(std::min(squads.size(), std::max(squads.size() / share, atLeast)));
    }
    return squads.front();
}

std::string BestSquads::Write(Fight& fight, Fight::Hand playedBy, const std::string& folder) {
    ManyFights fights(fight);
    std::string battles = Format("| best squad, led by the first | battle | wins of {0} | seconds |\n|---|---|---|---|\n",
                                 std::end(ROUNDS)[-1].Seeds);
    OrderedMap<std::string, std::string> uses;  // battles by hero
    for (const KeptSquad& kept : KeptSquad::ReadAll(folder)) {
        Heroes roster = kept.Squad;
        for (const Shared<Character>& hero : kept.Bench)
            roster.push_back(Raised(*hero, kept.Squad));
        // Makes an empty entry, so that a hero in no best squad still gets a row, with "none".
        for (const Shared<Character>& hero : roster)
            uses[CharacterUtils::GetUnitData(hero.get())->_name];
        const Candidate best = FindBest(fights, playedBy, kept, roster);
        battles += Format("| {0} | {1} | {2} | {3:F0} |\n", KeptSquad::Describe(best.Squad), kept.Battle->_name, best.Tally->Wins,
                          best.Tally->MeanSeconds());
        for (const Shared<Character>& hero : best.Squad) {
            std::string& where = uses[CharacterUtils::GetUnitData(hero.get())->_name];
            where += (where.empty() ? "" : ", ") + kept.Battle->_name;
        }
    }
    std::string heroes = "| hero | in the best squad of |\n|---|---|\n";
    for (const auto& [name, where] : uses)
        heroes += Format("| {0} | {1} |\n", name, where.empty() ? "none" : where);
    return battles + "\n" + heroes;
}
