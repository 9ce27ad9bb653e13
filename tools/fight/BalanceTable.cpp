#include "tools/fight/BalanceTable.h"
#include "engine/base/Clone.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "tools/fight/KeptSquad.h"
#include "tools/fight/ManyFights.h"

using enum Fight::Hand;
using Tally = ManyFights::Tally;

static constexpr int LEVELS_BEHIND = 3;

struct BalanceRow {
    const KeptSquad& Kept;
    const Tally &OnAutoplay, &PlayedWell, &Behind;
};

static KeptSquad::Heroes Behind(KeptSquad::Heroes squad) {
    for (Shared<Character>& hero : squad) {
        auto weaker = std::make_shared<Character>(Cloned(*hero));
        weaker->CurrentLevel = std::max(1, hero->CurrentLevel - LEVELS_BEHIND);
        hero = weaker;
    }
    return squad;
}

static std::string Seconds(const Tally& tally) {
    return tally.Wins == 0 ? "" : Format("{0:F0} to {1:F0}", tally.Seconds.front(), tally.Seconds.back());
}

std::string BalanceTable::Write(Fight& fight, const std::string& folder, int seeds) {
    const std::vector<KeptSquad> squads = KeptSquad::ReadAll(folder);
    ManyFights fights(fight);
    std::vector<BalanceRow> rows;
    for (const KeptSquad& kept : squads) {
        const BattleStartParameters battle = kept.Start(kept.Squad);
        rows.push_back({kept, fights.Plan(battle, Autoplay, seeds), fights.Plan(battle, Skilled, seeds),
                        fights.Plan(kept.Start(Behind(kept.Squad)), Autoplay, seeds)});
    }
    fights.Play();

    std::string table = Format("| battle | squad | auto-play wins, of {0} | in seconds | its stars | played well | in seconds | "
                               "auto-play {1} levels lower |\n|---|---|---|---|---|---|---|---|\n",
                               seeds, LEVELS_BEHIND);
    for (const auto& [kept, onAutoplay, playedWell, behind] : rows)
        table += Format("| {0} | {1} | {2} | {3} | {4:F1} | {5} | {6} | {7} |\n", kept.Battle->_name,
                        KeptSquad::Describe(kept.Squad), onAutoplay.Wins, Seconds(onAutoplay), onAutoplay.MeanStars(),
                        playedWell.Wins, Seconds(playedWell), behind.Wins);
    return table;
}
