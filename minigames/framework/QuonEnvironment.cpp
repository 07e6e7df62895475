/*
 * Loads a craft, shows it in a scene of its own and gives the screen back afterwards.
 * EnterMinigame() loads the config, then the environment, then the scene, and Enter() starts the
 * minigame in it. A CraftScope, shared by the callbacks, remembers what to restore. After a normal
 * close the craft stays visible until the receiver of the result calls its DestroyAction; a failed
 * start or a restart ends the scope at once. Callbacks that may outlive this object go through
 * `lifetime`.
 */
#include "minigames/framework/QuonEnvironment.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/LoadScene.h"
#include "engine/drawing/Blocks.h"
#include "engine/scene/Scenes.h"
#include "engine/time/FramePatience.h"
#include "minigames/framework/MadeAhead.h"
#include "minigames/framework/rendering/Figure.h"

#include <stdexcept>

namespace QuonMinigames {

QuonEnvironment::~QuonEnvironment() {
    if (onScreen) Engine::App().scenes.Unload(*onScreen->Object().GetScene());
}

QuonEnvironment::ConfigLink& QuonEnvironment::Link(const std::string& minigameId) {
    // Repeated requests for a minigame get the same link, so preloading and entering share one
    // config.
    return configs.try_emplace(minigameId, "minigames/" + minigameId).first->second;
}

void QuonEnvironment::PreloadMinigameResources(const std::string& minigameId, const std::string& environmentId,
                                               std::function<void()> onLoaded) {
    loads += Link(minigameId)
                 .Load()
                 .WhenDone([this, environmentId, onLoaded](const std::shared_ptr<MinigameConfig>& config) {
                     const auto done = [onLoaded] {
                         if (onLoaded) onLoaded();
                     };
                     // `onLoaded` is also called when the config or the environment is missing. It
                     // means that the attempt is over, not that it succeeded.
                     if (!config) return done();
                     // The member holds the template until UnloadMinigameConfig(), so that
                     // entering the craft needn't load it again.
                     preloadedScene =
                         Engine::App().content.Load<Engine::SceneObject>("Scenes/" + config->minigameScene);
                     const auto found = config->environments.find(environmentId);
                     if (found == config->environments.end()) return done();
                     loads += found->second.Load().WhenDone([done](const auto&) { done(); });
                 });
}

void QuonEnvironment::UnloadMinigameConfig(const std::string& minigameId) {
    preloadedScene = nullptr;
    // Takes the entry out of the map first, so a later Link() starts with a new one.
    const auto found = configs.extract(minigameId);
    if (!found) return;
    // The links of the environments are inside the config, so they are released before it. There
    // is no result if the config hasn't been loaded.
    if (const auto config = found.mapped().Result())
        for (auto& [id, environment] : config->environments) environment.Release();
    found.mapped().Release();
}

/// Loads what takes long before the scene is made, so that no visible frame has to wait for it: the template, and what
/// PrepareInBackground() is still making.
static Engine::Routine LoadInSteps(std::string scene, std::function<void(Engine::Scene*)> done) {
    // The routine goes on after its caller has returned, which is why it takes its parameters by
    // value.
    co_await Engine::App().content.StartLoading<Engine::SceneObject>("Scenes/" + scene);
    // After these frames, the scene itself waits for what is missing.
    const int maxFrames = Engine::App().The<Engine::FramePatience>().waits ? 0 : 600;
    // Ends early when no preparation is running. At 60 frames per second, 600 frames are about ten
    // seconds.
    for (int frame = 0; frame < maxFrames && runningPreparations > 0; ++frame) co_await Engine::NextFrame();
    Engine::LoadScene(scene, done);
}

void QuonEnvironment::EnterMinigame(Visit newVisit) {
    // Shared, because the callbacks of the loading steps run after this function may have
    // returned.
    const auto visit = std::make_shared<Visit>(std::move(newVisit));
    // Each failure of a loading step ends here, so the caller gets a null minigame instead of
    // waiting forever.
    const auto fail = [visit](const std::string& reason) {
        Engine::Log::Error("Can not load minigame asset: " + visit->minigameId + ": " + reason);
        if (visit->onLoaded) visit->onLoaded(nullptr);
    };
    if (visit->environmentId.empty()) return fail("Environment ID is empty!");
    Engine::MakeDecoderAhead(); // most crafts read the pixels of packed pictures
    loads += Link(visit->minigameId).Load().WhenDone([this, visit, fail](std::shared_ptr<MinigameConfig> config) {
        if (!config) return fail("minigame config wasn't found");
        if (visit->onConfig) visit->onConfig();
        const auto found = config->environments.find(visit->environmentId);
        if (found == config->environments.end())
            return fail("Library can not find asset with ID: " + visit->environmentId);
        loads += found->second.Load().WhenDone(
            [this, visit, fail, config](std::shared_ptr<MinigameEnvironment> environment) {
                if (!environment) return fail("Storage can not find asset with ID: " + visit->environmentId);
                // The check comes before MakeAhead(), so that no work in the background starts for
                // an environment that is refused.
                if (const auto checked = environment->Check(); !checked) return fail(checked.GetError().text);
                environment->MakeAhead();
                const auto enter = lifetime.Guard([this, visit, config, environment](Engine::Scene* scene) {
                    Enter(visit, config, environment, scene);
                    return true;
                });
                const auto onLoaded = [enter, fail, config](Engine::Scene* scene) {
                    if (!scene) return fail("Storage can not find asset with ID: " + config->minigameScene);
                    // The guarded function returns false if this object is gone by now. Nobody
                    // would own the new scene then, so it is unloaded.
                    if (!enter(scene)) Engine::App().scenes.Unload(*scene);
                };
                Engine::App().scenes.routines.Start([=] { return LoadInSteps(config->minigameScene, onLoaded); });
            });
    });
}

namespace {

/// What a craft changes in the game while it is on the screen: the active scene, settings of the engine, names of
/// sounds. End() restores them and unloads the scene.
class CraftScope {
public:
    CraftScope(Engine::Scene& craft, const MinigameConfig& config,
               std::shared_ptr<const MinigameEnvironment> environment, Modules::Sound::SoundManager* sounds,
               std::function<void()> releaseConfigs)
        : previousSceneName(Engine::App().scenes.Active().name), craftSceneName(craft.name),
          environment(std::move(environment)), soundNames(config.uiSoundsList), sounds(soundNames ? sounds : nullptr),
          releaseConfigs(std::move(releaseConfigs)) {
        // The name of the previous scene and the current settings are stored by the initializers,
        // before this body changes them.
        Engine::App().scenes.SetActive(craft);
        config.systemSettings.Apply();
        if (this->sounds) this->sounds->AddDictionary(soundNames);
    }

