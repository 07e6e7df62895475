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

DuelScreens::~DuelScreens() { turn(Shown::Nothing); }

void DuelScreens::Begin(Engine::Completion<Shown> done) {
    playing.Stop();
    turn(Shown::Nothing); // ends the turn of the windows that this call replaces
    turn = std::move(done);
    playing.Start([this] { return PlayOn(); });
}

void DuelScreens::CloseWindows(std::initializer_list<const char*> names) {
    playing.Stop();
    for (const char* name : names) game.ui.HideActiveFrame(name);
    turn(Shown::Nothing);
}

Engine::Ask<> DuelScreens::CheckAvatar() const { return ChooseAvatarController::CheckPlayerAvatar(game.ui); }

void DuelScreens::LeaveForLevel() { Dodi::LeaveForLevel(game, turn); }

} // namespace Dodi
