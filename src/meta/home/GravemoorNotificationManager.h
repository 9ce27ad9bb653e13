#pragma once
#include "engine/scene/Component.h"
#include "model/time/DateTime.h"

class AccountManager;
class HttpManager;
class SessionManager;
class StaticDataManager;
struct UserAccount;

/// Has the phone call the player back when something is ready for him, and brings the game up to date when he returns to it.
class GravemoorNotificationManager : public Component {
    OBJECT(GravemoorNotificationManager, Component)
public:
    /// After each login. Until the first one it does nothing.
    void Initialize();
    /// Plans all notifications anew.
    void UpdateNotifications();

    /// For a developer: one in five seconds.
    static void TestNotification();

private:
    static void CreateNotification(std::string title, std::string body, DateTime utcTime);
    void ScheduleAllNotifications() const;
    void ScheduleForGuild() const;
    void ScheduleForStore(const UserAccount& account) const;
    void ScheduleForEnergies(const UserAccount& account) const;
    void ScheduleForExpedition(const UserAccount& account) const;

    void OnPause();
    void OnResume();
    Task<std::optional<bool>> AskForMaintenance();
    Task<> OnApplicationResume();
    Task<> RefreshAccountAndNotifications();

    bool _oneTimeInit = false;
    AccountManager* _accountManager = nullptr;
    StaticDataManager* _dataManager = nullptr;
    HttpManager* _networkManager = nullptr;
    SessionManager* _sessionManager = nullptr;
    DateTime _pauseTime;  // by the game's clock
    bool _isAsking = false;
};
