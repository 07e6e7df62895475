#pragma once

#include "base/Lifetime.h"
#include "minigames/framework/Minigame.h"

namespace Engine {
class Scene;
}

namespace QuonMinigames {

/// Runs craft minigames: loads their scene, lets the player play, and hands over the result with pictures of what was
/// made.
class QuonEnvironment {
public:
    explicit QuonEnvironment(ExternalServices services) : services(std::move(services)) {}
    /// Unloads the scene of a craft that is still on the screen.
    ~QuonEnvironment();

    struct Visit {
        /// Names of the minigame's config, and of the variant in MinigameConfig::environments.
        std::string minigameId, environmentId;
        MinigameParams params;
        std::shared_ptr<const AbMinigameConfig> abConfig;
        /// Called when the minigame's config is there, before the rest is loaded.
        std::function<void()> onConfig;
        /// Called when the minigame can be played. With null it can't: the log says why, and no other callback will
        /// follow.
        std::function<void(Minigame*)> onLoaded;
        /// For both callbacks see Minigame::Launch.
        std::function<void(std::function<void()> goOn)> onWantsToClose;
        std::function<void(MinigameResult result)> onClosed;
    };
    void EnterMinigame(Visit visit);

    /// Returns null while no minigame is played.
    Minigame* ActiveMinigame() const { return active.Get(); }
    /// For developers: loads the current minigame again and starts it anew, without calling `onConfig` and `onLoaded`
    /// again.
    void DebugRestart();

    /// Loads the config and the scene of a minigame that the player will enter soon. `onLoaded` is also called if they
    /// are missing.
    void PreloadMinigameResources(const std::string& minigameId, const std::string& environmentId,
                                  std::function<void()> onLoaded = {});
    void UnloadMinigameConfig(const std::string& minigameId);

    /// Builds the object again from the data in `result`, and adds its pictures. Does nothing without data.
    static void MakeFakeRenderingResult(const MinigameConfig& config, const MinigameEnvironment& environment,
                                        MinigameResult& result);

private:
    using ConfigLink = Engine::AssetLink<MinigameConfig>;
    ConfigLink& Link(const std::string& minigameId);
    void Enter(const std::shared_ptr<Visit>& visit, std::shared_ptr<const MinigameConfig> config,
               std::shared_ptr<const MinigameEnvironment> environment, Engine::Scene* scene);

    const ExternalServices services;
    std::map<std::string, ConfigLink> configs;
    std::shared_ptr<const Engine::SceneObject> preloadedScene;
    Engine::Ref<Minigame> active, onScreen; // `onScreen` may have ended
    std::function<void()> restart;          // restarts `active`
    Base::Connections loads;
    Base::Lifetime lifetime; // lets callbacks do nothing after the destructor
};

} // namespace QuonMinigames
