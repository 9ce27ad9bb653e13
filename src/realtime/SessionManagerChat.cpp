/*
 * Keeps the chat connected and its two rooms joined, and sends and reads messages. Connect starts
 * one attempt at a time, which opens the socket if need be and joins the rooms that are missing. A
 * failed attempt, a missing room or a closed socket leads to ScheduleRecconnect, whose routine
 * waits and calls Connect again. The channel ids double as the record of what is joined: an empty
 * one tells the next attempt to join that room. Failures end in a result or in the log, so the
 * game goes on without the chat.
 */
#include "account/AccountManager.h"
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "model/alliance/Alliance.h"
#include "model/realtime/ChatMessage.h"
#include "realtime/SessionManager.h"
#include "services/GameStateManager.h"

static constexpr const char* GLOBAL_CHAT_ROOM_ID = "GLOBAL";
static constexpr int RETRY_NUM_SECONDS = 5;
static constexpr int MOST_RETRIES = 20;
static constexpr double CONNECT_TIMEOUT_SECONDS = 30;
static constexpr int HISTORY_LENGTH = 25;

Task<bool> SessionManager::Connect() {
    _attemptReconnect = true;
    // Callers that arrive during an attempt wait for its outcome and don't start a second one on
    // the same socket.
    Later<bool> outcome = _connecting.value_or(Later<bool>());
    if (!_connecting) {
        // Stored before the start, because AttemptConnection takes the outcome out of _connecting
        // when it ends, which could be before Start returns.
        _connecting = outcome;
        Start(AttemptConnection());  // on its own: whoever asked first may be stopped while others wait
    }
    co_return co_await outcome;
}

Task<> SessionManager::AttemptConnection() {
    const bool connected = co_await OpenSocketAndJoin();
    // Emptied before the waiters are woken, so that one of them who calls Connect again starts a
    // new attempt and doesn't get the finished one.
    std::exchange(_connecting, std::nullopt)->Resolve(connected);
    if (connected)
        ChatConnectionUpdated.Invoke();
    // Being connected doesn't mean that the rooms are joined, since JoinChat answers nothing on
    // failure and doesn't throw. With a room missing, the count of retries stands and another
    // attempt follows on the open socket.
    if (connected && !LacksRoom())
        _numRetries = 0;
    else
        ScheduleRecconnect();
}

/// On an open socket only the rooms that couldn't be joined before.
Task<bool> SessionManager::OpenSocketAndJoin() {
    try {
        if (!IsConnected()) {
            if (!_socket)
                CreateSocket();
            RealtimeSession session = co_await GetSession();
            co_await _socket->Connect(session, false, CONNECT_TIMEOUT_SECONDS);
            // The ids belong to the connection that was lost. Left in place, they would make the
            // checks below skip joining on the new one.
            _globalChatChannelId.clear();
            _allianceChatChannelId.clear();
            _numRetries = 0;
        }
        if (_globalChatChannelId.empty())
            _globalChatChannelId = (co_await JoinChat(GLOBAL_CHAT_ROOM_ID, ChannelType::Room)).value_or("");
        if (_allianceChatChannelId.empty())
            co_await JoinAllianceChat();
        co_return true;
    } catch (const std::exception&) {  // the game plays on without the chat
        co_return false;
    }
}

// The socket object is made once and reused for later connections, so its listeners are added a
// single time.
void SessionManager::CreateSocket() {
    _socket = std::make_unique<RealtimeSocket>(&RequireClient());
    _socket->ReceivedChannelMessage.AddListener(ChatMessageReceived);
    _socket->Closed.AddListener(this, &SessionManager::OnSocketDisconnected);
    _socket->ReceivedError.AddListener(this, &SessionManager::OnRecieveSocketError);
}

void SessionManager::Disconnect() {
    // Cleared before closing, because the Closed signal leads to ScheduleRecconnect, which would
    // otherwise plan a new attempt.
    _attemptReconnect = false;
    if (_socket)
        _socket->Close();
}

void SessionManager::OnSocketDisconnected() {
    ChatConnectionUpdated.Invoke();
    ScheduleRecconnect();
}

void SessionManager::OnRecieveSocketError(const std::string& error) { Log::Error("Socket Error: " + error); }

