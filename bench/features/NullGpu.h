#pragma once

/// Returns how many milliseconds the driver has spent on shaders so far. The functions that draw, or copy data to or
/// from the GPU, do nothing in this program, so that a frame takes as long as the game itself needs.
double ShaderMilliseconds();
