/*
 * Fills a popup for one item: its card, name, description, owned amount, the characters who can
 * use it and the places that give it. Init stores the item, builds the card and calls
 * UpdateVisuals, which wipes the rows and builds them again from the account. The same
 * UpdateVisuals runs on account changes while the panel is open. ShowUsers has to come before the
 * list of sources, because the character it picks decides which generic gear in the shops counts
 * as a match.
 */
#include "item_sources/ItemDeepLinkPopUpPanel.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterChiclet.h"
#include "characters/cards/CharacterProgress.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "meta/home/HomeState.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/CraftItemData.h"
#include "model/units/UnitData.h"
#include "rewards/RewardCard.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/BreadcrumbManager.h"
#include "ui/CloseBy.h"
#include "ui/FillRows.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(ItemDeepLinkPopUpPanel, _closeButton, _tapOutsideButton, _battleRow, _eventBattleRow, _challengeRow, _shopRow, _bundleRow,
       _featureRow, _deeplinkListGroup, _linkContent, _noLocations, _name, _description, _amountOwnedGroup, _amountOwnedText,
       _itemParent, _neededByGroup, _usedByGroup, _neededByCharactersHiPri, _neededByCharactersLowPri, _nobodyCanUse,
       _characterStatusGroup, _characterManageButton, _characterStatusOwnedGroup, _characterStatusUnownedGroup,
       _characterStatusFilledStars, _characterStatusShardProgress, _characterStatusShardText)

void ItemDeepLinkPopUpPanel::Show(const LootData& lootItem, Shared<DeepLinkReward> deeplink, bool replace) {
    // Any state but Open counts as not shown, so the panel is then reopened with the new item even
    // without replace.
    if (replace || ServiceLocator::Get<UIManager>()->Get<ItemDeepLinkPopUpPanel>()->State() != PanelState::Open)
        Reopen<ItemDeepLinkPopUpPanel>()->Init(lootItem, std::move(deeplink));
}

void ItemDeepLinkPopUpPanel::Init() {
    Panel::Init();
    CloseBy({_closeButton, _tapOutsideButton}, this);
    _characterManageButton->OnClick.AddListener(this, &ItemDeepLinkPopUpPanel::OnManagerCharacterButton);
}

void ItemDeepLinkPopUpPanel::OnOpen() {
    Panel::OnOpen();
    // Paired with the removal in OnClose; without that, a closed panel would go on rebuilding its
    // rows on account changes.
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, &ItemDeepLinkPopUpPanel::UpdateVisuals);
    Clear();
}

void ItemDeepLinkPopUpPanel::OnClose() {
    _accountManager->OnUserAccountAnythingUpdated.RemoveListener(this, &ItemDeepLinkPopUpPanel::UpdateVisuals);
    Panel::OnClose();
}

// Treats the unit as one whole character without a deeplink, so the owned amount shown is his
// shards while he is locked.
void ItemDeepLinkPopUpPanel::Init(UnitData* unitData) { Init(LootData(LootType::Character, 1, unitData), nullptr); }

void ItemDeepLinkPopUpPanel::Init(const LootData& lootItem, Shared<DeepLinkReward> deeplink) {
    _lootItem = lootItem;
    _deeplink = std::move(deeplink);
    // The card is built only here; a refresh after an account change renews the texts and rows but
    // leaves the card alone.
    _itemParent->DestroyChildren();
    // Shards without a record belong to no character that could be shown, so the panel closes
    // before a card or a row is made.
    if (_lootItem._lootType == LootType::CharacterShards && !_lootItem._data.Data())
        return Close(true);
    // The copy carries the owned amount to the card, while _lootItem keeps the amount it came
    // with.
    LootData shown = _lootItem;
    shown._amount = GetOwnedAmount(shown);
    if (RewardCard* card = RewardUtility::GetRewardCard(shown, _itemParent.Get(), AspectRatioFitterType::AspectRatioFitter)) {
        card->ShowAmount(false);
        card->ShowName(false);
        card->AllowTap(false);
    }
    UpdateVisuals();
    // Only Init goes back to the top of the list; a refresh doesn't ask for it.
    _linkContent->GetInParents<Scroll>()->SetPosition(0);
}

int ItemDeepLinkPopUpPanel::GetOwnedAmount(const LootData& lootItem) const {
    const UserAccount& account = PlayerAccount();
    const std::string& id = lootItem._data._guid;
    switch (lootItem._lootType) {
    case LootType::Character:
    case LootType::CharacterShards: {
        // Shards count only while the character is locked: a locked one with 30 shards gives 30,
        // an unlocked one or one that isn't found gives 0, and 0 hides the owned group.
        const Shared<Character> character = _accountManager->GetCharacterByUnitID(id, false);
        return character && !character->IsUnlocked ? character->ShardProgress : 0;
    }
    case LootType::Currency: return account.Currencies->Items.Get(id);
    case LootType::Equipment: return account.Equipment->Items.Get(id);
    case LootType::CraftItem: return account.CraftItems->Items.Get(id);
    case LootType::TrainingXP: return account.TrainingXPInfo->TrainingXP;
    default: return 0;
    }
}

