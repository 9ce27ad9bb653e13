#pragma once
#include "engine/canvas/Controls.h"

struct FactionData;

/// A faction's cloth: its sign, and how many of its members have joined.
class TavernBookFactionCard : public Component {
    OBJECT(TavernBookFactionCard, Component)
public:
    Signal<const FactionData*> OnPressed;

    void InitFactionButton(const FactionData* faction, int userTotalOwnedCharacters, int memberCount);
    void TurnOnBadge(bool isOn) { _factionAchievementBadge->SetActive(isOn); }

protected:
    void OnCreated() override;

private:
    Ref<Text> _title, _factionTotalOwned;
    Ref<Button> _button;
    Ref<Image> _factionIcon;
    Ref<Object> _factionAchievementBadge;

    const FactionData* _factionData = nullptr;
};
