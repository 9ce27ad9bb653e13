/*
 * Draws one expedition slot and turns its buttons into requests to the panel. Init comes in two
 * forms: with an expedition for an owned slot, or with a bare index for one that is locked or for
 * sale. UpdateVisualsUnlocked stores the state in _lastState, from which the timer and buttons are
 * drawn, and OnFrame compares it with the clock to notice a return. The slotted hero isn't kept
 * here but asked of the panel each time.
 */
#include "modes/expeditions/ExpeditionListItem.h"
#include "account/PlayerAccount.h"
#include "characters/cards/CharacterChiclet.h"
#include "characters/roster/Affording.h"
#include "model/account/AccountProgressInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/modes/ExpeditionSlotData.h"
#include "model/modes/ExpeditionUtils.h"
#include "modes/expeditions/ConfirmSendOnExpedition.h"
#include "modes/expeditions/ExpeditionAddSlotListItem.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "rewards/CharacterRewardCard.h"
#include "rewards/ItemRewardCard.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/UIUtility.h"

FIELDS(ExpeditionListItem, _unlockedGroup, _lockGroup, _highlight, _rewardsLabelGroup, _maxLevelGroup, _purchaseGroup,
       _coloredBGs, _xpSlotBgColor, _shardSlotBgColor, _background, _upgradeLevelFrame, _shardHeader, _xpHeader, _lockShardHeader,
       _lockXpHeader, _purchaseShardHeader, _purchaseXpHeader, _xpReward, _lootboxReward, _characterShardReward, _chiclet,
       _addCharacterButton, _tapToSlotButton, _startButton, _cancelButton, _collectButton, _speedUpButton, _timerText,
       _expeditionLevel, _maxLevelText, _lockText, _timerProgress, _expandUpgradeGroupButton, _collapseUpgradeGroupButton,
       _upgradeGroup, _upgradeXpGroup, _upgradeShardsGroup, _upgradeNextLevel, _upgradeShards, _upgradeXp, _upgradeOldXpReward,
       _upgradeOldShardReward, _upgradeButton)

void ExpeditionListItem::OnCreated() {
    for (const Ref<Button>& choose : {_addCharacterButton, _tapToSlotButton})
        choose->OnClick.AddListener(this, &ExpeditionListItem::OnChangeCharacterButton);
    _startButton->OnClick.AddListener(this, &ExpeditionListItem::OnStartButton);
    _cancelButton->OnClick.AddListener(this, &ExpeditionListItem::OnCancelButton);
    _speedUpButton->OnClick.AddListener(this, &ExpeditionListItem::OnSpeedUpButton);
    _collectButton->OnClick.AddListener(this, [this] { Start(_panel->CollectExpedition(_expedition)); });
    _expandUpgradeGroupButton->OnClick.AddListener(this, [this] { _upgradeGroup->SetActive(true); });
    _collapseUpgradeGroupButton->OnClick.AddListener(this, [this] { _upgradeGroup->SetActive(false); });
    _upgradeButton->OnClick.AddListener(this, &ExpeditionListItem::OnUpgradeButton);
    // Folded here and not in Init, so a redraw leaves the group as the player set it, unless the
    // slot can't go up any further.
    _upgradeGroup->SetActive(false);
}

// For an owned slot. The panel and index must be set before UpdateVisualsUnlocked, which looks up
// the hero and the slot's data through them.
void ExpeditionListItem::Init(Shared<::Expedition> expedition, ExpeditionPanel* panel) {
    _expedition = std::move(expedition);
    _panel = panel;
    _index = _expedition->Index;
    _xpReward->AllowTap(false);
    _characterShardReward->AllowTap(false);
    // The panel puts the highlight back on the selected row once all rows are filled.
    SetSelected(false);
    UpdateVisualsUnlocked();
}

