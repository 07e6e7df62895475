/*
 * Plays a month of the game as a player who looks in at fixed hours, and checks that the events
 * give them a fair chance. PlayAMonth moves the simulated clock from visit to visit and plays the
 * levels, while JoinEvents and JoinShortEvents sign up for what is open around them. Subscriptions
 * to shown windows and to analytics events fill the shared map of outcomes, and a fake server in
 * memory answers the requests of the weekly rating. The tests judge these tallies at the end, but
 * WinLevel checks already during play that a won level adds points. A second player lives through
 * the same kind of days and closes windows as fast as possible.
 */
#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/contest/PvpContestFeature.h"
#include "features/cups/CashCup.h"
#include "features/cups/EndContent.h"
#include "features/cups/KingsCup.h"
#include "features/duel/PvpFeature.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/regatta/Regatta.h"
#include "features/tickets/TicketsTournament.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "features/weeklyrating/WeeklyRatingFeatureController.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "sdk/services/Services.h"
#include "tests/features/GameWithServer.h"
#include "tests/features/PlayerOfEvents.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;
using Engine::Json;

namespace {

/// Results of one event within a month.
struct Outcome {
    int entered = 0, won = 0;
    int lost = 0, lostByClock = 0; // lost against others or in a level; lost because the time was up
    int unseen = 0;                // ends that the player hasn't seen two days later
    int levels = 0, counted = 0;   // levels won during the event; those of them that have raised its points
    // Time of the oldest result that still waits for its window; empty if none waits.
    std::optional<DateTime> unseenEnd;

    // `counter` is a field of this same outcome. A result that arrives while another one waits
    // doesn't move `unseenEnd`, so the two days run from the older one, and both together count as
    // one unseen end.
    void AddResult(int& counter, DateTime now) {
        ++counter;
        if (!unseenEnd) unseenEnd = now;
    }
    void CheckUnseenEnd(DateTime now) {
        // Runs after each visit. A result of Monday 20:10 is still waiting at noon on Wednesday,
        // and is counted at the first check from Wednesday 20:10 on, unless one of the
        // ResultWindows has cleared it before.
        if (!unseenEnd || now - *unseenEnd < TimeSpan::FromDays(2)) return;
        ++unseen;
        // Without this, the same end would be counted again after each later visit.
        unseenEnd.reset();
    }
};
/// Windows that show the result of an event. Races and the duels of the arena are missing: they end only while the
/// player looks.
constexpr std::pair<const char*, const char*> ResultWindows[] = {
    {"TropicalQuestEventScreen", "islands"},      {"TropicalQuestFinishRewardWindow", "islands"},
    {"KingsCupLeaderBoardWindow", "kings cup"},   {"CashCupLeaderboardsWindow", "cash cup"},
    {"TicketsLeaderBoardWindow", "ticket fever"}, {"TournamentRatingWindow", "tournament"},
    {"EndContentLeaderBoardWindow", "rounds"},    {"PvpDuelResults", "coin duel"}};

/// Fake server of the weekly rating: the player with their won levels, and nine others.
struct WeeklyServer {
    std::map<DateTime, int> wins; // won levels, by the first day of the week
    std::set<DateTime> claimed;

    // Goes back to the Monday of the week, at midnight. With Sunday as day 0, Monday gives (1 + 6)
    // % 7 = 0 days back, Wednesday 2 and Sunday 6.
    static DateTime WeekOf(DateTime time) { return time.Date() - TimeSpan::FromDays((time.DayOfWeek() + 6) % 7); }