    /// Makes the player's previous scene the active one, to which new objects belong. The craft is still visible.
    void ActivatePreviousScene() const {
        auto& scenes = Engine::App().scenes;
        // Looked up by name, because the scene may have been unloaded during the craft. Then the
        // active scene stays as it is.
        if (Engine::Scene* scene = scenes.Find(previousSceneName)) scenes.SetActive(*scene);
    }

    void End() {
        if (std::exchange(hasEnded, true)) return; // the next craft may have a scene of the same name, which must stay
        previousSettings.Apply();
        if (sounds) sounds->RemoveDictionary(soundNames);
        auto& scenes = Engine::App().scenes;
        if (Engine::Scene* craft = scenes.Find(craftSceneName)) {
            for (auto& root : craft->Roots()) root->SetActive(false); // its camera would see the room
            scenes.Unload(*craft);
        }
        // Frees the configs now, and what the scene has used when the scene is gone. Else each craft would take more
        // memory.
        releaseConfigs();
        // Captures a copy of the environment, not this scope, which may be freed before the
        // routine has finished.
        scenes.routines.Start([environment = environment] { return CleanUp(environment); });
    }

private:
    static Engine::Routine CleanUp(std::shared_ptr<const MinigameEnvironment> environment) {
        for (int frame = 0; frame < 2; ++frame) co_await Engine::NextFrame();
        auto& content = Engine::App().content;
        if (!Engine::App().scenes.Find<Minigame>()) { // else the next craft may use the same
            environment->ReleasePrepared();
            // A preparation that is still running may be using these surfaces, so they are kept
            // until a later clean-up.
            if (!runningPreparations) // surfaces of tools and flowers
                for (const auto& figure : content.LoadAll<Figure>("minigames/figures")) figure->ForgetSurface();
        }
        content.UnloadUnused();
    }

