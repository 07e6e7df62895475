#pragma once

namespace Engine {

/// How far a finger may slip on a button and still press it.
constexpr float SlipInches = 0.2f;

/// A finger that stays on a button for longer than this rests on it. Before that, it may be swiping.
constexpr double RestingSeconds = 0.25;

} // namespace Engine
