#pragma once

#include "features/battlepass/BattlePass.h"
#include "features/common/EventButton.h"

#include <optional>

namespace Dodi {

class Tips;

/// The way from home to the pass: a button whose bar fills with what levels bring, and a hand that shows it to whoever
/// has not found it yet.
class PassEntrance {
public:
    /// There may be no pass, and it may be over while points arrive.
    PassEntrance(MainManager& game, EventButton& button, const std::optional<BattlePassController>& pass)
        : game(game), button(button), pass(pass) {}

    void Show(std::function<std::string()> timeLeft);
    /// Of a won level, until the player sees them arrive.
    void SetPoints(int points) { gained = points; }
    bool HasPoints() const { return gained != 0 && pass && button; }
    Engine::Routine ReceivePoints(std::shared_ptr<Engine::Sprite> what);
    /// He has looked what a full bar brings.
    void StageIsSeen() { isStageReached = false; }
    /// There is another pass.
    void Forget() { gained = 0, isStageReached = false; }

    void Point();
    void StopPointing();
    bool IsPointing() const { return bool(pointing); }

private:
    MainManager& game;
    EventButton& button;
    const std::optional<BattlePassController>& pass;
    int gained = 0;
    int shownStage = 0, shownKeys = 0;
    bool isStageReached = false; // and he has not looked yet what it brings
    Engine::Ref<Tips> pointing;  // while the hand is there
};

} // namespace Dodi
