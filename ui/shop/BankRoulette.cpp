#include "ui/shop/BankRoulette.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <cmath>

namespace Dodi {

void BankRoulette::Describe(Base::Fields& f) {
    f("strip", strip)("pin", pin)("timerRoot", timerRoot)("timer", timer)("watchButton", watchButton);
    f("rewardSample", rewardSample)("cellWidth", cellWidth)("restingSpeed", restingSpeed);
}

void BankRoulette::Created() {
    connections += watchButton->Clicked.Subscribe([this] {
        if (!isSpinning) OnWatchPressed.Raise();
    });
}

/// Often enough to fill the strip.
void BankRoulette::SetRewards(std::span<const RewardInfo> rewards) {
    std::vector<RewardInfo> all;
    while (!rewards.empty() && all.size() < 8) all.insert(all.end(), rewards.begin(), rewards.end());
    cells = ShowRewards(*strip, *rewardSample, all);
    Turn(offset);
}

/// The first cell stands behind the pin at 0. What leaves on the left comes back on the right.
void BankRoulette::Turn(float newOffset) {
    offset = newOffset;
    const float length = cellWidth * static_cast<float>(cells.size());
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const float place = cellWidth * static_cast<float>(i) - offset;
        cells[i]->Object().SetLocalPosition({place - length * std::floor(place / length + 0.5f), 0, 0});
    }
    const int now = static_cast<int>(std::floor(offset / cellWidth + 0.5f));
    if (std::exchange(passed, now) == now || !isSpinning) return;
    Engine::PunchRotation(*pin, {0, 0, -22}, 0.12f, 2).TieTo(*pin);
    UiManager::Instance()->SoundManager().Play("GiftFlyItem");
}

void BankRoulette::Update() {
    if (isSpinning || cells.empty()) return;
    Turn(offset + restingSpeed * static_cast<float>(Engine::App().clock.Delta()));
    const auto left = CooldownLeft ? CooldownLeft() : std::nullopt;
    watchButton->Object().SetActive(!left);
    timerRoot->SetActive(left.has_value());
    if (left) timer->SetText(GetTimeString(*left));
}

Engine::Routine BankRoulette::SpinRoulette(std::size_t winner) {
    isSpinning = true;
    watchButton->Object().SetActive(false);
    const float length = cellWidth * static_cast<float>(cells.size());
    const float goal = length * (std::ceil(offset / length) + 3) + cellWidth * static_cast<float>(winner);
    const float from = offset;
    co_await Engine::Animate([from] { return from; }, [this](float value) { Turn(value); }, goal, 4)
        .SetEase(Engine::Ease::InOutQuad)
        .TieTo(Object());
    Engine::Pulse(cells[winner]->Object());
    co_await Engine::Seconds(0.5);
    isSpinning = false;
}

} // namespace Dodi
