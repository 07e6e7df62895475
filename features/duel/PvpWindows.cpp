#include "features/duel/PvpWindows.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/duel/PvpPlayerWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Flights.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PvpAnnounceWindow

void PvpAnnounceWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("infoButton", infoButton)("playButton", playButton);
    f("progressRewards", progressRewards)("onlinePlayersAmountText", onlinePlayersAmountText);
    f("messageText", messageText)("lock", lock);
}

void PvpAnnounceWindow::OnInitialize() {
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void PvpAnnounceWindow::SetInfo(std::vector<PvpProgressRewardsController::Milestone> rewards, int unlockLevel,
                                std::optional<int> onlineCount) {
    progressRewards->Show(std::move(rewards), 0, 0);
    lock->SetActive(unlockLevel > 0);
    messageText->SetText(unlockLevel > 0 ? Base::Format(Engine::Translate("pvpnew.announcer"), unlockLevel)
                                         : Engine::Translate("pvpnew.announcer.play"));
    SetOnlineCount(onlineCount);
}

void PvpAnnounceWindow::SetOnlineCount(std::optional<int> count) {
    onlinePlayersAmountText->Object().SetActive(count.has_value());
    if (count)
        onlinePlayersAmountText->SetText(
            Base::Format(Engine::Translate("pvpnew.online"), Base::ToStringSeparateThousands(*count)));
}

// --- PvpFinishWindow

void PvpFinishWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("playerWidget", playerWidget)("messageText", messageText)("panel", panel)("medal", medal);
    f("continueButton", continueButton)("iconTrail", iconTrail);
}

void PvpFinishWindow::OnInitialize() {
    medalPlace = medal->LocalPosition();
    for (const auto& button : {closeButton, continueButton}) clicks += button->Clicked.Subscribe([this] { Close(); });
}

std::function<void()> PvpFinishWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

void PvpFinishWindow::SetInfo(const IPlayer& localPlayer, const std::string& messageTerm, bool hasWon) {
    playerWidget->Show(localPlayer);
    messageText->SetText(Engine::Translate(messageTerm));
    panel->SetAlpha(1);
    medal->SetActive(hasWon);
    medal->SetLocalPosition(medalPlace);
    medal->SetLocalEuler({});
    iconTrail->SetActive(false);
    Engine::PopIn(*medal, 0.45f).SetDelay(0.4f).TieTo(Object());
}

void PvpFinishWindow::Close() {
    if (!medal->IsActive()) return Ui().HideActiveFrame(*this);
    if (!flight.IsRunning()) flight = StartRoutine(FlyToButton());
}

Engine::Routine PvpFinishWindow::FlyToButton() {
    Engine::FadeTo(*panel, 0, 0.2f).TieTo(Object());
    const RewardInfo asReward{.Type = "StartLevelBooster"};
    if (const Engine::Ref<RewardTarget> target = RewardTarget::Find(asReward)) {
        iconTrail->SetActive(true);
        co_await FlyTo(*medal, target->Object(), "flights/DuelMedal");
        if (target) {
            target->Receive(asReward);
            TextTooltip::ShowFor(2.5, target->Object(), Engine::Translate("pvpnew.medal"), TooltipAlign::Up);
        }
    }
    Ui().HideActiveFrame(*this);
}

// --- PvpInfoWindow

void PvpInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("fade", fade)("showingElements", showingElements)("showingElementStartTime", showingElementStartTime);
    f("showingElementDuration", showingElementDuration)("stepFourText", stepFourText);
}

void PvpInfoWindow::OnInitialize() {
    click = fade->Clicked.Subscribe([this] { Close(); });
}

void PvpInfoWindow::SetInfo(const std::string& lastStep) const { stepFourText->SetText(lastStep); }

void PvpInfoWindow::OnShow() {
    isReadyToSkip = false;
    Engine::Sequence appearance = Engine::NewSequence();
    float at = 0;
    for (const auto& element : showingElements) {
        element->SetLocalScale(Vector3::Zero);
        appearance.Insert(
            at, Engine::ScaleTo(*element, Vector3::One, showingElementDuration).SetEase({Ease::OutBack, 2.4f}));
        at += showingElementStartTime;
    }
    appearance.Insert(at - showingElementStartTime, [this] { isReadyToSkip = true; });
    appearance.TieTo(Object());
}

std::function<void()> PvpInfoWindow::OnCloseRequestedByBackButton() {
    return [this] { Close(); };
}

void PvpInfoWindow::Close() {
    if (isReadyToSkip) Ui().HideActiveFrame(*this);
}

// --- PvpVersusWindow

void PvpVersusWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("localPlayerWidget", localPlayerWidget)("opponentWidget", opponentWidget)("versus", versus);
}

void PvpVersusWindow::Showup(std::function<void()> onShown) { StartRoutine(Play(std::move(onShown))); }

