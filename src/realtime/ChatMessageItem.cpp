/*
 * Fills one row of the chat from a message and its parsed content, then keeps the age on it
 * current. Init may run again on the same row: it sets or hides what depends on the message, so
 * the former one doesn't show through. After that, OnFrame rewrites only the age, and a click on
 * the details button uses the sender's id that Init left behind.
 */
#include "realtime/ChatMessageItem.h"
#include "engine/base/DateText.h"
#include "engine/base/Time.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/realtime/ChatMessage.h"
#include "model/realtime/RealtimeProtocol.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/controls/PlayerTitle.h"
#include "ui/IfThere.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(ChatMessageItem, _username, _message, _userRole, _timeStamp, _timeStampTop, _title, _portaitIcon, _detailsButton,
       _senderParent, _systemParent, _systemMessage)

static constexpr float UPDATE_SECONDS = 10;

void ChatMessageItem::OnCreated() {
    if (_detailsButton)
        _detailsButton->OnClick.AddListener(this, [this] {
            // Read at the click, so this one listener follows each new Init. The game's own
            // messages leave the id empty, and nothing opens.
            if (!_userId.empty())
                Screens::Profile(_userId, true);
        });
}

/// A strange client may send hundreds of line breaks, which would push everything else off the screen.
static std::string OnOneLine(std::string text) {
    std::ranges::replace(text, '\n', ' ');
    return text;
}

void ChatMessageItem::Init(const ChannelMessage& message, const ChatMessage& content) {
    const bool isFromPlayer = content.MessageType == ChatMessageType::User;
    SetActive(true);
    _userId = isFromPlayer ? message.sender_id : "";
    // A date that can't be read counts as now, so the age starts from zero.
    _originalTime = ReadDate(message.create_time).value_or(UnixTimeUtility::Now());
    _updateTimer = UPDATE_SECONDS;
    IfThere::SetText(_timeStamp, Age());
    IfThere::SetText(_timeStampTop, Age());

    _username->SetActive(isFromPlayer);  // the game's own sentences hold the name
    _username->SetPlainText(OnOneLine(content.SenderDisplayName));
    const std::string words = OnOneLine(content.Message);
    _message->SetPlainText(words);
    if (_systemMessage)
        _systemMessage->SetPlainText(words);
    IfThere::Show(_senderParent, isFromPlayer);
    IfThere::Show(_systemParent, !isFromPlayer);
    if (_userRole) {
        _userRole->SetActive(!content.Role.empty());
        _userRole->SetPlainText(OnOneLine(content.Role));
    }
    if (_title) {
        _title->SetActive(!content.TitleId.empty());
        if (!content.TitleId.empty())
            _title->SetTitle(content.TitleId);
    }
    if (_portaitIcon)
        _portaitIcon->SetSprite(ProfilePortraitUtility::GetProfilePortraitAsset(content.PortraitId));
}

std::string ChatMessageItem::Age() const { return UIUtility::FormatTimeInPast(UnixTimeUtility::Now() - _originalTime); }

void ChatMessageItem::OnFrame() {
    _updateTimer -= Time::UnscaledDelta();
    if (_updateTimer >= 0)
        return;
    // Set anew instead of adding 10 seconds, so one very long frame brings a single refresh and
    // not several in a row.
    _updateTimer = UPDATE_SECONDS;
    IfThere::SetText(_timeStamp, Age());
}
