#pragma once
#include "engine/canvas/Controls.h"

struct TutorialData;

/// A story or a help text that can be read again. A story that wasn't told yet keeps its name to itself.
class TavernBookTutorialStoryListItem : public Component {
    OBJECT(TavernBookTutorialStoryListItem, Component)
public:
    /// One of the two.
    void InitTutorialStoryListItem(const TutorialData* tutorial, const std::string& helpBoxID);
    void Redraw() { InitTutorialStoryListItem(_story, _helpBoxID); }
    bool IsUnlocked() const;

protected:
    void OnCreated() override;

private:
    void OpenStory();

    Ref<Button> _button;
    Ref<Text> _title;
    Ref<Object> _known, _unknown;

    const TutorialData* _story = nullptr;
    std::string _helpBoxID;
};
