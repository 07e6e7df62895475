#include "app/economy/LivesManager.h"
#include "base/Text.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>

using namespace Dodi;

namespace {

/// A new player who plays levels and spends their stars on the room. Environment variables: QUESTS is the number of
/// quests to complete (the first room has 14). PICTURES is a folder for pictures, one of each screen, each level and of
/// the room after each quest; SIZE is the size of the device. With LEVELS the player plays until they have won that
/// many levels, and the test prints how often each was lost. With HASTY the player also touches the screen before
/// anything is ready. Places where the player was stuck are printed, too.
struct Newcomer : PlayerWithFingers {
    const char* const folder = std::getenv("PICTURES");
    std::optional<Engine::Window> window;
    std::set<std::string> seen;
    int level = 1; // the last level that the player has begun

    Newcomer() {
        if (folder) window.emplace(app, HiddenWindow());
        app.drawing.isOn = false;
        game->storage.Delete();
        isNewcomer = true;
        Open();
    }

    int CompletedQuests() const {
        constexpr int firstRoom = 14;
        return int(game->meta.Quests().Completed().size()) + (game->meta.CurrentRoomIndex() > 0 ? firstRoom : 0);
    }

    std::string DescribePlace() const {
        std::string place(Base::NameOf(game->states.State()));
        for (auto* manager : {&game->ui.Windows, &game->ui.Popups, &game->ui.Tutorials})
            if (const auto* frame = (*manager)->Served()) place += "-" + frame->Type();
        return place;
    }

    /// Touches the last place several times, and now and then a random one.
    void TouchInHaste() {
        const Base::Vector2 lastPoint = app.input.PointerPosition();
        for (int touches = Roll(5); touches > 0; --touches) {
            TouchAt(Roll(5) == 0 ? RandomPoint() : lastPoint);
            Play(0.05 * Roll(4));
        }
    }

    void PhotographProgress() {
        std::string name = DescribePlace();
        const int next = game->progress.GetMainBranchLevelNumber();
        if (game->states.State() != GameState::Match3) level = next;
        if (name == "Match3") name += next > level ? "Won" : std::to_string(level);
        if (name == "Design") name += std::to_string(CompletedQuests());
        if (folder && !seen.contains(name)) Play(2.5); // until all animations have ended
        Photograph(name);
    }

    /// Saves a picture, only one for each name.
    void Photograph(const std::string& name) {
        if (!folder || !seen.insert(name).second) return;
        app.drawing.isOn = true;
        Play(0.05);
        Engine::Files::Write(Base::Format("{0}/{1:D3}-{2}.png", folder, seen.size(), name),
                             Engine::ToPng(*window->Device().Read()));
        app.drawing.isOn = false;
    }
};

TEST_F(Newcomer, RenovatesTheFirstRoom) {
    const int wantedLevels = Setting("LEVELS", 0), wantedQuests = wantedLevels > 0 ? 0 : Setting("QUESTS", 2);
    // Without a network, the player can't buy moves
    if (wantedLevels > 0) app.web.SetReachability(Engine::Reachability::None);
    const bool isHasty = Setting("HASTY", 0);
    double firstMinutes = 0;
    std::string lastState;
    int idleSteps = 0;                      // steps without any change
    std::map<std::string, int> longestIdle; // most steps without any change, by place
    std::map<int, int> losses;
    const auto listening = game->match3.OnMatch3LevelEnd.Subscribe([&](bool isWon) {
        if (!isWon) ++losses[game->progress.GetMainBranchLevelNumber()];
    });
    const auto isUnfinished = [&] {
        return CompletedQuests() < wantedQuests || game->progress.GetMainBranchLevelNumber() <= wantedLevels;
    };
    for (int step = 0; step < 400 * std::max(wantedQuests, wantedLevels) && isUnfinished(); ++step) {
        PhotographProgress();
        const std::string state =
            Base::Format("{0} {1} {2}", DescribePlace(), CompletedQuests(), game->progress.GetMainBranchLevelNumber());
        idleSteps = std::exchange(lastState, state) == state ? idleSteps + 1 : 0;
        if (game->states.State() != GameState::Match3 || game->ui.Windows->Served())
            longestIdle[state] = std::max(longestIdle[state], idleSteps);
        if (idleSteps > 8 && idleSteps % 4 == 0 && longestIdle.contains(state))
            Photograph(Base::Format("{0} after {1} steps", state, idleSteps));
        if (isHasty) TouchInHaste();
        if (wantedLevels > 0 && game->lives.CurrentLivesCount() == 0) {
            std::printf("no lives at level %d after %.1f minutes\n", game->progress.GetMainBranchLevelNumber(),
                        app.clock.UnscaledNow() / 60);
            PassDays(0.1); // the player waits until there are lives again
        }
        Renovate();
        if (firstMinutes == 0 && CompletedQuests() > 0) firstMinutes = app.clock.UnscaledNow() / 60;
    }
    std::printf("%d quests, the first after %.1f minutes, %d levels, %.1f minutes, %lld frames\n", CompletedQuests(),
                firstMinutes, game->progress.GetMainBranchLevelNumber() - 1, app.clock.UnscaledNow() / 60,
                static_cast<long long>(app.clock.FrameNumber()));
    for (auto& [number, times] : losses) std::printf("level %d: lost %d times\n", number, times);
    for (auto& [place, steps] : longestIdle)
        if (steps > 8) std::printf("%d steps at %s\n", steps, place.c_str());
    EXPECT_FALSE(isUnfinished()) << "the player has got stuck, see the places printed above";
    EXPECT_LT(firstMinutes, 2) << "the first quest must be done within two minutes";
}

} // namespace
