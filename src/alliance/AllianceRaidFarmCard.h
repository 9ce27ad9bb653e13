#pragma once
#include "alliance/AllianceRaidStartCard.h"
#include "ui/controls/QLVPurchaseButton.h"

/// One difficulty to farm, once it was won often enough.
class AllianceRaidFarmCard : public AllianceRaidStartCard {
    OBJECT(AllianceRaidFarmCard, AllianceRaidStartCard)
public:
    static inline bool UnlockAllDifficulties = false;  // a developer's switch, which nothing heeds
    Signal<const AllianceRaidData*> OnRaidFarm;

protected:
    Words Said() const override { return {"Raid Farm", "farm", "farm"}; }
    QLVPurchaseButton& StartButton() const override { return *_farmRaidButton; }
    Object& ScoreGroup() const override { return *_completionsGroup; }
    bool ShowScore(const Alliance& alliance) override;
    void Begin() override { OnRaidFarm.Invoke(_raid); }

private:
    Ref<QLVPurchaseButton> _farmRaidButton;
    Ref<Object> _completionsGroup;
    Ref<Text> _completionsText;
};
