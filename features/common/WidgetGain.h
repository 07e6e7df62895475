#pragma once

#include "engine/scene/SceneObject.h"
#include "widgets/TweenConfig.h"

#include <string>

namespace Engine {
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

struct Flight;

/// Animation of what a level has brought for an event: it flies to the event's button, while a number beside it shows
/// the amount.
class WidgetGain {
public:
    struct AnimationConfig {
        // Start of the flight: a fraction of the way from the middle of the screen to the button, at the button's
        // height. So flights to several buttons do not cross.
        float startDistance = 0.4f;
        std::string flight = "flights/EventItems";
        bool fliesAsOne = false; // one picture, whatever the amount
        bool countsOne = false;  // shows the number even if it is 1
        float growTime = 0;      // seconds; above 0, a doubled amount is shown before the flight starts, else during it
        TweenConfig doubleAppear{0.2f}, doubleFlight{0.25f, "InBack", 0.3f}; // of the sign that doubles the number
        TweenConfig counterAppear{0.25f, "OutBack", 0.2f};
        float counterDelay = 0.6f;                // seconds until the number leaves; a doubled one waits for the sign
        TweenConfig counterRise{0.5f, "OutQuad"}; // the number fades, too
        float counterDistance = 80;
        Base::Color counterColor{1, 0.88f, 0.3f, 1}; // of a doubled number

        /// Returns the seconds from the moment when the number appears until it leaves.
        float DepartureOfCount(bool isDoubled) const;
        void Describe(Base::Fields& f);
    };

    void Describe(Base::Fields& f);

    /// Default picture of what flies; null if the template has none.
    std::shared_ptr<Engine::Sprite> DefaultSprite() const;
    /// Starts the flight of `flight.sprite`. Sets its `from` and its `trajectory`.
    Engine::Sequence Send(Flight flight, bool isDoubled, const AnimationConfig& config) const;
    /// Shows the amount during the flight. Callers need not wait for the returned sequence.
    Engine::Sequence Count(int amount, bool isDoubled, const AnimationConfig& config) const;

private:
    Engine::Ref<Engine::SceneObject> flyer, flyerDouble; // flyerDouble: the sign that doubles the number
    Engine::Ref<Engine::Image> flyerIcon;
    Engine::Ref<Engine::Text> flyerText;
};

} // namespace Dodi
