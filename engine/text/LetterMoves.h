#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"

namespace Engine {

class Text;

// Movements of a single letter of a text, counted from 0. They change its pose, not its place.

Tween FadeLetterTo(Text& text, std::size_t letter, float alpha, float seconds);
Tween OffsetLetterTo(Text& text, std::size_t letter, Base::Vector2 offset, float seconds);
/// Swells once and returns to the size that it had; it is never smaller.
Tween PunchLetterScale(Text& text, std::size_t letter, Base::Vector2 strength, float seconds);
/// The letter can't be seen until it pops up.
void InsertLetterPop(Sequence& sequence, float at, Text& text, std::size_t letter, float seconds);

} // namespace Engine
