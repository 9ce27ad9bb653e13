/*
 * Turns a member's items and currencies into XP for the selected altar, within a daily allowance.
 * A donation is put together in _itemXPDictionaryToDonate, either from one card and the slider or
 * by auto-select, which fills it with materials. Both ways lead to the same confirmation, and
 * accepting splits the list into materials and currencies for the account call. What may still be
 * given comes from Donated, Allowance and GetMaxXP, so the cards, the slider and auto-select share
 * one limit.
 */
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "alliance/hall/AllianceHallHudPanel.h"
#include "assets/ClientStaticDataManager.h"
#include "model/account/UserInventory.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/loot/CraftItemData.h"
#include "rewards/RewardCard.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"

// XP for a single piece; callers multiply by the amount themselves.
static int XPOf(const LootData& loot) { return AllianceUtility::AltarXPOf(loot._data.Data()); }
static int RarityOf(const LootData& loot) {
    // Anything that isn't a craft item, such as a currency, counts as rarity 0.
    auto* material = dynamic_cast<const CraftItemData*>(loot._data.Data());
    return material ? material->_rarityTier : 0;
}

void AllianceHallHudPanel::InitDonation() {
    auto onClick = [this](const Ref<QLVButton>& button, auto handler) { button->OnClick.AddListener(this, handler); };
    onClick(_altarDefaultLevelButton, &AllianceHallHudPanel::OnOpenInventoryButton);
    onClick(_altarItemListBackButton, &AllianceHallHudPanel::OnCloseInventoryButton);
    onClick(_alterItemListAutoSelectButton, &AllianceHallHudPanel::OnAutoSelectButton);
    // SetValue and not SetValueSilently, so a step runs through OnSliderDrag as a drag does and
    // the numbers follow.
    onClick(_itemSliderAddButton, [this] { _itemDonationXPSlider->SetValue(_itemDonationXPSlider->Value() + 1); });
    onClick(_itemSliderMinusButton, [this] { _itemDonationXPSlider->SetValue(_itemDonationXPSlider->Value() - 1); });
    onClick(_itemXPCancelButton, [this] { _itemXPDonationMenu->SetActive(false); });
    onClick(_itemXPConfirmButton, &AllianceHallHudPanel::OpenXPDonationConfirmationMenu);
    onClick(_xpDonateCancelButton, [this] { _xpDonateConfirmationMenu->SetActive(false); });
    onClick(_xpDonateAcceptButton, &AllianceHallHudPanel::OnMakeDonationButton);
    _itemDonationXPSlider->OnValueChanged.AddListener(this, &AllianceHallHudPanel::OnSliderDrag);
    // The order must match the Sort enum, since the chosen index is cast straight to it.
    _altarItemListDropDownSort->SetOptions({"XP", "Rarity"});
    _altarItemListDropDownSort->OnValueChanged.AddListener(this, &AllianceHallHudPanel::OnSortChanged);
}

int AllianceHallHudPanel::Donated() const {
    // The contributions are kept per member and not per altar, so what he gave to one altar
    // lessens what he may give to the others.
    return OwnAlliance()->AllianceStatueInfo.DailyMemberStatueContributions.Get(PlayerAccount().Id);
}
int AllianceHallHudPanel::Allowance() const {
    return _staticDataManager->Get<AllianceStatueGlobalsData>()->_maxStatueXPContributionPerDay;
}

// Keeps only what is owned and worth altar XP, so each entry has a positive amount and a positive
// XP value. Auto-select passes true and so never spends currencies; the list to pick from shows
// both.
std::vector<LootData> AllianceHallHudPanel::GetValidInventory(bool noCurrencyPlease) const {
    std::vector<LootData> valid;
    auto add = [&](LootType type, const StringIntDictionary& owned) {
        for (const auto& [id, count] : owned)
            if (auto* item = _staticDataManager->Get<StaticData>(id, true); count > 0 && AllianceUtility::AltarXPOf(item) > 0)
                valid.emplace_back(type, count, item);
    };
    add(LootType::CraftItem, PlayerAccount().CraftItems->Items);
    if (!noCurrencyPlease)
        add(LootType::Currency, PlayerAccount().Currencies->Items);
    return valid;
}

