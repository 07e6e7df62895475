/*
 * Presents paid rewards in a popup: an optional chest opens, the rewards spread out in rows, then
 * fly to their places on the home screen. Open queues the popup, and Play is the routine that runs
 * all the steps in order, waiting for each. Touches reach it only through `isTouched`, which the
 * button sets and Play clears. `done` is called at the end, or at once if there is nothing to
 * show.
 */
#include "meta/screens/RewardsWindow.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "meta/MainManager.h"
#include "meta/screens/MetaScreen.h"
#include "ui/widgets/ScreenTitle.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void RewardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("backdrop", backdrop)("title", title)("hint", hint)("rays", rays)("rewardsRoot", rewardsRoot)("chest", chest);
    f("touchButton", touchButton)("rewardSample", rewardSample);
}

void RewardsWindow::OnInitialize() {
    clicks += touchButton->Clicked.Subscribe([this] { isTouched = true; });
}

void RewardsWindow::Open(MainManager& game, PaidRewards rewards, std::function<void()> done) {
    if (rewards.rewards.empty()) {
        if (done) done();
        return;
    }
    // Shared, because the callback below is kept until the popup's turn and may run again; each
    // run gives Play its own copy.
    const auto paid = std::make_shared<PaidRewards>(std::move(rewards));
    const auto finish = [&game, hasMore = paid->hasMore, done = std::move(done)] {
        // If more rewards follow, the currency displays are left alone until the last batch.
        if (!hasMore) game.currencies.NotifyCurrenciesUpdated();
        if (done) done();
    };
    game.ui.Popups->Show("RewardsWindow", ShowingQueueType::EndOfQueue, [&game, paid, finish](BaseFrame* frame) {
        auto* window = dynamic_cast<RewardsWindow*>(frame);
        // Without the right window nothing can be played, but the caller still has to go on.
        if (!window) return finish();
        window->StopRoutines(); // it may come back from under another one
        window->StartRoutine(window->Play(game, *paid, finish));
    });
}

// Takes its arguments by value, since the routine goes on long after the caller's variables are
// gone.
Engine::Routine RewardsWindow::Play(MainManager& game, PaidRewards paid, std::function<void()> done) {
    isTouched = false;
    backdrop->SetAlpha(1);
    hint->SetActive(false);
    title->Localize(paid.titleTerm);
    title->PrepareAppearAnimation();
    title->PlayAppearAnimation();
    LayOut(paid.rewards);
    chest->Object().SetActive(!paid.chest.empty());
    rays->SetActive(paid.chest.empty());
    if (!paid.chest.empty()) co_await OpenChest(paid.chest);

    Ui().SoundManager().Play("UiSuccess");
    rays->SetActive(true);
    Engine::Sequence appearance = Engine::NewSequence();
    for (std::size_t i = 0; i < views.size(); ++i) {
        auto& view = views[i]->Object();
        const float at = 0.12f * static_cast<float>(i);
        // Must be read before the view is moved to the chest, or it would fly to where it already
        // is.
        const Vector3 place = view.LocalPosition();
        if (!paid.chest.empty()) view.SetPosition(chest->Object().Position());
        // Starts are 0.12 s apart: of 5 rewards the last starts at 0.48 s and arrives at 0.88 s.
        appearance.Insert(at, Engine::MoveLocalTo(view, place, 0.4f).SetEase(Ease::OutBack));
        appearance.Insert(at, Engine::ScaleTo(view, Vector3::One, 0.4f).SetEase(Ease::OutBack));
    }
    appearance.TieTo(Object());
    co_await appearance;
    hint->SetActive(true);
    // Forgets touches made during the chest and the appearance, so that the rewards stay up until
    // a new touch or for 2.5 s.
    isTouched = false;
    for (double end = App().clock.Now() + 2.5; !isTouched && App().clock.Now() < end;) co_await Engine::NextFrame();

    hint->SetActive(false);
    Engine::FadeTo(*backdrop, 0, 0.3f);
    if (chest->Object().IsActive()) Engine::ScaleTo(chest->Object(), Vector3::Zero, 0.25f).SetEase(Ease::InBack);
    const Engine::Ref<MetaScreen> screen = game.ui.Tabs->Find<MetaScreen>("MetaScreen");
    Engine::Sequence flight = Engine::NewSequence();
    // All are inserted at 0, because each flight begins with its own pause of 0.1 s per index.
    for (std::size_t i = 0; i < views.size(); ++i)
        flight.Insert(0, FlyHome(*views[i], screen, 0.1f * static_cast<float>(i)));
    flight.TieTo(Object());
    co_await flight;
    Ui().HideActiveFrame(*this);
    done();
}

