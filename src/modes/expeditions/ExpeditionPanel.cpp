/*
 * Keeps the slots and the hero roster in step with the account, and sends the player's orders to
 * the server. Choosing a hero only remembers him for a slot; starting sends him. Requests take
 * turns through _isSending, and those about expeditions look at the state again after the wait,
 * since an earlier request may have changed it. Events and finished requests call RedrawSoon, and
 * OnFrame redraws when _isStale is set and the panel is open. Rows and roster cards are made once
 * and filled again, so filling them must overwrite whatever they showed before.
 */
#include "modes/expeditions/ExpeditionPanel.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "battle_hud/results/XPEarnedPanel.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/base/FlagGuard.h"
#include "model/account/ExpeditionInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/units/UnitData.h"
#include "modes/expeditions/ConfirmSendOnExpedition.h"
#include "modes/expeditions/ExpeditionListItem.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVButton.h"
#include "ui/Reopen.h"

FIELDS(ExpeditionPanel, _backButton, _collectAllButton, _startAllButton, _statusText, _expeditionCurrencyAmount,
       _expeditionCurrencyImage, _statusTextNormalColor, _statusTextWarningColor, _rosterGroup, _characterRosterContent,
       _expeditionListContent, _expeditionListItemPrefab, _rosterCharacterPrefab)

using enum ExpeditionState;

static const ExpeditionGlobalsData& Globals() { return *Records().Get<ExpeditionGlobalsData>(); }
static const std::vector<Shared<Expedition>>& Owned() { return PlayerAccount().ExpeditionInfo->Expeditions; }

// Goes by the simulated state and not the stored one, so an expedition whose time has run out
// counts as ready without word from the server.
static bool Is(const Expedition& expedition, ExpeditionState state) {
    return ExpeditionUtils::GetSimulatedState(expedition, PlayerAccount()) == state;
}

/// As long as it lives, its expedition can't be asked about again. Afterwards the screen shows what has become of it.
class ExpeditionPanel::Errand {
public:
    Errand(ExpeditionPanel& panel, const Expedition& expedition)
        : _panel(panel)
        , _id(expedition.GUID) {
        // The id is copied, so the errand doesn't depend on the expedition object. Callers check
        // IsAsking right before, without waiting in between, so an id is listed once at most.
        _panel._asked.push_back(_id);
        // The rows read IsAsking when they are drawn, so this is what makes the buttons go dead.
        _panel.RedrawSoon();
    }
    // A copy would take the id off the list when it dies, while the request is still under way.
    Errand(const Errand&) = delete;
    ~Errand() {
        std::erase(_panel._asked, _id);
        _panel.RedrawSoon();
    }

private:
    ExpeditionPanel& _panel;
    std::string _id;
};

void ExpeditionPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;          // what is brought home leads to its other sources
    _rosterGroup->SetActive(false);  // its cards wake when they are first seen
    _backButton->OnClick.AddListener(this, &ExpeditionPanel::Back);
    _collectAllButton->OnClick.AddListener(this, [this] { Start(CollectAll()); });
    _startAllButton->OnClick.AddListener(this, &ExpeditionPanel::OnStartAllButton);
    // The button is disabled when no free slot has a hero, so a press then gets the reason.
    _startAllButton->OnClickDisabled.AddListener(this, [] { ErrorStingerPanel::Show("Choose a hero first."); });
    _accountManager->OnExpeditionsUpdated.AddListener(this, &ExpeditionPanel::RedrawSoon);
    _accountManager->OnUserAccountUpdated.AddListener(this, &ExpeditionPanel::RedrawSoon);
}

void ExpeditionPanel::OnOpen() {
    Panel::OnOpen();
    // Before Redraw, so that no selection from the last visit is highlighted and no hidden roster
    // is updated.
    DismissCharacterSelection();
    Redraw();
}

void ExpeditionPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    if (_isStale)
        Redraw();
    // Done every frame, because an expedition becomes ready by the clock alone, with no event to
    // announce it.
    UpdateButtonState();
}

void ExpeditionPanel::Redraw() {
    // Cleared first, so that a redraw asked for while this one runs isn't lost.
    _isStale = false;
    PopulateExpeditionList();
    UpdateCurrencies();
    // The list has been filled by now, so the row answers from the account's newest data.
    if (_selectedItem && _selectedItem->State() != ExpeditionState::Available)
        DismissCharacterSelection();  // his hero has left
    if (_rosterGroup->ActiveSelf())
        UpdateRoster();
}

