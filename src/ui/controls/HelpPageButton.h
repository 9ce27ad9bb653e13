#pragma once
#include "engine/scene/Component.h"

/// Lets the button on its object open one of the help texts of the static data.
class HelpPageButton : public Component {
    OBJECT(HelpPageButton, Component)
public:
    void SetHelpId(std::string id) { _helpId = std::move(id); }

protected:
    void OnStarted() override;

private:
    void OnClick();

    std::string _helpId;
};
