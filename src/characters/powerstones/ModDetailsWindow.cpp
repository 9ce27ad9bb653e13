/*
 * Shows one powerstone, optionally measured against another, and offers the actions on it. Init
 * stores both stones and fills the icon, wearer and stat rows; each row gets its colour and arrow
 * from IsBetter. Fusing and enhancing are modes laid over this view: OpenMode swaps the buttons
 * for the cost window and CloseMode swaps them back. Account updates replace the stored stone and
 * refresh whatever is on show, so Init has to run before any of them can be handled.
 */
#include "characters/powerstones/ModDetailsWindow.h"
#include "account/PlayerAccount.h"
#include "assets/AudioManager.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/cards/ModSlot.h"
#include "characters/powerstones/ModDetailsWindowStatRow.h"
#include "characters/powerstones/ModStatLine.h"
#include "engine/base/MemberName.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/Mod.h"
#include "model/characters/ModsUtility.h"
#include "model/units/UnitData.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"
#include "ui/IfThere.h"

FIELDS(ModDetailsWindow, _modIcon, _modName, _equippedByName, _mainStatHeader, _subStatHeader, _equippedByGroup, _sparks,
       _mainStatLines, _subStatLines, _increaseColor, _decreaseColor, _neutralColor, _newColor, _grownAudio, _fuseButton,
       _enhanceStatButton, _sellButton, _lockButton, _equipButton, _closeButton, _buttonContainer, _costDetailsWindow,
       _modsForFusionParent, _subStatTextParent, _costPurchaseButton, _costButtonCTAText, _costWarningText,
       _substatTextChooseStat, _substatTextEnhancingStat, _craftIcons, _fusionFoodModSlotOne, _fusionFoodModSlotTwo)

static void SetLabel(const Button& button, std::string label) {
    button.Owner().GetInChildren<Text>(true)->SetText(std::move(label));
}

void ModDetailsWindow::OnCreated() {
    // Not every layout has all of these buttons, so absent ones are passed over. The purchase
    // button below is hooked without such a check and has to exist.
    auto hook = [this](const Ref<Button>& button, auto listener) {
        if (button)
            button->OnClick.AddListener(this, listener);
    };
    hook(_closeButton, &ModDetailsWindow::Close);
    hook(_equipButton, Action(EquipButtonPressed));
    hook(_lockButton, Action(LockButtonPressed));
    hook(_sellButton, Action(SellButtonPressed));
    hook(_fuseButton, &ModDetailsWindow::OnFuseButton);
    hook(_enhanceStatButton, &ModDetailsWindow::OnEnhanceButton);
    _costPurchaseButton->OnClick.AddListener(this, &ModDetailsWindow::OnEnhancePurchaseButton);
    for (const Ref<ModSlot>& slot : FoodSlots())
        slot->OnTapped.AddListener(this, &ModDetailsWindow::OnModFoodSlotTapped);
}

void ModDetailsWindow::Init(Shared<::Mod> mod, Shared<::Mod> compareWithOther, bool showNewSubstats) {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    accountManager->OnUserAccountAnythingUpdated.AddListener(this, &ModDetailsWindow::OnAccountUpdated);
    // Being shown here is enough for the stone to lose its mark as new. The id is read now because
    // `mod` is moved from further down.
    accountManager->SetModsAsNew(false, {mod->ModId});
    // Selling, fusing and enhancing are offered only when the stone is shown by itself, not in a
    // comparison.
    for (const Ref<Button>& button : {_sellButton, _fuseButton, _enhanceStatButton})
        IfThere::Show(button, !compareWithOther);
    // A mode left open for the previous stone must not carry over to this one.
    CloseMode();
    _sparks->SetActive(false);

    _mod = std::move(mod);
    _compared = std::move(compareWithOther);
    _data = ModsUtility::ModData(_mod.get());
    _modIcon->Init(_mod, false, true, false);
    _modName->SetText(_data ? Format("Tier {0} {1}", _data->_tier, MemberName(_data->_modShape)) : "");
    // A stone of the highest tier has no next one and can't be fused.
    if (_fuseButton)
        _fuseButton->SetInteractable(_data && ModsUtility::GetNextTierMod(_data));
    // The lock button starts out hidden after each Init; whoever wants it calls
    // EnableLockButton(true) afterwards.
    EnableLockButton(false);
    ShowWearer();
    ShowMainStat(_compared.get());
    ShowSubstats(_compared.get(), showNewSubstats);
}

