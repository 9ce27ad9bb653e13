#include "realtime/ChatHUD.h"
#include "account/AccountManager.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/Json.h"
#include "engine/base/Sign.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/alliance/Alliance.h"
#include "realtime/ChatMessageItem.h"
#include "realtime/ChatOptionsPanel.h"
#include "realtime/SessionManager.h"
#include "services/ServiceLocator.h"

FIELDS(ChatHUD, _chatMessagePrefab, _minimizedParent, _maximizedParent, _maximizeChatButton, _minimizeChatButton,
       _minimizedContent, _maximizedContent, _maximizeScrollRect, _inputField, _sendButton, _maximizedListCount, _globalChatTab,
       _allianceChatTab, _minimizedList, _maximizedConnectionErrorGroup, _minimizedConnectionErrorGroup, _noMessagesText,
       _optionsButton, _chatOptionsPanel)

static constexpr int GLOBAL_TAB = 0, ALLIANCE_TAB = 1;

void ChatHUD::Init() {
    _sessionManager = ServiceLocator::Get<SessionManager>();
    _accountManager = ServiceLocator::Get<AccountManager>();
    _sessionManager->ChatMessageReceived.AddListener(this, &ChatHUD::OnMessage);
    _sessionManager->ChatConnectionUpdated.AddListener(this, &ChatHUD::Refresh);
    _accountManager->OnChatPreferencesUpdated.AddListener(this, &ChatHUD::Refresh);
    _chatOptionsPanel->SetActive(false);
    for (const Ref<ChatMessageItem>& line : _minimizedList)
        line->Owner().MoveToFirst();  // the newest stands last
    _maximizeChatButton->OnClick.AddListener(this, [this] { ShowView(true); });
    _minimizeChatButton->OnClick.AddListener(this, [this] { ShowView(false); });
    _optionsButton->OnClick.AddListener(this, [this] { _chatOptionsPanel->SetActive(true); });
    _sendButton->OnClick.AddListener(this, &ChatHUD::OnSend);
    _globalChatTab->OnValueChanged.AddListener(this, &ChatHUD::OnGlobalTab);
    _allianceChatTab->OnValueChanged.AddListener(this, &ChatHUD::OnAllianceTab);
    Refresh();
}

void ChatHUD::Refresh() {
    const bool isConnected = _sessionManager->IsConnected();
    _maximizedConnectionErrorGroup->SetActive(!isConnected);
    _minimizedConnectionErrorGroup->SetActive(!isConnected);
    _sendButton->SetInteractable(isConnected);
    _chatChanged = true;

    const UserAccount* account = _accountManager->UserAccount();
    const AllianceMemberInfo* member = _accountManager->AllianceMemberInfo();
    const bool waits = member && member->GroupUserInfo.state == int(AllianceRole::PendingRequest);
    const bool wasInAlliance = std::exchange(_inAlliance, account && !account->AllianceInfo->AllianceId.empty() && !waits);
    if (_inAlliance && !wasInAlliance)
        Preferences::SetInt(LAST_CHAT_CHANNEL, ALLIANCE_TAB);
    else if (!_inAlliance)
        Preferences::SetInt(LAST_CHAT_CHANNEL, GLOBAL_TAB);
    _allianceChatTab->SetInteractable(_inAlliance);
    Open(ChosenTab());
}

/// Whichever chat it was chosen in.
QLVToggle& ChatHUD::ChosenTab() const {
    return Preferences::GetInt(LAST_CHAT_CHANNEL) == ALLIANCE_TAB ? *_allianceChatTab : *_globalChatTab;
}

void ChatHUD::Open(QLVToggle& tab) {
    if (tab.IsOn())
        tab.OnValueChanged.Invoke(true);
    else
        tab.SetIsOn(true);
}

void ChatHUD::OnGlobalTab(bool isOn) {
    if (!isOn)
        return;
    Preferences::SetInt(LAST_CHAT_CHANNEL, GLOBAL_TAB);
    ShowChannel(_sessionManager->GlobalChatChannelId());
}

void ChatHUD::OnAllianceTab(bool isOn) {
    if (!isOn)
        return;
    if (!_inAlliance) {
        Preferences::Delete(LAST_CHAT_CHANNEL);
        return Refresh();
    }
    Preferences::SetInt(LAST_CHAT_CHANNEL, ALLIANCE_TAB);
    ShowChannel(_sessionManager->AllianceChatChannelId());
}

/// While the line is down, what was said there before stays.
void ChatHUD::ShowChannel(const std::string& channelId) {
    if (_currentChannel != channelId) {
        _currentChannel = channelId;
        _chatHistory.clear();
        _isHistoryKnown = false;
        _chatChanged = true;
    }
    _loads++;
    _heardSinceLoad = 0;
    if (_sessionManager->IsConnected() && !_currentChannel.empty())
        Start(LoadHistory());
}

