#pragma once

#include "features/battlepass/BattlePass.h"
#include "features/common/EventButton.h"

#include <optional>

namespace Dodi {

/// Button of the pass at home. Its bar fills with the keys that levels bring.
class PassEntrance {
public:
    /// `pass` may be empty, and may end while keys fly in.
    PassEntrance(MainManager& game, EventButton& button, const std::optional<BattlePassController>& pass)
        : game(game), button(button), pass(pass) {}

    void Show(std::function<std::string()> timeLeft);
    /// Sets the keys won in the last level. ReceivePoints() shows how they fly to the button.
    void SetPoints(int points) { newKeys = points; }
    bool HasPoints() const { return newKeys != 0 && pass && button; }
    Engine::Routine ReceivePoints(std::shared_ptr<Engine::Sprite> icon);
    /// Called when the player has opened the screen of the pass.
    void MarkStageSeen() { isStageReached = false; }
    /// Called when another pass begins.
    void Forget() {
        newKeys = 0;
        isStageReached = false;
    }

private:
    MainManager& game;
    EventButton& button;
    const std::optional<BattlePassController>& pass;
    int newKeys = 0;
    int shownStage = 0, shownKeys = 0;
    bool isStageReached = false; // a stage was completed, and the player has not opened the screen since
};

} // namespace Dodi
