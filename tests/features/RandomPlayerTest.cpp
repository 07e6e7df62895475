#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "developer/Fingers.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <array>
#include <cstdlib>

using namespace Dodi;

namespace {

/// Player who presses everything at random, while the game is killed now and then. Environment variables: SEED and
/// STEPS change the course and length of the game. TRACE prints what the player does, up to the first fault, and
/// PICTURE is a file for a picture of that moment.
struct RandomPlayer : PlayerWithFingers {
    std::vector<std::string> faults;
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind kind, const std::string& text, auto& where) {
            if (kind >= Engine::LogKind::Error && text.find("Privacy Policy settings") == text.npos)
                faults.push_back(text + " " + where);
        });

    std::map<std::string, int> stepsAt;            // by state of the game
    using Belongings = std::array<std::size_t, 4>; // number of the next level, completed quests, stars, coins
    Belongings formatted{};                        // when the last save was formatted
    Belongings saved{};                            // the content of the last save that was written
    Base::Connections saving;

    RandomPlayer() { WatchSaves(); }

    Belongings CurrentBelongings() const {
        return {std::size_t(game->progress.GetMainBranchLevelNumber()), game->meta.Quests().Completed().size(),
                std::size_t(game->currencies.GetSoftCurrency()), std::size_t(game->currencies.GetHardCurrency())};
    }
    void WatchSaves() {
        saving.Clear();
        saving += game->storage.Formatting.Subscribe([this] { formatted = CurrentBelongings(); });
        saving += game->storage.StorageSaved.Subscribe([this](auto&) { saved = formatted; });
    }
    /// Kills the game. After the new start, the level and the number of quests must be those of the last save, and
    /// stars and coins at least as many.
    void KillGame() {
        if (isTracing) std::puts("  killed");
        const Belongings before = saved;
        auto earlierFaults = std::exchange(faults, {});
        Kill();
        // Expected after a kill
        std::erase_if(faults, [](auto& fault) { return fault.find("A Completion was destroyed") != fault.npos; });
        faults.insert(faults.begin(), earlierFaults.begin(), earlierFaults.end());
        const Belongings now = CurrentBelongings();
        for (std::size_t i = 0; i < now.size(); ++i)
            if (now[i] < before[i] || (i < 2 && now[i] != before[i]))
                faults.push_back("a kill changes level, quests, stars and coins from " +
                                 testing::PrintToString(before) + " to " + testing::PrintToString(now));
        WatchSaves();
    }

    void Step() {
        ++stepsAt[std::string(Base::NameOf(game->states.State()))];
        if (Roll(150) == 0) return KillGame();
        auto* const session = dynamic_cast<Puzzle::Match3::Match3GameSession*>(game->levels.CurrentGame());
        const bool isCovered = game->ui.Windows->Served() || game->ui.Popups->Served();
        if (session && session->GetGame() && !isCovered && Roll(4) != 0)
            RunRoutine([this] { return ::PlayLevel(*game, random, 8); });
        else if (Roll(game->states.State() == GameState::Quon ? 2 : 8) == 0)
            SwipeRandomly();
        else
            PressRandomButton();
        if (Roll(100) == 0) PassDays(0.01 * Roll(200));
        Play(0.1 * (1 + Roll(8)));
    }
};

TEST_F(RandomPlayer, CausesNoErrors) {
    const char* const picture = std::getenv("PICTURE");
    std::optional<Engine::Window> window;
    if (picture) window.emplace(app, Engine::WindowSettings{.hidden = true});
    app.drawing.isOn = false;
    game->progress.SetLevelNumber(1 + Roll(100));
    game->currencies.AddSoftCurrency(Roll(20));
    ComeHome();
    AcceptAll();
    faults.clear(); // errors so far come from ComeHome(), which leaves home while windows are shown there
    const BaseFrame* lastWindow = nullptr;
    int stepsAtWindow = 0;
    for (int step = Setting("STEPS", 150); step > 0; --step) {
        if (app.IsQuitting()) break;
        Step();
        if (isTracing && !faults.empty()) break;
        const auto* frame = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        stepsAtWindow = frame && frame == lastWindow ? stepsAtWindow + 1 : 0;
        lastWindow = frame;
        if (stepsAtWindow > 80) {
            faults.push_back(frame->Type() + " does not close");
            break;
        }
    }
    for (auto& [state, steps] : stepsAt) std::printf("%s %d  ", state.c_str(), steps);
    std::printf("%s\n", testing::PrintToString(CurrentBelongings()).c_str());
    if (picture) {
        app.drawing.isOn = true;
        Play(0.05);
        Engine::Files::Write(picture, Engine::ToPng(*window->Device().Read()));
    }
    EXPECT_THAT(faults, testing::IsEmpty());
}

} // namespace
