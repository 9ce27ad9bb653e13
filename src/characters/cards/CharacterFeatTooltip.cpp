/*
 * Shows an achievement's texts and the player's progress in a box above a card, until the close
 * button hides it. Init fills the box and ShowOver then places it, in that order, as its size is
 * measured there.
 */
#include "characters/cards/CharacterFeatTooltip.h"
#include "account/PlayerAccount.h"
#include "engine/canvas/Canvas.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"

FIELDS(CharacterFeatTooltip, _box, _title, _description, _progressText, _progressSlider, _closeButton)

void CharacterFeatTooltip::OnCreated() {
    _closeButton->OnClick.AddListener(this, [this] { SetActive(false); });
}

void CharacterFeatTooltip::Init(const AchievementData* achievement) {
    int progress = 0, target = 0;
    AchievementUtility::AchievementReady(PlayerAccount(), achievement, &progress, &target);
    _title->SetText(achievement->_title);
    _description->SetText(achievement->_description);
    _progressSlider->SetRange(0, float(target));
    _progressSlider->SetValue(float(progress));
    _progressText->SetText(Format("{0}/{1}", progress, target));
}

void CharacterFeatTooltip::ShowOver(const Widget& card) {
    // Turned on and laid out first, so that the places read below are current.
    SetActive(true);
    Canvas::Screen().LayoutNow();
    const Rect &room = Owner().Get<Widget>()->Place(), &box = _box->Place();
    // Centred over the card but kept inside the room: in a room from 0 to 400, a box of 100 over a
    // card centred at 20 begins at 0, not -30.
    const float left = std::clamp(card.Place().Center().x - box.Width / 2, room.X, room.X + room.Width - box.Width);
    const float top = std::max(room.Y, card.Place().Y - box.Height);
    _box->SetOffset(Vec2(left - room.X, top - room.Y));
}
