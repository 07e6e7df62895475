#pragma once

/// Returns how many milliseconds the driver has spent on shaders so far. This is the only work for the GPU here: all
/// other calls do nothing, so that a frame takes as long as the game itself needs.
double ChipMilliseconds();
