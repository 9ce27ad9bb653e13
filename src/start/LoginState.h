#pragma once
#include "engine/base/Ref.h"
#include "engine/base/Task.h"
#include "services/GameState.h"

class GameStateLoadingPanel;
struct BattleData;
struct UserAccount;
enum class SocialPlatformType : int;

/// Signs the player in to both servers, starts the services that need an account, and decides where he goes next.
class LoginState : public GameState {
public:
    void Enter() override;
    void Update() override;
    void Exit() override;

    /// Ends in another state, or with a box over the sign-in panel. False when the sign-in itself was refused.
    Task<bool> AuthenticateAndLogin(SocialPlatformType platformType);
    Task<> AttemptLogin(std::string loginId, bool createNew);
    Task<> CreateAccount(std::string newId);

    /// Forgets who plays on this device and starts anew, at the sign-in panel.
    static void ClearAccountData();
    /// The same, as at the very first start.
    static void FreshInstall();

private:
    void TrackFirstBoot(const char* event) const;
    Task<> LogIn(SocialPlatformType platformType);
    /// The next start signs in by the device alone: without the link, it would lead to another guild.
    Task<> LinkDevice(SocialPlatformType platformType);
    /// False when the typed account exists but couldn't be made this player's.
    Task<bool> RecoverAccount(std::string userId);
    void BackToLoginPanel(std::string header, std::string message);
    void OnLoginSuccessful(std::shared_ptr<UserAccount> account);
    void TakePreferences();
    void InitializeAfterLogin();
    void ChooseNextState();
    void LoadFirstTimeIntroBattle();
    void OnAssetDownloadComplete();

    Ref<GameStateLoadingPanel> _loadingPanel;
    bool _firstTimeEnteringThisState = true, _firstTimeBoot = false;
};
