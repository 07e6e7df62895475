#include "features/pinata/PinataWindows.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "features/pinata/Pinata.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PinataWidgetController

void PinataWidgetController::Describe(Base::Fields& f) {
    FIELDS(f, picture, idleDelay, openDelay, scoreHitVfx, bouncePower, bounceDuration);
}

void PinataWidgetController::SetStyle(bool isNowReady) {
    if (std::exchange(isReady, isNowReady) != isNowReady) passed = 0;
}

void PinataWidgetController::Update() {
    passed += App().clock.Delta();
    if (passed < (isReady ? openDelay : idleDelay)) return;
    passed = 0;
    Swing();
}

void PinataWidgetController::Swing() {
    App().tweens.CompleteAll(*picture);
    Engine::PunchRotation(*picture, {0, 0, isReady ? 22.0f : 12.0f}, 1.2f, 5).SetTag(*picture).TieTo(*picture);
}

void PinataWidgetController::PlayScoreHit() {
    PlayEffect(scoreHitVfx, *picture);
    Engine::PunchScale(Object(), Vector3::One * bouncePower, bounceDuration, 2).TieTo(Object());
    passed = 0;
    Swing();
}

// --- PinataSmallObject

void PinataSmallObject::Describe(Base::Fields& f) { FIELDS(f, icon, glow, button); }

void PinataSmallObject::Created() {
    click = button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void PinataSmallObject::Show(const std::string& sprite, bool isFull) const {
    icon->SetSprite(App().content.Load<Engine::Sprite>(sprite));
    glow->SetActive(isFull);
}

// --- PinataMainWindow

void PinataMainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, pinata, infoText, playButtonText, timer, progressBar, smallPinatasParent, lock, smallPinata,
           rewardListTooltip, rewardSample, playButton, usualFill, failedFill);
}

std::function<void()> PinataMainWindow::OnCloseRequestedByBackButton() {
    return closeButton->Object().IsActive() ? BaseFrame::OnCloseRequestedByBackButton() : nullptr;
}

void PinataMainWindow::SetFailed(bool isOver, bool isFailed) const {
    closeButton->Object().SetActive(!isOver);
    progressBar->Object().FindDescendant("Fill")->Get<Engine::Image>()->SetSprite(isFailed ? failedFill : usualFill);
}

void PinataMainWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel() && OnAction) OnAction();
    });
}

void PinataMainWindow::Show(const PinataConfig& config, const PinataStorage& save,
                            std::function<std::string()> timeLeft) {
    const PinataChain chain(config.PinataInfos, save);
    const bool isOver = save.StateType == PinataState::Completed;
    const char* info = chain.IsReady()       ? "pinata.info.claim"
                       : chain.IsAllBroken() ? "pinata.info.complete"
                       : isOver              ? "pinata.info.fail"
                                             : "pinata.info.general";
    infoText->SetText(Base::Format(Engine::Translate(info), chain.Needed() - chain.Earned()));
    playButtonText->SetText(Engine::Translate(chain.IsReady() ? "pinata.break"
                                              : isOver        ? "pinata.continue"
                                                              : "pinata.play"));
    timer->Object().SetActive(true);
    timer->Show(std::move(timeLeft));
    lock->SetActive(false);
    SetFailed(isOver, isOver && !chain.IsReady() && !chain.IsAllBroken());
    ShowChain(config, save);

    const auto share = [&](int candies) {
        return static_cast<float>(candies) / static_cast<float>(std::max(chain.Total(), 1));
    };
    progressBar->SetValue(share(save.CandiesProgress - save.LastMainWindowScoreScore));
    progressBar->Object().SetActive(!isOver || chain.IsReady() || save.CandiesProgress < chain.Total());
    if (save.LastMainWindowScoreScore > 0)
        Engine::Animate(*progressBar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                        share(save.CandiesProgress), 0.55f)
            .SetDelay(0.55f)
            .SetEase(Ease::InOutQuad)
            .OnStart([] { PlaySound("pinata_progressbar_fill"); })
            .TieTo(Object());
}

void PinataMainWindow::ShowLocked(const PinataConfig& config, int level) {
    infoText->SetText(Base::Format(Engine::Translate("eventsannouncer.info"), level));
    playButtonText->SetText(Engine::Translate("pinata.play"));
    timer->Object().SetActive(false);
    lock->SetActive(true);
    SetFailed(false, false);
    ShowChain(config, {});
    progressBar->Object().SetActive(true);
    progressBar->SetValue(0);
}

