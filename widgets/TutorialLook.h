#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Math.h"

#include <optional>
#include <string>

namespace Dodi {

/// What a hand shows again and again. `Move` is a drag.
enum class TutorialHandAnimationType : std::int32_t { None, Move, Tap, DoubleTap };
ENUM_NAMES(TutorialHandAnimationType, None, Move, Tap, DoubleTap);

enum class TutorialArrowDirection : std::int32_t { Up, Down, Left, Right };
ENUM_NAMES(TutorialArrowDirection, Up, Down, Left, Right);

/// How designers want the player to be shown something on the screen.
struct TutorialLook {
    TutorialHandAnimationType Hand = TutorialHandAnimationType::None;
    std::optional<TutorialArrowDirection> Arrow; // where it points

    /// How dark all else becomes, and rests. 0: it stays as it is.
    float fadePower = 0.6f;
    bool takesTouches = true;         // else they reach what lies in the dark, too
    bool IsRound = false;             // what stays bright; else its corners are
    Base::Vector2 maskMargin{14, 14}; // in units of the canvas
    Base::Vector2 maskOffset;         // of what stays bright
    Base::Vector2 arrowOffset;
    bool animateFade = true, animateFadeMovement = true; // else it is dark at once, and the light leaps on

    std::optional<Base::Vector2> TextPlace;                  // in shares of the screen; none: beside what it speaks of
    bool needShowAnimation = true, needMoveAnimation = true; // of the text; else it is there at once
    std::string sound;

    void Describe(Base::Fields& f) {
        FIELDS(f, Hand, Arrow, fadePower, IsRound, maskMargin, maskOffset, arrowOffset, animateFade,
               animateFadeMovement, TextPlace, needShowAnimation, needMoveAnimation, sound);
    }
};

} // namespace Dodi
