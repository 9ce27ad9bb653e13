#include "battle/session/KeptFight.h"
#include "account/PlayerAccount.h"
#include "engine/base/Json.h"
#include "engine/device/Preferences.h"
#include "model/characters/Character.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ConfirmYesNoPanel.h"

/// So devices know it from the time when only runs of the Undercroft were kept.
static std::string Key() { return "KeptRun of " + PlayerAccount().Id; }

void KeptFight::Keep(const BattleResult& soFar) {
    if (!soFar.Id.empty())
        Preferences::SetString(Key(), ToJson(soFar));
}

void KeptFight::Forget() { Preferences::Delete(Key()); }

bool KeptFight::IsKept() { return Preferences::Has(Key()); }

/// False while the server can't be heard. What it refuses will never count, or has done so long ago.
static Task<bool> Report(bool allowRetry) {
    const std::string kept = Preferences::GetString(Key());
    if (kept.empty())
        co_return true;
    const auto fight = std::make_shared<BattleResult>();
    try {
        *fight = FromJson<BattleResult>(kept);
    } catch (const JsonError& error) {  // of another version
        Log::Error(error);
        KeptFight::Forget();
        co_return true;
    }
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    const auto reply = co_await ServiceLocator::Get<HttpManager>()->BattleComplete(fight, allowRetry);
    const auto wasAnotherQuicker = [&] { return Preferences::GetString(Key()) != kept; };
    if (reply.Value || (allowRetry && reply.IsLost()))  // a quiet try comes again by itself
        accountManager->CatchUp();                      // the answer may be as old as the fight
    if (reply.IsNetworkError || reply.ResponseCode >= 500)
        co_return wasAnotherQuicker();
    if (reply.Value && co_await accountManager->BringUpToDate() && accountManager->AllianceRaid())
        co_await accountManager->GetAlliance(false);  // he may have fought there
    if (wasAnotherQuicker())
        co_return true;
    KeptFight::Forget();
    if (!reply.Value)
        co_return true;
    accountManager->OnBattleComplete.Invoke();
    if (!reply.Value->Loot.empty())
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(reply.Value->Loot, fight->Characters(), {},
                                                                                     false);
    co_return true;
}

Task<bool> KeptFight::Claim() {
    try {
        co_return co_await Report(false);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return false;
    }
}

Task<Shared<BattleStartResponse>> KeptFight::StartBattle(BattleData* battle, std::vector<Shared<Character>> characters) {
    const auto untilHeIsBack = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->HoldBack();
    const bool mayHaveWon = IsKept();
    if (!co_await Report(true) &&
        !co_await ConfirmYesNoPanel::Confirms("Your Last Fight", "The connection was lost before your last fight was counted. If "
                                                                 "you begin another now, it may never be. Fight all the same?"))
        co_return nullptr;
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    const auto leader = characters.empty() ? nullptr : accountManager->GetCharacterByUnitID(characters[0]->UnitDataID, true);
    if (mayHaveWon && !WeaponQuestUtility::MayGo(leader.get(), *battle))  // he has just been handed the weapon
        co_return nullptr;
    co_return co_await accountManager->BattleStart(battle, std::move(characters));
}
