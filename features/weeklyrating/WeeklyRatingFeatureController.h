#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "features/GameFeature.h"
#include "features/weeklyrating/WeeklyRating.h"

namespace ZephOnline {
struct SocialTournamentsLeaderboard;
struct SocialTournamentsLeaderboardsHistory;
} // namespace ZephOnline

namespace Dodi {

class LeaderboardsManager;
class WeeklyRatingScreens;

/// Who wins the most levels in a week? The server says who competes with whom, and what a player has reached in the
/// end. Where the game has no server there is no such competition. WeeklyRatingScreens shows it.
class WeeklyRatingFeatureController final : public GameFeature<WeeklyRatingEventConfig, WeeklyRatingStateStorage>,
                                            public IUpdatable,
                                            public IGameStateChangeHandler,
                                            public IEnterMetaHandler,
                                            public IMatch3LevelCompleteHandler,
                                            public IEnterMetaShowChainHandler,
                                            public IBottomContentHandler,
                                            public IPushNotificationRegister {
public:
    enum class EventStatus { Inactive, Running, Finished };

    WeeklyRatingFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                  const WeeklyRatingEventConfig& config);
    ~WeeklyRatingFeatureController() override;

    EventStatus ActiveEventStatus() const;
    /// In the list of the week; -1 when he is not there.
    int GetActiveEventPlayerIndex() const;
    /// His place there has a prize.
    bool HasReward() const;
    std::string LocalPlayerId() const;
    /// To the social network.
    bool IsLoggedIn() const;

    /// Asks the server for the week that is over and the one that runs. One question at a time.
    void TryFetchRemote();
    /// Tells the server that the player takes what he has won, and pays it. False while that is under way.
    bool TryBeginActiveEventClaim();
    /// He has asked for it, and not seen all of it yet.
    bool IsClaiming() const { return isClaiming; }

    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void Cheat_AddScore();
    void Cheat_MakeAvailableSinceCurrentWeek();
    void Cheat_ResetActiveEvent();
    /// It is over.
    void Cheat_SkipActiveEvent();
    void Cheat_SimulateOpponentsProgress();

    // --- moments of the game
    void Update() override;
    void GameStateChanged(GameState from, GameState to) override;
    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;
    void RegisterPushNotifications() override;

private:
    bool IsNeedToBeActive() const override;
    void Begin() override;
    std::vector<std::string> Windows() const override { return {"WeeklyRatingInstruction", "WeeklyRatingTutorial"}; }

    bool IsEnded(const WeeklyRatingEvent& event) const { return event.EndTimeUtc <= game.now(); }
    void RefreshActiveEvent();
    void AddScore();

    // --- the server
    WeeklyRatingEventLobby Convert(const ZephOnline::SocialTournamentsLeaderboard& leaderboard) const;
    void LobbyArrived(std::optional<WeeklyRatingEvent>& event,
                      const ZephOnline::SocialTournamentsLeaderboard& leaderboard);
    const ZephOnline::SocialTournamentsLeaderboard*
    ActiveResult(const ZephOnline::SocialTournamentsLeaderboardsHistory& history) const;
    void AssignLobby(WeeklyRatingEventLobby lobby);
    void FetchCurrent(bool hasHistory);
    void EndClaim(bool isEligible);

    void TellWeek(const std::string& event,
                  std::initializer_list<std::pair<const char*, Engine::Json>> values = {}) const;

    LeaderboardsManager& leaderboards;
    bool isFetching = false, isClaiming = false, wasLoggedIn = false;
    Pace updates{0.5};
    bool isHome = false;
    double nextFetch = 0;
    const std::unique_ptr<WeeklyRatingScreens> screens;
    Base::Lifetime lifetime;
};

} // namespace Dodi