/// Each stands where the candies have filled it.
void PinataMainWindow::ShowChain(const PinataConfig& config, const PinataStorage& save) {
    const PinataChain chain(config.PinataInfos, save);
    pinata->SetSprite(
        App().content.Load<Engine::Sprite>(config.PinataInfos[static_cast<std::size_t>(chain.Current())].Id));
    rewardListTooltip->Hide(true);
    smallClicks.Clear();
    while (smallPinatasParent->ChildCount() > 0) smallPinatasParent->Child(0).DestroyNow();
    const float width = smallPinatasParent->Get<Engine::RectTransform>()->OwnRect().width;
    for (int i = std::max(save.PinataProgress, 0); i < chain.Count(); ++i) { // the others are broken
        const PinataInfo& info = config.PinataInfos[static_cast<std::size_t>(i)];
        auto& one = Engine::Copy(*smallPinata, smallPinatasParent.Get());
        const float share = static_cast<float>(chain.Threshold(i)) / static_cast<float>(std::max(chain.Total(), 1));
        one.Object().SetLocalPosition({width * (share - 0.5f), 0, 0});
        one.Show(info.Id, save.CandiesProgress >= chain.Threshold(i));
        smallClicks += one.Clicked.Subscribe([this, &info, &one] {
            ListRewards(*rewardListTooltip, *rewardSample, info.RewardInfos, one.Object().Position());
        });
    }
}

// --- PinataRewardWindow

void PinataRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, touchButton, pinata, hand, candy, candies, clickToOpen, breakButton, breakButtonCanvasGroup,
           showBreakButton, tutorialDelay);
}

void PinataRewardWindow::OnInitialize() {
    buttonClicks += touchButton->Clicked.Subscribe([this] { Hit(); });
    buttonClicks += breakButton->Clicked.Subscribe([this] {
        clicks = std::max(clicks, clickToOpen - 1);
        Hit();
    });
}

void PinataRewardWindow::Show(const std::string& sprite, std::function<void()> onBroken) {
    broken = std::move(onBroken);
    clicks = 0;
    untouched = 0;
    pinata->SetSprite(App().content.Load<Engine::Sprite>(sprite));
    hand->SetActive(true);
    breakButton->Object().SetActive(true);
    breakButtonCanvasGroup->SetAlpha(0);
    showBreakButton.Fade(*breakButtonCanvasGroup, 1).TieTo(Object());
    pinata->Object().SetActive(true);
    Engine::PopIn(pinata->Object(), 0.45f).TieTo(Object());
    Ui().SoundManager().Play("pinata_appear");
}

void PinataRewardWindow::Update() {
    untouched += App().clock.Delta();
    if (untouched >= tutorialDelay && clicks < clickToOpen) hand->SetActive(true);
}

void PinataRewardWindow::Hit() {
    if (clicks >= clickToOpen) return;
    ++clicks;
    untouched = 0;
    hand->SetActive(false);
    App().haptics.Play(Engine::Haptic::Light);
    Ui().SoundManager().Play("PinataHit");
    if (clicks == clickToOpen) return StartRoutine(Break()), void();
    App().tweens.CompleteAll(pinata->Object());
    const float side = clicks % 2 == 0 ? 1.0f : -1.0f;
    Engine::PunchRotation(pinata->Object(), {0, 0, side * (10 + 4 * static_cast<float>(clicks))}, 0.6f, 6)
        .SetTag(pinata->Object());
    Scatter(3);
}

Engine::Routine PinataRewardWindow::Break() {
    breakButton->Object().SetActive(false);
    App().haptics.Play(Engine::Haptic::Medium);
    Ui().SoundManager().Play("pinata_break");
    co_await Engine::ScaleTo(pinata->Object(), Vector3::One * 1.25f, 0.14f).SetEase(Ease::OutQuad);
    pinata->Object().SetActive(false);
    Scatter(26);
    co_await Engine::Seconds(0.8f);
    const auto call = std::exchange(broken, nullptr);
    Ui().HideActiveFrame(*this);
    if (call) call();
}

/// Candies fly in all directions, and fall.
void PinataRewardWindow::Scatter(int count) {
    auto& random = App().random;
    for (int i = 0; i < count && !candies.empty(); ++i) {
        auto& one = Engine::Copy(*candy, candy->Parent());
        one.SetActive(true);
        one.Get<Engine::Image>()->SetSprite(random.Pick(candies));
        const float angle = random.Real(0.0f, 6.28f), far = random.Real(250.0f, 620.0f);
        const Vector3 start = pinata->Object().LocalPosition();
        const Vector3 top = start + Vector3{std::cos(angle) * far, std::abs(std::sin(angle)) * far * 0.8f, 0};
        Engine::Sequence way = Engine::NewSequence();
        one.SetLocalPosition(start);
        way.Append(Engine::MoveLocalTo(one, top, 0.35f).SetEase(Ease::OutQuad));
        way.Append(
            Engine::MoveLocalTo(one, top + Vector3{std::cos(angle) * 160, -1700, 0}, 0.75f).SetEase(Ease::InQuad));
        way.Insert(0, Engine::PunchRotation(one, {0, 0, random.Real(-200.0f, 200.0f)}, 1.1f, 2));
        way.Append([&one] { one.Destroy(); });
        way.TieTo(one);
    }
}

} // namespace Dodi
