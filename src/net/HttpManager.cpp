#include "net/HttpManager.h"
#include "account/AccountManager.h"
#include "core/services/AnalyticsManager.h"
#include "core/services/MemoryMonitor.h"
#include "engine/base/MemberName.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/StaticDataManager.h"
#include "model/net/AccountRequests.h"
#include "model/net/AllianceRequests.h"
#include "model/net/MailRequests.h"
#include "model/units/UnitData.h"
#include "net/NetworkRetryPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

FIELDS(HttpManager, _ramMonitor)

void HttpManager::Initialize() { ServiceLocator::Populate(_accountManager, _analyticsManager); }

// Sending.

Task<AnyResponse> HttpManager::MakeRequest(ServerCall call, bool allowRetry) {
    AnyResponse response = co_await ServerCall::MakeRequestAsync(call);
    if (response.ResponseCode == SESSION_EXPIRED) {
        const char* text =
            "Your session has expired or another device login was detected. The game will now close. Please restart the game.";
        MessageBoxPanel::ShowMessageBox("Session Expired", text, true);
        throw std::runtime_error(text);
    }
    if (response.ResponseCode != ASK_AGAIN && !(allowRetry && response.IsNetworkError))
        co_return response;
    auto* uiManager = ServiceLocator::Get<UIManager>();
    if (uiManager->Get<NetworkRetryPanel>()->State() != PanelState::Closed)  // it serves another call
        co_return response;
    std::optional<AnyResponse> repeated = co_await uiManager->Open<NetworkRetryPanel>()->Init(std::move(call));
    co_return repeated.value_or(response);
}

Task<AnyResponse> HttpManager::Send(ServerCall call) {
    Retry retry = call.Endpoint.OnFailure;
    return retry == Retry::None ? ServerCall::MakeRequestAsync(std::move(call))
                                : MakeRequest(std::move(call), retry == Retry::Offered);
}

const UserAccount& HttpManager::CurrentAccount() {
    const ::UserAccount* account = ServiceLocator::Get<AccountManager>()->UserAccount();
    if (!account)
        throw std::logic_error("nobody is signed in");
    return *account;
}

void HttpManager::Identify(BaseRequest& request) {
    request.SessionId = CurrentAccount().SessionId;
    if (std::string* id = AccountIdOf(request))
        *id = CurrentAccount().Id;
}

// What analytics are told.

void HttpManager::Report(const std::function<void()>& tell) {
    try {
        tell();
    } catch (const std::exception&) {
        Log::Unhandled("analytics of a server action");
    }
}

void HttpManager::Track(const char* event, const Properties& properties) const {
    if (!_analyticsManager)
        return;
    Properties all = CreateAnalyticsBaseProperties();
    for (auto& [key, value] : properties)
        all[key] = value;
    _analyticsManager->TrackEvent(event, all);
}

HttpManager::Properties HttpManager::CreateAnalyticsBaseProperties() const {
    Properties properties;
    if (const ::UserAccount* account = _accountManager ? _accountManager->UserAccount() : nullptr) {
        properties["Username"] = account->UserInfo->GuildName;
        properties["UserId"] = account->Id;
    }
    if (_ramMonitor)  // the last figure is that of a managed heap, which this client doesn't have
        properties["MemoryUsage"] =
            Format("Allocated: {0} Reserved: {1} Mono: {2}", _ramMonitor->Allocated(), _ramMonitor->Reserved(), 0);
    return properties;
}

void HttpManager::AddLootAnalytics(const std::vector<LootData>& lootEarned, RewardSource rewardSource,
                                   const std::string& rewardSourceId, const std::string& secondarySourceType) const {
    for (const LootData& loot : lootEarned) {
        if (loot._lootType != LootType::Currency)
            continue;
        Properties properties{{"RewardSource", MemberName(rewardSource)},
                              {"CurrencyId", loot._data._guid},
                              {"CurrencyAmount", NumberText(loot._amount)}};
        if (!rewardSourceId.empty())
            properties["RewardSourceId"] = rewardSourceId;
        if (!secondarySourceType.empty())
            properties["RewardSourceSubType"] = secondarySourceType;
        Track("CurrencyEarned", properties);
    }
}

