#pragma once
#include "rewards/RewardCard.h"

struct Character;
struct UnitData;

/// The card of a hero, or of shards of one.
class CharacterRewardCard : public RewardCard {
    OBJECT(CharacterRewardCard, RewardCard)
public:
    void Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) override;
    /// `postEarnedLoot`: the account has it already, with a shard more for each of his hearts. Loot that names nobody, since all
    /// who fought got it, doesn't count those.
    void InitWithCharacter(const LootData& lootItem, const Character& character, bool postEarnedLoot, bool isNew);
    // Both show a range of shards, and are false if there are none. Without a unit they are for whoever earns them.
    bool Initialize(UnitData* character, int minShards, int maxShards, bool joins = true);
    bool Initialize(const LootBoxData* lootBox, UnitData* character);
    void SetupRarity(const UnitData* unitData);
    void ShowAmount(bool show) override;

private:
    void ShowUnit(const UnitData* unit);
    void ShowRecruit(bool joins, bool centred);
    void ShowHearts(std::optional<int> hearts);
    void SetAmountText(const std::string& text);

    Ref<Image> _characterImage;
    Ref<Text> _amount;
    Optional<Text> _amountCentered;
    Optional<Object> _newRecruitText, _amountGroup, _rarityCommon, _rarityUncommon, _rarityRare, _rarityEpic;
    std::vector<Ref<Object>> _heartGroups, _heartsFiled;
};
