#pragma once

namespace Engine {

/// Whether drawing waits for textures that are still being read from their files. If not, a frame that lacks one is not
/// shown, and the last complete one stays on the screen: `App().The<PicturePatience>()`.
struct PicturePatience {
    bool waits = true;
};

} // namespace Engine
