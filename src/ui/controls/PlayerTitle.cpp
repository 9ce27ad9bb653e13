/*
 * Shows a title's text, frame and colours on a banner. A record that isn't a title becomes null in
 * the cast, and null hides the banner or shows the defaults, depending on _showNullBanner.
 */
#include "ui/controls/PlayerTitle.h"
#include "model/account/ProfileTitleData.h"
#include "model/data/Records.h"

FIELDS(PlayerTitle, _titleText, _background, _defaultBackground, _defaultGradient, _showNullBanner)

/// Another player's client may have sent any text.
void PlayerTitle::SetTitle(const std::string& titleId) {
    SetTitle(dynamic_cast<const ProfileTitleData*>(Records().Get<StaticData>(titleId, true)));
}

void PlayerTitle::SetTitle(const ProfileTitleData* titleData) {
    SetActive(titleData || _showNullBanner);
    if (titleData)
        Show(titleData->_displayText, titleData->_frameAsset, titleData->_textColor);
    else
        Show("No Title", _defaultBackground, _defaultGradient);
}

void PlayerTitle::Show(std::string_view text, const AssetReference& background, const Gradient& colors) {
    // A title without a frame path still gets a background.
    _background->SetSprite(background.HasPath() ? background : _defaultBackground);
    // Only the two ends of the gradient count; colours between them don't show.
    const Color left = colors.Evaluate(0), right = colors.Evaluate(1);
    _titleText->SetText(std::string(text));
    _titleText->SetGradient(CornerInks{{left, left}, {right, right}});
}