void ModDetailsWindow::ShowWearer() {
    const auto wearer = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_mod->CharacterEquipped, true);
    const UnitData* unit = wearer ? CharacterUtils::GetUnitData(wearer.get()) : nullptr;
    // The group depends on the stored id alone, so it shows even if no unit is found, in which
    // case the name stays blank.
    _equippedByGroup->SetActive(!_mod->CharacterEquipped.empty());
    _equippedByName->SetText("Equipped by: " + (unit ? unit->_name : ""));
}

// Compares a line with the roll at index `roll` of the given list. With no list, or an index past
// its end, there is no verdict and the line stays neutral. A negative index becomes huge as size_t
// and is caught by the same check.
static std::optional<bool> AgainstRoll(const ModStatLine& line, const StatModifierWeightedList* rolls, int roll) {
    if (!rolls || size_t(roll) >= rolls->List.size())
        return {};
    return ModDetailsWindow::IsBetter(*line.Rolled, rolls->List[size_t(roll)]._statModifier);
}

void ModDetailsWindow::ShowMainStat(const ::Mod* other) {
    const std::vector<ModStatLine> lines = ModStatLine::Main(*_mod);
    const ModData* otherData = ModsUtility::ModData(other);
    _mainStatHeader->SetActive(!lines.empty());
    FillRows(_mainStatLines, lines, [&](ModDetailsWindowStatRow& row, const ModStatLine& line) {
        // Only the same kind of stat can be compared: if the other stone's main stat can't be of
        // this type, no rolls are found and the line is neutral.
        const auto* otherRolls = otherData ? otherData->_primaryStatModifiers.Find(line.Rolled->StatType) : nullptr;
        SetupLine(row, line, false, AgainstRoll(line, otherRolls, other ? other->PrimaryStatModifierIndex : 0));
    });
}

void ModDetailsWindow::ShowSubstats(const ::Mod* other, bool showNewSubstats) {
    const std::vector<ModStatLine> lines = ModStatLine::Substats(*_mod);
    _subStatHeader->SetActive(!lines.empty());
    FillRows(_subStatLines, lines, [&](ModDetailsWindowStatRow& row, const ModStatLine& line) {
        if (!other)
            SetupLine(row, line, false, {});
        else if (const int* otherRoll = other->SubStats.Find(_mod->SubStats.begin()[line.StatIndex - 1].first))
            SetupLine(row, line, false, AgainstRoll(line, line.Rolls, *otherRoll));
        else
            SetupLine(row, line, showNewSubstats, showNewSubstats ? std::nullopt : std::optional(true));
    });
}

// Empty means that neither is better: the values are equal, or of different types and so not
// comparable.
std::optional<bool> ModDetailsWindow::IsBetter(const StatModifier& subStat, const StatModifier& otherSubStat) {
    if (subStat.ModifierType != otherSubStat.ModifierType || subStat.Value == otherSubStat.Value)
        return {};
    // Two multipliers of at most 1 are both reductions, and the stronger one wins: 0.9 beats 0.95.
    // Otherwise the larger value wins, so 1.1 beats 1.05 and also 0.9.
    const bool bothReduce =
        subStat.ModifierType == StatModifierType::Multiplicative && subStat.Value <= 1 && otherSubStat.Value <= 1;
    return bothReduce ? subStat.Value < otherSubStat.Value : subStat.Value > otherSubStat.Value;
}

void ModDetailsWindow::SetupLine(ModDetailsWindowStatRow& row, const ModStatLine& line, bool isNew,
                                 std::optional<bool> isBetter) {
    const Color& color = isNew ? _newColor : !isBetter ? _neutralColor : *isBetter ? _increaseColor : _decreaseColor;
    row.Init(line.StatIndex, line.IsMax);
    // An empty verdict equals neither true nor false, so both arrows stay hidden for it.
    row.UpArrow->SetActive(isBetter == true);
    row.DownArrow->SetActive(isBetter == false);
    row.NeturalIcon->SetActive(!isBetter && !isNew);
    row.NewIcon->SetActive(isNew);
    row.UpArrow->SetColor(color);
    row.DownArrow->SetColor(color);
    row.MainStatText->SetColor(color);
    row.MainStatText->SetText(line.TextWithRange(false));
    row.SetSelected(false);
    row.OnStatSelected.AddListener(this, &ModDetailsWindow::OnStatSelected);
}

