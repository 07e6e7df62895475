/*
 * Moves and turns the letters of a text, picks its font size, or fits a rectangle to it. TextShape
 * keeps the common cycle: a change of the text sets a flag, and LateUpdate() then calls Refresh(),
 * which lets the derived class do its work in Shape(). The two bending shapes compute a foot
 * position and an angle for each visible letter and leave the rest to PlaceLetter(). TextSizer
 * stands apart and compares text and size itself to see whether it has work.
 */
#include "ui/widgets/TextShapes.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Font.h"
#include "engine/text/LetterMoves.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Dodi {

using Base::Vector2;
using Engine::Text;
using Engine::TextLetter;

namespace {

/// Returns the foot of a letter: its middle, on the baseline.
Vector2 FootOf(const TextLetter& letter) { return {letter.bounds.Center().x, letter.baseline}; }

/// Moves the foot of a letter to a place, and turns the letter about it. The rest of its pose stays.
void PlaceLetter(Text& text, std::size_t number, Vector2 position, float degrees) {
    const TextLetter& letter = text.Letters()[number];
    const Vector2 middle = letter.bounds.Center(), up = middle - FootOf(letter);
    Engine::LetterPose pose = text.PoseOf(number);
    // The pose holds an offset from the place in the layout, not a position. With 0 degrees and
    // the letter's own foot as the position, foot + up - middle gives 0, so the letter stays where
    // it is.
    pose.offset = position + (Base::Quaternion::About(Base::Vector3::Forward, degrees) * up).XY() - middle;
    pose.rotation = degrees;
    text.SetPose(number, pose);
}

} // namespace

// --- TextShape

Text& TextShape::TextComponent() const { return *Object().Get<Text>(); }

void TextShape::Enabled() {
    // Only sets a flag, so several changes before the next LateUpdate() cost one refresh.
    changes = TextComponent().Changed.Subscribe([this] { needsRefresh = true; });
    Refresh();
}

void TextShape::Disabled() { changes.Disconnect(); }

void TextShape::LateUpdate() {
    if (needsRefresh || shapedSize != TextComponent().Rectangle().Size()) Refresh();
}

void TextShape::FieldsChanged() {
    if (IsLive()) Refresh();
}

void TextShape::Refresh() {
    Text& text = TextComponent();
    Shape(text);
    needsRefresh = false; // even if Shape() has changed the text
    // Taken after Shape(), so that a size changed in there does not cause another refresh.
    shapedSize = text.Rectangle().Size();
}

// --- CircleCurvedText

void CircleCurvedText::Shape(Text& text) {
    const auto& letters = text.Letters();
    if (letters.empty()) return;
    if (text.Rectangle().Width() <= 0) CustomDebug::LogWarning("Text have not initialized Rect. Width = 0");
    const Engine::TextLayout& layout = text.Layout();
    // From the first baseline up by the font's ascent. It serves as the distance between lines
    // and, halved, as a shift downwards.
    const float height = layout.lines.front().baseline + text.Style().font->Ascent() * layout.fontSize;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (!letters[i].isVisible) continue;
        // The distance along the line becomes an arc of the same length. With radius 2365, a foot
        // at x = 236.5 gets 0.1 radians: on the first line it moves to x = 236.1, drops by 11.8
        // besides the shift of half a height, and turns by -5.7 degrees.
        const float angle = FootOf(letters[i]).x / radius;
        // Each further line lies on a smaller circle, one height nearer to the centre.
        const float distance = radius - height * static_cast<float>(letters[i].line);
        const Vector2 position{std::sin(angle) * distance, std::cos(angle) * distance - radius - height / 2};
        PlaceLetter(text, i, position, -angle * Base::RadiansToDegrees);
    }
}

Engine::Tween CircleCurvedText::DOPunchChars(float duration) {
    constexpr float StartSeconds = 0.2f;
    constexpr float StepFraction = 0.2f; // of `duration`: from one letter to the next
    // Finishes an earlier run first, so that two runs do not animate the same letters.
    appearance.CompleteAll();
    Refresh();
    Text& text = TextComponent();
    text.SetEnabled(true);
    Object().SetLocalScale({1, 1, 1});
    appearance = Engine::NewSequence();
    appearance.TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    float time = StartSeconds;
    for (std::size_t i = 0; i < text.Letters().size(); ++i) {
        if (!text.Letters()[i].isVisible) continue;
        InsertLetterPop(appearance, time, text, i, duration);
        // Letters overlap in time: with a duration of 0.21 they start 0.042 seconds apart.
        // Invisible ones take no turn.
        time += duration * StepFraction;
    }
    return appearance;
}