void ExpeditionPanel::UpdateCurrencies() {
    // The price of additional slots names the currency, so that table needs at least one cost.
    const CurrencyData* currency = Globals()._additionalSlotCosts._costs.at(0)._currency;
    _expeditionCurrencyImage->SetSprite(currency->_iconAsset);
    _expeditionCurrencyAmount->SetText(NumberText(_accountManager->GetCurrencyAmount(currency), "N0"));
}

// Row i stands for slot i. With 5 slots and 2 owned, rows 0 and 1 get expeditions, and rows 2 to 4
// are for sale or locked.
void ExpeditionPanel::PopulateExpeditionList() {
    const size_t slots = Globals()._expeditionSlots.size();
    while (_expeditionListItems.size() < slots)
        _expeditionListItems.push_back(_expeditionListItemPrefab.Instantiate(_expeditionListContent.Get()));
    for (size_t i = 0; i < slots; i++)
        if (i < Owned().size())
            _expeditionListItems[i]->Init(Owned()[i], this);
        else
            _expeditionListItems[i]->Init(int(i), this);
    // Only a copy is sorted, as _expeditionListItems must stay in slot order for the next filling.
    std::vector<Ref<ExpeditionListItem>> shown = _expeditionListItems;
    // Shard slots come first, then XP slots, then those not owned; a stable sort keeps slot order
    // within each. Slots of the kinds XP, shard, shard, not owned appear as 1, 2, 0, 3.
    std::ranges::stable_sort(
        shown, {}, [](const Ref<ExpeditionListItem>& item) { return item->Expedition() ? (item->ShardSlot() ? 0 : 1) : 2; });
    // Moving each row to the end in turn leaves them all in the sorted order.
    for (const Ref<ExpeditionListItem>& item : shown)
        item->Owner().MoveToLast();
    // Init has just taken the highlight off every row.
    if (_selectedItem)
        _selectedItem->SetSelected(true);
    UpdateButtonState();
}

// A hero already sent comes first, then the one remembered in the prefs for this slot. Null means
// that the slot is empty.
Shared<Character> ExpeditionPanel::GetSlottedCharacter(int index) const {
    if (size_t(index) < Owned().size())
        if (const auto& sent = Owned()[size_t(index)]->Characters; !sent.empty() && !sent.front().empty())
            return _accountManager->GetCharacterByUnitID(sent.front(), true);
    const std::string last = _accountManager->UserPrefs()->LastExpeditionsCharactersSloted.Get(index);
    const Shared<Character> hero = last.empty() ? nullptr : _accountManager->GetCharacterByUnitID(last, true);
    // The remembered hero may have left from another slot; he must not seem to wait here as well.
    return hero && CharacterUtils::IsOnExpedition(hero.get()) ? nullptr : hero;
}

/// He waits in one slot at most.
void ExpeditionPanel::SetSlottedCharacter(int index, const Character* character) {
    // Walks a copy of the map, since setting a slot inside the loop can change the original. A
    // null character clears just the given slot.
    for (const auto& [other, id] : OrderedMap(_accountManager->UserPrefs()->LastExpeditionsCharactersSloted))
        if (character && other != index && id == character->UnitDataID)
            _accountManager->SetCharacterExpeditionSlot(other, nullptr);
    _accountManager->SetCharacterExpeditionSlot(index, character);
}

CostData ExpeditionPanel::SpeedUpPrice(const Expedition& expedition) {
    return {Records().Globals()->_hardCurrency, ExpeditionUtils::SpeedUpCost(expedition, PlayerAccount())};
}

bool ExpeditionPanel::IsAsking(const Expedition& expedition) const { return std::ranges::count(_asked, expedition.GUID) > 0; }

// Counts owned slots only. Those with a hero away, ready to collect or waiting to start are all
// filled: with 1 away, 1 waiting and 2 empty the text is "2/4 slots filled", in the warning color.
void ExpeditionPanel::UpdateButtonState() {
    int total = 0, ready = 0, filled = 0, empty = 0;
    for (const Ref<ExpeditionListItem>& item : _expeditionListItems) {
        if (!item->Expedition())
            continue;
        total++;
        const ExpeditionState state = item->State();
        if (state == ReadyToCollect)
            ready++;
        else if (state == Available)
            (item->SlottedCharacter() ? filled : empty)++;
    }
    // Collecting goes before starting: one ready expedition is enough to swap the buttons. If all
    // heroes are away neither is possible, and the collect button is shown disabled.
    const bool canStart = ready == 0 && filled + empty > 0;
    _collectAllButton->SetActive(!canStart);
    _collectAllButton->SetInteractable(ready > 0);
    _startAllButton->SetActive(canStart);
    _startAllButton->SetInteractable(filled > 0);
    _statusText->SetText(Format("{0}/{1} slots filled", total - empty, total));
    _statusText->SetColor(empty > 0 ? _statusTextWarningColor : _statusTextNormalColor);
}

