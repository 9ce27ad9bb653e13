#pragma once
#include "engine/scene/Pattern.h"
#include "model/loot/DeepLinkReward.h"
#include "ui/Panel.h"

class RewardCard;
class RewardTooltip;
struct BattleData;
struct Character;

/// Shows what the player has been given, a card for each thing; after a battle it also asks how he wants to go on.
class RewardPanel : public Panel {
    OBJECT(RewardPanel, Panel)
public:
    /// Shards get a card for each of `characters`, or for the one whom they name. With a battle, its button is shown.
    void Initialize(const std::vector<LootData>& loot, const std::vector<Shared<Character>>& characters = {},
                    Shared<DeepLinkReward> deepLink = {}, const BattleData* repeatBattle = nullptr,
                    const BattleData* nextBattle = nullptr);

    // What he chose when he closed it.
    bool GotoNextBattle() const { return _gotoNextBattle; }
    bool GotoRepeatBattle() const { return _gotoRepeatBattle; }

    void Init() override;

protected:
    void OnClose() override;

private:
    /// A hero whom the player hasn't had before.
    bool Joins(const LootData& loot) const;
    void AddCards(const LootData& loot, const std::vector<Shared<Character>>& characters);
    RewardCard* AddCard(const LootData& loot, const Character* character);
    void DestroyCards();
    void ToggleTooltip(RewardCard* card);
    void OnCloseButton();
    void CloseWith(bool& choice);

    Ref<Object> _rewardContent;
    TemplateOf<Widget> _rewardPlace, _newHeroPlace;  // gives a card its size, and lands with it
    TemplateOf<RewardTooltip> _rewardTooltipPrefab;
    Ref<Button> _closeButton;
    Optional<Button> _nextBattleButton, _repeatBattleButton, _continueButton;

    std::vector<Ref<Widget>> _rewardItems;
    Ref<RewardTooltip> _tooltipInsance;
    Shared<DeepLinkReward> _deeplink;
    bool _gotoNextBattle = false, _gotoRepeatBattle = false, _showBattleFlowOptions = false;
};
