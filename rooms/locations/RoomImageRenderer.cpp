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

namespace Dodi {

std::shared_ptr<Engine::Texture> RenderRoom(Room& room, int downscale) {
    Engine::Drawing& drawing = Engine::App().drawing;
    if (!drawing.Device()) return nullptr;
    const Base::Vector2 size = room.Frame.size - room.Frame.borderSize;
    const Base::Vector2 pixels{std::floor(size.x / float(downscale)), std::floor(size.y / float(downscale))};

    // A view of its own, so that nothing in the scene has to move.
    Engine::View view;
    view.position = room.Object().LocalToWorld({room.Frame.center.x, room.Frame.center.y});
    view.halfHeight = size.y / 2 * room.Object().Scale().y;
    view.aspect = pixels.x / pixels.y;
    view.pixels = {0, 0, pixels.x, pixels.y};
    Engine::Painter painter(view);
    const auto cameras = drawing.Cameras();
    if (cameras.empty()) return nullptr;
    Engine::App().The<MaskMap>().Draw(view);
    drawing.Paint(painter, cameras.front()); // it decides what is seen, but not from where
    drawing.Device()->BeginFrame(pixels);
    drawing.Device()->Draw(painter, nullptr, Engine::Clear::Color, Base::Color::Black, drawing.forAllShaders);
    return drawing.Device()->Read();
}

namespace {
struct RoomPictureFile {
    bool isRenderingInProgress = false;
};
} // namespace

void RenderRoom(Room& room, int downscale, const std::function<void(std::shared_ptr<Engine::Texture>)>& onPicture,
                std::function<void(const std::string&)> onFile) {
    auto& file = Engine::App().The<RoomPictureFile>();
    if (std::exchange(file.isRenderingInProgress, true)) return;
    const auto picture = RenderRoom(room, downscale);
    onPicture(picture);
    Engine::App().scenes.routines.Start([&file, picture, onFile = std::move(onFile)]() -> Engine::Routine {
        co_await Engine::NextFrame(); // this one has done enough
        const std::string png = picture ? Engine::ToPng(*picture) : "";
        file.isRenderingInProgress = false;
        if (onFile) onFile(png);
    });
}

} // namespace Dodi
