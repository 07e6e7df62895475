#pragma once

namespace Engine {

/// Pictures are read from their files when they are first drawn. The game can wait for that, as where nobody looks.
/// Else it goes on: a frame that lacks one is no news, and the last one stays on the screen.
struct PicturePatience {
    bool waits = true;
};

} // namespace Engine
