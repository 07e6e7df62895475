#pragma once

#include "engine/input/ReadingTime.h"
#include "engine/scene/Component.h"
#include "engine/time/Routine.h"
#include "widgets/TutorialLook.h"

#include <functional>
#include <memory>
#include <vector>

namespace Engine {
class Camera;
class Sprite;
} // namespace Engine
namespace Puzzle::Match3 {
class FadePresenter;
class TutorialArrow;
class TutorialBubble;
class TutorialHand;
} // namespace Puzzle::Match3

namespace Dodi {

/// Returns the area of something on the screen at this moment, in pixels. Nullopt while it can't be seen.
using Spot = std::function<std::optional<Base::Rect>()>;

/// Returns the area of a part of the UI, as far as the lists around it show it.
Spot SpotOf(const Engine::SceneObject& part);
/// Returns the area of a square in the world.
Spot SpotOf(const Engine::Camera& camera, Base::Vector3 middle, float size);

/// Something that the player should see or do.
struct Tip {
    std::string text;        // key of a localized text; empty = none
    std::string amount = {}; // replaces "{0}" in the text
    /// Areas that stay bright and can be touched, while everything else is blocked. The hand taps the first one, or
    /// drags something from there to the second; the arrow points at the first one, too.
    std::vector<Spot> spots;
    TutorialLook look;
    std::shared_ptr<Engine::Sprite> cargo; // what the hand drags
};

/// Shows tips, one at a time, wherever its template "ui/Tips" is placed. If the areas of a tip move, everything follows
/// them.
class Tips final : public Engine::Component {
public:
    /// Shows a tip. Everything glides over to it from the last one.
    void Show(Tip newTip);
    void Hide();
    bool IsShown() const { return isShown; }
    /// Shows a tip until the player touches anything. Another tip that is shown right afterwards follows without a
    /// break.
    Engine::Routine Tell(Tip newTip);

    /// Hides the hand and the arrow, because the player has done what the tip says. Text and dimming may stay until the
    /// next tip; while the dimming stays, nothing can be touched.
    void HideHandAndArrow(bool keepsText = true, bool keepsFade = true);
    void ShowGesture();
    /// Hides the hand, because the player is acting, or knows what to do. It returns when the player hesitates.
    void HideGesture();
    /// Says which touches hide the hand for a while. By default all do.
    void SetTouchFilter(std::function<bool()> isTouched);

    /// Raised for each touch while a tip is shown, wherever it lands. In its first moments, before anybody can have
    /// read it, only touches that reach the game count.
    Base::Signal<bool /*isBesideSpots*/> Touched;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void LateUpdate() override;

private:
    void Follow();
    std::optional<Base::Rect> ToLocal(const std::optional<Base::Rect>& onScreen) const;

    Engine::Ref<Puzzle::Match3::FadePresenter> fade;
    Engine::Ref<Puzzle::Match3::TutorialArrow> arrow;
    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    Engine::Ref<Puzzle::Match3::TutorialBubble> bubble;
    float cornerRadius = 34; // of the bright areas

    Tip tip;
    bool isShown = false, isDark = false, isResting = false;
    Engine::ReadingTime reading;
    float untilHidden = 0; // seconds after Tell() until the tip is hidden
};

} // namespace Dodi
