#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/cascade/CascadeEvent.h"
#include "features/common/EventButton.h"

namespace Dodi {

class CascadeLevelCompleteWindow;
struct PaidRewards;

/// How the button of the event shows its steps: the bar fills with what levels have brought, and the prize of a full
/// step is handed over before the next one takes its place.
class CascadeProgress {
public:
    /// Who owns the event says what the player has won there, and pays it when he takes it. The event is null as soon
    /// as it is settled, which may be while this plays.
    CascadeProgress(MainManager& game, EventButton& button, const CascadeEventConfig* const& event,
                    const CascadeEventStorage& save, std::function<PaidRewards()> openRewards,
                    std::function<void()> payOpenSteps)
        : game(game), button(button), event(event), save(save), openRewards(std::move(openRewards)),
          payOpenSteps(std::move(payOpenSteps)) {}

    void ShowStep(int step, int progress);
    /// As the player has seen it last.
    void ShowLastStep() { ShowStep(shownStep, shownProgress); }
    void Forget() { shownStep = shownProgress = 0; }

    /// What a level has brought flies to the button.
    Engine::Routine Receive(int points);
    /// From the step that is shown to the present one.
    Engine::Routine FillSteps();

private:
    bool HasStep(int index) const { return index < std::ssize(event->steps); }
    const CascadeEventStep& Step(int index) const { return event->steps[static_cast<std::size_t>(index)]; }
    void ShowProgress(int step, int progress); // the bar alone
    Engine::Routine HandOverStep();
    Engine::Routine HandOver(std::optional<Base::Vector3> from);
    /// In the middle of the screen; none when there is no such window.
    using Appearance = std::function<Engine::Tween(CascadeLevelCompleteWindow&)>;
    Engine::Ask<> PlayInMiddle(Appearance appearance);
    Engine::Routine ShowInMiddle(Appearance appearance);

    MainManager& game;
    EventButton& button;
    const CascadeEventConfig* const& event;
    const CascadeEventStorage& save;
    const std::function<PaidRewards()> openRewards;
    const std::function<void()> payOpenSteps;

    int shownStep = 0, shownProgress = 0;
    Engine::OwnRoutine inMiddle;
    Base::Lifetime lifetime;
};

} // namespace Dodi
