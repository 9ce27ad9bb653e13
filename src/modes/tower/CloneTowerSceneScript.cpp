/*
 * Drives the tower in the home scene: the camera, the look of the floors, the figures on them and
 * the signs beside them. Init collects the floors and leaves the tower off; TurnOn takes hold of
 * the panel and reopens it, and TurnOff lets go of it. When the panel focuses a floor, the floor
 * states are read from its signs, the figures are placed and the aim target moves, and the late
 * frames bring the camera after it. Figures load in tasks that compare a request counter after
 * waiting, so an outdated one isn't shown.
 */
#include "modes/tower/CloneTowerSceneScript.h"
#include "account/PlayerAccount.h"
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/CanvasUtility.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Pattern.h"
#include "model/abilities/BuffData.h"
#include "model/account/CloneTowerInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/units/UnitData.h"
#include "modes/tower/CloneTowerFloorItem.h"
#include "modes/tower/CloneTowerFloorScript.h"
#include "modes/tower/CloneTowerPanel.h"
#include "ui/Reopen.h"

FIELDS(CloneTowerSceneScript, CloneTowerCamera, _enableOnActivate, _cameraAimTarget, _characterPreviewParent,
       _enemyPreviewParents, _animation, _maxCameraY)

static constexpr int CAMERA_PRIORITY = 10;
static constexpr float CLIMBS_PER_SECOND = 4, MOST_METRES_PER_SECOND = 16, ENTRANCE_METRES = 2, SIGNS_MARGIN = 16;

void CloneTowerSceneScript::Init() {
    for (CloneTowerFloorScript* floor : Owner().GetAllInChildren<CloneTowerFloorScript>(true))
        _floors.push_back(floor);
    // The sorted position must match the panel's list, because floor i and sign i are paired by
    // index from here on.
    std::ranges::stable_sort(_floors, {}, [](const Ref<CloneTowerFloorScript>& floor) { return floor->FloorNumber; });
    // Taken from how the scene was laid out, before anything moves; the camera later keeps this
    // distance from its target.
    _cameraOffset = CloneTowerCamera->Owner().Position() - _cameraAimTarget->Position();
    _initialized = true;
    _enableOnActivate->SetActive(false);
    SetEnabled(false);
    Start(LoadEnemyMaterial());
}

/// What its first buff that has one makes them look like. Without it, or when it can't be loaded, they keep their own look.
Task<> CloneTowerSceneScript::LoadEnemyMaterial() {
    for (const BuffData* buff : Records().Get<EvilCloneTowerGlobalsData>()->_baseEnemyBuffs) {
        if (!buff->_meshFx || !AssetReferenceUtility::IsValidKey(buff->_meshFx->MaterialOverride))
            continue;
        const AssetReference material = buff->_meshFx->MaterialOverride;
        try {
            co_await ServiceLocator::Get<AssetManager>()->PreloadAsync(material, AssetManager::TAG_HOME);
            _enemyMaterial = Content::Loaded<MaterialProperties>(material);
        } catch (const std::exception& error) {
            Log::Error(error);
        }
        // Only the first buff with a usable material counts. If loading it fails, no other is
        // tried.
        break;
    }
    // Set after a failure too, and when there is no such material; otherwise ShowEnemy would wait
    // on for it.
    _isMaterialReady = true;
}

void CloneTowerSceneScript::TurnOn() {
    if (!_initialized)
        return Log::Error("Has not initialized yet!");
    _panel = ServiceLocator::Get<UIManager>()->Get<CloneTowerPanel>();
    _enableOnActivate->SetActive(true);
    SetEnabled(true);
    CloneTowerCamera->_priority = CAMERA_PRIORITY;
    _hasFocus = false;
    // Comes last, because opening the panel leads to FoucsFloor, which needs _panel and the
    // cleared _hasFocus.
    Reopen(*_panel);
}

void CloneTowerSceneScript::TurnOff(bool canBreadcrumb) {
    if (!_panel)
        return;
    CloneTowerCamera->_priority = 0;
    // Also forgets the skin and battle shown, so the next TurnOn builds the figures anew, and it
    // outdates loads still under way.
    ClearUnits();
    _enableOnActivate->SetActive(false);
    SetEnabled(false);
    // _panel is emptied before the panel closes, so a TurnOff called from its closing returns at
    // the top.
    std::exchange(_panel, {})->Close(canBreadcrumb);
}

void CloneTowerSceneScript::ClearUnits() {
    SetCharacter(nullptr);
    SetEnemies(nullptr);
}

