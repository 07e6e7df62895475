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

/// A row that says what a film brings: what is drawn by chance lies in a chest.
class FilmOffer final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    void Show(std::span<const RewardInfo> rewards, bool isInChest);
    void SetTitle(const std::string& text) const;
    /// The film was seen: a check mark comes in place of its button.
    Engine::Tween PlayChecked();
    /// Where the player sees what he is to get.
    const Engine::SceneObject& RewardPlace() const { return *rewardsRoot; }
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> rewardsRoot, chest, checkedObj;
    Engine::Ref<Engine::Text> title;
    Engine::Ref<Engine::Button> watchButton;
};

/// Offers films for something small where players need it: before and after a level, when no life or no move is left,
/// and beside the room. The places have their rules in the AdvertisementConfig.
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
    void ShowFilmForLife(std::function<void()> seen) override;
    int MovesForFilm() const override;
    void ShowFilmForMoves(std::function<void()> seen) override;
    void BriefingShown(Engine::SceneObject& place) override;
    void VictoryWindowShown(Engine::SceneObject& place) override;

protected:
    void End() override;

private:
    /// Null when something else is there already.
    FilmOffer* AddView(Engine::SceneObject& place, const std::string& placement) const;
    /// It goes when the film was watched, unless it has something more to say.
    FilmOffer* AddOffer(Engine::SceneObject& place, const std::string& placement, std::function<void()> watched,
                        bool stays = false);
    /// Over the window of a won level, which still shows its own coins.
    void PayVictoryChest();
    void PayVictoryCoins();
    void RefreshButton();
    void ShowFilmForDouble();

    Engine::Ref<FilmOffer> afterVictory;
    Engine::Ref<MetaScreen> screen; // its level button has one for a film that lets events count double
    Base::Connection click;
    Pace updates{1};
    Base::Lifetime lifetime;
};

} // namespace Dodi
