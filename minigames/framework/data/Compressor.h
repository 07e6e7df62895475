#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace QuonMinigames {

/// Three planes of a picture, each from left to right, column by column.
using ColorPlanes = std::array<std::vector<std::uint8_t>, 3>;

/// Pictures by their waves: what is small and hardly seen is left out. Width and height are multiples of 64, and
/// whoever unpacks has to know them.
namespace Compressor {

std::vector<std::uint8_t> Compress(const ColorPlanes& planes, int width, int height);
/// Throws when the data is damaged.
ColorPlanes Decompress(const std::vector<std::uint8_t>& packed, int width, int height);

} // namespace Compressor

} // namespace QuonMinigames
