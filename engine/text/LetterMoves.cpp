#include "engine/text/LetterMoves.h"

#include "engine/motion/Moves.h"
#include "engine/text/Text.h"

#include <cmath>
#include <utility>

namespace Engine {

namespace {

template <class T>
Tween AnimateField(Text& text, std::size_t letter, T LetterPose::*field, T to, float seconds) {
    const auto read = [=](const Text& moved) { return moved.PoseOf(letter).*field; };
    const auto write = [=](Text& moved, T value) {
        LetterPose pose = moved.PoseOf(letter);
        pose.*field = value;
        moved.SetPose(letter, pose);
    };
    return Animate(text, read, write, to, seconds);
}

} // namespace

Tween FadeLetterTo(Text& text, std::size_t letter, float alpha, float seconds) {
    return AnimateField(text, letter, &LetterPose::alpha, alpha, seconds);
}

Tween OffsetLetterTo(Text& text, std::size_t letter, Base::Vector2 offset, float seconds) {
    return AnimateField(text, letter, &LetterPose::offset, offset, seconds);
}

Tween PunchLetterScale(Text& text, std::size_t letter, Base::Vector2 strength, float seconds) {
    // The tween runs from 0 to 1. Each step adds only the difference to the last one, so that other tweens can change
    // the scale, too.
    const auto read = [](const Text&) { return 0.0f; };
    const auto write = [=, lastAmount = 0.0f](Text& moved, float progress) mutable {
        const float amount = std::sin(Base::Pi * progress);
        LetterPose pose = moved.PoseOf(letter);
        pose.scale += strength * (amount - std::exchange(lastAmount, amount));
        moved.SetPose(letter, pose);
    };
    return Animate(text, read, write, 1.0f, seconds).SetEase(Ease::Linear);
}

void InsertLetterPop(Sequence& sequence, float at, Text& text, std::size_t letter, float seconds) {
    LetterPose pose = text.PoseOf(letter);
    pose.alpha = 0;
    text.SetPose(letter, pose);
    sequence.Insert(at, FadeLetterTo(text, letter, 1, 0));
    sequence.Insert(at, PunchLetterScale(text, letter, {1.5f, 1.5f}, seconds).SetEase(Ease::OutCubic));
}

} // namespace Engine
