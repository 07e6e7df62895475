#pragma once

#include "engine/app/Application.h"
#include "engine/window/Screen.h"

namespace Engine {

/// How far a finger may slip on a button and still press it.
constexpr float SlipInches = 0.2f;

/// A finger that stays on a button for longer than this rests on it. Before that, it may be swiping.
constexpr double RestingSeconds = 0.25;

/// Returns the distance between two points of the screen.
inline float InchesBetween(Base::Vector2 a, Base::Vector2 b) { return (a - b).Length() / App().screen.DotsPerInch(); }

} // namespace Engine
