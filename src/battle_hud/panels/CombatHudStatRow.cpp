#include "battle_hud/panels/CombatHudStatRow.h"
#include "combat/units/Unit.h"
#include "services/DebugMember.h"

FIELDS(CombatHudStatRow, _statUpColor, _statDownColor, _upArrow, _downArrow)
DEBUG_MEMBER(CombatHudStatRow::Debug_DisableStatBuffDisplay, DebugToggleAttribute("Combat AI/Hide Stat buffs in pause UI"))

void CombatHudStatRow::Init(StaticDataManager& staticDataManager, const Unit& unit, const Stats& stats) {
    const Stat* shown = unit.Stats.Stat(stats.front());
    for (StatType type : stats)
        if (const Stat* stat = unit.Stats.Stat(type); stat->Max() > std::max(shown->Max(), 0))
            shown = stat;
    ShowName(shown->StatType);
    _totalValue->SetText(shown->StatType == StatType::HitPoints
                             ? Format("{0:N0} / {1:N0}", shown->Current(), shown->Max())
                             : FormatValue(staticDataManager, float(shown->Current()), shown->StatType, true));
    ShowChange(shown->Max(), Debug_DisableStatBuffDisplay ? shown->Max() : shown->MaxBase());
}

void CombatHudStatRow::ShowChange(int max, int maxBase) {
    _upArrow->SetActive(max > maxBase);
    _downArrow->SetActive(max < maxBase);
    _baseValue->SetColor(max > maxBase ? _statUpColor : _statDownColor);
    _baseValue->SetText(max == maxBase ? ""
                        : maxBase == 0 ? NumberText(std::abs(int64_t(max)), "N0")
                                       : NumberText(std::abs(float(max) / float(maxBase) - 1), "P0"));
}
