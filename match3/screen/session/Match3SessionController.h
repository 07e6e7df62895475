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

/// Owns the one session that there is at a time. A new one begins when the old one has ended.
class Match3SessionController : public IMatch3SessionsController {
public:
    explicit Match3SessionController(Match3Service& service) : service(service) {}
    Match3SessionController(const Match3SessionController&) = delete;
    ~Match3SessionController() override { Match3SessionController::StopCurrentSession(); }

    /// The player has left the levels, or goes on with another session.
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
    /// From now on each level with cheats begins by dropping the views and templates that nobody uses.
    void SetNeedClearCache(bool isNeeded) { needClearCache = isNeeded; }

    /// Loads a level and its goals. Nothing is shown yet.
    virtual void PrepareStartLevelSession(Data data);
    /// Plays it. Any other level begins without its start window.
    void LaunchPreparedGameSession(Data data);
    DifficultyType PreparedLevelDifficulty() const { return preparedDifficulty; }
    bool IsPreparedLevelBonusLevel() const { return isPreparedLevelBonusLevel; }

    bool HasRunningSession() const { return bool(session); }
    /// Null when no level is played.
    Match3GameSession* CurrentGame() const;

    int GetLevelIndexByLevelUid(std::string_view levelUid) const override;

private:
    void LaunchOther(const MakeSession& make, Data data) override;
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
