#include "battle_hud/NarrativeBoxOverlayPanel.h"
#include "core/rules/StoryDialogChatData.h"

FIELDS(NarrativeBoxOverlayPanel, _text, _icon)

void NarrativeBoxOverlayPanel::ShowBubble(const StoryDialogChatData& data) {
    _text->SetText(data._message);
    _icon->SetSprite(data._portraitId);
}