// The roster.

static const CharacterClassData* ClassOf(const Shared<Character>& hero) { return CharacterUtils::GetCharacterClass(hero.get()); }

// Lowest rarity first, then highest level, equipment and tier, then category. Negated numbers sort
// downwards: levels 30 and 50 become -30 and -50, so 50 comes first. The guid settles ties, so the
// order doesn't change between openings. Heroes without a class are left out.
static std::vector<Shared<Character>> SortedHeroes() {
    using Key = std::tuple<int, int, int, int, int, std::string_view>;
    std::vector<std::pair<Key, Shared<Character>>> heroes;
    for (const Shared<Character>& hero : PlayerAccount().UnlockedCharacters())
        if (const CharacterClassData* kind = ClassOf(hero))
            heroes.emplace_back(Key(int(kind->_characterRarity), -hero->CurrentLevel, -CharacterUtils::EquipmentFloor(hero.get()),
                                    -hero->CurrentTier, int(kind->_categoryType), kind->_guid),
                                hero);
    // Compares the keys alone; the heroes just travel with them.
    std::ranges::stable_sort(heroes, {}, &std::pair<Key, Shared<Character>>::first);
    std::vector<Shared<Character>> sorted;
    for (auto& [key, hero] : heroes)
        sorted.push_back(std::move(hero));
    return sorted;
}

void ExpeditionPanel::MakeCardsAhead() {
    // Makes one card a call and returns false once there are as many as heroes. If the roster is
    // opened earlier, PopulateRoster makes the rest itself, and this finds nothing left to do.
    MakeAhead(2, [this, heroes = PlayerAccount().UnlockedCharacters().size()] {
        if (_rosterChiclets.size() >= heroes)
            return false;
        _rosterChiclets.push_back(_rosterCharacterPrefab.Instantiate(_characterRosterContent.Get()));
        return true;
    });
}

void ExpeditionPanel::PopulateRoster() {
    const std::vector<Shared<Character>> heroes = SortedHeroes();
    while (_rosterChiclets.size() < heroes.size())
        _rosterChiclets.push_back(_rosterCharacterPrefab.Instantiate(_characterRosterContent.Get()));
    for (size_t i = 0; i < _rosterChiclets.size(); i++) {
        CharacterSlotButton& button = *_rosterChiclets[i];
        // Cards are never destroyed: if 12 exist and 10 heroes are listed, the last 2 are hidden
        // and cleared, so that loops asking IsSlotted pass over them.
        button.SetActive(i < heroes.size());
        if (i >= heroes.size()) {
            button.Clear();
            continue;
        }
        button.SlotPressedSignal.AddListener(this, &ExpeditionPanel::OnRosterChicletPressed);
        ShowInRoster(button, heroes[i], false);
    }
}

void ExpeditionPanel::ShowInRoster(CharacterSlotButton& button, Shared<Character> character, bool showCraftable) {
    // Both answers are needed after SlotUnit, but the character is moved into that call, so they
    // are worked out first.
    const bool isBarred = !ExpeditionUtils::CanEmbark(character.get());
    const bool isAway = CharacterUtils::IsOnExpedition(character.get());
    button.SlotUnit(std::move(character), false, {}, {}, showCraftable);
    button.ShowExpedition(true);
    button.SetCharacterAvailable(!isAway, "Away");
    button.ShowEpicCharacterLockOut(isBarred, "Not Allowed!");
}

// Each card keeps its hero and is only drawn again. Nothing is sorted anew, so cards don't change
// places while the player is choosing.
void ExpeditionPanel::UpdateRoster() {
    for (const Ref<CharacterSlotButton>& button : _rosterChiclets)
        if (button->IsSlotted())
            ShowInRoster(*button, button->CurrentCharacter(), true);
    HighlightSlotted();
}

void ExpeditionPanel::OnExpeditionChicletPressed(ExpeditionListItem* item) {
    // A second press on the selected row closes the roster again.
    if (_selectedItem == Ref(item) && _rosterGroup->ActiveSelf())
        return DismissCharacterSelection();
    // Filled and sorted only when it opens; going from one row to another keeps the cards and
    // moves just the highlight.
    if (!_rosterGroup->ActiveSelf())
        PopulateRoster();
    if (_selectedItem)
        _selectedItem->SetSelected(false);
    _rosterGroup->SetActive(true);
    _selectedItem = item;
    item->SetSelected(true);
    HighlightSlotted();
}

