#include "app/features/FeaturesManager.h"
#include "base/Text.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Window.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "minigames/framework/Minigame.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"

#include <array>
#include <map>

using namespace Dodi;
using enum GameState;

namespace {

/// Checks each frame during the switches between states of the game. The environment variable PICTURES is a folder for
/// the frames.
struct StateSwitches : GameWithFeatures {
    Engine::Window window{app, {.width = 225, .height = 487, .hidden = true}};
    int pictures = 0;

    StateSwitches() {
        game->features.IsHighQualityActive = true; // allows switches without a cover
        game->progress.SetLevelNumber(12);         // unlocks the merge board
        ComeHome();
        AcceptAll();
        CloseWindows();
    }

    /// Finishes a craft by skipping its steps, until the switch to the home screen begins.
    void FinishCraft() {
        using enum QuonMinigames::MainPanelEvent::TypeOfEvent;
        app.drawing.isOn = false;
        for (int i = 0; i < 600 && !game->states.IsStateSwitching(); ++i) {
            auto* craft = app.scenes.Find<QuonMinigames::MinigameController>();
            for (const auto type : {ButtonGroup_Click, ButtonApply_Click, ButtonSkip_Click})
                if (craft && !game->states.IsStateSwitching()) craft->OnMainPanelEvent({.EventType = type});
            app.drawing.isOn = i % 20 == 19; // renders only every 20th frame
            Play(0.05);
        }
        app.drawing.isOn = true;
    }
    /// Returns how much of the picture has its most frequent colour, from 0 to 1. Without a room, a level or a cover it
    /// is more than half, even if buttons are shown.
    static double PlainPartOf(const Engine::Texture& picture) {
        constexpr std::size_t step = 7; // looks at every 7th pixel
        std::map<std::array<int, 3>, int> counts;
        int maxCount = 0, count = 0;
        const auto& pixels = picture.Pixels();
        for (std::size_t i = 0; i < pixels.size(); i += 4 * step, ++count)
            maxCount = std::max(maxCount, ++counts[{pixels[i], pixels[i + 1], pixels[i + 2]}]);
        return static_cast<double>(maxCount) / count;
    }
    /// Calls `begin`, which must start a switch between states, and checks each frame until the switch has ended.
    void Go(const char* name, const std::function<void()>& begin) {
        SCOPED_TRACE(name);
        begin();
        int frames = 0;
        for (int settledFrames = 0; settledFrames < 15 && frames < 600; ++frames) {
            app.RunFrame(1.0 / 60);
            const auto picture = window.Device().Read();
            EXPECT_LT(PlainPartOf(*picture), 0.5) << "the screen is empty in frame " << frames;
            if (const char* folder = std::getenv("PICTURES"))
                Engine::Files::Write(Base::Format("{0}/{1:D4}-{2}.png", folder, pictures++, name), ToPng(*picture));
            settledFrames += !game->states.IsStateSwitching();
        }
        EXPECT_GT(frames, 3);
        app.drawing.isOn = false;
        Play(3);
        CloseWindows();
        app.drawing.isOn = true;
        app.RunFrame(1.0 / 60); // the next switch begins with a picture of what the player sees
    }
    void Go(const char* name, GameState to, GameStateSwitcher::Payload payload = {}) {
        Go(name, [&] { EXPECT_TRUE(game->states.SwitchToState(to, payload)); });
        EXPECT_EQ(game->states.State(), to);
    }
};

TEST_F(StateSwitches, NeverShowAnEmptyScreen) {
    Go("home-level", Match3);
    Go("level-home", Design);
    Go("home-room", Design, std::make_shared<DesignStatePayload>(RoomType::Kitchen10));
    Go("room-home", Design);
    Go("home-craft", Quon, CraftFor(*game, *game->meta.Quests().Find("LivingRoom21.Vase")));
    Go("craft-home", [this] { FinishCraft(); });
    Go("home-board", Merge);
    Go("board-home", Design);
}

} // namespace
