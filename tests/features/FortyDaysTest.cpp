#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "features/balloonrace/BalloonRace.h"
#include "features/cups/CashCup.h"
#include "features/cups/KingsCup.h"
#include "features/duel/PvpFeature.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/regatta/Regatta.h"
#include "features/tickets/TicketsTournament.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "sdk/ads/AdvertisingManager.h"
#include "sdk/services/Services.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

using namespace Dodi;
using Base::DateTime;

namespace {

/// How an event tells that it begins and that it is over, and its number.
struct EventKind {
    const char *start, *end, *id;
    int atLeast;     // so many in forty days
    int counted = 1; // how many count on their own under this name
};
constexpr EventKind Kinds[] = {
    {"event_cup_input", "event_cup_finish", "cup_id", 4},
    {"event_cashcup_finish", "event_cashcup_finish", "cashcup_id", 4},
    {"event_regata_start", "event_regata_finish", "regata_id", 4},
    {"event_balloon_race_start", "event_balloon_race_finish", "balloonrace_id", 3},
    {"event_pass_start", "event_pass_finish", "pass_id", 1, 2}, // of the season, and of the merge event
    {"pvp_event_start", "pvp_event_finished", "event_id", 3},
    {"event_pvp_start", "event_pvp_finish", "pvp_iventid", 3},
    {"event_cash_start", "event_cash_finish", "cash_eventid", 4},
    {"event_pinata_start", "event_pinata_finish", "pinata_id", 3},
    {"event_vantorre_start", "event_vantorre_finish", "vantorre_id", 6},
};

/// Somebody who plays now and then.
struct Calendar : GameWithFeatures {
    std::map<std::string, std::vector<std::string>> told; // the numbers, by the name of the event
    std::map<std::string, int> payments;                  // of coins, by their reason
    int wonIslands = 0;
    std::function<void()> watch = [] {}; // what he goes through
    Base::Connection listening, paying;

