#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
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
#include "sdk/ads/AdvertisingManager.h"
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

/// What has come of an event in a month.
struct Outcome {
    int entered = 0, won = 0;
    int lost = 0, lostByClock = 0; // against others or in a level; because time was up
    int untold = 0;                // he has not seen how it ended two days later
    int levels = 0, counted = 0;   // that he has won meanwhile; that have brought him forward there
    std::optional<DateTime> unseenEnd;

    void End(int& how, DateTime now) {
        ++how;
        if (!unseenEnd) unseenEnd = now;
    }
    void LookForUntold(DateTime now) {
        if (!unseenEnd || now - *unseenEnd < TimeSpan::FromDays(2)) return;
        ++untold;
        unseenEnd.reset();
    }
};
/// Where he sees how an event has ended. Races and duels only end before his eyes.
constexpr std::pair<const char*, const char*> Ends[] = {
    {"TropicalQuestEventScreen", "islands"},      {"TropicalQuestFinishRewardWindow", "islands"},
    {"KingsCupLeaderBoardWindow", "kings cup"},   {"CashCupLeaderboardsWindow", "cash cup"},
    {"TicketsLeaderBoardWindow", "ticket fever"}, {"TournamentRatingWindow", "tournament"},
    {"EndContentLeaderBoardWindow", "rounds"},    {"PvpDuelResults", "coin duel"}};

/// What the game's server knows of the best of the week: the levels that he has won, and nine others.
struct WeeklyServer {
    std::map<DateTime, int> wins; // by the first day of the week
    std::set<DateTime> claimed;

    static DateTime WeekOf(DateTime time) { return time.Date() - TimeSpan::FromDays((time.DayOfWeek() + 6) % 7); }

    Json List(DateTime week, DateTime now, const std::string& player) {
        Json users = Json::List({Json::Object({{"socialId", player}, {"scores", wins[week]}})});
        for (int i = 1; i <= 9; ++i)
            users.Add(Json::Object({{"socialId", "other" + std::to_string(i)}, {"scores", i * 3}}));
        return Json::Object({{"startTime", week.Ticks()},
                             {"timeLeft", (week + TimeSpan::FromDays(7) - now).Ticks()},
                             {"scoredUsers", users}});
    }
    /// None for what it does not know.
    Json Reply(const Engine::WebRequest& request, DateTime now, const std::string& player) {
        const auto isAsked = [&](const char* path) { return request.address.ends_with(path); };
        const DateTime last = WeekOf(now) - TimeSpan::FromDays(7);
        if (isAsked("/account/login")) return Json::Object({{"accessToken", "A"}, {"refreshToken", "R"}});
        if (isAsked("/tournaments/leaderboard")) return List(WeekOf(now), now, player);
        if (isAsked("/tournaments/history/claimed")) claimed.insert(last);
        if (isAsked("/tournaments/history")) {
            const bool isDue = wins[last] > 0 && !claimed.contains(last);
            return Json::Object({{"leaderboards", isDue ? Json::List({List(last, now, player)}) : Json::List()}});
        }
        const auto body = Json::Parse(request.body);
        if (isAsked("/tournaments/scores"))
            for (const Json& moment : (*body)["items"].Entries()) ++wins[WeekOf(DateTime(moment.Integer()))];
        return isAsked("/tournaments/scores") || isAsked("/tournaments/history/claimed") ? Json::Object() : Json();
    }
};

/// He looks in before work, plays a level at noon, and some in the evening. The game stays in memory, and he says yes
/// to everything. He has played all levels, so that there is nothing that he is too new for.
struct FixedHours : PlayerOfEvents, ServersOfTheGame {
    struct Sitting {
        double hour;
        int levels;
    };
    static constexpr Sitting Day[] = {{7.5, 0}, {12.5, 1}, {20, 4}};

