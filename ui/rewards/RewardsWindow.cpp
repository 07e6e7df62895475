#include "ui/rewards/RewardsWindow.h"

#include "app/economy/Currencies.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Effects.h"
#include "ui/widgets/ScreenTitle.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

void RewardsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("backdrop", backdrop)("title", title)("pressToOpen", pressToOpen)("pressToTake", pressToTake)("rays", rays);
    f("rewardsRoot", rewardsRoot)("chest", chest)("touchButton", touchButton)("rewardSample", rewardSample);
    f("coins", coins)("description", description);
}

void RewardsWindow::OnInitialize() {
    clicks += touchButton->Clicked.Subscribe([this] { ++touches; });
}

void RewardsWindow::Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done) {
    if (rewards.rewards.empty()) {
        if (done) done();
        return;
    }
    int coinsBefore = currencies.GetHardCurrency();
    for (const RewardInfo& reward : rewards.rewards)
        if (reward.Type == "Currency" && reward.Subtype == "Hard") coinsBefore -= reward.Amount;
    const auto paid = std::make_shared<PaidRewards>(std::move(rewards));
    const auto finish = [&currencies, hasMore = paid->hasMore, done = std::move(done)] {
        if (!hasMore) currencies.NotifyCurrenciesUpdated();
        if (done) done();
    };
    ui.Popups->Show("RewardsWindow", ShowingQueueType::EndOfQueue, [paid, coinsBefore, finish](BaseFrame* frame) {
        auto* window = dynamic_cast<RewardsWindow*>(frame);
        if (!window) return finish();
        window->StopRoutines(); // it may come back from under another one
        window->StartRoutine(window->Play(*paid, coinsBefore, finish));
    });
}

Engine::Routine RewardsWindow::Play(PaidRewards paid, int coinsBefore, std::function<void()> done) {
    backdrop->SetAlpha(1);
    for (const auto& part : {pressToOpen, pressToTake}) part->SetActive(false);
    coins->Object().SetActive(false);
    title->Localize(paid.titleTerm);
    title->PrepareAppearAnimation();
    title->PlayAppearAnimation();
    description->SetText(paid.text);
    if (RewardTarget* counter = RewardTarget::Find(RewardInfo::HardCurrency(1))) counter->ShowAtMost(coinsBefore);
    LayOut(paid.rewards);
    chest->Object().SetActive(!paid.chest.empty());
    rays->SetActive(paid.chest.empty());
    if (!paid.chest.empty()) co_await OpenChest(paid);
    co_await ShowRewards();
    co_await Ask(*pressToTake);
    co_await FlyHome(coinsBefore);
    Ui().HideActiveFrame(*this);
    done();
}

/// Waits for the touches that the label asks for.
Engine::Routine RewardsWindow::Ask(Engine::SceneObject& label, int count) {
    label.SetActive(true);
    label.SetLocalScale(Vector3::Zero);
    Engine::ScaleTo(label, Vector3::One, 0.3f).TieTo(label);
    touches = 0;
    for (int hits = 0; hits < count;) {
        co_await Engine::Until([this, hits] { return touches > hits; });
        hits = touches;
        if (hits < count) Engine::PunchRotation(chest->Object(), {0, 0, 14}, 0.4f);
    }
    label.SetActive(false);
}

/// It lands in the middle, waits to be touched, trembles and is open, or has gone to pieces.
Engine::Routine RewardsWindow::OpenChest(const PaidRewards& paid) {
    auto& object = chest->Object();
    const std::string opened = paid.chest + "Open";
    chest->SetSprite(App().content.Load<Engine::Sprite>(paid.chest));
    object.SetLocalScale(Vector3::Zero);
    co_await Engine::ScaleTo(object, Vector3::One, 0.5f).SetEase(Ease::OutBack);
    co_await Ask(*pressToOpen, paid.touchesToOpen);
    Ui().SoundManager().Play("GiftOpen");
    co_await Engine::PunchRotation(object, {0, 0, 9}, 0.5f, 12);
    if (const auto picture = App().content.Load<Engine::Sprite>(opened)) {
        chest->SetSprite(picture);
        Engine::PunchScale(object, {0.2f, -0.15f, 0}, 0.5f, 5);
    } else
        object.SetActive(false);
}

/// One after the other, out of the chest if there is one.
Engine::Routine RewardsWindow::ShowRewards() {
    Ui().SoundManager().Play("UiSuccess");
    const bool isFromChest = !rays->IsActive();
    if (isFromChest) PlayEffect("ui/Confetti", Object());
    rays->SetActive(true);
    Engine::Sequence appearance = Engine::NewSequence();
    for (std::size_t i = 0; i < views.size(); ++i) {
        auto& view = views[i]->Object();
        const float at = 0.1f * static_cast<float>(i);
        const Vector3 place = view.LocalPosition();
        if (isFromChest) view.SetPosition(chest->Object().Position());
        appearance.Insert(at, Engine::MoveLocalTo(view, place, 0.4f).SetEase(Ease::OutBack));
        appearance.Insert(at, Engine::ScaleTo(view, Vector3::One, 0.4f).SetEase(Ease::OutBack));
    }
    appearance.TieTo(Object());
    co_await appearance;
}

