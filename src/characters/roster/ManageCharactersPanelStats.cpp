/*
 * Shows the selected character's power, stats, damage type and faction, and can preview an unowned
 * character at his maximum. Everything runs through UpdateStats: without an argument it takes the
 * selection, while the preview passes a character built by AtHisMaximum. The power rating is
 * refreshed even with the stats panel closed; the rows, faction and damage type wait until
 * ToggleStats opens it.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/ManageCharacterStatRow.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "ui/FillRows.h"
#include "ui/UIUtility.h"

void ManageCharactersPanel::InitStats() {
    _statsButton->OnClick.AddListener(this, &ManageCharactersPanel::ToggleStats);
    _statsClosePanelButton->OnClick.AddListener(this, &ManageCharactersPanel::ToggleStats);
    _previewMaxStatsButton->OnValueChanged.AddListener(this, &ManageCharactersPanel::OnPreviewMaxStatsButtonPressed);
}

void ManageCharactersPanel::ToggleStats() {
    _statParent->SetActive(!_statParent->ActiveSelf());
    _previewMaxStatsButton->SetActive(IsUnownedSelected());
    // Each opening begins with the real values; setting the switch silently keeps it from calling
    // UpdateStats before the call below.
    _previewMaxStatsButton->SetIsOnSilently(false);
    UpdateStats();
}

/// Where the catalogue's gear ends below the top tier, he wears the best that there is.
static Shared<Character> AtHisMaximum(const std::string& unitId) {
    const int TOP_GEAR_TIER = 10;
    auto character = std::make_shared<Character>();
    character->UnitDataID = unitId;
    // The lengths of the curves give the highest tier and level: a shard curve with 7 values makes
    // tier 7.
    character->CurrentTier = int(Records().Globals()->_characterShardCurve->_values.size());
    character->CurrentLevel = int(Records().Globals()->_characterXPCurve->_values.size());
    // Tiers go upwards, so a higher piece replaces a lower one in its slot. If a slot has nothing
    // in tiers 9 and 10, the piece from tier 8 stays.
    for (int tier = 1; tier <= TOP_GEAR_TIER; tier++)
        for (auto& [slot, id] : CharacterUtils::GetEquipmentForGivenTier(character.get(), tier))
            character->Equipment[slot] = id;
    return character;
}

void ManageCharactersPanel::OnPreviewMaxStatsButtonPressed(bool value) {
    // Switching off passes null, which makes UpdateStats return to the selected character.
    UpdateStats(value ? AtHisMaximum(SelectedCharacter()->UnitDataID) : nullptr);
}

void ManageCharactersPanel::UpdateStats(Shared<Character> maxCharacter) {
    const Shared<Character> character = maxCharacter ? maxCharacter : SelectedCharacter();
    // With nobody selected only the rating is emptied; the rows stay as they were.
    if (!character)
        return _powerRatingText->SetText({});
    const int power = CharacterUtils::CalculatePowerLevel(character.get(), PlayerAccount(), Records());
    _powerRatingText->SetText(UIUtility::ToAbbreviation(power, false, false));
    if (!_statParent->ActiveSelf())
        return;
    FillRows(_stats, ManageCharacterStatRow::StatsByRow(), [&](ManageCharacterStatRow& row, const auto& stats) {
        row.Init(Records(), *PlayerAccount().Mods, character.get(), stats);
    });
    ShowFaction(*CharacterUtils::GetUnitData(character.get()));

    const CharacterClassData* heroClass = CharacterUtils::GetCharacterClass(character.get());
    // A missing class counts as Any, which hides the whole group.
    const ClassDamageType damage = heroClass ? heroClass->_damageType : ClassDamageType::Any;
    _damageTypeGroup->SetActive(damage != ClassDamageType::Any);
    _magGroup->SetActive(damage == ClassDamageType::Magical);
    _physGroup->SetActive(damage == ClassDamageType::Physical);
}

void ManageCharactersPanel::ShowFaction(const UnitData& unit) {
    const FactionData* faction = unit._faction;
    _factionGroup->SetActive(faction != nullptr);
    if (!faction)
        return;
    _factionName->SetText(faction->_name);
    FillRows(_factionMembersChicklets, CharacterUtils::GetFactionMembers(faction, Records()),
             [this](CharacterSlotButton& slot, const UnitData* member) {
                 auto character = std::make_shared<Character>();
                 character->IsNPC = true;
                 character->UnitDataID = member->_guid;
                 slot.SlotUnit(character, true, {}, {}, true);
                 // Members the account does not have are drawn without colour.
                 slot.SetDesaturation(!_accountManager->GetCharacterByUnitID(member->_guid, true));
             });
}
