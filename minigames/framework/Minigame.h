#pragma once

#include "minigames/framework/MinigameAnalyticsHelper.h"
#include "minigames/framework/MinigameConfig.h"
#include "minigames/framework/MinigameResult.h"

namespace QuonMinigames {

class Minigame;
struct GameplayStateSettings;

/// Base of launch parameters that only one family of minigames understands.
class AdditionalMinigameParams {
public:
    virtual ~AdditionalMinigameParams() = default;
};

/// Parameters of a launch: mainly which parts of the panel are left out.
struct MinigameParams {
    bool TutorialEnabled = false;
    bool DisableSkipButton = false, DisableSettingsButton = false;
    bool DisableProgressBar = false, DisableCloseButton = false;
    /// No praise at the end.
    bool DisableWellDone = false;
    /// If false, the player looks at the finished work until they tap a button.
    bool DisableTapToContinue = true;
    std::shared_ptr<AdditionalMinigameParams> AdditionalParams;
};

/// Base of the controllers of all families of minigames, such as pottery: knows which steps there are, and what happens
/// in them. Belongs to a Minigame.
class MinigameController : public Engine::Component {
public:
    Minigame& GetMinigame() const { return *minigame; }

    /// OnEntered() and OnMinigameReady() are called when the scene is loaded, MinigameStart() some frames later, when
    /// it can be played.
    virtual void OnEntered() = 0;
    virtual void OnMinigameReady() {}
    virtual void MinigameStart() {}
    /// Called when the minigame is about to end, before Launch::onWantsToClose.
    virtual void OnClosing() {}
    /// Called when the minigame ends, or could not begin. Its scene is still there.
    virtual void OnBeforeClose() {}
    virtual void OnMainPanelEvent(const MainPanelEvent& event) = 0;
    /// Returns the data of the work so far; null if there is nothing to show of it.
    virtual std::shared_ptr<IMinigameRestorableData> CurrentWork() const { return nullptr; }
    /// False for repairs. Only the end of crafts is reported to analytics, and only their panel can be hidden by
    /// UIVisible().
    virtual bool IsCraft() const { return true; }

private:
    friend class Minigame;
    Minigame* minigame = nullptr;
};

/// One run of a craft minigame, from the loaded scene to the result.
class Minigame final : public Engine::Component {
public:
    struct Launch {
        const ExternalServices* services;
        std::string environmentId;
        std::shared_ptr<const MinigameConfig> config;
        std::shared_ptr<const MinigameEnvironment> environment;
        MinigameParams params;
        std::shared_ptr<const AbMinigameConfig> abConfig;
        /// Called when the player wants to leave, or has finished. The minigame only ends when `goOn` is called. Null =
        /// it ends at once.
        std::function<void(std::function<void()> goOn)> onWantsToClose;
        /// Called at the end with the result. The scene is still there.
        std::function<void(MinigameResult& result)> onClosed;
    };
    /// Begins the run. Calls `onEntered` some frames later, when it can be played.
    void Init(Launch newLaunch, std::function<void()> onEntered);

    bool IsMinigameActive() const { return isActive; }
    /// Whether the player has finished, or wants to leave.
    bool IsGoingToClose() const { return isGoingToClose; }
    /// Hides the buttons, then ends the run if `onWantsToClose` agrees. Does nothing before the run is active, or when
    /// called again.
    void Close();
    /// Plays the sound for a finished work, and a random voice.
    void PlayFinalSounds() const;
    /// Ends the run without a result, as soon as it is active. For errors after which the player can't continue.
    void Abort();
    /// Ends the run with a result. `data` is what the finished object can be built from again.
    void Complete(std::shared_ptr<IMinigameRestorableData> data);

    const ExternalServices& Services() const { return *launch.services; }
    const MinigameConfig& Config() const { return *launch.config; }
    const MinigameEnvironment& Environment() const { return *launch.environment; }
    const MinigameParams& Params() const { return launch.params; }
    /// Returns the settings of a step, changed as the experiment of this launch wants it.
    GameplayStateSettings ForExperiment(const std::string& state, GameplayStateSettings settings) const;
    MinigameController& Controller() const { return *controller; }
    MainPanel& Panel() const { return *mainPanel; }
    MinigameAnalyticsHelper& Analytics() { return *analytics; }
    IngameTargetController& Targets() { return *targets; }
    MinigameResult& Result() { return result; }

    /// For developers: whether crafts show their buttons and texts, now and in the future. They are hidden for
    /// screenshots.
    static bool UIVisible();
    static void SetUIVisible(bool value);

    void Describe(Base::Fields& f) override { FIELDS(f, controller, mainPanel); }

protected:
    void Update() override;

private:
    void Finish();
    void RefreshUIVisibility() const;

    Engine::Ref<MinigameController> controller;
    Engine::Ref<MainPanel> mainPanel;

    Launch launch;
    MinigameResult result;
    std::unique_ptr<MinigameAnalyticsHelper> analytics;
    std::unique_ptr<IngameTargetController> targets;
    bool isActive = false, isGoingToClose = false, isFinished = false;
};

} // namespace QuonMinigames
