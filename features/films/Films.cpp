#include "features/films/Films.h"

#include "engine/content/Content.h"
#include "engine/ui/Button.h"
#include "features/common/EventWidget.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"
#include "meta/home/Home.h"
#include "meta/screens/MetaScreen.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>

namespace Dodi {

using namespace RewardedPlacements;
using Engine::App;
using Puzzle::Match3::IOutOfMovesWindowControl;

namespace {

/// Those that a place gives together.
std::vector<RewardInfo> Rewards(const AdvertisementManager& ads, const std::string& placement) {
    std::vector<RewardInfo> rewards;
    for (auto& reward : ads.GetAdsRewards(placement)) rewards.push_back(reward.rewardInfo);
    return rewards;
}

} // namespace

void FilmOffer::Describe(Base::Fields& f) { f("rewardsRoot", rewardsRoot)("watchButton", watchButton); }
void FilmOffer::Created() {
    connections += watchButton->Clicked.Subscribe([this] { Pressed.Raise(); });
}
void FilmOffer::Show(std::span<const RewardInfo> rewards) { ShowRewards(*rewardsRoot, "ui/Reward", rewards); }

bool FilmsController::IsOffered(const std::string& placement) const {
    return HasInternet() && game.shop.ads.IsAdsFullyAvailable(placement);
}

void FilmsController::AddOffer(Engine::SceneObject& place, const std::string& placement,
                               std::function<void()> watched) {
    const auto original = App().content.Load<FilmOffer>("features/films/FilmOffer");
    if (!original || place.ChildCount() > 0 || !IsOffered(placement)) return;
    const Engine::Ref offer(&Engine::Copy(*original, &place));
    offer->Show(Rewards(game.shop.ads, placement));
    const auto watch = [this, offer, placement, watched = std::move(watched)] {
        game.shop.ads.TryShowAds(placement, [offer, watched](AdActionResultType result) {
            if (result != AdActionResultType::Success || !offer) return; // he has gone on without it
            offer->Object().Destroy();
            watched();
        });
    };
    offer->Pressed.Subscribe(watch).Release();
}

void FilmsController::Pay(const std::string& placement) const {
    const auto rewards = game.shop.ads.TryApplyRewardsByPlacement(placement, false);
    RewardsWindow::Open(game, {"rewards.title", rewards.value_or(std::vector<RewardInfo>())});
}

// --- where something has run out

void FilmsController::OnLivesWindowShown(Engine::SceneObject& place) {
    if (game.lives.IsMaxLives() || game.lives.IsInfinityLives()) return;
    AddOffer(place, AddLivesMatch3, [this] {
        game.ui.Windows->Hide();
        Pay(AddLivesMatch3);
    });
}

/// The level goes on with the moves that the film has brought.
void FilmsController::SetActivatePremiumItem(Engine::SceneObject& place) {
    const auto rewards = Rewards(game.shop.ads, AddMovesMatch3Step1);
    const auto moves = std::ranges::find(rewards, "Steps", &RewardInfo::Type);
    auto* window = dynamic_cast<IOutOfMovesWindowControl*>(place.GetAbove<Puzzle::Match3::UIWindowControlBase>());
    if (moves == rewards.end() || !window) return;
    AddOffer(place, AddMovesMatch3Step1, [this, window, count = moves->Amount] {
        game.match3.OfferMoves({0, count, {}});
        window->Purchase();
    });
}

// --- after a victory

int FilmsController::BottomContentPriority(LevelWindow window) const {
    return window == LevelWindow::Victory && IsOffered(HCurrencyMatch3Complete) ? 0 : -1;
}

void FilmsController::SetupBottomContent(LevelWindow, Engine::SceneObject& place) {
    AddOffer(place, HCurrencyMatch3Complete, [this] { Pay(HCurrencyMatch3Complete); });
}

// --- at home

void FilmsController::Update() {
    if (App().clock.UnscaledNow() < nextSecond) return;
    nextSecond = App().clock.UnscaledNow() + 1;
    RefreshWidget(RewardTaskButton, "features/films/FilmWidget");
    RefreshWidget(MultiX2PlayButton, "features/films/DoubleWidget");
}

void FilmsController::RefreshWidget(const std::string& placement, const char* original) {
    MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    const bool isThere =
        screen && IsOffered(placement) && (placement != MultiX2PlayButton || !game.multiplier.IsMultiplierActive());
    auto& widget = widgets[placement];
    if (isThere == bool(widget)) return;
    if (!isThere) return widget->Object().Destroy();
    const auto loaded = App().content.Load<EventWidget>(original);
    if (!loaded) return;
    widget = &screen->AddEventWidget(*loaded, false);
    widget->Clicked
        .Subscribe([this, placement] {
            game.shop.ads.TryShowAds(placement, [this, placement](AdActionResultType result) {
                if (result == AdActionResultType::Success) Pay(placement);
            });
        })
        .Release();
}

void FilmsController::End() {
    for (auto& [placement, widget] : widgets)
        if (widget) widget->Object().Destroy();
}

} // namespace Dodi
