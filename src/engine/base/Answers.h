#pragma once

namespace Tasks {

/// Between two frames: what has been answered goes on, but nothing that waits for a frame, a time or a condition.
/// False if there was nothing.
bool RunAnswered();

}  // namespace Tasks