Engine::Routine PvpVersusWindow::Play(std::function<void()> onShown) {
    constexpr float far = 900;
    auto &left = localPlayerWidget->Object(), &right = opponentWidget->Object();
    Engine::Sequence appearance = Engine::NewSequence();
    for (auto* side : {&left, &right}) {
        const Vector3 place = side->LocalPosition();
        side->SetLocalPosition(place + Vector3{side == &left ? -far : far, 0, 0});
        appearance.Insert(0, Engine::MoveLocalTo(*side, place, 0.35f).SetEase(Ease::OutBack));
    }
    appearance.Insert(0.3f, [this] { Ui().SoundManager().Play("Pvp_VsAppear"); });
    appearance.Insert(0.3f, Engine::PopIn(*versus));
    appearance.TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    co_await appearance;
    co_await Engine::Seconds(1);
    Ui().HideActiveFrame(*this);
    if (onShown) onShown();
}

// --- PvpProgressWidget

void PvpProgressWidget::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("playerWidget", playerWidget)("opponentWidget", opponentWidget)("reward", reward)("moveRoot", moveRoot);
    f("startOffset", startOffset)("showDuration", showDuration)("fade", fade);
}

void PvpProgressWidget::Play(const FeatureRewardPackConfig& prize, int newPlayerHp, int maxHp) {
    reward->Show(prize, nullptr);
    StopRoutines();
    StartRoutine(Run(newPlayerHp, maxHp));
}

Engine::Routine PvpProgressWidget::Run(int newPlayerHp, int maxHp) {
    moveRoot->SetLocalPosition({0, startOffset, 0});
    Ui().SoundManager().Play("arena_opponent_damage_info");
    fade->SetAlpha(0);
    Engine::FadeTo(*fade, 0.7f, 0.4f).TieTo(Object());
    co_await Engine::MoveLocalTo(*moveRoot, {}, 0.4f).SetEase(Ease::OutBack);
    co_await playerWidget->Strike(newPlayerHp, maxHp, "arena_opponent_damage_info_process");
    co_await Engine::Seconds(showDuration);
    Ui().SoundManager().Play("arena_opponent_damage_info_close");
    Engine::FadeTo(*fade, 0, 0.3f).TieTo(Object());
    co_await Engine::MoveLocalTo(*moveRoot, {0, startOffset, 0}, 0.3f).SetEase(Ease::InBack);
    Ui().HideActiveFrame(*this);
}

// --- PvpDuelTopWidget

void PvpDuelTopWidget::Describe(Base::Fields& f) {
    f("localPlayerWidget", localPlayerWidget)("opponentWidget", opponentWidget)("score", score);
    f("leading", leading)("losing", losing);
}

void PvpDuelTopWidget::Display(int playerValue, int opponentValue, float share) {
    leading->SetActive(playerValue >= opponentValue);
    losing->SetActive(playerValue < opponentValue);
    score->Show(playerValue, opponentValue, share);
    UiManager::Instance()->SoundManager().Play("Pvp_BadgeAppear");
    Engine::PopIn(Object(), 0.4f).TieTo(Object());
}

// --- PvpDuelRewardWindow

void PvpDuelRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("continueButton", continueButton)("fade", fade)("chest", chest)("center", center)("rays", rays)("medal", medal);
    f("title", title)("hint", hint)("playerWidget", playerWidget)("rewardSample", rewardSample);
    f("winRewardsLabelRoot", winRewardsLabelRoot);
}

void PvpDuelRewardWindow::OnInitialize() {
    click = continueButton->Clicked.Subscribe([this] { isTapped = true; });
}

void PvpDuelRewardWindow::Show(Reward reward, const IPlayer& winner) {
    playerWidget->Show(winner);
    for (auto* part : {&playerWidget->Object(), winRewardsLabelRoot.Get()}) part->SetActive(reward.hasMedal);
    winRewardsLabelRoot->SetLocalScale(Vector3::Zero);
    Engine::ScaleTo(*winRewardsLabelRoot, Vector3::One, 0.35f).SetEase(Ease::OutBack).SetDelay(0.6f).TieTo(Object());
    title->SetText(Engine::Translate(reward.hasMedal ? "pvpnew.reward.title" : "pvpnew.reward.chest"));
    StopRoutines();
    StartRoutine(Play(std::move(reward)));
}

Engine::Routine PvpDuelRewardWindow::WaitForTap(const char* term) {
    hint->SetText(Engine::Translate(term));
    hint->Object().SetActive(true);
    App().haptics.Play(Engine::Haptic::Success);
    isTapped = false;
    co_await Engine::Until([this] { return isTapped; });
    hint->Object().SetActive(false);
}

