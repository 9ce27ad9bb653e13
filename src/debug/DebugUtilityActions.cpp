/*
 * Carries out debug commands on the running game and enters them in the list of debug members. The
 * work is passed to services that are looked up at the moment of the call, so little state is kept
 * here. Commands that wait for the server or the asset cache are coroutines: the button starts one
 * without waiting for its end, and what depends on the answer stands after the co_await. Commands
 * that open another screen also close the debug menu.
 */
#include "account/AccountManager.h"
#include "alliance/raid_map/AllianceRaidMapPanel.h"
#include "assets/AssetManager.h"
#include "assets/ContentCacheUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_setup/RaidSelectState.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitMaterialController.h"
#include "debug/BattleCheats.h"
#include "debug/menu/DebugMenuRoot.h"
#include "debug/panels/RaidSelectPanel.h"
#include "engine/physics/Collider.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/net/AccountRequests.h"
#include "model/net/AllianceRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "services/ClientBootstrap.h"
#include "services/DebugMember.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "ui/UIManager.h"

static constexpr const char* TARGET_DUMMY_BATTLE = "ab54ed866ea0f465680ac07c85297572";

// A property gives the menu a getter and a setter, a button gives it a plain function.
// `DebugRaidSelect` and `TrainingDummyShortcut` carry a key as well, so DebugKeyPressManager can
// call them while the menu is closed.
DEBUG_MEMBER(DebugProperty(DebugUtility::ShowPerformanceTracker, DebugUtility::SetShowPerformanceTracker),
             DebugToggleAttribute("Show Performance"))
DEBUG_MEMBER(DebugProperty(DebugUtility::ConsoleIsVisible, DebugUtility::SetConsoleIsVisible), DebugToggleAttribute("Show Log"))
DEBUG_MEMBER(DebugProperty(DebugUtility::TimeScale, DebugUtility::SetTimeScale), DebugFloatSliderAttribute("Time Scale", 0, 5))
DEBUG_MEMBER(DebugProperty(DebugUtility::EnableCharacterRenderTest, DebugUtility::SetEnableCharacterRenderTest),
             DebugToggleAttribute("Quality/Enable Character Max 1 Renderer"))
DEBUG_MEMBER(DebugUtility::ForceGetAccount, DebugButtonAttribute("Debug/Refresh Account"))
DEBUG_MEMBER(DebugUtility::ForceCrash, DebugButtonAttribute("Debug/Force Crash"))
DEBUG_MEMBER(DebugUtility::ClearAssetCache, DebugButtonAttribute("Asset Bundles/Clear Cache"))
DEBUG_MEMBER(DebugUtility::PrintCacheSizes, DebugButtonAttribute("Asset Bundles/Print cache sizes"))
DEBUG_MEMBER(DebugUtility::DebugRaidSelect, DebugButtonAttribute("Campaign/Battle Select"), DebugKeyPressAttribute{Key::A})
DEBUG_MEMBER(DebugUtility::TrainingDummyShortcut, DebugButtonAttribute("Campaign/Target Dummy"), DebugKeyPressAttribute{Key::Q})
DEBUG_MEMBER(DebugUtility::ForceCollidersReset, DebugButtonAttribute("Debug/Force Colliders reset"))
DEBUG_MEMBER(DebugUtility::ForceUnitColliderReset, DebugButtonAttribute("Debug/Force Unit Colliders reset"))
DEBUG_MEMBER(DebugUtility::ForceTriggerColliderReset, DebugButtonAttribute("Debug/Force Trigger Colliders reset"))
DEBUG_MEMBER(DebugUtility::TimeOffsetApply, DebugButtonAttribute("Time Offset/Apply New Offset", 1))
DEBUG_MEMBER(DebugUtility::PrintUtcTime, DebugButtonAttribute("Time Offset/Print UTC Time", 4))
DEBUG_MEMBER(DebugUtility::ClearAllianceJoinTimer, DebugButtonAttribute("Alliance/Clear Join Timer"))
DEBUG_MEMBER(DebugUtility::ForceCompleteRaidNode, DebugButtonAttribute("Alliance/Force Complete Node"))
DEBUG_MEMBER(DebugUtility::ForceRaidTimeout, DebugButtonAttribute("Alliance/Force Raid Timeout"))
DEBUG_MEMBER(DebugUtility::RaidResetCharacters, DebugButtonAttribute("Alliance/Raid Reset Characters"))
DEBUG_MEMBER(DebugUtility::AddAllianceRaidCurrency, DebugButtonAttribute("Alliance/Add Raid Currency"))

