/*
 * Keeps two lists of character cards, owned and not yet owned, in step with the account.
 * FillRoster reuses, adds or destroys cards and sorts them; account signals then lead to
 * OnCharacterRosterUpdated, which redraws the existing cards and moves across those who have
 * joined. The ordinary and the full-screen roster share the same cards, which ContainerOf assigns
 * to a parent according to the roster that is visible. The sort drop-down's value is shared state:
 * it decides the order and also what each card displays. Scrolling to the selection is only
 * requested by the other methods and carried out by OnFrame.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/powerstones/ModEquipSubPanel.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "characters/roster/SkinsSubpanel.h"
#include "characters/roster/TrainingXPPopUp.h"
#include "engine/canvas/Dropdown.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/units/UnitData.h"

void ManageCharactersPanel::InitRoster() {
    _accountManager->OnUserAccountUpdated.AddListener(this, [this](const UserAccount&) { OnAccountUpdated(); });
    for (Signal<>* changed : {&_accountManager->OnCharacterEquipmentUpdated, &_accountManager->OnCharacterXPUpdated,
                              &_accountManager->OnCharacterAbilityUpgraded, &_accountManager->OnCharacterModsUpdated})
        changed->AddListener(this, &ManageCharactersPanel::OnCharacterRosterUpdated);
    _accountManager->OnAchievementStateChanged.AddListener(this, &ManageCharactersPanel::OnAchievementStateChanged);
    _fullScreenRosterButton->OnClick.AddListener(this, [this] {
        if (!IsViewOpen())
            ShowFullScreenRoster(true);
    });
    _fullScreenRosterClose->OnClick.AddListener(this, [this] { ShowFullScreenRoster(false); });
    for (const Ref<Dropdown>& dropdown : {_sortDropDown, _fullScreenSortDropDown}) {
        // The option's index is cast to SortMethod, so the texts must keep the order of that
        // enumeration: index 3, "Stars", becomes SortMethod::Stars.
        dropdown->SetOptions({"Default", "Gear", "Level", "Stars", "Loyalty", "Role", "Faction", "DamageType"});
        dropdown->OnValueChanged.AddListener(this, &ManageCharactersPanel::SortRoster);
    }
}

void ManageCharactersPanel::OnFrame() {
    Scroll& roster = _fullScreenCharacterRoster->ActiveSelf() ? *_fullScreenScrollRect : *_rosterScrollRect;
    // The exchange stands last so that the request is used up only when it can be met; with no
    // selection or an inactive roster it stays pending for a later frame.
    if (_selectedCharacterSlot && roster.ActiveAndEnabled() && std::exchange(_scrollChrRosterToSelected, false))
        roster.ScrollToCenter(*_selectedCharacterSlot->Owner().Get<Widget>());
}

Object* ManageCharactersPanel::ContainerOf(const Slots& slots) const {
    // Compares addresses, not contents: callers must pass the member list itself, as a copy would
    // count as not owned.
    const bool owned = &slots == &_ownedCharacterSlots;
    if (_fullScreenCharacterRoster->ActiveSelf())
        return (owned ? _fullScreenUnlockedRosterContentRect : _fullScreenLockedRosterContentRect).Get();
    return (owned ? _unlockedRosterContentRect : _lockedRosterContentRect).Get();
}

/// Nothing for a unit that no player can collect.
static const CharacterClassData* CollectableClassOf(const UnitData* unit) {
    // The cast also gives null for a unit without a class or with a class of another kind.
    return unit->_isDebugCharacter ? nullptr : dynamic_cast<const CharacterClassData*>(unit->_class.Data());
}

void ManageCharactersPanel::MakeCardsAhead() {
    MakeAhead(1, [this, heroes = size_t(std::ranges::count_if(AllRecords<UnitData>(), CollectableClassOf))] {
        // Spare cards count along with those in use: with 50 heroes, 10 owned and 5 not owned
        // cards, it stops at 35 spares.
        if (_spareSlots.size() + _ownedCharacterSlots.size() + _notOwnedCharcterSlots.size() >= heroes)
            return false;
        _spareSlots.push_back(_characterSlotPrefab.Instantiate(_unlockedRosterContentRect.Get()));
        return true;
    });
}

CharacterSlotButton& ManageCharactersPanel::AddSlot(Slots& slots) {
    if (_spareSlots.empty())
        _spareSlots.push_back(_characterSlotPrefab.Instantiate(ContainerOf(slots)));
    CharacterSlotButton& slot = *slots.emplace_back(_spareSlots.back());
    _spareSlots.pop_back();
    // A spare may have been made under the parent of the other list, so it is moved to the one for
    // this list.
    slot.Owner().SetParent(ContainerOf(slots), false);
    // Subscribed once per card, since cards dropped from a list are destroyed and never return to
    // the spares.
    slot.SlotPressedSignal.AddListener(this, &ManageCharactersPanel::OnRosterSlotTapped);
    return slot;
}

static void KeepFirst(std::vector<Ref<CharacterSlotButton>>& slots, size_t count) {
    for (; slots.size() > count; slots.pop_back())
        slots.back()->Destroy();
}

/// Answers whether he has a badge.
bool ManageCharactersPanel::ShowOwned(CharacterSlotButton& slot, const Shared<Character>& character) {
    const bool hasBadge = ShouldShowChicletBadge(character.get());
    slot.SlotUnit(character, false, {}, {}, true);
    slot.SetBadge(hasBadge);
    return hasBadge;
}

/// Answers whom to select: the only one for whom there is something to do, or else the first.
CharacterSlotButton* ManageCharactersPanel::FillRoster() {
    std::vector<CharacterSlotButton*> withBadge;
    size_t count = 0;
    for (const Shared<Character>& character : PlayerAccount().UnlockedCharacters()) {
        // A character whose unit the catalogue lacks gets no card and does not advance the count.
        if (!Records().Get<UnitData>(character->UnitDataID, true))
            continue;
        CharacterSlotButton& slot =
            count < _ownedCharacterSlots.size() ? *_ownedCharacterSlots[count] : AddSlot(_ownedCharacterSlots);
        count++;
        if (ShowOwned(slot, character))
            withBadge.push_back(&slot);
    }
    // Cards past the count still hold characters from an earlier filling.
    KeepFirst(_ownedCharacterSlots, count);
    FillNotOwnedSlots();
    SortRoster(_sortDropDown->Value());
    // The pointers outlive the sort, which rearranges references and not the cards. With no badge
    // or with two or more, the first card in the sorted order is taken.
    if (withBadge.size() == 1)
        return withBadge.front();
    return _ownedCharacterSlots.empty() ? nullptr : _ownedCharacterSlots.front().Get();
}

static Shared<Character> MakeUpCharacter(const UnitData& unit, const CharacterClassData& heroClass) {
    auto character = std::make_shared<Character>();
    character->UnitDataID = unit._guid;
    character->CurrentTier = 1;
    auto learn = [&](const IUnlockableAbility& entry) {
        const AbilityData* ability = entry.Ability();
        // A new entry starts at zero, so the exchange yields 0 the first time and 1 if the same
        // ability comes again, which is what gets logged.
        if (ability && std::exchange(character->AbilityUpgrades[ability->_guid], 1))
            Log::Error("{0} has ability {1} defined twice", unit._guid, ability->_guid);
    };
    std::ranges::for_each(heroClass._unlockableAbilities, learn);
    std::ranges::for_each(heroClass._unlockableSpawnAbilities, learn);
    learn(heroClass._activeAbility);
    character->Equipment = CharacterUtils::GetEquipmentForGivenTier(character.get(), 0);
    return character;
}

void ManageCharactersPanel::FillNotOwnedSlots() {
    Slots& slots = _notOwnedCharcterSlots;
    size_t count = 0;
    for (const UnitData* unit : AllRecords<UnitData>()) {
        const CharacterClassData* heroClass = CollectableClassOf(unit);
        if (!heroClass || _accountManager->GetCharacterByUnitID(unit->_guid, true))
            continue;
        CharacterSlotButton& slot = count < slots.size() ? *slots[count] : AddSlot(slots);
        count++;
        slot.SlotUnit(MakeUpCharacter(*unit, *heroClass), true, {}, {}, false, false, true);
    }
    KeepFirst(slots, count);
    _divider->SetActive(count > 0);
    _lockedRosterContentRect->SetActive(count > 0);
}

bool ManageCharactersPanel::ShouldShowChicletBadge(const Character* character) const {
    const UserAccount& account = PlayerAccount();
    const auto* features = Records().Get<FeatureUnlockGlobalsData>();
    const std::optional<CostData> promotion = UpgradeCosts::TierUp(*character);
    if (ClientCharacterUtility::CanHeartUp(account, character) ||
        (CharacterUtils::CanTierUp(character) && promotion && CostUtility::CanAfford(account, *promotion)) ||
        CharacterUtils::CanUpgradeAnyAbility(character, account))
        return true;
    // Serves two rules below: with crafting unlocked it is enough for a badge, with crafting
    // locked it counts only through the weapon quests.
    const bool canCraft = ClientCharacterUtility::CanCraftBetterEquipment(account, character);
    if ((canCraft && _accountManager->IsFeatureUnlocked(features->_crafting)) ||
        ClientCharacterUtility::EmptyModSlotHasAvailableMod(character, account))
        return true;
    if (!canCraft || !_accountManager->IsFeatureUnlocked(features->_weaponQuests))
        return false;
    // Reached only with crafting still locked, so the next weapon must exist and pass CanEquip for
    // the badge to show.
    const EquipmentData* weapon = CharacterUtils::GetNextBestEquipment(character, EquipmentSlotType::Weapon);
    return weapon && CharacterUtils::CanEquip(character, weapon, false, true);
}

static void Sort(std::vector<Ref<CharacterSlotButton>>& slots, RosterOrder::SortMethod method) {
    // Each key is worked out once here and not again at every comparison.
    std::vector<std::pair<RosterOrder::Key, Ref<CharacterSlotButton>>> keyed;
    for (const Ref<CharacterSlotButton>& slot : slots)
        keyed.emplace_back(RosterOrder::KeyOf(*slot->CurrentCharacter(), !slot->IsUnownedCharacter(), method, PlayerAccount()),
                           slot);
    // The greater key comes first. Only the keys are compared, and they end in the unit's id, so
    // the order does not depend on how the list stood before.
    std::ranges::sort(keyed, std::greater(), [](const auto& entry) -> auto& { return entry.first; });
    for (size_t i = 0; i < slots.size(); i++) {
        slots[i] = keyed[i].second;
        // Moving each card to the end in turn leaves the cards in the order of the list.
        slots[i]->MoveToLast();
    }
}

void ManageCharactersPanel::SortRoster(int sortMethod) {
    // Set silently, because a change signal would call this method again. _sortDropDown must hold
    // the value before the cards are drawn, as ShowWhatTheOrderGoesBy reads it from there.
    _sortDropDown->SetValueSilently(sortMethod);
    _fullScreenSortDropDown->SetValueSilently(sortMethod);
    const auto method = SortMethod(sortMethod);
    Sort(_ownedCharacterSlots, method);
    Sort(_notOwnedCharcterSlots, method);
    for (const Slots* slots : {&_ownedCharacterSlots, &_notOwnedCharcterSlots})
        for (const Ref<CharacterSlotButton>& slot : *slots)
            ShowWhatTheOrderGoesBy(*slot);
    _scrollChrRosterToSelected = true;
}

void ManageCharactersPanel::ShowWhatTheOrderGoesBy(CharacterSlotButton& slot) const {
    const auto method = SortMethod(_sortDropDown->Value());
    // Each display is switched off as well as on, so nothing remains from the order before.
    slot.ShowFaction(method == SortMethod::Faction);
    if (slot.IsUnownedCharacter())
        return;
    slot.ShowHearts(method == SortMethod::Stars || method == SortMethod::Loyalty);
    slot.SetRecommendedDamageTypesAndRemoveItemIcons(method == SortMethod::DamageType);
    if (SlotsShowGearOrMods())
        slot.ShowMods(_showModsInCharacterChiclets);
}

/// The other orders show on a card's foot what they go by.
bool ManageCharactersPanel::SlotsShowGearOrMods() const {
    const auto method = SortMethod(_sortDropDown->Value());
    return method != SortMethod::Stars && method != SortMethod::Loyalty && method != SortMethod::DamageType;
}

void ManageCharactersPanel::OnAchievementStateChanged(AchievementState, const Achievement& achievement) {
    const auto* data = Records().Get<AchievementData>(achievement.AchievementId, true);
    // Other categories, and achievements that the catalogue lacks, cause no redraw.
    if (data && data->_category == AchievementCategory::Recruit)
        OnCharacterRosterUpdated();
}

void ManageCharactersPanel::OnCharacterRosterUpdated() {
    // Signals that arrive while the panel is not open are dropped, not stored up.
    if (State() != PanelState::Open)
        return;
    UpdateEquipmentVisuals();
    UpdateMods();
    UpdateStats();
    UpdateLoyalty();
    // Runs before the loops, so that one who has just joined is already drawn as owned.
    CharacterUnlockListSwap();
    for (const Ref<CharacterSlotButton>& slot : _ownedCharacterSlots)
        if (const Shared<Character> character = slot->CurrentCharacter()) {
            ShowOwned(*slot, character);
            ShowWhatTheOrderGoesBy(*slot);
        }
    for (const Ref<CharacterSlotButton>& slot : _notOwnedCharcterSlots) {
        slot->SlotUnit(slot->CurrentCharacter(), true, {}, {}, true, false, true);
        ShowWhatTheOrderGoesBy(*slot);
    }
    if (!_selectedCharacterSlot)
        return;
    UpdateBadges();
    _selectedCharacterSlot->Highlight(true);
    if (_trainingXP->Active())
        _trainingXP->Refresh(SelectedCharacter());
    if (_skinsSubPanel->Active())
        _skinsSubPanel->Refresh(SelectedCharacter(), IsUnownedSelected());
    RedrawAbilities();
}

/// It may tell of a step up that nobody has celebrated, because its answer was lost.
void ManageCharactersPanel::OnAccountUpdated() {
    if (!_modBoardGroup->Active())  // which follows by itself, and when it closes, all is drawn anew
        OnCharacterRosterUpdated();
    if (_tierUpPanelObject->ActiveSelf())  // it shows the old price
        TierUpPanelClose();
    UpdatePromoteButton();
    RedrawHero();
}

/// One who has joined meanwhile goes to the end of those who have, and takes the selection along.
void ManageCharactersPanel::CharacterUnlockListSwap() {
    auto asJoined = [this](const Ref<CharacterSlotButton>& slot) {
        return _accountManager->GetCharacterByUnitID(slot->CurrentUnit()->_guid, true);
    };
    auto found = std::ranges::find_if(_notOwnedCharcterSlots, [&](auto& slot) { return asJoined(slot) != nullptr; });
    if (found == _notOwnedCharcterSlots.end())
        return;
    // Copied before the erase, which makes the iterator unusable and would otherwise leave nothing
    // to go on with.
    const Ref<CharacterSlotButton> slot = _ownedCharacterSlots.emplace_back(*found);
    _notOwnedCharcterSlots.erase(found);
    slot->Owner().SetParent(ContainerOf(_ownedCharacterSlots), false);
    ShowOwned(*slot, asJoined(slot));
    _divider->SetActive(!_notOwnedCharcterSlots.empty());
    // Pressed anew, as the selected card now stands for an owned character.
    if (slot == _selectedCharacterSlot)
        OnRosterSlotPressed(slot.Get());
    // Each call moves one card out of the shrinking list, so the recursion ends at the first
    // search that finds nobody.
    CharacterUnlockListSwap();  // others may have joined with him
}

void ManageCharactersPanel::ShowFullScreenRoster(bool show) {
    if (show == _fullScreenCharacterRoster->ActiveSelf())
        return;
    // Comes before the cards are moved, because ContainerOf chooses the parent by whether this
    // object is active.
    _fullScreenCharacterRoster->SetActive(show);
    _fullScreenRosterDivider->SetActive(!_notOwnedCharcterSlots.empty());
    for (const Slots* slots : {&_ownedCharacterSlots, &_notOwnedCharcterSlots})
        for (const Ref<CharacterSlotButton>& slot : *slots)
            slot->Owner().SetParent(ContainerOf(*slots), false);
    _scrollChrRosterToSelected = true;
}
