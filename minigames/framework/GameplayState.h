#pragma once

#include "base/Curve.h"
#include "minigames/framework/Minigame.h"

#include <optional>

namespace QuonMinigames {

/// What designers say of a step of a minigame.
struct GameplayStateSettings {
    /// The panel's cover opens when the step begins, and closes when it ends. What opens out of the dark also lets the
    /// step before it close.
    bool needStartingFade = false, needFinishingFade = false;
    Base::Curve startingFadeCurve = Base::Curve::EaseInOut({0, 1}, {0.35f, 0});
    Base::Curve finishingFadeCurve = Base::Curve::EaseInOut({0, 0}, {0.25f, 1});
    /// Before it can be played.
    float startingDelay = 0;
    MainPanel::Preset OnEnterStateUiPreset = MainPanel::Preset::None;
    /// Said when it begins: the term of a text.
    std::string hint;
    /// What is heard during it, in place of what is always heard.
    std::string ambient;
    /// How the wheel turns during it; otherwise as always.
    std::optional<Rotor::Config> customRotorConfig;
    /// Until it does.
    float rotorSetConfigDuration = 0;
    RotationSettings rotation;
    /// The player may turn it.
    bool isUserRotationAvailable = true;
    float timeMultiplier = 1;

    void Describe(Base::Fields& f);
};

/// A step of a minigame: shape, glaze, fire. It lives from its beginning to its end.
class GameplayStateBase : public Engine::Component {
public:
    enum class Stage : std::uint8_t { None, Entering, Working, Closing };

    Stage CurrentStage() const { return stage; }
    /// Seconds since it began.
    float StateTime() const { return stateTime; }
    const GameplayStateSettings& Settings() const { return settings; }

    virtual std::string StateName() const = 0;
    /// Whether it gets to know of that now.
    bool Hears(MainPanelEvent::TypeOfEvent type) const {
        return stage == Stage::Working || (stage == Stage::Entering && HearsEarly(type));
    }
    /// What the player does on the panel while the step can be played.
    virtual void OnUIEvent(const MainPanelEvent& event) = 0;

    void Enter(MainPanel& newPanel, GameplayStateSettings newSettings);
    /// Covers the screen where that is wanted, here or by the next step, takes the step away and calls. A step that has
    /// only begun ends as soon as it could be played.
    void Close(std::function<void()> onClosed, bool isNextCovered = false);
    void CloseImmediately();

protected:
    /// Also while the cover still opens: what he presses in a row is marked there.
    virtual bool HearsEarly(MainPanelEvent::TypeOfEvent type) const {
        return type == MainPanelEvent::TypeOfEvent::ButtonGroup_Click;
    }
    /// The button that leads back throws all the work away, and has to look like it.
    virtual bool BeginsAnew() const { return false; }
    virtual void OnEntered() = 0;
    /// It can be played now.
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

/// Lets one step follow the other. When the next one can't begin, there is no way on, and the run ends.
class GameFlow {
public:
    explicit GameFlow(Minigame& minigame) : minigame(&minigame) {}

    GameplayStateBase* CurrentState() const { return current.Get(); }
    /// From the moment on when another step was asked for until that has begun.
    bool IsSwitching() const { return isSwitching; }
    /// `make` is called when the present step has ended. Whoever asks for the first one gets its exception.
    void LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings,
                   std::function<void()> onLoaded = {});

private:
    void Enter(GameplayStateBase& next, const GameplayStateSettings& settings);

    Engine::Ref<Minigame> minigame;
    Engine::Ref<GameplayStateBase> current;
    bool isSwitching = false;
};

} // namespace QuonMinigames
