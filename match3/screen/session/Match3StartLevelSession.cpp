/*
 * Lets the player look at a level and decide whether to play it, using a game that is built just
 * to be read. StartSession() loads the level and builds that game, and ShowStartLevelWindow()
 * opens the windows on it. The player's answer ends in PlayLevel() or Quit(), which subclasses
 * override to lead elsewhere; both ask the controller for what comes next. Init() and then
 * StartSession() must have run before the other calls, which use the service and the game.
 */
#include "match3/screen/session/Match3StartLevelSession.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/SessionData.h"
#include "match3/session/BrixMetaGame.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <stdexcept>

namespace Puzzle::Match3 {

// Defined here because the unique_ptr to Puzzle::Game needs the complete type, which the header
// only declares.
Match3StartLevelSession::Match3StartLevelSession() = default;
Match3StartLevelSession::~Match3StartLevelSession() = default;

void Match3StartLevelSession::StartSession(IMatch3SessionsController& sessionsController,
                                           std::shared_ptr<IMatch3SessionData> newData) {
    controller = &sessionsController;
    data = std::move(newData);
    const Level* found = service->host.levels.TryFindLevel(data->LevelUid());
    level = found ? found->Data() : nullptr;
    // Covers both a uid that the repository does not know and a level without data. The controller
    // then stops this session and passes the exception on.
    if (!level) throw std::invalid_argument("Can't find level to load");
    game = std::make_unique<Puzzle::Game>(service->host.features.GetRules(level->GameData.get()), level);
    service->Prewarm(game->Board()); // loads the views while the player reads the start window
}

void Match3StartLevelSession::StopSession() {
    // The windows go first, since they refer to the game and hold callbacks into this session.
    // After a failed start there are none, which is fine.
    windows.reset();
    Object().Destroy();
}

DifficultyType Match3StartLevelSession::Difficulty() const { return DifficultyOf(game->Board()); }

bool Match3StartLevelSession::IsBonusLevel() const { return TypeOf(game->Board()) == LevelType::Bonus; }

void Match3StartLevelSession::ShowStartLevelWindow() {
    windows.emplace(service->windowFactory, service->iconFactory, *game);
    windows->Shown = [this](auto& window) {
        // The host hears of each window shown, except while the player is buying something.
        if (!windows->IsBuying()) service->host.metaGame.NextLevelShown(window, static_cast<int>(Difficulty()));
    };
    windows->PaymentLeadsBack = true;
    const auto play = [this] {
        // The windows close first, because PlayLevel() launches another session and thereby stops
        // this one.
        windows->Close();
        PlayLevel();
    };
    windows->Show(play, [this] { Quit(); });
}

void Match3StartLevelSession::Update() {
    // A session that is prepared but has no window yet ignores Escape. The host may also claim the
    // key for itself.
    const bool isBack = windows && Engine::App().input.WentDown(Engine::Key::Escape);
    if (isBack && !service->host.metaGame.HandlesBackButton()) windows->HandleBackButton(); // may end the session
}

void Match3StartLevelSession::PlayLevel() {
    // Hands over the level that is already loaded, so that the game is played on the same data as
    // the window has shown.
    if (auto* args = dynamic_cast<Match3GameSessionArgs*>(&data->SessionArgs())) args->customLevelData = level;
    controller->LaunchTransitionInSession(data);
}

void Match3StartLevelSession::Quit() { controller->StopCurrentSession(); }

// Goes straight to the game, with or without cheats as the data says, while the base class goes
// through a transition.
void Match3NextLevelSession::PlayLevel() { LaunchLevel(Controller(), SessionData()); }
void Match3NextLevelSession::Quit() { Controller().LaunchTransitionOutSession(SessionData()); }

} // namespace Puzzle::Match3
