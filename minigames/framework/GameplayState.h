#pragma once

#include "base/Curve.h"
#include "minigames/framework/Minigame.h"

#include <optional>

namespace QuonMinigames {

/// Settings of a step of a minigame, from its config.
struct GameplayStateSettings {
    /// Whether the panel's cover opens at the beginning of the step, and whether it closes at its end. If it opens at
    /// the beginning, it also closes at the end of the step before.
    bool needStartingFade = false, needFinishingFade = false;
    Base::Curve startingFadeCurve = Base::Curve::EaseInOut({0, 1}, {0.35f, 0});
    Base::Curve finishingFadeCurve = Base::Curve::EaseInOut({0, 0}, {0.25f, 1});
    /// Seconds before the cover opens and the step can be played.
    float startingDelay = 0;
    MainPanel::Preset OnEnterStateUiPreset = MainPanel::Preset::None;
    /// Key of the text that the panel shows during the step.
    std::string hint;
    /// Ambient sound during the step; empty = that of the craft.
    std::string ambient;
    /// How the table turns during the step; empty = as usual in the craft.
    std::optional<Rotor::Config> customRotorConfig;
    /// Seconds in which the table changes to these settings.
    float rotorSetConfigDuration = 0;
    RotationSettings rotation;
    /// Whether the player may turn the table.
    bool isUserRotationAvailable = true;
    float timeMultiplier = 1; // of StateTime()

    void Describe(Base::Fields& f);
};

/// Base of the steps of a minigame, such as shaping or glazing. The component is made for the step, and destroyed at
/// its end.
class GameplayStateBase : public Engine::Component {
public:
    enum class Stage : std::uint8_t { None, Entering, Working, Closing };

    Stage CurrentStage() const { return stage; }
    /// Seconds since the step began, multiplied by `timeMultiplier`.
    float StateTime() const { return stateTime; }
    const GameplayStateSettings& Settings() const { return settings; }

    virtual std::string StateName() const = 0;
    /// Whether the step receives events of this type now.
    bool Receives(MainPanelEvent::TypeOfEvent type) const {
        return stage == Stage::Working || (stage == Stage::Entering && ReceivesEarly(type));
    }
    /// Called for what the player does on the panel, as long as Receives() allows it.
    virtual void OnUIEvent(const MainPanelEvent& event) = 0;

    void Enter(MainPanel& newPanel, GameplayStateSettings newSettings);
    /// Closes the cover if this step or the next one (`isNextCovered`) wants that, destroys the step and calls
    /// `onClosed`. A step that can't be played yet ends as soon as it could be.
    void Close(std::function<void()> onClosed, bool isNextCovered = false);
    void CloseImmediately();

protected:
    /// Whether the step receives these events before it can be played. Clicks in a row are received, as the row has
    /// marked the clicked object.
    virtual bool ReceivesEarly(MainPanelEvent::TypeOfEvent type) const {
        return type == MainPanelEvent::TypeOfEvent::ButtonGroup_Click;
    }
    /// Whether the back button discards all the work of this step. The button has another icon then.
    virtual bool BackBeginsAnew() const { return false; }
    virtual void OnEntered() = 0;
    /// Called when the step can be played: after its delay, and when the cover has opened.
    virtual void OnWorking() {}
    virtual void UpdateSelf() {}
    virtual void OnClose() {}

    void Update() final;
    MainPanel& Panel() const { return *panel; }
    GameplayStateSettings settings;

private:
    void StartClosing();

    Engine::Ref<MainPanel> panel;
    Stage stage = Stage::None;
    float stateTime = 0;
    std::function<void()> onClosed;
};

/// Leads from one step to the next. If the next one can't begin, the minigame is aborted.
class GameFlow {
public:
    explicit GameFlow(Minigame& minigame) : minigame(&minigame) {}

    GameplayStateBase* CurrentState() const { return current.Get(); }
    /// True from the request for another step until that step has begun.
    bool IsSwitching() const { return isSwitching; }
    /// Ends the current step, then calls `make` and enters the new one. An exception of the first `make` reaches the
    /// caller.
    void LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings,
                   std::function<void()> onLoaded = {});

private:
    void Enter(GameplayStateBase& next, const GameplayStateSettings& settings);

    Engine::Ref<Minigame> minigame;
    Engine::Ref<GameplayStateBase> current;
    bool isSwitching = false;
};

} // namespace QuonMinigames
