#include "ui/transitions/Transitions.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/TransitionCover.h"

#include <utility>

namespace Dodi {

using Engine::App;

constexpr int TopOrder = 12'000; // above all frames
constexpr const char* Usual = "QuonLogo";

static std::string AddressOf(const std::string& name) { return "Transitions/" + name; }

Transitions::~Transitions() {
    if (cover && Engine::Application::Exists()) cover->Object().Parent()->Destroy();
}

void Transitions::Prewarm(const std::vector<std::string>& names) {
    for (const std::string& name : names)
        warm.push_back(App().content.StartLoading<Engine::SceneObject>(AddressOf(name)));
}

Engine::Routine Transitions::Show(std::string name, float seconds, GameState from, GameState to) {
    auto original = App().content.Load<TransitionCover>(AddressOf(name));
    if (!original) {
        Engine::Log::Error("Unknown transition: type " + name);
        original = App().content.Load<TransitionCover>(AddressOf(Usual));
        if (!original) co_return;
    }
    if (cover) cover->Object().Parent()->Destroy();
    Engine::Canvas& canvas = Engine::AddCanvas("Transition", nullptr, {1125, 2436}, 1);
    canvas.SetOrder(TopOrder);
    const Engine::Ref<TransitionCover> shown = &Engine::Copy(*original, &canvas.Object());
    cover = shown;
    if (!cover->showSoundName.empty()) sounds.Play(cover->showSoundName);
    const auto tell = [&](const char* what) {
        Engine::Log::Message(Base::Format("{0} animation on transition from {1} to {2} transition {3}", what,
                                          Base::NameOf(from), Base::NameOf(to), name));
    };
    tell("Start");
    if (cover->animator && seconds != 0) {
        cover->animator->Play("appear");
        cover->animator->Advance(0);
        co_await Engine::Until([shown] { return !shown || shown->animator->Current().played >= 1; });
    } else if (!cover->animator) {
        auto& group = *cover->Object().Get<Engine::CanvasGroup>();
        group.SetAlpha(0);
        co_await FadeTo(group, 1, seconds < 0 ? cover->showTime : seconds);
    }
    if (shown && shown->animator) shown->animator->Play("idle");
    tell("Done");
}

Engine::Routine Transitions::Finish() const {
    if (!cover) co_return;
    cover->Finish();
    const double until = App().clock.UnscaledNow() + cover->stayTime;
    co_await Engine::Until(
        [finished = cover, until] { return !finished || (finished->IsFull() && App().clock.UnscaledNow() >= until); });
}

Engine::Routine Transitions::Hide() {
    if (!cover) co_return;
    const Engine::Ref<TransitionCover> leaving = std::exchange(cover, {});
    constexpr float RestFollows = 0.2f; // seconds
    const bool hasVeil = bool(leaving->veil);
    if (hasVeil) co_await FadeTo(*leaving->veil, 0, leaving->hideTime);
    if (!leaving) co_return;
    co_await FadeTo(*leaving->Object().Get<Engine::CanvasGroup>(), 0, hasVeil ? RestFollows : leaving->hideTime);
    if (leaving) leaving->Object().Parent()->Destroy();
}

bool Transitions::IsShown() const { return bool(cover); }
TransitionCover* Transitions::Current() const { return cover.Get(); }

void Transitions::ShowProgress(const LoadingTask& task) const {
    if (!cover) return;
    cover->SetProgress(task.Progress(), Engine::Translate("main.loading") + "..." +
                                            MegabytesText(task.DownloadedBytes(), task.TotalBytes()));
}

void Transitions::SetQuote(const std::string& term) const {
    if (cover) cover->SetQuote(term);
}

} // namespace Dodi
