#pragma once
#include "account/AuthenticationResult.h"
#include "engine/base/Signal.h"
#include "realtime/RealtimeSocket.h"

class AccountManager;
struct Alliance;

/// The client's side of the realtime server: the session, the account whose user id is the player's identity, and the chat.
class SessionManager {
public:
    Signal<const ChannelMessage&> ChatMessageReceived;  // of any channel
    Signal<> ChatConnectionUpdated;                     // connected, closed, or another alliance channel

    /// After the login to the game server. From then on the realtime account and the alliance channel follow the game's account.
    void Initialize();

    /// Nothing before the first authentication.
    RealtimeClient* Client() const { return _client.get(); }
    /// Makes the account if there is none, and keeps the session's token. A failure is shown to the player, and thrown.
    Task<std::optional<RealtimeSession>> Authenticate(SocialPlatformType social, AuthenticationResult result);
    /// The kept session, or after its end a new one by the saved sign-in. Throws when there is none to be had.
    Task<RealtimeSession> GetSession();

    // The account, and the identities that reach it.

    /// Throws when it fails.
    Task<RealtimeAccount> GetAccount();
    Task<> UpdateAccount();
    /// Links this device, even when another account has it. False also when it only had to be linked.
    Task<bool> SyncDeviceToAccount();
    /// Makes the user id the custom id. True only when it was so before.
    Task<bool> SyncCustomToAccount();
    /// Both throw when the server refuses.
    Task<bool> LinkAccount(SocialPlatformType social, AuthenticationResult result, bool showMessageBox);
    Task<bool> UnlinkAccount(SocialPlatformType social, AuthenticationResult result);

    // The chat. Nothing here throws.

    /// Nothing before the first connection.
    RealtimeSocket* Socket() const { return _socket.get(); }
    bool IsConnected() const { return _socket && _socket->IsConnected(); }
    /// Empty for a channel that isn't joined.
    const std::string& GlobalChatChannelId() const { return _globalChatChannelId; }
    const std::string& AllianceChatChannelId() const { return _allianceChatChannelId; }

    /// Opens the socket and joins the channels. After a failure, also of one channel, or a loss it tries again by itself.
    Task<bool> Connect();
    void Disconnect();
    /// Answers the channel's id.
    Task<std::optional<std::string>> JoinChat(std::string roomName, ChannelType channelType);
    /// `roomName` is a channel's id.
    Task<> LeaveChat(std::string roomName);
    /// Or leaves it, when the player is in none.
    Task<> JoinAllianceChat();
    Task<> UpdateAllianceChat();
    /// The last messages, the newest first.
    Task<std::optional<ChannelMessageList>> ChatHistory(std::string channelId);
    Task<bool> SendChatMessage(std::string channelId, std::string message);

    // Alliances, which are groups here. Nothing here throws; what failed is none.

    /// Those that the player has asked to take him in.
    Task<std::optional<RealtimeUserGroupList>> FetchAllPendingGroups(std::string cursor = {});
    /// One of the player's own.
    Task<std::optional<RealtimeGroup>> FetchAllianceInfo(std::string allianceId);
    Task<std::optional<RealtimeGroupUserList>> FetchAllianceMembers(std::string allianceId);
    Task<std::optional<RealtimeGroupList>> SearchAlliances(std::string allianceFilter, std::string cursor = {});
    /// Who waits when it is opened is taken in. The player is told if it fails.
    Task<> SetAlliancePrivacy(bool isOpen);

private:
    /// Nothing for a kind that isn't known.
    static std::optional<RealtimeIdentity> IdentityOf(SocialPlatformType social, const AuthenticationResult& result);
    /// Throws before the first authentication.
    RealtimeClient& RequireClient() const;
    /// Nothing when signing in again leads to another account.
    Task<std::optional<RealtimeSession>> RenewSession(RealtimeSession refused);
    Task<bool> TakeDeviceFromOtherAccount(RealtimeSession session, RealtimeIdentity device, bool isRefused);

    void OnAllianceDataUpdated(Shared<Alliance>);
    void CreateSocket();
    Task<> AttemptConnection();
    Task<bool> OpenSocketAndJoin();
    bool LacksRoom() const { return _globalChatChannelId.empty() || (_wasInAlliance && _allianceChatChannelId.empty()); }
    void OnSocketDisconnected();
    void OnRecieveSocketError(const std::string& error);
    void ScheduleRecconnect();
    Task<> ReconnectCoroutine();

    AccountManager* _accountManager = nullptr;
    std::unique_ptr<RealtimeClient> _client;
    RealtimeSession _issued;  // the last one of this run: it knows its end better than its token does
    std::unique_ptr<RealtimeSocket> _socket;
    std::string _globalChatChannelId, _allianceChatChannelId;
    std::optional<Later<bool>> _connecting;  // how the attempt that is under way ends
    bool _attemptReconnect = true;
    bool _recconectWaiting = false;
    int _numRetries = 0;
    bool _wasInAlliance = false;  // when its channel was last joined or left
};
