#pragma once
#include "engine/render/Picture.h"
#include <optional>

struct AVFrame;
struct SwsContext;

/// A decoded frame in colour, stretched to that size. `scaler` is kept for the next one. Nothing for a form that isn't known.
std::optional<Picture> PictureOf(const AVFrame& frame, int width, int height, SwsContext*& scaler);