void SessionManager::ScheduleRecconnect() {
    if (_attemptReconnect && !_recconectWaiting && _numRetries < MOST_RETRIES)
        ServiceLocator::Get<GameStateManager>()->StartRoutine(ReconnectCoroutine());
}

// The wait grows by 5 seconds with each retry: 5 for the first, 10 for the second and 100 for the
// twentieth, after which ScheduleRecconnect stops. An attempt that opens the socket sets the count
// back to 0.
Task<> SessionManager::ReconnectCoroutine() {
    _recconectWaiting = true;
    co_await Seconds((_numRetries + 1) * RETRY_NUM_SECONDS);
    // Cleared before Connect, or a failure of that attempt could not schedule the next one.
    _recconectWaiting = false;
    _numRetries++;
    Start(Connect());
}

Task<std::optional<std::string>> SessionManager::JoinChat(std::string roomName, ChannelType channelType) {
    try {
        if (IsConnected())
            co_return co_await _socket->JoinChat(std::move(roomName), channelType, true, false);
    } catch (const std::exception&) {
        Log::Error("Failed to join chat: " + Log::CurrentException());
    }
    co_return std::nullopt;
}

Task<> SessionManager::LeaveChat(std::string roomName) {
    try {
        if (IsConnected())
            co_await _socket->LeaveChat(std::move(roomName));
    } catch (const std::exception&) {
        Log::Error("Failed to leave chat: " + Log::CurrentException());
    }
}

Task<> SessionManager::JoinAllianceChat() {
    if (!IsConnected())
        co_return;
    // Set before the join so that LacksRoom can tell a failed join from a player who has no
    // alliance: an empty channel id counts as missing only in the first case.
    _wasInAlliance = _accountManager && _accountManager->IsInAlliance();
    if (_wasInAlliance) {
        std::string allianceId = _accountManager->UserAccount()->AllianceInfo->AllianceId;
        _allianceChatChannelId = (co_await JoinChat(allianceId, ChannelType::Group)).value_or("");
    } else if (!_allianceChatChannelId.empty())
        co_await LeaveChat(std::exchange(_allianceChatChannelId, {}));
}

Task<> SessionManager::UpdateAllianceChat() {
    if (!IsConnected())
        co_return;
    co_await JoinAllianceChat();
    ChatConnectionUpdated.Invoke();
    if (LacksRoom())
        ScheduleRecconnect();
}

/// Who has asked for it may have been let in.
void SessionManager::OnAllianceDataUpdated(Shared<Alliance>) {
    // The alliance's data may change without the player entering or leaving one. Comparing with
    // the last known membership avoids joining the channel again for such updates.
    if (IsConnected() && _accountManager->IsInAlliance() != _wasInAlliance)
        Start(UpdateAllianceChat());
}

// Goes through the client and not the socket, so the history can be read while the chat is
// disconnected.
Task<std::optional<ChannelMessageList>> SessionManager::ChatHistory(std::string channelId) {
    try {
        RealtimeSession session = co_await GetSession();
        co_return co_await RequireClient().ListChannelMessages(session, std::move(channelId), HISTORY_LENGTH, false);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return std::nullopt;
    }
}

static ChatMessage MessageOf(const AccountManager& sender, std::string text) {
    const UserInfo& info = *sender.UserAccount()->UserInfo;
    ChatMessage message;
    message.SenderDisplayName = info.GuildName;
    // Role carries the name of the sender's alliance. It keeps its default when there is none or
    // its data hasn't been loaded.
    if (sender.AllianceInfo() && sender.AllianceInfo()->Alliance)
        message.Role = sender.AllianceInfo()->Alliance->Name;
    message.PortraitId = info.UserIcon;
    message.TitleId = info.UserTitle;
    message.Message = std::move(text);
    return message;
}

Task<bool> SessionManager::SendChatMessage(std::string channelId, std::string message) {
    if (!IsConnected())
        co_return false;
    try {
        std::string content = ToJson(MessageOf(*_accountManager, std::move(message)), ClassNames::Left);
        co_await _socket->WriteChatMessage(std::move(channelId), std::move(content));
        co_return true;
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return false;
    }
}
