#include "combat/visuals/UnitVisuals.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AutoKillParticleSystem.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/TemplatePoolManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitGroundCircle.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Ground.h"
#include "engine/content/Content.h"
#include "engine/render/Figure.h"
#include "engine/render/Line.h"
#include "model/abilities/BuffData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

static constexpr float LINE_LIFT = 0.08f;  // metres: at the ground's height half of a line would lie in it
static constexpr float TARGET_LINE_SECONDS = 1;
static const Color CLEAR{0, 0, 0, 0};

static Object* TakeFromPool(const AssetReference& asset, Object* parent = nullptr) {
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(asset);
    if (!pattern)
        return nullptr;
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    return pools->IsIntialized() ? pools->Retrieve(*pattern, parent) : nullptr;
}

/// Unless it has one. Answers whether it has one now.
static bool TakeLine(Ref<Line>& line, const AssetReference& asset) {
    if (Object* object = line ? nullptr : TakeFromPool(asset)) {
        line = object->Get<Line>();
        line->SetPoints({});
    }
    return bool(line);
}

static void ReturnLine(Ref<Line>& line) {
    if (line)
        ServiceLocator::Get<TemplatePoolManager>()->Release(&line->Owner());
    line = nullptr;
}

void UnitVisuals::LayLine(Line& line, Vec3 from, Vec3 to, float groundHeight) {
    line.SetEnds(AtHeight(from, groundHeight + LINE_LIFT), AtHeight(to, groundHeight + LINE_LIFT));
}

UnitVisuals::UnitVisuals(Unit& unit)
    : _unit(unit)
    , _globals(*ServiceLocator::Get<ClientStaticDataManager>()->Globals()->_combatGlobals) {
    if (Figure* figure = unit.Owner().Get<Figure>(); figure && !unit._audioClips.empty())
        figure->OnCue.AddListener(&unit, [&unit](const std::string& cue) { unit.Visuals->PlayAudio(cue); });
}

void UnitVisuals::Clear() {
    _animateTargetLine.Stop();
    if (_groundCircle)
        _groundCircle->Owner().Destroy();
    for (Ref<Line>* line : {&_targetLine, &_movePreviewDestLine, &_movePathLine})
        ReturnLine(*line);
}

void UnitVisuals::CreateGroundCircle() {
    const AssetReference& asset = _unit.PlayerControlled ? _globals._allyGroundCircle : _globals._enemyGroundCircle;
    if (const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(asset))
        _groundCircle = pattern->Instantiate(nullptr)->Get<UnitGroundCircle>();
    ResizeGroundCircle();
}

void UnitVisuals::ResizeGroundCircle() {
    if (_groundCircle)
        _groundCircle->Init(_unit.Radius());
}

UnitGroundCircle* UnitVisuals::GroundCircle() const { return _groundCircle.Get(); }

void UnitVisuals::UpdateGroundCircleRotation() {
    if (!_groundCircle)
        return;
    Object& circle = _groundCircle->Owner();
    const Vec3 position = _unit.Position();
    const Unit* target = _unit.StrategyDriver->CurrentFocusAttackableTarget();
    circle.SetLocal({AtHeight(position, _unit.GroundPosition.y), Facing(target ? target->Position() - position : _unit.Forward()),
                     circle.Local().Scale});
}

void UnitVisuals::HighlightGroundCircle(bool enable) {
    if (_groundCircle)
        _groundCircle->EnableHighlight(enable);
}

void UnitVisuals::UpdateThreatVisual(int rank) {
    if (_groundCircle)
        _groundCircle->SetAggroRank(rank);
}

/// A corpse that stays keeps a dim ring.
void UnitVisuals::ShowGroundCircle(bool alive) {
    if (!_groundCircle)
        return;
    if (_unit.UnitData->_dontRemoveOnDeath)
        _groundCircle->SetIsActive(alive);
    else
        _groundCircle->Owner().SetActive(alive);
}

void UnitVisuals::SetBlowoutColor(const Color& color) const { _unit.UnitMaterialController()->SetBlowoutColor(color); }

void UnitVisuals::EnableSelectionFX(bool enable) {
    _isInUnitSelection = enable;
    if (enable)
        SetBlowoutColor(_unit.PlayerControlled ? _globals._allyTargetingSelectionColor : _globals._enemyTargetingSelectionColor);
    else if (!_unit.IsAlive())
        SetBlowoutColor(_globals._deathColor);
    else
        SetBlowoutColor(_isInSquadSelection ? _globals._allySelectionColor : GetDefaultBlowoutColor());
}

void UnitVisuals::EnableSquadSelectionFX(bool enable) {
    _isInSquadSelection = enable;
    SetBlowoutColor(enable ? _globals._allySelectionColor : GetDefaultBlowoutColor());
    UnitMaterialController& materials = *_unit.UnitMaterialController();
    if (enable)
        materials.SetRendererOutline(_globals._allySelectionOutlineColor, _globals._allySelectionLineThickness);
    else
        materials.ResetRendererOutline();
    const GroundPositionFocus* goal = enable && _unit.Squad() ? _unit.Squad()->FocusAs<GroundPositionFocus>() : nullptr;
    if (goal && TakeLine(_movePathLine, _globals._unitMoveLinePrefab))
        LayLine(*_movePathLine, _unit.Position(), goal->Position(), 0);
    else
        ReturnLine(_movePathLine);
}

