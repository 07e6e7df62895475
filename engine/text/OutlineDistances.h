#pragma once

#include <cstdint>
#include <vector>

namespace Engine {

/// The picture of a letter: how much of each pixel it covers, row by row, with `pitch` bytes from one to the next.
struct LetterPicture {
    const std::uint8_t* cover;
    int width, height, pitch;
};

/// How far each pixel lies from the letter's outline: 128 is the outline itself, more is inside, and what is `spread`
/// pixels away is as far as can be. The result is larger by `spread` on each side.
std::vector<std::uint8_t> OutlineDistances(const LetterPicture& letter, int spread);

} // namespace Engine
