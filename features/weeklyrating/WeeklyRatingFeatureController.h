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

/// Weekly competition for the most won levels. The server puts players into groups, and knows the final results;
/// without a server there is no rating. WeeklyRatingScreens has the screens.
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
    /// Returns the player's index in the group, or -1.
    int GetActiveEventPlayerIndex() const;
    /// Returns true if there is a prize for the player's place.
    bool HasReward() const;
    std::string LocalPlayerId() const;
    /// Returns true if the player is signed in to the social network.
    bool IsLoggedIn() const;

    /// Sends won levels that the server doesn't know yet, and requests the result of the last week, and then the
    /// running group. Does nothing during another request.
    void TryFetchRemote();
    /// Sends the claim for a week that is over, after won levels that the server doesn't know yet, and pays the prize.
    /// Returns false if no week is over, or if a claim is already running.
    bool TryBeginActiveEventClaim();
    /// Returns true from the claim on, until the player has seen the prize.
    bool IsClaiming() const { return isClaiming; }

    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void Cheat_AddScore();
    void Cheat_MakeAvailableSinceCurrentWeek();
    void Cheat_ResetActiveEvent();
    /// Ends the current week.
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
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& container) override;
    void RegisterPushNotifications() override;

private:
    bool IsNeedToBeActive() const override;
    void Begin() override;
    std::vector<std::string> Windows() const override { return {"WeeklyRatingInstruction", "WeeklyRatingTutorial"}; }

    bool IsEnded(const WeeklyRatingEvent& event) const { return event.EndTimeUtc <= game.now(); }
    void RefreshActiveEvent();
    int ActiveEventScore() const;
    void AddScore();

    // --- the server
    std::string MakeUpAvatar(const std::string& playerId, bool isNameMadeUp) const;
    WeeklyRatingEventLobby Convert(const ZephOnline::SocialTournamentsLeaderboard& leaderboard) const;
    void LobbyArrived(std::optional<WeeklyRatingEvent>& event,
                      const ZephOnline::SocialTournamentsLeaderboard& leaderboard);
    const ZephOnline::SocialTournamentsLeaderboard*
    ActiveResult(const ZephOnline::SocialTournamentsLeaderboardsHistory& history) const;
    void AssignLobby(WeeklyRatingEventLobby lobby);
    void FetchHistory();
    /// `hasHistory`: the server has sent the final result of the active week.
    void FetchCurrent(bool hasHistory);
    /// Sends won levels that the server doesn't know yet, loads the final result of the active week, and claims its
    /// prize.
    void SendScoresAndClaim(bool isRetry = false);
    void ClaimResult(const ZephOnline::SocialTournamentsLeaderboardsHistory& history);
    /// Ends a claim without a valid answer of the server, and tells the player. They can try again.
    void FailClaim();
    /// Pays the prize, if the player is eligible and has one, shows it, and begins the next week.
    void EndClaim(bool isEligible);

    void SendAnalytics(const std::string& event,
                       std::initializer_list<std::pair<const char*, Engine::Json>> values = {}) const;

    LeaderboardsManager& leaderboards;
    bool isFetching = false, isClaiming = false, wasLoggedIn = false;
    EventStatus shownStatus = EventStatus::Inactive; // of the week on the screen
    Pace updates{0.5};
    bool isHome = false;
    double nextFetch = 0; // when to ask the server again, in seconds of Clock::Now()
    const std::unique_ptr<WeeklyRatingScreens> screens;
    Base::Lifetime lifetime;
};

} // namespace Dodi