    std::map<std::string, Outcome> outcomes;
    std::map<std::string, int> windows; // that he has seen
    int levels = 0, screens = 0, ways = 0, gifts = 0;
    Base::Connections seeing;
    bool isBetweenLevels = false, hasRunOut = false;

    WeeklyServer week;

    explicit FixedHours(int seed = 1) : PlayerOfEvents(std::nullopt), ServersOfTheGame(app.content) {
        app.web.simulated = [this](const Engine::WebRequest& request, auto answer) {
            const Json data = week.Reply(request, game->now(), game->online.Authorization().UserID());
            if (data.IsNone()) return answer({.result = Engine::WebResult::HttpError, .status = 404});
            answer({.result = Engine::WebResult::Success,
                    .status = 200,
                    .body = Json::Object({{"isSuccess", true}, {"data", data}}).ToText()});
        };
        game->progress.SetLevelNumber(game->campaign.LastLevel() + 1);
        Open(); // with a server
        app.random = Base::Random(static_cast<std::uint64_t>(seed));
        for (int i = 0; i < 3; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front()); // no newcomer
        for (auto& frames : {&game->ui.Windows, &game->ui.Popups})
            seeing += (*frames)->OnFrameShowed.Subscribe([this](const std::string& name) {
                ++windows[name];
                screens += isBetweenLevels && name != "PurchaseActivityScreen" && name != "MessageWindow";
                gifts += name == "DailyRewardWindow";
                for (const auto& [window, event] : Ends)
                    if (name == window) outcomes[event].unseenEnd.reset();
            });
        seeing += game->analytics.Sent.Subscribe([this](auto& name, auto& values) { Judge(name, values); });
    }
    ~FixedHours() override {
        app.web.simulated = [](auto&, auto) {}; // the server goes before the game
    }
    template <class Races>
    void JudgeRace(Outcome& own) {
        const auto race = Find<Races>().ActualRace();
        ++(race->HasPlayerWon() ? own.won : race->IsDecided() ? own.lost : own.lostByClock);
    }
    void JudgePlace(const std::string& event, const Json& place, std::size_t prizes) {
        auto& own = outcomes[event];
        const bool hasPrize = place.Integer() >= 1 && place.Integer() <= std::int64_t(prizes);
        own.End(hasPrize ? own.won : own.lost, game->now());
        std::printf("%s: %s, place %d\n", game->now().ToText().c_str(), event.c_str(), int(place.Integer()));
    }
    void Judge(const std::string& name, const Json& values) {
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
        for (const auto& [start, event] : starts) outcomes[event].entered += name == start;
        outcomes["cash cup"].entered += values.Has("cashcup_speadlvl");
        auto& islands = outcomes["islands"]; // the end of one stands in its level
        islands.won += name == "event_lavaquest_tournament_win";
        islands.lost += name == "event_lavaquest_tournament_fail";
        if (name == "event_regata_tournament_finish") JudgeRace<RegattaFeatureController>(outcomes["regatta"]);
        if (name == "event_balloon_race_tournament_finish")
            JudgeRace<BalloonRaceFeatureController>(outcomes["balloons"]);
        if (name == "event_cup_finish")
            JudgePlace("kings cup", values["cup_position"], KingsCupEventConfig::Instance()->RewardsByPlace.size());
        if (name == "event_cashcup_finish")
            JudgePlace("cash cup", values["cashcup_position"], CashCupFeatureConfig::Instance()->RewardsByPlace.size());
        if (name == "event_grand_finish")
            JudgePlace("rounds", values["grand_position"], EndContentEventConfig::Instance()->RewardsByPlace.size());
        if (const Json& place = values["fb_tournament_result"]; name == "event_fb_tournament_reward")
            ++(place.Integer() <= 3 ? outcomes["best of week"].won : outcomes["best of week"].lost);
        if (name == "event_pvp_duel_finish") JudgePlace("coin duel", values["pvp_result"], 1);
        if (name == "event_vantorre_tournament_finish" && values["vantorre_finalscore"].Integer() >= 0)
            JudgePlace("ticket fever", values["vantorre_result"],
                       TicketsTournamentEventConfig::Instance()->RewardsByPlace.size());
        if (name == "event_cash_tournament_finish") { // of one without a prize only the history tells
            const auto& place = values["cash_result"];
            place.Integer() > 3 ? void(++outcomes["tournament"].lost) : JudgePlace("tournament", place, 3);
        }
        if (name != "pvp_duel_finish") return;
        const auto& duel = Find<PvpFeature>().Duel;
        const bool isTimeOut = std::max(duel.PlayerScore(), duel.OpponentScore()) < duel.ScoreToWin();
        auto& own = outcomes["duel"];
        ++(values["duel_result"].Integer() == 1 ? own.won : isTimeOut ? own.lostByClock : own.lost);
    }
    /// Where he stands in a competition, and whether it goes on for him.
    struct Standing {
        const char* event;
        bool isRunning;
        int points;
    };
    template <class Feature>
    Feature& Find() {
        return *game->features.FindFeature<Feature>();
    }
    template <class Cup>
    Standing StandingInCup(const char* event) {
        const auto* table = Find<Cup>().Leaderboard();
        return {event, Find<Cup>().State() == CupState::InProgress, table ? table->GetPlayer().score : 0};
    }
    template <class Races>
    Standing StandingInRace(const char* event) {
        const auto race = Find<Races>().ActualRace();
        return {event, race && !race->IsOver(), race ? race->PlayerRatingInfo().score : 0};
    }
    std::vector<Standing> Standings() {
        const auto& islands = Save<TropicalQuestFeatureSave>();
        const auto& tournaments = Find<TournamentEventFeatureController>().Tournaments;
        const auto* tournament = tournaments.GetCurrentPlayingTournament();
        const bool hasQualified = Find<KingsCupEventController>().State() == CupState::PreStarted; // with one point
        const bool isWeek = Find<WeeklyRatingFeatureController>().ActiveEventStatus() ==
                            WeeklyRatingFeatureController::EventStatus::Running;
        return {
            hasQualified ? Standing{"kings cup", true, 1} : StandingInCup<KingsCupEventController>("kings cup"),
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
            {"best of week", isWeek, week.wins[WeeklyServer::WeekOf(game->now())]}};
    }
    /// It brings him forward wherever he takes part.
    void WinLevel(int difficulty) {
        const auto before = Standings();
        PlayLevel(
            true, [this] { FindThings(); }, difficulty);
        const auto after = Standings();
        for (std::size_t i = 0; i < before.size(); ++i) {
            if (!before[i].isRunning) continue;
            auto& own = outcomes[before[i].event];
            ++own.levels;
            own.counted += after[i].points > before[i].points;
            EXPECT_GT(after[i].points, before[i].points) << before[i].event << ", " << game->now().ToText();
        }
    }
    void WaitFor(double hour) {
        game->ui.UiInput->OnSkipTap.Raise(); // his finger was here and there
        app.Pause();
        const DateTime now = app.clock.UtcNow();
        const TimeSpan until = now.Date() + TimeSpan::FromHours(hour) - now;
        PassDays((until < TimeSpan() ? until + TimeSpan::FromDays(1) : until).TotalDays());
        LookAtIslands();
        app.Resume();
        Play(1);
    }
    void LookAtIslands() {
        const bool hasRunOutNow = Save<TropicalQuestFeatureSave>().LooseLastCompetitionByTime;
        auto& own = outcomes["islands"];
        if (hasRunOutNow && !hasRunOut) own.End(own.lostByClock, game->now());
        hasRunOut = hasRunOutNow;
    }
    /// As somebody does who takes part in all that there is. What takes its time he begins when he is going to play.
    void JoinAll(bool isPlaying) {
        auto& duels = Find<PvpFeature>();
        if (isPlaying && duels.State() == PvpState::SearchingOpponent && !duels.IsEventTimeout())
            duels.Duel.StartDuel();
        if (duels.State() == PvpState::DuelFinished) {
            const bool isLast = duels.GetFinishType(duels.Duel.HasWon()) != PvpFeature::FinishType::None;
            isLast ? duels.FinishPvp() : duels.Duel.SetNextDuel();
        }
        LookAfter(Find<RegattaFeatureController>());
        LookAfter(Find<BalloonRaceFeatureController>());
        LookAtIslands();
        if (Find<WeeklyRatingFeatureController>().TryBeginActiveEventClaim()) {
            Play(1);
            GoThroughWindows();
        }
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
    /// These take two hours, or less.
    void JoinShortOnes() {
        auto& tickets = Find<TicketsTournamentEventController>();
        if (tickets.State() == CupState::PreStarted && IsSettledAtHome(*game)) {
            tickets.ShowStartWindow();
            Play(1);
            Touch("playButton");
            for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim"); // his gift
            CloseWindows();
        }
        auto& tournaments = Find<TournamentEventFeatureController>().Tournaments;
        const auto free = tournaments.AvailableTournaments();
        if (tournaments.Event.IsActiveEvent() && !tournaments.GetCurrentPlayingTournament() && !free.empty())
            tournaments.PlayTournament(*free.front());
    }
    /// What levels bring to events.
    void FindThings() {
        game->match3.Notify(Puzzle::Match3::CellObjectPvpEvent(app.random.Whole(12, 20)));
        for (int i = app.random.Whole(36, 55); i > 0; --i) game->match3.Notify(Puzzle::Match3::CellObjectVantorre());
    }
    /// Where he stands in events that follow his levels, before he leaves one.
    void LookBack() {
        for (auto* step : game->features.GetActiveFeatures<IMatch3FinalExtraStepsHandler>()) {
            step->CheckExtraStep(Engine::Completion<>([] {}));
            GoThroughWindows();
        }
    }
    void PlayOn(int count) {
        if (count > 0) JoinAll(true);
        if (count > 1) JoinShortOnes();
        for (int i = 1; i <= count; ++i, ++levels) {
            PassDays(3.0 / 24 / 60);
            const int difficulty = levels % 25 == 24 ? 2 : levels % 14 == 13 ? 1 : 0;
            const bool isWon = app.random.Whole(0, 7) > 0;
            isWon ? WinLevel(difficulty)
                  : PlayLevel(
                        false, [this] { FindThings(); }, difficulty);
            LookBack();
            isBetweenLevels = i < count;
            ways += isBetweenLevels;
            game->features.TryDeactivate([this] { game->features.TryActivate([] {}); }); // on the way home
            game->CurrentHome->Enter(GameState::Match3);
            Play(3);
            GoThroughWindows();
            isBetweenLevels = false;
            JoinAll(i < count);
            if (count - i > 1) JoinShortOnes();
        }
    }
    void PlayAMonth() {
        ComeHome();
        GoThroughWindows();
        for (int day = 0; day < 30; ++day)
            for (const auto& [hour, count] : Day) {
                WaitFor(hour);
                GoThroughWindows();
                PlayOn(count);
                for (auto& [name, own] : outcomes) own.LookForUntold(game->now());
            }
        std::printf("%-13s %8s %8s %8s %13s %11s %11s %8s\n", "", "entered", "prize", "without", "by the clock",
                    "never told", "levels won", "counted");
        for (const auto& [name, own] : outcomes)
            std::printf("%-13s %8d %8d %8d %13d %11d %11d %8d\n", name.c_str(), own.entered, own.won, own.lost,
                        own.lostByClock, own.untold, own.levels, own.counted);
        std::printf("gifts %d, screens between two levels %.1f\n", gifts, 2 + double(screens) / ways);
        for (const auto& [name, count] : windows) std::printf("  %s %d\n", name.c_str(), count);
    }
};

/// With his own luck: nobody has some in each month.
struct LuckyPlayer final : FixedHours {
    using FixedHours::FixedHours;
    void TestBody() override {}
};

TEST(ThreePlayers, HaveAFairChanceInAMonth) {
    std::map<std::string, int> won;
    double screens = 0; // between two levels, with the victory, and what the next one is about
    const int first = PlayerWithFingers::Setting("SEED", 1), players = 3;
    for (int seed = first; seed < first + players; ++seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        LuckyPlayer player(seed);
        player.PlayAMonth();
        for (const auto& [name, own] : player.outcomes) {
            won[name] += own.won;
            EXPECT_GT(own.entered, 0) << name;
            EXPECT_LE(own.lostByClock, own.lost + own.won) << name << ": he decides it himself, or nearly";
            EXPECT_EQ(own.untold, 0) << name << ": he hears how each has ended";
        }
        EXPECT_GE(player.gifts, 30);
        screens += 2 + double(player.screens) / player.ways;
    }
    for (const auto& [name, times] : won) EXPECT_GT(times, 0) << name;
    EXPECT_LE(screens / players, 3.5);
}

/// He has no time, and presses the cross from the moment on at which he sees it. What comes more often he looks at.
struct InAHurry : FixedHours {
    std::map<std::string, int> tries; // by the window
    std::set<std::string> closed, stuck;
    std::string last;
    /// They first show to the end what has happened.
    const std::set<std::string> tellers{"BalloonRaceLeaderboardWindow", "DailyRewardWindow", "PvpDuelWindow"};

