#include "features/common/EventWidget.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Effects.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- LiveText

void LiveText::Describe(Base::Fields& f) { f("text", text, {.child = "Text"}); }

void LiveText::Show(std::function<std::string()> newText) {
    current = std::move(newText);
    untilUpdate = 1;
    text->SetText(current());
}

void LiveText::Update() {
    untilUpdate -= App().clock.Delta();
    if (!current || untilUpdate > 0) return;
    untilUpdate = 1;
    text->SetText(current());
}

// --- PrizeView

void PrizeView::Describe(Base::Fields& f) {
    f("reward", reward)("chest", chest)("button", button)("listedReward", listedReward);
}

void PrizeView::Created() {
    click = button->Clicked.Subscribe([this] {
        if (list) ListRewards(*list, *listedReward, inChest, Object().Position());
    });
}

void PrizeView::Show(const FeatureRewardPackConfig& pack, RewardListTooltip* whereToList) {
    const bool isChest = !pack.PackRewardViewId.empty();
    Object().SetActive(!pack.RewardInfos.empty());
    chest->Object().SetActive(isChest);
    reward->Object().SetActive(!isChest);
    if (isChest)
        chest->SetSprite(App().content.Load<Engine::Sprite>(pack.PackRewardViewId));
    else if (!pack.RewardInfos.empty())
        reward->Show(pack.RewardInfos.front());
    inChest = isChest ? pack.RewardInfos : std::vector<RewardInfo>();
    button->SetInteractable(isChest);
    list = whereToList;
}

void PrizeView::Hide() const { Object().SetActive(false); }

// --- EventWidget

void ShakeLock(Engine::SceneObject& lock, const char* sound) {
    UiManager::Instance()->SoundManager().Play(sound);
    App().tweens.KillAll(lock);
    lock.SetLocalEuler({});
    Engine::PunchRotation(lock, {0, 0, 20}, 0.4f, 10).SetTag(lock).TieTo(lock);
}

void ShowProgress(PaddingProgressBar& bar, Engine::Text& text, int value, int target) {
    bar.SetValue(target > 0 ? static_cast<float>(value) / static_cast<float>(target) : 0);
    text.SetText(Base::Format("{0}/{1}", value, target));
}

void EventWidget::Describe(Base::Fields& f) {
    f("button", button)("icon", icon)("bar", bar)("barText", barText)("state", state)("prize", prize);
    f("tooltip", tooltip)("lock", lock)("badge", badge)("badgeText", badgeText);
    f("flyer", flyer)("flyerIcon", flyerIcon)("flyerText", flyerText)("flyerDouble", flyerDouble);
    f("appearSound", appearSound)("partSound", partSound)("landSound", landSound);
}

void EventWidget::Created() {
    click = button->Clicked.Subscribe([this] {
        if (lock->Object().IsActive()) ShakeLock(lock->Object());
        Clicked.Raise();
    });
}

void EventWidget::SetIcon(std::shared_ptr<Engine::Sprite> sprite) const { icon->SetSprite(std::move(sprite)); }

void EventWidget::SetProgress(int value, int target) {
    shownValue = static_cast<float>(value);
    ShowProgress(*bar, *barText, value, target);
}

Engine::Tween EventWidget::FillTo(int value, int target) {
    return Engine::Animate([this] { return shownValue; },
                           [this, target](float now) {
                               SetProgress(static_cast<int>(std::lround(now)), target);
                               shownValue = now;
                           },
                           static_cast<float>(value), 0.5f)
        .SetEase(Ease::OutQuad)
        .TieTo(Object());
}

void EventWidget::SetLocked(bool isLocked) const { lock->Enable(isLocked); }

void EventWidget::SetBadge(int count) const {
    badge->SetActive(count > 0);
    badgeText->SetText(std::to_string(count));
}

/// Behind the one with the number.
void EventWidget::SendAnother() const {
    Engine::SceneObject& another = Engine::Copy(flyerIcon->Object(), flyer->Parent());
    another.SetPosition(UiManager::Instance()->Object().Position());
    another.SetLocalPosition(another.LocalPosition() + App().random.PointInCircle() * 60.0f);
    another.SetLocalScale(Vector3::One * 1.5f);
    Engine::Sequence way = Engine::NewSequence();
    way.Append(Engine::MoveTo(another, icon->Object().Position(), 0.5f).SetEase(Ease::InQuad));
    way.Join(Engine::ScaleTo(another, Vector3::One * 0.5f, 0.5f).SetEase(Ease::InQuad));
    way.Append([this, &another] {
        UiManager::Instance()->SoundManager().Play(partSound);
        another.Destroy();
    });
    way.TieTo(another);
}

Engine::Tween EventWidget::Receive(std::shared_ptr<Engine::Sprite> what, const std::string& amount, bool isDoubled) {
    constexpr float interval = 0.05f;
    constexpr int mostFlyers = 10;
    flyerIcon->SetSprite(std::move(what));
    flyerText->SetText(amount);
    flyerDouble->SetActive(isDoubled);
    flyer->SetActive(true);
    const Vector3 middle = UiManager::Instance()->Object().Position();
    flyer->SetPosition(middle + (icon->Object().Position() - middle) * 0.35f); // others may be on their way, too
    flyer->SetLocalScale(Vector3::Zero);
    UiManager::Instance()->SoundManager().Play(appearSound);
    Engine::Sequence way = Engine::NewSequence();
    way.Append(Engine::ScaleTo(*flyer, Vector3::One * 1.5f, 0.35f).SetEase(Ease::OutBack));
    way.AppendPause(0.45f);
    way.Append(Engine::MoveTo(*flyer, icon->Object().Position(), 0.5f).SetEase(Ease::InQuad));
    way.Join(Engine::ScaleTo(*flyer, Vector3::One * 0.5f, 0.5f).SetEase(Ease::InQuad));
    const auto number = amount.starts_with('+') ? Base::ParseNumber<int>(amount.substr(1)) : std::nullopt;
    const int count = std::clamp(number.value_or(1), 1, mostFlyers);
    for (int i = 1; i < count; ++i) way.Insert(0.8f + interval * static_cast<float>(i), [this] { SendAnother(); });
    way.Append([this] {
        flyer->SetActive(false);
        UiManager::Instance()->SoundManager().Play(landSound);
        ShowArrival(icon->Object());
    });
    return way.TieTo(Object());
}

} // namespace Dodi
