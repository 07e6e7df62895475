#pragma once

#include "base/Lifetime.h"
#include "minigames/framework/Minigame.h"

namespace Engine {
class Scene;
}

namespace QuonMinigames {

/// Runs the craft minigames: brings their scene, lets the player play, and hands over what was made with its pictures.
class QuonEnvironment {
public:
    explicit QuonEnvironment(ExternalServices services) : services(std::move(services)) {}
    /// A craft that is still on the screen ends with what it plays with.
    ~QuonEnvironment();

    struct Visit {
        std::string minigameId, environmentId;
        MinigameParams params;
        std::shared_ptr<const AbMinigameConfig> abConfig;
        /// It is known what is played, and now it loads.
        std::function<void()> onConfig;
        /// It can be played. None: it cannot, the log says why, and nothing else will come.
        std::function<void(Minigame*)> onLoaded;
        std::function<void(std::function<void()> goOn)> onWantsToClose;
        std::function<void(MinigameResult result)> onClosed;
    };
    void EnterMinigame(Visit visit);

    /// None while none is played.
    Minigame* ActiveMinigame() const { return active.Get(); }
    /// For developers: the one that is played is loaded and begins anew. Whoever asked for it hears nothing of that.
    void DebugRestart();

    /// For one that the player will come to soon.
    void PreloadMinigameResources(const std::string& minigameId, const std::string& environmentId,
                                  std::function<void()> onLoaded = {});
    void UnloadMinigameConfig(const std::string& minigameId);

    /// Takes the pictures of what was made so far; its data stays.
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
    Engine::Ref<Minigame> active, onScreen; // which may be over
    std::function<void()> restart; // the active one
    Base::Connections loads;
    Base::Lifetime lifetime; // for answers that may come too late
};

} // namespace QuonMinigames
