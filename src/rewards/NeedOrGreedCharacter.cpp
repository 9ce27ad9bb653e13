/*
 * Shows one roller with his number, and lights him up once the intro has run out if he has won.
 * SetUpCharacter puts him back to grey, and OnFrame then watches the animation.
 */
#include "rewards/NeedOrGreedCharacter.h"
#include "battle_hud/speech/FancySpeechBubble.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/ListUtility.h"
#include "model/units/UnitData.h"

FIELDS(NeedOrGreedCharacter, _characterIcon, _dieNumber, _dieGlow, _speechBubble, _winSpeechBubbleText, _animator)

void NeedOrGreedCharacter::SetUpCharacter(const Character& character, int dieRoll, bool winner) {
    _dieNumber->SetText(NumberText(dieRoll));
    _characterIcon->SetSprite(CharacterUtils::GetUnitData(&character)->_halfbodyIcon);
    _characterIcon->SetGrey(1);
    _dieGlow->SetActive(false);
    _speechBubble->SetActive(false);
    _winner = winner;
    _turnedOn = false;
}

void NeedOrGreedCharacter::ResetAnimation(bool end) {
    // Starting at 1 puts the intro at its end, so a skipped winner lights up through the same
    // check in OnFrame.
    if (_animator->ActiveAndEnabled())
        _animator->Play("intro", end ? 1 : 0);
}

void NeedOrGreedCharacter::OnFrame() {
    // The flag lets this happen once per setup; otherwise a new speech would be picked every
    // frame.
    if (_winner && !_turnedOn && _animator->NormalizedTime() >= 1)
        TurnOnWinningChr();
}

void NeedOrGreedCharacter::TurnOnWinningChr() {
    _turnedOn = true;
    _dieGlow->SetActive(true);
    _speechBubble->SetActive(true);
    _speechBubble->Set(ListUtility::TakeRandom(std::as_const(_winSpeechBubbleText), Random::Cosmetic())->Value());
    _characterIcon->SetGrey(0);
}
