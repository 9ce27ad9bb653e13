#include "meta/home/GravemoorNotificationManager.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/FlagGuard.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "meta/home/HomeState.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/store/RotatingStoreData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "net/HttpManager.h"
#include "net/NetworkRetryPanel.h"
#include "realtime/SessionManager.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/MaintenanceBox.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

FIELDS(GravemoorNotificationManager)
DEBUG_MEMBER(GravemoorNotificationManager::TestNotification, DebugButtonAttribute("Notifications/Test"))

static constexpr double LONG_PAUSE_SECONDS = 120;

void GravemoorNotificationManager::Initialize() {
    if (!std::exchange(_oneTimeInit, true)) {
        Notifications::RegisterChannel("qlv", "Default Game Channel", "Generic notifications");
        ServiceLocator::Populate(_accountManager, _dataManager, _networkManager, _sessionManager);
        for (Signal<>* signal :
             {&_accountManager->OnExpeditionsUpdated, &_accountManager->OnBattleComplete, &_accountManager->EnergyUpdated})
            signal->AddListener(this, &GravemoorNotificationManager::UpdateNotifications);
        Device::OnPause.AddListener(this, &GravemoorNotificationManager::OnPause);
        Device::OnResume.AddListener(this, &GravemoorNotificationManager::OnResume);
    }
    if (_dataManager->IsReady())
        UpdateNotifications();
}

void GravemoorNotificationManager::UpdateNotifications() {
    if (!_oneTimeInit)
        return;
    Notifications::CancelAllScheduled();
    Notifications::DismissAllDisplayed();
    ScheduleAllNotifications();
}

/// At a time of the server's, which the device may have wrong. What is due already would appear at once, each time that they are
/// planned.
void GravemoorNotificationManager::CreateNotification(std::string title, std::string body, DateTime utcTime) {
    const double time = UnixTimeUtility::ToUnixTime(utcTime) - UnixTimeUtility::ServerTimeOffset();
    if (time < Clock::Now() + 1)
        return;
    if (!Notifications::Schedule(
            {std::move(title), std::move(body), time, "logos_gravemoor_smallnotif", "logos_gravemoor_notif"}))
        Log::Error("Did not send notification. Platform not supported.");
}

static DateTime InSeconds(double seconds) { return UnixTimeUtility::FromUnixTime(UnixTimeUtility::Now() + seconds); }

void GravemoorNotificationManager::ScheduleAllNotifications() const {
    const PrefsWrapper& wanted = *_accountManager->UserPrefs();
    const UserAccount& account = *_accountManager->UserAccount();
    if (wanted.OtherNotifications)
        ScheduleForGuild();
    if (wanted.StoreNotifications)
        ScheduleForStore(account);
    if (wanted.EnergyNotifications)
        ScheduleForEnergies(account);
    if (wanted.OtherNotifications)
        ScheduleForExpedition(account);
}

void GravemoorNotificationManager::ScheduleForGuild() const {
    for (int days : {1, 2})
        CreateNotification("Your guild is waiting!", "Time to raid!", UnixTimeUtility::NowDateTime().AddDays(days));
    CreateNotification("Your guild needs their leader!", "Come help us take out the baddies!",
                       UnixTimeUtility::NowDateTime().AddDays(3));
}

void GravemoorNotificationManager::ScheduleForStore(const UserAccount& account) const {
    const RotatingStoreData* shop = StoreUtility::GetStoreData(RotatingStoreType::ItemShop);
    const int next = StoreUtility::TimeUntilNextStoreRefresh(account, *shop);
    const bool isOpen = _accountManager->IsFeatureUnlocked(_dataManager->Get<FeatureUnlockGlobalsData>()->_itemShop);
    for (int refreshes : {0, 1, 3, 5, 7})
        if (refreshes == 0 || isOpen)
            CreateNotification("New Store Items", "Come check out the new inventory in the shops.",
                               InSeconds(next + double(refreshes) * shop->_rotatingStoreRefreshRate));
}