    // Serves both the running week and the last one. For the last week `timeLeft` is zero or
    // negative: on Monday at 12:30 it is minus twelve and a half hours. Looking up a week without
    // wins adds it to the map with 0 points.
    Json LeaderboardOf(DateTime week, DateTime now, const std::string& player) {
        Json users = Json::List({Json::Object({{"socialId", player}, {"scores", wins[week]}})});
        // The others have fixed scores of 3, 6 and so on up to 27. To be third, behind 27 and 24,
        // the player needs 22 won levels in the week.
        for (int i = 1; i <= 9; ++i)
            users.Add(Json::Object({{"socialId", "other" + std::to_string(i)}, {"scores", i * 3}}));
        return Json::Object({{"startTime", week.Ticks()},
                             {"timeLeft", (week + TimeSpan::FromDays(7) - now).Ticks()},
                             {"scoredUsers", users}});
    }
    /// Returns null for unknown requests.
    Json Reply(const Engine::WebRequest& request, DateTime now, const std::string& player) {
        // Compares the end of the address, so "/tournaments/history/claimed" doesn't match
        // "/tournaments/history", and the branches below can't take each other's requests.
        const auto isRequested = [&](const char* path) { return request.address.ends_with(path); };
        const DateTime lastWeek = WeekOf(now) - TimeSpan::FromDays(7);
        if (isRequested("/account/login")) return Json::Object({{"accessToken", "A"}, {"refreshToken", "R"}});
        if (isRequested("/tournaments/leaderboard")) return LeaderboardOf(WeekOf(now), now, player);
        // Doesn't return here: the request goes on to the last line, which answers with an empty
        // object. From now on the history holds no board for that week, so the game can't be
        // offered the same prize twice.
        if (isRequested("/tournaments/history/claimed")) claimed.insert(lastWeek);
        if (isRequested("/tournaments/history")) {
            // A week in which the player has won nothing is not offered at all.
            const bool isDue = wins[lastWeek] > 0 && !claimed.contains(lastWeek);
            return Json::Object(
                {{"leaderboards", isDue ? Json::List({LeaderboardOf(lastWeek, now, player)}) : Json::List()}});
        }
        const auto body = Json::Parse(request.body);
        // Each item is the time of a win in ticks. The win goes to the week in which it happened,
        // so one that is reported after midnight on Sunday still counts for the old week. An item
        // that is sent twice counts twice.
        if (isRequested("/tournaments/scores"))
            for (const Json& winTime : (*body)["items"].Entries()) ++wins[WeekOf(DateTime(winTime.Integer()))];
        // An empty object tells the caller that the request was understood. Null would become a
        // 404.
        return isRequested("/tournaments/scores") || isRequested("/tournaments/history/claimed") ? Json::Object()
                                                                                                 : Json();
    }
};

/// Player who looks in before work, plays a level at noon and four in the evening. The game stays in memory, and the
/// player accepts everything. All levels are completed, so no event is locked.
struct FixedHours : PlayerOfEvents, ServersOfTheGame {
    struct Visit {
        // Hour of the day in UTC, with fractions: 7.5 is 7:30.
        double hour;
        int levels;
    };
    // The hours must ascend, and each visit must end before the next one begins. Otherwise
    // StayAwayUntil would wait for the next day, and the month would get longer than thirty days.
    // Five levels a day make 150 in a month.
    static constexpr Visit DailyVisits[] = {{7.5, 0}, {12.5, 1}, {20, 4}};

    // By the name of the event. ResultWindows, CountResults and Standings must spell these names
    // alike, because a different spelling silently creates a second entry.
    std::map<std::string, Outcome> outcomes;
    std::map<std::string, int> windows; // number of times each window was shown
    // `levels` runs through the whole month and sets the difficulty. `returnsBetweenLevels` counts
    // the ways home after which another level follows in the same visit: three in the evening and
    // none at noon, so 90 in a month.
    int levels = 0, screensBetweenLevels = 0, returnsBetweenLevels = 0, gifts = 0;
    Base::Connections listening;
    bool isBetweenLevels = false, wasLostByTime = false;

    WeeklyServer weeklyServer;

