#include "ui/controls/ControlSound.h"
#include "assets/AudioManager.h"
#include "core/services/ServiceLocator.h"

void PlayControlSound(const AssetReference& clip) {
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUI(clip);
}
