#pragma once

#include "features/common/EventButton.h"
#include "meta/screens/MetaScreenMergeButton.h"

namespace Dodi {

/// Button at home that leads to the merge board: a small one beside the room, or a large one if the home screen has it.
/// The rest of the code need not know which.
class MergeEntrance {
public:
    MergeEntrance(MainManager& game, EventButton& button, int firstLevel, std::function<void()> onPressed)
        : game(game), button(button), firstLevel(firstLevel), onPressed(std::move(onPressed)) {}

    /// Updates the button. `end`, `timeLeft` and `unclaimed` (the number of rewards to claim) count only if the event
    /// is unlocked.
    void Show(EventButton::Look look, Base::DateTime end = {}, std::function<std::string()> timeLeft = {},
              int unclaimed = 0);
    /// Sets the picture of the small button. `sprite` is an address.
    void SetEmblem(const std::string& sprite) const;
    /// Returns the button: the large one if the screen has it, else the small one, or null if that is invisible.
    const Engine::SceneObject* Object() const;
    void ShowEnergyFull();
    /// Presents an event: dims everything but the button until the player touches the screen. Calls `done` with false
    /// if there is no button.
    void PointAtButton(const std::string& text, std::function<void(bool isTouched)> done);

    /// Sets the energy won in the last level. ReceiveEnergy() shows how it flies to the button.
    void SetEnergy(int amount) { wonEnergy = amount; }
    bool HasEnergy() const { return wonEnergy != 0 && Object(); }
    void ReceiveEnergy(std::shared_ptr<Engine::Sprite> sprite, int unclaimed, Engine::Completion<> done);
    /// Called when another event begins.
    void Forget() { wonEnergy = 0; }

private:
    bool ShowLarge(EventButton::Look look, Base::DateTime end, int unclaimed);

    MainManager& game;
    EventButton& button;
    const int firstLevel;
    const std::function<void()> onPressed;
    int wonEnergy = 0;
    Engine::Ref<MetaScreenMergeButton> largeButton;
    Base::Connection clicks;
};

} // namespace Dodi