    // The order matters. The server must be in place before Open, so that the game finds it when
    // it starts. The seed is set after Open, so numbers drawn while the game opens don't shift
    // those of the month. The subscriptions come last, because they belong to the windows and
    // analytics of the game that Open has started.
    explicit FixedHours(int seed = 1) : ServersOfTheGame(app.content) {
        app.web.simulated = [this](const Engine::WebRequest& request, auto respond) {
            // The server uses the clock of the game, so its weeks change when PassDays crosses
            // midnight on Sunday.
            const Json data = weeklyServer.Reply(request, game->now(), game->online.Authorization().UserID());
            if (data.IsNone()) return respond({.result = Engine::WebResult::HttpError, .status = 404});
            respond({.result = Engine::WebResult::Success,
                     .status = 200,
                     .body = Json::Object({{"isSuccess", true}, {"data", data}}).ToText()});
        };
        game->progress.SetLevelNumber(game->campaign.LastLevel() + 1);
        Open(); // opens the game again, now with the server
        app.random = Base::Random(static_cast<std::uint64_t>(seed));
        // Completes the first quests, so that the player is no newcomer
        for (int i = 0; i < 3; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front());
        for (auto& frames : {&game->ui.Windows, &game->ui.Popups})
            listening += (*frames)->OnFrameShowed.Subscribe([this](const std::string& name) {
                // A window counts as seen when it shows. If it shows before the analytics event of
                // the result arrives, that result goes on waiting for the next such window.
                ++windows[name];
                screensBetweenLevels += isBetweenLevels && name != "PurchaseActivityScreen" && name != "MessageWindow";
                gifts += name == "DailyRewardWindow";
                for (const auto& [window, event] : ResultWindows)
                    if (name == window) outcomes[event].unseenEnd.reset();
            });
        listening += game->analytics.Sent.Subscribe([this](auto& name, auto& values) { CountResults(name, values); });
    }
    ~FixedHours() override {
        // The members of this struct, with them `weeklyServer`, are destroyed before its bases.
        // The game belongs to the bases, so a request that it sends while closing would otherwise
        // reach a server that no longer exists. The replacement leaves such requests without a
        // response.
        app.web.simulated = [](auto&, auto) {}; // stops the fake server before the game ends
    }
    template <class Races>
    void CountRaceResult(Outcome& outcome) {
        const auto race = Find<Races>().ActualRace();
        if (race->HasPlayerWon())
            ++outcome.won;
        else if (race->IsDecided())
            ++outcome.lost;
        else
            ++outcome.lostByClock;
    }
    // `prizes` is the number of places with a reward, counted from 1. With three prizes, place 3
    // is won and place 4 is lost; 0 or less is lost too. The result then waits for its window.
    void CountPlace(const std::string& event, const Json& place, std::size_t prizes) {
        auto& outcome = outcomes[event];
        const bool hasPrize = place.Integer() >= 1 && place.Integer() <= std::int64_t(prizes);
        // The conditional expression gives the field itself and not a copy, so AddResult raises
        // the right counter.
        outcome.AddResult(hasPrize ? outcome.won : outcome.lost, game->now());
        std::printf("%s: %s, place %d\n", game->now().ToText().c_str(), event.c_str(), int(place.Integer()));
    }
    // Called for each analytics event that the game sends after the constructor has subscribed.
    void CountResults(const std::string& name, const Json& values) {
        const std::pair<const char*, const char*> starts[] = {{"pvp_duel_start", "duel"},
                                                              {"event_lavaquest_tournament_start", "islands"},
                                                              {"event_regata_tournament_start", "regatta"},
                                                              {"event_balloon_race_tournament_start", "balloons"},
                                                              {"event_cup_input", "kings cup"},
                                                              {"event_vantorre_tournament_start", "ticket fever"},
                                                              {"event_cash_tournament_start", "tournament"},
                                                              {"event_grand_start", "rounds"},
                                                              {"event_fb_tournament_start", "best of week"},
                                                              {"event_pvp_duel_start", "coin duel"}};
        // Touches all these entries even if the name doesn't match. So an event that the player
        // never joins still appears with 0 entries, and the test can complain about it.
        for (const auto& [start, event] : starts) outcomes[event].entered += name == start;
        // Entering this cup is recognised by a value that comes with the analytics event, whatever
        // the name of that event is.
        outcomes["cash cup"].entered += values.Has("cashcup_speadlvl");
        // The reference stays valid although later lines may add entries, because a std::map
        // doesn't move its elements.
        auto& islands = outcomes["islands"]; // ends in a level, where the player sees the result
        islands.won += name == "event_lavaquest_tournament_win";
        islands.lost += name == "event_lavaquest_tournament_fail";
        if (name == "event_regata_tournament_finish") CountRaceResult<RegattaFeatureController>(outcomes["regatta"]);
        if (name == "event_balloon_race_tournament_finish")
            CountRaceResult<BalloonRaceFeatureController>(outcomes["balloons"]);
        if (name == "event_cup_finish")
            CountPlace("kings cup", values["cup_position"], KingsCupEventConfig::Instance()->RewardsByPlace.size());
        if (name == "event_cashcup_finish")
            CountPlace("cash cup", values["cashcup_position"], CashCupFeatureConfig::Instance()->RewardsByPlace.size());
        if (name == "event_grand_finish")
            CountPlace("rounds", values["grand_position"], EndContentEventConfig::Instance()->RewardsByPlace.size());
        if (const Json& place = values["fb_tournament_result"]; name == "event_fb_tournament_reward")
            ++(place.Integer() <= 3 ? outcomes["best of week"].won : outcomes["best of week"].lost);
        if (name == "event_pvp_duel_finish") CountPlace("coin duel", values["pvp_result"], 1);
        if (name == "event_vantorre_tournament_finish" && values["vantorre_finalscore"].Integer() >= 0)
            CountPlace("ticket fever", values["vantorre_result"],
                       TicketsTournamentEventConfig::Instance()->RewardsByPlace.size());
        if (name == "event_cash_tournament_finish") { // a result without a prize is only in the history
            // Places after the third raise the counter directly. CountPlace would make them wait
            // for a window, and after two days they would count as unseen.
            const auto& place = values["cash_result"];
            if (place.Integer() > 3)
                ++outcomes["tournament"].lost;
            else
                CountPlace("tournament", place, 3);
        }
        if (name != "pvp_duel_finish") return;
        const auto& duel = Find<PvpFeature>().Duel;
        // Nobody has reached the score that wins. If 5 points win, a defeat by 3 to 4 came from
        // the clock, and one by 3 to 5 from the opponent. The victory is tested first, so a duel
        // that the player wins on time counts as won.
        const bool isTimeOut = std::max(duel.PlayerScore(), duel.OpponentScore()) < duel.ScoreToWin();
        auto& outcome = outcomes["duel"];
        if (values["duel_result"].Integer() == 1)
            ++outcome.won;
        else if (isTimeOut)
            ++outcome.lostByClock;
        else
            ++outcome.lost;
    }
    /// Points of the player in a competition, and whether it still runs for them.
    struct Standing {
        // Key in `outcomes`.
        const char* event;
        bool isRunning;
        int points;
    };
    template <class Feature>
    Feature& Find() {
        // The feature must exist, since the result is used without a check.
        return *game->features.FindFeature<Feature>();
    }
    template <class Cup>
    Standing StandingInCup(const char* event) {
        // Without a table the points are 0.
        const auto* table = Find<Cup>().Leaderboard();
        return {event, Find<Cup>().State() == CupState::InProgress, table ? table->GetPlayer().score : 0};
    }
    template <class Races>
    Standing StandingInRace(const char* event) {
        const auto race = Find<Races>().ActualRace();
        return {event, race && !race->IsOver(), race ? race->PlayerRatingInfo().score : 0};
    }
    // The list has the same events in the same order whatever their state, because WinLevel
    // compares two of these lists by position. For the islands the stage stands in for points. The
    // points of the weekly rating come from the fake server, so a win counts there only when the
    // game has reported it.
    std::vector<Standing> Standings() {
        const auto& islands = Save<TropicalQuestFeatureSave>();
        const auto& tournaments = Find<TournamentEventFeatureController>().Tournaments;
        const auto* tournament = tournaments.GetCurrentPlayingTournament();
        const bool isWeekRunning = Find<WeeklyRatingFeatureController>().ActiveEventStatus() ==
                                   WeeklyRatingFeatureController::EventStatus::Running;
        return {
            StandingInCup<KingsCupEventController>("kings cup"),
            StandingInCup<CashCupFeatureController>("cash cup"),
            StandingInCup<TicketsTournamentEventController>("ticket fever"),
            StandingInCup<EndContentEventController>("rounds"),
            StandingInRace<RegattaFeatureController>("regatta"),
            StandingInRace<BalloonRaceFeatureController>("balloons"),
            {"duel", Find<PvpFeature>().State() == PvpState::ActiveDuel, Find<PvpFeature>().Duel.PlayerScore()},
            {"coin duel", Find<PvpContestFeature>().State() == ContestState::Duel,
             Find<PvpContestFeature>().PlayerScore()},
            {"islands", islands.CurrentState == EventState::ActiveCompetition, islands.CurrentStage},
            {"tournament", tournament != nullptr, tournament ? tournaments.Board(*tournament)->GetPlayer().score : 0},
            {"best of week", isWeekRunning, weeklyServer.wins[WeeklyServer::WeekOf(game->now())]}};
    }
    /// Wins a level, and checks that this raises the points in each running competition.
    void WinLevel(int difficulty) {
        const auto before = Standings();
        PlayLevel(
            true, [this] { CollectEventPieces(); }, difficulty);
        const auto after = Standings();
        for (std::size_t i = 0; i < before.size(); ++i) {
            // Only the state before the level decides. A competition that ends with this very win
            // is still checked, so its points must remain readable afterwards.
            if (!before[i].isRunning) continue;
            auto& outcome = outcomes[before[i].event];
            ++outcome.levels;
            outcome.counted += after[i].points > before[i].points;
            EXPECT_GT(after[i].points, before[i].points)
                << before[i].event << " did not count the level won at " << game->now().ToText();
        }
    }
    /// Lets time pass until this hour of the day (UTC), while the game is in the background.
    void StayAwayUntil(double hour) {
        game->ui.UiInput->OnSkipTap.Raise(); // skips what waits for a tap
        app.Pause();
        const DateTime now = app.clock.UtcNow();
        // Negative if the hour has already passed today. From 20:20 until 7:30 this is minus
        // 12:50, and the added day makes it 11:10.
        TimeSpan duration = now.Date() + TimeSpan::FromHours(hour) - now;
        if (duration < TimeSpan()) duration += TimeSpan::FromDays(1);
        PassDays(duration.TotalDays());
        // The flag is read while the game is still in the background, before Resume lets it react
        // to the time that has passed.
        CheckTimeOfIslands();
        app.Resume();
        Play(1);
    }
    void CheckTimeOfIslands() {
        const bool isLostByTime = Save<TropicalQuestFeatureSave>().LooseLastCompetitionByTime;
        auto& outcome = outcomes["islands"];
        // Counts only the change from false to true, because the flag may stay set over several
        // visits. The result then waits for one of the windows of the islands.
        if (isLostByTime && !wasLostByTime) outcome.AddResult(outcome.lostByClock, game->now());
        wasLostByTime = isLostByTime;
    }
    /// Joins all events. Those with a short time are joined only if the player is going to play.
    void JoinEvents(bool isPlaying) {
        auto& duels = Find<PvpFeature>();
        if (isPlaying && duels.State() == PvpState::SearchingOpponent && !duels.IsEventTimeout())
            duels.Duel.StartDuel();
        // Comes after the start above, so a duel that is prepared here is started by the next call
        // at the earliest.
        if (duels.State() == PvpState::DuelFinished) {
            const bool isLast = duels.GetFinishType(duels.Duel.HasWon()) != PvpFeature::FinishType::None;
            if (isLast)
                duels.FinishPvp();
            else
                duels.Duel.SetNextDuel();
        }
        ContinueRaces();
        CheckTimeOfIslands();
        if (Find<WeeklyRatingFeatureController>().TryBeginActiveEventClaim()) {
            Play(1);
            GoThroughWindows();
        }
        // What follows starts a clock or a challenge, which would run without the player if they
        // left now.
        if (!isPlaying) return;
        Find<PvpContestFeature>().TryStartDuel();
        if (Find<EndContentEventController>().State() == CupState::Rest) {
            TryTouch("EndContentButton");
            Play(1);
            TryTouch("playButton");
            Play(3);
            CloseWindows();
        }
        if (Save<TropicalQuestFeatureSave>().CurrentState == EventState::WaitingStart)
            Find<TropicalQuestFeatureController>().CurrentCompetition()->StartChallenge();
    }
    /// Joins events that last two hours or less.
    void JoinShortEvents() {
        auto& tickets = Find<TicketsTournamentEventController>();
        if (tickets.State() == CupState::PreStarted && IsSettledAtHome(*game)) {
            tickets.ShowStartWindow();
            Play(1);
            Touch("playButton");
            for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim"); // takes the gift
            CloseWindows();
        }
        auto& tournaments = Find<TournamentEventFeatureController>().Tournaments;
        const auto available = tournaments.AvailableTournaments();
        // One tournament at a time, and the first that is available.
        if (tournaments.Event.IsActiveEvent() && !tournaments.GetCurrentPlayingTournament() && !available.empty())
            tournaments.PlayTournament(*available.front());
    }
    /// Raises the signals of pieces that events collect in levels.
    void CollectEventPieces() {
        // One signal carries the whole number of pieces here, while the loop below sends one
        // signal for each piece. Both numbers come from the seeded generator, so a month can be
        // repeated with its seed.
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(app.random.Integer(12, 20)));
        for (int i = app.random.Integer(12, 32); i > 0; --i) game->match3.Notify(Puzzle::Match3::CellObjectVantorre());
    }
    /// Shows the progress of events at the end of a level, before the player leaves it.
    void ShowEventProgress() {
        for (auto* step : game->features.GetActiveFeatures<IMatch3FinalExtraStepsHandler>()) {
            // The empty callback means that nothing waits for the step; its windows are dealt with
            // before the next feature has its turn.
            step->CheckExtraStep(Engine::Completion<>([] {}));
            GoThroughWindows();
        }
    }
    void PlayLevels(int count) {
        if (count > 0) JoinEvents(true);
        // Short events need at least two more levels. In a visit of four, they are joined before
        // the first level and after the first and second, but not after the third.
        if (count > 1) JoinShortEvents();
        for (int i = 1; i <= count; ++i, ++levels) {
            // Three minutes for each level, as a fraction of a day.
            PassDays(3.0 / 24 / 60);
            // Every 25th level is very hard, and every 14th of the others is hard
            const int difficulty = levels % 25 == 24 ? 2 : levels % 14 == 13 ? 1 : 0;
            // Drawn for each level. A lost level also collects pieces, but its points are not
            // checked.
            const bool isWon = app.random.Integer(0, 7) > 0;
            if (isWon)
                WinLevel(difficulty);
            else
                PlayLevel(
                    false, [this] { CollectEventPieces(); }, difficulty);
            ShowEventProgress();
            // Set only now, so the windows of ShowEventProgress are not counted as screens between
            // levels. It is cleared before JoinEvents, whose windows the player opens by choice.
            isBetweenLevels = i < count;
            returnsBetweenLevels += isBetweenLevels;
            // As the game does on the way home
            game->features.TryDeactivate([this] { game->features.TryActivate([] {}); });
            game->CurrentHome->Enter(GameState::Match3);
            Play(3);
            GoThroughWindows();
            isBetweenLevels = false;
            JoinEvents(i < count);
            if (count - i > 1) JoinShortEvents();
        }
    }
    void PlayAMonth() {
        ComeHome();
        GoThroughWindows();
        for (int day = 0; day < 30; ++day)
            for (const auto& [hour, count] : DailyVisits) {
                StayAwayUntil(hour);
                GoThroughWindows();
                PlayLevels(count);
                // After the levels, so that a window shown during this visit still counts in time.
                for (auto& [name, outcome] : outcomes) outcome.CheckUnseenEnd(game->now());
            }
        std::printf("%-13s %8s %8s %8s %13s %11s %11s %8s\n", "", "entered", "prize", "without", "by the clock",
                    "never told", "levels won", "counted");
        for (const auto& [name, outcome] : outcomes)
            std::printf("%-13s %8d %8d %8d %13d %11d %11d %8d\n", name.c_str(), outcome.entered, outcome.won,
                        outcome.lost, outcome.lostByClock, outcome.unseen, outcome.levels, outcome.counted);
        // With 153 screens on 90 returns this prints 2 + 1.7 = 3.7.
        std::printf("gifts %d, screens between two levels %.1f\n", gifts,
                    2 + double(screensBetweenLevels) / returnsBetweenLevels);
        for (const auto& [name, count] : windows) std::printf("  %s %d\n", name.c_str(), count);
    }
};

