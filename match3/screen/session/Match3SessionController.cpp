/*
 * Switches between sessions, each a component on a scene object of its own. Launches come together
 * in CreateAndLaunch(), which makes the new session, stops the old one and then starts the new one
 * with its data. A start session can be prepared before its window is shown: `prepared` refers to
 * it and `preparedData` tells its level, so that a later call for the same uid can continue with
 * it. Sessions receive this controller when they start, and call it to move on to the next one.
 */
#include "match3/screen/session/Match3SessionController.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "match3/screen/session/LevelTools.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3StartLevelSession.h"
#include "match3/screen/session/TransitionSessions.h"
#include "puzzle/levels/LevelRepository.h"

#include <utility>

namespace Puzzle::Match3 {

// The old session stops before the new one starts, so they do not use the shared view at the same
// time. The new one is already the current session when StartSession() runs, which is why
// StopCurrentSession() reaches it after an exception. A start session throws, for example, if its
// level is not found.
void Match3SessionController::CreateAndLaunch(const MakeSession& make, Data data) {
    IMatch3Session& next = make(Engine::App().scenes.Add("M3Session"));
    ReplaceCurrentSession(next);
    try {
        next.StartSession(*this, std::move(data));
    } catch (...) {
        StopCurrentSession(); // destroys a session that has failed to start
        throw;
    }
}

void Match3SessionController::ReplaceCurrentSession(IMatch3Session& next) {
    // `session` is cleared before StopSession() runs, so that a nested call cannot stop the same
    // session twice.
    if (const auto replaced = std::exchange(session, nullptr)) replaced->StopSession();
    session = &next;
    // Raised before the new session has started, and also if there was none to replace.
    OnReplaceSession.Raise();
}

void Match3SessionController::LaunchGameSession(Data data, bool isCheat) {
    SetupReplayRepository(*data);
    CreateAndLaunch(
        [this, isCheat](Engine::SceneObject& object) -> IMatch3Session& {
            auto& game = object.Add<Match3GameSession>();
            // Must come before StartSession(), as the session has no service until then.
            game.Init(service, isCheat);
            return game;
        },
        std::move(data));
}

void Match3SessionController::LaunchGame(Data data) { LaunchGameSession(std::move(data), false); }

void Match3SessionController::LaunchGameplayCheatSession(Data data) {
    ClearServiceCacheIfNeed();
    LaunchGameSession(std::move(data), true);
}

void Match3SessionController::LaunchEditorCheatSession(Data data) {
    service.host.levels.Refresh();
    LaunchGameplayCheatSession(std::move(data));
}

void Match3SessionController::SetupReplayRepository(IMatch3SessionData& data) const {
    auto* args = dynamic_cast<Match3GameSessionArgs*>(&data.SessionArgs());
    // Without developer tools, null overwrites a repository that the same data may still hold from
    // an earlier launch. Data with other arguments is left as it is.
    if (args) args->replayRepository = service.host.tools ? &service.host.tools->SuitableReplayRepository() : nullptr;
}

void Match3SessionController::ClearServiceCacheIfNeed() {
    if (needClearCache) service.ForceClearCache();
}

// The signal is raised even if no session was running, so listeners must cope with that. The
// destructor comes through here as well.
void Match3SessionController::StopCurrentSession() {
    if (const auto stopped = std::exchange(session, nullptr)) stopped->StopSession();
    OnStopSession.Raise();
}

Match3GameSession* Match3SessionController::CurrentGame() const {
    // The cast also gives null while a start window or a transition is the current session.
    return dynamic_cast<Match3GameSession*>(session.Get());
}

// --- before and after a level

void Match3SessionController::PrepareStartLevelSession(Data data) {
    // `data` is passed as a copy, because it is still needed for `preparedData`. Difficulty and
    // bonus flag are stored so that they can be asked for after this session has gone.
    prepared = &Launch<Match3StartLevelSession>(data);
    preparedData = std::move(data);
    preparedDifficulty = prepared->Difficulty();
    isPreparedLevelBonusLevel = prepared->IsBonusLevel();
}

void Match3SessionController::LaunchStartLevelSession(Data data) {
    // Worked out before `data` is moved away. An override of PrepareStartLevelSession() has to
    // call this class's version, which sets `prepared` for the line below.
    const bool isPrepared = prepared && preparedData->LevelUid() == data->LevelUid();
    if (!isPrepared) PrepareStartLevelSession(std::move(data));
    prepared->ShowStartLevelWindow();
}

void Match3SessionController::LaunchNextLevelSession(Data data) {
    Launch<Match3NextLevelSession>(std::move(data)).ShowStartLevelWindow();
}

void Match3SessionController::LaunchPreparedGameSession(Data data) {
    // The prepared session plays the data that it was started with, so the `data` passed here is
    // dropped if the uids match.
    if (prepared && preparedData->LevelUid() == data->LevelUid())
        prepared->StartPlayLevel();
    else
        LaunchTransitionInSession(std::move(data));
}

void Match3SessionController::LaunchTransitionInSession(Data data) {
    Launch<Match3TransitionInSession>(std::move(data));
}

void Match3SessionController::LaunchTransitionOutSession(Data data) {
    Launch<Match3TransitionOutSession>(std::move(data));
}

// Positions in the "test" chain count from 1, and 0 means not found. In a chain of a, b and c, the
// uid c gives 3 and x gives 0.
int Match3SessionController::GetLevelIndexByLevelUid(std::string_view levelUid) const {
    LevelChain* tests = service.host.levels.TryGetChain("test");
    if (!tests) return 0;
    int index = 0;
    for (const Level& level : tests->Levels()) {
        ++index;
        if (level.Uid() == levelUid) return index;
    }
    return 0;
}

} // namespace Puzzle::Match3
