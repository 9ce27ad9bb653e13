/*
 * Ranks the player's units that have class data by damage dealt, healing or damage taken, and
 * rebuilds the rows each frame while the meter is on. AmountOf reads the tally that the toggles
 * choose, and OnFrame sorts the sums and fills the rows. Whether the meter is on outlives closing:
 * OnOpen recomputes only _isFTUE, which keeps the meter and its button hidden, and then applies
 * both flags.
 */
#include "battle_hud/panels/RaidTrackerPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/panels/RaidTrackerUnitInfoComponent.h"
#include "combat/units/UnitManager.h"
#include "model/battle/BattleType.h"
#include "model/units/UnitDataTracker.h"
#include "services/ServiceLocator.h"
#include "ui/FillRows.h"

FIELDS(RaidTrackerPanel, _trackers, _toggleOnOff, _toggleonState, _toggleoffState, Main, _damageToggle, _healingToggle,
       _tankToggle)

void RaidTrackerPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_units);
    _toggleOnOff->OnClick.AddListener(this, &RaidTrackerPanel::OnToggleOnOff);
}

void RaidTrackerPanel::OnOpen() {
    Panel::OnOpen();
    const BattleType type = ServiceLocator::Get<EncounterManager>()->BattleType();
    _isFTUE = type == BattleType::FtueBattle || type == BattleType::FirstTime;
    _toggleOnOff->SetActive(!_isFTUE);
    ShowState();
}

void RaidTrackerPanel::OnToggleOnOff() {
    _isOn = !_isOn;
    ShowState();
}

void RaidTrackerPanel::ShowState() {
    Main->SetActive(_isOn && !_isFTUE);
    _toggleoffState->SetActive(_isOn);
    _toggleonState->SetActive(!_isOn);
}

// Damage goes before healing, and damage taken is what remains. The tank toggle needn't be asked,
// because OnFrame has left already if no toggle is on.
int RaidTrackerPanel::AmountOf(const Unit& unit, bool special) const {
    if (_damageToggle->IsOn())
        return unit.DataTracker->GetDamageAmountDealt(StatType::HitPoints, special);
    if (_healingToggle->IsOn())
        return unit.DataTracker->GetHealingAmountDealt(StatType::HitPoints, special);
    return unit.DataTracker->GetDamageAmountRecieved(StatType::HitPoints, special);
}

void RaidTrackerPanel::OnFrame() {
    if (!_isOn || _isFTUE)
        return;
    // Without a chosen kind there is nothing to rank, so the meter switches itself off.
    if (!_damageToggle->IsOn() && !_healingToggle->IsOn() && !_tankToggle->IsOn())
        return OnToggleOnOff();

    struct Score {
        const Unit* Hero;
        int Regular, Total;
    };
    std::vector<Score> scores;
    for (const Unit* unit : _units->PlayerUnits())
        if (unit->CharacterClassData) {
            const int regular = AmountOf(*unit, false);
            // Added as doubles, since two large ints could overflow.
            scores.push_back({unit, regular, ToInt(double(regular) + AmountOf(*unit, true))});
        }
    // Equal totals keep the order of PlayerUnits, so tied rows don't trade places.
    std::ranges::stable_sort(scores, std::greater(), &Score::Total);
    FillRows(_trackers, scores, [&](RaidTrackerUnitInfoComponent& row, const Score& score) {
        // The first score is the highest after the sort. If it is 200, a hero with 50 regular and
        // 100 in total gets bars of 0.25 and 0.5. While it is 0, the bars stay empty instead of
        // dividing by zero.
        const int best = scores.front().Total;
        auto share = [best](int amount) { return best > 0 ? std::clamp(float(amount) / float(best), 0.f, 1.f) : 0; };
        row.SetInfo(score.Hero, score.Total, share(score.Regular), share(score.Total));
    });
}