Engine::Routine PvpDuelRewardWindow::Play(Reward reward) {
    const bool isChest = !reward.pack.PackRewardViewId.empty();
    hint->Object().SetActive(false);
    rays->SetActive(false);
    medal->SetActive(false);
    chest->Object().SetActive(false);
    fade->SetAlpha(0);
    Engine::FadeTo(*fade, 0.92f, 0.4f).TieTo(Object());
    Engine::PopIn(title->Object(), 0.4f).SetDelay(0.3f).TieTo(Object());
    if (isChest) co_await OpenChest(reward);

    const auto views = ShowRewards(*center, *rewardSample, reward.pack.RewardInfos);
    const int count = static_cast<int>(views.size()), inRow = count <= 4 ? count : (count + 1) / 2;
    const auto placeOf = [=](int number) -> Vector3 { // more than four stand in two rows
        const int row = number / std::max(inRow, 1), ofRow = row == 0 ? inRow : count - inRow;
        const float column = static_cast<float>(number % std::max(inRow, 1)) - static_cast<float>(ofRow - 1) / 2;
        return {column * 250, inRow == count ? 0 : row == 0 ? 130.0f : -130.0f, 0};
    };
    const Vector3 from = isChest ? chest->Object().Position() : reward.from;
    Engine::Sequence appearance = Engine::NewSequence();
    for (std::size_t i = 0; i < views.size(); ++i) {
        auto& view = views[i]->Object();
        const float at = 0.08f * static_cast<float>(i);
        view.SetPosition(from);
        view.SetLocalScale(Vector3::One * 0.3f);
        appearance.Insert(at, Engine::MoveLocalTo(view, placeOf(static_cast<int>(i)), 0.45f).SetEase(Ease::OutBack));
        appearance.Insert(at, Engine::ScaleTo(view, Vector3::One, 0.45f).SetEase(Ease::OutBack));
    }
    co_await appearance.TieTo(Object());
    Ui().SoundManager().Play("CascadeEventMultipleRewardShow");
    rays->SetActive(true);
    medal->SetActive(reward.hasMedal);
    medal->SetLocalPosition({0, -260, 0});
    medal->SetLocalEuler({});
    co_await Engine::PopIn(*medal);
    co_await WaitForTap("pvpnew.reward.take");

    Ui().SoundManager().Play("CascadeEventMultipleRewardHide");
    rays->SetActive(false);
    Engine::FadeTo(*fade, 0, 0.4f).TieTo(Object());
    Engine::ScaleTo(title->Object(), Vector3::Zero, 0.2f).SetEase(Ease::InBack).TieTo(Object());
    for (auto* part : {&playerWidget->Object(), winRewardsLabelRoot.Get(), &chest->Object()}) part->SetActive(false);
    Engine::Sequence flight = Engine::NewSequence();
    for (std::size_t i = 0; i < views.size(); ++i) {
        auto& view = views[i]->Object();
        flight.Insert(0.15f * static_cast<float>(i),
                      FlyTo(view, reward.to->PlayButtonRoot(), "flights/Reward").OnComplete([to = reward.to, &view] {
                          view.SetActive(false);
                          to->InEffect();
                      }));
    }
    if (reward.hasMedal) {
        flight.Insert(0, FlyTo(*medal, reward.to->progressRewards->MedalPlace(), "flights/DuelMedal")
                             .OnComplete([this, to = reward.to] {
                                 medal->SetActive(false);
                                 to->progressRewards->InEffect();
                             }));
    }
    co_await flight.TieTo(Object());
    Ui().HideActiveFrame(*this);
}

/// It flies to the middle and jumps there until it is touched.
Engine::Routine PvpDuelRewardWindow::OpenChest(Reward reward) {
    auto& object = chest->Object();
    chest->SetSprite(App().content.Load<Engine::Sprite>(reward.pack.PackRewardViewId));
    object.SetActive(true);
    const Vector3 place{0, -330, 0};
    Ui().SoundManager().Play("arena_gift_chest_appear");
    object.SetPosition(reward.from);
    object.SetLocalScale(Vector3::One * 0.3f);
    Engine::ScaleTo(object, Vector3::One, 0.5f).SetEase(Ease::OutBack).TieTo(Object());
    co_await Engine::MoveLocalTo(object, place, 0.5f).SetEase(Ease::OutQuad);
    Engine::Sequence jumps = Engine::NewSequence();
    jumps.Append([this] { Ui().SoundManager().Play("arena_gift_chest_jump"); });
    jumps.Append(Engine::PunchPosition(object, {0, 40, 0}, 1.8f, 3));
    jumps.SetLoops(Engine::Tween::Endless).SetTag(object).TieTo(Object());
    co_await WaitForTap("pvpnew.reward.open");
    App().tweens.KillAll(object);
    object.SetLocalPosition(place);
    App().haptics.Play(Engine::Haptic::Heavy);
    Ui().SoundManager().Play("GiftOpen");
    chest->SetSprite(App().content.Load<Engine::Sprite>(reward.pack.PackRewardViewId + "Open"));
    Engine::PunchScale(object, {0.2f, -0.15f, 0}, 0.5f, 5).TieTo(Object());
}

} // namespace Dodi
