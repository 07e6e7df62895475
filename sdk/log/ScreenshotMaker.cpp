/*
 * Starts a routine on a key press or multi-finger touch that reads the drawn picture and writes it
 * as a PNG file, named by the UTC time. The outcome is logged in either case.
 */
#include "sdk/log/ScreenshotMaker.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

namespace Dodi {

void ScreenshotMaker::Update() {
    const auto& input = Engine::App().input;
    // Remembers the previous state so that holding the fingers down gives one picture: with
    // `touchesCount` 5, going from 4 to 5 fingers triggers, from 5 to 6 does not.
    const bool wasTouched = std::exchange(isTouched, std::cmp_greater_equal(input.FingersDown(), touchesCount));
    if (input.WentDown(Engine::Key(keyCode)) || (isTouched && !wasTouched)) StartRoutine(TakePicture());
}

Engine::Routine ScreenshotMaker::TakePicture() {
    // Waits so that the picture is read after the frame has been drawn.
    co_await Engine::EndOfFrame();
    const auto* device = Engine::App().drawing.Device();
    const auto image = device ? device->Read() : nullptr;
    if (!image) co_return Engine::Log::Warning("No screenshot was taken: nothing is drawn");
    const std::string folder = path.empty() ? Engine::App().settings.dataFolder + "/screenshots" : path;
    const std::string file = folder + Base::Format("/{0:yyyy-MM-dd HH-mm-ss}.png", Engine::App().clock.UtcNow());
    const bool isSaved = Engine::Files::Write(file, ToPng(*image)) == Engine::FileResult::Done;
    Engine::Log::Message((isSaved ? "Saved " : "Could not save ") + file);
}

} // namespace Dodi
