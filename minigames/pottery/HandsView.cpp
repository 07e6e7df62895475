/*
 * Shows two of four hand sprites on the clay, or none, depending on the state. SetState() takes
 * the wanted picture from HandsOf() and compares it with the sprites that are active now, so a
 * fade begins only when a hand comes or goes, while shown hands are placed anew on each call.
 * GoalsBorders works apart from this and places the lines that mark a goal.
 */
#include "minigames/pottery/HandsView.h"

#include "engine/drawing/DrawingMoves.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"

#include <utility>

namespace QuonMinigames::Potter {

using Base::Vector3;

void HandsView::Describe(Base::Fields& f) {
    FIELDS(f, leftHandOuter, leftHandInner, rightHandInner, rightHandOuter, sideOffset, perspectiveOffsetMinRadius,
           perspectiveOffsetMaxRadius, perspectiveOffsetDX, perspectiveOffsetDZ);
}

std::array<HandsView::Hand, 4> HandsView::HandsOf(State state) const {
    using enum State;
    return {{{*leftHandOuter, -1, 1, state == Squeezes || state == EspandsToLeft},
             {*leftHandInner, -1, -1, state == EspandsToLeft},
             {*rightHandInner, 1, -1, state == EspandsToRight},
             {*rightHandOuter, 1, 1, state == Squeezes || state == EspandsToRight}}};
}

void HandsView::Appear(const Hand& hand) {
    constexpr float seconds = 0.1f;
    hand.sprite.color.a = 0;
    Engine::FadeTo(hand.sprite, 1, seconds);
}

void HandsView::Leave(const Hand& hand) {
    constexpr float seconds = 0.15f, distance = 0.25f;
    auto& leaving = Engine::Copy(hand.sprite, hand.sprite.Object().Parent());
    Engine::FadeTo(leaving, 0, seconds);
    const Vector3 aside(hand.side * distance, 0, 0);
    Engine::MoveLocalTo(leaving.Object(), leaving.Object().LocalPosition() + aside, seconds);
    leaving.Object().DestroyAfter(seconds);
}

void HandsView::SetState(State state, float y, float radius) {
    const float wideness =
        (radius - perspectiveOffsetMinRadius) / (perspectiveOffsetMaxRadius - perspectiveOffsetMinRadius);
    // The square keeps the correction small for narrow pieces: with the limits 0 and 1, a radius
    // of 0.5 gets a quarter of DX and DZ. Nothing is clamped, so a radius of 2 gets four times as
    // much.
    const float offsetX = perspectiveOffsetDX * wideness * wideness,
                offsetZ = perspectiveOffsetDZ * wideness * wideness;
    for (const Hand& hand : HandsOf(state)) {
        // Must run before SetActive(), which changes the flag compared here. Leave() copies the
        // hand where it last stood, as a hand that goes isn't moved any more.
        if (hand.sprite.Object().IsActive() != hand.isActive) hand.isActive ? Appear(hand) : Leave(hand);
        hand.sprite.Object().SetActive(hand.isActive);
        if (hand.isActive)
            hand.sprite.Object().SetLocalPosition(
                {hand.side * (radius + offsetX + hand.outwards * sideOffset), y, offsetZ});
    }
}

void GoalsBorders::Init(GoalType type, float height, float width) {
    if (type == GoalType::Height) {
        borderHorizontal->SetActive(true);
        borderHorizontal->SetLocalPosition({borderHorizontal->LocalPosition().x, height, 0});
        return;
    }
    // `width` counts from the middle: 0.5 puts the borders at 0.5 and -0.5, one unit apart.
    for (const auto& [border, x] : {std::pair(borderLeft, width), {borderRight, -width}}) {
        border->SetActive(true);
        border->SetLocalPosition({x, 0, 0});
        const Vector3 scale = border->LocalScale();
        border->SetLocalScale({scale.x, height, scale.z});
    }
}

} // namespace QuonMinigames::Potter