void HttpManager::AddAllianceRaidVictoryAnalytics(const BattleData* battleData, const BattleResult& battleResult) const {
    if (BattleUtility::GetBattleType(battleData) != BattleType::AllianceRaid ||
        battleResult.Result == BattleProgressState::NotCompleted)
        return;
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    auto* raidData = raid ? ServiceLocator::Get<StaticDataManager>()->Get<AllianceRaidData>(raid->RaidId) : nullptr;
    auto* node = AllianceRaidUtility::GetAllianceRaidNodeFromBattle(battleData);
    if (!raidData || !node || node->_guid != raidData->_winNode._guid)
        return;
    const Alliance& alliance = *_accountManager->AllianceInfo()->Alliance;
    Track("AllianceRaidVictoryEvent", {{"RaidId", raidData->_guid},
                                       {"AllianceId", alliance.Id},
                                       {"AllianceName", alliance.Name},
                                       {"RaidNodesCompleted", NumberText(AllianceRaidUtility::AllianceRaidNodesCompleted(*raid))},
                                       {"TotalMembersContributed", NumberText(raid->MemberInfos.size())}});
}

std::string HttpManager::UnwrapListToString(const std::vector<std::string>& stringList, bool truncateIndividualStrings) {
    std::string text;
    for (const std::string& element : stringList)
        text += (element.empty() ? "NULL" : truncateIndividualStrings ? element.substr(0, 5) : element) + ",";
    return text;
}

static int AbilityUses(const CharacterBattleResult& result, bool epicAbility) {
    auto* unit =
        result.Character ? ServiceLocator::Get<StaticDataManager>()->Get<UnitData>(result.Character->UnitDataID, true) : nullptr;
    auto* characterClass = unit ? dynamic_cast<const CharacterClassData*>(unit->_class.Data()) : nullptr;
    if (!characterClass)
        return 0;
    const IUnlockableAbility* wanted = epicAbility ? &characterClass->_epicAbility : &characterClass->_activeAbility;
    int count = 0;
    for (auto& [abilityId, uses] : result.AbilityUsages)
        if (CharacterUtils::GetAbilityWrapper(characterClass, abilityId) == wanted)
            count = uses;
    return count;
}

std::string HttpManager::BuildActiveAbilitiesUsedString(const std::vector<CharacterBattleResult>& characters, bool epicAbility) {
    std::string text;
    for (const CharacterBattleResult& result : characters)
        text += NumberText(AbilityUses(result, epicAbility)) + ",";
    return text;
}

// News and mail.

Task<HttpResponse<CheckNewsResponse>> HttpManager::CheckNews(bool allowRetry) {
    return Ask<CheckNewsResponse>(CallOf(CHECK_NEWS, {}).With(allowRetry));
}

Task<HttpResponse<UserAccount>> HttpManager::GetMail() { return Ask<UserAccount>(CallOf(GET_MAIL, {CurrentAccount().Id})); }

Task<HttpResponse<ClaimMailResponse>> HttpManager::ClaimMail(std::string mailGuid, bool claimAll, bool deleteAfterClaim) {
    ClaimMailRequest request;
    request.MailGuid = std::move(mailGuid);
    request.DeleteAfterClaim = deleteAfterClaim;
    request.ClaimAll = claimAll;
    return Ask(CLAIM_MAIL, std::move(request));
}

Task<HttpResponse<DeleteMailResponse>> HttpManager::DeleteMail(std::string mailGuid) {
    DeleteMailRequest request;
    request.MailGuid = mailGuid;
    return Ask(DELETE_MAIL, std::move(request), {{"MailId", mailGuid}});
}

Task<HttpResponse<CreateMailResponse>> HttpManager::CreateMail(Shared<MailMessage> mail, std::string recipientId) {
    CreateMailRequest request;
    request.Message = mail;
    request.AccountId = std::move(recipientId);
    return Ask<CreateMailResponse>(CallOf(CREATE_MAIL, request),
                                   {{"MailSender", mail->SenderName}, {"MailSubject", mail->Subject}});
}

