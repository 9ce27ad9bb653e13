/*
 * Shows a player's title as text with a colour gradient on a background. The overload of SetTitle
 * that takes an id looks up the record and passes it to the other, which picks the title's own
 * looks or the defaults for Show.
 */
#include "meta/PlayerTitle.h"
#include "assets/ClientStaticDataManager.h"
#include "core/ServiceLocator.h"
#include "meta/rules/ProfileTitleData.h"

FIELDS(PlayerTitle, _titleText, _background, _defaultBackground, _defaultGradient, _showNullBanner)

/// The text with a colour tag before each letter.
static std::string Shaded(std::string_view text, const Color& left, const Color& right) {
    std::string tagged;
    for (size_t at = 0; at < text.size(); at++) {
        // In UTF-8 the later bytes of a letter have the form 10xxxxxx, so no tag ends up inside a
        // letter. The colour follows the byte position: the four letters of "Hero" get 0, 1/3, 2/3
        // and 1. Position 0 is handled apart, or a text of one byte would divide by zero.
        bool beginsLetter = (text[at] & 0xC0) != 0x80;
        if (beginsLetter)
            tagged += Format("<color={0}>", Mix(left, right, at ? float(at) / float(text.size() - 1) : 0).ToText());
        tagged += text[at];
    }
    return tagged;
}

void PlayerTitle::SetTitle(const std::string& titleId) {
    SetTitle(titleId.empty() ? nullptr : ServiceLocator::Get<ClientStaticDataManager>()->Get<ProfileTitleData>(titleId));
}

void PlayerTitle::SetTitle(const ProfileTitleData* titleData) {
    SetActive(titleData || _showNullBanner);
    if (titleData)
        Show(titleData->_displayText, titleData->_frameAsset, titleData->_textColor);
    else
        Show("No Title", _defaultBackground, _defaultGradient);
}

void PlayerTitle::Show(std::string_view text, const AssetReference& background, const Gradient& colors) {
    _background->SetSprite(background.HasPath() ? background : _defaultBackground);
    _titleText->SetText(Shaded(text, colors.Evaluate(0), colors.Evaluate(1)));
}
