#pragma once

#include "minigames/framework/ExternalServices.h"
#include "minigames/framework/MinigameConfig.h"
#include "minigames/framework/MinigameResult.h"

namespace QuonMinigames {

class Minigame;
struct GameplayStateSettings;

/// Something that only one family of minigames understands.
class AdditionalMinigameParams {
public:
    virtual ~AdditionalMinigameParams() = default;
};

/// What a launch wants of the panel.
struct MinigameParams {
    bool TutorialEnabled = false;
    bool DisableSkipButton = false, DisableSettingsButton = false;
    bool DisableProgressBar = false, DisableCloseButton = false;
    /// Without a word of praise at the end.
    bool DisableWellDone = false;
    /// Otherwise the player looks at his finished work for as long as he likes.
    bool DisableTapToContinue = true;
    std::shared_ptr<AdditionalMinigameParams> AdditionalParams;
};

/// Plays a family of minigames: which steps there are, and what happens in them. It stands beside the Minigame.
class MinigameController : public Engine::Component {
public:
    Minigame& GetMinigame() const { return *minigame; }

    /// In this order: everything is there; it is on the screen; it begins.
    virtual void OnEntered() = 0;
    virtual void OnMinigameReady() {}
    virtual void MinigameStart() {}
    /// It is going to end: whoever has to agree is asked after this.
    virtual void OnClosing() {}
    /// The player has left it, for good.
    virtual void OnBeforeClose() {}
    virtual void OnMainPanelEvent(const MainPanelEvent& event) = 0;
    /// What there is of the work by now; none: there is nothing to show of it.
    virtual std::shared_ptr<IMinigameRestorableData> Made() const { return nullptr; }
    /// Analytics learn of its end as of that of a craft.
    virtual bool IsCraft() const { return true; }

private:
    friend class Minigame;
    Minigame* minigame = nullptr;
};

/// One run of a craft minigame, from the moment when its scene is there to the handing over of what was made.
class Minigame final : public Engine::Component {
public:
    struct Launch {
        const ExternalServices* services;
        std::string environmentId;
        std::shared_ptr<const MinigameConfig> config;
        std::shared_ptr<const MinigameEnvironment> environment;
        MinigameParams params;
        std::shared_ptr<const AbMinigameConfig> abConfig;
        /// Asked when the player wants to leave, or has finished. The minigame goes on until the given action is
        /// called.
        std::function<void(std::function<void()> goOn)> onWantsToClose;
        /// Takes over what was made. The scene is still there.
        std::function<void(MinigameResult& result)> onClosed;
    };
    void Init(Launch newLaunch, std::function<void()> onEntered);

    bool IsMinigameActive() const { return isActive; }
    /// Somebody wants to leave, or has finished.
    bool IsGoingToClose() const { return isGoingToClose; }
    /// Takes the buttons away and asks whether it may end, once. Nothing happens before it is active.
    void Close();
    /// The work is there to be admired.
    void PlayFinalSounds() const;
    /// It can't go on. Ends it as soon as it may end, without a result.
    void Abort();
    /// The player has finished: this is what the result is made of.
    void Complete(std::shared_ptr<IMinigameRestorableData> data);

    const ExternalServices& Services() const { return *launch.services; }
    const MinigameConfig& Config() const { return *launch.config; }
    const MinigameEnvironment& Environment() const { return *launch.environment; }
    const MinigameParams& Params() const { return launch.params; }
    /// How a step is, also in an experiment.
    GameplayStateSettings ForExperiment(const std::string& state, GameplayStateSettings settings) const;
    MinigameController& Controller() const { return *controller; }
    MainPanel& Panel() const { return *mainPanel; }
    MinigameAnalyticsHelper& Analytics() { return *analytics; }
    IngameTargetController& Targets() { return *targets; }
    MinigameResult& Result() { return result; }

    /// For developers: whether its buttons and texts are seen, now and in all later crafts. Without them it has its
    /// picture taken.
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