/// Player who can be created several times, with different random seeds. Luck differs from month to month, so a single
/// player proves little.
struct PlayerWithSeed final : FixedHours {
    using FixedHours::FixedHours;
    // GoogleTest leaves this function abstract. The empty body allows the test below to create
    // players as plain objects.
    void TestBody() override {}
};

TEST(ThreePlayers, HaveAFairChanceInAMonth) {
    // Summed over all players, because one of them may have no luck in an event for a whole month.
    std::map<std::string, int> won;
    double screens = 0; // mean number of screens between two levels, with the victory and the window of the next level
    // The setting moves the range of seeds: with 5, the players have the seeds 5, 6 and 7.
    const int first = PlayerWithFingers::Setting("SEED", 1), players = 3;
    for (int seed = first; seed < first + players; ++seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        PlayerWithSeed player(seed);
        player.PlayAMonth();
        for (const auto& [name, outcome] : player.outcomes) {
            won[name] += outcome.won;
            EXPECT_GT(outcome.entered, 0) << name << ": the player has never taken part";
            EXPECT_LE(outcome.lostByClock, outcome.lost + outcome.won)
                << name << ": more than half of all results came from the clock";
            EXPECT_EQ(outcome.unseen, 0) << name << ": the player has never seen how it ended";
        }
        EXPECT_GE(player.gifts, 30) << "each day must bring a gift";
        screens += 2 + double(player.screensBetweenLevels) / player.returnsBetweenLevels;
    }
    for (const auto& [name, times] : won) EXPECT_GT(times, 0) << name << ": none of the players has won a prize";
    // 3.6 to 3.75, depending on luck: each prize has a window
    EXPECT_LE(screens / players, 3.85) << "too many screens between two levels";
}

