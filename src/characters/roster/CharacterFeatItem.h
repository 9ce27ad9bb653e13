#pragma once
#include "engine/canvas/Controls.h"

struct AchievementData;

/// One of the feats by which a hero earns his hearts: how far it is, and the way to it or to its heart.
class CharacterFeatItem : public Component {
    OBJECT(CharacterFeatItem, Component)
public:
    Signal<CharacterFeatItem*> ClaimFeatTapped;

    /// For a hero who hasn't joined it only says what the feat is.
    void Init(const AchievementData* achievement, bool notOwnedChar);
    const AchievementData* CharacterFeat() const { return _characterAchievementData; }

protected:
    void OnCreated() override;

private:
    void OnDeeplinkButton();

    Ref<Object> _filledHeart, _alreadyClaimedParent, _readyToClaimParent, _closedChestDescription;
    Ref<Button> _claimButton, _deepLinkButton;
    Ref<Text> _title, _description, _progressText;
    Ref<Slider> _progressSlider;

    const AchievementData* _characterAchievementData = nullptr;
};
