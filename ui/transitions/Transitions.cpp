#include "ui/transitions/Transitions.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"

#include <algorithm>
#include <utility>

namespace Dodi {

constexpr int TopOrder = 12'000; // above all frames

void TransitionCover::Describe(Base::Fields& f) {
    f("showTime", showTime)("hideTime", hideTime)("showSound", showSoundName)("bar", bar)("text", text);
    f("fillTime", fillTime)("quote", quote);
}

void TransitionCover::SetQuote(const std::string& term) const {
    if (quote) quote->SetTerm(term);
}

void TransitionCover::SetProgress(float progress, const std::string& caption) {
    target = std::max(target, progress);
    if (text) text->SetText(caption);
}

void TransitionCover::Update() {
    if (!bar) return;
    shown = std::clamp(shown + Engine::App().clock.Delta() / fillTime, 0.0f, target);
    bar->SetAnchors({0, 0}, {shown, 1});
}

void LoadingLabelAnimation::LateUpdate() {
    constexpr float DotPause = 0.4f;
    constexpr std::string_view Dots = "...";
    auto& text = *Object().Get<Engine::Text>();
    if (!text.GetText().ends_with(Dots)) text.SetText(text.GetText() + std::string(Dots));
    time += Engine::App().clock.Delta();
    const std::size_t shown = static_cast<std::size_t>(time / DotPause) % (Dots.size() + 1);
    const std::size_t first = text.Letters().size() - std::min(Dots.size(), text.Letters().size());
    for (std::size_t i = 0; first + i < text.Letters().size(); ++i)
        text.SetPose(first + i, {.alpha = i < shown ? 1.0f : 0.0f});
}

Transitions::~Transitions() {
    if (cover && Engine::Application::Exists()) cover->Object().Destroy();
}

Engine::Routine Transitions::Show(std::string name, float seconds) {
    const auto original = Engine::App().content.Load<Engine::SceneObject>("Transitions/" + name);
    if (!original) {
        Engine::Log::Error("There is no transition " + name);
        co_return;
    }
    if (cover) cover->Object().Destroy();
    Engine::Canvas& canvas = Engine::AddCanvas("Transition", nullptr, {1125, 2436}, 1);
    canvas.SetOrder(TopOrder);
    cover = Engine::Copy(*original, &canvas.Object()).Get<TransitionCover>();
    if (!cover->showSoundName.empty()) sounds.Play(cover->showSoundName);
    auto& group = *cover->Object().Get<Engine::CanvasGroup>();
    group.SetAlpha(0);
    co_await FadeTo(group, 1, seconds < 0 ? cover->showTime : seconds);
}

Engine::Routine Transitions::Hide() {
    if (!cover) co_return;
    const Engine::Ref<TransitionCover> leaving = std::exchange(cover, {});
    co_await FadeTo(*leaving->Object().Get<Engine::CanvasGroup>(), 0, leaving->hideTime);
    if (leaving) leaving->Object().Parent()->Destroy();
}

void Transitions::ShowProgress(const LoadingTask& task) const {
    if (cover) cover->SetProgress(task.Progress(), task.Name());
}

} // namespace Dodi
