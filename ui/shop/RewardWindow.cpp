/*
 * Hands over rewards in one routine: an optional gift is tapped open, its contents pop up one
 * after another, and a last tap sends them to their targets. Present starts the routine, and
 * hiding the window stops it. What the window contains comes from a callback that is called after
 * the gift has burst. The free functions at the end build that callback for an ad or for rewards
 * already granted, and pass it to the window through the UI manager.
 */
#include "ui/shop/RewardWindow.h"

#include "app/economy/Currencies.h"
#include "app/shop/Advertisement.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"

namespace Dodi {

using Base::Vector3;
using Engine::SceneObject;

void RewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("gift", gift)("title", title)("rays", rays)("rewards", rewards)("dim", dim)("pressToOpen", pressToOpen);
    f("pressToTake", pressToTake)("continueButton", continueButton)("giftSound", giftSound)("clickToOpen", clickToOpen);
}

void RewardWindow::OnInitialize() {
    clicks = continueButton->Clicked.Subscribe([this] { ++taps; });
}

// The routine outlives this call, so the lambda holds copies of both callbacks and Run takes them
// by value.
void RewardWindow::Present(OpenGift open, std::function<void()> onTaken) {
    presenting = StartRoutine([=, this] { return Run(open, onTaken); });
}

// An empty prompt matches neither object and so hides both.
void RewardWindow::Ask(const Engine::Ref<SceneObject>& prompt) const {
    for (const auto& one : {pressToOpen, pressToTake})
        if (one) one->SetActive(one == prompt);
}

Engine::Routine RewardWindow::Tap() {
    // Forgets taps made during the animation before, so that an impatient player doesn't skip the
    // next step.
    taps = 0;
    co_await Engine::Until([this] { return taps > 0; });
}

Engine::Routine RewardWindow::BreakGift() {
    gift->SetActive(true);
    gift->SetLocalScale(Vector3::Zero);
    Ui().SoundManager().Play("UiPopup");
    co_await Engine::ScaleTo(*gift, Vector3::One, 0.45f).SetEase(Engine::Ease::OutBack);
    Ask(pressToOpen);
    // With clickToOpen = 3, taps 1 and 2 shake the gift and tap 3 bursts it. With 0 the gift
    // bursts without a tap.
    for (int tap = 1; tap <= clickToOpen; ++tap) {
        co_await Tap();
        Ui().SoundManager().Play(giftSound);
        // Not awaited, so the next tap counts even while the gift still shakes.
        if (tap < clickToOpen) Engine::PunchRotation(*gift, {0, 0, 14}, 0.4f);
    }
    Ask({});
    co_await Engine::ScaleTo(*gift, Vector3::One * 1.3f, 0.15f);
    gift->SetActive(false);
}

Engine::Routine RewardWindow::Run(OpenGift open, std::function<void()> onTaken) {
    for (const auto& part : {title, rays, rewards}) part->SetActive(false);
    dim->SetActive(true);
    Ask({});
    if (gift) co_await BreakGift();
    // Until here nothing has been given: a window hidden while the gift is closed has not called
    // `open`.
    const std::vector<RewardInfo> infos = open();
    // An empty gift skips the icons and the tap, but the window still closes and the caller is
    // still told.
    if (!infos.empty()) {
        Ui().SoundManager().Play("UiSuccess");
        for (const auto& part : {title, rays, rewards}) part->SetActive(true);
        const auto icons = ShowRewards(*rewards, "shop/BigReward", infos);
        for (auto& icon : icons) icon->Object().SetLocalScale(Vector3::Zero);
        for (auto& icon : icons) {
            Engine::ScaleTo(icon->Object(), Vector3::One, 0.35f).SetEase(Engine::Ease::OutBack);
            // Shorter than the 0.35 s of the animation, so neighbouring icons overlap as they
            // grow.
            co_await Engine::Seconds(0.15);
        }
        Ask(pressToTake);
        co_await Tap();
        co_await Take(icons);
    }
    Ui().HideActiveFrame(*this);
    if (onTaken) onTaken();
}

/// What has no place on the screen shrinks away.
Engine::Routine RewardWindow::Take(std::vector<Engine::Ref<RewardView>> icons) {
    Ask({});
    // The parent of the icons is not in this list, because they must stay visible while they fly.
    for (const auto& part : {title, rays, dim}) part->SetActive(false);
    Engine::Sequence all = Engine::NewSequence();
    for (std::size_t i = 0; i < icons.size(); ++i) {
        SceneObject& icon = icons[i]->Object();
        // The third icon (i = 2) starts at 0.24 s and lands at 0.74 s.
        const float start = 0.12f * static_cast<float>(i);
        const Engine::Ref<RewardTarget> target = RewardTarget::Find(icons[i]->Reward());
        if (target)
            all.Insert(start, Engine::MoveTo(icon, target->Object().Position(), 0.5f).SetEase(Engine::Ease::InQuad));
        all.Insert(start, Engine::ScaleTo(icon, Vector3::One * (target ? 0.45f : 0), 0.5f));
        all.Insert(start + 0.5f, [&icon, target] {
            icon.SetActive(false);
            if (target) Puzzle::Match3::Pulse(target->Object());
        });
    }
    all.TieTo(Object());
    co_await all;
}

// --- who gives what

static void Show(UiManager& ui, const std::string& window, RewardWindow::OpenGift open, std::function<void()> onTaken) {
    // A window that was covered for a while is shown again, but its gift is given once.
    const auto given = std::make_shared<std::optional<std::vector<RewardInfo>>>();
    // Copies of this lambda share one result through the pointer. An empty list is remembered as
    // well, since the optional is then set.
    const auto openOnce = [given, open = std::move(open)] {
        if (!*given) *given = open();
        return **given;
    };
    ui.Windows->Show(window, [openOnce, onTaken = std::move(onTaken)](BaseFrame* frame) {
        if (auto* shown = dynamic_cast<RewardWindow*>(frame)) shown->Present(openOnce, onTaken);
    });
}

void ShowAdsReward(UiManager& ui, AdvertisementManager& ads, Currencies& currencies, const std::string& placementId,
                   std::function<void()> onTaken) {
    // `ads` is held by reference and must outlive the window; the id is copied.
    const auto open = [&ads, placementId] {
        if (placementId == RewardedPlacements::GeneralChestForWatchingAds) ads.ClaimChestPlacement();
        return ads.TryApplyRewardsByPlacement(placementId, false).value_or(std::vector<RewardInfo>());
    };
    // The counters are told after the icons have landed, and before the caller goes on.
    Show(ui, "AdsRewardWindow", open, [&currencies, onTaken = std::move(onTaken)] {
        currencies.NotifyCurrenciesUpdated();
        if (onTaken) onTaken();
    });
}

void ShowTakenRewards(UiManager& ui, const std::string& window, std::vector<RewardInfo> rewards,
                      std::function<void()> onTaken) {
    Show(ui, window, [rewards = std::move(rewards)] { return rewards; }, std::move(onTaken));
}

} // namespace Dodi
