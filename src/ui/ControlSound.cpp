/*
 * Plays the clip as a UI sound, or nothing when there is no AudioManager.
 */
#include "ui/ControlSound.h"
#include "assets/AudioManager.h"
#include "core/ServiceLocator.h"

void PlayControlSound(const AssetReference& clip) {
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUI(clip);
}
