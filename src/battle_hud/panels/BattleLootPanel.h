#pragma once
#include "ui/Panel.h"

struct BattleResult;
struct LootBoxData;
struct StaticData;

/// A chest for each box that has dropped in this battle, and a count of the first currency that was found in one.
class BattleLootPanel : public Panel {
    OBJECT(BattleLootPanel, Panel)
public:
    /// Lets the box's chest fly here from that spot; a box without a rarity is counted at once. Also while the panel is closed.
    void ShowLootDrop(const LootBoxData* loot, Vec3 worldPos);
    void OnLootDropped(const LootBoxData* loot);
    /// In pixels.
    Vec2 DooberFlyToPosition() const;

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void RedrawChests();

    Ref<Text> _currencyText;
    Ref<Image> _currencyImage;
    std::vector<Ref<Image>> _treasureChests;
    float _coinTextLerpSpeed = 5;
    AssetReference _defaultSprite;

    int _coinSumTotal = 0, _workingCoinSum = 0;
    const StaticData* _trackingCurrency = nullptr;
    std::vector<const LootBoxData*> _lootBoxes;
    std::weak_ptr<BattleResult> _battle;  // where they dropped, in any of its phases
};
