/*
 * Lists the gear of one slot that a hero could put on, and keeps the list in step with the account
 * while it is open. Init stores the hero, slot and worn piece and subscribes to the account;
 * Display then fills the rows and scrolls to the worn one. Changes of equipment or materials fetch
 * the hero anew and run Display again, while a change of currency only refills the rows. Close
 * drops the hero, and that silences the account's handlers.
 */
#include "characters/roster/EquipmentDeepLink.h"
#include "account/AccountManager.h"
#include "characters/roster/EquipmentDeepLinkHeader.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "services/ServiceLocator.h"
#include "ui/FillRows.h"

FIELDS(EquipmentDeepLink, _closeButton, _scrollRect, _listItems)

void EquipmentDeepLink::OnCreated() { _closeButton->OnClick.AddListener(this, &EquipmentDeepLink::Close); }

void EquipmentDeepLink::Init(Shared<Character> character, EquipmentSlotType slotType, EquipmentData* currentEquipment,
                             Action onClose) {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    accountManager->OnCharacterEquipmentUpdated.AddListener(this, &EquipmentDeepLink::OnEquipmentUpdated);
    accountManager->OnCraftItemInventoryUpdated.AddListener(this, &EquipmentDeepLink::OnEquipmentUpdated);
    accountManager->CurrencyUpdated.AddListener(this, &EquipmentDeepLink::OnCurrencyUpdated);
    _character = std::move(character);
    _slotType = slotType;
    _currentEquipment = currentEquipment;
    _onClose = std::move(onClose);
    Display();
}

// The hero is dropped before anyone is told, so listeners find the list already closed.
void EquipmentDeepLink::Close() {
    _currentEquipment = nullptr;
    _character = nullptr;
    SetActive(false);
    if (_onClose)
        _onClose();
    OnEpuipmentDeepLinkClosed.Invoke();
}

void EquipmentDeepLink::OnEquipmentUpdated() {
    if (!_character || !ActiveAndEnabled())
        return;
    _character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_character->UnitDataID, true);
    Display();
}

// No scrolling here: a change of currency leaves the place where the player is reading.
void EquipmentDeepLink::OnCurrencyUpdated() {
    if (_character && ActiveAndEnabled())
        ShowPieces();
}

std::vector<EquipmentData*> EquipmentDeepLink::ValidPieces() const {
    std::vector<EquipmentData*> pieces = AllRecords<EquipmentData>();
    // Without a hero nothing passes. With a worn piece of tier 4, tier 3 falls out while tier 4
    // and above stay.
    std::erase_if(pieces, [this](const EquipmentData* piece) {
        return !_character || piece->_equipmentSlotType != _slotType ||
               (_currentEquipment && piece->_equipmentTier < _currentEquipment->_equipmentTier) ||
               !CharacterUtils::CanEquip(_character.get(), piece, true, true);
    });
    std::ranges::stable_sort(pieces, {}, &EquipmentData::_equipmentTier);
    return pieces;
}

void EquipmentDeepLink::ShowPieces() {
    FillRows(_listItems, ValidPieces(),
             [this](EquipmentDeepLinkHeader& row, EquipmentData* piece) { row.Init(piece, _character); });
}

void EquipmentDeepLink::Display() {
    ShowPieces();
    const std::vector<EquipmentData*> pieces = ValidPieces();
    // Row and piece share an index, so the position found here also picks the row. The row after
    // the worn one is centred: worn at 0 of 6 gives row 1, and worn at the last gives the last
    // itself. If the worn piece isn't listed, the index equals the size and nothing scrolls.
    const auto worn = size_t(std::ranges::find(pieces, _currentEquipment) - pieces.begin());
    if (worn < pieces.size() && ActiveAndEnabled())
        _scrollRect->ScrollToCenter(*_listItems[std::min(worn + 1, pieces.size() - 1)]->Owner().Get<Widget>());
}
