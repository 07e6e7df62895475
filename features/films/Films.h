#pragma once

#include "app/shop/Advertisement.h"
#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/motion/Tween.h"
#include "features/GameFeature.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class MetaScreen;

class FilmsConfig final : public RemoteConfigForControllerWithInstance<FilmsConfig> {};

/// Row that offers a video ad and shows its rewards. Random rewards are hidden in a chest.
class FilmOffer final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    void Show(std::span<const RewardInfo> rewards, bool isInChest);
    void SetTitle(const std::string& text) const;
    /// Replaces the button with a check mark, after the video ad.
    Engine::Tween PlayChecked();
    /// Place of the shown rewards.
    const Engine::SceneObject& RewardPlace() const { return *rewardsRoot; }
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> rewardsRoot, chest, checkedObj;
    Engine::Ref<Engine::Text> title;
    Engine::Ref<Engine::Button> watchButton;
};

/// Offers small rewards for watching a video ad ("film" in names): before and after a level, when lives or moves have
/// run out, and on the home screen. AdvertisementConfig has the rules for each placement.
class FilmsController final : public GameFeature<FilmsConfig, AdvertisementStorage>,
                              public IUpdatable,
                              public IFilmsInNeed,
                              public IOpenBriefingWindowHandler,
                              public IOpenVictoryWindowHandler {
public:
    FilmsController(MainManager& game, const FilmsConfig& config) : GameFeature("FilmsController", game, config) {}

    // --- moments of the game
    void Update() override;
    bool HasFilmForLife() const override;
    void ShowFilmForLife(std::function<void()> onWatched) override;
    int MovesForFilm() const override;
    void ShowFilmForMoves(std::function<void()> onWatched) override;
    void BriefingShown(Engine::SceneObject& place) override;
    void VictoryWindowShown(Engine::SceneObject& place) override;

protected:
    void End() override;

private:
    /// Returns null if `place` already has an offer.
    FilmOffer* AddView(Engine::SceneObject& place, const std::string& placement) const;
    /// Adds an offer that calls `onWatched` after the video ad. The offer is removed then, unless it `stays`.
    FilmOffer* AddOffer(Engine::SceneObject& place, const std::string& placement, std::function<void()> onWatched,
                        bool stays = false);
    /// PayVictoryChest() and PayVictoryCoins() pay the player for a video ad after a victory. The victory window stays
    /// open below; it still has to show the coins of the level.
    void PayVictoryChest();
    void PayVictoryCoins();
    void RefreshButton();
    void ShowFilmForDouble();

    Engine::Ref<FilmOffer> victoryOffer;
    /// Home screen whose level button offers a video ad that doubles the points for events.
    Engine::Ref<MetaScreen> homeScreen;
    Base::Connection click;
    Pace updates{1};
    Base::Lifetime lifetime;
};

} // namespace Dodi
