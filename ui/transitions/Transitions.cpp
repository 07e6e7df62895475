/*
 * Covers the screen during a change of game state and uncovers it afterwards. Show() copies a
 * template onto a canvas of its own and waits in Appear(); Hide() moves the reference from `cover`
 * to `leaving`, waits for the cover to go and destroys that canvas. Both are routines that run
 * over many frames, in which the cover can be destroyed or replaced, so they work on a local
 * reference and test it after waiting. Progress, downloads and quotes go to the current cover and
 * are dropped if there is none.
 */
#include "ui/transitions/Transitions.h"

#include "app/configs/Shipped.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/ImageTransition.h"
#include "ui/transitions/PrefabTransitionSettings.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/TransitionCover.h"
#include "ui/transitions/TransitionProgressBar.h"
#include "widgets/LingeringDark.h"

#include <utility>

namespace Dodi {

using Engine::App;

constexpr int TopOrder = 12'000; // above all frames
constexpr const char *DefaultCover = "QuonLogo", *SettingsOfCovers = "Records/PrefabTransitionSettings";

static std::string AddressOf(const std::string& name) { return "Transitions/" + name; }

static std::string AddressOf(const PrefabTransitionSettings::PrefabTransitionSetting& setting) {
    // A reference in the setting wins over the address made from its key.
    return setting.PrefabRef ? setting.PrefabRef.Address() : AddressOf(setting.Key);
}

/// Returns null if there is no cover with this name.
static std::shared_ptr<TransitionCover> FindCover(const std::string& name) {
    const auto config = LoadRecord<PrefabTransitionSettings>(SettingsOfCovers);
    const auto* setting =
        config ? Base::FindBy(config->settings, name, &PrefabTransitionSettings::PrefabTransitionSetting::Key)
               : nullptr;
    // A cover needs no setting: without a record, or without an entry for the name, the address
    // comes from the name alone, such as "Transitions/QuonLogo".
    return App().content.Load<TransitionCover>(setting ? AddressOf(*setting) : AddressOf(name));
}

// Finds out by loading the cover, not just by looking for a setting.
bool Transitions::Has(const std::string& name) { return FindCover(name) != nullptr; }

Transitions::~Transitions() {
    if (!Engine::Application::Exists()) return;
    // The canvases survive a change of scene, so they have to be removed here. Either reference
    // may be null.
    for (const auto& visibleCover : {cover, leaving})
        if (visibleCover) visibleCover->Object().Parent()->Destroy();
}

void Transitions::PrewarmAsync() {
    const auto config = LoadRecord<PrefabTransitionSettings>(SettingsOfCovers);
    if (!config) return;
    // Nothing waits for these loads; they are kept in `preloaded` as long as this object lives.
    // The addresses are made as in FindCover(), so that Show() asks for the same ones.
    for (const auto& setting : config->settings)
        if (setting.PrewarmOnLoad)
            preloaded.push_back(App().content.StartLoading<Engine::SceneObject>(AddressOf(setting)));
}

/// Lets a cover appear; ends when the screen is covered.
static Engine::Routine Appear(Engine::Ref<TransitionCover> cover, float seconds) {
    const bool movesByItself = cover->leaving == TransitionCover::Leaving::Moves;
    if (movesByItself && cover->bar) cover->bar->Fade(0, 1);
    // A cover with an animator plays "appear", or skips it if `seconds` is 0. One without an
    // animator fades in through its canvas group instead.
    if (cover->animator && seconds != 0) {
        cover->animator->Play("appear");
        cover->animator->Advance(0);
        // The first test ends the wait if the cover is destroyed meanwhile; otherwise the routine
        // would use a dead object.
        co_await Engine::Until([cover] { return !cover || cover->HidesScreen(); });
    } else if (!cover->animator) {
        auto& group = *cover->Object().Get<Engine::CanvasGroup>();
        group.SetAlpha(0);
        co_await FadeTo(group, 1, seconds < 0 ? cover->showTime : seconds);
    }
    // Play() returns false if there is no "idle" animation; then the cover is told directly that
    // it has appeared.
    if (cover && cover->animator && !movesByItself && !cover->animator->Play("idle")) cover->Appeared();
}

/// Lets a cover disappear; ends when nothing of it is left.
static Engine::Routine Disappear(Engine::Ref<TransitionCover> cover, std::function<void()> onHalfAnimationFinished) {
    using enum TransitionCover::Leaving;
    if (cover->leaving == Moves) {
        if (cover->bar) cover->bar->Fade(1, 0);
        if (cover->animator && !cover->animator->Play("disappear")) co_return; // there is no such animation
    }
    // Covers that don't fade are finished when CanBeRemoved() says so. It gets the number of idle
    // loops as it was when the wait began. `onHalfAnimationFinished` isn't called on this path.
    if (cover->leaving != Fades) {
        co_await Engine::Until([cover, loops = cover->IdleLoops()] { return !cover || cover->CanBeRemoved(loops); });
        co_return;
    }
    // With a veil, only the veil fades during `hideTime`, and the whole cover follows during
    // `restTime`. Without one, the whole cover fades at once.
    const bool hasVeil = bool(cover->veil);
    auto fading = Engine::NewSequence();
    fading.Append(FadeTo(hasVeil ? *cover->veil : *cover->Object().Get<Engine::CanvasGroup>(), 0, cover->hideTime));
    // Runs beside the fade, not after it: with a `hideTime` of 0.6 the callback comes at 0.3
    // seconds.
    if (onHalfAnimationFinished && !cover->animator)
        fading.Insert(cover->hideTime / 2, std::move(onHalfAnimationFinished));
    co_await fading;
    if (cover && hasVeil) co_await FadeTo(*cover->Object().Get<Engine::CanvasGroup>(), 0, cover->restTime);
}

Engine::Routine Transitions::Show(std::string name, float seconds, GameState from, GameState to) {
    auto original = FindCover(name);
    if (!original) {
        Engine::Log::Error("Unknown transition: type " + name);
        original = FindCover(DefaultCover);
        if (!original) co_return;
    }
    // The old cover goes only after a new one has been found, so a failed search leaves it on the
    // screen.
    if (cover) cover->Object().Parent()->Destroy();
    Engine::Canvas& canvas = Engine::AddCanvas("Transition", nullptr, {1125, 2436}, 1);
    canvas.SetOrder(TopOrder);
    App().scenes.MakeSurvive(canvas.Object()); // a craft has a scene of its own, which is unloaded behind the cover
    // The local reference stays with this cover, while `cover` can be emptied by Hide() or
    // replaced by another Show() during the wait below.
    const Engine::Ref<TransitionCover> newCover = &Engine::Copy(*original, &canvas.Object());
    cover = newCover;
    newCover->Object().AddChild("Dark").Add<LingeringDark>(); // keeps the screen dimmed until it is covered
    if (const auto* const image = newCover->Object().Get<ImageTransition>()) image->Choose(from, to);
    for (auto* const picture : newCover->Object().GetAllBelow<BlurredPicture>(Engine::Inactive::Too))
        picture->Show(from);
    if (!cover->showSoundName.empty()) sounds.Play(cover->showSoundName);
    // Captures by reference, which works across the wait because the parameters are held by the
    // routine itself.
    const auto log = [&](const char* what) {
        Engine::Log::Message(Base::Format("{0} animation on transition from {1} to {2} transition {3}", what,
                                          Base::NameOf(from), Base::NameOf(to), name));
    };
    log("Start");
    co_await Appear(newCover, seconds);
    if (newCover) newCover->OnShowComplete();
    log("Done");
}

Engine::Routine Transitions::Hide(std::function<void()> onHalfAnimationFinished) {
    if (!cover) co_return;
    LingeringDark::End();
    // Emptying `cover` at once makes IsShown() false and lets a new Show() begin while this cover
    // is still leaving. `leaving` keeps IsAnyVisible() true and lets the destructor find it.
    const Engine::Ref<TransitionCover> oldCover = leaving = std::exchange(cover, {});
    // An earlier Hide() may have left this set.
    isEnding = false;
    if (oldCover->bar) oldCover->bar->ForceFillForTime(0.05f); // it must look full before it fades
    if (oldCover->stayTime > 0) co_await Engine::Seconds(oldCover->stayTime);
    if (!oldCover) co_return; // then this object may be gone, too: its destructor removes the cover
    // Without any fading time, the cover stays for two more frames while IsAnyVisible() is false
    // already, and the callback comes after them.
    if (oldCover->leaving == TransitionCover::Leaving::Fades && oldCover->hideTime <= 0) {
        isEnding = true;
        for (int frame = 0; frame < 2; ++frame) co_await Engine::NextFrame();
        if (onHalfAnimationFinished) onHalfAnimationFinished();
    } else {
        co_await Disappear(oldCover, std::move(onHalfAnimationFinished));
    }
    if (oldCover) oldCover->Object().Parent()->Destroy();
}

bool Transitions::IsShown() const { return bool(cover); }
TransitionCover* Transitions::Current() const { return cover.Get(); }

void Transitions::ShowProgress(const LoadingTask& task, const std::string& caption) const {
    if (cover) cover->SetProgress(task.Progress(), caption);
}

void Transitions::ShowDownload(std::int64_t downloadedBytes, std::int64_t totalBytes,
                               const std::string& caption) const {
    if (cover) cover->SetDownloadProgress(downloadedBytes, totalBytes, caption);
}

void Transitions::SetQuote(const std::string& term) const {
    if (cover) cover->SetQuote(term);
}

} // namespace Dodi
