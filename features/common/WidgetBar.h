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

/// Progress bar on the button of an event, with a text such as "3/10".
class WidgetBar {
public:
    struct Look {
        TweenConfig slider{0.55f, "OutQuad"}; // animation of the bar
        float callbackEnding = 0;             // seconds; FillTo() returns this much before the end
        bool countsWithBar = true;            // the number counts with the bar; else it jumps to the new value
        void Describe(Base::Fields& f);
    };
    /// `isFull` is called when the bar has reached its target.
    WidgetBar(const Look& look, std::function<void()> isFull) : look(look), isFull(std::move(isFull)) {}
    void Describe(Base::Fields& f);

    void Show(int value, int target);
    /// Changes the number without the bar.
    void ShowCount(int value, int target) const;
    Engine::Routine FillTo(int value, int target);
    /// Keeps the right end of the bar free, where a prize covers it. `share` is a part of the bar's width.
    void SetRightPadding(float share) const;

    /// True if the (empty) bar has a text of its own for the level that unlocks the event.
    bool SaysLock() const { return static_cast<bool>(lockText); }
    void SayLock(const std::string& text) const;

private:
    const Look& look;
    const std::function<void()> isFull;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> barText;
    Engine::Ref<Engine::Text> lockText; // may be missing; see SaysLock()
    float shownValue = 0;
    Engine::Tween filling;
};

} // namespace Dodi
