/*
 * A turn is a routine that shows the windows and a completion that tells the waiting caller how it
 * ended. Starting a new turn and closing the windows both stop the routine first and then answer
 * Nothing.
 */
#include "features/duel/DuelScreens.h"

#include "app/player/PlayerConfigs.h"
#include "engine/app/Application.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

DuelScreens::DuelScreens(MainManager& game)
    : game(game), player(AvatarsConfig::Instance(), game.currencies, game.rewards) {}

DuelScreens::~DuelScreens() { turnDone(Shown::Nothing); }

void DuelScreens::Begin(Engine::Completion<Shown> done) {
    playing.Stop();
    turnDone(Shown::Nothing); // ends the turn of the windows that this call replaces
    turnDone = std::move(done);
    playing.Start([this]() -> Engine::Routine {
        co_await ShowEventWindows();
        turnDone(Shown::Something);
    });
}

void DuelScreens::CloseWindows(std::initializer_list<const char*> names) {
    // Stopped before the frames are hidden, so that the routine cannot go on to its next window.
    playing.Stop();
    for (const char* name : names) game.ui.HideActiveFrame(name);
    turnDone(Shown::Nothing);
}

Engine::Ask<> DuelScreens::AskForProfile() const { return ChooseAvatarController::CheckPlayerAvatar(game.ui); }

void DuelScreens::LeaveForLevel() { Dodi::LeaveForLevel(game, turnDone); }

} // namespace Dodi
