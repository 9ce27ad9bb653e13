/*
 * Declares the state and the steps behind the battle's overhead markers. Three maps tie squads,
 * hazards and units to their overlays, with a register and a deregister function for squads and
 * for hazards, and added and removed handlers for units. The overlays are made from the templates
 * held here, with a pool manager at hand. Placement works on one overlay at a time, and the
 * overlap test is a static function of two overlays and a position.
 */
#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AbstractPlumbobOverlay;
class BattleInputManager;
class Camera;
class EncounterManager;
class Hazard;
class HazardManager;
class HazardPlumbobOverlay;
class HpBarPlumbob;
class PlayerPlumbobOverlay;
class Squad;
class SquadPlumbobOverlay;
class TemplatePoolManager;
class Unit;
class UnitManager;

/// Keeps a health bar over every unit but the main bosses, and a marker over every squad and hazard that can be chosen. Markers
/// stay on the screen, and out of one another's way.
class PlumbobPanel : public Panel {
    OBJECT(PlumbobPanel, Panel)
public:
    void Init() override;

    /// Nothing for an enemy's.
    PlayerPlumbobOverlay* GetSquadPlumbob(const Squad* squad) const;
    HpBarPlumbob* GetHpBar(Unit* unit) const;
    /// How far `otherPlumbob` pushes one that would stand at `selfPos`.
    static std::optional<Vec2> GetOverlapCorrectionVector(const AbstractPlumbobOverlay& plumbob,
                                                          const AbstractPlumbobOverlay& otherPlumbob, Vec2 selfPos);

protected:
    void OnOpen() override;
    void OnLateFrame() override;

private:
    void RegisterListeners();
    void OnUnitAdded(Unit* unit);
    void OnUnitRemoved(Unit* unit);
    bool NeedsMarker(Squad& squad) const;
    void RegisterSquad(std::shared_ptr<Squad> squad);
    void DeregisterSquad(std::shared_ptr<Squad> squad);
    void RegisterHazard(std::shared_ptr<Hazard> hazard);
    void DeregisterHazard(std::shared_ptr<Hazard> hazard);
    void ClearAllSquadPlumbobs();
    void ClearAllHazardPlumbobs();
    // Typed by its pattern, so squad, hazard and health bar templates share one function, and the
    // caller gets the matching Ref without a cast.
    template <class Overlay> Ref<Overlay> Take(const TemplateOf<Overlay>& pattern);
    void Release(const Ref<AbstractPlumbobOverlay>& plumbob);

    void OnSquadSelected(FocusRef interactable);
    float GetScaleFactor(const SquadPlumbobOverlay& plumbob) const;
    void UpdatePlumbob(AbstractPlumbobOverlay& plumbob, const Camera* camera);
    // Const, so it moves nothing itself: the caller has to apply the position that it returns.
    Vec2 OutOfTheWay(const AbstractPlumbobOverlay& plumbob, Vec2 position) const;

    Ref<Widget> _content, _contentSizeRestriction;
    TemplateOf<SquadPlumbobOverlay> _plumbobPrefab, _enemyPlumbobPrefab;
    TemplateOf<HpBarPlumbob> _hpBarPrefab, _hpBarEnemyPrefab;
    TemplateOf<HazardPlumbobOverlay> _hazardPlumbobPrefab;

    TemplatePoolManager* _prefabPoolManager = nullptr;
    UnitManager* _unitManager = nullptr;
    BattleInputManager* _battleInputManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    HazardManager* _hazardManager = nullptr;
    // The key is a bare address and owns nothing. What holds the squad is the marker, through its
    // shared_ptr, until OnReturnToPool drops it; an entry that outlived that could be left with a
    // dangling key.
    OrderedMap<const ICombatInteractable*, Ref<SquadPlumbobOverlay>> _squadPlumbobs;
    OrderedMap<const ICombatInteractable*, Ref<HazardPlumbobOverlay>> _hazardPlumbobs;
    OrderedMap<Ref<Unit>, Ref<HpBarPlumbob>> _hpPlumbobs;
    int _sortPriorityFactory = 0;
};