void CloneTowerSceneScript::FoucsFloor(int floorIndex) {
    UpdateFloorStates();
    // The scene's floors count from 0, unlike the numbers in the battle info.
    auto isMeant = [floorIndex](const Ref<CloneTowerFloorScript>& floor) { return floor->FloorNumber == floorIndex; };
    const auto floor = std::ranges::find_if(_floors, isMeant);
    if (floor == _floors.end())
        return Log::Error("Failed to find floor {0}", floorIndex);
    _cameraAimTarget->SetPosition((*floor)->CameraLocator->Position());
    // The first focus after TurnOn puts the camera 2 metres below its goal, so that it rises into
    // place. Later ones move only the target and leave the way there to MoveCamera.
    if (!std::exchange(_hasFocus, true))
        CloneTowerCamera->Owner().SetPosition(_cameraAimTarget->Position() + _cameraOffset - Vec3(0, ENTRANCE_METRES, 0));
}

void CloneTowerSceneScript::UpdateFloorStates() {
    if (!_panel)
        return;
    const auto& items = _panel->ListItems();
    size_t stage = 0;  // once all are won, he looks back from the first
    for (size_t i = 0; i < items.size(); i++) {
        if (i >= _floors.size()) {
            Log::Error("missing floor data for floor {0}", i);
            continue;
        }
        const CloneTowerFloorItem& item = *items[i];
        if (item.IsCurrentBattle())
            stage = i;
        // The same order of precedence as the colours of the signs, so that floor and sign agree.
        item.IsCurrentBattle()   ? _floors[i]->SetStateActive()
        : item.BattleCompleted() ? _floors[i]->SetStateCompleted()
        : item.HasEverBeaten()   ? _floors[i]->SetStateIncomplete()
                                 : _floors[i]->SetStateLocked();
    }
    PlaceUnits(*_floors.at(stage));
    SetCharacter(GetPlayerUnit());
    // When all floors are won, stage is still 0 but that floor isn't current, so the hero stands
    // there without enemies.
    SetEnemies(!items.empty() && items[stage]->IsCurrentBattle() ? items[stage]->Data() : nullptr);
}

void CloneTowerSceneScript::PlaceUnits(const CloneTowerFloorScript& floor) {
    auto stand = [](Object& parent, const Object& locator) {
        parent.SetPosition(locator.Position());
        parent.SetRotation(locator.Rotation());
    };
    stand(*_characterPreviewParent, *floor.PlayerCharacterLocator);
    // Squads beyond the places that the floor or the scene provides aren't moved.
    for (size_t i = 0; i < std::min(_enemyPreviewParents.size(), floor.EnemyCharacterLocators.size()); i++)
        stand(*_enemyPreviewParents[i], *floor.EnemyCharacterLocators[i]);
}

/// The hero of the lowest level looks into the mirror.
const SkinData* CloneTowerSceneScript::GetPlayerUnit() const {
    const auto heroes = PlayerAccount().UnlockedCharacters();
    // Of equals the first is taken: with levels 12, 7 and 7 it is the first 7. Without heroes
    // there is no figure.
    const auto lowest = std::ranges::min_element(heroes, {}, [](const auto& hero) { return hero->CurrentLevel; });
    return lowest == heroes.end() ? nullptr : CharacterUtils::GetCurrentEquippedSkin(lowest->get());
}

void CloneTowerSceneScript::SetCharacter(const SkinData* skinData) {
    // Each focus of a floor comes through here, so the same skin must not be loaded again.
    if (skinData == _characterSkinData)
        return;
    _characterSkinData = skinData;
    _characterRequests++;
    _characterPreviewParent->DestroyChildren();
    if (skinData)
        Start(ShowCharacter());
}

void CloneTowerSceneScript::SetEnemies(Shared<CloneTowerBattleInfo> battleInfo) {
    if (battleInfo == _currentBattle)
        return;
    _currentBattle = std::move(battleInfo);
    _enemyRequests++;
    for (const Ref<Object>& parent : _enemyPreviewParents)
        parent->DestroyChildren();
    if (_currentBattle)
        for (size_t squad = 0; squad < std::min(_currentBattle->EnemySquads.size(), _enemyPreviewParents.size()); squad++)
            Start(ShowEnemy(squad));
}

