#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/ui/CanvasGroup.h"

#include <string>

namespace Engine {
class Animator;
class TermText;
class Text;
} // namespace Engine

namespace Dodi {

class GUITransitionProgressBar;

/// Covers the screen while the game behind it is changed. A cover with an animator appears by the state "appear", and
/// goes on with "idle"; others fade in.
class TransitionCover final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// How the cover disappears. Fades: it fades out. AtOnce: it is gone at once, but not before it has appeared
    /// ("Appeared", or the end of the present loop of "idle"). Moves: it moves away by the animator's state
    /// "disappear".
    enum class Leaving { Fades, AtOnce, Moves };
    friend ENUM_NAMES(Leaving, Fades, AtOnce, Moves);
    Leaving leaving = Leaving::Fades;

    // Seconds.
    float showTime = 1, hideTime = 1;
    float stayTime = 0;    // after everything is loaded
    float restTime = 0.2f; // in which the rest fades out after the veil
    std::string showSoundName;
    Engine::Ref<Engine::Animator> animator;
    /// Part that fades out first; the rest follows. Null: all of it fades out together.
    Engine::Ref<Engine::CanvasGroup> veil;
    Engine::Ref<GUITransitionProgressBar> bar;

    /// Shows a localized text, if the cover has a place for it.
    void SetQuote(const std::string& term) const;
    void SetProgress(float progress, const std::string& caption) const;
    void SetDownloadProgress(std::int64_t downloadedBytes, std::int64_t totalBytes, const std::string& caption) const;
    void ShowProgressBar(bool isShown) const;
    /// Shows "tap to continue" in place of the bar. The text blinks when the cover has appeared. The caller has to
    /// react to the touch, and hide the cover.
    void SetTapToContinueText();
    void SetNoTapToContinueText();

    /// Returns true if a cover with an animator hides the screen, which is when "appear" has been played. Always true
    /// for others, even while they fade in.
    bool HidesScreen() const;
    /// Called by the cover's animation: from now on a cover with Leaving::AtOnce may be removed.
    void Appeared() { hasAppeared = true; }
    /// Called when the cover hides the screen. Lets the text of SetTapToContinueText() blink.
    void OnShowComplete();
    /// Returns how often "idle" has been played to its end.
    int IdleLoops() const;
    /// Returns true if the cover may be removed. One that disappears at once may go when it has appeared, but at the
    /// latest after one more loop of "idle" than `idleLoops`; one that moves must have moved away.
    bool CanBeRemoved(int idleLoops) const;
    void Describe(Base::Fields& f) override;

private:
    void OnShowAnimationFinished() { isShowFinished = true; }
    void OnHideAnimationFinished() { isHideFinished = true; }

    Engine::Ref<Engine::Text> text, tapToContinueText;
    Engine::Ref<Engine::TermText> quote;
    Engine::Tween blinking;
    bool mayBlink = false;                                                    // set by OnShowComplete()
    bool hasAppeared = false, isShowFinished = false, isHideFinished = false; // set by its animation
};

/// Lets dots appear one after the other at the end of the text on the same object, as long as something is going on.
class LoadingLabelAnimation final : public Engine::Component {
public:
    void Describe(Base::Fields&) override {}

protected:
    void LateUpdate() override;

private:
    float time = 0;
};

} // namespace Dodi