    const std::string previousSceneName, craftSceneName;
    const MinigameSystemSettings previousSettings = MinigameSystemSettings::Current();
    const std::shared_ptr<const MinigameEnvironment> environment;
    const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> soundNames;
    Modules::Sound::SoundManager* const sounds;
    const std::function<void()> releaseConfigs;
    bool hasEnded = false;
};

} // namespace

void QuonEnvironment::Enter(const std::shared_ptr<Visit>& visit, std::shared_ptr<const MinigameConfig> config,
                            std::shared_ptr<const MinigameEnvironment> environment, Engine::Scene* scene) {
    // The scope can end after this object is gone, as the receiver of the result decides when. The
    // guard makes the call do nothing then.
    const auto releaseConfigs = lifetime.Guard([this, id = visit->minigameId] {
        loads.Clear(); // their callbacks hold the config
        UnloadMinigameConfig(id);
    });
    // Created before Init(), so that objects made by the craft belong to its own scene and the
    // settings already apply.
    const auto scope =
        std::make_shared<CraftScope>(*scene, *config, environment, services.SoundManager, releaseConfigs);
    Minigame* minigame = nullptr;
    for (auto& root : scene->Roots())
        if (!minigame) minigame = root->GetBelow<Minigame>();
    onScreen = minigame;
    const auto onClosed = [this, visit, config, environment, scope](MinigameResult& result) {
        // An error in the pictures must not keep the player here.
        Engine::Guarded("the rendering of a finished craft",
                        [&] { MakeFakeRenderingResult(*config, *environment, result); });
        result.RestorableData.reset();
        // The scope isn't ended here: the craft stays on the screen until the receiver of the
        // result is ready to replace it.
        result.DestroyAction = [scope] { scope->End(); };
        active = nullptr;
        restart = {}; // the function holds `visit` and `scope`
        scope->ActivatePreviousScene();
        if (visit->onClosed) visit->onClosed(std::move(result));
    };
    const auto onLoaded = [this, visit, loaded = Engine::Ref(minigame), scope] {
        // Set when loading is complete, together with `restart`. Until then DebugRestart() does
        // nothing.
        active = loaded;
        restart = [this, visit, scope] {
            active->Controller().OnBeforeClose();
            active = nullptr;
            scope->ActivatePreviousScene();
            scope->End();
            // The caller has already been told about this visit and must not be told again.
            // `onClosed` stays, because the repeated craft still has to deliver its result.
            visit->onLoaded = {};
            visit->onConfig = {};
            EnterMinigame(*visit);
        };
        if (visit->onLoaded) visit->onLoaded(loaded.Get());
    };
    // Stays false if Init() throws, since Guarded() catches the error. The steps below then undo
    // what the scope has changed.
    bool hasBegun = false;
    Engine::Guarded("the beginning of a craft", [&] {
        if (!minigame) throw std::runtime_error("Can not load minigame asset: " + visit->minigameId);
        minigame->Init({.services = &services,
                        .environmentId = visit->environmentId,
                        .config = config,
                        .environment = environment,
                        .params = visit->params,
                        .abConfig = visit->abConfig,
                        .onWantsToClose = visit->onWantsToClose,
                        .onClosed = onClosed},
                       onLoaded);
        hasBegun = true;
    });
    if (hasBegun) return;
    // Guarded separately, so that an error in the controller can't prevent the return to the
    // previous scene.
    if (minigame) Engine::Guarded("the end of a craft", [&] { minigame->Controller().OnBeforeClose(); });
    scope->ActivatePreviousScene();
    scope->End();
    if (visit->onLoaded) visit->onLoaded(nullptr);
}

void QuonEnvironment::DebugRestart() {
    // Taken out of the member before the call, because the function starts a new visit that will
    // assign `restart` again while it may still be running.
    if (active && !active->IsGoingToClose()) std::exchange(restart, {})();
}

void QuonEnvironment::MakeFakeRenderingResult(const MinigameConfig& config, const MinigameEnvironment& environment,
                                              MinigameResult& result) {
    // Without data to restore, the result is passed on without a picture.
    if (!result.RestorableData) return;
    Engine::SceneObject* object = config.RestoreResultObject(environment, *result.RestorableData);
    if (!object) return;
    // The environment's own renderer takes precedence over that of the config. It is a copy, so
    // setting the mask shader leaves both configs unchanged.
    FinalRenderer renderer = environment.finalRenderer ? *environment.finalRenderer : config.finalRenderer;
    renderer.MaskShader = config.MaskShaderFor(environment);
    result.FinalRenderedResult = renderer.RenderResult(*object);
    // The object was only restored for the picture, so it is removed at once and not left in the
    // scene.
    object->DestroyNow();
}

} // namespace QuonMinigames
