/*
 * Turns the roll indexes stored on a stone into lines that can be shown or added up. Main and
 * Substats look the indexes up in the data records, Combined merges lines of the same kind, and
 * TextWithRange writes one out. The lines point into the records and don't own what they point to.
 */
#include "characters/powerstones/ModStatLine.h"
#include "engine/base/MemberName.h"
#include "model/characters/Mod.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModsUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatTypeUtility.h"

std::vector<ModStatLine> ModStatLine::Main(const Mod& mod) {
    const ModData* data = ModsUtility::ModData(&mod);
    const StatModifierWeightedList* rolls = data ? data->_primaryStatModifiers.Find(data->_primaryStat) : nullptr;
    // The cast turns a negative index into a huge one, so the single range check below catches
    // both ends.
    const auto roll = size_t(mod.PrimaryStatModifierIndex);
    if (!rolls || roll >= rolls->List.size())
        return {};
    return {{&rolls->List[roll]._statModifier, rolls, 0, roll + 1 == rolls->List.size()}};
}

std::vector<ModStatLine> ModStatLine::Substats(const Mod& mod) {
    std::vector<ModStatLine> lines;
    int statIndex = 0;
    for (auto& [stat, roll] : mod.SubStats) {
        // Counted before any skip, so numbers match the stone's own order: if the second of three
        // substats has no rolls, the lines are numbered 1 and 3.
        statIndex++;
        const StatModifierWeightedList* rolls = Records().Get<ModGlobalsData>()->_substatList.Find(stat);
        if (!rolls || rolls->List.empty())
            continue;
        // An index out of range is logged and shown as the first roll, so the substat still gets a
        // line. Index 0 sets IsMax here, whereas Main sets it for the last index.
        const bool isListed = size_t(roll) < rolls->List.size();
        if (!isListed)
            Log::Error("index out of range for substat {0} on mod {1}", MemberName(stat), mod.ModDataId);
        lines.push_back({&rolls->List[isListed ? size_t(roll) : 0]._statModifier, rolls, statIndex, roll == 0});
    }
    return lines;
}

std::vector<StatModifier> ModStatLine::Combined(const std::vector<ModStatLine>& lines) {
    std::vector<StatModifier> sums;
    for (const ModStatLine& line : lines) {
        const StatModifier& rolled = *line.Rolled;
        auto sum = std::ranges::find_if(sums, [&](const StatModifier& other) {
            return other.StatType == rolled.StatType && other.ModifierType == rolled.ModifierType;
        });
        // Multiplicative values add only their distance from 1: 1.1 and 1.2 make 1.3, not 1.32,
        // and adding can't take the sum below 0. For other types the value being added loses its
        // fraction first, so 3.9 adds 3.
        if (sum == sums.end())
            sums.push_back(rolled);
        else if (rolled.ModifierType == StatModifierType::Multiplicative)
            sum->Value = std::max(0.f, sum->Value + (rolled.Value - 1));
        else
            sum->Value += std::trunc(rolled.Value);
    }
    return sums;
}

std::string ModStatLine::TextWithRange(bool useShortHand) const {
    const CombatGlobalsData* globals = Records().Globals()->_combatGlobals;
    return StatTypeUtility::GetStatModifierDisplayString(Rolled, globals, useShortHand) +
           ModsUtility::BuildMinMaxString(*Rolls, globals, true);
}
