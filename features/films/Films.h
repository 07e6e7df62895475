#pragma once

#include "features/GameFeature.h"
#include "features/common/EventButton.h"

namespace Engine {
class Button;
}

namespace Dodi {

class FilmsConfig final : public RemoteConfigForControllerWithInstance<FilmsConfig> {
public:
    EventButtonConfig Button; // for a film that lets events count double

    void Describe(Base::Fields& f) override { ControllerConfig::Describe(f), Button.Describe(f); }
};

/// A row that says what a film brings: what is drawn by chance lies in a chest.
class FilmOffer final : public Engine::Component {
public:
    Base::Signal<> Pressed;

    void Show(std::span<const RewardInfo> rewards, bool isInChest);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> rewardsRoot, chest;
    Engine::Ref<Engine::Button> watchButton;
};

/// Offers films for something small where players need it: before and after a level, when no life or no move is left,
/// and beside the room. The places have their rules in the AdvertisementConfig.
class FilmsController final : public GameFeature<FilmsConfig, AdvertisementStorage>,
                              public IUpdatable,
                              public IOpenLivesWindow,
                              public IOpenOutOfMovesWindow,
                              public IBottomContentHandler {
public:
    FilmsController(MainManager& game, const FilmsConfig& config) : GameFeature("FilmsController", game, config) {}

    // --- moments of the game
    void Update() override;
    void OnLivesWindowShown(Engine::SceneObject& place) override;
    void SetActivatePremiumItem(Engine::SceneObject& place) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;

protected:
    void End() override;

private:
    bool IsOffered(const std::string& placement) const;
    void AddOffer(Engine::SceneObject& place, const std::string& placement, std::function<void()> watched);
    void Pay(const std::string& placement, std::function<void()> done = {}) const;
    /// Below a window of a level.
    std::string PlacementBelow(LevelWindow window) const;
    void ShowFilmForDouble();

    EventButton button{game, config, config.Button, [this] { ShowFilmForDouble(); }};
    double nextSecond = 0;
};

} // namespace Dodi
