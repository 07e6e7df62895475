/*
 * Simulates days of play by touches and measures how many windows come between a player and his
 * next level. Step is the engine: it looks at the state of the game, does one thing and lets half
 * a second pass; WinLevel and GoHome repeat it until their goal or a step limit is reached. Window
 * names flow into Count, which adds them up only while isBetween is true; the first test sets this
 * flag after a level and Step clears it at the next one. Hasty reuses all this, but touches close
 * buttons at once and notes which frames stay.
 */
#include "app/economy/LivesManager.h"
#include "developer/Fingers.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/window/Screen.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "meta/screens/MetaButtons.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/PriceButton.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using namespace Puzzle::Match3;
using Engine::Hand;

namespace {

/// He plays before work and in the evening, by touches. He presses what is large, takes part in whatever that leads to,
/// and buys nothing.
struct Commuter : PlayerWithFingers {
    struct Visit {
        double hour;
        int levels;
    };
    // Two levels in the morning and four in the evening leave 1 + 3 = 4 gaps a day, as the gap
    // between two visits does not count.
    static constexpr Visit Day[] = {{8, 2}, {21, 4}};

    std::map<std::string, int> windows; // between two levels
    // Ids of level windows that were counted already. LookAtLevel finds the same window again in
    // each step while it exists.
    std::set<std::int32_t> seen;        // of levels
    Base::Connections watching;
    // The field ways is the number of gaps between two levels of one visit, by which screens is
    // divided.
    int levels = 0, ways = 0, screens = 0;
    std::map<std::string, int> tries; // by the window, since the last level
    bool isBetween = false;
    // The session that was won last. It can stay the current game for some steps, and must not be
    // won twice.
    Engine::Ref<Match3GameSession> won;

    Commuter() : PlayerWithFingers({}, std::nullopt) {
        app.drawing.isOn = false;
        SetClock(Base::DateTime(2026, 5, 28, 8));
        game->progress.SetLevelNumber(70);
        for (int i = 0; i < 3; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().front()); // no newcomer
        for (auto* layer : {&game->ui.Windows, &game->ui.Popups})
            watching += (*layer)->OnFrameShowed.Subscribe([this](const std::string& name) { Count(name); });
        ComeHome();
    }
    void Count(const std::string& name) {
        if (tells) std::printf("  %s %s\n", game->now().ToText().c_str(), name.c_str());
        // Windows outside a gap are printed at most, and these two names are never counted.
        if (!isBetween || name == "PurchaseActivityScreen" || name == "BlockInputWindow") return;
        ++windows[name];
        ++screens;
    }
    /// Those of levels are no frames.
    void LookAtLevel() {
        for (auto* window : app.scenes.FindAll<UIWindowControlBase>())
            if (seen.insert(window->Id()).second) Count(window->Object().Name());
    }
    // Popups are asked before windows, so a popup over a window gives the name. Without either, it
    // is the state of the game. Answer counts its tries under this name.
    std::string Place() const {
        for (auto* layer : {&game->ui.Popups, &game->ui.Windows})
            if (const auto* frame = (*layer)->Served()) return frame->Type();
        return std::string(Base::NameOf(game->states.State()));
    }
    /// The largest button that he sees, or the one of this name.
    bool PressButton(std::string_view name = {}) {
        const Engine::SceneObject* best = nullptr;
        float size = 0;
        for (const auto* button : app.scenes.FindAll<Engine::Button>()) {
            const Engine::SceneObject& object = button->Object();
            const auto at = Hand::PlaceOf(object);
            // This matters only without a name: the largest button must belong to what lies on
            // top, not to the screen behind. A search by name finds such buttons, too.
            const bool isBehind = object.Name() == "Dim" || PathOf(object).starts_with("Ui/Screens");
            if (!at || !Hand::Reaches(object, *at) || (name.empty() ? isBehind : object.Name() != name)) continue;
            // A button is left out if a price is on it, below it or above it in the hierarchy, so
            // that he never buys by accident.
            if (object.GetBelow<PriceButton>() || object.GetAbove<PriceButton>()) continue;
            const Base::Vector2 own = object.Rectangle()->Size();
            if (own.x * own.y > size) size = own.x * own.y, best = &object;
        }
        if (best) Press(*best);
        return best;
    }
    /// What does not help the first time may the second; then he looks for a way out.
    void Answer() {
        // Tries at one place go round in sixes: twice the largest button, twice the cross, once
        // the middle of the screen, once back. The seventh try is like the first. A try counts
        // even if there was nothing to press.
        switch (tries[Place()]++ % 6) {
        case 0:
        case 1: return void(PressButton() || PressButton("closeButton"));
        case 2:
        case 3: return void(PressButton("closeButton"));
        case 4: return TouchAt(app.screen.Size() / 2.0f);
        default: PressBack();
        }
    }
    bool IsAtHome() const {
        return game->CurrentHome && IsFreeAtHome(*game) && !game->CurrentHome->IsRewardsChainShowing();
    }
    /// One thing that he does, and a moment to look at what comes of it.
    void Step() {
        // This comes before the level is won below, so that windows shown on the way into the
        // level still belong to the gap.
        LookAtLevel();
        auto* session = dynamic_cast<Match3GameSession*>(game->levels.CurrentGame());
        const bool isCovered = game->ui.Windows->Served() || game->ui.Popups->Served();
        if (game->states.IsStateSwitching()) return Play(0.5);
        // The order of the cases matters: nothing is pressed during a switch of states, and a
        // level is won only when no frame covers it. If no case applies, only time passes.
        if (session && session != won.Get() && session->IsPlayersTurn() && !isCovered) {
            isBetween = false;
            won = session;
            ++levels;
            tries.clear();
            session->Action(std::make_shared<ChangeGameStateCommand>(true));
        } else if (IsHandShown()) {
            Do([]() -> Engine::Routine { co_await FollowTutorialHand(); });
        } else if (game->states.State() == GameState::Merge) {
            game->states.SwitchToState(GameState::Design); // it is another game
        } else if (isCovered || game->states.State() == GameState::Match3) {
            Answer();
        }
        Play(0.5);
    }
    void GoHome() {
        for (int step = 0; step < 200 && !IsAtHome(); ++step) Step();
        EXPECT_TRUE(IsAtHome()) << Place();
    }
    void ComeBackAt(double hour) {
        app.Pause();
        const Base::DateTime now = app.clock.UtcNow();
        const Base::TimeSpan until = now.Date() + Base::TimeSpan::FromHours(hour) - now;
        // An hour that has passed today means tomorrow. At 21:30, the visit at 8 is -13.5 hours
        // away, plus 24 makes 10.5 hours.
        PassDays((until < Base::TimeSpan() ? until + Base::TimeSpan::FromDays(1) : until).TotalDays());
        app.Resume();
        game->lives.RefillLivesCount();
        GoHome();
    }
    void WinLevel() {
        const int before = levels;
        for (int step = 0; step < 300 && levels == before; ++step) {
            if (IsAtHome()) Press(game->CurrentHome->Screen()->LevelButton().Object());
            Step();
        }
        // A failed assertion leaves only this method, so the test must ask HasFatalFailure itself.
        ASSERT_GT(levels, before) << Place();
    }
};

TEST_F(Commuter, IsNotKeptFromHisLevels) {
    for (int day = 0; day < Setting("DAYS", 2); ++day)
        for (const auto& [hour, count] : Day) {
            ComeBackAt(hour);
            for (int level = 0; level < count; ++level) {
                WinLevel();
                if (HasFatalFailure()) return;
                // False after the last level of a visit, so the windows on the way home are not
                // counted.
                isBetween = level + 1 < count;
                ways += isBetween;
            }
            GoHome();
        }
    std::printf("%d levels, %.1f screens between two\n", levels, double(screens) / ways);
    for (const auto& [name, count] : windows) std::printf("  %s %d\n", name.c_str(), count);
    // Two days have 8 gaps, so at most 28 screens may appear.
    EXPECT_LE(screens, 3.5 * ways);
}

/// He has no time, and presses the cross the moment a window has opened.
struct Hasty : Commuter {
    std::set<std::string> closed, stuck;

