#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Math.h"

#include <optional>
#include <string>

namespace Dodi {

/// Gesture that the hand of a tutorial repeats. `Move` is a drag.
enum class TutorialHandAnimationType : std::int32_t { None, Move, Tap, DoubleTap };
ENUM_NAMES(TutorialHandAnimationType, None, Move, Tap, DoubleTap);

enum class TutorialArrowDirection : std::int32_t { Up, Down, Left, Right };
ENUM_NAMES(TutorialArrowDirection, Up, Down, Left, Right);

/// Look of a tutorial's step, as designers set it: the screen is dimmed except for highlighted parts, which a hand, an
/// arrow and a text can explain.
struct TutorialLook {
    TutorialHandAnimationType Hand = TutorialHandAnimationType::None;
    std::optional<TutorialArrowDirection> Arrow; // direction in which it points

    /// Opacity of the dimming. 0: the screen stays bright, and touches pass.
    float fadePower = 0.6f;
    bool takesTouches = true;         // false: touches pass through the dimming
    bool IsRound = false;             // highlighted parts are circles, else rounded rectangles
    Base::Vector2 maskMargin{14, 14}; // around highlighted parts, in canvas units
    Base::Vector2 maskOffset;         // moves the highlighted parts
    Base::Vector2 arrowOffset;
    bool animateFade = true, animateFadeMovement = true; // of the dimming and of the highlighted parts
    std::optional<float> fadeDuration; // seconds in which the dimming appears; empty: as the template "ui/Tips" says

    std::optional<Base::Vector2> TextPlace; // as fractions of the screen; empty: beside the highlighted part
    bool needShowAnimation = true, needMoveAnimation = true; // of the text
    std::string sound;

    void Describe(Base::Fields& f) {
        FIELDS(f, Hand, Arrow, fadePower, IsRound, maskMargin, maskOffset, arrowOffset, animateFade,
               animateFadeMovement, fadeDuration, TextPlace, needShowAnimation, needMoveAnimation, sound);
    }
};

} // namespace Dodi
