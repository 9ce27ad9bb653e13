#pragma once
#include "engine/base/Curve.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

struct ProfileTitleData;

/// The banner with the title that a player has chosen.
class PlayerTitle : public Component {
    OBJECT(PlayerTitle, Component)
public:
    void SetTitle(const std::string& titleId);
    void SetTitle(const ProfileTitleData* titleData);

private:
    void Show(std::string_view text, const AssetReference& background, const Gradient& colors);

    Ref<Text> _titleText;
    Ref<Image> _background;
    AssetReference _defaultBackground;
    Gradient _defaultGradient;
    bool _showNullBanner = false;  // for a player without a title
};
