#include "alliance/raid_map/AllianceMapRaidNode.h"
#include "alliance/raid_map/AllianceRaidRestrictionSignPost.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/MathUtility.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/cameras/VirtualCamera.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

FIELDS(AllianceMapRaidNode, NodeSelectedCamera, UIAnchor, PathsParent, PathPrefab, PathCompletedPrefab, UnitAnchor, NodeId,
       ActiveParent, InProgressParent, LockedParent, CompletedParent, Renderers, CompletedLineColor, LockedLineColor,
       ActiveLineColor, RaidusForLine, ActiveModifiers, RestrictionPosts)

static constexpr int SELECTED_PRIORITY = 50;
static constexpr float FACTION_SCALE = 0.5f;

void AllianceMapRaidNode::Init(const AllianceRaidBattleNodeData* raidNodeData, AllianceRaidSceneScript* raidSceneScript) {
    _raidNodeData = raidNodeData;
    _raidSceneScript = raidSceneScript;
    _lastState.reset();
}

void AllianceMapRaidNode::Redraw() {
    const AllianceRaidNodeInfo* info = _raidSceneScript ? _raidSceneScript->FindInfo(_raidNodeData) : nullptr;
    if (!info)
        return;
    const auto& modifiers = _raidNodeData->_encounterModifiers;
    for (size_t i = 0; i < ActiveModifiers.size(); i++)
        ActiveModifiers[i]->SetActive(i < modifiers.size() &&
                                      AllianceRaidUtility::IsEncounterModifierActive(modifiers[i], _raidSceneScript->RaidInfo()));
    if (_lastState == info->State)
        return;
    _lastState = info->State;
    ShowState();
    ShowPreviewUnit();
    RefreshPaths();
    ShowRestrictions();
}

void AllianceMapRaidNode::ShowState() {
    using enum AllianceRaidNodeState;
    const std::pair<AllianceRaidNodeState, const Optional<Object>*> looks[] = {{NotAvailable, &LockedParent},
                                                                               {Available, &ActiveParent},
                                                                               {BattleInProgress, &InProgressParent},
                                                                               {Completed, &CompletedParent}};
    for (auto& [state, look] : looks)
        if (*look)
            (*look)->SetActive(state == _lastState);
    for (const Ref<Renderer>& renderer : Renderers)
        renderer->Properties.Set(MaterialProperty::_Desaturate, _lastState == Completed ? 1.f : 0.f);
}

/// Of the battle's first requirement: the class, by one who is of it, and the factions.
void AllianceMapRaidNode::ShowRestrictions() {
    std::vector<std::pair<AssetReference, float>> signs;
    const BattleData* battle = _raidNodeData->_battle;
    const CharacterRequirementData* requirement =
        battle && battle->_useCharacterRestrictions ? ClientCharacterUtility::FirstCharacterRequirement(battle) : nullptr;
    if (requirement) {
        if (const ClassData* kind = requirement->_classRestriction)
            if (const auto units = ClientCharacterUtility::GetUnitDataFromClass(kind); !units.empty())
                signs.emplace_back(units.front()->_halfbodyIcon, 1.f);
        for (const FactionData* faction : requirement->_factionRestrictions)
            if (faction)
                signs.emplace_back(faction->_iconAsset, FACTION_SCALE);
    }
    for (size_t i = 0; i < RestrictionPosts.size(); i++) {
        RestrictionPosts[i]->Owner().SetActive(i < signs.size());
        if (i < signs.size())
            RestrictionPosts[i]->Init(signs[i].first, _lastState != AllianceRaidNodeState::Completed, signs[i].second);
    }
}

// Its roads.

Color AllianceMapRaidNode::GetNodeColor() const {
    switch (_lastState.value_or(AllianceRaidNodeState::NotAvailable)) {
    case AllianceRaidNodeState::Available:
    case AllianceRaidNodeState::BattleInProgress: return ActiveLineColor;
    case AllianceRaidNodeState::Completed: return CompletedLineColor;
    default: return LockedLineColor;
    }
}

void AllianceMapRaidNode::RefreshPaths() {
    PathsParent->DestroyChildren();
    const Color color = GetNodeColor();
    for (const AllianceRaidBattleNodeData* exit : _raidNodeData->_exitNodes) {
        const AllianceMapRaidNode* next = _raidSceneScript->FindNode(exit);
        if (!next)
            continue;
        const auto& pattern = _lastState == AllianceRaidNodeState::Completed ? PathCompletedPrefab : PathPrefab;
        const auto [start, end] = PathBetween(PathsParent->Position(), next->PathsParent->Position());
        const Ref<Line> path = pattern.Instantiate(PathsParent.Get());
        path->SetEnds(start, end);
        path->SetColors(color, color);
    }
}

/// From ring to ring. The heights stay.
std::pair<Vec3, Vec3> AllianceMapRaidNode::PathBetween(Vec3 start, Vec3 end) const {
    if (RaidusForLine <= 0)
        return {start, end};
    const Vec2 from(start.x, start.z), to(end.x, end.z);
    Vec2 nearStart, nearEnd, behind;
    const int starts = MathUtility::FindLineCircleIntersections(from.x, from.y, RaidusForLine, from, to, nearStart, behind);
    const int ends = MathUtility::FindLineCircleIntersections(to.x, to.y, RaidusForLine, to, from, nearEnd, behind);
    if (starts == 0 || ends == 0) {
        Log::Error("something went wrong in circle math: start: {0} end: {1}", starts, ends);
        return {start, end};
    }
    return {{nearStart.x, start.y, nearStart.y}, {nearEnd.x, end.y, nearEnd.y}};
}

// Who waits there.

void AllianceMapRaidNode::ShowPreviewUnit() {
    const UnitData* kind = _raidNodeData->_showEnemyUnit;
    if (kind != _previewKind) {
        if (Object* before = std::exchange(_previewUnit, {}).Get())
            before->Destroy();
        _previewKind = kind;
        if (const Pattern* model = kind ? AssetReferenceUtility::LoadedTemplate(kind->_modelAsset) : nullptr) {
            Object& figure = *model->Instantiate(UnitAnchor.Get());
            if (_raidNodeData->_enemyUnitScaleMultiplier > 0)
                figure.SetLocalScale(figure.Local().Scale * _raidNodeData->_enemyUnitScaleMultiplier);
            _previewUnit = &figure;
        }
    }
    if (!_previewUnit || _lastState != AllianceRaidNodeState::Completed)
        return;
    auto* materials = _previewUnit->GetOrAdd<UnitMaterialController>();
    materials->InitRenders();
    materials->SetDesaturated(1);
    _previewUnit->GetOrAdd<UnitAnimationController>()->SetIsDead(true);
}

void AllianceMapRaidNode::SetSelected(bool on) {
    if (!NodeSelectedCamera)
        return;
    NodeSelectedCamera->_priority = on ? SELECTED_PRIORITY : 0;
    NodeSelectedCamera->Owner().SetActive(on);
}
