#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"

struct WorldData;

/// A world in the map's list: its number or name, its stars and its bosses.
class WorldSelectionListItem : public Component {
    OBJECT(WorldSelectionListItem, Component)
public:
    Signal<WorldSelectionListItem*> OnSelected;

    /// `index` counts from 1.
    void Init(const ::WorldData* world, int index);
    void SetSelected(bool value);
    void TurnOnBadge(bool turnOn);
    const ::WorldData* WorldData() const { return _worldData; }
    /// "5/12"
    static std::string StarsText(const ::WorldData* world);

protected:
    void OnCreated() override;

private:
    void BossImagesSetUp();

    Ref<Image> _bossImageRight, _bossImageLeft, _worldSelectionBG;
    Ref<Object> _selection;
    Ref<Text> _starTotals, _worldName, _worldNumber, _modName;
    Ref<Button> _button;
    Optional<Object> _badgeObject;
    Ref<Animator> _animator;

    const ::WorldData* _worldData = nullptr;
};
