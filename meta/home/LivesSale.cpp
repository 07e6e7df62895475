/*
 * Fills the window of the lives and keeps it current while it is open. ShowWindow() hands the
 * window system a callback that runs Fill(), which sets the price, a timer for the changing
 * values, the film or the offers, and the handlers of the buttons. A refill takes two steps: the
 * button checks the coins and starts an animation, and the end of that animation takes the coins
 * and restores the lives.
 */
#include "meta/home/LivesSale.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "engine/text/Languages.h"
#include "meta/MainManager.h"
#include "meta/screens/LevelWindows.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/OfferStrip.h"

#include <utility>

namespace Dodi {

std::string LivesSale::TimeText() const {
    const bool isInfinite = game.lives.IsInfinityLives();
    // Unlimited lives come first: while they last, the text is their remaining time, even if the
    // count is at its maximum.
    if (!isInfinite && game.lives.IsMaxLives()) return Engine::Translate("metascreen.hud.lives");
    return GetTimeString(isInfinite ? game.lives.InfinityLivesModeTimeLeft() : game.lives.NextLifeRecoveryTimeLeft());
}

void LivesSale::ShowWindow(std::function<void()> play, Place place) {
    const auto fill = [this, play = std::move(play), place](auto* frame) {
        if (auto* window = dynamic_cast<LivesWindow*>(frame)) Fill(*window, play, place);
    };
    // Set before Show(), so that the first Fill() of this visit finds it and clears it again.
    isNewVisit = true;
    game.ui.Windows->Show("LivesWindow", ShowingQueueType::OutOfQueue, fill);
}

IFilmsInNeed* LivesSale::FindFilm(Place place) const {
    const auto films = game.features.GetActiveFeatures<IFilmsInNeed>();
    // Only the first active feature is asked; if it has no film now, the others aren't tried.
    return place == Place::Level && !films.empty() && films.front()->HasFilmForLife() ? films.front() : nullptr;
}

void LivesSale::Fill(LivesWindow& window, const std::function<void()>& play, Place place) {
    constexpr int PriceInLevels = 900;
    const int price = place == Place::Level ? PriceInLevels : game.data.LivesRefillCost;
    const auto isFull = [this] { return game.lives.IsInfinityLives() || game.lives.IsMaxLives(); };
    if (std::exchange(isNewVisit, false))
        window.SetCoins(std::nullopt); // or the number of the last visit would change with an animation
    // Called regularly, since lives are restored while the window is open.
    window.SetTimer([this, &window, price, isFull, place] {
        std::string time = TimeText();
        window.SetWindowData(isFull(), price);
        window.SetLivesData(game.lives.CurrentLivesCount(), game.lives.IsInfinityLives());
        window.SetFilm(FindFilm(place));
        // At home, the screen below shows the coins
        window.SetCoins(place == Place::Level ? std::optional(game.currencies.GetHardCurrency()) : std::nullopt);
        return time;
    });
    OfferStrip& strip = window.Offers().GetOrAdd<OfferStrip>();
    strip.Clear();
    if (!FindFilm(place)) // the window has room for either the video ad or offers
        game.features.ForeachActiveFeatures<IOpenLivesWindow>([&strip](auto& feature) {
            strip.AddPage([&](Engine::SceneObject& page) { feature.OnLivesWindowShown(page); }, feature.OfferOrder());
        });

    // Without this, a second Fill() would leave two handlers on a button, and one press would
    // count twice.
    windowEvents.Clear();
    windowEvents += window.OnPlayPressed.Subscribe(play);
    const auto showBank = [this] { game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue); };
    windowEvents += window.OnCoinsPressed.Subscribe(showBank);
    windowEvents += window.OnFilmPressed.Subscribe([this, place, openWindow = Engine::Ref(&window)] {
        if (auto* film = FindFilm(place))
            film->ShowFilmForLife([openWindow] {
                if (openWindow) openWindow->PlayFilmReward();
            });
    });
    windowEvents += window.OnRefillPressed.Subscribe([this, &window, price, isFull, showBank] {
        if (isFull()) return;
        // With a price of 900 and 850 coins the bank opens; with exactly 900 coins the refill
        // begins.
        if (game.currencies.GetHardCurrency() < price) return showBank();
        window.PlayRefill();
    });
    windowEvents += window.OnRefilledCompleted.Subscribe([this, price] {
        // The coins may have been spent elsewhere during the animation; if the payment fails, the
        // lives stay as they are.
        if (!game.currencies.TrySpendHardCurrency(price, "lives")) return;
        game.lives.RefillLivesCount();
    });
}

} // namespace Dodi
