/*
 * Turns the warnings that CombatFeedback raises into rows under _contentRect, and takes them away
 * when the unit that they warn of dies. Both Show overloads get their row from AddRow, which gives
 * none unless the panel is open. From there each row runs by itself and returns to the pool.
 */
#include "battle_hud/panels/RaidWarningPanel.h"
#include "assets/TemplatePoolManager.h"
#include "battle_hud/panels/RaidWarningElement.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/CombatFeedback.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"
#include "ui/UIManager.h"

FIELDS(RaidWarningPanel, _raidWarningElementPrefab, _contentRect)
DEBUG_MEMBER(RaidWarningPanel::DebugTest, DebugKeyPressAttribute{Key::Alpha1})

void RaidWarningPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_prefabPoolManager);
    // Listening starts in Init and not on opening, so warnings arrive while the panel is closed
    // too, and AddRow turns them away.
    ServiceLocator::Get<CombatFeedback>()->OnRaidWarning.AddListener(this, [this](const AbilityInfo& ability) { Show(ability); });
    ServiceLocator::Get<UnitManager>()->OnUnitDeath.AddListener(this, &RaidWarningPanel::ForgetWarningsOf);
}

void RaidWarningPanel::ForgetWarningsOf(Unit* dead) {
    for (RaidWarningElement* row : _contentRect->GetAllInChildren<RaidWarningElement>())
        if (row->IsOfOne(dead->Abilities()))
            row->Recycle();
}

/// Nothing while it is closed: the row would wait, and warn of something long past.
RaidWarningElement* RaidWarningPanel::AddRow() {
    if (State() != PanelState::Open)
        return nullptr;
    return _prefabPoolManager->RetrieveOrInstantiate(_raidWarningElementPrefab, _contentRect.Get()).Get();
}

void RaidWarningPanel::Show(const AbilityInfo& ability) {
    if (RaidWarningElement* row = AddRow())
        row->Setup(ability);
}

void RaidWarningPanel::Show(const AssetReference& icon, std::string text) {
    if (RaidWarningElement* row = AddRow())
        row->Setup(icon, std::move(text));
}

float RaidWarningPanel::LowerEdge() const {
    // With the rows' area at Y 40 and 120 high, this gives 160. A closed panel or an area without
    // height gives 0.
    const Rect rows = State() == PanelState::Open ? _contentRect->Get<Widget>()->Place() : Rect();
    return rows.Height > 0 ? rows.Y + rows.Height : 0;
}

void RaidWarningPanel::OnClose() {
    // Rows in mid-animation go with the panel, so none of them is seen at the next opening.
    _contentRect->DestroyChildren();
    Panel::OnClose();
}

void RaidWarningPanel::DebugTest() {
    if (auto* panel = ServiceLocator::Get<UIManager>()->Get<RaidWarningPanel>(); panel->State() == PanelState::Open)
        panel->Show({}, "omg test");
}
