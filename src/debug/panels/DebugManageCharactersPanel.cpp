/*
 * Lists the heroes and gives the chosen one shards, XP, hearts or gear. OnOpen makes a row for
 * each hero and selects the first; selecting a row marks it and loads its figure in a coroutine. A
 * gift button makes a Gift from the hero as he is at the press, DebugCharacter hands it to the
 * account manager, and then the selected row is filled anew. These paths share
 * _selectedCharacterSlot, which may change while a coroutine waits.
 */
#include "debug/panels/DebugManageCharactersPanel.h"
#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "assets/AssetReferenceUtility.h"
#include "debug/menu/DebugMenuRoot.h"
#include "engine/canvas/CameraView.h"
#include "engine/device/Debugger.h"
#include "engine/device/Window.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "ui/CloseBy.h"
#include "ui/UIManager.h"

FIELDS(DebugManageCharactersPanel, _rosterContentRect, _backButton, _characterSlotPrefab, _add1ShardButton, _add25ShardButton,
       _add1LevelButton, _add5LevelButton, _unlockAllButton, _add1LoyaltyHeartButton, _gearHeadButton, _gearBodyButton,
       _gearLegsButton, _gearWeaponButton, _gearAccessoryButton, _characterPreviewCamera, _characterPreviewImage,
       _characterPreviewParent, _rotationFactor)
DEBUG_MEMBER(DebugManageCharactersPanel::ShowPanel, DebugButtonAttribute("Characters/Characters Panel"))

void DebugManageCharactersPanel::ShowPanel() {
    ServiceLocator::Get<UIManager>()->Open<DebugManageCharactersPanel>();
    DebugMenuRoot::Close();
}

// Sums the curve from the hero's current level on, or from 0 for one who isn't owned. Five levels
// from level 3 add up Evaluate(3) to Evaluate(7). Levels past the end of the curve add nothing, so
// the sum may be 0.
static int XPForLevels(const Character* hero, int levels) {
    const StatCurveData& curve = *Records().Globals()->_characterXPCurve;
    const int first = hero ? hero->CurrentLevel : 0;
    int xp = 0;
    for (int level = first; level < std::min(first + levels, int(curve._values.size())); level++)
        xp += curve.Evaluate(level);
    return xp;
}

void DebugManageCharactersPanel::Init() {
    Panel::Init();
    CloseBy({_backButton}, this);
    _characterPreviewImage->Owner().GetOrAdd<CameraView>()->_camera = _characterPreviewCamera.Get();
    _unlockAllButton->OnClick.AddListener(this, [this] { Start(UnlockAllCharacters()); });
    SendBy(*_add1ShardButton, [](const Character*) { return Gift{.Shards = 1}; });
    SendBy(*_add25ShardButton, [](const Character*) { return Gift{.Shards = 25}; });
    SendBy(*_add1LevelButton, [](const Character* hero) { return Gift{.XP = XPForLevels(hero, 1)}; });
    SendBy(*_add5LevelButton, [](const Character* hero) { return Gift{.Shards = 1, .XP = XPForLevels(hero, 5)}; });
    SendBy(*_add1LoyaltyHeartButton, [](const Character* hero) {
        // Carries the present total plus one: 5 for a hero with 4 hearts, 1 for one who isn't
        // owned.
        return Gift{.LoyaltyHearts = (hero ? CharacterUtils::GetTotalHearts(hero, PlayerAccount()) : 0) + 1};
    });
    size_t slot = 0;
    for (const Ref<Button>& button :
         {_gearHeadButton, _gearBodyButton, _gearLegsButton, _gearWeaponButton, _gearAccessoryButton}) {
        // Each button catches its own copy, with tier 1 in one slot: the third sends 0, 0, 1, 0,
        // 0. The buttons must stand in the order in which DebugCharacter unpacks GearTiers.
        Gift gear;
        gear.GearTiers[slot++] = 1;
        // Gear needs an owned hero; for another the gift is nothing and no request goes out.
        SendBy(*button, [gear](const Character* hero) { return hero ? std::optional(gear) : std::nullopt; });
    }
}

static const CharacterClassData* HeroClassOf(const UnitData* unit) {
    // Null for a unit whose class is of another kind, which AllHeroes uses as its filter.
    return dynamic_cast<CharacterClassData*>(unit->_class.Data());
}

static std::vector<UnitData*> AllHeroes() {
    std::vector<UnitData*> units = AllRecords<UnitData>();
    std::erase_if(units, std::not_fn(HeroClassOf));
    // The filter above is what makes the dereference below valid. Heroes go by role, then range
    // type, then the class's guid; units of the same class keep the order of the records.
    std::ranges::stable_sort(units, {}, [](const UnitData* unit) {
        const CharacterClassData& heroClass = *HeroClassOf(unit);
        return std::tie(heroClass._role, heroClass._rangeType, heroClass._guid);
    });
    return units;
}

