/*
 * Plays the merge board from the first visit until no tutorial flow remains, once for each pair of
 * player kind and event. The constructor sets the clock, seed and level and enters the board. Each
 * step of the test then learns the current lesson, closes a window or plays on, in that order of
 * priority. The texts gathered in lessons decide whether a lesson is new, and Fingers reads them
 * before it taps an accelerator. The errors caught from the log are judged at the end.
 */
#include "base/Find.h"
#include "developer/Fingers.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"
#include "features/merge/MergeFeatureConfig.h"
#include "features/merge/MergePackages.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "merge/window/QuestPanel.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/PlayerWithFingers.h"
#include "tests/merge/rules/BoardPlayer.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <set>

using namespace Dodi;
using namespace MergeGame;
using Base::Vector2;
using Engine::Hand;

namespace {

/// Player who visits the merge board for the first time. They follow the tutorials' hand, and do what they like in
/// between, all by touches.
struct MergeNewcomer : PlayerWithFingers, testing::WithParamInterface<std::tuple<const char*, const char*>> {
    /// True for a player who touches covered parts of the screen, and taps too early and twice.
    const bool isHasty = std::string_view(std::get<0>(GetParam())) == "Hasty";
    std::set<std::string> lessons; // texts of the tutorials that were shown
    std::vector<std::string> errors;
    // Subscribed before the constructor's body runs, so errors while the board opens count too.
    // Declared after errors, it is destroyed first, and the callback cannot reach a dead vector.
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind kind, auto& text, auto& place) {
            if (kind >= Engine::LogKind::Error) errors.push_back(text + " " + place);
        });

    MergeNewcomer() : PlayerWithFingers({"MergeFeatureConfig"}) {
        const std::string id = std::get<1>(GetParam());
        // The parameter must name an event of the config, since the result is dereferenced at
        // once.
        const auto& event = *Base::FindBy(MergeFeatureConfig::Instance()->Data.EventsConfigs, id, &EventConfig::Id);
        SetClock(event.StartDate + Base::TimeSpan::FromHours(12));
        MainConfigOf(event.MergeMainConfig)->Seed = Setting("SEED", 1);
        game->progress.SetLevelNumber(10);
        ComeHome();
        // Taps once a second, at most 20 times. A constructor cannot use ASSERT, so the test
        // itself checks that the board has opened.
        for (int i = 0; i < 20 && !Board(); ++i) TouchAt(app.screen.Size() / 2.0f), Play(1);
    }
    // Null without a board scene, and also while its game has not started. Lesson() passes the
    // null on; PlaceOf() and the other callers rely on a started game.
    MergeController* Board() {
        auto* const board = app.scenes.Find<MergeController>();
        return board && board->GameStarted() ? board : nullptr;
    }
    const TutorialStep* Lesson() { return Board() ? Board()->Tutorials().CurrentStep() : nullptr; }
    Vector2 PlaceOf(Vector2 cell) {
        return Board()->Camera().WorldToScreen(Board()->View().Object().LocalToWorld({cell.x, cell.y, 0})).XY();
    }

    // --- touches

    struct Fingers final : BoardPlayer {
        Fingers(MergeNewcomer& player, MergeController& game)
            : BoardPlayer(game.Board(), game.Control(), game.Hints(), game.Stack(), game.Quests()), player(player) {}

        void Drag(Vector2 from, Vector2 to) override {
            // Both places are computed when the lambda is made, before the finger moves, so the
            // swipe keeps its ends even if the view shifts.
            player.RunRoutine([from = player.PlaceOf(from), to = player.PlaceOf(to)] { return Hand::Swipe(from, to); });
        }
        void Tap(ObjectLogic& item) override {
            if (item.Get<RechargeAcceleratorAddon>() && !player.lessons.contains("merge_tutor_accelerator"))
                return; // accelerators were not explained yet
            const Vector2 place = player.PlaceOf(item.Cell->Center());
            // An item that is not selected takes two touches, the first to select it. For one that
            // is selected already, the second touch is enough.
            if (control.SelectedObject() != &item) player.TouchAt(place);
            player.TouchAt(place);
        }
        void TapStack() override { player.PressPart("Stack"); }
        // False without a panel or a button for this chain. True means that the button was
        // pressed, not that the quest was completed.
        bool HandIn(const std::string& chain) override {
            const auto* panel = player.app.scenes.Find<QuestPanel>();
            const auto* button = panel ? panel->ButtonToComplete(chain) : nullptr;
            if (!button) return false;
            player.Press(*button);
            return true;
        }
        void ThrowAway(ObjectLogic& item) override {
            // The item is touched before Delete is pressed, as the press itself names no item.
            player.TouchAt(player.PlaceOf(item.Cell->Center()));
            player.PressPart("Delete");
        }
        MergeNewcomer& player;
    };
    void PressPart(const char* name) {
        if (const auto* part = game->ui.FindActiveFrame("MergeScreen")->Object().FindDescendant(name)) Press(*part);
    }

    // --- tutorials

    bool IsCovered(Vector2 pixel) {
        const auto* lesson = game->ui.FindActiveFrame("MergeTutorial");
        const auto* fade = lesson ? lesson->Object().GetBelow<Puzzle::Match3::FadePresenter>() : nullptr;
        if (!fade || !fade->IsLive()) return false;
        // The fade works in its own coordinates, so the pixel is converted with the camera of the
        // canvas above it. A point that cannot be converted, or where IsAt() says no, counts as
        // uncovered.
        const auto place =
            fade->Object().Rectangle()->ScreenToLocal(pixel, fade->Object().GetAbove<Engine::Canvas>()->GetCamera());
        return place && fade->IsAt(*place);
    }
    /// Touches covered points of the whole screen, twice each. The board must not change; only a tutorial that waits
    /// for any touch may end.
    void TouchCoveredPoints() {
        std::vector<std::string> changes;
        BoardLogic& board = Board()->Board();
        // Ends the subscriptions on return, before the vector that their callbacks write to is
        // destroyed.
        Base::Connections watching;
        watching += board.Removed.Subscribe([&](auto&, auto&) { changes.push_back("gone"); });
        watching += board.Spawned.Subscribe([&](auto&, auto&) { changes.push_back("new"); });
        watching += board.Happened.Subscribe([&](EventType event, auto&&...) {
            if (event == EventType::ItemsMerged) changes.push_back("merged");
        });
        const int passed = Board()->Quests().PassedQuestsCount();
        int touched = 0;
        // Kept for the messages below, since Lesson() may be null or another step once a touch has
        // ended this one.
        const TutorialStep* const lesson = Lesson();
        for (int i = 1; i < 20 && Lesson() == lesson; ++i) {
            // Scatters 19 points: i = 1 gives 7/20 of the width and 1/20 of the height, i = 2
            // gives 14/20 and 2/20, i = 3 gives 1/20 and 3/20. As 7 and 20 share no factor, no
            // column repeats.
            const Vector2 place(app.screen.Size().x * float(i * 7 % 20) / 20, app.screen.Size().y * float(i) / 20);
            // Cover is tested again before the second tap, because the first may have ended the
            // lesson and freed the board below.
            for (int tap = 0; tap < 2 && IsCovered(place); ++tap, ++touched) TouchAt(place);
        }
        // Without a single covered point the checks below would pass without having tested a
        // thing.
        EXPECT_GT(touched, 0) << lesson->Text;
        EXPECT_THAT(changes, testing::IsEmpty()) << lesson->Text;
        EXPECT_EQ(Board()->Quests().PassedQuestsCount(), passed) << lesson->Text;
        EXPECT_EQ(game->states.State(), GameState::Merge) << lesson->Text;
    }
    /// The player has to merge the two items from the letterbox. The speech bubble must not cover them.
    void CheckThatPairIsVisible(const TutorialStep& lesson) {
        Play(1); // until the bubble stands still
        const auto& frame = game->ui.FindActiveFrame("MergeTutorial")->Object();
        const Engine::RectTransform& bubble = *frame.GetBelow<Puzzle::Match3::TutorialBubble>()->Object().Rectangle();
        const auto [from, to] = Board()->Tutorials().FindPair(lesson.HandObject, lesson.OutCells, lesson.InCells);
        // A failure leaves this method alone; Learn() still follows the hand afterwards.
        ASSERT_TRUE(from && to);
        for (const ObjectLogic* item : {from, to}) {
            EXPECT_FALSE(item->Cell->ChildBlocker) << lesson.Text;
            const Vector2 pixel = PlaceOf(item->Cell->Center());
            const auto place = bubble.ScreenToLocal(pixel, frame.GetAbove<Engine::Canvas>()->GetCamera());
            // A pixel without a place on the bubble's plane counts as not covered.
            EXPECT_FALSE(place && bubble.OwnRect().Contains(*place)) << lesson.Text;
        }
    }
    // The checks run when a text is met for the first time. A hasty player does nothing else on
    // that pass, and follows the hand if the same step is still there on the next one.
    void Learn(const TutorialStep& lesson) {
        if (lessons.insert(lesson.Text).second) {
            if (isTracing) std::printf("%.0f s: %s\n", app.clock.Now(), lesson.Text.c_str());
            if (isHasty) return TouchCoveredPoints();
            if (lesson.Look.Hand == TutorialHandAnimationType::Move) CheckThatPairIsVisible(lesson);
        }
        // First tells whether the lesson has a hand at all, then whether following it worked. If
        // either fails, a touch in the middle of the screen moves the lesson on.
        bool isShown = lesson.Look.Hand != TutorialHandAnimationType::None;
        if (isShown)
            RunRoutine([&]() -> Engine::Routine { isShown = (co_await FollowTutorialHand()).value_or(false); });
        if (!isShown) TouchAt(app.screen.Size() / 2.0f);
    }

    // --- between two tutorials

    bool CloseShownWindow() {
        // A popup goes before a window. The result tells the test whether this step was used up.
        const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        if (!frame) return false;
        if (isTracing) std::printf("%.0f s: %s\n", app.clock.Now(), frame->Type().c_str());
        if (const auto* cross = frame->Object().FindDescendant("closeButton"))
            Press(*cross);
        else
            TouchAt(app.screen.Size() / 2.0f);
        Play(1);
        return true;
    }
    void PlayBoard() {
        // Act() returns false when it found nothing to do; 0.2 days are 4.8 hours on the clock.
        if (!Fingers(*this, *Board()).Act()) PassDays(0.2); // until energy has come back
    }
    /// Taps the letterbox, and merges nothing.
    void Collect() {
        if (const ObjectLogic* letterbox = Board()->Tutorials().FindToTap(ObjectType::DefaultObject1Mail))
            TouchAt(PlaceOf(letterbox->Cell->Center()));
        if (Board()->Board().Energy.Amount() == 0) PassDays(0.2);
    }
};