/// In rows of up to four. A few are larger.
void RewardsWindow::LayOut(std::span<const RewardInfo> rewards) {
    constexpr int most = 4;
    constexpr float width = 240, height = 280;
    views = Dodi::ShowRewards(*rewardsRoot, *rewardSample, rewards);
    const int count = static_cast<int>(views.size()), rows = (count + most - 1) / most;
    rewardsRoot->SetLocalScale(Vector3::One * (count < most ? 1.35f : 1));
    for (int i = 0; i < count; ++i) {
        const int row = i / most, inRow = std::min(most, count - row * most);
        auto& view = views[static_cast<std::size_t>(i)]->Object();
        view.SetLocalPosition({width * (static_cast<float>(i % most) - static_cast<float>(inRow - 1) / 2),
                               height * (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)), 0});
        view.SetLocalScale(Vector3::Zero);
    }
}

// --- the way home

Engine::Routine RewardsWindow::FlyHome(int coinsBefore) {
    Engine::FadeTo(*backdrop, 0, 0.3f);
    if (chest->Object().IsActive()) Engine::ScaleTo(chest->Object(), Vector3::Zero, 0.25f).SetEase(Ease::InBack);
    Engine::Sequence flight = Engine::NewSequence();
    for (std::size_t i = 0; i < views.size(); ++i) {
        RewardView& view = *views[i];
        const Engine::Ref<RewardTarget> target = TargetOf(view.Reward(), coinsBefore);
        const bool isMoney = target && view.Reward().Type == "Currency";
        (this->*(isMoney ? &RewardsWindow::PourOut : &RewardsWindow::Fly))(flight, 0.12f * static_cast<float>(i), view,
                                                                           target);
    }
    flight.TieTo(Object());
    co_await flight;
}

/// Null when the player doesn't see where it goes.
RewardTarget* RewardsWindow::TargetOf(const RewardInfo& reward, int coinsBefore) const {
    if (RewardTarget* found = RewardTarget::Find(reward)) return found;
    if (!coins->Takes(reward)) return nullptr;
    auto& object = coins->Object();
    const Vector3 place = object.LocalPosition();
    object.SetActive(true);
    object.SetLocalPosition(place + Vector3(0, 300, 0));
    Engine::MoveLocalTo(object, place, 0.3f)
        .SetEase(Ease::OutBack)
        .TieTo(object, Engine::WhenGone::CompleteWhenNotLive);
    coins->ShowCount(coinsBefore);
    return coins.Get();
}

void RewardsWindow::Fly(Engine::Sequence& flight, float at, RewardView& view, Engine::Ref<RewardTarget> target) const {
    auto& object = view.Object();
    flight.Insert(at, Engine::ScaleTo(object, Vector3::One * 1.2f, 0.15f));
    if (target) {
        flight.Insert(at + 0.15f, [this] { Ui().SoundManager().Play("GiftFlyItem"); });
        flight.Insert(at + 0.15f, Engine::MoveTo(object, target->Object().Position(), 0.45f).SetEase(Ease::InQuad));
        flight.Insert(at + 0.15f, Engine::ScaleTo(object, Vector3::One * 0.55f, 0.45f).SetEase(Ease::InQuad));
        flight.Insert(at + 0.6f, [target, reward = view.Reward()] {
            if (target) target->Receive(reward);
        });
    }
    flight.Insert(at + (target ? 0.6f : 0.15f), Engine::ScaleTo(object, Vector3::Zero, 0.1f));
}

/// It becomes up to ten coins, each with its share, and what they are worth rises over them.
void RewardsWindow::PourOut(Engine::Sequence& flight, float at, RewardView& view,
                            Engine::Ref<RewardTarget> target) const {
    constexpr float interval = 0.07f, jump = 0.35f, way = 0.55f; // seconds
    const RewardInfo& reward = view.Reward();
    const int count = std::min(reward.Amount, 10);
    flight.Insert(at, [this, &view] {
        Ui().SoundManager().Play("HudCoinsEarn");
        view.LeaveTextOnly("+");
    });
    flight.Insert(at, Engine::MoveLocalBy(view.Object(), {0, 130, 0}, 1));
    flight.Insert(at + 0.7f, Engine::ScaleTo(view.Object(), Vector3::Zero, 0.3f));
    for (int i = 0; i < count; ++i) {
        auto& coin = Engine::Copy(view.Icon().Object(), rewardsRoot.Get());
        coin.SetPosition(view.Icon().Object().Position());
        coin.SetLocalScale(Vector3::Zero);
        const float begin = at + interval * static_cast<float>(i);
        const Base::Vector2 aside = App().random.PointInCircle() * 190.0f;
        flight.Insert(begin, Engine::ScaleTo(coin, Vector3::One * 0.5f, jump / 2));
        flight.Insert(begin, Engine::MoveLocalBy(coin, {aside.x, aside.y, 0}, jump).SetEase(Ease::OutCirc));
        flight.Insert(begin + jump, Engine::MoveTo(coin, target->Object().Position(), way).SetEase(Ease::InCubic));
        RewardInfo share = reward;
        share.Amount = reward.Amount * (i + 1) / count - reward.Amount * i / count;
        flight.Insert(begin + jump + way, [&coin, target, share] {
            coin.Destroy();
            if (target) target->Receive(share);
        });
    }
    view.Object().SetSiblingIndex(rewardsRoot->ChildCount() - 1);
}

} // namespace Dodi
