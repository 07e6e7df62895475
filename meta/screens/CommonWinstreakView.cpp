/*
 * Two views of the win streak that read everything they show from a WinStreakManager and keep no
 * reference to it. The animated one remembers whether it was shown before: the first SetInfo sets
 * the bar at once, and later ones play a sequence if the progress has changed. That sequence moves
 * the bar through SetProgress, as screens do that set it directly. The plain one sets its parts at
 * once and switches between a level text and the bar.
 */
#include "meta/screens/CommonWinstreakView.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "meta/match3/WinStreakManager.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void CommonWinstreakView::Describe(Base::Fields& f) {
    FIELDS(f, labelText, progressText, progress, progressFill, icon, rays);
}

// Read before an animation can change it, because SetInfo and AnimateTo return the rays to this
// value.
void CommonWinstreakView::Created() { originalRaysFade = rays->Alpha(); }

void CommonWinstreakView::SetInfo(const WinStreakManager& streak) {
    // An animation that is still running may have left the icon small and the rays faded. It is
    // stopped first, so that it can't overwrite the values set below, and then size and alpha are
    // restored.
    animationSequence.Kill();
    SetLabelText(streak.LabelTerm());
    rays->SetAlpha(originalRaysFade);
    for (auto& part : {icon, rays}) part->Object().SetLocalScale(Vector3::One);
    const float target = streak.GetProgress();
    // Text and icon address are copied now, because an animation calls this later, when the streak
    // may have changed again.
    const auto showNew = [this, text = streak.GetProgressText(), iconAddress = streak.GetMirroredIcon()] {
        SetProgressText(text);
        SetIcon(App().content.Load<Engine::Sprite>(iconAddress));
    };
    // The flag is set even if the progress is the same. In that case text and icon are still
    // refreshed, only without animation.
    if (std::exchange(wasShown, true) && !Base::NearlyEqual(progress->Value(), target))
        return AnimateTo(target, showNew);
    showNew();
    SetProgress(target);
}

void CommonWinstreakView::SetProgress(float value) {
    constexpr float ProgressStartThreshold = 0.03f; // a shorter bar would show only its round ends
    progressFill->SetActive(value > ProgressStartThreshold);
    progress->SetValue(Base::Clamp01(value));
}

void CommonWinstreakView::SetLabelText(const std::string& text) const { labelText->Localize(text); }
void CommonWinstreakView::SetProgressText(const std::string& text) const { progressText->SetText(text); }
void CommonWinstreakView::SetIcon(std::shared_ptr<Engine::Sprite> sprite) const { icon->SetSprite(std::move(sprite)); }

/// Fills or empties the bar. Meanwhile the old icon shrinks, and the new one grows.
void CommonWinstreakView::AnimateTo(float target, const std::function<void()>& showNew) {
    // With these times the icon shrinks from 0.27 to 0.77 and grows until 1.07; the second sparks
    // come at 0.83, shortly after it has begun to grow.
    constexpr float start = 0.27f, shrinkTime = 0.5f, growTime = 0.3f, sparksBeforeEnd = 0.24f; // seconds
    if (target <= 0) PlaySound("WinStreakProgressLose");
    animationSequence = Engine::NewSequence();
    const auto add = [this](float at, float seconds, float iconSize, float raysSize, float alpha, Ease ease) {
        animationSequence.Insert(at, Engine::ScaleTo(icon->Object(), Vector3::One * iconSize, seconds).SetEase(ease));
        animationSequence.Insert(at, Engine::ScaleTo(rays->Object(), Vector3::One * raysSize, seconds).SetEase(ease));
        animationSequence.Insert(at, Engine::FadeTo(*rays, alpha, seconds).SetEase(ease));
    };
    animationSequence.Insert(start, [this] { PlayEffect("ui/Sparks", progress->Object()); });
    // Starts from the value the bar has at the moment, so a stopped animation continues without a
    // jump. Going through SetProgress also hides the fill as soon as the bar gets too short.
    animationSequence.Insert(start, Engine::Animate(
                                        *this, [](CommonWinstreakView& view) { return view.progress->Value(); },
                                        &CommonWinstreakView::SetProgress, target, shrinkTime)
                                        .SetEase(Ease::InSine));
    add(start, shrinkTime, 0.15f, 0.45f, 0, Ease::InSine);
    // Text and icon change when the icon is at its smallest and the rays are invisible, which
    // hides the swap.
    animationSequence.Insert(start + shrinkTime, showNew);
    add(start + shrinkTime, growTime, 1, 1, originalRaysFade, Ease::OutBack);
    animationSequence.Insert(start + shrinkTime + growTime - sparksBeforeEnd, [this] {
        PlayEffect("ui/Sparks", icon->Object());
        App().haptics.Play(Engine::Haptic::Medium);
    });
    // The steps use `this`, so the sequence is bound to the object.
    animationSequence.TieTo(Object());
}

// --- WinStreakInfoView

void WinStreakInfoView::Describe(Base::Fields& f) {
    FIELDS(f, labelText, levelText, progressText, progress, progressFill, progressStartThreshold, icon,
           winStreakTutorial, button, winStreakTutorialButton);
}

void WinStreakInfoView::Created() {
    for (const auto& pressable : {button, winStreakTutorialButton})
        connections += pressable->Clicked.Subscribe([this] {
            // Hidden before the signal is raised, so a listener can show the tutorial again.
            SetupTutorial(false);
            OnClick.Raise();
        });
}

void WinStreakInfoView::SetInfo(const WinStreakManager& streak) {
    labelText->SetText(Engine::Translate(streak.LabelTerm()));
    levelText->SetText(streak.GetLevelText());
    progressText->SetText(streak.GetProgressText());
    // Level text and bar exclude each other. Both are filled in either case, so switching needs
    // nothing more.
    levelText->Object().SetActive(!streak.IsEnabled());
    progress->Object().SetActive(streak.IsEnabled());
    progress->SetValue(streak.GetProgress());
    progressFill->SetActive(progress->Value() > progressStartThreshold);
    icon->SetSprite(App().content.Load<Engine::Sprite>(streak.GetIcon()));
}

} // namespace Dodi