void DebugUtility::SetShowPerformanceTracker(bool on) {
    // Kept even when there is no menu yet: DebugMenuRoot reads the value when it is created and
    // shows the tracker then.
    _performanceEnabled = on;
    if (DebugMenuRoot* root = DebugMenuRoot::Find())
        root->ShowPerformance(on);
}

bool DebugUtility::ConsoleIsVisible() {
    const DebugMenuRoot* root = DebugMenuRoot::Find();
    // Without a menu there is no console, which counts as hidden.
    return root && root->ShowsConsole();
}

void DebugUtility::SetConsoleIsVisible(bool on) {
    if (DebugMenuRoot* root = DebugMenuRoot::Find())
        root->ShowConsole(on);
    // Switching the log on closes the menu, switching it off leaves the menu open.
    if (on)
        DebugMenuRoot::Close();
}

// The scale is kept by the EncounterManager, so the slider shows its value even if something else
// has set it.
float DebugUtility::TimeScale() { return ServiceLocator::Get<EncounterManager>()->NormalTimeScale(); }
void DebugUtility::SetTimeScale(float scale) { ServiceLocator::Get<EncounterManager>()->SetNormalTimeScale(scale); }

void DebugUtility::SetEnableCharacterRenderTest(bool on) {
    _enableCharacterRenderTest = on;
    // Reaches the units that exist now. Destroyed ones can still be in the list and must be passed
    // over.
    for (const Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        if (!unit->IsDestroyed()) {
            // The flag is set before the renderers are enabled, so that the call below works with
            // the new value, when switching off too.
            unit->UnitMaterialController()->DebugRenderTest1Max = on;
            unit->UnitMaterialController()->EnableRenderers(true);
        }
}

void DebugUtility::ForceGetAccount() { Start(ServiceLocator::Get<AccountManager>()->RefreshAccount()); }
// Ends the process at once, without running destructors or exit handlers.
void DebugUtility::ForceCrash() { std::abort(); }

void DebugUtility::PrintCacheSizes() {
    // The division is done in double to keep the fraction: 1'572'864 bytes are shown as 1.50 MB.
    Log::Debug(Format("The cache holds {0:N2} MB", double(Content::Cache().SpaceOccupied()) / (1024 * 1024)));
}

static Task<> ClearAssetCacheAsync() {
    // A copy of the list, taken before anything is released. The loop is suspended at each
    // co_await, and other code may run meanwhile.
    const auto locators = Content::Locators();
    ServiceLocator::Get<AssetManager>()->ReleaseAll();
    for (const auto& locator : locators)
        co_await ContentCacheUtility::ClearDependencyCacheForKeys(locator->Keys());
    // Together with the line that ClearAssetCache prints before the start, this shows how much was
    // freed.
    DebugUtility::PrintCacheSizes();
    ClientBootstrap::SoftReset();  // only the start fetches and preloads what the game has just lost
}

void DebugUtility::ClearAssetCache() {
    PrintCacheSizes();
    Start(ClearAssetCacheAsync());
}

// One request serves four commands, and each caller fills in one argument and leaves the others
// neutral. The id is taken by value because a reference could dangle once the coroutine is
// suspended.
static Task<> AllianceRaidDebug(std::string nodeId, bool raidTimeout, bool resetCharacters, int allianceCurrencyAdd) {
    auto reply =
        co_await ServiceLocator::Get<HttpManager>()->AllianceRaidDebug(nodeId, raidTimeout, resetCharacters, allianceCurrencyAdd);
    // A reply without a value changes nothing, so the account keeps the alliance data it had.
    if (reply.Value)
        ServiceLocator::Get<AccountManager>()->UpdateAllianceInfo(reply.Value->AllianceInfo);
}

void DebugUtility::ClearAllianceJoinTimer() { Start(ServiceLocator::Get<AccountManager>()->DebugSetAllianceJoinTime()); }

void DebugUtility::ForceCompleteRaidNode() {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (!uiManager->IsOpen<AllianceRaidMapPanel>())
        return;
    // The node is the one selected on the open map. With none selected, no request is sent.
    if (const AllianceRaidBattleNodeData* node = uiManager->Get<AllianceRaidMapPanel>()->SelectedNode())
        Start(AllianceRaidDebug(node->_guid, false, false, 0));
}

void DebugUtility::ForceRaidTimeout() { Start(AllianceRaidDebug({}, true, false, 0)); }
void DebugUtility::RaidResetCharacters() { Start(AllianceRaidDebug({}, false, true, 0)); }
void DebugUtility::AddAllianceRaidCurrency() { Start(AllianceRaidDebug({}, false, false, 10'000)); }

void DebugUtility::DebugRaidSelect() {
    if (AllRecords<BattleData>().empty())  // or the panel, which makes its list once, would stay empty
        return;
    ServiceLocator::Get<UIManager>()->Open<RaidSelectPanel>();
    DebugMenuRoot::Close();
}

void DebugUtility::TrainingDummyShortcut() {
    BattleData* battle = Records().Get<BattleData>(TARGET_DUMMY_BATTLE, true);
    if (!battle)  // before the records are there
        return;
    // The battle is all that is given here, the other fields of the configuration keep their
    // defaults.
    ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = battle});
    DebugMenuRoot::Close();
    // From here on the switches are set for an endless fight with any squad. Nothing here sets
    // them back, and the first four can be changed in the menu.
    IgnoreMinSquadCountRequirements = true;
    ForceCharacterTier = 6;
    BattleCheats::SetInvincibilityAlly(true);
    BattleCheats::SetInvincibilityEnemy(true);
    TemplatePoolManager::Debug_DisablePrefabPools = true;
}

// Switches the objects of the chosen colliders off and on again. Inactive objects are left out, or
// the second step would switch on what was meant to be off.
static void ResetColliders(bool (*counts)(const Collider&)) {
    std::vector<Ref<Object>> objects;
    for (const Scene* scene : Scenes::Loaded())
        for (const Object* root : scene->Roots())
            for (const Collider* collider : root->GetAllInChildren<Collider>())
                if (counts(*collider) && collider->Owner().ActiveInHierarchy())
                    objects.emplace_back(&collider->Owner());
    // The objects are collected first, as switching them could change the hierarchy during the
    // walk. Each reference is tested before both steps, because switching one object may destroy
    // another, or itself. An object with two matching colliders is listed and switched twice.
    for (const Ref<Object>& object : objects)
        for (bool active : {false, true})
            if (object)
                object->SetActive(active);
}

void DebugUtility::ForceCollidersReset() {
    ResetColliders([](const Collider&) { return true; });
}

void DebugUtility::ForceUnitColliderReset() {
    // Matches colliders on the very object that holds the Unit, not those on its children.
    ResetColliders([](const Collider& collider) { return collider.Owner().Get<Unit>() != nullptr; });
}

void DebugUtility::ForceTriggerColliderReset() {
    ResetColliders([](const Collider& collider) { return collider._isTrigger; });
}

/// Until it is next that day at this time of day, by the device's clock. It has whole seconds, so today's has just passed.
static double SecondsUntil(int month, int day) {
    const DateTime now = UnixTimeUtility::Epoch.AddTicks(ToLong(Clock::Now() * DateTime::SECOND));
    const DateTime date = DateTime::Of(now.Year(), month, day);
    // The sliders allow day 31 in every month, so the date is compared with what was asked for:
    // day 31 in month 4 is refused. February 29 passes in leap years alone, judged by the current
    // year.
    if (month < 1 || day < 1 || date.Month() != month || date.Day() != day)
        throw std::out_of_range(Format("this year has no day {0} in month {1}", day, month));
    // Dividing and multiplying again cuts the time to whole seconds: 12:00:00.5 becomes 12:00:00.
    const DateTime target = date.AddTicks(now.TimeOfDay() / DateTime::SECOND * DateTime::SECOND);
    // At 12:00:00.5 on May 10, May 12 gives two days less half a second, 172'799.5. March 1 has
    // passed, so it is taken from next year, which keeps the offset from being negative.
    return (target < now ? target.AddMonths(12) : target) - now;
}

static Task<> TimeOffsetApplyAsync(double offset) {
    // The reset waits for the server's answer, so that the client starts again under the new time.
    co_await ServiceLocator::Get<HttpManager>()->DebugServerTimeOffset(offset);
    ClientBootstrap::SoftReset();
}

void DebugUtility::TimeOffsetApply() {
    // Worked out before the choice below, so an impossible date throws before client or server is
    // changed.
    const double offset = SecondsUntil(TimeOffsetMonth, TimeOffsetDay);
    if (ClientOnly)
        UnixTimeUtility::SetServerTimeOffset(offset);
    else
        Start(TimeOffsetApplyAsync(offset));
}
