/*
 * Computes a pose and a tint for each visible letter from two times, one for appearing and one for
 * disappearing. LateUpdate() advances one of them if the component runs by itself, and Rebuild()
 * turns them into a time for each letter, samples the curves and adds the place on the arc.
 * ForceRebuild() and Hide() work out when the letters come to rest, so that LateUpdate() can stop
 * updating them.
 */
#include "match3/screen/windows/TextGlyphAnimation.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector2;

void TextGlyphAnimation::CharCurve::Describe(Base::Fields& f) {
    f("offset", Offset)("rotate", Rotate)("scale", Scale)("alpha", Alpha)("red", Red)("green", Green)("blue", Blue);
}

float TextGlyphAnimation::CharCurve::Duration() const {
    float longest = 0;
    for (const Base::Curve* curve : {&Offset, &Rotate, &Scale, &Alpha, &Red, &Green, &Blue})
        longest = std::max(longest, curve->Duration());
    return longest;
}

void TextGlyphAnimation::Arc::Describe(Base::Fields& f) {
    FIELDS(f, radius, arcDegrees, angularOffset, maxDegreesPerLetter);
}

void TextGlyphAnimation::Describe(Base::Fields& f) {
    FIELDS(f, center, show, idle, hide, showInterval, hideInterval, arc, runsByItself, time, timeCollapse);
}

void TextGlyphAnimation::Enabled() {
    auto* text = Object().Get<Engine::Text>();
    if (!text) return;
    changes = text->Changed.Subscribe([this] {
        colors.clear();
        restsAfter = time + timeCollapse + 0.1f; // updates the letters at least once more
    });
    ForceRebuild();
}

void TextGlyphAnimation::Disabled() {
    changes.Disconnect();
    if (auto* text = Object().Get<Engine::Text>()) text->ResetPoses();
}

void TextGlyphAnimation::ForceRebuild() {
    const auto* text = Object().Get<Engine::Text>();
    shownText = text ? text->GetText() : "";
    if (runsByItself) time = timeCollapse = 0;
    isHiding = false;
    // At least 1 second, because `show` lasts that long. Ten characters, a shorter `idle` and the
    // default interval give 1 + 0.04 * 10 = 1.4 seconds.
    restsAfter = std::max(idle.Duration(), 1.0f) + showInterval * static_cast<float>(shownText.size());
}

void TextGlyphAnimation::Hide() {
    if (std::exchange(isHiding, true)) return;
    restsAfter = time + hide.Duration() + hideInterval * static_cast<float>(shownText.size());
}

void TextGlyphAnimation::LateUpdate() {
    auto* text = Object().Get<Engine::Text>();
    if (!text) return;
    if (text->GetText() != shownText) ForceRebuild();
    if (runsByItself) {
        if (time + timeCollapse > restsAfter) return;
        // Only one time runs: while the letters disappear, `time` stands still, so they keep the
        // state they had reached.
        float& runningTime = isHiding ? timeCollapse : time;
        runningTime += Engine::App().clock.Delta();
    }
    Rebuild(*text);
}

void TextGlyphAnimation::Rebuild(Engine::Text& text) {
    std::vector<Engine::TextLetter>& letters = text.Letters();
    // Keeps the untinted colors, since the tint is written into the letters and would otherwise
    // build up from frame to frame.
    if (colors.size() != letters.size() * 4) {
        colors.clear();
        for (const auto& letter : letters)
            colors.insert(colors.end(), std::begin(letter.colors), std::end(letter.colors));
    }
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (!letters[i].isVisible) continue;
        const auto index = static_cast<float>(i);
        // At time 0.3 with an interval of 0.04, letter 5 is at 0.1 and letter 10 still waits at 0.
        // Invisible letters use up a place too.
        const float showTime = std::max(time - showInterval * index, 0.0f);
        const float hideTime = std::max(timeCollapse - hideInterval * index, 0.0f);
        // Both count from the start of the letter, so `idle` is entered at 1 second, and its part
        // before that is not sampled.
        const CharCurve& curve = showTime < 1 ? show : idle;
        Engine::LetterPose pose = PlaceOnArc(text, letters[i]);
        const Vector2 direction = (letters[i].bounds.Center() + pose.offset - center).Normalized();
        // The hide curves are sampled at 0 even before Hide(), so they leave the letters unchanged
        // only if offset and rotation begin at 0 and the factors at 1.
        pose.offset += direction * (curve.Offset.At(showTime) + hide.Offset.At(hideTime));
        pose.rotation += curve.Rotate.At(showTime) + hide.Rotate.At(hideTime);
        pose.scale *= curve.Scale.At(showTime) * hide.Scale.At(hideTime);
        pose.alpha = curve.Alpha.At(showTime) * hide.Alpha.At(hideTime);
        text.SetPose(i, pose);
        const Base::Color tint(curve.Red.At(showTime) * hide.Red.At(hideTime),
                               curve.Green.At(showTime) * hide.Green.At(hideTime),
                               curve.Blue.At(showTime) * hide.Blue.At(hideTime), 1);
        for (std::size_t corner = 0; corner < 4; ++corner) letters[i].colors[corner] = colors[4 * i + corner] * tint;
    }
}

/// Puts the foot of a letter on a circle whose top is the middle of the text. Further lines stand on smaller circles.
Engine::LetterPose TextGlyphAnimation::PlaceOnArc(Engine::Text& text, const Engine::TextLetter& letter) const {
    if (arc.radius <= 0) return {};
    const Engine::TextLayout& layout = text.Layout();
    const auto [first, last] =
        std::ranges::minmax(layout.letters, {}, [](auto& each) { return each.bounds.Center().x; });
    const float left = first.bounds.x, right = last.bounds.Max().x;
    const int perLine = static_cast<int>(layout.letters.size() / std::max<std::size_t>(layout.lines.size(), 1));
    // Short lines get a narrower arc: 10 letters per line at 5 degrees each give 50 degrees
    // instead of 90.
    const float span = std::min(arc.arcDegrees, static_cast<float>(arc.maxDegreesPerLetter * perLine));
    const float fraction = right > left ? (letter.bounds.Center().x - left) / (right - left) : 0.5f;
    const float lineHeight = layout.lines.front().baseline - letter.baseline;
    const float angle = (span * (fraction - 0.5f) + arc.angularOffset) / Base::RadiansToDegrees;
    const float top = -arc.angularOffset / Base::RadiansToDegrees, radius = arc.radius - lineHeight;
    // Measured from the top of the first line's circle. With an offset of -90 and a span of 90,
    // the first line gets (0, 0) and no rotation at fraction 0.5, and about (0.71, -0.29) radii
    // and -45 degrees at fraction 1.
    const Vector2 foot(radius * std::cos(angle) - arc.radius * std::cos(top),
                       -radius * std::sin(angle) - arc.radius * std::sin(top));

    Engine::LetterPose pose;
    pose.rotation = -angle * Base::RadiansToDegrees - 90;
    const Vector2 middle = letter.bounds.Center(), up(0, middle.y - letter.baseline);
    // The offset moves the middle of the letter, so the rotated distance from foot to middle is
    // added to the foot.
    pose.offset = foot + (Base::Quaternion::About(Base::Vector3::Forward, pose.rotation) * up).XY() - middle;
    return pose;
}

} // namespace Puzzle::Match3
