#pragma once

#include "features/common/EventButton.h"
#include "meta/screens/MetaScreenMergeButton.h"

namespace Dodi {

/// The way from home to the merge board: a button beside the room, or a large one where the screen has that in its
/// place. Nobody else knows which it is.
class MergeEntrance {
public:
    MergeEntrance(MainManager& game, EventButton& button, int firstLevel, std::function<void()> pressed)
        : game(game), button(button), firstLevel(firstLevel), pressed(std::move(pressed)) {}

    /// Locked, it is announced; else an event is on until this end, and so many rewards wait there.
    void Show(EventButton::Look look, Base::DateTime end = {}, std::function<std::string()> timeLeft = {},
              int unclaimed = 0);
    /// Null when the player can't see it.
    const Engine::SceneObject* Object() const;
    void TellThatEnergyIsFull();
    /// All is dark but this, until somebody touches the screen. The answer is no when there is nothing to see.
    void PointAtIt(std::function<void(bool isTouched)> answer);

    /// Of a won level, until the player sees it arrive.
    void SetEnergy(int amount) { gained = amount; }
    bool HasEnergy() const { return gained != 0 && Object(); }
    void ReceiveEnergy(std::shared_ptr<Engine::Sprite> what, int unclaimed, Engine::Completion<> done);
    /// There is another event.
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
