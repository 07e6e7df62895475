#pragma once

#include "base/Result.h"
#include "engine/drawing/Texture.h"

#include <memory>
#include <string>

namespace Engine {

/// Read a PNG or JPEG picture from a file, or from the content of one. LoadPicture() also reads files with pixels in
/// blocks. `name` is what errors call the picture. Pictures with a side longer than `longestSide` are refused before
/// they are unpacked.
Base::Result<std::shared_ptr<Texture>> LoadPicture(const std::string& path);
Base::Result<std::shared_ptr<Texture>> ReadPicture(std::string_view bytes, const std::string& name,
                                                   int longestSide = Texture::LargestSide);
/// For pictures that are read as data, not drawn: colours are not multiplied by alpha, so invisible pixels keep their
/// values.
Base::Result<std::shared_ptr<Texture>> ReadPictureAsStored(std::string_view bytes, const std::string& name,
                                                           int longestSide = Texture::LargestSide);

std::string ToPng(const Texture& picture);
/// Drops the alpha.
std::string ToJpeg(const Texture& picture);

} // namespace Engine
