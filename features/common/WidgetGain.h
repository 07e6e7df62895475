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

/// What a level has brought for an event. It flies from the side of the screen to the button of the event; a number
/// beside it says how much it is, and rises away.
class WidgetGain {
public:
    struct Look {
        // It comes from a share of the way from the middle of the screen to the button: what other buttons receive at
        // the same time has its own row, or the other half.
        float startDistance = 0.4f;
        std::string flight = "flights/EventItems";
        bool fliesAsOne = false; // however much it is
        float growTime = 0;      // of what is seen to be doubled before it leaves; else that is said on the way
        TweenConfig doubleAppear{0.2f}, doubleFlight{0.25f, "InBack", 0.3f}; // of the sign that doubles the number
        TweenConfig counterAppear{0.25f, "OutBack", 0.2f};
        float counterDelay = 0.6f;                // until the number leaves; later when it is doubled
        TweenConfig counterRise{0.5f, "OutQuad"}; // while it fades
        float counterDistance = 80;
        Base::Color counterColor{1, 0.88f, 0.3f, 1}; // once it is doubled

        float DepartureOfCount(bool isDoubled) const;
        void Describe(Base::Fields& f);
    };

    void Describe(Base::Fields& f);

    /// What flies in, where the template says so.
    std::shared_ptr<Engine::Sprite> Picture() const;
    /// The flight says what it is, how much, and where it goes.
    Engine::Sequence Send(Flight flight, bool isDoubled, const Look& look) const;
    /// How much it is, while that flies. Nobody need wait for it.
    Engine::Sequence Count(int amount, bool isDoubled, const Look& look) const;

private:
    Engine::Ref<Engine::SceneObject> flyer, flyerDouble; // the second one doubles the number
    Engine::Ref<Engine::Image> flyerIcon;
    Engine::Ref<Engine::Text> flyerText;
};

} // namespace Dodi
