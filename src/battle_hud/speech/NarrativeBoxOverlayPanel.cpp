/*
 * Puts a story line's message and portrait into the panel's text and image.
 */
#include "battle_hud/speech/NarrativeBoxOverlayPanel.h"
#include "model/story/StoryDialogChatData.h"

FIELDS(NarrativeBoxOverlayPanel, _text, _icon)

void NarrativeBoxOverlayPanel::ShowBubble(const StoryDialogChatData& data) {
    _text->SetText(data._message);
    _icon->SetSprite(data._portraitId);
}
