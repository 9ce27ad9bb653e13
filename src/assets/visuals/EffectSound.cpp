/*
 * Plays its clip each time that it is enabled, and stays silent when there is no AudioManager.
 */
#include "assets/visuals/EffectSound.h"
#include "assets/AudioManager.h"
#include "services/ServiceLocator.h"

FIELDS(EffectSound, _clip, _ofEnemy)

void EffectSound::OnEnabled() {
    if (auto* audio = ServiceLocator::Get<AudioManager>())
        audio->PlayEffect(_clip, _ofEnemy);
}
