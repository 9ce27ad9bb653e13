#pragma once
#include "engine/canvas/Controls.h"

class ClipPlayer;
struct Character;
struct UnitData;

/// The head of a screen about one unit: who it is, its stars, hearts, shards and level. Every element may be left out.
class UnitInfoComponent : public Component {
    OBJECT(UnitInfoComponent, Component)
public:
    Signal<> OnHeartsTapped;

    void Init(const std::string& unitDataId);
    /// What is given stands in place of what the account says.
    void Init(::UnitData* unitData, std::optional<int> currentTier = {}, std::optional<int> shardProgress = {},
              std::optional<int> currentLevel = {}, std::optional<int> xpProgress = {});
    void UpdateVisuals();
    // Without a `sliderValue` the bar follows the numbers.
    void SetShardInfo(int currentShards, int currentTier, std::optional<float> sliderValue = {});
    void SetLevelInfo(int currentXP, int currentLevel, std::optional<float> sliderValue = {});
    // Both count from 1.
    void PlayTierUpAnimation(int tier);
    void PlayHeartAnimation(int heartNumber);
    void SetUnownedMinMaxCharacterVisuals(int stars, int level);

    ::UnitData* UnitData() const { return _unitData; }
    /// Also one who hasn't joined yet.
    Shared<::Character> Character() const;
    int Tier() const;
    int ShardProgress() const;
    int Level() const;
    int XpProgress() const;
    int Hearts() const;

protected:
    void OnCreated() override;

private:
    void OnCharacterXPUpdated();
    int ValueOf(std::optional<int> given, int ::Character::* field, int otherwise) const;

    Optional<Image> _characterIcon, _classIcon;
    Optional<Text> _className, _characterName, _shardAmount, _level, _unitTags;
    std::vector<Ref<Object>> _tierStars, _hearts;
    Optional<Slider> _shardBar, _xpBar;
    Optional<ClipPlayer> _levelUpAnim;
    Optional<Button> _heartsButton;

    ::UnitData* _unitData = nullptr;
    std::optional<int> _overrideTier, _overrideShardProgress, _overrideLevel, _overrideXpProgress;
    int _currentLevel = 0;
};