// Sign-in, account and profile.

Task<HttpResponse<UserAccount>> HttpManager::Login(std::string loginId, bool createNew, bool allowRetry, std::string sessionId) {
    ServerCall call = CallOf(LOGIN, {loginId, createNew, Device::SandboxCode()}).With(allowRetry);
    if (!sessionId.empty())
        call.Path += FillPath("&sessionId={0}", {sessionId});
    auto response = co_await Ask<UserAccount>(std::move(call));
    if (auto& account = response.Value; account && allowRetry)
        Report([&] {
            Analytics::First.TrackEvent(
                "Login", {{{"Username", account->UserInfo ? account->UserInfo->GuildName : ""}, {"UserId", account->Id}}});
        });
    co_return response;
}

Task<HttpResponse<UserAccount>> HttpManager::CreateAccount(std::string newId, std::string oldAccount) {
    CreateNewAccountRequest request;
    request.AccountID = std::move(newId);
    request.LegacyAccountID = std::move(oldAccount);
    return Ask<UserAccount>(CallOf(CREATE_ACCOUNT, request));
}

Task<HttpResponse<GameVersionResponse>> HttpManager::GameVersion(bool allowRetry) {
    return Ask<GameVersionResponse>(CallOf(GAME_VERSION, {}).With(allowRetry));
}

Task<std::optional<bool>> HttpManager::GetMaintenanceMode() {
    auto response = co_await GameVersion(true);
    co_return response.Value ? std::optional(response.Value->MaintenanceModeEnabled) : std::nullopt;
}

Task<HttpResponse<bool>> HttpManager::IsAdmin(std::string id) { return Ask<bool>(CallOf(IS_ADMIN, {id})); }

Task<HttpResponse<UserAccount>> HttpManager::ChangeUserName(std::string username) {
    ChangeUserNameRequest request;
    request.Username = username;
    return Ask(CHANGE_USER_NAME, std::move(request), {{"Username", username}});
}

Task<HttpResponse<PlayerProfileResponse>> HttpManager::GetPlayerProfile(std::string userId) {
    return Ask<PlayerProfileResponse>(CallOf(GET_PROFILE, {userId}));
}

Task<HttpResponse<UserAccount>> HttpManager::ChangePortrait(std::string iconId) {
    ChangePortraitRequest request;
    request.IconId = iconId;
    return Ask(CHANGE_PORTRAIT, std::move(request), {{"PortraitId", iconId}});
}

Task<HttpResponse<UserAccount>> HttpManager::ChangeTitle(std::string titleId) {
    ChangeTitleRequest request;
    request.TitleId = titleId;
    return Ask(CHANGE_TITLE, std::move(request), {{"TitleId", titleId}});
}

Task<HttpResponse<UserAccount>> HttpManager::ClientAction(ClientActionType actionType, int actionAmount) {
    ClientActionRequest request;
    request.ClientAction = actionType;
    request.ActionAmount = actionAmount;
    return Ask(CLIENT_ACTION, std::move(request), {{"ClientAction", MemberName(actionType)}});
}

Task<HttpResponse<UserAccount>> HttpManager::FeatureUnlock(std::vector<FeatureUnlockData*> featureUnlocks) {
    FeatureUnlockRequest request;
    request.FeatureUnlocks.assign(featureUnlocks.begin(), featureUnlocks.end());
    return Ask(FEATURE_UNLOCK, std::move(request));
}

Task<HttpResponse<FindAccountsResponse>> HttpManager::FindAccounts(std::string search) {
    return Ask<FindAccountsResponse>(CallOf(FIND_ACCOUNTS, {search}), {{"SearchQuery", search}});
}

Task<HttpResponse<UserAccount>> HttpManager::ResetEvents(std::string id) { return Ask<UserAccount>(CallOf(RESET_EVENTS, {id})); }

// Alliances.

Task<HttpResponse<AllianceInfo>> HttpManager::GetAllianceInfo(bool includeMembers) {
    return Ask<AllianceInfo>(CallOf(GET_ALLIANCE_INFO, {CurrentAccount().Id, includeMembers}));
}
