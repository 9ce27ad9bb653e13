#pragma once
#include "engine/scene/Component.h"

class Buff;
class BuffChiclet;
class CharacterChiclet;
class ImageFillHelper;
class Text;
class Unit;

/// A card for one hero in a battle: health, mana, one chiclet for each kind of buff, and his active ability.
class UnitStatusOverlay : public Component {
    OBJECT(UnitStatusOverlay, Component)
public:
    void SetUnit(::Unit* unit);
    void Clear();
    ::Unit* Unit() const;

private:
    void OnHpChanged();
    void OnMpChanged();
    void ShowDeath();
    void OnBuffAdded(std::shared_ptr<Buff> buff);
    void OnBuffRefreshed(std::shared_ptr<Buff> buff);
    void OnBuffRemoved(std::shared_ptr<Buff> buff);
    bool Shows(const Buff& buff) const;

    Ref<Object> _deathGroup, _activeAblityDisabled;
    Ref<ImageFillHelper> _healthBar, _manaBar;
    Ref<CharacterChiclet> _characterChicklet;
    std::vector<Ref<BuffChiclet>> _buffs;
    Optional<Text> _activeAbilityName, _activeAbilityDescription;

    Ref<::Unit> _unit;
};
