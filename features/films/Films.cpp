/*
 * Puts offers to watch a video ad into the windows before and after a level and on the home
 * screen, and pays for watched ads. The rows in windows come from AddOffer(), which checks the ad,
 * builds the row with AddView() and connects its button; lives, moves and the doubling on the home
 * screen go straight to ShowFilm(). ShowFilm() passes on nothing but a success, so payment belongs
 * in its callback. After a victory the rewards are paid first, and the window that opens later
 * just displays them. The button at home has no event of its own and is kept up to date by
 * Update().
 */
#include "features/films/Films.h"

#include "app/economy/BoostersManager.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/shop/Shop.h"
#include "base/Text.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "widgets/Flights.h"
#include "widgets/LingeringDark.h"

#include <algorithm>

namespace Dodi {

using namespace RewardedPlacements;
using Engine::App;

namespace {

/// Changes the type of boosters from video ads, so that they look like all others.
std::vector<RewardInfo> WithUsualBoosters(std::vector<RewardInfo> rewards) {
    for (RewardInfo& reward : rewards)
        if (reward.Type == "AdsStartLevelBooster") reward.Type = "StartLevelBooster";
    return rewards;
}

std::vector<RewardInfo> Rewards(const AdvertisementManager& ads, const std::string& placement) {
    std::vector<RewardInfo> rewards;
    // Keeps what an entry gives and drops its probability, which is why IsRandom() asks the ads
    // again.
    for (auto& reward : ads.GetAdsRewards(placement)) rewards.push_back(reward.rewardInfo);
    return WithUsualBoosters(std::move(rewards));
}

/// Returns true if the video ad may bring one of several rewards. Only the chest after a victory does that.
bool IsRandom(const AdvertisementManager& ads, const std::string& placement) {
    // Two rewards with 70 and 30 make the chest random; a single one with 100, or an empty list,
    // does not.
    return placement == ChestMatch3Complete &&
           std::ranges::any_of(ads.GetAdsRewards(placement), [](auto& reward) { return reward.probability != 100; });
}

void ShowFilm(AdvertisementManager& ads, const std::string& placement, std::function<void()> onWatched) {
    // The callback is moved into the closure because the ad ends long after this call. With any
    // other result nothing happens, and the offer can be pressed again.
    ads.TryShowAds(placement, [onWatched = std::move(onWatched)](AdActionResultType result) {
        if (result == AdActionResultType::Success) onWatched();
    });
}

} // namespace

void FilmOffer::Describe(Base::Fields& f) { FIELDS(f, rewardsRoot, chest, checkedObj, watchButton, title); }
void FilmOffer::Created() {
    connections += watchButton->Clicked.Subscribe([this] { Pressed.Raise(); });
}
void FilmOffer::SetTitle(const std::string& text) const {
    title->SetText(text);
    title->Object().SetActive(true);
}
void FilmOffer::Show(std::span<const RewardInfo> rewards, bool isInChest) {
    chest->SetActive(isInChest);
    // Rewards in a chest are not built, but RewardPlace() still returns their root as the place
    // where the flight starts.
    if (!isInChest) ShowRewards(*rewardsRoot, "ui/Reward", rewards);
}

Engine::Tween FilmOffer::PlayChecked() {
    watchButton->Object().SetActive(false);
    checkedObj->SetActive(true);
    // Set at once and not by the tween, which starts after the delay; the mark would otherwise be
    // seen at its old size until then. It grows to 1.2 in 0.2 s and settles at 1 in 0.1 s.
    checkedObj->SetLocalScale({});
    return Engine::NewSequence()
        .Append(Engine::ScaleTo(*checkedObj, Base::Vector3::One * 1.2f, 0.2f))
        .Append(Engine::ScaleTo(*checkedObj, Base::Vector3::One, 0.1f))
        .SetDelay(LingeringDark::UntilLight) // the screen stays dark for a moment after the video ad
        .TieTo(Object());
}

FilmOffer* FilmsController::AddView(Engine::SceneObject& place, const std::string& placement) const {
    const auto original = App().content.Load<FilmOffer>("features/films/FilmOffer");
    // An inactive offer counts, too, so a window that is shown again does not get a second row.
    if (!original || place.GetBelow<FilmOffer>(Engine::Inactive::Too)) return nullptr;
    FilmOffer& offer = Engine::Copy(*original, &place);
    offer.Show(Rewards(game.shop.ads, placement), IsRandom(game.shop.ads, placement));
    return &offer;
}

FilmOffer* FilmsController::AddOffer(Engine::SceneObject& place, const std::string& placement,
                                     std::function<void()> onWatched, bool stays) {
    // Held as a Ref, because the window may close with its row while the ad is running; the
    // callback tests it again.
    const Engine::Ref offer(game.shop.ads.IsAdsFullyAvailable(placement) ? AddView(place, placement) : nullptr);
    if (!offer) return nullptr;
    // onWatched is copied for a press and not moved out, since the button can be pressed again
    // after an ad that did not succeed.
    const auto onPressed = [this, offer, placement, onWatched = std::move(onWatched), stays] {
        ShowFilm(game.shop.ads, placement, [offer, onWatched, stays] {
            // Must come before onWatched(): BriefingShown() adds a new row from there, and
            // AddView() refuses while it finds the old one.
            if (offer && !stays) offer->Object().DestroyNow(); // makes room for another offer
            onWatched();
        });
    };
    // The subscription has to outlast this method, so its connection is released and not kept.
    offer->Pressed.Subscribe(onPressed).Release();
    return offer.Get();
}

// --- when lives or moves have run out

bool FilmsController::HasFilmForLife() const {
    const auto rewards = Rewards(game.shop.ads, AddLivesMatch3);
    const auto addsLife = [this](const RewardInfo& reward) { // "Count" fills the lives up to Amount
        // With an Amount of 5, a player with 3 lives gets the offer, and one with 5 does not, as
        // the ad would bring nothing. Other subtypes count as a gain at any number of lives.
        return reward.Type == "Lives" && (reward.Subtype != "Count" || reward.Amount > game.lives.CurrentLivesCount());
    };
    return !game.lives.IsInfinityLives() && std::ranges::any_of(rewards, addsLife) &&
           game.shop.ads.IsAdsFullyAvailable(AddLivesMatch3);
}

void FilmsController::ShowFilmForLife(std::function<void()> onWatched) {
    ShowFilm(game.shop.ads, AddLivesMatch3, [this, onWatched = std::move(onWatched)] {
        // Paid before onWatched(), so the caller has nothing to pay itself.
        game.shop.ads.ApplyAllRewardsByPlacement(AddLivesMatch3, false);
        onWatched();
    });
}

int FilmsController::MovesForFilm() const {
    const auto rewards = Rewards(game.shop.ads, AddMovesMatch3Step1);
    const auto moves = std::ranges::find(rewards, "Steps", &RewardInfo::Type);
    // 0 stands for "no offer", whether the placement has no "Steps" reward or no ad is ready. The
    // first such reward counts; several are not added up.
    return moves != rewards.end() && game.shop.ads.IsAdsFullyAvailable(AddMovesMatch3Step1) ? moves->Amount : 0;
}

void FilmsController::ShowFilmForMoves(std::function<void()> onWatched) {
    // Unlike ShowFilmForLife(), this applies no rewards. Adding the number from MovesForFilm() is
    // left to onWatched.
    ShowFilm(game.shop.ads, AddMovesMatch3Step1, std::move(onWatched));
}

// --- before and after a level

void FilmsController::BriefingShown(Engine::SceneObject& place) {
    // Also reached after a watched ad: the callback below pays the boosters and calls this method
    // again, which then shows the check mark in place of the button.
    if (game.boosters.HasAdsStartBoosters()) { // the player has already got the boosters for this level
        // AddView() and not AddOffer(), as the row needs no ad that is ready and no reaction to a
        // press.
        if (FilmOffer* offer = AddView(place, BoostersLevelBriefingStep1)) offer->PlayChecked();
        return;
    }
    AddOffer(place, BoostersLevelBriefingStep1, [this, place = Engine::Ref(&place)] {
        // The boosters are paid even if the window was closed during the ad; just the new row
        // depends on `place`.
        game.shop.ads.ApplyAllRewardsByPlacement(BoostersLevelBriefingStep1);
        if (place) BriefingShown(*place);
    });
}

void FilmsController::VictoryWindowShown(Engine::SceneObject& place) {
    // The chest goes first, and coins are the substitute. AddOffer() tests the chosen placement,
    // so there may be no offer at all.
    const bool isChest = game.shop.ads.IsAdsFullyAvailable(ChestMatch3Complete);
    const std::string placement = isChest ? ChestMatch3Complete : HCurrencyMatch3Complete;
    // The callback keeps isChest, so the payment matches the row that was shown even if the
    // available ads change meanwhile. The chest row stays after the ad, because PayVictoryChest()
    // needs its position and removes it itself.
    victoryOffer = AddOffer(
        place, placement,
        [this, isChest] {
            if (isChest)
                PayVictoryChest();
            else
                PayVictoryCoins();
        },
        isChest);
    if (!victoryOffer) return;
    const auto rewards = Rewards(game.shop.ads, placement);
    // The text for coins names the amount of the first reward, or 0 if the list is empty, where
    // front() must not be called.
    victoryOffer->SetTitle(
        isChest ? Engine::Translate("ads.victory_chest")
                : Base::Format(Engine::Translate("ads.victory_hard_c"), rewards.empty() ? 0 : rewards.front().Amount));
}

/// Calls `show`, which opens a window with a prize, after a pause in which the player gets back into the game. The
/// window then waits until the popup of the chest of ads has closed. Input is blocked until it is open: a touch would
/// leave the level.
static void ShowAfterFilm(UiManager& ui, const std::string& window, const std::function<void()>& show) {
    // `window` and `show` are copied, as the routine goes on after the caller has returned.
    App().scenes.routines.Start(&ui, [&ui, window, show]() -> Engine::Routine {
        // Lives in the routine and so keeps the input blocked across both waits, until the routine
        // ends.
        const InputLock lock(ui, "back from a film", InputManager::LockLevel::LockAllInput);
        co_await Engine::Seconds(1.8f);
        show();
        // Ends as soon as the window is active. It also ends if show() has put nothing in the
        // queue, so the input can't stay blocked for a window that never comes.
        co_await Engine::While([&] { return ui.Popups->IsInQueue(window) && !ui.FindActiveFrame(window); });
    });
}

/// Pays the chest, and opens it in a window of its own.
void FilmsController::PayVictoryChest() {
    // Paid before the pause, so the reward does not depend on the window being opened.
    const auto paid = game.shop.ads.TryApplyRewardsByPlacement(ChestMatch3Complete, false);
    ShowAfterFilm(game.ui, "VictoryChestWindow", lifetime.Guard([this, paid] {
        std::optional<Base::Vector3> from;
        if (victoryOffer) {
            // The position must be read before the row is destroyed. If the row has gone already,
            // `from` stays empty.
            from = PositionToCover(game.ui.Object(), victoryOffer->RewardPlace());
            victoryOffer->Object().Destroy();
        }
        // The boosters get their usual type here for display; the payment above has already been
        // made. If nothing was paid, the window gets an empty list.
        RewardsWindow::Open(game, {.rewards = WithUsualBoosters(paid.value_or(std::vector<RewardInfo>())),
                                   .chest = "AdsChest",
                                   .from = from,
                                   .window = "VictoryChestWindow",
                                   .pendingCoins = game.match3.LastRewardToPay.Coins()});
    }));
}

/// Pays coins, which fly to the counter at once.
void FilmsController::PayVictoryCoins() {
    const auto paid = game.shop.ads.ApplyAllRewardsByPlacement(HCurrencyMatch3Complete, false);
    ShowAfterFilm(game.ui, "VictoryCoinsWindow", lifetime.Guard([this, paid] {
        // There is no `from`, since AddOffer() has destroyed the row before this payment.
        RewardsWindow::Open(game, {.rewards = paid,
                                   .show = RewardShow::Flight,
                                   .window = "VictoryCoinsWindow",
                                   .pendingCoins = game.match3.LastRewardToPay.Coins()});
    }));
}

// --- at home

void FilmsController::Update() {
    if (updates.TakeTurn(game.now())) RefreshButton();
}

void FilmsController::RefreshButton() {
    const bool isOffered =
        game.shop.ads.IsAdsFullyAvailable(MultiX2PlayButton) && !game.multiplier.IsMultiplierActive();
    MetaScreen* currentScreen = HomeScreen(game);
    if (!currentScreen) return;
    // Subscribes just when another home screen has appeared; for a known screen, the button alone
    // is updated.
    if (homeScreen.Get() != currentScreen) {
        homeScreen = currentScreen;
        click = homeScreen->OnAdsLevelPressed.Subscribe([this] { ShowFilmForDouble(); });
    }
    homeScreen->LevelButton().SetAdsButton(isOffered);
}

void FilmsController::ShowFilmForDouble() {
    ShowFilm(game.shop.ads, MultiX2PlayButton, [this] {
        // The payment comes first, so that the level display and the button are refreshed with its
        // result and need not wait for the next Update().
        game.shop.ads.ApplyAllRewardsByPlacement(MultiX2PlayButton);
        if (game.CurrentHome) game.CurrentHome->Display().RefreshLevel();
        RefreshButton();
    });
}

void FilmsController::End() {
    // The button must be reset while the screen is still known. Clearing homeScreen afterwards
    // makes a later RefreshButton() subscribe again.
    if (homeScreen) homeScreen->LevelButton().SetAdsButton(false);
    click.Disconnect();
    homeScreen = nullptr;
}

} // namespace Dodi
