#pragma once
#include "engine/canvas/Controls.h"

struct MailMessage;

/// A letter's row in the mailbox.
class MailHeader : public Component {
    OBJECT(MailHeader, Component)
public:
    Signal<MailHeader*> OnTapped;

    void Init(Shared<MailMessage> mail, bool isViewed);
    void SetSelected(bool selected);
    void UpdateNewBadge(bool isViewed);
    const Shared<MailMessage>& Mail() const { return _mail; }

protected:
    void OnCreated() override;

private:
    Ref<Text> _title, _expireText;
    Ref<Object> _selected, _hasGiftGroup, _newBadge, _expireTimerGroup;
    Ref<Button> _button;
    Color _readColor, _defaultColor, _selectedColor;

    Shared<MailMessage> _mail;
    bool _isViewed = false;
};
