#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"
#include "match3/screen/windows/TextSubstrateSizeFilter.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// Returns where to put the middle of a rectangle of the given size: inside `area`, covering as little of `keepVisible`
/// as possible, and as near to `wanted` as possible. `gap` is the distance from each rectangle in `keepVisible`.
Base::Vector2 FindFreePlace(Base::Vector2 size, Base::Vector2 wanted, const std::vector<Base::Rect>& keepVisible,
                            Base::Rect area, float gap);

/// Speech bubble of a tutorial. It stays on the screen, and beside what it explains.
class TutorialBubble final : public Engine::Component {
public:
    using Needs = Engine::Components<TextSubstrateSizeFilter>; // adapts its size to the text

    /// Shows a text. The bubble pops up, or appears at once if `atOnce` is true. If it is visible already, the new text
    /// flips in.
    void Say(const std::string& text, bool atOnce = false);
    void Hide();
    bool IsShown() const { return isShown; }

    /// Moves the bubble near to `wanted`, covering as little of `keepVisible` as possible. Both are in the space of its
    /// parent. `atOnce`: without an animation.
    void Place(Base::Vector2 wanted, const std::vector<Base::Rect>& keepVisible, bool atOnce = false);
    /// Moves the bubble to this height, and as near to `wanted` as the sides of the screen allow.
    void PlaceAtHeight(Base::Vector2 wanted, bool atOnce = false);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// Returns the part of the screen without notches, in the space of the parent.
    Base::Rect SafeRect() const;
    void GoTo(Base::Vector2 position, bool atOnce);

    Engine::Ref<Engine::Text> text;
    float showDuration = 0.2f, moveDuration = 0.4f, textFlipDuration = 0.1f; // seconds
    Base::Curve textFlipCurve = Base::Curve::Linear();                       // height of the text while it flips

    bool isShown = false, isPlaced = false;
    Base::Vector2 start, target;
    float moveProgress = 1, flipProgress = 1; // from 0 to 1
};

} // namespace Puzzle::Match3
