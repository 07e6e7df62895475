#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/FeatureAssets.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class FeaturesManager;

/// One line of what developers can do with a feature.
struct DeveloperCommand {
    std::string Text;
    std::function<void()> Do;
};

/// Runs a feature: an event, a competition, an offer. It decides whether the feature is there for this player, has its
/// assets downloaded and loaded, and switches it on after those that it needs. What is particular to the feature stands
/// in the class below, with the moments of the game that it wants to hear of (see Hooks.h).
class FeatureController {
public:
    /// The class is that of the controller; its name is known to other configs.
    FeatureController(std::string_view className, const ControllerConfig& config);
    FeatureController(const FeatureController&) = delete;
    virtual ~FeatureController();

    const std::string& FeatureName() const { return name; }
    bool Activated() const { return isActive; }

    bool IsNeedActivateOnStartup() const { return config.IsNeedToBeActivatedOnStartup; }
    /// Switched on, and on a device that it is made for.
    bool IsEnabled() const;
    /// Slow: it looks at the files.
    bool IsEnabledAndDownloaded() const { return IsEnabled() && !IsNeedDownload(); }
    /// The player has got to this level.
    bool HasReached(const TriggerData& trigger) const;
    /// To that from which it runs.
    bool IsAvailableByLevel() const { return HasReached(config.StartEventTriggerData); }
    /// He has, or a developer has started it.
    bool MayRun() const { return IsAvailableByLevel() || CheatActivated(); }
    int FirstLevel() const { return config.StartEventTriggerData.Match3LevelIndex; }

    // --- for developers, and never on in a build for players

    /// It is there whatever the player's level and the day.
    bool CheatActivated() const;
    void SetCheatActivated(bool isOn) const;
    /// So it is from now on, as if the player had just come home.
    virtual void ForceStart();
    /// What else they can do with it, in their panel.
    virtual std::vector<DeveloperCommand> DeveloperCommands() { return {}; }

    /// Answers whether a download has begun.
    bool TryDownload();
    /// Answers when it is on, or cannot be; who need not wait for that, as soon as it begins.
    void TryActivate(Engine::Completion<> done, bool isNeedAwaitCallback = true);
    void TryDeactivate(Engine::Completion<> done, bool isForced);

protected:
    using Outcome = Engine::Completion<bool>;

    /// Says what assets it needs, and answers whether it can be on.
    virtual void Activate(Outcome done) = 0;
    /// May refuse unless it is forced to.
    virtual void Deactivate(Outcome done, bool isForced) = 0;

    FeaturesManager& Manager() const { return *manager; }
    FeatureAssets Assets{name};

private:
    friend class FeaturesManager;

    bool IsNeedDownload() const;
    Engine::Routine ActivateAfterOthers();
    void EndActivation(bool isNowActive);
    void SetActive(bool isNowActive);

    const std::string name;
    const ControllerConfig& config;
    FeaturesManager* manager = nullptr;
    bool isActive = false, isActivating = false, isDownloading = false, hasDownloaded = false;
    ControllerConfig::SoundList sounds;        // that can be played while it is on
    std::vector<Engine::Completion<>> waiting; // for the activation that is under way
    Engine::OwnRoutine activating;
};

} // namespace Dodi
