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

/// Covers the screen while the game behind it is changed. One with an animator comes in by its state "appear", and goes
/// on with "idle"; others fade in.
class TransitionCover final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// How it goes. It fades; or it is gone at once, but not before it has come ("Appeared", or the end of its first
    /// "idle"); or it moves away by its animator's state "disappear".
    enum class Leaving { Fades, AtOnce, Moves };
    friend ENUM_NAMES(Leaving, Fades, AtOnce, Moves);
    Leaving leaving = Leaving::Fades;

    // Seconds.
    float showTime = 1, hideTime = 1;
    float stayTime = 0;    // when all is there
    float restTime = 0.2f; // in which the rest follows the veil
    std::string showSoundName;
    Engine::Ref<Engine::Animator> animator;
    /// What fades away when the cover goes; the rest follows. Without it, all does.
    Engine::Ref<Engine::CanvasGroup> veil;
    Engine::Ref<GUITransitionProgressBar> bar;

    /// One of the game's texts; nothing where there is no place for it.
    void SetQuote(const std::string& term) const;
    void SetProgress(float progress, const std::string& caption) const;
    void SetDownloadProgress(std::int64_t downloadedBytes, std::int64_t totalBytes, const std::string& caption) const;
    void ShowProgressBar(bool isShown) const;
    /// In place of the bar stands that the player goes on with a touch; it blinks when the cover has come. Whoever hears
    /// that touch lets the cover go.
    void SetTapToContinueText();
    void SetNoTapToContinueText();

    /// The screen is covered.
    bool HasCome() const;
    void Appeared() { hasAppeared = true; }
    void OnShowComplete();
    int LoopsOfIdle() const;
    /// One that goes at once may go, at the latest when it has idled once more than so many times; one that moves away
    /// has gone.
    bool MayGo(int loopsOfIdle) const;
    void Describe(Base::Fields& f) override;

private:
    void OnShowAnimationFinished() { isShowFinished = true; }
    void OnHideAnimationFinished() { isHideFinished = true; }

    Engine::Ref<Engine::Text> text, tapToContinueText;
    Engine::Ref<Engine::TermText> quote;
    Engine::Tween blinking;
    bool isShowComplete = false;
    bool hasAppeared = false, isShowFinished = false, isHideFinished = false; // as its animation says
};

/// Lets dots come and go behind the text beside it: something is going on.
class LoadingLabelAnimation final : public Engine::Component {
public:
    void Describe(Base::Fields&) override {}

protected:
    void LateUpdate() override;

private:
    float time = 0;
};

} // namespace Dodi
