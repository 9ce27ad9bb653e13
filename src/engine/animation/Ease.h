#pragma once

enum class Ease { Linear, In, Out, InOut, ExponentialIn, Back };

/// The share of the way at a share of the time, both from 0 to 1. `Back` goes a little too far first.
float Eased(Ease ease, float share);
