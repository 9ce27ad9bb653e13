/*
 * Runs the characters of a scene from arrival to departure. A timer in OnFrame asks the derived
 * class for a visitor, SpawnCharacter looks up its records, SpawnUnit waits for the model and
 * Place makes a walking unit of it. Departures go through DespawnCharacter, whether signalled by
 * the character or forced by DespawnAll. Init has to run first, as SpawnUnit refuses everybody
 * until then. Because a load can outlast a despawn or a hidden scene, the state is checked again
 * once the model is there.
 */
#include "meta/yard/MacroUnitManagerBaseScript.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/ClientStaticDataManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/LocatorSet.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "meta/yard/NametagPanel.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "ui/UIManager.h"

FIELDS(MacroUnitManagerBaseScript, _unitLocatorSet)

void MacroUnitManagerBaseScript::Init() {
    _hasInit = true;
    ServiceLocator::Populate(_accountManager, _staticDataManager);
    _unitLocatorSet->Init(true);
    BattleTime::Begin();  // they walk by it, too
}

void MacroUnitManagerBaseScript::EnableScript() {
    SetEnabled(true);
    _nameTagPanel = ServiceLocator::Get<UIManager>()->Open<NametagPanel>();
    _nameTagPanel->SetCamera();
    for (const Ref<MacroUnitAI>& character : _characters)
        character->SetEnabled(true);
    // Those who stayed while the script was off lost their tags in DisableScript and get them back
    // here.
    UpdateNameTags();
}

void MacroUnitManagerBaseScript::DisableScript() {
    SetEnabled(false);
    // The member is emptied first, so ShowsNameTags is false from here on and somebody placed
    // while the scene is hidden gets no tag.
    if (Ref<NametagPanel> panel = std::exchange(_nameTagPanel, {}))
        panel->ClearAll();
    ServiceLocator::Get<SpeechBubbleManager>()->EndCurrentConversation();
    for (const Ref<MacroUnitAI>& character : _characters)
        character->SetEnabled(false);
}

void MacroUnitManagerBaseScript::OnExit() {
    // Cleared first, so that SpawnUnit refuses newcomers during the teardown. Loads already under
    // way are turned away by DespawnAll.
    _hasInit = false;
    DisableScript();
    DespawnAll();
    BattleTime::Restart();
}

void MacroUnitManagerBaseScript::OnFrame() {
    if (!_hasInit || (_spawnTimer += Time::Delta()) <= SPAWN_TIME)
        return;
    // Starts again from zero even if nobody is found, so the next look is a full SPAWN_TIME away.
    _spawnTimer = 0;
    if (Shared<Character> visitor = GetRandomUnspawnedCharacter())
        Start(SpawnCharacter(visitor, {}));
}

bool MacroUnitManagerBaseScript::ShowsNameTags() const {
    return _nameTagPanel && _accountManager->UserPrefs()->HomeScreenShowNameTags;
}

void MacroUnitManagerBaseScript::UpdateNameTags() {
    if (!_nameTagPanel)
        return;
    // Tags are handed out only when the panel has none, so repeated calls don't give anybody a
    // second one.
    if (!ShowsNameTags())
        _nameTagPanel->ClearAll();
    else if (_nameTagPanel->ActiveNameTagCount() == 0)
        for (const Ref<MacroUnitAI>& character : _characters)
            SpawnNameTag(character->Unit());
}

void MacroUnitManagerBaseScript::SpawnNameTag(Unit* unit) {
    _nameTagPanel->SpawnNametag(unit, NametagPanel::NametagType::Normal, nullptr, _labels[unit->UnitData->_guid]);
}

MacroUnitAI* MacroUnitManagerBaseScript::GetMacroUnit(std::string_view unitDataId) const {
    auto found =
        std::ranges::find_if(_characters, [&](auto& character) { return character->Unit()->UnitData->_guid == unitDataId; });
    return found == _characters.end() ? nullptr : found->Get();
}

Task<bool> MacroUnitManagerBaseScript::SpawnCharacter(Shared<Character> character, Arrival arrival) {
    const UnitData* unitDef = _staticDataManager->Get<UnitData>(character->UnitDataID);
    if (!unitDef)
        co_return false;
    co_return co_await SpawnUnit(unitDef, CharacterUtils::GetCurrentEquippedSkin(character.get()), std::move(arrival));
}

