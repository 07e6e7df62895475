#include "minigames/pottery/HandsView.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <utility>

namespace QuonMinigames::Potter {

using Base::Vector3;

void HandsView::Describe(Base::Fields& f) {
    FIELDS(f, leftHandOuter, leftHandInner, rightHandInner, rightHandOuter, sideOffset, perspectiveOffsetMinRadius,
           perspectiveOffsetMaxRadius, perspectiveOffsetDX, perspectiveOffsetDZ);
}

std::array<HandsView::Hand, 4> HandsView::Hands() const {
    using enum State;
    return {{{*leftHandOuter, -1, 1, state == Squeezes || state == EspandsToLeft},
             {*leftHandInner, -1, -1, state == EspandsToLeft},
             {*rightHandInner, 1, -1, state == EspandsToRight},
             {*rightHandOuter, 1, 1, state == Squeezes || state == EspandsToRight}}};
}

void HandsView::SetState(State newState, float y, float radius) {
    state = newState;
    const float width =
        (radius - perspectiveOffsetMinRadius) / (perspectiveOffsetMaxRadius - perspectiveOffsetMinRadius);
    const float further = perspectiveOffsetDX * width * width, back = perspectiveOffsetDZ * width * width;
    for (const Hand& hand : Hands())
        if (hand.isActive)
            hand.picture.Object().SetLocalPosition(
                {hand.side * (radius + further + hand.outwards * sideOffset), y, back});
}

void HandsView::Update() {
    constexpr float fadeSeconds = 0.15f;
    const float step = Engine::App().clock.UnscaledDelta() / fadeSeconds;
    for (const Hand& hand : Hands()) {
        float& alpha = hand.picture.color.a;
        alpha = std::clamp(alpha + (hand.isActive ? step : -step), 0.0f, 1.0f);
        hand.picture.Object().SetActive(alpha > 0);
    }
}

void GoalsBorders::Init(GoalType type, float height, float width) {
    if (type == GoalType::Height) {
        borderHorizontal->SetActive(true);
        borderHorizontal->SetLocalPosition({borderHorizontal->LocalPosition().x, height, 0});
        return;
    }
    for (const auto& [border, x] : {std::pair(borderLeft, width), {borderRight, -width}}) {
        border->SetActive(true);
        border->SetLocalPosition({x, 0, 0});
        const Vector3 scale = border->LocalScale();
        border->SetLocalScale({scale.x, height, scale.z});
    }
}

} // namespace QuonMinigames::Potter
