#pragma once
#include "engine/canvas/Controls.h"
#include "model/characters/EquipmentSlotType.h"

class AudioSource;
class EquipmentIcon;
class ModSlot;
struct Character;
struct EquipmentData;
struct Mod;
struct UnitData;

/// A hero's card. Its template chooses what it shows of him: every element may be left out.
class CharacterChiclet : public Component {
    OBJECT(CharacterChiclet, Component)
public:
    using Mods = std::vector<Shared<Mod>>;
    /// A level and the experience in it, or a tier and its shards.
    struct Progress {
        int Step = 0, Amount = 0;
        bool operator==(const Progress&) const = default;
    };

    /// Of the player's own character it shows what the account holds. `newEquipment` lights up its slots; `overrideMods` count
    /// for the power instead of the account's.
    void Init(Shared<::Character> character, std::vector<EquipmentData*> newEquipment = {}, std::optional<Mods> overrideMods = {},
              bool anotherPlayerCharacter = false, int equipmentTierOverride = 0, bool showEquipCraftable = false);
    void UpdateVisuals();
    void UpdateUnownedCharacterVisuals();

    /// Nothing for a unit that the account has never had a shard of.
    Shared<::Character> Character() const;
    bool IsAnimating() const { return _xpAnimation.IsRunning() || _shardsAnimation.IsRunning(); }

    // These stay, whoever is shown next.
    void ShowExpedition(bool show);
    void ShowGearTooLow(bool show);
    void ShowWeaponAvailable(bool show);
    void ShowFaction(bool show);
    void ShowPersistentHealth(bool enable, float healthPercentage, bool isAlive);

    void SetBadge(bool show);
    void Highlight(bool show);
    void SetDesaturation(bool enable);

    // What stands on its foot instead of the gear.
    void ShowHearts(bool show);
    void ShowMods(bool show);
    void ShowDamageTypes(bool show);
    void SetEquipmentForDamageTypes(bool setIt);

    // Without a `sliderValue` the bar follows the numbers.
    void SetShardInfo(int currentShards, int currentTier, std::optional<float> sliderValue = {});
    void SetLevelInfo(int currentXP, int currentLevel, std::optional<float> sliderValue = {});
    void SetLoyaltyInfo(int numHearts);
    void SetEquipment(const EquipmentSlotTypeStringDictionary& equipment);
    void SetMods();
    void SetLowestEquipmentSingleIcon();

    /// Fills the bar, level by level, up to where the character is. With `previousState` it begins there.
    void ShowXPEarned(int xpEarned, const ::Character* previousState = nullptr);
    void ShowShardsEarned(int shardsEarned);
    void ShowLevelUp(int originalLevel, int newLevel);
    static Progress DetermineStartingLevelAndXP(const ::Character& character, int xpAmountEarned);
    /// Shards never raise a tier by themselves, so it is the one that he has.
    static Progress DetermineStartingTierAndShards(const ::Character& character, int shardAmountEarned);
    static int DetermineXPEarnedFromPreviousState(const ::Character& character, const ::Character& previousState);

private:
    void ShowOwnedLayout(bool owned);
    void ShowUnit();
    void ShowPower(const ::Character* character);
    void ShowMarkers(const ::Character* character);
    void ShowEquipmentTier(int tier);
    void ShowGearGroup(bool show);
    void ShowSummaryIcon(bool show);
    Task<> AnimateXP(Progress from, Progress to);
    Task<> AnimateShards(Progress from, Progress to);

    Optional<Image> _characterIcon, _halfbodyImage, _classIcon, _unownedChrChicklet;
    Optional<Widget> _rarityFrame, _weaponQuestColored, _equipmentBorder, _raidBG;
    Optional<Text> _characterName, _powerRatingText, _shardAmount, _shardMax, _level, _factionText, _unownedShardCount;
    Optional<Slider> _shardBar, _xpBar, _healthBar;
    Optional<Object> _ownedChr, _notOwnedChr, _powerRatingGroup, _starGroupObject, _heartsGroup, _equipmentGroup, _modIconsObject;
    Optional<Object> _tierUpReady, _notAvailableDead, _notAvailableForExpedition, _notAvailableGearTooLow, _weaponQuestAvailable;
    Optional<Object> _factionGroup, _badge, _highlight;
    Optional<AudioSource> _xpGain, _xpLevelUp;
    Optional<EquipmentIcon> _damageTypeEquipmentIcon;
    std::vector<Ref<Object>> _tierStars, _activeHearts;
    std::vector<Ref<EquipmentIcon>> _equipmentIcons;
    std::vector<Ref<ModSlot>> _modIcons;
    std::vector<Ref<Widget>> _characterIconFx;

    std::string _character;
    UnitData* _unitData = nullptr;
    Shared<::Character> _anotherPlayerCharacter;
    std::vector<EquipmentData*> _newEquipment;
    std::optional<Mods> _overrideMods;
    int _equipmentTierOverride = 0;
    float _persistentHealthPercentage = 0;
    bool _showExpedition = false, _showGearTooLow = false, _showWeaponQuestAvailable = false, _showFactionData = false;
    bool _showPersistentHealthDeath = false, _persistentAliveStatus = false, _showEquipCraftable = false;
    Routine _xpAnimation, _shardsAnimation;
};
