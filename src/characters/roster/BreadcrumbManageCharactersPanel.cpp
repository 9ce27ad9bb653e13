/*
 * Brings the manage characters panel back to how it was when the player left it. Load runs the
 * base class first and then Restore, at once or when the home state has been entered. Restore
 * selects the character before it opens a view.
 */
#include "characters/roster/BreadcrumbManageCharactersPanel.h"
#include "account/AccountManager.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "meta/home/HomeState.h"
#include "model/characters/CharacterUtils.h"
#include "model/loot/DeepLinkReward.h"
#include "services/ServiceLocator.h"
#include "ui/Screens.h"

void BreadcrumbManageCharactersPanel::Load() {
    BreadcrumbPanel::Load();
    HomeState* home = HomeState::Current();
    // Changing the home state has to wait while it is loading. The listener fires once, so later
    // entries don't restore this again.
    if (home && home->CurrentState() == HomeState::SubState::Loading)
        home->OnEnterComplete.AddListenerOneShot([entry = *this] { entry.Restore(); });  // the history has let go of it
    else
        Restore();
}

void BreadcrumbManageCharactersPanel::Restore() const {
    auto* panel = static_cast<ManageCharactersPanel*>(Panel.Get());
    if (!panel || panel->State() != PanelState::Open)
        return;
    if (HomeState* home = HomeState::Current())
        home->ChangeToManageState();
    panel->SetShowModsInCharacterChiclets(ModDisplayIcons);
    panel->UpdateModVisuals();
    panel->SelectCharacter(SelectedCharacter);
    // At most one view is reopened; equipment goes before abilities, and abilities before mods.
    if (EquipmentPanelisActive)
        panel->SelectEquipmentSlot(EquipmentSlot);
    else if (AbilityPanelisActive)
        panel->AbilityBreadCrumbSetup(AbilitySelected);
    else if (ModPanelIsActive)
        panel->OnModIconButtonPressed(nullptr);
    if (!ItemDeepLink)
        return;
    Shared<DeepLinkReward> sought;
    const Shared<Character> character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(SelectedCharacter, true);
    // Only the equipment view gives the sources a reward to look for. Otherwise sought stays null
    // and the link is opened by itself.
    if (EquipmentPanelisActive && character)
        sought =
            std::make_shared<DeepLinkReward>(*ItemDeepLink, CharacterUtils::GetEquipmentInSlot(character.get(), EquipmentSlot));
    Screens::ItemSources(*ItemDeepLink, sought, true);
}