int AllianceHallHudPanel::GetMaxXP(const LootData& item, int currentTotal, int maxTotal) {
    if (currentTotal > maxTotal)
        return -1;
    const int each = XPOf(item);
    // Whole pieces only, rounded down: with 400 of 1000 given and 250 XP each, 600 / 250 allows 2,
    // or fewer if fewer are owned. An item without XP uses up no allowance, so only its amount
    // limits it, which also avoids dividing by zero.
    return each > 0 ? std::min(item._amount, (maxTotal - currentTotal) / each) : item._amount;
}

// All that there is to give.

void AllianceHallHudPanel::OnOpenInventoryButton() {
    _altarBuildMenuObject->SetActive(false);
    _itemXPDictionaryToDonate.clear();
    _altarItemListMenuObject->SetActive(true);
    FillCards(_inventoryItemList, _altarItemListContent, GetValidInventory(false), true);
    // The overlay marks cards of which not even one piece fits any more, for example 500 XP each
    // with 400 left.
    for (const InventoryListItem& item : _inventoryItemList)
        if (item.RewardCard)
            item.RewardCard->ShowXPMaxOverlay(GetMaxXP(item.Data, Donated(), Allowance()) == 0);
    _altarItemListDropDownSort->SetValueSilently(int(Sort::XPValue));
    OnSortChanged(int(Sort::XPValue));
    _altarItemListScrollRect->SetPosition(0);
}

void AllianceHallHudPanel::OnCloseInventoryButton() {
    _altarItemListMenuObject->SetActive(false);
    _itemXPDonationMenu->SetActive(false);
    _xpDonateConfirmationMenu->SetActive(false);
}

void AllianceHallHudPanel::OnSortChanged(int sort) {
    // The loot type leads in both orders, so currencies and materials never mix; the dropdown only
    // swaps which of XP and rarity comes next, and the amount breaks ties.
    std::ranges::stable_sort(_inventoryItemList, {}, [&](const InventoryListItem& item) {
        int first = XPOf(item.Data), second = RarityOf(item.Data);
        if (Sort(sort) == Sort::Rarity)
            std::swap(first, second);
        return std::tuple(item.Data._lootType, first, second, item.Data._amount);
    });
    // Sorting moves only the entries in the vector. Sending each place to the end in turn gives
    // the places on screen the same order.
    for (const InventoryListItem& item : _inventoryItemList)
        item.ListItem->MoveToLast();
}

// One thing, as often as he likes.

void AllianceHallHudPanel::OnInventoryItemPressed(RewardCard* card) {
    const LootData item = card->Loot();
    _itemXPDonationMenu->SetActive(true);
    FillCards(_donationItem, _itemToDonateXP, {item});
    _donationItem.front().RewardCard->ShowAmount(false);
    _donationItem.front().RewardCard->AllowTap(false);
    // With no allowance left GetMaxXP gives 0 or -1. The slider still gets a range up to 1 then,
    // and UpdateXPItemMenu turns it and the confirm button off.
    const int most = std::max(GetMaxXP(item, Donated(), Allowance()), 1);
    // Must be filled before UpdateXPItemMenu runs, which writes the count into the first entry.
    _itemXPDictionaryToDonate = {item};
    _itemDonationXPSlider->SetRange(0, float(most));
    _itemDonationXPSlider->SetValueSilently(1);
    _itemStartSliderXPNumber->SetText("1");
    _itemMaxSliderXPNumber->SetText(std::to_string(most));
    ShowContribution(_itemCurrentExpProgress);
    UpdateXPItemMenu();
}

/// Nobody gives nothing.
void AllianceHallHudPanel::OnSliderDrag(float value) {
    if (State() != PanelState::Open || !_itemXPDonationMenu->ActiveSelf() || _xpDonateConfirmationMenu->ActiveSelf())
        return;  // a finger may still hold what is gone
    // The range starts at 0, so the slider can be pulled below one piece. It is put back before
    // UpdateXPItemMenu, which reads the slider and not the value passed in.
    if (value < 1)
        _itemDonationXPSlider->SetValueSilently(1);
    UpdateXPItemMenu();
}

