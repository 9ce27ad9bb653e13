#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class MailHeader;
struct LootData;
struct MailMessage;

/// The player's letters: a list, and the one that is open, with what is in it.
class MailboxPanel : public Panel {
    OBJECT(MailboxPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened: at this letter, or at the first. `checkServer`: new ones are asked for if all have been read.
    void Init(const MailMessage* mail, bool checkServer);

private:
    void OnMailboxUpdated();
    /// Whether all have been read.
    bool UpdateVisuals();
    MailHeader* GetMailForGuid(const std::string& guid) const;
    void SelectMail(MailHeader* header);
    void ShowMail(const MailMessage& mail);
    void ShowRewards(const std::vector<LootData>& loot);
    void UpdateButtons();

    Task<> ClaimMail(std::string guid);
    Task<> ClaimAllMail();
    Task<> DeleteMail(std::string guid);
    void ShowWhatWasClaimed(const std::optional<std::vector<LootData>>& loot);

    Ref<Button> _closeButton, _claimButton, _deleteButton, _claimAllButton;
    Ref<Text> _header, _message, _fromSenderText, _timeStampText;
    Ref<Object> _inboxContent, _rewardGroup, _claimItemsContent, _noMessagesText;
    TemplateOf<MailHeader> _mailPrefab;
    int _verticalPaddingLessItems = 120, _verticalPaddingDefault = 20;
    Ref<Widget> _rewardGrid;

    std::vector<Ref<MailHeader>> _mailList;
    Shared<MailMessage> _openMail;  // its row may be replaced at any time
    bool _isAsking = false;         // one letter is being claimed or deleted
};
