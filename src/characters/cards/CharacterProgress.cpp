/*
 * Reads from the global curves what a level or tier needs, and turns that into texts and shares of
 * a bar.
 */
#include "characters/cards/CharacterProgress.h"
#include "engine/base/Format.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"

namespace CharacterProgress {

int XPNeeded(int level) { return Records().Globals()->_characterXPCurve->Evaluate(level); }

std::optional<int> ShardsNeeded(int tier) {
    const StatCurveData& curve = *Records().Globals()->_characterShardCurve;
    // The curve's values are counted from tier 0; a tier past the last has no next step.
    return tier < int(curve._values.size()) ? std::optional(curve.Evaluate(tier)) : std::nullopt;
}

std::string ShardText(int shards, int tier) {
    const std::optional<int> needed = ShardsNeeded(tier);
    return needed ? Format("{0}/{1}", shards, *needed) : Format("{0}/MAX", shards);
}

// With 100 needed for level 2, taking 60 from level 3 with 10 uses up the 10, then leaves 50 of
// level 2's 100. At level 1 it stops at 0.
void TakeBack(int& level, int& xp, int earned, int (*needed)(int level)) {
    while (earned > xp && level > 1) {
        earned -= xp;
        xp = needed(--level);
    }
    xp = std::max(xp - std::max(earned, 0), 0);
}

static float Share(int has, int needed) { return needed > 0 ? std::clamp(float(has) / float(needed), 0.f, 1.f) : 1; }

float XPShare(int xp, int level) { return Share(xp, XPNeeded(level)); }
float ShardShare(int shards, int tier) { return Share(shards, ShardsNeeded(tier).value_or(0)); }

}  // namespace CharacterProgress
