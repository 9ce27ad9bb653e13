#include "meta/mail/MailboxPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/DateText.h"
#include "engine/base/FlagGuard.h"
#include "engine/canvas/Controls.h"
#include "meta/mail/MailHeader.h"
#include "model/account/MailBox.h"
#include "model/account/MailUtility.h"
#include "model/account/UserAccount.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"

FIELDS(MailboxPanel, _closeButton, _header, _message, _fromSenderText, _inboxContent, _mailPrefab, _rewardGroup,
       _claimItemsContent, _claimButton, _deleteButton, _noMessagesText, _claimAllButton, _timeStampText,
       _verticalPaddingLessItems, _verticalPaddingDefault, _rewardGrid)

void MailboxPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, [this] { Close(false); });
    _claimButton->OnClick.AddListener(this, [this] { Start(ClaimMail(_openMail->Guid)); });
    _deleteButton->OnClick.AddListener(this, [this] { Start(DeleteMail(_openMail->Guid)); });
    _claimAllButton->OnClick.AddListener(this, [this] { Start(ClaimAllMail()); });
    _accountManager->OnMailboxUpdated.AddListener(this, &MailboxPanel::OnMailboxUpdated);
}

std::shared_ptr<Breadcrumb> MailboxPanel::BreadCrumb() {
    return std::make_shared<BreadcrumbPanel>(this, [this] { Init(_openMail.get(), true); });
}

void MailboxPanel::Init(const MailMessage* mail, bool checkServer) {
    const bool allViewed = UpdateVisuals();
    MailHeader* row = mail ? GetMailForGuid(mail->Guid) : nullptr;
    SelectMail(row || _mailList.empty() ? row : _mailList.front().Get());
    if (checkServer && allViewed)
        Start(_accountManager->GetMail());
}

void MailboxPanel::OnMailboxUpdated() {
    if (State() == PanelState::Open)
        Init(_openMail.get(), false);
}

bool MailboxPanel::UpdateVisuals() {
    const std::vector<std::string>& viewed = _accountManager->UserPrefs()->ViewedMail;
    bool allViewed = true;
    _mailList.clear();
    _inboxContent->DestroyChildren();
    for (const Shared<MailMessage>& mail : _accountManager->UserAccount()->MailBox->Inbox) {
        if (!MailUtility::IsValid(*mail))
            continue;
        const bool isViewed = std::ranges::count(viewed, mail->Guid) > 0;
        allViewed &= isViewed;
        const Ref<MailHeader> row = _mailPrefab.Instantiate(_inboxContent.Get());
        row->Init(mail, isViewed);
        row->OnTapped.AddListener(this, &MailboxPanel::SelectMail);
        _mailList.push_back(row);
    }
    return allViewed;
}

MailHeader* MailboxPanel::GetMailForGuid(const std::string& guid) const {
    auto row = std::ranges::find(_mailList, guid, [](const Ref<MailHeader>& row) { return row->Mail()->Guid; });
    return row == _mailList.end() ? nullptr : row->Get();
}

void MailboxPanel::SelectMail(MailHeader* header) {
    for (const Ref<MailHeader>& row : _mailList)
        row->SetSelected(row.Get() == header);
    const Shared<MailMessage> before = std::exchange(_openMail, header ? header->Mail() : nullptr);
    if (header && (!before || before->Guid != _openMail->Guid))
        _message->Owner().GetInParents<Scroll>()->SetPosition(0);
    static const MailMessage NONE;
    ShowMail(header ? *_openMail : NONE);
    _noMessagesText->SetActive(!header);
    UpdateButtons();
    if (!header)
        return;
    _accountManager->MarkMailAsViewed(*_openMail);
    header->UpdateNewBadge(true);
}

void MailboxPanel::ShowMail(const MailMessage& mail) {
    _header->SetText(mail.Subject);
    _message->SetText(mail.Message);
    _fromSenderText->SetPlainText(mail.SenderName.empty() ? "" : "From: " + mail.SenderName);
    const bool isDated = _openMail && mail.CreationTime > 0;
    _timeStampText->SetText(
        isDated ? LocalDateText(mail.CreationTime, SHORT_DATE) + " " + LocalDateText(mail.CreationTime, SHORT_TIME) : "");
    ShowRewards(mail.ItemsToClaim);
}

void MailboxPanel::ShowRewards(const std::vector<LootData>& loot) {
    _rewardGroup->SetActive(!loot.empty());
    _claimItemsContent->DestroyChildren();
    _rewardGrid->Layout().Top = float(loot.size() < 3 ? _verticalPaddingLessItems : _verticalPaddingDefault);
    for (const LootData& entry : loot)
        if (RewardCard* card = RewardUtility::GetRewardCard(entry, _claimItemsContent.Get()))
            card->ShowName(false);
}

void MailboxPanel::UpdateButtons() {
    const bool hasLoot = _openMail && !_openMail->ItemsToClaim.empty();
    _claimButton->SetActive(hasLoot);
    _claimButton->SetInteractable(hasLoot && !_openMail->Claimed && !_isAsking);
    _deleteButton->SetActive(_openMail && !hasLoot);
    _deleteButton->SetInteractable(!_isAsking);
    _claimAllButton->SetActive(_openMail != nullptr);
    _claimAllButton->SetInteractable(!_isAsking);
}

/// The player may read on meanwhile, or leave.
Task<> MailboxPanel::ClaimMail(std::string guid) {
    std::optional<std::vector<LootData>> loot;
    {
        const FlagGuard asking(_isAsking);
        UpdateButtons();
        loot = co_await _accountManager->ClaimMail(std::move(guid), true);
    }
    OnMailboxUpdated();
    ShowWhatWasClaimed(loot);
}

Task<> MailboxPanel::ClaimAllMail() {
    const WaitingGuard waiting;
    ShowWhatWasClaimed(co_await _accountManager->ClaimAllMail(true));
}

Task<> MailboxPanel::DeleteMail(std::string guid) {
    {
        const FlagGuard asking(_isAsking);
        UpdateButtons();
        co_await _accountManager->DeleteMail(std::move(guid));
    }
    UpdateButtons();
}

void MailboxPanel::ShowWhatWasClaimed(const std::optional<std::vector<LootData>>& loot) {
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, true);
}