void ExpeditionPanel::DismissCharacterSelection() {
    if (_selectedItem)
        _selectedItem->SetSelected(false);
    _selectedItem = nullptr;
    _rosterGroup->SetActive(false);
}

// With no row selected, or an empty slot, chosen is null and every card loses its highlight.
void ExpeditionPanel::HighlightSlotted() {
    const Shared<Character> chosen = _selectedItem ? _selectedItem->SlottedCharacter() : nullptr;
    for (const Ref<CharacterSlotButton>& button : _rosterChiclets)
        button->Highlight(chosen && button->IsSlotted() && button->CurrentUnit()->_guid == chosen->UnitDataID);
}

void ExpeditionPanel::OnRosterChicletPressed(CharacterSlotButton* button) {
    const Shared<Character> pressed = button->CurrentCharacter();
    if (!ExpeditionUtils::CanEmbark(pressed.get()))
        return void(MessageBoxPanel::ShowMessageBox("Too Epic!", "Epic Characters cannot embark on expeditions."));
    // The roster may have been open for a while, so the slot and the hero are checked again before
    // anything changes.
    if (!_selectedItem || _selectedItem->State() != Available || CharacterUtils::IsOnExpedition(pressed.get()))
        return;
    auto waitsIn = [&](const Ref<ExpeditionListItem>& item) {
        const Shared<Character> hero = item->SlottedCharacter();
        return hero && hero->UnitDataID == pressed->UnitDataID;
    };
    // Pressing the hero who waits in the selected slot takes him out. This must be known before
    // the search through all rows, which would find him there too and refuse.
    const bool isTakenBack = waitsIn(_selectedItem);
    if (!isTakenBack && std::ranges::any_of(_expeditionListItems, waitsIn))
        return ErrorStingerPanel::Show(button->CurrentUnit()->_name + " is already slotted in another expedition.");
    SetSlottedCharacter(_selectedItem->Index(), isTakenBack ? nullptr : pressed.get());
    _selectedItem->UpdateVisualsUnlocked();
    HighlightSlotted();
    // After taking a hero out the roster stays open, so that another can be chosen.
    if (!isTakenBack)
        DismissCharacterSelection();
    UpdateButtonState();
}

// The server. One call at a time: an older reply would bring back what a newer one has changed.

Task<> ExpeditionPanel::StartExpedition(Shared<Expedition> expedition, Shared<Character> character) {
    if (!character || IsAsking(*expedition))
        co_return;
    // Taken before the wait, so a second tap is turned away even while this request still stands
    // in line.
    Errand errand(*this, *expedition);
    co_await Until([this] { return !_isSending; });
    // Nothing is awaited between the end of the wait and this flag, so no other request can slip
    // in.
    FlagGuard sending(_isSending);
    if (!Is(*expedition, Available))
        co_return;
    StringStringArrayDictionary sent;
    sent[expedition->GUID] = {character->UnitDataID};
    co_await _accountManager->StartExpedition(std::move(sent));
}

void ExpeditionPanel::OnStartAllButton() {
    auto gainsNothing = [](const Ref<ExpeditionListItem>& item) {
        // The hero is tested before the max checks, as TestXPCharacterMax dereferences him. A
        // single such hero brings up the question, and one yes then starts them all.
        return item->Expedition() && item->Expedition()->State == Available && item->SlottedCharacter() &&
               (item->ShardSlot() ? item->TestShardCharacterMax() : item->TestXPCharacterMax());
    };
    if (std::ranges::any_of(_expeditionListItems, gainsNothing))
        ConfirmSendOnExpedition::ShowExpeditionConfirm("One or more characters are at max shards or max level.",
                                                       [this] { Start(StartAllAsync()); });
    else
        Start(StartAllAsync());
}

Task<> ExpeditionPanel::StartAllAsync() {
    WaitingGuard waiting;
    co_await Until([this] { return !_isSending; });
    FlagGuard sending(_isSending);
    StringStringArrayDictionary sent;
    // Gathered after the wait, so it holds what is true now. An expedition with its own errand is
    // skipped, as that request will send it. All the others go out in one call.
    for (const Shared<Expedition>& expedition : Owned())
        if (Is(*expedition, Available) && !IsAsking(*expedition))
            if (const Shared<Character> hero = GetSlottedCharacter(expedition->Index))
                sent[expedition->GUID] = {hero->UnitDataID};
    if (!sent.empty())
        co_await _accountManager->StartExpedition(std::move(sent));
    // No Errand is made here to ask for the redraw.
    RedrawSoon();
}

