#pragma once

#include "base/Result.h"
#include "engine/drawing/Texture.h"

#include <memory>
#include <string>

namespace Engine {

/// A PNG or JPEG file, or what was read from one; the first one takes pictures in blocks, too. `place` names it in
/// errors. One with a longer side is refused before it is unpacked.
Base::Result<std::shared_ptr<Texture>> LoadPicture(const std::string& path);
Base::Result<std::shared_ptr<Texture>> ReadPicture(std::string_view bytes, const std::string& place,
                                                   int longestSide = Texture::LargestSide);
/// To be read, not drawn: colours are not multiplied by their alpha, so pixels that nobody sees keep what they hold.
Base::Result<std::shared_ptr<Texture>> ReadPictureAsStored(std::string_view bytes, const std::string& place,
                                                           int longestSide = Texture::LargestSide);

std::string ToPng(const Texture& picture);
/// Without its alpha.
std::string ToJpeg(const Texture& picture);

} // namespace Engine
