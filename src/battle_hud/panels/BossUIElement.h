#pragma once
#include "engine/base/OrderedMap.h"
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"

class Buff;
class BuffChiclet;
class TemplatePoolManager;
class Unit;
class UnitState;

/// A main boss's bar: his health in layers, with a pip for each full one, his cast, and his buffs. Empty, it is hidden.
class BossUIElement : public Component {
    OBJECT(BossUIElement, Component)
public:
    void Init(::Unit* boss);
    void ClearUnitData();
    /// Nobody while it is empty.
    ::Unit* Unit() const;

protected:
    void OnFrame() override;

private:
    void ShowHealth(int current, int max);
    void ShowCast(const std::string* abilityName);
    void OnBossStateChange(UnitState* prevState, UnitState* currentState);
    void OnBuffAdded(std::shared_ptr<Buff> buff);
    void OnBuffRefreshed(std::shared_ptr<Buff> buff);
    void OnBuffRemoved(std::shared_ptr<Buff> buff);
    void ClearBuffs();
    void Release(BuffChiclet& chiclet);
    void UpdateElementVisual();

    Optional<Image> _elementIcon;
    Optional<Object> _elementGroup;
    AssetReference _elementMagicSprite, _elementPhysicalSprite;
    Ref<Slider> _healthBarFill, _castBarFill;
    Optional<Slider> _healthBarFillBottom, _healthBarFillTop;
    Ref<Text> _healthBarLabel, _castBarLabel;
    int _mulltibarHPChunk = 0;  // hit points in a layer; 0 for one plain bar
    Ref<Object> _castBarGroup, _buffBarContent, _debuffBarContent;
    TemplateOf<BuffChiclet> _buffChicletPrefab;
    std::vector<Ref<Object>> _hpPips;

    Ref<::Unit> _unit;
    TemplatePoolManager* _prefabPoolManager = nullptr;
    OrderedMap<const Buff*, Ref<BuffChiclet>> _chicletLookup;
    std::optional<std::pair<int, int>> _shownHealth;
};