    explicit Calendar(std::optional<int> greetings = 2) : GameWithFeatures({}, greetings) {
        app.drawing.isOn = false;
        SetClock(DateTime(2026, 5, 28, 9));
        Listen();
    }
    void Listen() {
        listening = game->analytics.Sent.Subscribe([this](const std::string& name, const Engine::Json& values) {
            for (const auto& kind : Kinds)
                if (name == kind.start || name == kind.end) told[name].push_back(values[kind.id].ToText());
            wonIslands += name == "event_lavaquest_tournament_win";
        });
        paying = CountPayments(payments);
    }
    bool IsShownSomething() const {
        return !game->CurrentHome || game->CurrentHome->IsRewardsChainShowing() || game->ui.Windows->Served() ||
               game->ui.Popups->Served();
    }
    /// He takes what he can get, and closes the rest.
    void GoThroughWindows() {
        for (int step = 0; step < 80 && IsShownSomething(); ++step) {
            for (const char* button : {"acceptButton", "claimButton", "TapArea", "clickArea", "Dim", "Fade", "Go"})
                TryTouch(button);
            const bool isRace = game->ui.FindActiveFrame("RegattaRaceScreen"); // the chest takes its time
            if (step % 20 == 2) TryTouch("Claim");
            if (step % (isRace ? 20 : 6) == 5 && !(isRace && step < 20)) TryTouch("closeButton");
            FollowHands();
            for (int look = 0; look < 10; ++look) Play(0.05), watch();
            LeaveBoard();
        }
        CloseWindows();
    }
    void LookAfter(RaceController& races) {
        if (const auto race = races.ActualRace(); race && race->IsOver()) {
            races.ShowRaceScreen();
            GoThroughWindows();
        }
        if (races.IsInProgressState() && !races.ActualRace()) races.StartNewRace();
    }
    void Visit(int levels) {
        game->progress.SetLevelNumber(70);
        ComeHome();
        GoThroughWindows();
        LookAfter(*game->features.FindFeature<RegattaFeatureController>());
        LookAfter(*game->features.FindFeature<BalloonRaceFeatureController>());
        for (int i = 0; i < levels; ++i) {
            PlayLevel();
            game->CurrentHome->Enter(GameState::Match3);
            Play(3);
            GoThroughWindows();
        }
    }
    /// `unheard`: how many may have begun or ended while nobody listened.
    void ExpectEachOnce(int unheard) {
        for (const auto& kind : Kinds) {
            auto &starts = told[kind.start], &ends = told[kind.end];
            EXPECT_LE(std::abs(std::ssize(starts) - std::ssize(ends)), unheard * kind.counted) << kind.start;
            for (auto* numbers : {&starts, &ends}) {
                for (const std::string& number : *numbers)
                    EXPECT_LE(std::ranges::count(*numbers, number), kind.counted)
                        << kind.start << ": one has come twice: " << testing::PrintToString(*numbers);
            }
        }
        EXPECT_FALSE(payments.empty());
        for (auto& [reason, count] : payments) {
            if (reason.starts_with("Regatta_") || reason.starts_with("BalloonRace_")) EXPECT_EQ(count, 1) << reason;
            if (reason == "kings_cup_completed") EXPECT_LE(count, std::ssize(told["event_cup_finish"]));
            if (reason == "cash_cup_completed") EXPECT_LE(count, std::ssize(told["event_cashcup_finish"]));
            if (reason == "vantorre_completed") EXPECT_LE(count, std::ssize(told["event_vantorre_finish"]));
            if (reason == "tropical quest finished") EXPECT_LE(count, wonIslands);
        }
    }
};

TEST_F(Calendar, InFortyDaysEachEventBeginsEndsAndPaysOnce) {
    int unheard = 1; // what is told while the game opens, and the last ones go on
    for (int visit = 0; visit < 40; ++visit) {
        PassDays(1);
        if (visit % 10 == 3) { // he plays with the clock of his device
            PassDays(-2);
            Visit(1);
            PassDays(2);
        }
        if (visit % 7 == 5) { // closed for a while
            game->storage.Flush();
            Close();
            PassDays(visit % 14 == 5 ? 2 : 0.1);
            Open();
            Listen();
            ++unheard;
        }
        Visit(visit % 3);
    }
    ExpectEachOnce(unheard);
    for (const auto& kind : Kinds) EXPECT_GE(std::ssize(told[kind.start]), kind.atLeast) << kind.start;
}

TEST_F(Calendar, TheKingsCupGetsItsTurnOnItsFirstDay) {
    game->shop.ads.PlayerNumbers[PlacementStartReason::Match3Level] = [] { return 0; }; // films take their time
    std::vector<std::string> seen;
    const auto seeing = game->ui.Windows->OnFrameShowed.Subscribe([&](auto& name) { seen.push_back(name); });
    const auto seeingPopups = game->ui.Popups->OnFrameShowed.Subscribe([&](auto& name) { seen.push_back(name); });
    const auto visit = [this](int times) {
        for (int i = 0; i < times; ++i) ComeHome(), GoThroughWindows();
    };
    SetClock(DateTime(2026, 5, 31, 12)); // on Sunday he hears of all that is new to him
    game->progress.SetLevelNumber(42);
    visit(5);
    PassDays(1);
    visit(2);
    PlayLevel();
    visit(1);
    EXPECT_THAT(seen, testing::IsSupersetOf({"KingsCupStartWindow", "KingsCupStartRewardWidnow"}));
}

// --- a day of his own

/// What has come of an event in a month.
struct Outcome {
    int entered = 0, won = 0;
    int lost = 0, lostByClock = 0; // against others or in a level; because time was up
    int untold = 0;                // he has not seen how it ended two days later
    std::optional<DateTime> unseenEnd;

