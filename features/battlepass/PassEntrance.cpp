#include "features/battlepass/PassEntrance.h"

#include "app/economy/MultiplierManager.h"
#include "engine/text/Languages.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

void PassEntrance::Show(std::function<std::string()> timeLeft) {
    using enum EventButton::Look;
    const bool isToOpen = !pass->Save.Closed && isStageReached, isNew = button.IsRecentlyUnlocked;
    const char* newsTerm = isToOpen ? "battlepass.common.open" : isNew ? "eventsannouncer.unlock" : nullptr;
    if (newsTerm) timeLeft = [newsTerm] { return Engine::Translate(newsTerm); };
    const int unclaimed = isNew && !isToOpen ? 0 : pass->AvailableUnclaimedRewardAmount();
    if (!button.Show(isToOpen ? Claim : Counting, std::move(timeLeft), unclaimed)) return;
    if (newKeys == 0 && !isToOpen) { // else the bar shows the old stage
        shownStage = pass->Stage();
        shownKeys = pass->StageKeys();
    }
    const int goal = pass->StageGoal(shownStage);
    button->Bar().Show(isToOpen ? goal : isNew ? 0 : shownKeys, goal);
}

/// A full bar stays full until the player opens the screen.
Engine::Routine PassEntrance::ReceivePoints(std::shared_ptr<Engine::Sprite> icon) {
    const int points = std::exchange(newKeys, 0);
    if (!isStageReached && !pass->HasNewStage()) // shows what earlier levels have brought
        button->Bar().Show(std::max(pass->StageKeys() - points, 0), pass->StageGoal(shownStage));
    co_await button->Receive(std::move(icon), points, game.multiplier.MultiplierFactor() > 1);
    if (!pass || isStageReached) co_return; // the pass may end meanwhile
    isStageReached = pass->HasNewStage();
    if (isStageReached && shownStage == pass->Stage()) --shownStage; // was completed before the game was started
    const int goal = pass->StageGoal(shownStage);
    co_await button->Bar().FillTo(isStageReached ? goal : pass->StageKeys(), goal);
}

} // namespace Dodi
