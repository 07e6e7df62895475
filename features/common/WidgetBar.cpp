/*
 * Drives a progress bar and its text from a value and a target. Show() sets both at once and
 * remembers the value; FillTo() animates from the remembered value, so a new filling goes on from
 * where the last one stood.
 */
#include "features/common/WidgetBar.h"

#include "base/Text.h"
#include "engine/text/Text.h"
#include "features/common/PrizeView.h"
#include "ui/widgets/Widgets.h"

#include <cmath>

namespace Dodi {

void WidgetBar::AnimationConfig::Describe(Base::Fields& f) { FIELDS(f, slider, callbackEnding, countsWithBar); }

void WidgetBar::Describe(Base::Fields& f) { FIELDS(f, bar, barText, lockText); }

void WidgetBar::Show(int value, int target) {
    shownValue = static_cast<float>(value);
    ShowProgress(*bar, *barText, value, target);
}

void WidgetBar::ShowCount(int value, int target) const { barText->SetText(Base::Format("{0}/{1}", value, target)); }

Engine::Routine WidgetBar::FillTo(int value, int target) {
    const auto show = [this, value, target](float currentValue) {
        const int counted = config.countsWithBar ? static_cast<int>(std::lround(currentValue)) : value;
        ShowProgress(*bar, *barText, counted, target);
        // Has to follow ShowProgress(), which sets the bar from the rounded number: at 3.4 of 10
        // the text says 3/10 while the bar stands at 0.34.
        bar->SetValue(target > 0 ? currentValue / static_cast<float>(target) : 0); // moves smoothly, unlike the number
        shownValue = currentValue;
    };
    const TweenConfig& slider = config.slider;
    filling.Kill(); // FillTo() may return before the end of the previous animation
    filling =
        slider.Run(Engine::Animate([this] { return shownValue; }, show, static_cast<float>(value), slider.duration))
            .OnComplete([this, value, target] {
                if (value >= target) onFull();
            })
            .TieTo(bar->Object());
    // With a positive callbackEnding the routine ends while the tween still runs, so onFull() may
    // come after it.
    co_await Engine::Seconds(filling.Duration() - config.callbackEnding);
}

void WidgetBar::SetRightPadding(float fraction) const { bar->SetRightPadding(fraction); }

// Needs HasLockText() to be true.
void WidgetBar::ShowLockText(const std::string& text) const {
    lockText->SetText(text);
    bar->SetValue(0);
}

} // namespace Dodi