TEST_P(MergeNewcomer, CompletesAllTutorials) {
    ASSERT_TRUE(Board());
    const auto& flows = app.content.Load<TutorialsConfig>("merge/TutorialsConfig")->Flows;
    const auto countRemaining = [&] {
        return std::ranges::count_if(flows,
                                     [&](auto& flow) { return !Board()->Tutorials().IsTutorialComplete(flow.FlowID); });
    };
    // The limit ends a run in which a tutorial is stuck, and the count below then reports it.
    // While several flows remain the board is played normally; with the last one the player just
    // collects.
    for (int step = 0; step < 1500 && countRemaining() > 0; ++step) {
        Play(0.3);
        if (const TutorialStep* const lesson = Lesson())
            Learn(*lesson);
        else if (!CloseShownWindow())
            countRemaining() > 1 ? PlayBoard() : Collect();
    }
    std::set<std::string> all;
    for (auto& flow : flows)
        for (auto& step : flow.Steps)
            if (!step.Text.empty()) all.insert(step.Text);
    // Compared as sets: each text of the config must have been shown, in whatever order, and no
    // other.
    EXPECT_EQ(lessons, all);
    EXPECT_EQ(countRemaining(), 0);
    EXPECT_THAT(errors, testing::IsEmpty());
}

// One event of each theme can be a player's first one.
INSTANTIATE_TEST_SUITE_P(Who, MergeNewcomer,
                         testing::Combine(testing::Values("Careful", "Hasty"),
                                          testing::Values("Garden12", "Lanterns13")),
                         [](auto& info) {
                             // Test names may hold only letters, digits and underscores, so the
                             // parts are joined as in CarefulAtGarden12.
                             return std::string(std::get<0>(info.param)) + "At" + std::get<1>(info.param);
                         });

} // namespace
