#pragma once
#include "battle_hud/speech/FancySpeechBubble.h"
#include "combat/units/TargetRef.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class TemplatePoolManager;

/// Keeps speech bubbles over the heads of those who speak.
class SpeechBubblePanel : public Panel {
    OBJECT(SpeechBubblePanel, Panel)
public:
    void Init() override;

    /// It goes after `maxDuration` seconds of game time, or with its source.
    void SpawnBubble(TargetRef source, std::string text, float maxDuration);
    void ClearAll();
    /// Whether one reaches into that place of the canvas.
    bool IsAnyIn(const Rect& place) const;

protected:
    void OnLateFrame() override;

private:
    struct ActiveSpeechBubble {
        Ref<FancySpeechBubble> Bubble;
        TargetRef Anchor;
        float SpawnTime = 0, Duration = 0;
    };
    Rect FreeArea() const;
    void UpdatePosition(const ActiveSpeechBubble& active) const;

    TemplateOf<FancySpeechBubble> _speechBubblePrefab;
    Ref<Widget> _content, _contentPositionRestriction;

    std::vector<ActiveSpeechBubble> _activeBubbles;
    TemplatePoolManager* _poolManager = nullptr;
};
