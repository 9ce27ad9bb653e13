#pragma once
#include "engine/canvas/Controls.h"
#include "engine/canvas/Text.h"

class Animator;
class RewardCard;
struct AchievementData;
struct LootData;

/// The row of one achievement: what it asks, how far the player is, what it gives. It claims its rewards itself.
class AchievementItem : public Component {
    OBJECT(AchievementItem, Component)
public:
    void Init(const ::AchievementData* achievementData);
    /// For the main quest: up to three rewards side by side.
    void InitMQ(const ::AchievementData* achievementData);
    void UpdateVisuals();
    const ::AchievementData* AchievementData() const { return _achievementData; }

    /// Runs after a claim that succeeded.
    void SetCallBackForMQPanel(Action method) { _testMQChapterSwitchMethod = std::move(method); }
    void ShowProgressBar(bool show) { _progressSlider->SetActive(show); }
    void SelectAchievement(bool enable);
    void SetBattlePassBackPremiumLock(bool isNormal, bool isPremiumUnlocked);

protected:
    void OnCreated() override;

private:
    void ShowCards(const LootData* main, const LootData* expedition, const LootData* alliance, bool mainTakesTaps);
    Task<> ClaimAchievement();
    void OnClaimButton() { Start(ClaimAchievement()); }
    void OnGoButton();
    void OnDetailsTap();
    void OnStoreButton();

    Ref<Text> _title, _description, _progressText;
    Ref<Slider> _progressSlider;
    Optional<Widget> _selectionBackground;
    Color _normalBGColor, _selectedBGColor;
    Ref<Object> _specialItemBG, _claimedItemDarkening, _claimedGroup, _rewardParent, _rewardMultieMoreGroupTopRight;
    Optional<Object> _rewardParentAlliance, _rewardParentExpedition, _rewardMultieMoreGroup;
    Optional<Text> _rewardMultieMoreText;
    Ref<Text> _rewardMultieMoreTextTopRight;
    Ref<Button> _claimButton, _detailsButton, _goButton;
    Optional<Button> _storeButton;
    Optional<Animator> _animator;

    const ::AchievementData* _achievementData = nullptr;
    Action _testMQChapterSwitchMethod;
};
