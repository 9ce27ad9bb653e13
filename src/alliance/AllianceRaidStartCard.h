#pragma once
#include "engine/canvas/Controls.h"

class QLVPurchaseButton;
struct Alliance;
struct AllianceRaidData;
struct AllianceRaidGroupData;

/// What the cards of one difficulty share, whether it is to be ridden or farmed: what awaits there, and what it costs.
class AllianceRaidStartCard : public Component {
    OBJECT(AllianceRaidStartCard, Component)
public:
    void Init(const AllianceRaidGroupData* raidGroup, const AllianceRaidData* raid);
    /// From the alliance's purse.
    bool CanAfford() const;

protected:
    struct Words {
        const char *Title, *Begin, *Start;
    };

    void OnCreated() override;

    virtual Words Said() const = 0;
    virtual QLVPurchaseButton& StartButton() const = 0;
    virtual Object& ScoreGroup() const = 0;
    /// What the alliance has done there so far. Answers whether it may begin.
    virtual bool ShowScore(const Alliance& alliance) = 0;
    virtual void Begin() = 0;

    const AllianceRaidData* _raid = nullptr;

private:
    void UpdateVisuals();
    void ShowRewards();
    void OnStartRaidButton();
    void OnDisabledRaidButton();

    Ref<Image> _icon;
    Ref<Text> _titleText, _reccomendedLevelText, _reccomendedGearText;
    Ref<Object> _rewardContent, _lockedGroup;
    Ref<Button> _rewardInfoButton;

    const AllianceRaidGroupData* _raidGroup = nullptr;
};
