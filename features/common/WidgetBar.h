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
    struct AnimationConfig {
        TweenConfig slider{0.55f, "OutQuad"}; // animation of the bar
        float callbackEnding = 0;             // seconds; FillTo() returns this much before the end
        bool countsWithBar = true;            // the number counts with the bar; else it jumps to the new value
        void Describe(Base::Fields& f);
    };
    /// `onFull` is called when the bar has reached its target.
    WidgetBar(const AnimationConfig& config, std::function<void()> onFull)
        : config(config), onFull(std::move(onFull)) {}
    void Describe(Base::Fields& f);

    void Show(int value, int target);
    /// Changes the number without the bar.
    void ShowCount(int value, int target) const;
    Engine::Routine FillTo(int value, int target);
    /// Keeps the right end of the bar free, where a prize covers it. `fraction` is a part of the bar's width.
    void SetRightPadding(float fraction) const;

    /// True if the (empty) bar has a text of its own for the level that unlocks the event.
    bool HasLockText() const { return static_cast<bool>(lockText); }
    void ShowLockText(const std::string& text) const;

private:
    const AnimationConfig& config;
    const std::function<void()> onFull;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> barText;
    Engine::Ref<Engine::Text> lockText; // may be missing; see HasLockText()
    float shownValue = 0;
    Engine::Tween filling;
};

} // namespace Dodi
