/*
 * Lists a character's skins, lets one be tried on in the renderer, and unlocks, buys or equips it.
 * Refresh fills the rows and selects one; the rows' signals come back to this class, and those for
 * equipping, unlocking and buying end in Wear. Wear waits for the account, then refreshes the list
 * and has the home scene respawn the character. _triedOn remembers a skin looked at but not worn,
 * so that a refresh does not lose it.
 */
#include "characters/roster/SkinsSubpanel.h"
#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/SkinsSubpanelListItem.h"
#include "meta/home/HomeState.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/SkinsUtility.h"
#include "model/data/SortText.h"
#include "model/units/UnitData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/FillRows.h"

FIELDS(SkinsSubpanel, _closeButton, _listItems)

void SkinsSubpanel::OnCreated() { _closeButton->OnClick.AddListener(this, &SkinsSubpanel::Close); }

void SkinsSubpanel::Init(Ref<HomeStateUICharacterRenderer> characterRenderer, Shared<Character> character, Action onClose,
                         bool notOwnedChr) {
    _characterRenderer = characterRenderer;
    _onClose = std::move(onClose);
    _triedOn = nullptr;
    Refresh(std::move(character), notOwnedChr);
}

void SkinsSubpanel::Close() {
    // Also tells a Wear still waiting that its answer has no list left to refresh.
    _character = nullptr;
    SetActive(false);
    if (_onClose)
        _onClose();
}

static std::vector<const SkinData*> SortedSkins(const UnitData& unit) {
    std::vector<const SkinData*> skins(unit._skins.list.begin(), unit._skins.list.end());
    std::erase(skins, nullptr);
    std::ranges::stable_sort(skins, {}, [&](const SkinData* skin) {
        // False sorts before true: unlocked skins come first, the loyalty skin leads within each
        // group, then the lower rarity and the name decide.
        return std::tuple(!SkinsUtility::IsSkinUnlocked(PlayerAccount(), skin), skin != unit._loyaltySkin.Data(), skin->_rarity,
                          SortText(skin->_name));
    });
    return skins;
}

void SkinsSubpanel::Refresh(Shared<Character> character, bool notOwnedChr) {
    _character = std::move(character);
    _notOwnedChr = notOwnedChr;
    const std::vector<const SkinData*> skins = SortedSkins(*CharacterUtils::GetUnitData(_character.get()));
    FillRows(_listItems, skins, [this](SkinsSubpanelListItem& row, const SkinData* skin) {
        row.Init(*_character, skin, _notOwnedChr);
        row.OnSelected.AddListener(this, &SkinsSubpanel::OnSelected);
        row.OnEquip.AddListener(this, &SkinsSubpanel::OnEquip);
        row.OnUnlock.AddListener(this, &SkinsSubpanel::OnUnlock);
        row.OnPurchase.AddListener(this, &SkinsSubpanel::OnPurchase);
    });
    // If the skin sought is not in the list, the first row is selected.
    auto shown = std::ranges::find(skins, _triedOn ? _triedOn : CharacterUtils::GetCurrentEquippedSkin(_character.get()));
    if (!skins.empty())
        _listItems[shown == skins.end() ? 0 : size_t(shown - skins.begin())]->SetSelected();
}

void SkinsSubpanel::OnSelected(SkinsSubpanelListItem* row) {
    // Null stands for the worn skin, so later refreshes follow whatever is worn then.
    _triedOn = row->Data() == CharacterUtils::GetCurrentEquippedSkin(_character.get()) ? nullptr : row->Data();
    if (_characterRenderer)
        _characterRenderer->SetCharacter(CharacterUtils::GetUnitData(_character.get()), row->Data());
}

void SkinsSubpanel::OnEquip(SkinsSubpanelListItem* row) { Start(Wear(row->Data(), Acquiring::Nothing)); }
void SkinsSubpanel::OnUnlock(SkinsSubpanelListItem* row) { Start(Wear(row->Data(), Acquiring::ByHearts)); }

void SkinsSubpanel::OnPurchase(SkinsSubpanelListItem* row) {
    if (AffordsOrOffers(row->Data()->_cost))
        Start(Wear(row->Data(), Acquiring::ByCurrency));
}

Task<> SkinsSubpanel::Wear(const SkinData* skin, Acquiring acquiring) {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    // Kept for the whole wait, since _character may be replaced or dropped meanwhile.
    const Shared<Character> before = _character;
    WaitingGuard waiting;
    // Acquiring::Nothing skips the unlocking by short circuit; a failed unlocking skips the
    // assignment.
    if (acquiring == Acquiring::Nothing ||
        co_await accountManager->UnlockCharacterSkin(before, skin, acquiring == Acquiring::ByCurrency))
        co_await accountManager->AssignCharacterSkin(before, skin);
    const Shared<Character> after = accountManager->GetCharacterByUnitID(before->UnitDataID, true);
    if (!after)
        co_return;
    // Compares the objects, not the ids: if another refresh has put in a new character, this one
    // leaves the list alone.
    if (ActiveAndEnabled() && _character == before) {
        _triedOn = nullptr;
        Refresh(after, false);
    }
    if (HomeState* home = HomeState::Current())
        home->RespawnCharacter(after);
}
