#pragma once

#include "base/Curve.h"
#include "engine/ui/CanvasGroup.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"

namespace QuonMinigames {

/// Tutorial hint on the panel: a hand that repeats a movement, and a speech bubble if there is a text.
class UITutorialWidget final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    void Show(const std::string& term);
    void Hide(bool immediately = false);
    bool IsShown() const { return isShown; }
    /// Lets the hand of a visible widget move from one point of the screen to another, or tap if both are the same.
    void Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void ShowHand();
    /// If the widget belongs to a row of objects, lets the hand tap the first one that the player has not chosen.
    void PointAtRow();
    /// Returns what the text must not cover: the work, the hand, and other visible parts of the panel.
    std::vector<Base::Rect> RectsToKeepClear() const;

    Engine::Ref<Puzzle::Match3::TutorialHand> hand;
    Engine::Ref<Puzzle::Match3::TutorialBubble> bubble;
    /// Start and end of the hand's movement, relative to the widget. If both are the same, the hand taps.
    Base::Vector2 from, to;
    /// Size of the work around the widget, and where the text is placed if there is room.
    Base::Vector2 workSize{500, 320}, textPlace{0, 420};
    /// Alpha of the widget over time, in seconds. The curve for hiding is played backwards.
    Base::Curve showingCurve = Base::Curve::EaseInOut({0, 0}, {0.3f, 1}), hidingCurve = showingCurve;

    bool isShown = false;
    float showingValue = 0;
};

} // namespace QuonMinigames
