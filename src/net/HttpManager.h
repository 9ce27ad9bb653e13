#pragma once
#include "engine/base/Common.h"
#include "engine/scene/Component.h"
#include "net/HttpResponse.h"

class AccountManager;
class AnalyticsManager;
class StaticDataManager;
struct AllianceInfo;
struct CheckNewsResponse;
struct ClaimMailResponse;
struct CreateMailResponse;
struct DeleteMailResponse;
struct FeatureUnlockData;
struct FindAccountsResponse;
struct GameVersionResponse;
struct MailMessage;
struct PlayerProfileResponse;
struct UserAccount;
enum class ClientActionType : int;

/// The game server, an operation for each thing that it can be asked. What the replies bring is up to whoever asks.
class HttpManager : public Component {
    OBJECT(HttpManager, Component)
public:
    /// Once the player is signed in.
    void Initialize();

    // News and mail.
    Task<HttpResponse<CheckNewsResponse>> CheckNews(bool allowRetry);
    Task<HttpResponse<UserAccount>> GetMail();
    Task<HttpResponse<ClaimMailResponse>> ClaimMail(std::string mailGuid, bool claimAll, bool deleteAfterClaim);
    Task<HttpResponse<DeleteMailResponse>> DeleteMail(std::string mailGuid);
    Task<HttpResponse<CreateMailResponse>> CreateMail(Shared<MailMessage> mail, std::string recipientId);

    // Sign-in, account and profile.
    Task<HttpResponse<UserAccount>> Login(std::string loginId, bool createNew, bool allowRetry, std::string sessionId = {});
    Task<HttpResponse<UserAccount>> CreateAccount(std::string newId, std::string oldAccount);
    Task<HttpResponse<GameVersionResponse>> GameVersion(bool allowRetry);
    /// No value when the server can't be asked.
    Task<std::optional<bool>> GetMaintenanceMode();
    Task<HttpResponse<bool>> IsAdmin(std::string id);
    Task<HttpResponse<UserAccount>> ChangeUserName(std::string username);
    Task<HttpResponse<PlayerProfileResponse>> GetPlayerProfile(std::string userId);
    Task<HttpResponse<UserAccount>> ChangePortrait(std::string iconId);
    Task<HttpResponse<UserAccount>> ChangeTitle(std::string titleId);
    Task<HttpResponse<UserAccount>> ClientAction(ClientActionType actionType, int actionAmount);
    Task<HttpResponse<UserAccount>> FeatureUnlock(std::vector<FeatureUnlockData*> featureUnlocks);
    Task<HttpResponse<FindAccountsResponse>> FindAccounts(std::string search);
    Task<HttpResponse<UserAccount>> ResetEvents(std::string id);

    // Alliances.
    Task<HttpResponse<AllianceInfo>> GetAllianceInfo(bool includeMembers);
};
