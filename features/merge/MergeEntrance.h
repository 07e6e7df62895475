#pragma once

#include "features/common/EventButton.h"
#include "meta/screens/MetaScreenMergeButton.h"

namespace Dodi {

/// Button at home that leads to the merge board: a small one beside the room, or a large one if the home screen has it.
/// The rest of the code need not know which.
class MergeEntrance {
public:
    MergeEntrance(MainManager& game, EventButton& button, int firstLevel, std::function<void()> pressed)
        : game(game), button(button), firstLevel(firstLevel), pressed(std::move(pressed)) {}

    /// Updates the button. `end`, `timeLeft` and `unclaimed` (the number of rewards to claim) count only if the event
    /// is unlocked.
    void Show(EventButton::Look look, Base::DateTime end = {}, std::function<std::string()> timeLeft = {},
              int unclaimed = 0);
    /// Returns the button: the large one if the screen has it, else the small one, or null if that is invisible.
    const Engine::SceneObject* Object() const;
    void TellThatEnergyIsFull();
    /// Dims everything but the button until the player touches the screen. Calls `answer` with false if there is no
    /// button.
    void PointAtIt(std::function<void(bool isTouched)> answer);

    /// Sets the energy won in the last level. ReceiveEnergy() shows how it flies to the button.
    void SetEnergy(int amount) { gained = amount; }
    bool HasEnergy() const { return gained != 0 && Object(); }
    void ReceiveEnergy(std::shared_ptr<Engine::Sprite> what, int unclaimed, Engine::Completion<> done);
    /// Called when another event begins.
    void Forget() { gained = 0; }

private:
    bool ShowLarge(EventButton::Look look, Base::DateTime end, int unclaimed);

    MainManager& game;
    EventButton& button;
    const int firstLevel;
    const std::function<void()> pressed;
    int gained = 0;
    Engine::Ref<MetaScreenMergeButton> large;
    Base::Connection clicks;
};

} // namespace Dodi
