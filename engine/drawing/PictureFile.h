#pragma once

#include "base/Result.h"

#include <memory>
#include <string>

namespace Engine {

class Texture;

/// A PNG or JPEG file, or what was read from one. `place` names it in errors.
Base::Result<std::shared_ptr<Texture>> LoadPicture(const std::string& path);
Base::Result<std::shared_ptr<Texture>> ReadPicture(std::string_view bytes, const std::string& place);

std::string ToPng(const Texture& picture);
/// Without its alpha.
std::string ToJpeg(const Texture& picture);

} // namespace Engine
