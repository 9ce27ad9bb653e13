#pragma once
#include "engine/scene/Component.h"

/// A scene beside the game, where who makes content draws emblems. It comes with the content's sources, never with the game.
class EmblemWorkshop : public Component {
    OBJECT(EmblemWorkshop, Component)
public:
    static bool IsOpen();
    static void SetIsOpen(bool open);

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    Ref<Object> _screen;
};
