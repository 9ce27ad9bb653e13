/*
 * Presents one unit with its state for the player, its abilities and its rarity. Setup looks up
 * the account's character for the unit, picks an ability for each line and passes both to
 * SetAbilityLine, which fills the line or hides it. The visibility of lines and rarity marks is
 * set anew on each call, so the panel can be used for one unit after another.
 */
#include "store/recruiting/CharacterDetailsPanel.h"
#include "account/AccountManager.h"
#include "characters/cards/AbilityIcon.h"
#include "characters/cards/UnitInfoComponent.h"
#include "engine/base/MemberName.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/UnlockableAbility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(CharacterDetailsPanel, _unitInfoComponent, _newUnitGroup, _tierUpReadyGroup, _shardsEarnedGroup, _shardsEarnedText,
       _abilityLines, _abilityIcons, _abilityNames, _abilityDescriptions, _rarityCommon, _rarityUncommon, _rarityRare,
       _rarityEpic)

static constexpr size_t EPIC_LINE = 6;

void CharacterDetailsPanel::Setup(UnitData* unitData, bool isNewUnit, int shardsEarned) {
    const auto character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(unitData->_guid, true);
    IfThere::Show(_newUnitGroup, isNewUnit);
    IfThere::Show(_shardsEarnedGroup, shardsEarned > 0);
    IfThere::SetText(_shardsEarnedText, Format("Shards Earned: <size=120%>{0:N0}</size>", shardsEarned));
    // The lookup can come back empty, and then there is nothing to tier up.
    IfThere::Show(_tierUpReadyGroup, character && CharacterUtils::CanTierUp(character.get()));
    _unitInfoComponent->Init(unitData);

    // Null if the unit's class isn't a character class; then no ability line and no rarity mark is
    // shown.
    const auto* kind = dynamic_cast<const CharacterClassData*>(unitData->_class.Data());
    // Index 0 takes the active ability and index 6 the epic one. The others ask for the tier of
    // the same number, so index 3 shows the ability of tier 3.
    for (size_t i = 0; i < _abilityLines.size(); i++)
        SetAbilityLine(i,
                       !kind            ? nullptr
                       : i == 0         ? &kind->_activeAbility
                       : i == EPIC_LINE ? &kind->_epicAbility
                                        : CharacterUtils::GetAbilityForTier(unitData, int(i)),
                       unitData, character);
    auto is = [kind](CharacterRarity rarity) { return kind && kind->_characterRarity == rarity; };
    _rarityCommon->SetActive(is(CharacterRarity::Common));
    _rarityUncommon->SetActive(is(CharacterRarity::Uncommon));
    _rarityRare->SetActive(is(CharacterRarity::Rare));
    _rarityEpic->SetActive(is(CharacterRarity::Epic));
}

void CharacterDetailsPanel::SetAbilityLine(size_t line, const IUnlockableAbility* ability, UnitData* unit,
                                           const Shared<Character>& character) {
    // A missing ability and one without data are treated alike: the line is hidden and its old
    // contents stay untouched.
    const AbilityData* data = ability ? ability->Ability() : nullptr;
    _abilityLines[line]->SetActive(data != nullptr);
    if (!data)
        return;
    _abilityIcons[line]->Init(ability, unit, character);
    _abilityNames[line]->SetText(MemberName(AbilityIcon::GetAbilityType(data, unit)) + ": " + data->_displayName);
    _abilityDescriptions[line]->SetText(data->_displayDescription);
}
