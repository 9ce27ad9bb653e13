#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Controls.h"

class FancySpeechBubble;
class Image;
class Text;
struct Character;

/// One of those who roll for a piece of gear: grey until his die lies, and in colour if he has won.
class NeedOrGreedCharacter : public Component {
    OBJECT(NeedOrGreedCharacter, Component)
public:
    void SetUpCharacter(const Character& character, int dieRoll, bool winner);
    /// Throws the die anew, or with `end` lets it lie.
    void ResetAnimation(bool end);

protected:
    void OnFrame() override;

private:
    void TurnOnWinningChr();

    Ref<Image> _characterIcon;
    Ref<Text> _dieNumber;
    Ref<Object> _dieGlow;
    Ref<FancySpeechBubble> _speechBubble;
    std::vector<Ref<Text>> _winSpeechBubbleText;  // never shown themselves
    Ref<Animator> _animator;

    bool _winner = false, _turnedOn = false;
};