/// Player who closes each window as soon as its cross is visible. From the third time on, they look at a window as
/// usual.
struct HurriedPlayer : FixedHours {
    // Counts up when a window comes to the front, not when it is created.
    std::map<std::string, int> timesSeen; // by window
    std::set<std::string> closed, stuck;
    std::string lastWindow;
    /// These windows may first show to the end what has happened.
    const std::set<std::string> slowWindows{"BalloonRaceLeaderboardWindow", "DailyRewardWindow", "PvpDuelWindow"};

    HurriedPlayer() {
        onFrame = [this] { CloseNewWindow(); };
    }
    const BaseFrame* FrontWindow() const {
        // A popup lies above the windows, so it goes first. Null if neither layer shows anything.
        const auto* popup = game->ui.Popups->Served();
        return popup ? popup : game->ui.Windows->Served();
    }
    void CloseNewWindow() {
        const BaseFrame* frame = FrontWindow();
        const std::string name = frame ? frame->Type() : "";
        if (name == lastWindow) return;
        // Must be set before the calls of Play below. If frames that pass there call this method
        // again, it returns at once for the same window. Going through an empty name lets a window
        // that opens again later count as new.
        lastWindow = name;
        if (!frame || ++timesSeen[name] > 2) return;
        // May be null. Then the loop only waits, and the window goes into neither set, because
        // nothing was pressed.
        const auto* cross = frame->Object().FindDescendant("closeButton");
        // The pointers are compared first, so a window that has gone from the front is not asked
        // anything.
        const auto isOpen = [&] { return FrontWindow() == frame && frame->IsActive(); };
        const double deadline = app.clock.Now() + (slowWindows.contains(name) ? 8 : 1);
        bool isPressed = false;
        while (isOpen() && app.clock.Now() < deadline) {
            // The cross may appear late, so its place is looked up anew in each round. As long as
            // the window stays open, the tap is repeated.
            const auto place = cross && cross->IsLive() ? Engine::Hand::PlaceOf(*cross) : std::nullopt;
            if (place) {
                const auto touch = app.scenes.routines.Start([at = *place] { return Engine::Hand::Tap(at); });
                while (touch.IsRunning()) Play(0.05);
                isPressed = true;
            }
            Play(0.05);
        }
        // A window may end up in both sets if it closes in time once and not the other time. The
        // test then still reports it.
        if (isPressed) (isOpen() ? stuck : closed).insert(name);
    }
    void OpenEventWindows() {
        // Names instead of pointers, because a touch may change the home screen and its widgets.
        std::vector<std::string> buttons;
        for (const auto* widget : game->CurrentHome->Screen()->Object().GetAllBelow<EventWidgetController>())
            buttons.push_back(widget->Object().Name());
        for (const std::string& button : buttons) {
            // A touched button may have led away from home, and then there is nothing left to
            // touch.
            if (!game->CurrentHome) return;
            TryTouch(button);
            Play(0.1);
            GoThroughWindows();
        }
    }
};

TEST_F(HurriedPlayer, WindowsCloseWithinASecond) {
    ComeHome();
    for (int day = 0; day < 7; ++day)
        for (const auto& [hour, count] : DailyVisits) {
            StayAwayUntil(hour);
            GoThroughWindows();
            PlayLevels(count);
            OpenEventWindows();
        }
    std::printf("closed: %s\n", testing::PrintToString(closed).c_str());
    // Without this, the test would also pass if no cross had ever been pressed, since `stuck`
    // would be empty.
    EXPECT_GE(closed.size(), 15u) << "too few different windows were closed";
    EXPECT_THAT(stuck, testing::IsEmpty()) << "these windows did not close in time";
}

} // namespace
