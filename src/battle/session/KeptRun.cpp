#include "battle/session/KeptRun.h"
#include "account/PlayerAccount.h"
#include "engine/base/Json.h"
#include "engine/device/Preferences.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ConfirmYesNoPanel.h"

static std::string Key() { return "KeptRun of " + PlayerAccount().Id; }

void KeptRun::Keep(const BattleResult& soFar) { Preferences::SetString(Key(), ToJson(soFar)); }
void KeptRun::Forget() { Preferences::Delete(Key()); }

/// What the server refuses it knows already: only its answer was lost.
static Task<> Report(Shared<BattleResult> run) {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    const auto reply = co_await ServiceLocator::Get<HttpManager>()->BattleComplete(run);
    if (reply.IsLost() || reply.ResponseCode == ASK_AGAIN)
        co_return accountManager->CatchUp();
    KeptRun::Forget();
    if (!reply.Value)
        co_return;
    accountManager->UpdateUserAccount(reply.Value->UserAccount);
    accountManager->OnBattleComplete.Invoke();
    if (!reply.Value->Loot.empty())
        ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(reply.Value->Loot, run->Characters(), {},
                                                                                     false);
}

Task<> KeptRun::Claim() {
    const std::string kept = Preferences::GetString(Key());
    if (kept.empty())
        co_return;
    try {
        co_await Report(FromJson<std::shared_ptr<BattleResult>>(kept));
    } catch (const JsonError& error) {  // of another version
        Log::Error(error);
        Forget();
    } catch (const std::exception& error) {
        Log::Error(error);
    }
}

Task<Shared<BattleStartResponse>> KeptRun::StartBattle(BattleData* battle, std::vector<Shared<Character>> characters) {
    const auto untilHeIsBack = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->HoldBack();
    co_await Claim();
    if (Preferences::Has(Key()) &&
        !co_await ConfirmYesNoPanel::Confirms("The Undercroft", "The connection was lost before your last run there was counted. "
                                                                "If you fight now, all that it won is gone. Fight all the same?"))
        co_return nullptr;
    co_return co_await ServiceLocator::Get<AccountManager>()->BattleStart(battle, std::move(characters));
}
