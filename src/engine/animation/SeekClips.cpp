/*
 * Samples the animator's clips that don't loop just before the given second, so that the next step
 * of a playing one still passes a cue at exactly that second.
 */
#include "engine/animation/SeekClips.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Object.h"
#include <cmath>

void SeekClips(Animator& animator, float seconds) {
    for (const Ref<Animated>& element : animator._animated)
        if (auto* player = element ? element->Owner().Get<ClipPlayer>() : nullptr; player && !player->Played().Loops)
            player->Sample(std::nextafter(seconds, 0.f));
}
