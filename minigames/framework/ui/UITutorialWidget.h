#pragma once

#include "base/Curve.h"
#include "engine/ui/CanvasGroup.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"

namespace QuonMinigames {

/// A hint on the panel: a hand that shows a movement again and again, and words where they are needed.
class UITutorialWidget final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    void Show(const std::string& term);
    void Hide(bool immediately = false);
    bool IsShown() const { return isShown; }
    /// While it is shown, the hand moves from one point of the screen to another, or taps when that is the same.
    void Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void ShowHand();
    /// In a row of things to choose it taps the first one that is not chosen.
    void PointAtRow();
    /// What the words may not cover: the work, the hand, and whatever else is seen on the panel.
    std::vector<Base::Rect> ToSee() const;

    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    Engine::Ref<Puzzle::Match3::TutorialBubble> bubble;
    /// The way of the hand, from where the widget stands; without one it taps.
    Base::Vector2 from, to;
    /// How much room the work has around the widget, and where the words would like to be.
    Base::Vector2 workSize{500, 320}, textPlace{0, 420};
    /// How strong it is, by seconds. It goes backwards along its curve.
    Base::Curve showingCurve = Base::Curve::EaseInOut({0, 0}, {0.3f, 1}), hidingCurve = showingCurve;

    bool isShown = false;
    float showingValue = 0;
};

} // namespace QuonMinigames
