#pragma once
#include "engine/scene/Pattern.h"
#include "model/data/Dictionaries.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class AllianceHallAltarBuildContainer;
class AllianceHallSceneScript;
class ChatHUD;
class ClipPlayer;
class QLVButton;
class QLVDropdown;
class RewardCard;
struct Alliance;
struct AllianceRaid;
struct AllianceStatue;
struct AllianceStatueData;

/// Before the alliance's hall: how the alliance does, and close to an altar what it brings, what one gives to it, and for
/// officers what it is. Open exactly while the hall is on.
class AllianceHallHudPanel : public Panel {
    OBJECT(AllianceHallHudPanel, Panel)
public:
    /// Ascending, and currencies before materials.
    enum class Sort { XPValue, Rarity };
    /// A card in one of its lists.
    struct InventoryListItem {
        Ref<::RewardCard> RewardCard;
        LootData Data;
        Ref<Object> ListItem;  // its place
    };

    void Init() override;
    void SetAllianceHallScriptReference(AllianceHallSceneScript* script);

    /// Closer to this altar, locked ones too, or back.
    void SelectAltar(bool zoomIn, int altarIndex);
    /// As it is now. Nothing for a locked one.
    const AllianceStatue* SelectedAltar() const;
    void DoLevelUpAnimation();
    /// "Ends in 1d 4h"; empty without a raid.
    static std::string GetRaidProgressText(const AllianceRaid* raidInfo);

    /// How many of it a member may still give; -1 once he has given more than he may.
    static int GetMaxXP(const LootData& item, int currentTotal, int maxTotal);
    static void DebugAltarLevelUp();

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    const Alliance* OwnAlliance() const;
    void OnAllianceUpdated(Shared<Alliance> alliance);
    void UpdateHomeHud();
    void ShowRaidProgress();
    void OnBackButton();

    void UpdateZoomHud();
    void UpdateAltarLabelMenu();
    void UpdateAltarDefaultMenu();
    void ShowBuiltAltar(const AllianceStatue& altar, const AllianceStatueData& function);
    std::string WhyNotBuilt() const;
    void ShowContribution(const Ref<Text>& text) const;
    void CloseExtraZoomMenus();
    void DisplayAltarHelpText();
    std::vector<LootData> DailyLoot(const AllianceStatueData& function) const;
    void FillCards(std::vector<InventoryListItem>& list, const Ref<Object>& content, const std::vector<LootData>& loot,
                   bool useCustomTap = false);

    // What an altar is, in AllianceHallHudPanelBuild.cpp.
    void InitBuildMenu();
    void OnOpenAltarManageButton();
    void BuildAltar(AllianceHallAltarBuildContainer* row);
    void OnConfirmBuildButton();
    void OnCloseBuildConfirmButton();
    Task<> BuildAltarCall(const AllianceStatueData* function);

    // What is given to it, in AllianceHallHudPanelDonation.cpp.
    void InitDonation();
    int Donated() const;
    int Allowance() const;
    std::vector<LootData> GetValidInventory(bool noCurrencyPlease) const;
    void OnOpenInventoryButton();
    void OnCloseInventoryButton();
    void OnSortChanged(int sort);
    void OnInventoryItemPressed(RewardCard* card);
    void OnSliderDrag(float value);
    void UpdateXPItemMenu();
    void OnAutoSelectButton();
    void OpenXPDonationConfirmationMenu();
    void OnMakeDonationButton();
    Task<> MakeDonation(StringIntDictionary craftItems, StringIntDictionary currencies);

    Ref<Object> _altarHomeHUDObject, _raidProgressObject, _raidButtonBadge;
    Ref<Text> _topBarTitle, _allianceLevel, _allianceLevelProgress, _raidCurrencyText, _raidCurrency2Text, _raidProgressText;
    Ref<Slider> _allianceProgressSlider;
    Ref<ChatHUD> _chatHud;
    Ref<Image> _raidCurrenyIcon, _raidCurreny2Icon;
    Ref<QLVButton> _backButton, _raidCurrencyDeepLinkButton, _raidCurrency2DeepLinkButton, _raidButton, _openAlliancePanelButton;

    Ref<Object> _altarZoomObject;
    Ref<QLVButton> _altarZoomBackButton;
    Color _dailyDonationLimitReachedColor, _dailyDonationOkToDonateColor;
    TemplateOf<Widget> _listItem;
    Optional<ClipPlayer> _levelUpAnimation;

    Ref<Object> _altarLabelObject, _altarLabelNotMaxInfoObject;
    Ref<Text> _altarLabelLevel, _altarLabelTitle, _altarLabelXPProgressNumbers;
    Ref<Slider> _altarLabelXPSlider;

    Ref<Object> _altarDefaultMenuObject, _altarDefaultManageButtonBadge, _altarDefaultButtonObject,
        _altarDefaultDailyRewardsObject, _altarDefDailyRewardsContent;
    Ref<QLVButton> _altarDefaultManageButton, _altarDefaultLeftArrowButton, _altarDefaultRightArrowButton,
        _altarDefaultInfoButton, _altarDefaultLevelButton;
    Ref<Text> _altarDefaultXPProgressNums, _altarDefaultMaxLevelReachedText, _altarDefaultLevelAllianceText,
        _altarNotBuiltDefaultMenuText;
    std::vector<Ref<Object>> _altarDefaultMenuTurnOffIfNotBuilt;

    Ref<Object> _altarBuildMenuObject, _altarBuildContainerTransform, _altarBuildConfirmationObject, _altarBuildCurrentContent,
        _altarBuildNextObject, _altarBuildNextContent;
    Ref<QLVButton> _altarBuildMenuBackButton, _altarBuildConfirmedButton, _altarBuildCancelButton;
    std::vector<Ref<AllianceHallAltarBuildContainer>> _altarBuildContainerList;
    Ref<Text> _altarBuildCurrentTitle, _altarBuildCurrentName, _altarBuildNextName;

    Ref<Object> _altarItemListMenuObject, _altarItemListContent;
    Ref<QLVButton> _altarItemListBackButton, _alterItemListAutoSelectButton;
    Ref<Scroll> _altarItemListScrollRect;
    Ref<QLVDropdown> _altarItemListDropDownSort;

    Ref<Object> _itemXPDonationMenu, _itemToDonateXP;
    Ref<Text> _itemTotalToDonateNumber, _itemStartSliderXPNumber, _itemMaxSliderXPNumber, _itemTotalXPToDonate,
        _itemCurrentExpProgress;
    Ref<Slider> _itemDonationXPSlider;
    Ref<QLVButton> _itemSliderAddButton, _itemSliderMinusButton, _itemXPCancelButton, _itemXPConfirmButton;

    Ref<Object> _xpDonateConfirmationMenu, _xpDonateItemsContent;
    Ref<Text> _xpDonateConfirmationDescriptionText;
    Ref<Scroll> _xpDonateItemsScrollRect;
    Ref<QLVButton> _xpDonateCancelButton, _xpDonateAcceptButton;

    Ref<AllianceHallSceneScript> _allianceHallSceneScriptReference;
    std::optional<int> _selectedAltar;  // the index of the altar that is looked at
    const AllianceStatueData* _toBuildData = nullptr;
    std::vector<InventoryListItem> _currentAltarRewardlist, _confirmBuildCurrentList, _confirmBuildNextList, _inventoryItemList,
        _confirmDonationItemList, _donationItem;
    std::vector<LootData> _itemXPDictionaryToDonate;  // as many of each as are to be given
};