    BaseFrame* TopFrame() const {
        auto* popup = game->ui.Popups->Served();
        return popup ? popup : game->ui.Windows->Served();
    }
    void CloseAll() {
        for (int step = 0; step < 60 && !IsAtHome(); ++step) {
            // Waits up to a second for a frame, in steps of 0.05 seconds, to touch it soon after
            // it appears.
            for (int look = 0; look < 20 && !TopFrame(); ++look) Play(0.05);
            const BaseFrame* frame = TopFrame();
            if (!frame) continue;
            const auto* cross = frame->Object().FindDescendant("closeButton");
            const auto at = cross && cross->IsLive() ? Hand::PlaceOf(*cross) : std::nullopt;
            if (!at) {
                Step();
                continue;
            }
            // The name is copied before the touch, as the frame may be gone afterwards. Then only
            // its address is compared.
            const std::string name = frame->Type();
            TouchAt(*at);
            Play(1);
            (TopFrame() == frame ? stuck : closed).insert(name);
            if (TopFrame() == frame) Step();
        }
    }
    void LookAtEvents() {
        // Names are collected first, so that the loop needs no widget to outlive the windows that
        // it opens.
        std::vector<std::string> buttons;
        for (const auto* widget : game->CurrentHome->Screen()->Object().GetAllBelow<EventWidgetController>())
            buttons.push_back(widget->Object().Name());
        for (const std::string& button : buttons) {
            TryTouch(button);
            CloseAll();
        }
    }
};

TEST_F(Hasty, ClosesEachWindowWithinASecond) {
    for (int day = 0; day < Setting("DAYS", 7); ++day) {
        ComeBackAt(8);
        WinLevel(); // he takes part in what that leads to
        GoHome();
        LookAtEvents();
        ComeBackAt(21);
        LookAtEvents();
    }
    std::printf("closed: %s\n", testing::PrintToString(closed).c_str());
    // Without enough different windows, an empty set of stuck ones would prove little.
    EXPECT_GT(closed.size(), 10u);
    EXPECT_THAT(stuck, testing::IsEmpty());
}

} // namespace