// For a slot not owned yet. The null expedition makes OnFrame do nothing and keeps the row out of
// the panel's counts.
void ExpeditionListItem::Init(int slotIndex, ExpeditionPanel* panel) {
    _index = slotIndex;
    _panel = panel;
    _expedition = nullptr;
    SetSelected(false);
    _unlockedGroup->SetActive(false);
    ShowKind(ExpeditionUtils::IsShardSlot(&Slot(), nullptr));
    // An empty text means that nothing stands in the way, so the slot is offered for sale;
    // otherwise the text tells what it waits for.
    const std::string lock = ExpeditionUtils::GetSlotLockText(PlayerAccount(), _index);
    _purchaseGroup->SetActive(lock.empty());
    _lockGroup->SetActive(!lock.empty());
    _lockText->SetText(lock);
    if (lock.empty())
        _purchaseGroup->Initialize(ExpeditionUtils::NextSlotCost(PlayerAccount()), panel);
}

void ExpeditionListItem::SetSelected(bool selected) { _highlight->SetActive(selected); }

const ExpeditionSlotData& ExpeditionListItem::Slot() const {
    // The index must lie within the configured slots, as at() throws beyond them.
    return *Records().Get<ExpeditionGlobalsData>()->_expeditionSlots.at(size_t(_index));
}

Shared<Character> ExpeditionListItem::SlottedCharacter() const { return _panel->GetSlottedCharacter(_index); }

// Needs an expedition, so rows that aren't owned must not be asked.
ExpeditionState ExpeditionListItem::State() const { return ExpeditionUtils::GetSimulatedState(*_expedition, PlayerAccount()); }

// Sets the headers of all three groups, whichever is visible, so the caller can show or hide the
// groups without regard to the kind.
void ExpeditionListItem::ShowKind(bool isShardSlot) {
    _shardSlot = isShardSlot;
    for (const auto& [shards, xp] : {std::pair(_shardHeader, _xpHeader), std::pair(_lockShardHeader, _lockXpHeader),
                                     std::pair(_purchaseShardHeader, _purchaseXpHeader)}) {
        shards->SetActive(isShardSlot);
        xp->SetActive(!isShardSlot);
    }
    for (const Ref<Widget>& widget : _coloredBGs)
        widget->SetColor(isShardSlot ? _shardSlotBgColor : _xpSlotBgColor);
}

void ExpeditionListItem::UpdateVisualsUnlocked() {
    _unlockedGroup->SetActive(true);
    _lockGroup->SetActive(false);
    _purchaseGroup->SetActive(false);
    // Levels count from 0 but are shown from 1: at Level 0 the row says 1 and takes the color of
    // tier 1.
    const Color color = Records().Get<EquipmentGlobalsData>()->TierColor(_expedition->Level + 1);
    _background->SetColor(color);
    _upgradeLevelFrame->SetColor(color);
    _expeditionLevel->SetText(NumberText(_expedition->Level + 1, "N0"));
    // Must come before ShowTimer and ShowButtons, which read _lastState and not the clock, so that
    // both draw the same state.
    _lastState = State();
    const Shared<Character> hero = SlottedCharacter();
    _chiclet->SetActive(hero != nullptr);
    if (hero)
        _chiclet->Init(hero, {}, {}, false, 0, true);
    ShowRewards();
    ShowTimer();
    ShowButtons();
    ShowNextLevel();
}

void ExpeditionListItem::ShowRewards() {
    const LootBoxData* box = Slot()._rewardsPerUpgrade.at(size_t(_expedition->Level));
    const Shared<Character> hero = SlottedCharacter();
    ShowKind(ExpeditionUtils::IsShardSlot(&Slot(), _expedition.get()));
    // What Initialize returns decides whether the card is seen, so a card with nothing from this
    // box disappears.
    _xpReward->SetActive(_xpReward->Initialize(box, LootType::CharacterXP, nullptr));
    _characterShardReward->SetActive(
        _characterShardReward->Initialize(box, hero ? CharacterUtils::GetUnitData(hero.get()) : nullptr));
    _lootboxReward->SetActive(_lootboxReward->Initialize(box, LootType::LootBox, nullptr));
}

