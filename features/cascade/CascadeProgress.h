#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/cascade/CascadeEvent.h"
#include "features/common/EventButton.h"

#include <optional>

namespace Dodi {

class CascadeLevelCompleteWindow;

/// How the button of the event shows its steps: the bar fills with what levels have brought, and the prize of a full
/// step is handed over before the next one takes its place.
class CascadeProgress {
public:
    /// Who owns the event pays full steps when the player takes their prizes. The event is gone as soon as it is
    /// settled, which may be while this plays.
    CascadeProgress(MainManager& game, EventButton& button, const std::optional<CascadeEventLogic>& event,
                    std::function<void()> payOpenSteps)
        : game(game), button(button), event(event), payOpenSteps(std::move(payOpenSteps)) {}

    /// A won level is about to bring them. Until the player sees them arrive, the button stays as it is.
    void AddPoints(int points);
    bool HasPoints() const { return gained != 0; }
    /// Nothing is to arrive any more.
    void Forget() { gained = 0; }

    void Show();
    /// They fly to the button, and the steps fill up to the present one.
    Engine::Routine Play();

private:
    void TakeStep();
    void ShowStep(int step, int progress);
    void ShowProgress(int step, int progress); // the bar alone
    Engine::Routine Receive(int points);
    Engine::Routine FillSteps();
    Engine::Routine HandOverStep();
    Engine::Routine HandOver(std::optional<Base::Vector3> from);
    /// In the middle of the screen; none when there is no such window.
    using Appearance = std::function<Engine::Tween(CascadeLevelCompleteWindow&)>;
    Engine::Ask<> PlayInMiddle(Appearance appearance);
    Engine::Routine ShowInMiddle(Appearance appearance);

    MainManager& game;
    EventButton& button;
    const std::optional<CascadeEventLogic>& event;
    const std::function<void()> payOpenSteps;

    int gained = 0; // and not shown yet
    int shownStep = 0, shownProgress = 0;
    Engine::OwnRoutine inMiddle;
    Base::Lifetime lifetime;
};

} // namespace Dodi
