#include "ui/controls/ControlSound.h"
#include "assets/AudioManager.h"
#include "services/ServiceLocator.h"

void PlayControlSound(const AssetReference& clip) {
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUI(clip);
}