    InAHurry() {
        using namespace Modules::General;
        Services::AdvertisingManager()->LockAd(AdModule::Interstitial, "windows"); // none covers them
        watch = [this] { CloseAtOnce(); };
    }
    const BaseFrame* Seen() const {
        const auto* popup = game->ui.Popups->Served();
        return popup ? popup : game->ui.Windows->Served();
    }
    void CloseAtOnce() {
        const BaseFrame* frame = Seen();
        const std::string name = frame ? frame->Type() : "";
        if (std::exchange(last, name) == name || !frame || ++tries[name] > 2) return;
        const auto* cross = frame->Object().FindDescendant("closeButton");
        const auto isOpen = [&] { return Seen() == frame && frame->IsActive(); };
        const double end = app.clock.Now() + (tellers.contains(name) ? 8 : 1);
        bool isPressed = false;
        while (isOpen() && app.clock.Now() < end) {
            const auto place = cross && cross->IsLive() ? Engine::Hand::PlaceOf(*cross) : std::nullopt;
            if (place) {
                const auto touch = app.scenes.routines.Start([at = *place] { return Engine::Hand::Tap(at); });
                while (touch.IsRunning()) Play(0.05);
                isPressed = true;
            }
            Play(0.05);
        }
        if (isPressed) (isOpen() ? stuck : closed).insert(name);
    }
    void LookAtEvents() {
        std::vector<std::string> buttons;
        for (const auto* widget : game->CurrentHome->Screen()->Object().GetAllBelow<EventWidgetController>())
            buttons.push_back(widget->Object().Name());
        for (const std::string& button : buttons) {
            if (!game->CurrentHome) return;
            TryTouch(button);
            Play(0.1);
            GoThroughWindows();
        }
    }
};

TEST_F(InAHurry, ClosesEachWindowWithinASecond) {
    ComeHome();
    for (int day = 0; day < 7; ++day)
        for (const auto& [hour, count] : Day) {
            WaitFor(hour);
            GoThroughWindows();
            PlayOn(count);
            LookAtEvents();
        }
    std::printf("closed: %s\n", testing::PrintToString(closed).c_str());
    EXPECT_GE(closed.size(), 15u);
    EXPECT_THAT(stuck, testing::IsEmpty());
}

} // namespace
