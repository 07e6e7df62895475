#pragma once

#include "base/Result.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Texture;

/// Pixels in a compressed format (ASTC) that graphics chips can draw from: blocks of 6 x 6 pixels, each in 16 bytes.
struct Blocks {
    static constexpr int Side = 6;

    int width, height; // pixels
    std::string bytes;
};
Blocks ToBlocks(const std::vector<std::uint8_t>& rgba, int width, int height);
std::vector<std::uint8_t> ToRgba(const Blocks& blocks);
/// Frees the decoders, which need much memory. They are kept for the next picture otherwise.
void FreeDecoders();
/// Makes a decoder on another thread, for code that will need one soon.
void MakeDecoderAhead();

/// Returns the content of a file with the picture and all its mipmaps.
std::string ToBlocksFile(const Texture& picture);
/// True if ToBlocksFile() would write the same file again.
bool IsBlocksFileOf(const std::string& path, const Texture& picture);

/// Opens a file that ToBlocksFile() has made, but reads only the size of the picture. The texture has no pixels in main
/// memory: the graphics device reads them from the file when the texture is first drawn.
Base::Result<std::shared_ptr<Texture>> OpenBlocksFile(const std::string& path);
/// Reads the pixels of a texture from OpenBlocksFile(): the picture and its mipmaps, the largest first, at most
/// `maxLevels` altogether.
Base::Result<std::vector<Blocks>> ReadBlocks(const Texture& picture, int maxLevels = 99);

/// Returns a part of a texture as a new one, whose pixels can be read and changed. Not for a texture that was drawn
/// into (Texture::Format::Target).
std::shared_ptr<Texture> ReadPart(const Texture& picture, int x, int y, int width, int height);

} // namespace Engine
