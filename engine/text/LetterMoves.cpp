/*
 * Builds tweens that read a letter's pose afresh at each step, change one value in it and write it
 * back with SetPose(), so that several tweens can run on the same letter.
 */
#include "engine/text/LetterMoves.h"

#include "engine/motion/Moves.h"
#include "engine/text/Text.h"

#include <cmath>
#include <utility>

namespace Engine {

Tween FadeLetterTo(Text& text, std::size_t letter, float alpha, float seconds) {
    const auto read = [=](const Text& faded) { return faded.PoseOf(letter).alpha; };
    const auto write = [=](Text& faded, float value) {
        LetterPose pose = faded.PoseOf(letter);
        pose.alpha = value;
        faded.SetPose(letter, pose);
    };
    return Animate(text, read, write, alpha, seconds);
}

Tween PunchLetterScale(Text& text, std::size_t letter, Base::Vector2 strength, float seconds) {
    // The tween runs from 0 to 1. Each step adds only the difference to the last one, so that other tweens can change
    // the scale, too.
    const auto read = [](const Text&) { return 0.0f; };
    const auto write = [=, lastAmount = 0.0f](Text& moved, float progress) mutable {
        // The sine goes from 0 to 1 at half the way and back to 0, so the added differences cancel
        // out: with a strength of 1.5, a scale of 1 grows to 2.5 and returns to 1.
        const float amount = std::sin(Base::Pi * progress);
        LetterPose pose = moved.PoseOf(letter);
        pose.scale += strength * (amount - std::exchange(lastAmount, amount));
        moved.SetPose(letter, pose);
    };
    return Animate(text, read, write, 1.0f, seconds).SetEase(Ease::Linear);
}

void InsertLetterPop(Sequence& sequence, float at, Text& text, std::size_t letter, float seconds) {
    LetterPose pose = text.PoseOf(letter);
    // Takes effect at once, not at `at`. The fade of 0 seconds below shows the letter when its
    // time comes.
    pose.alpha = 0;
    text.SetPose(letter, pose);
    sequence.Insert(at, FadeLetterTo(text, letter, 1, 0));
    sequence.Insert(at, PunchLetterScale(text, letter, {1.5f, 1.5f}, seconds).SetEase(Ease::OutCubic));
}

} // namespace Engine
