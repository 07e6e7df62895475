/*
 * Takes a feature from its config to the active state and back. Missing packages must be
 * downloaded first; then a routine waits for the features it depends on, registers the assets,
 * asks the derived class through Activate(), and loads them. Success and failure both end in
 * EndActivation(), which sets the state and then calls those who wait. They get no result, and
 * must look at the state themselves.
 */
#include "app/features/FeatureController.h"

#include "app/configs/Environment.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "sdk/sound/SoundManager.h"

#include <set>

namespace Dodi {

using Engine::App;

FeatureController::FeatureController(std::string_view className, const ControllerConfig& config)
    : name(className), config(config) {}

// Takes the sounds back. Deactivate() can't be called here, because the derived class that
// implements it is destroyed already.
FeatureController::~FeatureController() { SetActive(false); }

// Needs `manager`, which is set only after construction, so constructors of derived classes must
// not call this.
bool FeatureController::IsEnabled() const {
    if (!config.Enabled()) return false;
    const auto deviceQuality = manager->IsHighQualityActive ? DevicesQuality::HighEnd : DevicesQuality::LowEnd;
    return config.SupportedDevices == DevicesQuality::All || config.SupportedDevices == deviceQuality;
}

bool FeatureController::HasReached(const TriggerData& trigger) const {
    // A trigger at level 10 is reached as soon as level 10 is the next to play, not after it is
    // won.
    return manager->Levels.CurrentMatch3LevelIndex() >= trigger.Match3LevelIndex;
}

bool FeatureController::CheatActivated() const {
    return App().preferences.Has(CheatKey()) && Environment::Settings().isCheatPanelEnabled;
}

void FeatureController::SetCheatActivated(bool isOn) const {
    // CheatActivated() tests only whether the key exists, so a stored 0 would still count as on.
    if (isOn)
        App().preferences.SetInteger(CheatKey(), 1);
    else
        App().preferences.Delete(CheatKey());
    App().preferences.Save();
}

void FeatureController::ForceStart() {
    SetCheatActivated(true);
    // Relies on the preference set above, which stands in for the level. If packages are still
    // missing afterwards, TryActivate() ends at once and EnterMeta() is skipped.
    TryDownload();
    TryActivate(Engine::Completion<>([this] {
        auto* home = isActive ? dynamic_cast<IEnterMetaHandler*>(this) : nullptr;
        if (home) home->EnterMeta(GameState{});
    }));
}

// --- download

bool FeatureController::IsNeedDownload() const {
    return !config.RequiredBundleLabels.empty() && manager->Downloads.GetDownloadSize(config.RequiredBundleLabels) > 0;
}

bool FeatureController::TryDownload() {
    const bool isDue = HasReached(config.DownloadTriggerData) || CheatActivated();
    if (isDownloading || !isDue || !IsEnabled() || !IsNeedDownload()) return false;
    if (hasDownloaded) {
        Engine::Log::Warning("Try start download '" + name + "' when is downloading");
        return true;
    }
    // Set before the request: if the callback came at once, setting it afterwards would make the
    // download seem to run forever.
    isDownloading = true;
    const auto onDownloaded = lifetime.Guard([this](bool isDownloaded) {
        isDownloading = false;
        hasDownloaded = isDownloaded;
    });
    manager->Downloads.Download(config.RequiredBundleLabels, Engine::Completion<bool>(onDownloaded, false));
    return true;
}

// --- activation

void FeatureController::TryActivate(Engine::Completion<> done, bool isNeedAwaitCallback) {
    if (isActive || (!isActivating && !IsEnabledAndDownloaded())) return done();
    const bool wasActivating = std::exchange(isActivating, true);
    // Callers that join a running activation wait for its end, even without `isNeedAwaitCallback`.
    if (wasActivating || isNeedAwaitCallback)
        waiting.push_back(std::move(done));
    else
        done();
    if (!wasActivating) activating.Start([this] { return ActivateAfterOthers(); });
}

Engine::Routine FeatureController::ActivateAfterOthers() {
    if (!config.DependenceOnFeaturesNames.empty()) {
        using Dependencies = FeaturesManager::Dependencies;
        auto dependencies = Dependencies::Activating;
        while (dependencies == Dependencies::Activating) {
            dependencies = manager->CheckDependencies(*this);
            if (dependencies == Dependencies::Missing) {
                EndActivation(false);
                co_return;
            }
            co_await Engine::NextFrame(); // also if all of them are active already
        }
    }
    Assets.UnloadAssets(); // those of the last activation
    // The set drops repeated addresses, for which AddAssetRef() would throw.
    for (const std::string& address : std::set(config.PreloadedTemplates.begin(), config.PreloadedTemplates.end()))
        Assets.AddAssetRef<Engine::SceneObject>(address, address);
    Assets.AddSpriteAtlasRefs(config.spriteAtlasRefs);
    if (config.SpriteAtlas) Assets.AddSpriteAtlasRefs({&config.SpriteAtlas, 1});
    Activate(Outcome(
        [this](bool canActivate) {
            if (canActivate)
                Assets.LoadAssets([this] { EndActivation(true); });
            else
                EndActivation(false);
        },
        false));
}

void FeatureController::SetActive(bool isNowActive) {
    if (std::exchange(isActive, isNowActive) == isNowActive) return;
    auto* const soundManager = Modules::Sound::SoundManager::Current();
    if (!soundManager || (isActive && !config.TryResolveSoundConfigs(sounds, true)) || !sounds) return;
    if (isActive)
        soundManager->AddDictionary(sounds);
    else
        soundManager->RemoveDictionary(sounds);
}

void FeatureController::EndActivation(bool isNowActive) {
    // Must precede the callbacks: one of them may remove the manager's mark that this feature is
    // pending, and dependent features must then find it active.
    SetActive(isNowActive);
    isActivating = false;
    // The list is emptied first, so a callback may call TryActivate() again without changing the
    // list that is being walked.
    for (auto& done : std::exchange(waiting, {})) done();
}

void FeatureController::TryDeactivate(Engine::Completion<> done, bool isForced) {
    if (!isActive || !IsEnabled()) return done();
    // If the feature refuses, its assets and sounds stay; `done` is called either way.
    Deactivate(Outcome(
                   [this, done](bool isDeactivated) {
                       if (isDeactivated) {
                           Assets.UnloadAssets();
                           SetActive(false);
                       }
                       done();
                   },
                   false),
               isForced);
}

} // namespace Dodi
