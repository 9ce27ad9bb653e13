#pragma once
#include "engine/canvas/Controls.h"

struct PetData;

/// A pet. One that the player hasn't got lies under a paw.
class TavernbookPetCard : public Component {
    OBJECT(TavernbookPetCard, Component)
public:
    Signal<const ::PetData*> OnTapped;

    void Init(const ::PetData* pet);

protected:
    void OnCreated() override;

private:
    static bool SetPetCollectBadge(const ::PetData* pet);

    Ref<Object> _newTag, _displayedTag, _unownedGroup, _badge;
    Ref<Text> _nameText;
    Ref<Button> _button;
    Ref<Image> _icon;

    const ::PetData* _pet = nullptr;
};
