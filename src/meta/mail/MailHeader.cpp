#include "meta/mail/MailHeader.h"
#include "engine/base/Sign.h"
#include "model/account/MailBox.h"
#include "ui/UIUtility.h"

FIELDS(MailHeader, _title, _selected, _button, _readColor, _defaultColor, _selectedColor, _hasGiftGroup, _newBadge,
       _expireTimerGroup, _expireText)

void MailHeader::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnTapped.Invoke(this); });
}

void MailHeader::Init(Shared<MailMessage> mail, bool isViewed) {
    _mail = std::move(mail);
    _title->SetText(Sign::IsBlank(_mail->Subject) ? "(no subject)" : _mail->Subject);
    SetSelected(false);
    _hasGiftGroup->SetActive(!_mail->Claimed && !_mail->ItemsToClaim.empty());
    UpdateNewBadge(isViewed);
    _expireTimerGroup->SetActive(_mail->ExpirationDate > 0);
    _expireText->SetText("Expires in: " + UIUtility::FormatTimeSpan(_mail->ExpirationDate - UnixTimeUtility::Now()));
}

void MailHeader::SetSelected(bool selected) {
    _selected->SetActive(selected);
    _title->SetColor(selected ? _selectedColor : _mail->Claimed || _isViewed ? _readColor : _defaultColor);
}

void MailHeader::UpdateNewBadge(bool isViewed) {
    _isViewed = isViewed;
    _newBadge->SetActive(!isViewed);
    SetSelected(_selected->ActiveSelf());
}