/// The animation begins here, because the owner of the frame has set the text by now.
void CircleCurvedText::LateUpdate() {
    TextShape::LateUpdate();
    // The flag is cleared as it is read, so each showing starts the animation once.
    if (std::exchange(isAppearancePending, false)) DOPunchChars();
}

// --- WarpText

void WarpText::Shape(Text& text) {
    const auto& letters = text.Letters();
    float minX = std::numeric_limits<float>::max(), maxX = -minX;
    for (const TextLetter& letter : letters) {
        if (!letter.isVisible) continue;
        minX = std::min(minX, letter.bounds.x);
        maxX = std::max(maxX, letter.bounds.Max().x);
    }
    // Holds if no letter is visible, because the limits start crossed, and also for a width of 0,
    // by which the code below would divide.
    if (maxX <= minX) return;
    // Longer texts bend more: 10 letters with a curveScale of 1 give 5, so a curve value of 2
    // lifts a letter by 10.
    const float scale = curveScale * static_cast<float>(letters.size()) / 2, width = maxX - minX;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (!letters[i].isVisible) continue;
        constexpr float Step = 0.001f;
        const Vector2 foot = FootOf(letters[i]);
        const float fraction = (foot.x - minX) / width, height = vertexCurve.At(fraction) * scale;
        // Slope between two near points of the curve. The step is a fraction of the width, so it
        // is multiplied by the width to get units of the text.
        const float slope = (vertexCurve.At(fraction + Step) * scale - height) / (Step * width);
        PlaceLetter(text, i, foot + Vector2(0, height), std::atan(slope) * Base::RadiansToDegrees);
    }
}

// --- TextAutoSizeClamper

float TextAutoSizeClamper::ClampFontSize(float value) const {
    // With the default limits and a step of 5, 37 becomes 35, and 18 becomes 15 and then 20. The
    // inner max keeps the upper limit from falling below the lower one, which std::clamp requires.
    return std::clamp(std::floor(value / fontStep) * fontStep, minSize, std::max(minSize, maxSize));
}

void TextAutoSizeClamper::Shape(Text& text) {
    // Also keeps ClampFontSize() from dividing by 0 here.
    if (fontStep < 0.1f) return;
    Engine::TextStyle style = text.Style();
    style.size = maxSize;
    style.smallestSize = minSize;
    text.SetStyle(style);
    // The layout has chosen a size between the two limits by now; it is rounded down to a step and
    // then set as the fixed size.
    style.size = ClampFontSize(text.Layout().fontSize);
    style.smallestSize = 0;
    text.SetStyle(std::move(style));
}

// --- TextSizer

void TextSizer::LateUpdate() {
    if (text && (text->GetText() != sizedText || Object().Rectangle()->Size() != sizedTo)) Refresh();
}

void TextSizer::Refresh() {
    if (!text) return;
    Engine::RectTransform& rect = *Object().Rectangle();
    const Vector2 currentSize = rect.Size();
    // If the width is not controlled, the text is measured at the width it has, less the padding.
    const Vector2 preferredSize = text->PreferredSize(controlsWidth ? maxSize.x : currentSize.x - padding.x);
    // The limits apply to the text alone. Padding comes on top, so a limit of 1000 with a padding
    // of 20 allows 1020.
    const Vector2 size{controlsWidth ? std::clamp(preferredSize.x, minSize.x, maxSize.x) + padding.x : currentSize.x,
                       controlsHeight ? std::clamp(preferredSize.y, minSize.y, maxSize.y) + padding.y : currentSize.y};
    sizedText = text->GetText();
    sizedTo = size;
    rect.SetSize(size);
    rect.MarkForLayout();
    // A text on this same rectangle already has its size.
    if (!resizeTextObject || &text->Rectangle() == &rect) return;
    const Vector2 textSize = text->Rectangle().Size();
    text->Rectangle().SetSize({controlsWidth ? size.x : textSize.x, controlsHeight ? size.y : textSize.y});
}

void TextSizer::Describe(Base::Fields& f) {
    FIELDS(f, text, resizeTextObject, controlsWidth, controlsHeight, padding, minSize, maxSize);
}

} // namespace Dodi