void ExpeditionListItem::ShowTimer() {
    const int remaining = ExpeditionUtils::TimeRemaining(*_expedition, PlayerAccount());
    const int duration = Records().Get<ExpeditionGlobalsData>()->_durationPerUpgrade.at(size_t(_expedition->Level));
    const bool isAway = _lastState == ExpeditionState::InProgress;
    // With a duration of 100 and 25 remaining the bar stands at 0.75. The casts matter, as whole
    // numbers would divide to 0 until the very end.
    _timerProgress->SetValue(isAway ? float(duration - remaining) / float(duration) : 0);
    _timerText->SetText(_lastState == ExpeditionState::ReadyToCollect ? "" : UIUtility::FormatTimeSpan(remaining));
    const CostData price = _panel->SpeedUpPrice(*_expedition);
    // This runs every frame while the hero is away, so the button is only set anew when it has no
    // cost yet or the amount has changed.
    if (isAway && (!_speedUpButton->ItemData() || _speedUpButton->Amount() != price._amount))
        _speedUpButton->SetCost(price);
}

void ExpeditionListItem::ShowButtons() {
    using enum ExpeditionState;
    // While a request about this expedition is pending its buttons stay visible but can't be
    // pressed, so it isn't sent twice.
    const bool hasHero = SlottedCharacter() != nullptr, isFree = !_panel->IsAsking(*_expedition);
    _tapToSlotButton->SetActive(_lastState == Available && !hasHero);
    _startButton->SetActive(_lastState == Available && hasHero);
    _cancelButton->SetActive(_lastState == InProgress);
    _speedUpButton->SetActive(_lastState == InProgress);
    _collectButton->SetActive(_lastState == ReadyToCollect);
    _rewardsLabelGroup->SetActive(_lastState == ReadyToCollect);
    // The cast gives the list a single element type, as the speed-up button has a class of its
    // own.
    for (Button* button : {_startButton.Get(), _cancelButton.Get(), _collectButton.Get(), (Button*)_speedUpButton.Get()})
        button->SetInteractable(isFree);
}

void ExpeditionListItem::ShowNextLevel() {
    // An empty text means that there is a next level. UpdateUpgrades may only run then, because it
    // looks up the rewards of Level + 1 and at() throws past the last one.
    const std::string cap = ExpeditionUtils::GetMaxLevelText(*_expedition, PlayerAccount());
    _maxLevelGroup->SetActive(!cap.empty());
    _maxLevelText->SetText(cap);
    _expandUpgradeGroupButton->SetInteractable(cap.empty());
    if (cap.empty())
        UpdateUpgrades();
    else
        _upgradeGroup->SetActive(false);
}

void ExpeditionListItem::UpdateUpgrades() {
    const auto& boxes = Slot()._rewardsPerUpgrade;
    const LootBoxData *now = boxes.at(size_t(_expedition->Level)), *next = boxes.at(size_t(_expedition->Level) + 1);
    // Each call also shows or hides its group, and both levels share the groups. The next level's
    // calls come last, so a group is seen if the next level gives something of that type.
    SetRewardRangeText(now, LootType::CharacterShards, *_upgradeOldShardReward, *_upgradeShardsGroup);
    SetRewardRangeText(now, LootType::CharacterXP, *_upgradeOldXpReward, *_upgradeXpGroup);
    SetRewardRangeText(next, LootType::CharacterShards, *_upgradeShards, *_upgradeShardsGroup);
    SetRewardRangeText(next, LootType::CharacterXP, *_upgradeXp, *_upgradeXpGroup);
    // The next level is Level + 1 counted from 0, so Level + 2 as shown: a row at Level 0 reads 1
    // and offers "Level 2".
    _upgradeNextLevel->SetText(Format("Level {0}", _expedition->Level + 2));
    _upgradeButton->SetCost(ExpeditionUtils::LevelUpCost(*_expedition));
}

