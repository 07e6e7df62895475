#pragma once

#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"
#include "widgets/TweenConfig.h"

#include <functional>
#include <string>

namespace Engine {
class Text;
}

namespace Dodi {

class PaddingProgressBar;

/// The bar on the button of an event, with a number on it: how far the player is.
class WidgetBar {
public:
    struct Look {
        TweenConfig slider{0.55f, "OutQuad"}; // how it fills,
        float callbackEnding = 0;             // so long before it is there what follows begins,
        bool countsWithBar = true;            // and the number with it; else it is there at once
        void Describe(Base::Fields& f);
    };
    /// Who has it hears when it has filled to its end.
    WidgetBar(const Look& look, std::function<void()> isFull) : look(look), isFull(std::move(isFull)) {}
    void Describe(Base::Fields& f);

    void Show(int value, int target);
    /// The number alone: the bar follows.
    void ShowCount(int value, int target) const;
    Engine::Routine FillTo(int value, int target);
    /// A prize covers such a share of its end.
    void SetRightPadding(float share) const;

    /// Some say in their empty bar which level opens them, and something else below it.
    bool SaysLock() const { return static_cast<bool>(lockText); }
    void SayLock(const std::string& text) const;

private:
    const Look& look;
    const std::function<void()> isFull;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> barText;
    Engine::Ref<Engine::Text> lockText; // says which level opens it, if the state does not
    float shownValue = 0;
    Engine::Tween filling;
};

} // namespace Dodi
