#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"

namespace Engine {

class Text;

// Tweens for a single letter of a text, counted from 0. They change the letter's LetterPose.

Tween FadeLetterTo(Text& text, std::size_t letter, float alpha, float seconds);
/// Enlarges a letter by `strength` for a moment.
Tween PunchLetterScale(Text& text, std::size_t letter, Base::Vector2 strength, float seconds);
/// Hides a letter until a time in the sequence, and lets it pop up then.
void InsertLetterPop(Sequence& sequence, float at, Text& text, std::size_t letter, float seconds);

} // namespace Engine
