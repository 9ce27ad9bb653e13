#pragma once

/// Who has its turn first in a frame: what a component's FramePhase() answers.
struct FrameOrder {
    enum { State, Battle, Others = 100 };
};