void ExpeditionListItem::SetRewardRangeText(const LootBoxData* box, LootType type, Text& text, Object& group) {
    const int best = LootUtility::GetBestLootOfType(box, type)->_amount,
              worst = LootUtility::GetWorstLootOfType(box, type)->_amount;
    group.SetActive(best != 0 || worst != 0);
    // A worst of 5 and a best of 10 read "5-10"; if both are 5, it is just "5".
    text.SetText(best == worst ? NumberText(best, "N0") : Format("{0:N0}-{1:N0}", worst, best));
}

void ExpeditionListItem::OnFrame() {
    if (!_expedition)
        return;
    // The whole row is redrawn once on the return, as UpdateVisualsUnlocked moves _lastState on.
    // Until then only the timer and its price change from frame to frame.
    if (_lastState != ExpeditionState::ReadyToCollect && State() == ExpeditionState::ReadyToCollect)
        UpdateVisualsUnlocked();
    else if (_lastState == ExpeditionState::InProgress)
        ShowTimer();
}

void ExpeditionListItem::OnChangeCharacterButton() {
    // ShowButtons doesn't hide _addCharacterButton, so a tap can come while the hero is away or
    // waiting to be collected.
    if (State() == ExpeditionState::Available)
        _panel->OnExpeditionChicletPressed(this);
}

bool ExpeditionListItem::TestShardCharacterMax() const { return CharacterUtils::MaxTier(SlottedCharacter().get()); }

// The account's level is taken as the cap for a hero's level. There must be a hero in the slot, as
// he is dereferenced.
bool ExpeditionListItem::TestXPCharacterMax() const {
    return SlottedCharacter()->CurrentLevel == PlayerAccount().AccountProgress->AccountLevel;
}

void ExpeditionListItem::OnStartButton() {
    // The slot's kind picks the limit that counts: a hero at max level can still gain from a shard
    // slot, and gets no warning there.
    const char* warning = _shardSlot ? (TestShardCharacterMax() ? "This character is at max shards." : nullptr)
                                     : (TestXPCharacterMax() ? "This character is at max level." : nullptr);
    if (warning)
        ConfirmSendOnExpedition::ShowExpeditionConfirm(warning, [self = Ref(this)] { self->DoExpeditionStart(); });
    else
        DoExpeditionStart();
}

// The hero is looked up when the start goes out, not when the question was asked. If the slot has
// become empty by then, StartExpedition does nothing.
void ExpeditionListItem::DoExpeditionStart() { Start(_panel->StartExpedition(_expedition, SlottedCharacter())); }

void ExpeditionListItem::OnCancelButton() {
    ConfirmYesNoPanel::ShowConfirmPanel("Confirm", "Cancel expedition?",
                                        [self = Ref(this)] { Start(self->_panel->CancelExpedition(self->_expedition)); });
}

void ExpeditionListItem::OnSpeedUpButton() {
    // Worked out afresh, as the price on the button dates from the last frame. A price of 0 skips
    // both the check of funds and the question.
    const CostData price = _panel->SpeedUpPrice(*_expedition);
    const Action hurry = [self = Ref(this)] { Start(self->_panel->SpeedUpExpedition(self->_expedition)); };
    if (price._amount <= 0)  // he is nearly there
        hurry();
    else if (AffordsOrOffers(price))
        ConfirmGemSpendPanel::Show(price, hurry);
}

void ExpeditionListItem::OnUpgradeButton() {
    if (!AffordsOrOffers(ExpeditionUtils::LevelUpCost(*_expedition)))
        return;
    // Folded before the reply, so the old prices can't be tapped again; the redraw after the
    // request fills them in anew.
    _upgradeGroup->SetActive(false);
    Start(_panel->ExpeditionUpgrade(_expedition->GUID, ExpeditionUpgradeType::Level));
}
