#pragma once

namespace Engine {

/// Whether this is a frame in which something changes that has only so many pictures a second: enough for what moves
/// slowly, so that the screen can rest in between. All that have as many change in the same frames; 10, 15 and 30 go
/// together. 0: each frame has another one.
bool IsPictureDue(float picturesPerSecond);

} // namespace Engine
