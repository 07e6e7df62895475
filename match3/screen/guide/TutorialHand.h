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

/// Hand that repeats a gesture for the player. By default it is hidden while the player touches the screen, and starts
/// again afterwards.
class TutorialHand final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// Points are in the space of the parent, and may change at any time. Only another `type` restarts the animation.
    void Show(TutorialHandAnimationType type, Base::Vector2 from, Base::Vector2 to);
    void Tap(Base::Vector2 at) { Show(TutorialHandAnimationType::Tap, at, at); }
    void Hide();
    /// True: shows the hand at once. False: hides it for 4 seconds, since the player knows the gesture.
    void SetGestureVision(bool isVisible);
    /// Whether the player is making the gesture. Null: any finger on the screen counts.
    std::function<bool()> IsTouched;
    /// Sets the picture that the hand drags; null = none.
    void Carry(std::shared_ptr<Engine::Sprite> sprite);

    /// Returns the area that the hand covers on its way, in the space of its parent.
    Base::Rect Area() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Enabled() override;
    void Update() override;

private:
    void Animate();
    void MoveFinger(Base::Vector2 tip, float pressed);
    void MoveTrail(Base::Vector2 tip, float pathProgress);
    /// Returns 1 or -1 for both axes: -1 mirrors the hand, where its picture would leave the screen.
    Base::Vector2 MirrorScale() const;

    TutorialHandAnimationType type = TutorialHandAnimationType::None;
    Base::Vector2 way; // of a drag that is set in a template
    Engine::Ref<Engine::SceneObject> finger, ring, trail;
    Engine::Ref<Engine::Image> cargo;
    Base::Curve moveSpeedCurve = Base::Curve::EaseInOut(), fadeSpeedCurve = Base::Curve::Linear();
    float fadeDuration = 0.22f, moveDuration = 1, moveIntervalSec = 0.35f, tapIntervalSec = 0.7f; // seconds
    float makeVisibleDelay = 0.6f; // seconds from a touch until the hand is back
    /// True: the hand is hidden while the player touches the screen. False: a dragging hand stays, without the picture
    /// that it drags.
    bool needHideHandWhileDragging = true;
    /// Like needHideHandWhileDragging, for a hand that taps.
    bool needHideHandWhileTapping = true;

    Base::Vector2 from, to;
    float time = 0;          // seconds since the hand began to appear
    float hiddenSeconds = 0; // remaining time until the hand is back
    float pauseSeconds = 0;  // remaining time until the hand leaves `from`
    bool isShown = false;
};

} // namespace Puzzle::Match3