Task<> ExpeditionPanel::CollectExpedition(Shared<Expedition> expedition) {
    if (IsAsking(*expedition))
        co_return;
    Errand errand(*this, *expedition);
    WaitingGuard waiting;
    co_await Until([this] { return !_isSending; });
    FlagGuard sending(_isSending);
    if (!Is(*expedition, ReadyToCollect))
        co_return;
    // Noted before the call, as the slot may no longer name its hero afterwards and ShowLoot needs
    // his old level and XP to compare.
    const Sent sent{{expedition->Index, GetSlottedCharacter(expedition->Index)}};
    if (const auto loot = co_await _accountManager->CollectExpedition(expedition->GUID, false))
        ShowLoot(*loot, sent);
}

Task<> ExpeditionPanel::CollectAll() {
    WaitingGuard waiting;
    co_await Until([this] { return !_isSending; });
    FlagGuard sending(_isSending);
    Sent sent;
    // Remembers who is coming home from where before the one call that collects everything; if
    // nobody is ready, no call is made.
    for (const Shared<Expedition>& expedition : Owned())
        if (Is(*expedition, ReadyToCollect))
            sent.emplace_back(expedition->Index, GetSlottedCharacter(expedition->Index));
    if (sent.empty())
        co_return;
    const auto loot = co_await _accountManager->CollectExpedition("", true);
    RedrawSoon();
    if (loot)
        ShowLoot(*loot, sent);
}

/// First how they have grown, then what they brought.
void ExpeditionPanel::ShowLoot(const std::vector<LootData>& loot, const Sent& sent) {
    // home holds the heroes as they are now, for the rewards; grown holds them as they were
    // before, for the XP panel.
    std::vector<Shared<Character>> home, grown;
    for (const auto& [index, before] : sent) {
        const Shared<Character> hero = before ? _accountManager->GetCharacterByUnitID(before->UnitDataID, true) : nullptr;
        // Puts the hero back in his slot, so he can be sent again without being chosen anew. If
        // there is none, the slot is cleared.
        SetSlottedCharacter(index, hero.get());
        if (!hero)
            continue;
        home.push_back(hero);
        if (hero->CurrentLevel != before->CurrentLevel || hero->XPProgress != before->XPProgress)
            grown.push_back(before);
    }
    // Only the display depends on the panel being open; the slots above are set either way.
    if (State() != PanelState::Open)
        return;
    auto* rewards = _gameStateManager->GetState<RewardState>();
    if (!grown.empty()) {
        auto* experience = Reopen<XPEarnedPanel>();
        experience->Init(grown);
        // The listener does nothing itself: its capture keeps the hold on the rewards until the XP
        // panel closes. It must be in place before EnterState is called.
        experience->OnPanelClose.AddListenerOneShot([turn = rewards->HoldBack()] {});
    }
    rewards->EnterState(loot, std::move(home), {}, false);
}

Task<> ExpeditionPanel::CancelExpedition(Shared<Expedition> expedition) {
    return AskWhileAway(std::move(expedition), &AccountManager::CancelExpedition);
}

Task<> ExpeditionPanel::SpeedUpExpedition(Shared<Expedition> expedition) {
    return AskWhileAway(std::move(expedition), &AccountManager::SpeedUpExpedition);
}

// The call is passed in as a member pointer, so cancelling and speeding up share the same guards:
// one request per expedition, one call at a time.
Task<> ExpeditionPanel::AskWhileAway(Shared<Expedition> expedition, Task<> (AccountManager::*call)(std::string)) {
    if (IsAsking(*expedition))
        co_return;
    Errand errand(*this, *expedition);
    co_await Until([this] { return !_isSending; });
    FlagGuard sending(_isSending);
    // The hero may have come home while this waited in line, and then there is nothing left to
    // cancel or speed up.
    if (Is(*expedition, InProgress))
        co_await ((*_accountManager).*call)(expedition->GUID);
}

// Serves both a new slot, with an empty guid, and a higher level, with the expedition's own. It
// makes no Errand, so WaitingGuard covers the wait and the redraw is asked for at the end.
Task<> ExpeditionPanel::ExpeditionUpgrade(std::string guid, ExpeditionUpgradeType type) {
    WaitingGuard waiting;
    co_await Until([this] { return !_isSending; });
    FlagGuard sending(_isSending);
    co_await _accountManager->UpgradeExpeditionLevel(std::move(guid), type);
    RedrawSoon();
}
