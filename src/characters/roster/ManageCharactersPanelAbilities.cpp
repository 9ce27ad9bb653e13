/*
 * Fills the ability icons for the selected hero and runs the view with the details of one of them.
 * Opening and switching both work by turning an icon's toggle on, which leads through
 * OnAbilityPressed to ShowAbilityDetails. At most one icon is meant to be on, so the others are
 * turned off silently. Icons without an ability are hidden and not refilled, and the searches
 * below therefore skip them.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/AbilityDetailsInfo.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"

void ManageCharactersPanel::InitAbilities() {
    _abilityPanelButton->OnClick.AddListener(this, &ManageCharactersPanel::OnAbilityButtonPressed);
    _activeAbility->MainButton()->SetEnabled(false);  // it lies on that button, which gets its taps
    _abilityDetailsInfoPanel->RegisterOnCloseButtonAction([this] { DeselectAbilityDetails(); });
    for (AbilityIcon* icon : AbilityIcons())
        icon->OnToolTip.AddListener(this, [this, icon](bool isOn) { OnAbilityPressed(icon, isOn); });
}

/// Those beside the details.
std::vector<AbilityIcon*> ManageCharactersPanel::AbilityIcons() const {
    std::vector<AbilityIcon*> icons;
    for (const Ref<AbilityIcon>& icon : _abilities)
        icons.push_back(icon.Get());
    icons.push_back(_epicAbility.Get());
    return icons;
}

// A hero without class data leaves the icons as they are.
void ManageCharactersPanel::UpdateAbilityVisuals() {
    const Shared<Character> character = SelectedCharacter();
    const CharacterClassData* heroClass = character ? CharacterUtils::GetCharacterClass(character.get()) : nullptr;
    if (!heroClass)
        return;
    auto show = [&](AbilityIcon& icon, const IUnlockableAbility* ability) {
        // An icon is refilled only if there is an ability for it. A hidden one may still hold the
        // ability of the hero before.
        icon.SetActive(ability && ability->Ability());
        if (icon.Owner().ActiveSelf())
            icon.Init(ability, nullptr, character, IsUnownedSelected());
    };
    show(*_activeAbility, &heroClass->_activeAbility);
    show(*_epicAbility, &heroClass->_epicAbility);
    // Index 0 is the active ability and the others are looked up by tier: with three icons, 0
    // shows the active one, 1 the ability of tier 1 and 2 that of tier 2.
    for (int tier = 0; tier < std::ssize(_abilities); tier++)
        show(*_abilities[size_t(tier)],
             tier ? CharacterUtils::GetAbilityForTier(character.get(), tier) : &heroClass->_activeAbility);
    UpdateAbilityBadge();
    if (!_abilityView->ActiveSelf())
        return;
    // Closing first turns off the icon left on from the hero before. The view then opens again on
    // the first icon, with the new hero's details.
    DeselectAbilityDetails();
    OnAbilityButtonPressed();
}

/// The one that is looked at stays so.
void ManageCharactersPanel::RedrawAbilities() {
    UpdateAbilityBadge();
    _activeAbility->UpdateVisuals(true);
    for (AbilityIcon* icon : AbilityIcons()) {
        icon->UpdateVisuals(true);
        // Only the selected icon has its details on show, so only for that one are they filled
        // again.
        if (icon->MainButton()->IsOn())
            ShowAbilityDetails(*icon);
    }
}

void ManageCharactersPanel::UpdateAbilityBadge() {
    const Shared<Character> owned = IsUnownedSelected() ? nullptr : SelectedCharacter();
    _abilityMainPanelBadge->SetActive(owned && std::ranges::any_of(AbilityIcons(), [&](const AbilityIcon* icon) {
                                          // Without this test a hidden icon could light the badge
                                          // for an ability of another hero.
                                          return icon->Owner().ActiveSelf() &&
                                                 CharacterUtils::CanUpgradeAbility(owned.get(), PlayerAccount(),
                                                                                   icon->UnlockableAbility());
                                      }));
}

void ManageCharactersPanel::AbilityBreadCrumbSetup(const AbilityData* ability) {
    if (!SelectedCharacter())
        return;
    // The details are not filled here. That is left to OnAbilityPressed, which answers the toggle
    // turned on below.
    _abilityView->SetActive(true);
    HideHud(true);
    const std::vector<AbilityIcon*> icons = AbilityIcons();
    auto found =
        std::ranges::find_if(icons, [&](AbilityIcon* icon) { return icon->Owner().ActiveSelf() && icon->Ability() == ability; });
    (found == icons.end() ? icons.front() : *found)->MainButton()->SetIsOn(true);
}

static void DeselectSilently(AbilityIcon& icon) {
    // Must be silent: an icon reported as turned off reaches OnAbilityPressed with false, and that
    // closes the whole view.
    icon.MainButton()->SetIsOnSilently(false);
    icon.SelectionActive(false);
}

// Tapping the selected icon turns it off, and that closes the view. Tapping another one turns off
// the rest first and then shows its details.
void ManageCharactersPanel::OnAbilityPressed(AbilityIcon* icon, bool isOn) {
    if (!isOn)
        return DeselectAbilityDetails();
    for (AbilityIcon* other : AbilityIcons())
        if (other != icon)
            DeselectSilently(*other);
    ShowAbilityDetails(*icon);
}

void ManageCharactersPanel::ShowAbilityDetails(const AbilityIcon& icon) {
    _abilityDetailsInfoPanel->Init(icon.UnlockableAbility(), icon.UnitData(), SelectedCharacter(), IsUnownedSelected());
}

// Also used as a reset when the panel opens. It works without a selection, in which case the badge
// goes off.
void ManageCharactersPanel::DeselectAbilityDetails() {
    for (AbilityIcon* icon : AbilityIcons())
        DeselectSilently(*icon);
    UpdateAbilityBadge();
    _abilityView->SetActive(false);
    _activeAbility->UpdateVisuals(true);
    HideHud(false);
}
