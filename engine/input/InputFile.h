#pragma once

#include "base/Math.h"
#include "base/Result.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Input;

/// What a finger does, frame by frame, written down in a text:
///
///     # presses the button and draws it to the left
///     frame 30 down 560 1800
///     frame 35 move 300 1800
///     frame 40 up
///
/// Positions are pixels from the upper left corner, as they are read off a saved frame.
class InputFile {
public:
    static Base::Result<InputFile> Read(std::string_view text, const std::string& place);

    /// Reports what happens in this frame; to be called before the frame runs, for one after the other.
    void Play(std::int64_t frame, Input& input, Base::Vector2 screenSize);

    std::int64_t LastFrame() const { return steps.empty() ? 0 : steps.back().frame; }

private:
    enum class Act : std::uint8_t { Down, Move, Up };
    struct Step {
        std::int64_t frame;
        Act act;
        Base::Vector2 position;
    };

    std::vector<Step> steps;
    std::size_t next = 0;
};

} // namespace Engine
