#pragma once

#include <cstdint>

namespace Engine {

/// How often the screen has a new picture. While the game waits for the player, what moves does so slowly and without
/// an end: breath, hints, flames, a hand that shows something. For that 20 pictures a second are enough, and the screen
/// rests in between, as does the battery. What a finger does, and what is on its way somewhere, is seen in each frame.
class PicturePace {
public:
    /// In this frame the game does nothing but wait for the player.
    void Wait();
    /// In this frame something is on its way.
    void Hurry();

    /// The screen has lost its picture.
    void Forget() { drawnAt = -1; }
    /// Whether this frame is drawn; asked once in each, at its end.
    bool IsDue();

private:
    std::int64_t waitsIn = -1, hurriesIn = -1; // the last such frames
    double busyAt = 0, drawnAt = -1;
};

} // namespace Engine
