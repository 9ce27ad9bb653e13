/*
 * Plays its source once at the start, with its own volume and, if set, its own clip.
 */
#include "battle/cinematics/OrcBossGrowl.h"

FIELDS(OrcBossGrowl, audioSource, clip, volume)

void OrcBossGrowl::OnStarted() {
    if (clip.HasPath())
        audioSource->_clip = clip;
    audioSource->_volume = volume;
    audioSource->Play();
}
