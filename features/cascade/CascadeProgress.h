#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/cascade/CascadeEvent.h"
#include "features/common/EventButton.h"

#include <optional>

namespace Dodi {

class CascadeLevelCompleteWindow;

/// Animates the steps of the event on its button: fills the bar with the collected pieces, and hands over the reward of
/// each full step before the next one appears.
class CascadeProgress {
public:
    /// `payOpenSteps` is called when the player takes the rewards of full steps. `event` may become empty at any time,
    /// also during an animation.
    CascadeProgress(MainManager& game, EventButton& button, const std::optional<CascadeEventLogic>& event,
                    std::function<void()> payOpenSteps)
        : game(game), button(button), event(event), payOpenSteps(std::move(payOpenSteps)) {}

    /// Called before pieces are added to the event. The button keeps its old state until Play() has shown them.
    void AddPoints(int points);
    bool HasPointsToShow() const { return newPoints != 0; }
    /// Drops pieces that were not shown yet.
    void Forget() { newPoints = 0; }

    /// Updates the button without an animation.
    void Show();
    /// Flies the new pieces to the button, and fills the steps up to the current one.
    Engine::Routine Play();

private:
    void ChooseShownStep();
    void ShowStep(int step, int progress);
    void ShowProgress(int step, int progress); // changes only the bar, not the reward
    Engine::Routine Receive(int points);
    Engine::Routine FillSteps();
    Engine::Routine HandOverStep();
    Engine::Routine HandOver(std::optional<Base::Vector3> from);
    /// Animation in the CascadeLevelCompleteWindow. Skipped if there is no such window.
    using Appearance = std::function<Engine::Tween(CascadeLevelCompleteWindow&)>;
    Engine::Ask<> PlayInWindow(Appearance appearance);
    Engine::Routine ShowInWindow(Appearance appearance);

    MainManager& game;
    EventButton& button;
    const std::optional<CascadeEventLogic>& event;
    const std::function<void()> payOpenSteps;

    int newPoints = 0; // pieces that were not shown yet
    int shownStep = 0, shownProgress = 0;
    Engine::OwnRoutine windowRoutine;
    Base::Lifetime lifetime;
};

} // namespace Dodi
