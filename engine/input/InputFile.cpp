/*
 * Turns a text script into the touches of a single finger. Read() checks the whole text and
 * returns either the steps, ordered by frame, or the first fault with its line number. Play()
 * walks the steps with a cursor that only moves forward, so each step is reported once.
 */
#include "engine/input/InputFile.h"

#include "engine/input/Input.h"

#include <sstream>

namespace Engine {

Base::Result<InputFile> InputFile::Read(std::string_view text, const std::string& place) {
    InputFile file;
    std::istringstream lines{std::string(text)};
    // Kept between lines, because an `up` has no position of its own and takes the last one.
    Base::Vector2 position;
    bool isDown = false;
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream words(line.substr(0, line.find('#')));
        std::string first, act, rest;
        if (!(words >> first)) continue;
        const auto fault = [&](const char* what) {
            return Base::Error{what, place + ", line " + std::to_string(number)};
        };
        Step step{};
        if (first != "frame" || !(words >> step.frame >> act)) return fault("a line reads: frame 30 down 200 400");
        if (step.frame < 1 || step.frame < file.LastFrame()) return fault("frames count from 1 and never go back");
        if (act == "down" || act == "move") {
            if (!(words >> position.x >> position.y)) return fault("a position is missing");
            step.act = act == "down" ? Act::Down : Act::Move;
        } else if (act == "up") {
            step.act = Act::Up;
        } else {
            return fault("a finger can go down, move and up");
        }
        if (words >> rest) return fault("there is too much on the line");
        // Catches both faults at once: a `down` while the finger is down, and a `move` or `up`
        // while it is not.
        if (isDown == (step.act == Act::Down))
            return fault(isDown ? "the finger is down already" : "the finger is not down");
        isDown = step.act != Act::Up;
        step.position = position;
        file.steps.push_back(step);
    }
    return file;
}

void InputFile::Play(std::int64_t frame, Input& input, Base::Vector2 screenSize) {
    constexpr int finger = 0;
    // Also catches up on steps of frames that were skipped.
    for (; next < steps.size() && steps[next].frame <= frame; ++next) {
        // Flips the height, as Input counts from the lower edge: on a screen 1920 high, 1800
        // becomes 120.
        const Base::Vector2 position{steps[next].position.x, screenSize.y - steps[next].position.y};
        switch (steps[next].act) {
        case Act::Down: input.BeginTouch(finger, position); break;
        case Act::Move: input.MoveTouch(finger, position); break;
        case Act::Up: input.EndTouch(finger, position); break;
        }
    }
}

} // namespace Engine
