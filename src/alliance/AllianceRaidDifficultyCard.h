/*
 * Adapts the shared start card to riding a raid: it supplies the words, the button and the score
 * group that the base class asks for, and turns Begin into the OnRaidStart signal.
 */
#pragma once
#include "alliance/AllianceRaidStartCard.h"
#include "ui/controls/QLVPurchaseButton.h"

/// One difficulty to ride against.
class AllianceRaidDifficultyCard : public AllianceRaidStartCard {
    OBJECT(AllianceRaidDifficultyCard, AllianceRaidStartCard)
public:
    static inline bool UnlockAllDifficulties = false;  // a developer's switch, which nothing heeds
    Signal<const AllianceRaidData*> OnRaidStart;

protected:
    // In the order Title, Begin, Start: the message box's title, the verb for missing tokens, and
    // the verb for missing rank.
    Words Said() const override { return {"Raid Start", "begin", "start"}; }
    // The base class already uses this in OnCreated, so the reference must be set by then.
    QLVPurchaseButton& StartButton() const override { return *_startRaidButton; }
    Object& ScoreGroup() const override { return *_bestScoreGroup; }
    bool ShowScore(const Alliance& alliance) override;
    // Called by the base class only after CanAfford has agreed.
    void Begin() override { OnRaidStart.Invoke(_raid); }

private:
    Ref<QLVPurchaseButton> _startRaidButton;
    Ref<Object> _bestScoreGroup;
    Ref<Text> _bestScoreText;
    Ref<Image> _bestScoreImage;
};
