#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterChiclet;
struct Character;

/// Shows the experience and the shards that each of some characters has earned.
class XPEarnedPanel : public Panel {
    OBJECT(XPEarnedPanel, Panel)
public:
    void Init() override;
    void Init(const std::vector<Shared<Character>>& characters, int individualXPEarned, int shardsEarned);
    /// Each has grown since he was like this.
    void Init(const std::vector<Shared<Character>>& before);

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    TemplateOf<Widget> _chicletRowTemplate;
    TemplateOf<CharacterChiclet> _chicletPrefab;
    Ref<Object> _rosterContent;
    Ref<Button> _continueButton;
};
