/*
 * Puts a button into a place that offers a reward for watching a film. A press starts the film
 * through the AdvertisementManager, and success removes the button and then calls `watched`.
 */
#include "meta/screens/FilmButton.h"

#include "app/shop/Advertisement.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/rewards/RewardView.h"

namespace Dodi {

void FilmButton::Describe(Base::Fields& f) { f("button", button)("reward", reward)("gift", gift); }

bool FilmButton::Add(AdvertisementManager& ads, const char* placement, Engine::SceneObject& place,
                     std::function<void()> watched) {
    // Clears the place even if no new button follows.
    for (auto& old : place.Children()) old->Destroy();
    const auto original = Engine::App().content.Load<FilmButton>("shop/FilmButton");
    const auto rewards = ads.GetAdsRewards(placement);
    if (!original || rewards.empty() || !ads.IsAdsFullyAvailable(placement)) return false;
    auto& film = Engine::Copy(*original, &place);
    film.gift->SetActive(rewards.size() > 1);
    film.reward->Object().SetActive(rewards.size() == 1);
    film.reward->Show(rewards.front().rewardInfo);
    // `placement` is kept as a bare pointer, so its text must outlive the button, as must `ads`.
    // The Ref tells whether the button still exists when the film ends.
    film.connections += film.button->Clicked.Subscribe([&ads, placement, watched, self = Engine::Ref(&film)] {
        ads.TryShowAds(placement, [watched, self](AdActionResultType result) {
            if (result != AdActionResultType::Success || !self) return;
            // The button goes first, so `watched` can add a new one in the same place.
            self->Object().Destroy();
            watched();
        });
    });
    return true;
}

} // namespace Dodi
