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

class PaddingProgressBar;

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

    /// One of the game's texts; nothing where there is no place for it.
    void SetQuote(const std::string& term) const;
    /// The bar never goes back.
    void SetProgress(float progress, const std::string& caption);
    /// In place of that: a full bar, and how much has come.
    void SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes);
    /// For work in steps that are numbered, each so long a share of the bar: those before this one are done.
    void SetStepProgress(int stepId, float stepLength, float stepProgress);
    /// All is there: the bar hurries to its end.
    void Finish() { isFinishing = true; }
    /// An empty bar would take so many seconds.
    void ForceFillForTime(float seconds) { fillTime = seconds, Finish(); }
    void ShowProgressBar(bool isShown) const;
    void FadeProgressBar(float from, float to) const;
    bool IsFull() const { return !bar || isDownloading || shown >= 1; }
    /// In place of the bar stands that the player goes on with a touch. Whoever hears that touch lets the cover go.
    void SetTapToContinueText();
    void SetNoTapToContinueText();

    /// The screen is covered.
    bool HasCome() const;
    /// One that goes at once may go, one that moves away has gone.
    bool MayGo() const;
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void Appeared() { hasAppeared = true; }
    void OnShowAnimationFinished() { isShowFinished = true; }
    void OnHideAnimationFinished() { isHideFinished = true; }

    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> percent, text, tapToContinueText;
    Engine::Ref<Engine::TermText> quote;
    Engine::Tween blinking;
    float fillTime = 0.5f; // for all of it
    float smoothTime = 0;  // that the bar is behind; 0: it follows as fast as it can fill
    float headStart = 0;   // so far it gets by itself
    float shown = 0, speed = 0, progress = 0;
    float stepsDone = 0, stepLength = 0; // shares of the bar: the steps before this one, and this one
    int stepId = 0;
    bool isFinishing = false, isDownloading = false;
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
