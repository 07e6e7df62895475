/*
 * Puts a roulette into the bank, shows a rewarded ad when the player asks for it, and then spins
 * to a reward that has already been granted. AddTo() connects the button, Spin() applies the
 * rewards and looks for the matching prize, and Play() runs the animation and opens the prize
 * window. `won` and `spinning` describe the present spin for HiddenCoins() and End().
 */
#include "ui/shop/FilmRoulette.h"

#include "app/shop/Shop.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankScreen.h"

#include <algorithm>

namespace Dodi {

static constexpr auto Placement = RewardedPlacements::RouletteBank, Window = "RouletteRewardWindow";

void FilmRoulette::AddTo(BankScreen& screen) {
    std::vector<BankRoulette::Prize> prizes;
    for (const auto& prize : shop.ads.GetAdsRewards(Placement))
        prizes.push_back({prize.rewardInfo, prize.specialViewId});
    const auto original = Engine::App().content.Load<BankRoulette>("shop/BankRoulette");
    if (prizes.empty() || !original || !shop.ads.IsAdsAvailableByStartReason(Placement)) return;
    auto& roulette = *screen.AddSpecialItem("BankRoulette", original->Object(), 1000).Get<BankRoulette>();
    roulette.SetRewards(prizes);
    roulette.RemainingCooldown = lifetime.Guard([this] { // also while the player gets no ads for the roulette
        const auto cooldown = shop.ads.TryGetAdsCooldownTimeLeft(Placement);
        // An empty optional compares as less than any value, so no cooldown, zero and a negative
        // rest all give nullopt.
        return cooldown > Base::TimeSpan() ? cooldown : std::nullopt;
    });
    // Keeps the prizes that this roulette shows, because the winner's index must fit them.
    const auto showFilm = [this, prizes, view = Engine::Ref(&roulette)] {
        shop.ads.TryShowAds(Placement, [=, this](AdActionResultType result) {
            if (result == AdActionResultType::Success) Spin(view, prizes);
        });
    };
    roulette.OnWatchPressed.Subscribe(showFilm).Release();
}

void FilmRoulette::Spin(const Engine::Ref<BankRoulette>& roulette, const std::vector<BankRoulette::Prize>& prizes) {
    const auto paid = shop.ads.TryApplyRewardsByPlacement(Placement, false);
    if (!paid || paid->empty()) return;
    // Only the first reward decides where to stop. With prizes of 50 and 100 of one kind and 100
    // paid, the index is 1.
    const auto winner = std::ranges::find_if(prizes, [&paid](const BankRoulette::Prize& prize) {
        return prize.reward.IsAlike(paid->front()) && prize.reward.Amount == paid->front().Amount;
    });
    if (!roulette || winner == prizes.end())
        return RewardsWindow::Open(ui, currencies, {.rewards = *paid, .window = Window});
    view = roulette;
    won = *paid;
    const auto index = static_cast<std::size_t>(winner - prizes.begin());
    spinning.Start(roulette.Get(), [this, roulette, index] { return Play(*roulette, index); });
}

Engine::Routine FilmRoulette::Play(BankRoulette& roulette, std::size_t winner) {
    co_await roulette.SpinRoulette(winner);
    RewardsWindow::Open(ui, currencies, {.rewards = won, .from = roulette.PinPlace(), .window = Window}, onSpinEnded);
}

int FilmRoulette::HiddenCoins() const {
    int coins = 0;
    // `won` keeps its content after a spin, so it only counts while the routine runs.
    for (const RewardInfo& reward : won)
        if (spinning.IsRunning() && reward.IsHardCurrency()) coins += reward.Amount;
    return coins;
}

void FilmRoulette::End() {
    if (!spinning.IsRunning()) return;
    // Stopped first, so that Play() can't open a second window and HiddenCoins() is 0 when the
    // prize appears.
    spinning.Stop();
    RewardsWindow::Open(ui, currencies, {.rewards = won, .window = Window}, onSpinEnded);
}

} // namespace Dodi