void AllianceHallHudPanel::UpdateXPItemMenu() {
    const int count = RoundToInt(_itemDonationXPSlider->Value());
    LootData& item = _itemXPDictionaryToDonate.front();
    // The count goes straight into the pending donation, so the confirmation lists exactly what
    // the slider shows.
    item._amount = count;
    // Widened before multiplying, so that a large stack can't overflow int.
    const int64_t xp = int64_t(count) * XPOf(item);
    const bool fits = Donated() < Allowance() && Donated() + xp <= Allowance();
    _itemTotalToDonateNumber->SetText("x" + std::to_string(count));
    _itemTotalXPToDonate->SetText(Format("{0} XP", xp));
    _itemXPConfirmButton->SetInteractable(fits);
    _itemDonationXPSlider->SetInteractable(fits);
    _itemSliderAddButton->SetInteractable(fits && float(count) < _itemDonationXPSlider->_maxValue);
    _itemSliderMinusButton->SetInteractable(count > 1);
}

// Whatever fits, the cheapest first.

void AllianceHallHudPanel::OnAutoSelectButton() {
    _itemXPDictionaryToDonate.clear();
    std::vector<LootData> inventory = GetValidInventory(true);
    // Among equal XP the lower rarity goes first, then the larger stack, hence the negated amount.
    std::ranges::stable_sort(inventory, {},
                             [](const LootData& item) { return std::tuple(XPOf(item), RarityOf(item), -item._amount); });
    int total = Donated();
    for (LootData& item : inventory) {
        // With 700 of 1000 given, four items of 50 XP all fit and make 900; of three at 100 XP one
        // fits and makes 1000; after that nothing does.
        const int count = total < Allowance() ? GetMaxXP(item, total, Allowance()) : 0;
        // Safe to stop here: the list ascends by XP, so if one piece of this doesn't fit, none of
        // the later ones will.
        if (count <= 0)
            break;
        item._amount = count;
        total += count * XPOf(item);
        _itemXPDictionaryToDonate.push_back(item);
    }
    if (!_itemXPDictionaryToDonate.empty())
        return OpenXPDonationConfirmationMenu();
    MessageBoxPanel::ShowMessageBox(
        "Max Items Reached", "There are currently no craft items that can be used to auto level in your inventory. Please check "
                             "singular item donation if you are not at Daily Max donations.");
}

// Needs at least one entry, because it scrolls to the first card. Auto-select checks for that, and
// the slider menu always holds exactly one.
void AllianceHallHudPanel::OpenXPDonationConfirmationMenu() {
    _xpDonateConfirmationMenu->SetActive(true);
    FillCards(_confirmDonationItemList, _xpDonateItemsContent, _itemXPDictionaryToDonate);
    int64_t xp = 0;
    for (const LootData& item : _itemXPDictionaryToDonate)
        xp += int64_t(item._amount) * XPOf(item);
    // {0} counts the kinds and not the pieces: 3 at 100 XP and 2 at 250 XP read as 2 items for 800
    // XP.
    _xpDonateConfirmationDescriptionText->SetText(Format(_itemXPDictionaryToDonate.size() == 1
                                                             ? "The item below will convert to {1} Altar XP:"
                                                             : "The {0} items below will convert to {1} Altar XP:",
                                                         _itemXPDictionaryToDonate.size(), xp));
    _xpDonateItemsScrollRect->ScrollToCenter(*_confirmDonationItemList.front().ListItem->Get<Widget>());
}

void AllianceHallHudPanel::OnMakeDonationButton() {
    StringIntDictionary craftItems, currencies;
    for (const LootData& item : _itemXPDictionaryToDonate)
        (item._lootType == LootType::Currency ? currencies : craftItems)[item._data._guid] = item._amount;
    // The dictionaries are moved into the coroutine, which takes them by value and so owns them
    // for as long as the call runs.
    Start(MakeDonation(std::move(craftItems), std::move(currencies)));
    CloseExtraZoomMenus();
}

/// The next one is reckoned with what is left after this one.
Task<> AllianceHallHudPanel::MakeDonation(StringIntDictionary craftItems, StringIntDictionary currencies) {
    const AllianceStatue* altar = SelectedAltar();
    if (!altar)
        co_return;
    // Lives in the coroutine, so it is held until the account call has ended.
    const WaitingGuard waiting;
    co_await _accountManager->AddAllianceStatueXP(altar->GUID, std::move(craftItems), std::move(currencies), false);
}
