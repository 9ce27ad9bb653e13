#pragma once
#include "engine/base/Task.h"

class GlTexture;

/// Pictures from the web, PNG or JPEG.
namespace WebPicture {

/// Nothing for one that doesn't come, is too large or can't be read.
Task<std::shared_ptr<GlTexture>> Fetch(std::string url);

}  // namespace WebPicture
