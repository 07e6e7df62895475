#pragma once

#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Screen.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "merge/window/MainWindow.h"
#include "tests/TestApplication.h"
#include "tests/merge/rules/TestBoard.h"
#include "ui/RegisterUi.h"
#include "ui/frames/UiManager.h"

namespace MergeGame {

/// Fixture that shows the merge board with its screen, and plays it by touches.
struct MergeOnScreen : testing::Test, IPurchaser, Dodi::IUISoundManager, Puzzle::Match3::IFeedback {
    TestApplication app{"build/content"};
    TestHost host;
    std::string sounds;   // names of all sounds that the board has played, each followed by a space
    std::string uiSounds; // the same for sounds of windows and buttons
    std::shared_ptr<Puzzle::Match3::FeedbackTable> feedbackTable;
    MergeController& merge = Load();
    Dodi::UiManager& ui = Dodi::UiManager::Create(&merge.Camera(), *this);
    MainWindow* window = nullptr;
    bool hasFinishedTutorials = true;
    Base::Connection log = Engine::Log::Written().Subscribe([](Engine::LogKind kind, auto& text, auto& place) {
        if (kind >= Engine::LogKind::Error) ADD_FAILURE() << text << " " << place;
    });

    MergeController& Load() {
        RegisterMerge(app.content);
        RegisterWindow(app.content);
        Dodi::RegisterUi(app.content);
        Puzzle::Match3::RegisterWindows(app.content); // some windows use parts of the windows of levels
        app.content.configs.Add<Puzzle::Match3::FeedbackTable>().Add<Puzzle::Match3::HapticsConfigSO>();
        feedbackTable = app.content.Load<Puzzle::Match3::FeedbackTable>("merge/Sounds");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        return Engine::Copy(*app.content.Load<MergeController>("merge/Game"));
    }

    MergeServices Services() { return {host, *this, this, {}}; }
    void Play(const std::string& name) override { uiSounds += name + ' '; }
    void Play(std::string_view moment) override {
        sounds += std::string(moment) + ' ';
        EXPECT_TRUE(feedbackTable->moments.contains(moment)) << moment;
    }
    void Play(const Puzzle::EntityTypeId&, std::string_view) override {}
    void TryBuy(const std::string&, const PurchasePendingData&, Result result) override { result(true); }

    /// Starts the game with the board of a new player, and shows its screen.
    void OpenStartBoard(std::optional<QuestsData> quests = {}) {
        StartGameData data{ReadStartBoard()};
        data.Quests = std::move(quests);
        if (hasFinishedTutorials) {
            auto& tutorials = data.State.Tutorials.emplace();
            for (auto& flow : app.content.Load<TutorialsConfig>("merge/TutorialsConfig")->Flows)
                tutorials.Save.TutorStepInfos.push_back({flow.FlowID, true});
        }
        ASSERT_TRUE(merge.StartGame(Services(), data));
        ui.Screens->Show("MergeScreen", [this](Dodi::BaseFrame* frame) {
            window = dynamic_cast<MainWindow*>(frame);
            ASSERT_TRUE(window);
            window->SetGame(merge);
        });
        Appear();
    }

    void Appear() {
        merge.Appear();
        Play(1);
    }

    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 0.02) {
            host.now += Base::TimeSpan::FromSeconds(0.02);
            app.RunFrame(0.02);
        }
    }

    /// Converts a point of the board, in cells, to a position on the screen.
    Base::Vector2 OnScreen(Base::Vector2 cell) {
        return merge.View().Object().GetScene()->scenes.Find<Engine::Camera>()->WorldToScreen(cell).XY();
    }
    /// Drags a finger between two points of the board, in cells.
    void Drag(Base::Vector2 from, Base::Vector2 to, double seconds = 0.2) {
        app.input.BeginTouch(1, OnScreen(from));
        Play(0.02);
        for (double time = 0; time < seconds; time += 0.02) {
            app.input.MoveTouch(1, OnScreen(Base::Mix(from, to, static_cast<float>((time + 0.02) / seconds))));
            Play(0.02);
        }
        app.input.EndTouch(1, OnScreen(to));
        Play(0.02);
    }
    /// Touches a pixel of the screen.
    void Press(Base::Vector2 pixel) {
        app.input.BeginTouch(1, pixel);
        Play(0.02);
        app.input.EndTouch(1, pixel);
        Play(0.02);
    }
    /// Touches a cell.
    void Tap(Base::Vector2 cell) { Press(OnScreen(cell)); }
};

} // namespace MergeGame
