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

/// The middle of something of this size, as near to the wanted place as it can stand without covering anything, or
/// leaving the area.
Base::Vector2 FindFreePlace(Base::Vector2 size, Base::Vector2 wanted, const std::vector<Base::Rect>& toSee,
                            Base::Rect area, float gap);

/// Somebody says something about what is on the screen. He stands beside it, and stays on the screen.
class TutorialBubble final : public Engine::Component {
public:
    using Needs = Engine::Components<TextSubstrateSizeFilter>; // it is as large as its text needs

    /// It pops up, or is there at once. When it is there already, the new text flips over in place of the old one.
    void Say(const std::string& text, bool atOnce = false);
    void Hide();
    bool IsShown() const { return isShown; }

    // In the space of its parent, in which it glides to its place, or leaps there.

    void Place(Base::Vector2 wanted, const std::vector<Base::Rect>& toSee, bool atOnce = false);
    /// At this height. It only keeps its margins at both sides.
    void StandAt(Base::Vector2 wanted, bool atOnce = false);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// What notches leave of the screen.
    Base::Rect Room() const;
    void GoTo(Base::Vector2 place, bool atOnce);

    Engine::Ref<Engine::Text> text;
    float showDuration = 0.2f, moveDuration = 0.4f, textFlipDuration = 0.1f; // seconds
    Base::Curve textFlipCurve = Base::Curve::Linear();                       // the height of the text meanwhile

    bool isShown = false, isPlaced = false;
    Base::Vector2 start, goal;
    float moved = 1, flipped = 1; // how much of it is done
};

} // namespace Puzzle::Match3
