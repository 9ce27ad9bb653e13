#pragma once
#include "ui/controls/QLVButton.h"
#include "ui/Panel.h"

class ContributionEventRewardListItem;
class ContributionMilestone;
class ImageFillHelper;
struct LootData;
struct RotatingStoreData;
struct ScheduledEventData;
struct WorldContributionInfo;

/// An event in which all players bring something to one goal: how far the world is, what the player can hand in, and the prizes
/// that its levels give to everybody.
class ContributionEventPanel : public Panel {
    OBJECT(ContributionEventPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Initialize(const ScheduledEventData* eventData);

protected:
    void OnFrame() override;

private:
    /// Where the world stands. Once all is complete, at the end of the last level.
    struct Progress;

    void ShowLook();
    /// True if only others can change what is shown.
    bool Redraw();
    bool ShowOwned();
    bool ShowPrizes(const Progress& progress);
    void ShowProgress(const Progress& progress, int total);
    Task<> ContributeToEvent();
    Task<> ClaimContributeEventRewards();
    void ShowGain(const std::optional<std::vector<LootData>>& loot) const;
    void OnOpenRewardsPanel();
    void CloseRewardsPanel();
    void OnOpenStorePanel();
    void OnOpenAchievementsPanel();
    const RotatingStoreData* GetEventStore() const;

    Ref<Text> _title, _descrition, _timerText, _claimText, _contributionAmount, _contributionRewardAmount, _contributeDescription;
    Ref<Text> _eventContributionAmount, _eventContributionLevel;
    Ref<Widget> _titleSprite, _bgGradient;
    Ref<Image> _bgImage, _decoImage, _contributionCurrencyIcon, _contributionRewardIcon;
    std::vector<Ref<Image>> _progressBarImages;
    std::vector<Ref<Button>> _closeButtons, _allRewardsCloseButtons;
    Ref<Button> _eventStoreButton, _allRewardsButton;
    Ref<QLVButton> _claimButton, _contributionButton, _achievementLinkButton;
    Ref<Object> _claimRewardListParent, _nothingToClaimGroup, _allRewardsGroup;
    Ref<ContributionEventRewardListItem> _nextRewardItem;
    std::vector<Ref<ContributionEventRewardListItem>> _allRewardsListItems;
    Ref<ImageFillHelper> _progressBar;
    std::vector<Ref<ContributionMilestone>> _treasures;

    const ScheduledEventData* _eventData = nullptr;
};
