#pragma once
#include "engine/canvas/InputField.h"
#include "engine/scene/Pattern.h"
#include "model/realtime/ChatMessage.h"
#include "model/realtime/RealtimeProtocol.h"
#include "ui/controls/QLVToggle.h"
#include <deque>

class AccountManager;
class ChatMessageItem;
class ChatOptionsPanel;
class SessionManager;

/// The chat on a screen: small, with the newest lines, or large, with more of them and a field to write. Of the global room or of
/// the player's alliance.
class ChatHUD : public Component {
    OBJECT(ChatHUD, Component)
public:
    static constexpr const char* LAST_CHAT_CHANNEL = "LastChatChannel";

    Signal<std::string> OnNewChatMessage;  // the content, of any channel

    /// Once, by the screen that it belongs to.
    void Init();
    // Both load anew what is open already.
    void OpenGlobalChatTab() { Open(*_globalChatTab); }
    void OpenAllianceChatTab() { Open(*_allianceChatTab); }
    void EnableSendChat(bool enable);

protected:
    void OnFrame() override;

private:
    struct Entry {
        ChannelMessage Message;
        bool IsRead = false;
        std::optional<ChatMessage> Content = {};  // none if it can't be read
    };

    void Refresh();
    QLVToggle& ChosenTab() const;
    void Open(QLVToggle& tab);
    void OnGlobalTab(bool isOn);
    void OnAllianceTab(bool isOn);
    void ShowChannel(const std::string& channelId);
    Task<> LoadHistory();

    void OnMessage(const ChannelMessage& message);
    void Add(ChannelMessage message);
    /// What it says, or nothing if the player doesn't want to hear it.
    const ChatMessage* Read(Entry& entry);
    void FillMaximized();
    void FillMinimized();
    Task<> HideCutLines();
    void ShowSilence(const std::vector<Ref<ChatMessageItem>>& lines);
    void ShowView(bool maximized);
    Task<> ScrollToBottom();

    void OnSend();
    Task<> SendMessage(std::string text);

    TemplateOf<ChatMessageItem> _chatMessagePrefab;
    Ref<Object> _minimizedParent, _maximizedParent, _maximizedContent;
    Ref<Widget> _minimizedContent;
    Ref<Button> _maximizeChatButton, _minimizeChatButton, _sendButton, _optionsButton;
    Ref<Scroll> _maximizeScrollRect;
    Ref<InputField> _inputField;
    int _maximizedListCount = 50;
    Ref<QLVToggle> _globalChatTab, _allianceChatTab;
    std::vector<Ref<ChatMessageItem>> _minimizedList;
    Ref<Object> _maximizedConnectionErrorGroup, _minimizedConnectionErrorGroup;
    std::vector<Ref<Object>> _noMessagesText;
    Ref<ChatOptionsPanel> _chatOptionsPanel;

    SessionManager* _sessionManager = nullptr;
    AccountManager* _accountManager = nullptr;
    std::deque<Entry> _chatHistory;  // of the current channel, the oldest first
    std::string _currentChannel;
    std::vector<Ref<ChatMessageItem>> _maximizedList;
    int _loads = 0;  // only the latest counts
    size_t _heardSinceLoad = 0;
    std::set<std::string> _loadedIds;  // what the history had may still come over the line
    std::set<std::string> _unreadableIds;
    bool _chatChanged = false, _isHistoryKnown = false, _isSending = false, _inAlliance = false;
};
