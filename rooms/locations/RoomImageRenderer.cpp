/*
 * Takes a picture of a room by drawing it through a temporary view and reading the result back as
 * a texture. The const overload does the drawing and returns null if there is no device or no
 * camera. The callback overloads build on it: they start a routine for the PNG, then hand over the
 * texture. The routine's handle also serves as the busy flag, which only the downscaling overload
 * checks.
 */
#include "rooms/locations/RoomImageRenderer.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"
#include "rooms/room/Masks.h"
#include "rooms/room/Room.h"

#include <cmath>
#include <utility>

namespace Dodi {

std::shared_ptr<Engine::Texture> RoomImageRenderer::Render(const Room& room, Base::Vector2 pixels) const {
    Engine::Drawing& drawing = Engine::App().drawing;
    if (!drawing.Device()) return nullptr;

    // A view for this picture only, so that no camera of the scene has to move.
    Engine::View view;
    view.position = room.Object().LocalToWorld({room.Frame.center.x, room.Frame.center.y});
    // The height comes from TargetResolution, not from `pixels`, so a smaller picture still shows
    // the same part of the room: at scale 1 the view reaches 1091 units above and below the
    // center.
    view.halfHeight = TargetResolution.y / 2 * room.Object().Scale().y;
    view.aspect = pixels.x / pixels.y;
    view.pixels = {0, 0, pixels.x, pixels.y};
    Engine::Painter painter(view);
    const auto cameras = drawing.Cameras();
    if (cameras.empty()) return nullptr;
    Engine::App().The<MaskMap>().Draw(view);
    drawing.Paint(painter, cameras.front()); // the camera decides what is drawn, `view` from where
    drawing.Device()->BeginFrame(pixels);
    drawing.Device()->Draw(painter, nullptr, Engine::Clear::Color, Base::Color::Black, drawing.forAllShaders);
    return drawing.Device()->Read();
}

void RoomImageRenderer::Render(const Room& room, int downscale, const OnPicture& onPicture, OnFile onFile) {
    if (makingFile.IsRunning()) return;
    const Base::Vector2 size = TargetResolution / static_cast<float>(downscale);
    // A downscale of 4 gives 335.5 x 545.5, which is cut to 335 x 545 whole pixels.
    Render(room, Base::Vector2{std::floor(size.x), std::floor(size.y)}, onPicture, std::move(onFile));
}

void RoomImageRenderer::Render(const Room& room, Base::Vector2 resolution, const OnPicture& onPicture, OnFile onFile) {
    const auto texture = Render(room, resolution);
    makingFile = StartRoutine([texture, onFile = std::move(onFile)]() -> Engine::Routine {
        co_await Engine::NextFrame(); // don't render and compress in the same frame
        if (onFile) onFile(texture ? Engine::ToPng(*texture) : "");
    });
    onPicture(texture);
}

} // namespace Dodi
