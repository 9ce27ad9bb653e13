#pragma once

class Animator;

/// All clips of the animator that are on jump to this second, or to their ends. The cues of that second are still raised, those
/// on the way aren't.
void SeekClips(Animator& animator, float seconds);
