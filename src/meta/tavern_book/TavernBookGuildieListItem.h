#pragma once
#include "engine/canvas/Controls.h"

struct UnitData;

/// A member of a faction, grey until he has joined.
class TavernBookGuildieListItem : public Component {
    OBJECT(TavernBookGuildieListItem, Component)
public:
    Signal<const UnitData*> OnPressed;

    void InitGuildyCard(const UnitData* character, bool isUnlocked);

protected:
    void OnCreated() override;

private:
    Ref<Text> _guildyName;
    Ref<Button> _button;
    Ref<Image> _halfbodyIcon;

    const UnitData* _guildyData = nullptr;
};