void UnitVisuals::EnablePreviewLineFx(bool enable) {
    if (enable)
        TakeLine(_movePreviewDestLine, _globals._unitSelectionLinePrefab);
    else
        ReturnLine(_movePreviewDestLine);
}

void UnitVisuals::SetPreviewLineData(Vec3 position, const Gradient& gradient) {
    if (!_movePreviewDestLine)
        return;
    LayLine(*_movePreviewDestLine, _unit.Position(), position, _unit.GroundPosition.y);
    _movePreviewDestLine->_colors = gradient;
}

void UnitVisuals::OnFocusAttackableTargetChanged() {
    if (_unit.IsDestroyed() || !_unit.ActiveAndEnabled())
        return;
    _animateTargetLine.Stop();
    if (TakeLine(_targetLine,
                 _unit.PlayerControlled ? _globals._unitAttackTargetLinePrefab : _globals._enemyAttackTargetLinePrefab))
        _animateTargetLine = _unit.StartRoutine(AnimateTargetLine());
}

Task<> UnitVisuals::AnimateTargetLine() {
    const Curve& growth = _unit.PlayerControlled ? _globals._targetingLineAnimation : _globals._enemyTargetingLineAnimation;
    float elapsed = 0;
    while (_targetLine && _unit.IsAlive() && (elapsed < TARGET_LINE_SECONDS || _unit._showTargetLine)) {
        Unit* target = _unit.StrategyDriver->CurrentFocusAttackableTarget();
        if (!target)
            break;
        elapsed += Time::Delta();
        const float share = _unit._showTargetLine ? 1 : std::min(elapsed / TARGET_LINE_SECONDS, 1.f);
        LayLine(*_targetLine, _unit.Position(), glm::mix(_unit.Position(), target->Position(), growth.Evaluate(share)), 0);
        if (share >= 1 && !_unit._showTargetLine && target->PlayerControlled)
            target->Visuals->ShowMark(_globals._enemySelectionFocusPrefab);
        co_await NextFrame();
    }
    ReturnLine(_targetLine);
}

static Object* ShowOnce(const AssetReference& effect, Object* parent) {
    Object* instance = TakeFromPool(effect, parent);
    if (instance)
        instance->GetOrAdd<AutoKillParticleSystem>()->IsPooled = true;
    return instance;
}

void UnitVisuals::ShowMark(const AssetReference& effect) const {
    if (Object* mark = ShowOnce(effect, &_unit.Owner()))
        mark->SetLocal({.Scale = _unit.Radius() / _unit.Owner().Local().Scale});
}

void UnitVisuals::ShowMarkAt(const AssetReference& effect, Vec3 position) {
    if (Object* mark = ShowOnce(effect, nullptr))
        mark->SetPosition(position);
}

static std::shared_ptr<MaterialProperties> MaterialOf(const MeshFx& fx, const BuffData& buff) {
    if (Content::StateOf(fx.MaterialOverride) == AssetState::NotLoaded)
        Log::Error("material override FX for buff " + buff._guid + " has not been preloaded");
    return Content::Loaded<MaterialProperties>(fx.MaterialOverride);
}

void UnitVisuals::UpdateMeshFx() {
    std::optional<Color> outline;
    std::shared_ptr<MaterialProperties> material;
    for (const auto& buff : _unit.Buffs->Buffs()) {
        const MeshFx* fx = buff->GetMaterialOverrideFx();
        if (fx && fx->MeshFX == MeshFXType::OutlineColor)
            outline = fx->Color;
        else if (fx && fx->MeshFX == MeshFXType::MaterialOverride)
            material = MaterialOf(*fx, *buff->Data());
    }
    if (!_isInUnitSelection && !_isInSquadSelection)
        SetBlowoutColor(GetDefaultBlowoutColor());
    UnitMaterialController& materials = *_unit.UnitMaterialController();
    if (material)
        materials.OverrideMaterials(material);
    else
        materials.ClearOverrideMaterials();
    if (outline)
        materials.SetDefaultOutlineColor(*outline);
}

Color UnitVisuals::GetDefaultBlowoutColor() const {
    Color color = CLEAR;
    for (const auto& buff : _unit.Buffs->Buffs())
        if (const MeshFx* fx = buff->GetColorOverrideFx())
            color = fx->Color;
    return color;
}

void UnitVisuals::ShowDeath() {
    if (const Color& own = _unit.UnitData->_overrideDeathColor; own.a > 0)
        SetBlowoutColor(own);
    else if (!_unit.IsMainBoss())
        SetBlowoutColor(_globals._deathColor);
    ShowGroundCircle(false);
    const Pattern* pattern = _unit.PlayerControlled ? nullptr : AssetReferenceUtility::LoadedTemplate(_globals._enemyKillFX);
    if (!pattern)
        return;
    pattern->Instantiate(nullptr, [&](Object& fx) {
        fx.SetLocal({.Position = _unit.CenterOfMass(), .Scale = Vec3(_unit.Radius())});
        fx.GetOrAdd<AutoKillParticleSystem>();
    });
}

void UnitVisuals::ShowResurrection() {
    SetBlowoutColor(CLEAR);
    ShowGroundCircle(true);
}

void UnitVisuals::PlayAudio(const std::string& audioId) const {
    auto* source = _unit.Owner().Get<AudioSource>();
    if (!source)
        return Log::Error("Attempted to play audio for unit " + _unit.Owner().Name() + " but no audio source found.");
    if (const AssetReference* clip = _unit._audioClips.Find(audioId)) {
        source->_clip = *clip;
        source->Play();
    }
}