    void End(int& how, DateTime now) {
        ++how;
        if (!unseenEnd) unseenEnd = now;
    }
    void LookForUntold(DateTime now) {
        if (!unseenEnd || now - *unseenEnd < Base::TimeSpan::FromDays(2)) return;
        ++untold;
        unseenEnd.reset();
    }
};
/// Where he sees how an event has ended. Races and duels only end before his eyes.
constexpr std::pair<const char*, const char*> Ends[] = {
    {"TropicalQuestEventScreen", "islands"},      {"TropicalQuestFinishRewardWindow", "islands"},
    {"KingsCupLeaderBoardWindow", "kings cup"},   {"CashCupLeaderboardsWindow", "cash cup"},
    {"TicketsLeaderBoardWindow", "ticket fever"}, {"TournamentRatingWindow", "tournament"}};

/// He looks in before work, plays a level at noon, and some in the evening. The game stays in memory, and he says yes
/// to everything.
struct FixedHours : Calendar {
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

    FixedHours() : Calendar(std::nullopt) {
        app.random = Base::Random(static_cast<std::uint64_t>(PlayerWithFingers::Setting("SEED", 1)));
        game->progress.SetLevelNumber(70);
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
    template <class Races>
    void JudgeRace(Outcome& own) {
        const auto race = game->features.FindFeature<Races>()->ActualRace();
        ++(race->HasPlayerWon() ? own.won : race->IsDecided() ? own.lost : own.lostByClock);
    }
    void JudgePlace(const std::string& event, const Engine::Json& place, std::size_t prizes) {
        auto& own = outcomes[event];
        const bool hasPrize = place.Integer() >= 1 && place.Integer() <= std::int64_t(prizes);
        own.End(hasPrize ? own.won : own.lost, game->now());
        std::printf("%s: %s, place %d\n", game->now().ToText().c_str(), event.c_str(), int(place.Integer()));
    }
    void Judge(const std::string& name, const Engine::Json& values) {
        const std::pair<const char*, const char*> starts[] = {{"pvp_duel_start", "duel"},
                                                              {"event_lavaquest_tournament_start", "islands"},
                                                              {"event_regata_tournament_start", "regatta"},
                                                              {"event_balloon_race_tournament_start", "balloons"},
                                                              {"event_cup_input", "kings cup"},
                                                              {"event_vantorre_tournament_start", "ticket fever"},
                                                              {"event_cash_tournament_start", "tournament"}};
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
        if (name == "event_vantorre_tournament_finish" && values["vantorre_finalscore"].Integer() >= 0)
            JudgePlace("ticket fever", values["vantorre_result"],
                       TicketsTournamentEventConfig::Instance()->RewardsByPlace.size());
        if (name == "event_cash_tournament_finish") { // of one without a prize only the history tells
            const auto& place = values["cash_result"];
            place.Integer() > 3 ? void(++outcomes["tournament"].lost) : JudgePlace("tournament", place, 3);
        }
        if (name != "pvp_duel_finish") return;
        const auto& duel = *game->features.FindFeature<PvpFeature>();
        const bool isTimeOut = std::max(duel.PlayerScore(), duel.OpponentScore()) < duel.ScoreToWin();
        auto& own = outcomes["duel"];
        ++(values["duel_result"].Integer() == 1 ? own.won : isTimeOut ? own.lostByClock : own.lost);
    }
    void WaitFor(double hour) {
        game->ui.UiInput->OnSkipTap.Raise(); // his finger was here and there
        app.Pause();
        const DateTime now = app.clock.UtcNow();
        const Base::TimeSpan until = now.Date() + Base::TimeSpan::FromHours(hour) - now;
        PassDays((until < Base::TimeSpan() ? until + Base::TimeSpan::FromDays(1) : until).TotalDays());
        LookAtIslands();
        game->progress.SetLevelNumber(70);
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
        auto& duels = *game->features.FindFeature<PvpFeature>();
        if (isPlaying && duels.State() == PvpState::SearchingOpponent && !duels.IsEventTimeout()) duels.StartDuel();
        if (duels.State() == PvpState::DuelFinished) {
            const bool isLast = duels.GetFinishType(duels.HasWon()) != PvpFeature::FinishType::None;
            isLast ? duels.FinishPvp() : duels.SetNextDuel();
        }
        LookAfter(*game->features.FindFeature<RegattaFeatureController>());
        LookAfter(*game->features.FindFeature<BalloonRaceFeatureController>());
        LookAtIslands();
        if (!isPlaying) return;
        if (Save<TropicalQuestFeatureSave>().CurrentState == EventState::WaitingStart)
            game->features.FindFeature<TropicalQuestFeatureController>()->CurrentCompetition()->StartChallenge();
    }
    /// These take two hours, or less.
    void JoinShortOnes() {
        auto& tickets = *game->features.FindFeature<TicketsTournamentEventController>();
        if (tickets.State() == CupState::PreStarted) {
            tickets.ShowStartWindow();
            Play(1);
            Touch("playButton");
            for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim"); // his gift
            CloseWindows();
        }
        auto& tournaments = game->features.FindFeature<TournamentEventFeatureController>()->Tournaments;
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
            PlayLevel(
                levels % 7 != 3, [this] { FindThings(); }, difficulty); // he loses each seventh one
            LookBack();
            isBetweenLevels = i < count;
            ways += isBetweenLevels;
            game->features.TryDeactivate([this] { game->features.TryActivate([] {}); }); // on the way home
            game->CurrentHome->Enter(GameState::Match3);
            Play(3);
            GoThroughWindows();
            isBetweenLevels = false;
            JoinAll(i < count);
        }
    }
};

TEST_F(FixedHours, LeaveHimAFairChance) {
    ComeHome();
    GoThroughWindows();
    for (int day = 0; day < 30; ++day)
        for (const auto& [hour, count] : Day) {
            WaitFor(hour);
            GoThroughWindows();
            PlayOn(count);
            for (auto& [name, own] : outcomes) own.LookForUntold(game->now());
        }
    std::printf("%-13s %8s %8s %8s %13s %11s\n", "", "entered", "prize", "without", "by the clock", "never told");
    for (const auto& [name, own] : outcomes) {
        std::printf("%-13s %8d %8d %8d %13d %11d\n", name.c_str(), own.entered, own.won, own.lost, own.lostByClock,
                    own.untold);
        EXPECT_GT(own.entered, 0) << name;
        EXPECT_GT(own.won, 0) << name;
        EXPECT_LE(own.lostByClock, own.lost + own.won) << name << ": he decides it himself, or nearly";
        EXPECT_EQ(own.untold, 0) << name << ": he hears how each has ended";
    }
    const double between = 2 + double(screens) / ways; // with the victory, and what the next level is about
    std::printf("gifts %d, screens between two levels %.1f\n", gifts, between);
    for (const auto& [name, count] : windows) std::printf("  %s %d\n", name.c_str(), count);
    EXPECT_GE(gifts, 30);
    EXPECT_LE(between, 3.5);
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

/// "day" is one of his visits: each window that comes, and home in the end. The names stand in the log.
TEST_F(Calendar, Pictures) {
    constexpr int inSheet = 24;
    std::optional<Engine::PictureStrip> sheet;
    std::string last;
    int visit = 0, taken = 0;
    const auto take = [&](const std::string& name) {
        if (!sheet) sheet.emplace(inSheet);
        sheet->Add(*Look());
        std::printf("PICTURE %d: day %d, %s, %s\n", taken, visit + 1, game->now().ToText().c_str(), name.c_str());
        if (++taken % inSheet == 0) Keep(*sheet->Sheet()), sheet.reset();
    };
    watch = [&] {
        const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        const std::string name = frame ? frame->Type() : "";
        if (std::exchange(last, name) == name || !frame) return;
        Play(1.5);
        take(name);
    };
    TakePictures({{"day",
                   [&] {
                       PassDays(1);
                       Visit(visit % 3);
                       last.clear();
                       take("home");
                       ++visit;
                   }},
                  {"end", [&] {
                       if (sheet) Keep(*sheet->Sheet());
                   }}});
}

/// He joins what there is, and comes back when it has long been over.
TEST_F(Calendar, WhoIsAwayWhenTheyEndFindsThemEndedOnce) {
    for (int visit = 0; visit < 8; ++visit) {
        PassDays(8);
        Visit(2);
    }
    ExpectEachOnce(1);
    for (const auto& kind : Kinds) EXPECT_FALSE(told[kind.start].empty()) << kind.start;
}

} // namespace
