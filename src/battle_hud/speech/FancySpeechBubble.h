#pragma once
#include "engine/base/AssetReference.h"
#include "engine/canvas/Text.h"

/// A line that somebody says. Touches go through it.
class FancySpeechBubble : public Component {
    OBJECT(FancySpeechBubble, Component)
public:
    /// And makes its sound.
    void Set(std::string text);
    /// Of what one sees, as last laid out.
    Vec2 Size() const;
    const Rect& Place() const { return bubbleBackground->Place(); }
    /// Moves the tail that far to the right of the middle, as far as the bubble reaches.
    void PointAt(float offset);

protected:
    void OnCreated() override;

private:
    Ref<Text> _label;
    Ref<Widget> bubbleBackground, _tail;
    AssetReference _audioClip;
};