Task<bool> MacroUnitManagerBaseScript::SpawnUnit(const UnitData* unitDef, const SkinData* skinData, Arrival arrival) {
    const std::string& id = unitDef->_guid;
    // Somebody still loading isn't in _characters yet, so both have to be asked to keep the same
    // unit from coming twice. The reference `id` is used again after the load, so unitDef must
    // stay valid until then.
    if (!_hasInit || IsDestroyed() || GetMacroUnit(id) || _loadingUnitDataIds.contains(id))
        co_return false;
    _spawningUnitDataIds.insert(id);
    Locator* start = arrival.SpawnOnLocator.Get();
    if (!start && !_unitLocatorSet->TryGetRandomLocator(ENTRANCE, Random::Default().Next(0, INT_MAX), start)) {
        Log::Error("failed to find entrance locator");
        co_return false;
    }
    const Vec3 position = start->Position();
    // Remembers how often everybody was sent away. If it is 3 here and DespawnAll makes it 4
    // during the load, the model is dropped and the id released.
    const int despawnings = _despawnings;

    _loadingUnitDataIds.insert(id);
    Ref<Object> figure;
    Ref<MacroUnitAI> character;
    try {
        std::string model = co_await AssetReferenceUtility::LoadTemplate(skinData ? skinData->_skinAsset : unitDef->_modelAsset);
        if (despawnings == _despawnings && !IsDestroyed()) {
            figure = Templates::Instantiate(model, nullptr);
            figure->SetPosition(position);
            character = Place(*figure, unitDef, arrival);
        } else
            _spawningUnitDataIds.erase(id);
    } catch (const std::exception& error) {
        Log::Error(error);
        if (figure)
            figure->Destroy();
    }
    // Erased before OnSpawned, so that CountPresent, called from there, counts the newcomer once
    // and not also as loading.
    _loadingUnitDataIds.erase(id);
    if (character)
        OnSpawned(*character);
    co_return bool(character);
}

MacroUnitAI* MacroUnitManagerBaseScript::Place(Object& figure, const UnitData* unitDef, const Arrival& arrival) {
    figure.SetName(unitDef->_name);
    // Multiplies the template's own scale: 1.2 with an arrival scale of 0.5 gives 0.6.
    figure.SetLocalScale(figure.Local().Scale * arrival.Scale);
    auto* unit = figure.GetOrAdd<Unit>();
    unit->Init(unitDef, true, 1, 1, _staticDataManager->Globals()->_homeScreenAIStrategy);
    unit->UnitMaterialController()->SetXRayEffect(false);
    unit->StateMachine->ChangeToSearching();

    auto* character = figure.GetOrAdd<MacroUnitAI>();
    character->Initialize(unit, _unitLocatorSet.Get(), GetValidLocatorIds());
    character->OnReadyToDespawn.AddListener(this, &MacroUnitManagerBaseScript::DespawnCharacter);
    if (arrival.SpawnOnScreen)
        character->WarpToIdleState(arrival.SpawnOnLocator.Get());
    if (arrival.OverrideLifetime)
        character->SetLifeTime(*arrival.OverrideLifetime);
    // If the load ends while the script is off, the character waits, disabled, for EnableScript.
    character->SetEnabled(ActiveAndEnabled());
    // Has to be set before SpawnNameTag reads it, and replaces the label of an earlier stay.
    _labels[unitDef->_guid] = arrival.OverrideLabel;
    if (ShowsNameTags())
        SpawnNameTag(unit);
    // Comes last, so an exception further up leaves no entry for the figure that SpawnUnit then
    // destroys.
    _characters.emplace_back(character);
    return character;
}

void MacroUnitManagerBaseScript::DespawnCharacter(MacroUnitAI* character) {
    Unit* unit = character->Unit();
    if (_nameTagPanel)
        _nameTagPanel->RemoveNameTag(unit);
    std::erase(_characters, Ref(character));
    _spawningUnitDataIds.erase(unit->UnitData->_guid);
    unit->Clear();
    character->Destroy();
}

void MacroUnitManagerBaseScript::DespawnAll() {
    // Those still loading aren't in the list below; the raised count is what stops them in
    // SpawnUnit.
    _despawnings++;
    while (!_characters.empty())
        DespawnCharacter(&*_characters.back());
}

Task<> MacroUnitManagerBaseScript::RespawnCharacter(Shared<Character> character) {
    MacroUnitAI* present = GetMacroUnit(character->UnitDataID);
    if (!present)
        co_return;
    // The spot is read before the old figure goes, and that one has to go first because SpawnUnit
    // refuses a unit that is present.
    Arrival arrival{.SpawnOnScreen = true, .SpawnOnLocator = present->CurrentLocator()};
    DespawnCharacter(present);
    co_await SpawnCharacter(std::move(character), std::move(arrival));
}
