/*
 * Fills a card with one entry of loot and decides what a tap on it opens. Initialize stores the
 * loot and its deep link, and the tap handling reads both later, so a tap follows the latest
 * Initialize. The one-time and bonus flags arrive by separate calls, in either order, and both
 * lead to ShowBanners.
 */
#include "rewards/RewardCard.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardDetailsPanel.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(RewardCard, _itemName, OneTimeParent, BonusParent, MainButton, _growingTexts)

static const float USUAL_SIZE = 128;

void RewardCard::OnCreated() {
    if (MainButton)
        MainButton->OnClick.AddListener(this, &RewardCard::OnTapped);
}

void RewardCard::OnSizeChanged() {
    // Texts grow with the card but don't shrink below their usual size: a height of 192 gives 192
    // / 128 = 1.5, while a height of 64 gives 0.5, which is raised to 1.
    for (const Ref<Text>& text : _growingTexts)
        text->SetSizeShare(std::max(1.f, Owner().Get<Widget>()->Place().Height / USUAL_SIZE));
}

void RewardCard::Initialize(const LootData& lootItem, Shared<DeepLinkReward> deepLink) {
    _lootItem = lootItem;
    _deepLink = std::move(deepLink);
    _isBonus = lootItem._isBonusLoot;
    IfThere::SetText(_itemName, UIUtility::GetItemName(lootItem));
    ShowBanners();
}

bool RewardCard::InitializeWithRange(const LootBoxData* lootBox, LootType type, const StaticData* item, bool lookInLootBoxes,
                                     const Ref<Text>& amount) {
    std::optional<LootData> best = LootUtility::GetBestLootOfType(lootBox, type, item, lookInLootBoxes);
    std::optional<LootData> worst = LootUtility::GetWorstLootOfType(lootBox, type, item, lookInLootBoxes);
    if (!best || !worst || best->_lootType == LootType::None)
        return false;
    Initialize(*best, nullptr);
    // With a least of 100 and a most of 500 the text shows both; when they are equal, `amount`
    // keeps whatever it held after Initialize.
    if (worst->_amount != best->_amount)
        IfThere::SetText(amount, Format("{0:N0}-{1:N0}", worst->_amount, best->_amount));
    return true;
}

void RewardCard::ShowName(bool show) { IfThere::Show(_itemName, show); }

void RewardCard::IsOneTimeLoot(bool isOneTime) {
    _isOneTime = isOneTime;
    ShowBanners();
}

void RewardCard::ShowBanners() {
    IfThere::Show(OneTimeParent, _isOneTime);
    // The one-time banner takes the place of the bonus one, so loot that is both shows just the
    // former.
    IfThere::Show(BonusParent, _isBonus && !_isOneTime);
}

bool RewardCard::Shows(LootType type, const DeepLinkReward& sought) const {
    return _lootItem._lootType == type && sought.Loot._lootType == type && _lootItem._data._guid == sought.Loot._data._guid;
}

void RewardCard::OnTapped() {
    if (!_allowTap)
        return;
    // Comes after the _allowTap test, so a card that takes no taps doesn't run its custom action
    // either.
    if (CustomTapAction)
        return CustomTapAction(this);
    const LootType type = _lootItem._lootType;
    if (type == LootType::LootBox)
        OpenLootBox();
    else if (type == LootType::GuaranteedGear)
        Reopen<RewardDetailsPanel>()->Initialize(_lootItem._gearTierMin, _lootItem._gearTierMax);
    else if (type == LootType::Mod && _lootItem._unrolledMod && _lootItem._unrolledModData)
        Screens::ModDetails(_lootItem._unrolledModData);
    else
        Screens::ItemSources(_lootItem, _deepLink, type == LootType::Character || type == LootType::CharacterShards);
}

void RewardCard::OpenLootBox() {
    auto* box = dynamic_cast<const LootBoxData*>(_lootItem._data.Data());
    if (!box)
        return Log::Error("no lootbox data");
    if (box->_hideContentsPreview)
        return Screens::ItemSources(_lootItem, _deepLink, false);
    auto* uiManager = ServiceLocator::Get<UIManager>();
    // When the panel is already open, the tapped card may be a row in it, so the box goes into the
    // second window and the list beneath stays.
    if (auto* details = uiManager->Get<RewardDetailsPanel>(); details->State() == PanelState::Open)
        details->OpenExtraLootContentWindow(box);
    else
        Reopen<RewardDetailsPanel>()->Initialize(box, {}, false, false, true, "Rewards");
}