/// It lands in the middle, waits for a touch, trembles and is open.
Engine::Routine RewardsWindow::OpenChest(std::string picture) {
    auto& object = chest->Object();
    chest->SetSprite(App().content.Load<Engine::Sprite>(picture));
    object.SetLocalScale(Vector3::Zero);
    co_await Engine::ScaleTo(object, Vector3::One, 0.5f).SetEase(Ease::OutBack);
    hint->SetActive(true);
    // Has no time limit. A touch during the landing counts too, as the flag was last cleared at
    // the start of Play.
    co_await Engine::Until([this] { return isTouched; });
    hint->SetActive(false);
    co_await Engine::PunchRotation(object, {0, 0, 9}, 0.5f, 12);
    chest->SetSprite(App().content.Load<Engine::Sprite>(picture + "Open"));
    // Not awaited: the chest still wobbles while the rewards come out.
    Engine::PunchScale(object, {0.2f, -0.15f, 0}, 0.5f, 5);
}

/// In rows of up to four.
void RewardsWindow::LayOut(std::span<const RewardInfo> rewards) {
    constexpr int most = 4;
    constexpr float width = 240, height = 280;
    views = ShowRewards(*rewardsRoot, *rewardSample, rewards);
    // Rounds up: 5 rewards give (5 + 3) / 4 = 2 rows.
    const int count = static_cast<int>(views.size()), rows = (count + most - 1) / most;
    for (int i = 0; i < count; ++i) {
        const int row = i / most, inRow = std::min(most, count - row * most);
        auto& view = views[static_cast<std::size_t>(i)]->Object();
        // Centres each row by its own length. With 5 rewards the first row has x = -360, -120,
        // 120, 360 at y = 140, and the single one below has x = 0 at y = -140.
        view.SetLocalPosition({width * (static_cast<float>(i % most) - static_cast<float>(inRow - 1) / 2),
                               height * (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)), 0});
        view.SetLocalScale(Vector3::Zero);
    }
}

// Without a home screen the view only shrinks away after its delay.
Engine::Tween RewardsWindow::FlyHome(RewardView& view, Engine::Ref<MetaScreen> screen, float delay) const {
    auto& object = view.Object();
    Engine::Sequence way = Engine::NewSequence();
    way.AppendPause(delay);
    if (screen) {
        const Vector3 target = screen->PlaceOf(view.Reward()).Position();
        way.Append(Engine::ScaleTo(object, Vector3::One * 1.2f, 0.15f));
        way.Append(Engine::MoveTo(object, target, 0.45f).SetEase(Ease::InQuad));
        way.Join(Engine::ScaleTo(object, Vector3::One * 0.55f, 0.45f).SetEase(Ease::InQuad));
        // Runs on arrival, before the last shrinking. The reward is copied, so this doesn't depend
        // on the view, and `screen` is tested again because it may have gone meanwhile.
        way.Append([screen, reward = view.Reward()] {
            if (screen) screen->Receive(reward);
        });
    }
    way.Append(Engine::ScaleTo(object, Vector3::Zero, 0.08f));
    return way;
}

} // namespace Dodi
