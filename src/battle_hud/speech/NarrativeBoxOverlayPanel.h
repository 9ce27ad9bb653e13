#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

struct StoryDialogChatData;

/// One line of the story over the scene, with the portrait of who says it.
class NarrativeBoxOverlayPanel : public Panel {
    OBJECT(NarrativeBoxOverlayPanel, Panel)
public:
    void ShowBubble(const StoryDialogChatData& data);

private:
    Ref<Text> _text;
    Ref<Image> _icon;
};