// Remembers the wish even while the buttons are hidden, so that SetButtonVisibility can bring the
// lock button back later. The label is renewed on each call, which is why account updates come
// through here too.
void ModDetailsWindow::EnableLockButton(bool visible) {
    _useLockButton = visible;
    if (!_lockButton)
        return;
    _lockButton->SetActive(visible && _buttonContainer->ActiveSelf());
    SetLabel(*_lockButton, _mod && _mod->Locked ? "Unlock" : "Lock");
}

void ModDetailsWindow::EnableSaleButton(bool enable) {
    if (_sellButton)
        _sellButton->SetInteractable(enable);
}

void ModDetailsWindow::SetEquipButtonVisibility(bool isVisible, bool isInteractable, bool isEquipped) {
    if (!_equipButton)
        return;
    _equipButton->SetActive(isVisible);
    _equipButton->SetInteractable(isInteractable);
    SetLabel(*_equipButton, isEquipped ? "Unequip" : "Equip");
}

void ModDetailsWindow::SetButtonVisibility(bool turnOn) {
    _buttonContainer->SetActive(turnOn);
    IfThere::Show(_lockButton, turnOn && _useLockButton);
}

// Inside a mode the close button only steps back to the details; a second press then tells the
// owner to close.
void ModDetailsWindow::Close() {
    if (IsInMode())
        return CloseMode();
    OnCloseButton.Invoke();
    IfThere::Show(_rightSideStatsWindow, false);
}

// Substats can be picked only while enhancing. Fusion shows the food slots in their place.
void ModDetailsWindow::OpenMode(bool isFusion) {
    _costDetailsWindow->SetActive(true);
    _modsForFusionParent->SetActive(isFusion);
    _subStatTextParent->SetActive(!isFusion);
    _costPurchaseButton->SetActive(true);
    IfThere::Show(_rightSideStatsWindow, false);
    SetButtonVisibility(false);
    EnableStatSelection(!isFusion);
}

void ModDetailsWindow::CloseMode() {
    _costDetailsWindow->SetActive(false);
    EnableStatSelection(false);
    SetButtonVisibility(true);
}

// True if the stone became another record, or if its main roll or any substat changed. Locking or
// equipping it doesn't count.
static bool HasGrown(const Mod& before, const Mod& now) {
    return now.ModDataId != before.ModDataId || now.PrimaryStatModifierIndex != before.PrimaryStatModifierIndex ||
           !std::ranges::equal(now.SubStats, before.SubStats);
}

void ModDetailsWindow::OnAccountUpdated() {
    if (Shared<::Mod> current = ServiceLocator::Get<AccountManager>()->GetMod(_mod->ModId)) {
        // Init switches the lock button off, so its state is saved first and restored below.
        const bool usesLockButton = _useLockButton;
        if (HasGrown(*_mod, *current))
            Init(current, _compared, false);
        // Done even if nothing has grown, since the lock or the wearer may have changed. If the
        // stone is gone from the account, the last known copy stays on show.
        _mod = std::move(current);
        ShowWearer();
        EnableLockButton(usesLockButton);
    }
    // Amounts owned may have changed, so an open mode brings its costs up to date as well.
    if (IsFusing())
        UpdateFusionVisuals();
    else if (IsInMode())
        UpdateCostVisuals();
}

// Both modes share this one purchase button, and the current mode decides what it buys.
void ModDetailsWindow::OnEnhancePurchaseButton() {
    if (IsFusing())
        OnFuseNowButton();
    else
        Start(EnhanceStatAsync());
}

// Shows the stone afresh from the account and drops any comparison. Does nothing if the account no
// longer has it.
void ModDetailsWindow::ShowAgain(int modId) {
    if (Shared<::Mod> mod = ServiceLocator::Get<AccountManager>()->GetMod(modId))
        Init(std::move(mod), nullptr, false);
}

// Has to come after Init or ShowAgain, because Init hides the sparks again.
void ModDetailsWindow::Celebrate() {
    _sparks->SetActive(true);
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUIFrom(Owner(), _grownAudio);
}
