/*
 * Saves the screen as JPEG files in the data folder, either one picture of the current frame or a
 * series with one for each readable level of a chain. For a series, a component on its own scene
 * object runs a routine that launches a level, waits until its board has arrived, takes the
 * picture and goes on to the next level. Both ways end in the same function, which shrinks screens
 * that are too tall and logs a failure instead of reporting it to the caller.
 */
#include "match3/editor/LevelPictures.h"

#include "base/DateTime.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "match3/editor/LevelEditor.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/screen/session/Match3GameSession.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Engine::App;

namespace {

constexpr int MaxHeight = 720; // of a picture, in pixels

/// Returns a smaller picture. Each pixel is the mean of those that it replaces.
std::shared_ptr<Engine::Texture> Shrink(const Engine::Texture& picture) {
    // The caller passes only pictures taller than `MaxHeight`, so the step is above 1. A screen of
    // 2560 x 1440 has step 2 and becomes 1280 x 720, each pixel being the mean of 2 x 2 others.
    const float step = float(picture.height) / MaxHeight;
    const auto small =
        std::make_shared<Engine::Texture>(static_cast<int>(std::ceil(float(picture.width) / step)), MaxHeight);
    // The end is exclusive and rounded up, while the start is rounded down, so a source pixel on
    // an edge counts for both neighbours. With step 1.5, rows 0 and 1 make row 0, and rows 1 and 2
    // make row 1. The minimum keeps the last column inside the picture, since the width was
    // rounded up too.
    const auto sourceEnd = [step](int pixel, int size) {
        return std::min(int(std::ceil(float(pixel + 1) * step)), size);
    };
    for (int y = 0; y < small->height; ++y)
        for (int x = 0; x < small->width; ++x) {
            Base::Color sum = Base::Color::Clear;
            float count = 0;
            for (int fromY = int(float(y) * step); fromY < sourceEnd(y, picture.height); ++fromY)
                for (int fromX = int(float(x) * step); fromX < sourceEnd(x, picture.width); ++fromX, ++count)
                    sum = sum + picture.Pixel(fromX, fromY);
            if (count > 0) small->SetPixel(x, y, sum * (1 / count));
        }
    return small;
}

void SavePicture(const std::string& name) {
    const auto* device = App().drawing.Device();
    if (!device) return Engine::Log::Error("No picture of the level: there is no graphics device");
    const std::string path = App().settings.dataFolder + "/" + name + ".jpg";
    // Both callers wait for the end of a frame first, so that the device holds a finished picture
    // here.
    const auto screen = device->Read();
    const auto picture = screen->height > MaxHeight ? Shrink(*screen) : screen;
    if (Engine::Files::Write(path, ToJpeg(*picture)) == Engine::FileResult::Done)
        Engine::Log::Message("Screen saved at " + path);
    else
        Engine::Log::Error(path + " cannot be written");
}

/// Waits until the board has moved onto the screen.
Engine::Routine WaitForBoard(const Board& board) {
    bool hasArrived = false;
    // An arrival before this line goes unnoticed and the routine would wait on, so call this right
    // after the launch.
    const Base::Connection arrival =
        board.GetComponent<IPreGameAnimationBoardComponent>()->AnimationEnded.Subscribe([&] { hasArrived = true; });
    co_await Engine::Until([&] { return hasArrived; });
}

/// Has an object of its own, since each level ends the previous session.
class LevelsPicturesProcessController final : public Engine::Component {
public:
    void Run(IMatch3SessionsController& controller, std::vector<Level> levels, std::function<void()> done) {
        Engine::Log::Message("Run");
        StartRoutine(TakePictures(&controller, std::move(levels), std::move(done)));
    }

private:
    Engine::Routine TakePictures(IMatch3SessionsController* controller, std::vector<Level> levels,
                                 std::function<void()> done) {
        // The list is a parameter by value and lives in the routine's frame. A reference to the
        // caller's list could dangle during the waits below.
        for (const Level& level : levels) {
            const auto data = std::make_shared<Match3GameSessionData>(level.Uid(), true);
            data->SessionArgs().customLevelData = TryRead(level);
            if (!data->SessionArgs().customLevelData) continue; // a damaged level does not stop the others
            controller->LaunchGame(data);
            co_await WaitForBoard(App().scenes.Find<Match3GameSession>()->GetGame()->Board());
            for (int frame = 0; frame < 2; ++frame) co_await Engine::EndOfFrame(); // a bank appears a little later
            SavePicture("LevelsPictures/" + NameOfLevel(level.Uid()));
        }
        Engine::Log::Message("Levels pictures saved at " + App().settings.dataFolder + "/LevelsPictures");
        Object().Destroy();
        done();
    }
};

} // namespace

Engine::Routine SaveLevelPicture(std::string name) {
    co_await Engine::EndOfFrame();
    SavePicture(name + "_" + App().clock.LocalNow().ToText("yyyy-MM-dd HH.mm.ss"));
}

void SaveLevelPictures(IMatch3SessionsController& controller, LevelChain& chain, std::function<void()> done) {
    App()
        .scenes.Add("LevelsPicturesController")
        .Add<LevelsPicturesProcessController>()
        .Run(controller, chain.Levels(), std::move(done));
}

} // namespace Puzzle::Match3