void DebugManageCharactersPanel::OnOpen() {
    Panel::OnOpen();
    _characterPreviewCamera->SetEnabled(true);
    _characterPreviewImage->SetActive(false);
    _selectedCharacterSlot = nullptr;
    _originalMousePos.reset();
    for (const UnitData* unit : AllHeroes()) {
        Ref<DebugUnitDataListItem> row = _characterSlotPrefab.Instantiate(_rosterContentRect.Get());
        row->Owner().SetName(unit->_guid);
        row->SlotUnit(unit);
        row->Highlight(false);
        row->ShowEnableGroup(!HeroOf(*row));
        row->SlotPressedSignal.AddListener(this, &DebugManageCharactersPanel::OnRosterSlotPressed);
        _characterSlots.push_back(row);
    }
    // Goes the same way as a press, so the first hero is also marked and his figure loaded.
    if (!_characterSlots.empty())
        OnRosterSlotPressed(_characterSlots.front().Get());
}

void DebugManageCharactersPanel::OnClose() {
    Panel::OnClose();
    _characterPreviewCamera->SetEnabled(false);
    // Rows and list go together: OnOpen appends new rows each time, so any left over would show a
    // hero twice.
    _rosterContentRect->DestroyChildren();
    _characterSlots.clear();
}

void DebugManageCharactersPanel::OnRosterSlotPressed(DebugUnitDataListItem* row) {
    if (_selectedCharacterSlot)
        _selectedCharacterSlot->Highlight(false);
    _selectedCharacterSlot = row;
    row->Highlight(true);
    if (_characterPreview)
        _characterPreview->Destroy();
    Start(LoadPreview(row));
}

Task<> DebugManageCharactersPanel::LoadPreview(Ref<DebugUnitDataListItem> row) {
    const std::string name = co_await AssetReferenceUtility::LoadTemplate(row->CurrentUnit()->_modelAsset);
    // During the load the row may have been destroyed or another one chosen. The last test matters
    // when one row is pressed twice: both loads arrive, and only the first may place a figure.
    if (row && row == _selectedCharacterSlot && !_characterPreview)
        OnCharacterPreviewLoaded(Templates::Instantiate(name, _characterPreviewParent.Get()));
}

void DebugManageCharactersPanel::OnCharacterPreviewLoaded(Object* model) {
    _characterPreview = model;
    model->SetLocal({.Rotation = Turned({0, 180, 0})});  // towards the camera
    _characterPreviewImage->SetActive(true);
}

void DebugManageCharactersPanel::OnFrame() {
    if (Window::IsSecondaryButtonPressed())
        Debugger::Break();
    // The length of the drag gives the angle, and its horizontal direction only the sign: 40
    // pixels to the right at a factor of 0.25 turn the figure by -10 degrees. With no finger down
    // the way is zero, and the figure faces the front again.
    const Vec2 way = _originalMousePos ? Input::Pointer() - *_originalMousePos : Vec2(0);
    _characterPreviewParent->SetLocalRotation(Turned({0, glm::length(way) * _rotationFactor * (way.x > 0 ? -1.f : 1.f), 0}));
}

Shared<Character> DebugManageCharactersPanel::HeroOf(const DebugUnitDataListItem& row) const {
    return _accountManager->GetCharacterByUnitID(row.CurrentUnit()->_guid, false);
}

void DebugManageCharactersPanel::SendBy(Button& button, std::function<std::optional<Gift>(const Character* hero)> gift) {
    button.OnClick.AddListener(this, [this, gift] {
        // The hero is looked up at the press, not when the button is set up, so XP and hearts
        // follow what the account has now.
        const std::optional<Gift> given = _selectedCharacterSlot ? gift(HeroOf(*_selectedCharacterSlot).get()) : std::nullopt;
        if (!given)
            return;
        Start(DebugCharacter(*given));
        // The veil goes without waiting for the request to end.
        _selectedCharacterSlot->ShowEnableGroup(false);
    });
}

Task<> DebugManageCharactersPanel::DebugCharacter(Gift gift) {
    const auto [head, body, legs, weapon, accessory] = gift.GearTiers;
    co_await _accountManager->DebugCharacter(_selectedCharacterSlot->CurrentUnit()->_guid, gift.Shards, gift.XP,
                                             gift.LoyaltyHearts, head, body, legs, weapon, accessory);
    // The panel may have closed during the wait, so the selection is tested again.
    if (_selectedCharacterSlot)
        _selectedCharacterSlot->SlotUnit(_selectedCharacterSlot->CurrentUnit());
}

Task<> DebugManageCharactersPanel::UnlockAllCharacters() {
    // A copy, because OnClose clears the list while this waits. Rows destroyed meanwhile are
    // skipped by the test in the loop.
    const std::vector<Ref<DebugUnitDataListItem>> rows = _characterSlots;
    for (const Ref<DebugUnitDataListItem>& row : rows) {
        if (!row || HeroOf(*row))
            continue;
        // One shard and nothing else, and each request is awaited before the next begins.
        co_await _accountManager->DebugCharacter(row->CurrentUnit()->_guid, 1, 0, 0, 0, 0, 0, 0, 0);
        if (row)
            row->SlotUnit(row->CurrentUnit());
    }
}
