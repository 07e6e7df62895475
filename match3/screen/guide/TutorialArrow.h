#pragma once

#include "engine/scene/Component.h"
#include "widgets/TutorialLook.h"

namespace Puzzle::Match3 {

using Dodi::TutorialArrowDirection;

/// Arrow that points at something, and moves to and fro to catch the eye.
class TutorialArrow final : public Engine::Component {
public:
    /// `target` is in the space of the arrow's parent.
    void Show(TutorialArrowDirection direction, Base::Rect target);
    void Hide();
    /// Returns the area that the arrow covers while it moves, in the space of its parent.
    Base::Rect Area() const;

protected:
    void Update() override;

private:
    TutorialArrowDirection direction = TutorialArrowDirection::Up;
    Base::Vector2 tip;
    float time = 0;
};

} // namespace Puzzle::Match3