Task<> CloneTowerSceneScript::ShowCharacter() {
    // Remembered before the wait. If skin A is request 1 and B becomes request 2 while A still
    // loads, A's task finds 1 against 2 and places nothing.
    const int request = _characterRequests;
    const std::string model = co_await AssetReferenceUtility::LoadTemplate(_characterSkinData->_skinAsset);
    if (!IsDestroyed() && request == _characterRequests)
        Templates::Instantiate(model, _characterPreviewParent.Get())->SetLocalPosition(Vec3(0));
}

/// As small or great as the floor makes them.
static float ScaleOn(int floorNumber) {
    const CloneTowerFloorData* floor = CloneTowerUtility::GetFloorData(Records().Get<EvilCloneTowerGlobalsData>(), floorNumber);
    if (floor && !floor->_additionalEnemyBuffs.empty())
        for (const StatModifier& modifier : floor->_additionalEnemyBuffs.front()->_statModifiers)
            if (modifier.StatType == StatType::Scale)
                return modifier.Value;
    return 1;
}

/// The first of a squad stands for all.
Task<> CloneTowerSceneScript::ShowEnemy(size_t squad) {
    const int request = _enemyRequests;
    const auto& units = _currentBattle->EnemySquads[squad]._unitList;
    const UnitData* unit = units.empty() ? nullptr : units.front()._unit.Data();
    if (!unit)
        co_return;
    const std::string model = co_await AssetReferenceUtility::LoadTemplate(unit->_modelAsset);
    // The model may be ready before the material. The wait also ends when the scene is destroyed,
    // so the task doesn't hang.
    co_await Until([this] { return IsDestroyed() || _isMaterialReady; });
    if (IsDestroyed() || request != _enemyRequests)
        co_return;
    Object& figure = *Templates::Instantiate(model, _enemyPreviewParents[squad].Get());
    figure.SetLocalPosition(Vec3(0));
    // Multiplies the model's own scale: 2 on a floor with 0.5 gives 1. The battle is still the one
    // asked for, since the counter hasn't changed.
    figure.SetLocalScale(figure.Local().Scale * ScaleOn(_currentBattle->FloorNumber));
    if (_enemyMaterial)
        for (Renderer* renderer : figure.GetAllInChildren<Renderer>())
            if (!renderer->IsParticles())
                renderer->Material = _enemyMaterial;
}

void CloneTowerSceneScript::OnLateFrame() {
    if (_panel) {
        // The camera moves first, so the signs are hung by where it stands in this frame.
        MoveCamera(Time::UnscaledDelta());
        HangSigns();
    }
    // The camera's height picks the moment of the animation: at 30 of a _maxCameraY of 60 it is
    // sampled at 0.5.
    _animation->Sample(CloneTowerCamera->Owner().LocalPosition().y / _maxCameraY);
}

void CloneTowerSceneScript::MoveCamera(float seconds) {
    Object& camera = CloneTowerCamera->Owner();
    const Vec3 way = _cameraAimTarget->Position() + _cameraOffset - camera.Position();
    const float distance = glm::length(way);
    // Covers a share of the way that depends on the time passed and not on the frame rate, up to a
    // top speed. From 10 metres away, a frame of 0.1 seconds would cover about 3.3 but is held to
    // 1.6; from 1 metre it covers about 0.33.
    const float step = std::min(distance * (1 - std::exp(-CLIMBS_PER_SECOND * seconds)), MOST_METRES_PER_SECOND * seconds);
    // At the goal the distance is 0, and dividing by it would spoil the position.
    if (distance > 0)
        camera.SetPosition(camera.Position() + way * (step / distance));
}

void CloneTowerSceneScript::HangSigns() const {
    const Canvas& canvas = ServiceLocator::Get<UIManager>()->RootCanvas();
    const Vec2 middle = Vec2(canvas.Place().Width, canvas.Place().Height) / 2.f;
    const auto& items = _panel->ListItems();
    for (size_t i = 0; i < std::min(items.size(), _floors.size()); i++) {
        auto* sign = items[i]->Owner().Get<Widget>();
        Vec2 ledge = CanvasUtility::WorldToCanvas(canvas, _floors[i]->UIFloorLocator->Position(), *CloneTowerCamera);
        ledge.x = std::max(ledge.x, sign->Place().Width / 2 + SIGNS_MARGIN);  // on a narrow screen the ledge lies beyond its edge
        // The motion is measured from the canvas middle with y turned round. On a canvas of 1000
        // by 600, a ledge at (400, 200) gives (-100, 100).
        sign->SetMotion(1, 1, (ledge - middle) * Vec2(1, -1));
    }
}
