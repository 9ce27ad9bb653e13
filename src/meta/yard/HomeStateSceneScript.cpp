/*
 * Peoples the yard with the characters and pets chosen in the preferences, and picks other
 * characters as visitors up to a maximum. Init starts the first filling; later changes of the
 * preferences go through OnHomeStatePreferencesUpdate, which first sorts out who is there and then
 * spawns the chosen. What tells the two kinds apart is the lifetime: the chosen get FOREVER,
 * visitors keep that of their unit. KeepOrDespawn applies this rule, both on spawning and after a
 * change.
 */
#include "meta/yard/HomeStateSceneScript.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/FlagGuard.h"
#include "engine/render/Camera.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/data/ListUtility.h"
#include "model/units/MacroStateAIData.h"
#include "model/units/UnitData.h"

FIELDS(HomeStateSceneScript, _mainCamera)

static constexpr float FOREVER = std::numeric_limits<float>::max();
static constexpr int LEAST_AT_FIRST = 3, CAMERA_PRIORITY = 20;

void HomeStateSceneScript::Init() {
    MacroUnitManagerBaseScript::Init();
    _accountManager->OnHomeStatePreferencesUpdate.AddListener(this, &HomeStateSceneScript::OnHomeStatePreferencesUpdate);
    Start(LoadInitialCharacters());
}

void HomeStateSceneScript::EnableScript() {
    _mainCamera->_priority = CAMERA_PRIORITY;  // first: the name tags go by the live camera
    MacroUnitManagerBaseScript::EnableScript();
}

void HomeStateSceneScript::DisableScript() {
    MacroUnitManagerBaseScript::DisableScript();
    // Last, in the reverse order of EnableScript, so the camera keeps its priority while the base
    // shuts down.
    _mainCamera->_priority = 0;
}

bool HomeStateSceneScript::IsChosen(const std::string& id) const {
    return std::ranges::count(_accountManager->UserPrefs()->HomeScreenCharacters, id) > 0;
}

std::vector<const PetData*> HomeStateSceneScript::OwnedPets() const {
    std::vector<const PetData*> pets;
    // Pets whose data or unit can't be found are left out, so callers can use both without a
    // check.
    for (const Shared<Pet>& pet : *_accountManager->UserAccount()->Pets)
        if (const PetData* data = _staticDataManager->Get<PetData>(pet->PetDataId, true); data && data->_uniData.Data())
            pets.push_back(data);
    return pets;
}

Task<> HomeStateSceneScript::LoadInitialCharacters() {
    // Held for the whole coroutine, so IsFilling stays true until the last spawn has been awaited.
    const FlagGuard filling(_isFilling);
    std::vector<Shared<Character>> characters, others;
    for (const Shared<Character>& character : _accountManager->UserAccount()->UnlockedCharacters())
        (IsChosen(character->UnitDataID) ? characters : others).push_back(character);
    // Random others fill up to three, or to the player's maximum if that is lower. With a maximum
    // of 5 and one chosen, two are drawn; with a maximum of 2 and none chosen, also two. Chosen
    // pets don't count here.
    int missing = std::min(LEAST_AT_FIRST, _accountManager->UserPrefs()->HomeScreenMaxCharacters) - int(characters.size());
    std::ranges::copy(ListUtility::TakeRandom(others, missing), std::back_inserter(characters));

    for (const Shared<Character>& character : characters)
        co_await SpawnCharacter(character, {.SpawnOnScreen = true});
    for (const PetData* pet : OwnedPets())
        if (IsChosen(pet->_guid))
            co_await SpawnPet(pet);
}

Task<bool> HomeStateSceneScript::SpawnPet(const PetData* pet) {
    return SpawnUnit(pet->_uniData, nullptr,
                     {.SpawnOnScreen = true, .OverrideLifetime = FOREVER, .Scale = pet->_homeScreenScaleMultiplier});
}

Shared<Character> HomeStateSceneScript::GetRandomUnspawnedCharacter() {
    const PrefsWrapper& prefs = *_accountManager->UserPrefs();
    // Visitors are reckoned as those present less the chosen. With 7 present, 4 chosen and a
    // maximum of 3 that makes 3, so nobody else comes; with 6 present there is room for one more.
    if (prefs.HomeScreenMaxCharacters == 0 ||
        CountPresent() - std::ssize(prefs.HomeScreenCharacters) >= prefs.HomeScreenMaxCharacters)
        return nullptr;
    std::vector<Shared<Character>> away = _accountManager->UserAccount()->UnlockedCharacters();
    std::erase_if(away, [&](auto& character) { return _spawningUnitDataIds.contains(character->UnitDataID); });
    return ListUtility::GetRandom(away);
}

void HomeStateSceneScript::OnHomeStatePreferencesUpdate() {
    if (!_hasInit)
        return;
    // Goes through a copy, so that a despawn during the loop can't upset it.
    for (const Ref<MacroUnitAI>& character : std::vector(Characters()))
        KeepOrDespawn(*character);
    for (const PetData* pet : OwnedPets())
        if (IsChosen(pet->_guid))
            Start(SpawnPet(pet));
    for (const Shared<Character>& character : _accountManager->UserAccount()->UnlockedCharacters())
        if (IsChosen(character->UnitDataID))
            Start(SpawnCharacter(character, {.SpawnOnScreen = true, .OverrideLifetime = FOREVER}));
    UpdateNameTags();
}

/// Who is chosen stays for good, and who no longer is goes at once. A visitor keeps his time, unless none is welcome.
void HomeStateSceneScript::KeepOrDespawn(MacroUnitAI& character) {
    const UnitData* unit = character.Unit()->UnitData;
    // A pet is chosen by the pet's own id and not by that of its unit, so the unit has to be
    // traced back to an owned pet.
    auto isThisOnesChoice = [&](const PetData* pet) { return pet->_uniData.Data() == unit && IsChosen(pet->_guid); };
    // A lifetime above the unit's own marks somebody who was chosen before. If the unit's is 60, a
    // visitor at 60 stays, while one at FOREVER goes.
    if (IsChosen(unit->_guid) || std::ranges::any_of(OwnedPets(), isThisOnesChoice))
        character.SetLifeTime(FOREVER);
    else if (character.LifeTime() > unit->_homesScreenAI->_totalLifetime ||
             _accountManager->UserPrefs()->HomeScreenMaxCharacters == 0)
        DespawnCharacter(&character);
}
