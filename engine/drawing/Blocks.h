#pragma once

#include "base/Result.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Texture;

/// Pixels as graphics chips take them: in blocks of 6 x 6, each packed into 16 bytes.
struct Blocks {
    static constexpr int Side = 6;

    int width, height; // in pixels
    std::string bytes;
};
Blocks ToBlocks(const std::vector<std::uint8_t>& rgba, int width, int height);
std::vector<std::uint8_t> ToRgba(const Blocks& blocks);
/// What unpacks them stays for the next ones, with much memory, until it is not needed for a while.
void ForgetUnpackers();
/// For who will need one soon: it is made beside the game.
void MakeUnpackerAhead();

/// A file with a picture in steps: each half as large as the one before, down to a single pixel, so that it looks well
/// when it is drawn small.
std::string ToBlocksFile(const Texture& picture);
/// Whether the picture would give the same file again.
bool IsBlocksFileOf(const std::string& path, const Texture& picture);

/// Reads only how large it is. Main memory gets no pixels: the device reads them when the picture is first drawn.
Base::Result<std::shared_ptr<Texture>> OpenBlocksFile(const std::string& path);
/// The first steps of a picture that was opened, or all.
Base::Result<std::vector<Blocks>> ReadBlocks(const Texture& picture, int most = 99);

/// A part of any picture as one of its own, with pixels that can be read and changed.
std::shared_ptr<Texture> ReadPart(const Texture& picture, int x, int y, int width, int height);

} // namespace Engine
