#include "features/duel/DuelScreens.h"

#include "app/player/PlayerConfigs.h"
#include "engine/app/Application.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

DuelScreens::DuelScreens(MainManager& game)
    : game(game), player(AvatarsConfig::Instance(), game.currencies, game.rewards) {}

DuelScreens::~DuelScreens() { turn(Shown::Nothing); }

void DuelScreens::Begin(Engine::Completion<Shown> done) {
    playing.Stop();
    turn(Shown::Nothing); // of a window that he has left for this
    turn = std::move(done);
    playing.Start([this] { return PlayOn(); });
}

Engine::Ask<> DuelScreens::CheckAvatar() const {
    return Engine::Ask<>([this](auto answer) { ChooseAvatarController::CheckPlayerAvatar(game.ui, answer); });
}

bool DuelScreens::IsIdleAtHome() const {
    const auto& ui = game.ui;
    const bool isBusy = ui.Windows->Served() || ui.Popups->Served() || ui.Tutorials->Served();
    const bool isComing = game.states.IsStateSwitching(); // its greetings have not begun
    return game.states.State() == GameState::Design && !isComing && game.CurrentHome && !isBusy && ui.IsShown() &&
           ui.Screens->Served() && !game.CurrentHome->IsBusy() && !game.CurrentHome->IsRewardsChainShowing() &&
           game.CurrentHome->Screen() && ui.Tabs->Served() == game.CurrentHome->Screen() &&
           game.CurrentHome->Screen()->EndContentState() != EndContentMetaScreenState::InProgressRoomState;
}

void DuelScreens::LeaveForLevel() { Dodi::LeaveForLevel(game, turn); }

} // namespace Dodi
