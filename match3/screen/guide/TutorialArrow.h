#pragma once

#include "engine/scene/Component.h"
#include "widgets/TutorialLook.h"

namespace Puzzle::Match3 {

using Dodi::TutorialArrowDirection;

/// Points at something from beside it, and swings to draw the eye.
class TutorialArrow final : public Engine::Component {
public:
    /// In the space of its parent.
    void Show(TutorialArrowDirection direction, Base::Rect target);
    void Hide();
    /// All that it covers.
    Base::Rect Area() const;

protected:
    void Update() override;

private:
    TutorialArrowDirection direction = TutorialArrowDirection::Up;
    Base::Vector2 tip;
    float time = 0;
};

} // namespace Puzzle::Match3
