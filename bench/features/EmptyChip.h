#pragma once

/// How long the driver has built shaders so far, in milliseconds. That is the only work of the chip that is done here:
/// else all that is sent to it goes nowhere, and a frame takes as long as the game needs for it.
double ChipMilliseconds();
