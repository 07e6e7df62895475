#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"
#include "match3/session/Session.h"

#include <string_view>

namespace Puzzle::Match3 {

class Match3GameSession;
class Match3Service;
class Match3StartLevelSession;
enum class DifficultyType : std::int32_t;

/// Runs one session at a time: launching one stops the previous one.
class Match3SessionController : public IMatch3SessionsController {
public:
    explicit Match3SessionController(Match3Service& service) : service(service) {}
    Match3SessionController(const Match3SessionController&) = delete;
    ~Match3SessionController() override { Match3SessionController::StopCurrentSession(); }

    /// OnStopSession: the last session has ended, since the player has left the levels or a session has failed to
    /// start. OnReplaceSession: a new session takes over.
    Base::Signal<> OnStopSession, OnReplaceSession;

    void LaunchGame(Data data) override;
    void LaunchGameplayCheatSession(Data data) override;
    void LaunchEditorCheatSession(Data data) override;
    void LaunchStartLevelSession(Data data) override;
    void LaunchNextLevelSession(Data data) override;
    void LaunchTransitionInSession(Data data) override;
    void LaunchTransitionOutSession(Data data) override;
    void StopCurrentSession() override;
    void ReplaceCurrentSession(IMatch3Session& next) override;

    bool IsCompletedPrewarm() const override { return true; }
    void SetupReplayRepository(IMatch3SessionData& data) const override;
    void ClearServiceCacheIfNeed() override;
    /// If true, each launch of a level with cheats first calls Match3Service::ForceClearCache().
    void SetNeedClearCache(bool isNeeded) { needClearCache = isNeeded; }

    /// Loads a level and its goals. LaunchStartLevelSession() shows its start window, LaunchPreparedGameSession() plays
    /// it.
    virtual void PrepareStartLevelSession(Data data);
    /// Plays the prepared level. If `data` is for another level, that one is played without a start window.
    void LaunchPreparedGameSession(Data data);
    DifficultyType PreparedLevelDifficulty() const { return preparedDifficulty; }
    bool IsPreparedLevelBonusLevel() const { return isPreparedLevelBonusLevel; }

    bool HasRunningSession() const { return bool(session); }
    /// Returns null if no level is being played.
    Match3GameSession* CurrentGame() const;

    int GetLevelIndexByLevelUid(std::string_view levelUid) const override;

private:
    void CreateAndLaunch(const MakeSession& make, Data data) override;
    void LaunchGameSession(Data data, bool isCheat);
    template <class Session>
    Session& Launch(Data data) {
        LaunchSession<Session>(service, std::move(data));
        return dynamic_cast<Session&>(*session);
    }

    Match3Service& service;
    Engine::Ref<IMatch3Session> session;
    Engine::Ref<Match3StartLevelSession> prepared;
    Data preparedData;
    DifficultyType preparedDifficulty{};
    bool isPreparedLevelBonusLevel = false, needClearCache = false;
};

} // namespace Puzzle::Match3
