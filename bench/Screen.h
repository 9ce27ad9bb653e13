#pragma once

/// Of the one window that all benchmarks share: what is on the graphics card lasts no longer than its context.
inline constexpr int WIDTH = 1344, HEIGHT = 756;
