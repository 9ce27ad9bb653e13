#pragma once
#include "item_sources/EquipmentDeepLinkItem.h"

struct ChallengeData;

/// A battle of a challenge, which is open on some days only.
class ChallengeDeepLinkItem : public EquipmentDeepLinkItem {
    OBJECT(ChallengeDeepLinkItem, EquipmentDeepLinkItem)
public:
    double ExpriationTime = 0;  // when it opens or closes

    void Init(BattleData* linkLocation, Shared<DeepLinkReward> deepLink) override;
    bool IsAvailable() const { return _wasAvailable; }
    int SortOrder() const override { return _wasAvailable ? 2 : LAST; }
    std::partial_ordering CompareTo(const DeepLinkItem& other) const override;

protected:
    void OnFrame() override;

private:
    Ref<Text> _attemptsRemaining, _timeUntilText;
    Ref<Object> _farmFightParent, _timeUntilParent;

    const ChallengeData* _challenge = nullptr;
    bool _wasAvailable = false;
};