void GravemoorNotificationManager::ScheduleForEnergies(const UserAccount& account) const {
    struct Notice {
        const std::string& Energy;
        const char *FullTitle, *FullBody, *FreeTitle, *FreeBody;
    };
    const GlobalsData& globals = *_dataManager->Globals();
    const Notice notices[] = {{globals._campaignEnergy._guid, "Campaign Energy Full", "Time to get back to the dungeons!",
                               "Free Campaign Energy", "Come claim your free campaign energy!"},
                              {globals._raidEnergy._guid, "Raid Energy Full", "These bosses aren't going to loot themselves!",
                               "Free Raid Energy", "Come claim your free raid energy!"}};
    for (const Notice& notice : notices)
        if (const UserEnergy* energy = account.Energies->UserEnergies.Find(notice.Energy))
            CreateNotification(notice.FullTitle, notice.FullBody,
                               UnixTimeUtility::FromUnixTime(EnergyUtils::FullEnergyTime(*energy, account)));
    for (const Notice& notice : notices)
        if (const UserEnergy* energy = account.Energies->UserEnergies.Find(notice.Energy))
            CreateNotification(notice.FreeTitle, notice.FreeBody,
                               UnixTimeUtility::FromUnixTime(EnergyUtils::NextFreeEnergyTime(*energy)));
}

/// For the one that ends first of those under way.
void GravemoorNotificationManager::ScheduleForExpedition(const UserAccount& account) const {
    const Expedition* next = nullptr;
    auto remaining = [&](const Expedition* expedition) { return ExpeditionUtils::TimeRemaining(*expedition, account); };
    for (const Shared<Expedition>& expedition : account.ExpeditionInfo->Expeditions)
        if (ExpeditionUtils::GetSimulatedState(*expedition, account) == ExpeditionState::InProgress &&
            (!next || remaining(expedition.get()) < remaining(next)))
            next = expedition.get();
    if (!next || next->Characters.empty())
        return;
    Shared<Character> character = _accountManager->GetCharacterByUnitID(next->Characters[0], true);
    if (const UnitData* unit = character ? CharacterUtils::GetUnitData(character.get()) : nullptr)
        CreateNotification("Expedition Complete", "Looks like " + unit->_name + " just finished an Expedition! Come and collect!",
                           InSeconds(remaining(next)));
}

void GravemoorNotificationManager::TestNotification() {
    auto* manager = ServiceLocator::Get<GravemoorNotificationManager>();
    manager->Initialize();
    CreateNotification("Test", "Peekaboo", InSeconds(5));
}

void GravemoorNotificationManager::OnPause() { _pauseTime = UnixTimeUtility::NowDateTime(); }

void GravemoorNotificationManager::OnResume() {
    if (UnixTimeUtility::NowDateTime() - _pauseTime > LONG_PAUSE_SECONDS)
        Start(OnApplicationResume());
    else if (!_sessionManager->IsConnected())
        Start(_sessionManager->Connect());
}

/// No answer only once he has been offered to ask again.
Task<std::optional<bool>> GravemoorNotificationManager::AskForMaintenance() {
    const FlagGuard asking(_isAsking);
    auto* question = ServiceLocator::Get<UIManager>()->Get<NetworkRetryPanel>();
    std::optional<bool> isMaintained = co_await _networkManager->GetMaintenanceMode();
    while (!isMaintained && question->IsNeeded()) {  // for a call that was lost while he was away
        co_await Until([question] { return !question->IsNeeded(); });
        isMaintained = co_await _networkManager->GetMaintenanceMode();
    }
    co_return isMaintained;
}

Task<> GravemoorNotificationManager::OnApplicationResume() {
    if (_isAsking)  // he has left again meanwhile
        co_return;
    Log::Debug("start resync account");
    const std::optional<bool> isMaintained = co_await AskForMaintenance();
    if (!isMaintained)
        MessageBoxPanel::ShowMessageBox("Error", "Failed to connect to server", true);
    else if (*isMaintained)
        ShowMaintenanceBox(_accountManager->UserAccount()->UserInfo->IsAdmin);
    else if (HomeState::Current())
        co_await RefreshAccountAndNotifications();
}

Task<> GravemoorNotificationManager::RefreshAccountAndNotifications() {
    co_await _accountManager->RefreshAccount();
    UpdateNotifications();
    co_await _sessionManager->Connect();
}