Task<> ChatHUD::LoadHistory() {
    const int load = _loads;
    std::optional<ChannelMessageList> history = co_await _sessionManager->ChatHistory(_currentChannel);
    if (load != _loads || !history)
        co_return;
    std::deque<Entry> before = std::exchange(_chatHistory, {});
    _chatChanged = _isHistoryKnown = true;
    _loadedIds.clear();
    for (size_t i = history->messages.size(); i-- > 0;) {
        _loadedIds.insert(history->messages[i].message_id);
        Add(std::move(history->messages[i]));
    }
    for (size_t i = before.size() - std::min(before.size(), _heardSinceLoad); i < before.size(); i++)
        if (!_loadedIds.contains(before[i].Message.message_id))
            Add(std::move(before[i].Message));
}

void ChatHUD::OnMessage(const ChannelMessage& message) {
    if (message.channel_id == _currentChannel && message.code == 0 && !_loadedIds.contains(message.message_id)) {
        Add(message);
        _heardSinceLoad++;
    }
    OnNewChatMessage.Invoke(message.content);
}

void ChatHUD::Add(ChannelMessage message) {
    if (message.code != 0)
        return;
    _chatHistory.emplace_back(std::move(message));
    if (std::ssize(_chatHistory) > _maximizedListCount)
        _chatHistory.pop_front();
    _chatChanged = true;
}

const ChatMessage* ChatHUD::Read(Entry& entry) {
    if (!std::exchange(entry.IsRead, true))
        try {
            entry.Content = FromJson<ChatMessage>(entry.Message.content);
        } catch (const JsonError& error) {
            if (_unreadableIds.insert(entry.Message.message_id).second)  // it comes again with the next history
                Log::Error(error);
        }
    if (!entry.Content || _accountManager->IsChatTypeHidden(int(entry.Content->MessageType)))
        return nullptr;
    const bool isBlocked =
        entry.Content->MessageType == ChatMessageType::User && _accountManager->IsChatUserBlocked(entry.Message.sender_id);
    return isBlocked ? nullptr : &*entry.Content;
}

void ChatHUD::OnFrame() {
    if (!std::exchange(_chatChanged, false))
        return;
    if (_maximizedParent->ActiveSelf())
        FillMaximized();
    else
        FillMinimized();
}

void ChatHUD::FillMaximized() {
    while (std::ssize(_maximizedList) < _maximizedListCount)
        _maximizedList.push_back(_chatMessagePrefab.Instantiate(_maximizedContent.Get()));
    for (size_t i = 0; i < _maximizedList.size(); i++) {
        const ChatMessage* content = i < _chatHistory.size() ? Read(_chatHistory[i]) : nullptr;
        if (content)
            _maximizedList[i]->Init(_chatHistory[i].Message, *content);
        else
            _maximizedList[i]->SetActive(false);
    }
    ShowSilence(_maximizedList);
    StartRoutine(ScrollToBottom());
}

/// The newest first.
void ChatHUD::FillMinimized() {
    size_t entry = _sessionManager->IsConnected() ? _chatHistory.size() : 0;
    for (const Ref<ChatMessageItem>& line : _minimizedList) {
        const ChatMessage* content = nullptr;
        while (!content && entry > 0)
            content = Read(_chatHistory[--entry]);
        if (content)
            line->Init(_chatHistory[entry].Message, *content);
        else
            line->SetActive(false);
    }
    ShowSilence(_minimizedList);
    StartRoutine(HideCutLines());
}

/// Of older news that have no room any more, the end alone says nothing.
Task<> ChatHUD::HideCutLines() {
    co_await NextFrame();
    for (const Ref<ChatMessageItem>& line : _minimizedList)
        if (line->Owner().Get<Widget>()->Place().Y < _minimizedContent->Place().Y)
            line->SetActive(false);
}

void ChatHUD::ShowSilence(const std::vector<Ref<ChatMessageItem>>& lines) {
    const bool isSilent = _isHistoryKnown && _sessionManager->IsConnected() &&
                          std::ranges::none_of(lines, [](auto& line) { return line->Owner().ActiveSelf(); });
    for (const Ref<Object>& text : _noMessagesText)
        text->SetActive(isSilent);
}

void ChatHUD::ShowView(bool maximized) {
    _maximizedParent->SetActive(maximized);
    _minimizedParent->SetActive(!maximized);
    _chatChanged = true;
    if (maximized)
        ChosenTab().SetIsOn(true);
}

Task<> ChatHUD::ScrollToBottom() {
    co_await NextFrame();
    _maximizeScrollRect->SetPosition(1);
}

void ChatHUD::OnSend() {
    if (!_isSending && !Sign::IsBlank(_inputField->Value()))
        Start(SendMessage(_inputField->Value()));
}

Task<> ChatHUD::SendMessage(std::string text) {
    FlagGuard sending(_isSending);
    if (co_await _sessionManager->SendChatMessage(_currentChannel, text) && _inputField->Value() == text)
        _inputField->SetText("");
}

void ChatHUD::EnableSendChat(bool enable) {
    if (!enable) {
        _inputField->EndEdit();
        _inputField->SetText("");
        _inputField->SetPlaceholder("You have been muted");
    }
    _inputField->SetInteractable(enable);
    _sendButton->SetInteractable(enable);
}
