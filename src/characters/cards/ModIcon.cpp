/*
 * Shows a mod's picture, rarity colour and rolled stat, along with what the account knows about
 * it. Init looks up the data record for the mod and stops early when there is no mod or when it
 * belongs to someone else. After that the new badge follows the account's ModMarkedAsNew signal.
 * The mod and its record are set and cleared together, and ModSlot takes a null mod to mean that
 * the socket is free.
 */
#include "characters/cards/ModIcon.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/Mod.h"
#include "model/characters/ModsUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/stats/StatTypeUtility.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(ModIcon, _iconBackground, _textBanner, _icon, _button, _mainText, _isLockedGroup, _highlight, _isEquippedGroup, _newBadge,
       _equippedCharacterIcon)

void ModIcon::OnCreated() {
    if (_button)
        _button->OnClick.AddListener(this, [this] { OnModIconPressed.Invoke(this); });
}

void ModIcon::Init(Shared<::Mod> mod, bool canClick, bool showIsEquipped, bool notOwner) {
    _mod = std::move(mod);
    _data = _mod ? Records().Get<ModData>(_mod->ModDataId) : nullptr;
    if (_button)
        _button->SetInteractable(canClick);
    Highlight(false);
    _icon->SetSprite(_data ? _data->_iconAsset : AssetReference());
    // What follows reads both _mod and _data, so an icon without a mod ends here with an empty
    // picture.
    if (!_data)
        return;
    IfThere::SetColor(_textBanner, RarityColor());
    IfThere::SetColor(_iconBackground, RarityColor());
    // This comes before the return for foreign mods, so that a reused icon drops the wearer it
    // showed earlier.
    ShowWearer(showIsEquipped && !notOwner);
    if (notOwner)
        return;
    IfThere::Show(_isLockedGroup, showIsEquipped && _mod->Locked);
    if (_mainText)
        _mainText->SetText(GetPrimaryStatDisplayText(*_mod, *_data));
    ShowIsNew();
}

void ModIcon::ShowWearer(bool show) {
    // When nothing is to be shown the lookup is skipped, and the null wearer hides the group. The
    // portrait is replaced only when a unit is found.
    auto wearer = show ? ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_mod->CharacterEquipped, true) : nullptr;
    const UnitData* unit = wearer ? CharacterUtils::GetUnitData(wearer.get()) : nullptr;
    IfThere::Show(_isEquippedGroup, unit != nullptr);
    if (unit)
        IfThere::SetSprite(_equippedCharacterIcon, unit->_iconAsset);
}

void ModIcon::ShowIsNew() {
    if (!_newBadge)
        return;
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    // The stored list gives the state at this moment; the listener keeps the badge current while
    // the icon is on screen.
    accountManager->ModMarkedAsNew.AddListener(this, &ModIcon::OnModMarkedAsNew);
    _newBadge->SetActive(std::ranges::count(accountManager->UserPrefs()->NewModIds, _mod->ModId) > 0);
}

void ModIcon::OnModMarkedAsNew(int modId, bool isNew) {
    // The signal carries the id of whichever mod changed, so others are ignored, and after Clear
    // there is no mod to match. The badge needs no test because the listener is added only where
    // one exists.
    if (_mod && _mod->ModId == modId)
        _newBadge->SetActive(isNew);
}

void ModIcon::Clear() {
    _mod = nullptr;
    _data = nullptr;
    _icon->SetSprite({});
    IfThere::SetColor(_iconBackground, Color());
    Highlight(false);
}

void ModIcon::Highlight(bool enable) { IfThere::Show(_highlight, enable); }

Color ModIcon::RarityColor() const {
    // Without a record or a matching rarity the result is a default Color, so callers need no null
    // check.
    const LootRarityData* rarity = _data ? LootUtility::GetLootRarityData(_data->_rarityTag, Records()) : nullptr;
    return rarity ? rarity->UIColor : Color();
}

std::string ModIcon::GetPrimaryStatRangesDisplayText(const ModData* data, const CombatGlobalsData* globals) {
    // The possible rolls are kept per stat, so the list is looked up by the record's primary stat.
    const StatModifierWeightedList* rolls = data->_primaryStatModifiers.Find(data->_primaryStat);
    std::string range = rolls ? ModsUtility::BuildMinMaxString(*rolls, globals, false) : "";
    return range + " " + StatTypeUtility::GetStatShorthand(data->_primaryStat, true);
}

std::string ModIcon::GetPrimaryStatDisplayText(const ::Mod& mod, const ModData& data) {
    const StatModifier* rolled = ModsUtility::PrimaryStatModifier(mod, data);
    return rolled ? StatTypeUtility::GetStatModifierDisplayString(rolled, Records().Globals()->_combatGlobals, true) : "N/A";
}
