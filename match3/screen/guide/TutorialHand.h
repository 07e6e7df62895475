#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"
#include "engine/ui/CanvasGroup.h"
#include "widgets/TutorialLook.h"

#include <functional>

namespace Engine {
class Image;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

using Dodi::TutorialHandAnimationType;

/// A hand that shows what to do with a finger. Mostly it goes while the player has a finger on the screen, and begins
/// anew when he has lifted it.
class TutorialHand final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// At points of its parent's space. They may change at any time; only another movement begins anew.
    void Show(TutorialHandAnimationType type, Base::Vector2 from, Base::Vector2 to);
    void Tap(Base::Vector2 at) { Show(TutorialHandAnimationType::Tap, at, at); }
    void Hide();
    /// The player knows already: it comes back when he hesitates.
    void SetGestureVision(bool isSeen);
    /// Whether the player is at it. Unless somebody says so, that is any finger on the screen.
    std::function<bool()> IsTouched;
    /// What it drags; none for nothing.
    void Carry(std::shared_ptr<Engine::Sprite> picture);

    /// All that it covers on its way, in its parent's space.
    Base::Rect Area() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Enabled() override { time = 0; }
    void Update() override;

private:
    void Move();
    void MoveFinger(Base::Vector2 tip, float pressed);
    void MoveTrail(Base::Vector2 tip, float way);
    /// Where its picture leaves the screen it comes from the other side.
    Base::Vector2 Side() const;

    TutorialHandAnimationType type = TutorialHandAnimationType::None;
    Base::Vector2 way; // of a drag that a template says
    Engine::Ref<Engine::SceneObject> finger, ring, trail;
    Engine::Ref<Engine::Image> cargo;
    Base::Curve moveSpeedCurve = Base::Curve::EaseInOut(), fadeSpeedCurve = Base::Curve::Linear();
    float fadeDuration = 0.22f, moveDuration = 1, moveIntervalSec = 0.35f, tapIntervalSec = 0.7f; // seconds
    float makeVisibleDelay = 0.6f;                                                                // after a touch
    /// All of it goes while the player has a finger on the screen. Else one that drags stays, with nothing in it.
    bool needHideHandWhileDragging = true;
    /// The same for one that taps.
    bool needHideHandWhileTapping = true;

    Base::Vector2 from, to;
    float time = 0, hiddenFor = 0, restsFor = 0;
    bool isShown = false;
};

} // namespace Puzzle::Match3
