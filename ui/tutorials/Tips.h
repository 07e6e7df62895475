#pragma once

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

/// Where something is on the screen, in pixels, at this very moment; none while it can't be seen.
using Spot = std::function<std::optional<Base::Rect>()>;

/// A part of the UI, as far as the lists around it show it.
Spot SpotOf(const Engine::SceneObject& part);
/// A square of the world.
Spot SpotOf(const Engine::Camera& camera, Base::Vector3 middle, float size);

/// Something that the player is to see, or to do.
struct Tip {
    std::string text;        // a term; empty says nothing
    std::string amount = {}; // "{0}" in it
    /// They stay bright and can be touched, while all others rest. The hand taps the first one, or drags something from
    /// there to the second; the arrow points at the first one, too.
    std::vector<Spot> spots;
    TutorialLook look;
    std::shared_ptr<Engine::Sprite> cargo; // what the hand drags
};

/// Shows tips, one at a time, wherever its template "ui/Tips" lies. What a tip speaks of may move: all follows.
class Tips final : public Engine::Component {
public:
    /// In place of the one that is there; everything glides over to the new one.
    void Show(Tip newTip);
    void Hide();
    bool IsShown() const { return isShown; }
    /// Until the player touches anything. What is told right after it comes without a break.
    Engine::Routine Tell(Tip newTip);

    /// The player has done it: the hand goes. What stays of text and darkness does so until the next tip, and in the
    /// dark nothing can be touched.
    void Rest(bool keepsText = true, bool keepsFade = true);
    void ShowGesture();
    /// The player is just doing it, or knows how to: the hand comes back when he hesitates.
    void HideGesture();
    /// Which touches the hand makes room for; else it does for all.
    void HeedTouches(std::function<bool()> isTouched);

    /// Every touch while a tip is there, wherever it has gone.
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
    float cornerRadius = 34; // of the light around what it speaks of

    Tip tip;
    bool isShown = false, isDark = false, isResting = false;
    float breakLeft = 0; // seconds until nobody has anything more to tell
};

} // namespace Dodi