void ItemDeepLinkPopUpPanel::Clear() {
    _linkContent->DestroyChildren();
    // These refer to the rows just destroyed, so they must go too, or the sort and the test for no
    // locations would work on dead rows.
    _links.clear();
    IfThere::ShowFirst(_neededByCharactersHiPri, 0);
    IfThere::ShowFirst(_neededByCharactersLowPri, 0);
}

void ItemDeepLinkPopUpPanel::UpdateVisuals() {
    Clear();
    const int owned = GetOwnedAmount(_lootItem);
    _amountOwnedGroup->SetActive(owned > 0);
    _amountOwnedText->SetText(NumberText(owned, "N0"));
    Shared<Character> matching = ShowUsers();
    // The character selected on an open roster screen wins over the one from ShowUsers, even if he
    // can't use the item; generic gear then simply finds no match for him.
    if (const auto* heroes = _uiManager->Get<ManageCharactersPanel>();
        heroes->State() == PanelState::Open && heroes->SelectedCharacter())
        matching = heroes->SelectedCharacter();
    _name->SetText(UIUtility::GetItemName(_lootItem));
    _description->SetText(UIUtility::GetItemDescription(&_lootItem, Records()));
    ShowCharacterStatus();
    _deeplinkListGroup->SetActive(HasSources());
    if (HasSources())
        ListSources(matching.get());
}

// Writes needNow only when the answer is true. It is set if the piece, resolved for this character
// by GetEquipmentForGeneric, is the very record that is next best in its slot; without a next
// piece it is false.
static bool CanUse(const Character* character, EquipmentData* piece, bool* needNow) {
    if (!CharacterUtils::CanEquip(character, piece, false, false))
        return false;
    const EquipmentData* next = CharacterUtils::GetNextBestEquipment(character, piece->_equipmentSlotType);
    *needNow = next && next == CharacterUtils::GetEquipmentForGeneric(character, piece);
    return true;
}

Shared<Character> ItemDeepLinkPopUpPanel::ShowUsers() {
    auto* piece = RecordOf<EquipmentData>(_lootItem);
    auto* material = RecordOf<CraftItemData>(_lootItem);
    // Mods are craft items too, but get no list of users, just like loot that is neither gear nor
    // a craft item.
    const bool isUsed = piece || (material && material->_category != CraftItemCategory::Mod);
    _neededByGroup->SetActive(isUsed);
    _usedByGroup->SetActive(isUsed);
    if (!isUsed)
        return nullptr;

    // If A can use the item but B and C need it now, the first list gets B and C, the second gets
    // A, and B is returned because he comes first in the account.
    std::vector<Shared<Character>> now, later;
    for (const Shared<Character>& character : PlayerAccount().UnlockedCharacters())
        if (bool needNow = false; piece ? CanUse(character.get(), piece, &needNow)
                                        : ClientCharacterUtility::CanUseCraftItem(character.get(), material, &needNow))
            (needNow ? now : later).push_back(character);
    auto show = [](CharacterChiclet& card, const Shared<Character>& character) { card.Init(character, {}, {}, false, 0, true); };
    FillRows(_neededByCharactersHiPri, now, show);
    FillRows(_neededByCharactersLowPri, later, show);
    _nobodyCanUse->SetActive(now.empty());
    return !now.empty() ? now.front() : !later.empty() ? later.front() : nullptr;
}

void ItemDeepLinkPopUpPanel::ShowCharacterStatus() {
    const UnitData* unit = RecordOf<UnitData>(_lootItem);
    _characterStatusGroup->SetActive(unit != nullptr);
    if (!unit)
        return;
    const FeatureUnlockData* feature = Records().Get<FeatureUnlockGlobalsData>()->_manageCharactersPanel;
    _characterManageButton->SetActive(Screens::ManageCharacter.IsBuilt());
    _characterManageButton->SetInteractable(_accountManager->IsFeatureUnlocked(feature));

    const Shared<Character> character = _accountManager->GetCharacterByUnitID(unit->_guid, true);
    _characterStatusOwnedGroup->SetActive(character != nullptr);
    _characterStatusUnownedGroup->SetActive(!character);
    // Stars, shard text and bar are all read from the character, so nothing below may run without
    // one.
    if (!character)
        return;
    IfThere::ShowFirst(_characterStatusFilledStars, character->CurrentTier);
    const int shards = character->ShardProgress, tier = character->CurrentTier;
    _characterStatusShardText->SetText(CharacterProgress::ShardText(shards, tier));
    _characterStatusShardProgress->SetValue(CharacterProgress::ShardShare(shards, tier));
}

void ItemDeepLinkPopUpPanel::OnManagerCharacterButton() {
    const UnitData* unit = RecordOf<UnitData>(_lootItem);
    // The button does nothing outside the active home state, nor for an item that isn't a unit.
    if (!unit || !_gameStateManager->GetState<HomeState>()->Active())
        return;
    Screens::CampaignMap.Close(false);
    Screens::Store.Close(false);
    Screens::CloseFullScreens();
    // Opened after the closing calls, so that they can't take this screen down again.
    Screens::ManageCharacter(unit->_guid);
    _breadcrumbManager->ForgetStepToHere();
}
