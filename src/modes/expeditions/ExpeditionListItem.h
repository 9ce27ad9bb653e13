#pragma once
#include "engine/canvas/Controls.h"
#include "model/loot/LootData.h"

class CharacterChiclet;
class CharacterRewardCard;
class ExpeditionAddSlotListItem;
class ExpeditionPanel;
class ItemRewardCard;
class QLVPurchaseButton;
struct Character;
struct Expedition;
struct ExpeditionSlotData;
struct LootBoxData;
enum class ExpeditionState : int;

/// A slot for expeditions: who goes, for how long and for what, and how it gets better. One that the player doesn't own yet is
/// sold here, or tells what it waits for.
class ExpeditionListItem : public Component {
    OBJECT(ExpeditionListItem, Component)
public:
    void Init(Shared<::Expedition> expedition, ExpeditionPanel* panel);
    void Init(int slotIndex, ExpeditionPanel* panel);
    void UpdateVisualsUnlocked();
    void SetSelected(bool selected);

    /// As the account had it when the row was filled. Nothing for a slot that the player doesn't own.
    const Shared<::Expedition>& Expedition() const { return _expedition; }
    int Index() const { return _index; }
    bool ShardSlot() const { return _shardSlot; }
    Shared<Character> SlottedCharacter() const;
    /// By the clock.
    ExpeditionState State() const;

    // Whether he has nothing to gain there.
    bool TestShardCharacterMax() const;
    bool TestXPCharacterMax() const;

    /// The range of what the box gives, or nothing of the group if it gives none.
    static void SetRewardRangeText(const LootBoxData* box, LootType type, Text& text, Object& group);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    const ExpeditionSlotData& Slot() const;
    void ShowKind(bool isShardSlot);
    void ShowRewards();
    void ShowTimer();
    void ShowButtons();
    void ShowNextLevel();
    void UpdateUpgrades();

    void OnChangeCharacterButton();
    void OnStartButton();
    void DoExpeditionStart();
    void OnCancelButton();
    void OnSpeedUpButton();
    void OnUpgradeButton();

    Ref<Object> _unlockedGroup, _lockGroup, _highlight, _rewardsLabelGroup, _maxLevelGroup;
    Ref<ExpeditionAddSlotListItem> _purchaseGroup;
    std::vector<Ref<Widget>> _coloredBGs;
    Color _xpSlotBgColor, _shardSlotBgColor;
    Ref<Widget> _background, _upgradeLevelFrame;
    Ref<Object> _shardHeader, _xpHeader, _lockShardHeader, _lockXpHeader, _purchaseShardHeader, _purchaseXpHeader;
    Ref<ItemRewardCard> _xpReward, _lootboxReward;
    Ref<CharacterRewardCard> _characterShardReward;
    Ref<CharacterChiclet> _chiclet;
    Ref<Button> _addCharacterButton, _tapToSlotButton, _startButton, _cancelButton, _collectButton;
    Ref<QLVPurchaseButton> _speedUpButton;
    Ref<Text> _timerText, _expeditionLevel, _maxLevelText, _lockText;
    Ref<Slider> _timerProgress;

    Ref<Button> _expandUpgradeGroupButton, _collapseUpgradeGroupButton;
    Ref<Object> _upgradeGroup, _upgradeXpGroup, _upgradeShardsGroup;
    Ref<Text> _upgradeNextLevel, _upgradeShards, _upgradeXp, _upgradeOldXpReward, _upgradeOldShardReward;
    Ref<QLVPurchaseButton> _upgradeButton;

    ExpeditionPanel* _panel = nullptr;
    Shared<::Expedition> _expedition;
    int _index = 0;
    bool _shardSlot = false;
    ExpeditionState _lastState{};
};
